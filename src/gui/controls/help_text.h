#pragma once

#include <span>

#include "io/xml/xml_item.h"
#include "text/translation.h"

/// What a kind of control says about itself in the help: its name, what it is for, and a line for
/// each thing that the user can do with it.
struct YHelpText {
  const char* name;
  const char* description;
  std::span<const char* const> lines = {};
};

/// For `YControl::GetHelpDescription`, behind the one of the base.
inline void YWriteHelp(const YHelpText& help, YXMLItem& item) {
  item.SetAttribute("controlname", TranslateLiteral(help.name));
  if (help.description) item.SetAttribute("control", TranslateLiteral(help.description));
  for (const char* line : help.lines)
    item.AddSubItem("controlitem").SetText(TranslateLiteral(line));
}
