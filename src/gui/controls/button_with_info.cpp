#include "gui/controls/button_with_info.h"

#include "text/formatter.h"

YButtonWithInfo::YButtonWithInfo(YControl* parentControl, const YString& name, const YString& title,
                                 const YString& description, std::optional<YStdIcon> icon)
    : YButton(parentControl, name, YContentDataRef(YContentData())) {
  const YString picture =
      icon ? YFormat("<img icon={0} align=center valign=center>", YGetIdentifier(*icon))
           : YString();
  YContentData content;
  content.SetSTML(
      YFormat("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX "
              "padding=3>{0}</td><td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
              picture, title, description));
  SetContent(YContentDataRef(std::move(content)));
  content_.MakeUnique().alignment = YAlignLeft;
}
