/*
 * Rewrites markup by plain text replacement, without parsing: first the class names, then the
 * fixed pairs. Only a tag spelled exactly as in the tables changes.
 */
#include "gui/dialogs/html_text.h"

#include <utility>

namespace {

constexpr const char* kClasses[] = {"name",    "shortcut", "shortcutnop", "control",
                                    "value",   "range",    "reference",   "symbol",
                                    "example", "cred",     "cblue",       "cgreen"};

constexpr std::pair<const char*, const char*> kTags[] = {
    {"<p>", "<br />"}, {"</p>", ""},       {"<l1>", "<h2>"}, {"</l1>", "</h2>"},
    {"<l2>", "<h1>"},  {"</l2>", "</h1>"}, {"<l3>", "<h1>"}, {"</l3>", "</h1>"}};

}  // namespace

void YSTMLToHTML(YString& text) {
  // Every closing tag becomes the same span end, so nesting survives without a record of which
  // class was opened.
  for (const char* name : kClasses) {
    const YString tag = YString::FromLiteral(name);
    text.Replace("<" + tag + ">", "<span class=\"" + tag + "\">");
    text.Replace("</" + tag + ">", "</span>");
  }
  for (const auto& [old, replacement] : kTags) {
    text.Replace(YString::FromLiteral(old), YString::FromLiteral(replacement));
  }
}
