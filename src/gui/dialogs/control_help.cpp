/*
 * Builds help markup from what controls say about themselves. The control pointed at is first
 * traded for the one it labels, then for the nearest one above that doesn't use its parent's help.
 * The descriptions gathered on that way share one XML item, whose "info" and "control" attributes
 * and "controlitem" entries become the text. Help on caption buttons and child controls is put
 * between the two.
 */
#include "gui/dialogs/control_help.h"

#include <algorithm>

#include "gui/window/caption_button.h"
#include "gui/window/control.h"
#include "io/xml/xml_item.h"
#include "text/formatter.h"

namespace {

/// What help texts call a name, a shortcut or a value looks the same everywhere.
constexpr char kTagSets[] =
    "<tagset name=\"name\"><b><cred></tagset>"
    "<tagset name=\"shortcut\"><p><cgreen></tagset>"
    "<tagset name=\"shortcutnop\"><cgreen></tagset>"
    "<tagset name=\"control\"><cgreen></tagset>"
    "<tagset name=\"value\"><cgreen></tagset>"
    "<tagset name=\"reference\"><cred><i></tagset>"
    "<tagset name=\"symbol\"><cgreen></tagset>"
    "<tagset name=\"example\"><i></tagset>"
    "<tagset name=\"range\"><cgreen></tagset>";

/// An empty line, then a justified paragraph.
constexpr char kParagraph[] = "<justify><s/></justify>";

/// A label stands for the control that it names.
YControl& FindNamed(YControl& control) {
  // The link runs from the named control to its label, so the search looks among the siblings for
  // one whose `linkedControl` is this control. The root has no siblings to look through.
  if (control.IsRoot()) return control;
  const auto& siblings = control.parent->children;
  const auto named = std::ranges::find(siblings, &control, &YControl::linkedControl);
  return named == siblings.end() ? control : **named;
}

YString MakeHeading(const YString& text) {
  return "<center invert=1 singleline=1><l2>" + text + "</l2></center>";
}

}  // namespace

YString YCollectSubControlHelp(const YControl& control) {
  YString help;
  if (!control.listsSubControls) return help;
  for (const auto& button : control.ownedObjects) {
    if (button->visible && !button->help.IsEmpty()) help += kParagraph + button->help;
  }
  for (const auto& child : control.children) {
    if (!child->visible || !child->listedInHelp) continue;
    // Such a control is passed over and the texts from within it stand in its place. It adds
    // nothing if its own `listsSubControls` is off.
    if (child->helpFromSubControls) {
      help += YCollectSubControlHelp(*child);
      continue;
    }
    YXMLItem description;
    child->GetHelpDescription(description);
    if (const YString* info = description.FindAttribute("info")) help += kParagraph + *info;
  }
  return help;
}

YControl& YGetHelpSubject(YControl& control) {
  YControl* subject = &FindNamed(control);
  while (!subject->IsRoot() && subject->useParentHelp) subject = subject->parent;
  return *subject;
}

YString YMakeControlHelp(YControl& pointedAt) {
  const YControl& control = FindNamed(pointedAt);
  YXMLItem description;
  const YControl& subject = YGetHelpSubject(pointedAt);
  // `subject` was found from the same `FindNamed` result, so going up by `parent` is sure to meet
  // it. A button that uses the help of its list fills the item first and the list comes last;
  // without `useParentHelp` the loop doesn't run.
  for (const YControl* part = &control; part != &subject; part = part->parent) {
    part->GetHelpDescription(description);
  }
  subject.GetHelpDescription(description);

  YString help;
  if (const YString* info = description.FindAttribute("info")) help = kParagraph + *info;
  const YString parts = YCollectSubControlHelp(subject);
  if (!parts.IsEmpty()) {
    help += parts + "<p/><p><i><cgreen>" +
            Translate(
                "Move mouse cursor on a control and press F1 to get detailed info about it. "
                "If the F1 key is captured by another application, try using Ctrl+F1, "
                "Shift+F1 or another combination.") +
            "</cgreen></i></p>";
  }

  YString usage;
  if (const YString* text = description.FindAttribute("control")) usage = *text;
  for (const YXMLItem& item : description.SubItems()) {
    if (item.GetName().EqualsNoCase("controlitem")) usage += "<li>" + item.GetText() + "</li>";
  }
  if (!usage.IsEmpty()) {
    if (!help.IsEmpty()) help = MakeHeading(Translate("Control meaning")) + help + "<p/>";
    help += MakeHeading(Translate("General control usage")) + "<tr><td><justify></justify>" +
            usage + "</td></tr>";
  }
  // The tag sets go only before real text, so that an empty result still means that there is no
  // help.
  return help.IsEmpty() ? help : kTagSets + help;
}
