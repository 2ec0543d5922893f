/*
 * Writes the sections of a documentation page, going through the controls depth first. Each
 * control's description gives its section, then come its caption buttons, then its children.
 * `YDocumentation` is passed along the whole way: sections go straight to its stream, while texts
 * on control types gather in its table for the caller to write afterwards. Pictures are saved
 * before the text that shows them, since the file name is known only then.
 */
#include "gui/dialogs/documentation_sections.h"

#include "gui/dialogs/documentation_pictures.h"
#include "gui/dialogs/html_text.h"
#include "gui/window/caption_button.h"
#include "gui/window/window_state.h"
#include "io/files/file.h"
#include "io/files/path.h"
#include "io/files/stream.h"
#include "io/xml/xml_item.h"
#include "library/module.h"

namespace {

/// Groups smaller than this are shown like any other control.
constexpr int32_t kSmallestGroup = 8;

/// The name that a help text gives to what it describes.
YString FindTitle(const YString& help) {
  constexpr int32_t kTagLength = 6;
  const int32_t start = help.Find("<name>");
  const int32_t end = help.Find("</name>", start);
  // In "The <name>Volume</name> knob" the tags start at 4 and 16, so 16 - 4 - 6 = 6 characters are
  // taken from 10 on: "Volume". Without both tags the title is empty.
  return start < 0 || end < 0 ? YString() : help.Mid(start + kTagLength, end - start - kTagLength);
}

/// Puts something in place of every icon that a text shows. Returns whether there was one.
bool ReplaceIcons(YString& text, const YString& replacement) {
  bool found = false;
  for (int32_t start = 0; (start = text.Find("<img icon", start)) >= 0; found = true) {
    const int32_t end = text.FindChar(u'>', start);
    // A tag that isn't closed takes the rest of the text with it, and nothing is put in its place.
    text.Remove(start, end < 0 ? YString::kWhole : end + 1 - start);
    if (end < 0) break;
    text.Insert(start, replacement);
    // The search goes on behind the replacement, so inserted text isn't searched again.
    start += replacement.Length();
  }
  return found;
}

/// `attributes` follow the source. Without a file there is no picture.
YString MakePicture(const YString& file, const YString& attributes = {}) {
  return file.IsEmpty() ? file : "<img src=\"images/" + file + "\"" + attributes + " />";
}

/// The icons in a help text have their place in the headings.
YString MakeParagraph(YString help) {
  YSTMLToHTML(help);
  // "Press <img icon=x> button" becomes "Press the button".
  ReplaceIcons(help, "the");
  return help.IsEmpty() ? help : "\n<p>\n" + help + "\n</p>";
}

/// The title beside the picture, unless the title shows it already.
YString MakeSmallHeading(YString title, const YString& file) {
  const YString picture = MakePicture(file);
  // An icon in the title gives way to the picture, which then isn't put in front as well. With no
  // file the icon is just removed.
  const bool hasPicture = ReplaceIcons(title, picture);
  return "\n\n<h3>" + (hasPicture ? title : picture + "\n" + title) + "</h3>";
}

YString MakeGroupHeading(const YControl& control, YString title, const YString& file) {
  // Unlike in a small heading, the picture also follows below the title when an icon has been
  // replaced by it.
  ReplaceIcons(title, MakePicture(file));
  const bool isWindow = control.controlType == YControlType::Window;
  const YString tag = isWindow ? YString("h1") : YString("h2");
  return "\n\n<" + tag + ">" + title + "</" + tag + ">\n" + MakePicture(file, " align=\"center\"") +
         "\n";
}

/// Windows and panels, which have a section even if nobody has written any help on them.
bool IsPanel(const YControl& control) {
  return control.controlType == YControlType::Window ||
         control.controlType == YControlType::Panel || control.controlType == YControlType::Control;
}

YString GetTitle(const YControl& control, const YString& help) {
  if (control.standsForProduct) return YModule::GetName();
  const YString title = FindTitle(help);
  const bool isWindow = control.controlType == YControlType::Window;
  // Only a window falls back on its identifier; for other controls the title may stay empty.
  return title.IsEmpty() && isWindow ? control.identifier : title;
}

void WriteControl(YControl& control, const YString& help, YDocumentation& documentation) {
  const YString title = GetTitle(control, help);
  const bool isPanel = IsPanel(control);
  // Without help text, a title can come only from the product's name or a window's identifier. A
  // plain panel without help therefore gets no section, though its children are still visited.
  if (help.IsEmpty() && (title.IsEmpty() || !isPanel)) return;

  const YString file =
      YSaveControlImage(control, documentation.windowPicture, documentation.images);
  const YPoint size = control.GetEffectiveSize();
  // One side is enough: 100 by 4 counts as a group, 7 by 7 doesn't.
  const bool isGroup = (isPanel || control.helpFromSubControls) &&
                       (size.x >= kSmallestGroup || size.y >= kSmallestGroup);
  documentation.page.WriteString(
      (isGroup ? MakeGroupHeading(control, title, file) : MakeSmallHeading(title, file)) +
      MakeParagraph(help));
}

void WriteCaptionButtons(const YControl& control, YDocumentation& documentation) {
  if (control.captionType == YCaptionType::None) return;
  for (const auto& button : control.ownedObjects) {
    const YString title = FindTitle(button->help);
    // A button needs a `<name>` in its help to be listed, as that is its heading. One without a
    // picture is still written.
    if (!button->visible || title.IsEmpty()) continue;
    const YString file = YSaveCaptionButtonImage(control, *button, documentation.windowPicture,
                                                 documentation.images);
    documentation.page.WriteString(MakeSmallHeading(title, file) + MakeParagraph(button->help));
  }
}

void CollectType(YControl& control, const YXMLItem& description, YDocumentation& documentation) {
  const YString name = description.GetAttributeOrDefault("controlname", {});
  // The first control met of a type supplies the picture and text for all of that type. The check
  // comes before saving, so that later ones leave no unused files.
  if (name.IsEmpty() || documentation.controlTypes.contains(name)) return;
  const YString folder = YPath::Combine(documentation.images, "controls");
  YFile::CreatePath(folder);
  const YString file = YSaveControlImage(control, documentation.windowPicture, folder);

  // The prefix is added only to a real file name, because `MakePicture` leaves out the picture
  // only when the name is empty. `FindPictures` looks for this same folder name when old pictures
  // are deleted.
  YString text = "<h2>" + name + "</h2>\n\n" +
                 MakePicture(file.IsEmpty() ? file : "controls/" + file, " align=\"center\"") +
                 "\n\n<div class=\"controltypeinfo\">" +
                 description.GetAttributeOrDefault("control", {}) + "</div>\n\n<ul>";
  for (const YXMLItem& item : description.SubItems()) {
    if (item.GetName().EqualsNoCase("controlitem")) text += "<li>" + item.GetText() + "</li>\n";
  }
  text += "</ul>";
  YSTMLToHTML(text);
  documentation.controlTypes.emplace(name, text);
}

}  // namespace

