#pragma once

#include "gui/draw/attributes.h"
#include "gui/window/content.h"
#include "gui/window/style.h"

/// What elements "item" say about the rows of lists and trees.

/// Sets or clears a bit of `YItemState`. One that the element doesn't mention stays as it is.
inline void YLoadMark(const YXMLItem& element, const YString& key, uint8_t& flags, uint8_t flag) {
  bool on = flags & flag;
  ReadAttribute(element, key, on);
  flags = static_cast<uint8_t>(on ? flags | flag : flags & ~flag);
}

/// Reads the content and the marks that both kinds of rows have.
inline void YLoadItem(const YXMLItem& element, YContentDataRef& content, uint8_t& flags) {
  content = YContentDataRef::FromText({});
  YContentData& data = content.MakeUnique();
  data.alignment = YAlignLeft;
  data.borderY = 0;  // a row is hardly higher than an icon
  data.Load(element);
  const int32_t check = GetNumberAttribute(element, "check", flags);
  flags = static_cast<uint8_t>((flags & ~YItemCheckMask) | (check & YItemCheckMask));
  YLoadMark(element, "hascheckbox", flags, YItemHasCheckBox);
  YLoadMark(element, "enabled", flags, YItemEnabled);
}
