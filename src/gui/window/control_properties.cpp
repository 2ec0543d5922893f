/*
 * Sets up a control from an XML element, and answers for its help and its identifier.
 * `LoadProperties` goes through a small reader that falls back on the present value, so an element
 * names only what differs; the control's own attributes come first, its children last. Requests
 * for help go to the root, which hands them to the services, while identifier paths are put
 * together on the way up through the parents.
 */
#include <algorithm>

#include "gui/draw/attributes.h"
#include "gui/window/control.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/xml/xml_item.h"
#include "text/translation.h"

namespace {

/// Reads attributes that needn't be there. Without one, what the control has stays.
class Properties {
 public:
  explicit Properties(const YXMLItem& element) : element_(element) {}

  const YString* Find(const char* key) const {
    return element_.FindAttribute(YString::FromLiteral(key));
  }
  YString Text(const char* key, const YString& present) const {
    const YString* const value = Find(key);
    return value ? *value : present;
  }
  int32_t Number(const char* key, int32_t present) const {
    // `present` is a copy that doubles as the result: it is overwritten if the attribute is there.
    ReadAttribute(element_, YString::FromLiteral(key), present);
    return present;
  }
  int32_t Length(const char* key, int32_t present) const {
    // The limits hold for the present value too, so one beyond them is cut even without an
    // attribute.
    return std::clamp(Number(key, present), -kLongestSide, kLongestSide);
  }
  bool Flag(const char* key, bool present) const { return Number(key, present) != 0; }
  template <class Enum>
  Enum Identifier(const char* key, Enum present) const {
    const YString* const value = Find(key);
    return value ? YParseIdentifier<Enum>(*value) : present;
  }

 private:
  // Borrowed, so the element has to outlive the reader.
  const YXMLItem& element_;
};

}  // namespace

/// The order counts: some of these change what others have set.
void YControl::LoadProperties(const YXMLItem& element) {
  const Properties read(element);
  identifier = read.Text("id", identifier);
  SetVisible(read.Flag("visible", visible));
  SetControlType(read.Identifier("controltype", controlType));
  SetEnabled(read.Flag("enabled", enabled));
  tabStop = read.Flag("tabstop", tabStop);
  SetFont(read.Identifier("font", font));

  x = read.Length("posx", x);
  y = read.Length("posy", y);
  if (hasNativeWindow) {  // the size for the factor 1, as in `InitializeWindow`
    // Only a size from the element is scaled, as the present one already is. At a factor of 1.5 a
    // `sizex` of 200 gives 300; scaling that again on a load without the attribute would give 450.
    SetSize({read.Find("sizex") ? GetStyle().ScaleX(read.Length("sizex", 0)) : width,
             read.Find("sizey") ? GetStyle().ScaleY(read.Length("sizey", 0)) : height});
  } else {
    // Set directly, so no layout pass runs here, as `SetSize` would start in a shown window.
    width = read.Length("sizex", width);
    height = read.Length("sizey", height);
  }
  minClientWidth = read.Length("minclientsizex", minClientWidth);
  minClientHeight = read.Length("minclientsizey", minClientHeight);
  autoDetectMinimalSize = read.Flag("autodetectminimalsize", autoDetectMinimalSize);
  overlayControl = read.Flag("overlaycontrol", overlayControl);
  adaptSize = read.Flag("adaptsize", adaptSize);
  plastic = read.Flag("plastic", plastic);
  plasticAdaptSize = read.Flag("plasticadaptsize", plasticAdaptSize);
  collapsable = read.Flag("collapsable", collapsable);
  SetCollapsed(read.Flag("collapsed", collapsed));

  // Negative ratios count as 0. These are proportions, not lengths, so the longest side doesn't
  // limit them.
  layoutRatioX = std::max(0, read.Number("layoutratiox", layoutRatioX));
  layoutRatioY = std::max(0, read.Number("layoutratioy", layoutRatioY));
  layoutBorderX = read.Length("layoutborderx", layoutBorderX);
  layoutBorderY = read.Length("layoutbordery", layoutBorderY);
  // A missing attribute or a 0 leaves the parent's client control as it is, even if that is this
  // control.
  if (parent && read.Flag("clientlayout", false)) parent->SetClientControl(this);
  if (const YString* const placement = read.Find("layoutplacement"))
    layoutPlacement = YParseAlignment(*placement);

  if (const YString* const text = read.Find("caption")) SetCaption(*text, YCaptionType::Normal);
  // Has to follow the caption, which is set with the type `Normal`; before it, a type from the
  // element could be overwritten.
  SetCaptionType(read.Identifier("captiontype", captionType));
  // Asked for unless the attribute is 0. Whether there is any help is decided later, when
  // `UpdateHelpButton` runs in the layout pass.
  if (read.Flag("showhelp", true)) SetShowHelp(captionButtons | ButtonHelp);
  SetHelp(read.Text("help", help));
  useParentHelp = read.Flag("useparenthelp", useParentHelp);

  closeOnEscape = read.Flag("closeonescape", closeOnEscape);
  moveToScreenCenter = read.Flag("movetoscreencenter", moveToScreenCenter);
  autoSaveState = read.Flag("autosavestate", autoSaveState);
  saveWindowPos = read.Flag("savewindowpos", saveWindowPos);
  saveWindowSize = read.Flag("savewindowsize", saveWindowSize);
  enableSaveState = read.Flag("enablesavestate", enableSaveState);
  saveSubControlState = read.Flag("savesubcontrolstate", saveSubControlState);

  YWindows::GetInstance()->GetServices().LoadChildren(*this, element, false);
}

void YControl::GetHelpDescription(YXMLItem& item) const {
  if (!help.IsEmpty()) item.SetAttribute("info", help);
}

bool YControl::HasOwnHelp() const {
  return false;
}

void YControl::OpenHelp(YHelpRequest request, YControl& control) {
  if (IsRoot()) {
    YWindows::GetInstance()->GetServices().ShowHelp(request, control);
  } else {
    // The root is asked in place of this control, but `control` still tells whose help is wanted.
    rootWindow->OpenHelp(request, control);
  }
}

YString YControl::GetIdPath(int32_t maxLength) const {
  YString path;
  for (const YControl* control = this; control; control = control->parent) {
    // A negative length takes whole names. For "gain" in an unnamed panel in "main" the path is
    // "main_gain", and with a length of 2 it is "ma_ga"; with 0 every name is empty, and so is the
    // path.
    const YString name =
        maxLength < 0 ? control->identifier : control->identifier.Mid(0, maxLength);
    if (name.IsEmpty()) continue;
    path = path.IsEmpty() ? name : name + YString("_") + path;
  }
  return path;
}