// The bucket decides first and the name only within it, so a name in bucket 3 comes before each
// one in bucket 7, whatever their letters. Names that differ only in case or accents count as one
// key only if their hashes fall into the same bucket. Another hash or number of buckets changes
// the order of the written types.
bool YStringTableOrder::operator()(const YString& a, const YString& b) const {
  constexpr uint32_t kBuckets = 32;
  const uint32_t bucketA = a.GetHash() % kBuckets;
  const uint32_t bucketB = b.GetHash() % kBuckets;
  return bucketA != bucketB ? bucketA < bucketB : YString::CompareNoCaseNoAccents(a, b) < 0;
}

void YWriteControlDocumentation(YControl& control, YDocumentation& documentation) {
  YXMLItem description;
  control.GetHelpDescription(description);
  WriteControl(control, description.GetAttributeOrDefault("info", {}), documentation);
  WriteCaptionButtons(control, documentation);
  // Dialogs leave the general part to the page on the window that opens them, but for what the
  // user has asked about.
  if (!control.Window().owner || &control == &documentation.subject)
    CollectType(control, description, documentation);
  // A child that is hidden, not listed in help or kept on child reset is left out with all that
  // stands in it. Children are visited even if the control itself got no section.
  for (const auto& child : control.children) {
    const bool isCaption = child->keptOnChildReset;
    if (child->visible && child->listedInHelp && !isCaption)
      YWriteControlDocumentation(*child, documentation);
  }
}
