#include <algorithm>
#include <string>

#include "gui/draw/attributes.h"
#include "gui/window/caption_button.h"
#include "gui/window/control.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/files/file.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "library/module.h"
#include "text/exception.h"
#include "text/formatter.h"

// What the user would miss is kept in one file for each window, and read when the window is first
// shown: its place, what is collapsed or switched, and what the controls add.

namespace {

bool IsEmptyItem(const YXMLItem& item) {
  return !item.GetFirst() && item.GetAttributes().Count() == 0;
}

/// Controls and their buttons may be called anything, elements and attributes may not.
YString ToXmlName(const YString& name) {
  const auto isLetter = [](char16_t unit) {
    return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') || unit == u'_';
  };
  const auto isOther = [](char16_t unit) {
    return (unit >= u'0' && unit <= u'9') || unit == u'-' || unit == u'.';
  };
  std::u16string valid = name.ToStdWide();
  for (char16_t& unit : valid) {
    if (!isLetter(unit) && !isOther(unit)) unit = u'_';
  }
  if (valid.empty() || !isLetter(valid.front())) valid.insert(valid.begin(), u'_');
  return YString::FromWide(valid);
}

/// A control without a name has another number next time, so nothing is kept for it; what it holds
/// is kept as if it stood in its parent.
bool IsNumbered(const YControl& control) {
  const std::u16string name = control.identifier.ToStdWide();
  return std::ranges::all_of(name, [](char16_t unit) { return unit >= u'0' && unit <= u'9'; });
}

YString GetStateFilePath(const YString& identifier) {
  return YPath::Combine(YModule::GetOwnDataPath(),
                        (YStringFormatter("{0}.winstate") << identifier).GetResult());
}

}  // namespace

bool YControl::SaveState(YXMLItem& item) {
  const YSharedControlLock lock(*this);
  bool written = false;
  if (collapsable) {
    item.SetAttributeInt("collapsed", collapsed);
    written = true;
  }
  for (const std::unique_ptr<YCaptionButton>& button : ownedObjects) {
    if (button->switchable)
      item.SetAttributeInt(ToXmlName(button->identifier), button->IsSwitched());
  }
  if (IsRoot() && saveWindowPos) {
    item.SetAttributeInt("windowposx", x);
    item.SetAttributeInt("windowposy", y);
    written = true;
  }
  if (IsRoot() && saveWindowSize) {
    if (IsMaximized()) {
      item.SetAttributeInt("maximized", 1);
    } else {
      item.RemoveAttribute("maximized");
      item.SetAttributeInt("windowsizex", width);
      item.SetAttributeInt("windowsizey", height);
      item.SetAttributeInt("windowscalex", Window().styleScale.x);
      item.SetAttributeInt("windowscaley", Window().styleScale.y);
    }
  }
  return SaveSubControls(item) || written;
}

bool YControl::SaveSubControls(YXMLItem& item) {
  if (!saveSubControlState) return false;
  bool written = false;
  for (const std::unique_ptr<YControl>& child : children) {
    if (!child->enableSaveState) continue;
    if (IsNumbered(*child)) {
      written |= child->SaveSubControls(item);
      continue;
    }
    YXMLItem& childItem = item.GetOrAddSubItem(ToXmlName(child->identifier));
    written |= child->SaveState(childItem);
    // Several children may share a name, and what they keep.
    if (IsEmptyItem(childItem)) childItem.Remove();
  }
  return written;
}

void YControl::RestoreState(const YXMLItem& item) {
  const YControlLock lock(*this);
  if (collapsable) SetCollapsed(GetNumberAttribute(item, "collapsed", 0) != 0);
  if (saveSubControlState) {
    for (const std::unique_ptr<YCaptionButton>& button : ownedObjects) {
      if (button->switchable)
        button->SetSwitched(
            GetNumberAttribute(item, ToXmlName(button->identifier), button->IsSwitched()) != 0);
    }
  }
  if (IsRoot() && (saveWindowPos || saveWindowSize)) RestoreGeometry(item);
  RestoreSubControls(item);
}

void YControl::RestoreSubControls(const YXMLItem& item) {
  if (!saveSubControlState) return;
  for (const std::unique_ptr<YControl>& child : children) {
    if (!child->enableSaveState) continue;
    if (IsNumbered(*child)) {
      child->RestoreSubControls(item);
    } else if (const YXMLItem* const childItem = item.FindSubItem(ToXmlName(child->identifier))) {
      child->RestoreState(*childItem);
    }
  }
}

/// Puts the window where it was. A place that no monitor shows any more doesn't count, and one at
/// the rim moves inwards. The file may hold any number.
void YControl::RestoreGeometry(const YXMLItem& item) {
  if (GetNumberAttribute(item, "maximized", 0) != 0 && !anchored) {
    Maximize();
    geometryRestored = true;
    return;
  }
  if (!item.FindAttribute("windowposx")) return;
  if (autoDetectMinimalSize && !minimumSizesComputed) ComputeMinimumSize();
  const int64_t left = GetNumberAttribute(item, "windowposx", x);
  const int64_t top = GetNumberAttribute(item, "windowposy", y);
  // The user may have chosen other sizes for all windows since.
  const auto getLength = [&](const YString& name, const YString& scaleName, int32_t scale,
                             int32_t usual) {
    const int64_t length = GetNumberAttribute(item, name, usual);
    const int64_t before = GetNumberAttribute(item, scaleName, scale);
    const bool isSane = length >= 0 && length <= 1000000 && before > 0;
    return isSane ? length * scale / before : length;
  };
  const int64_t w = getLength("windowsizex", "windowscalex", Window().styleScale.x, width);
  const int64_t h = getLength("windowsizey", "windowscaley", Window().styleScale.y, height);

  YWindowSystem& system = YWindows::GetInstance()->GetWindowSystem();
  const auto toPixel = [](int64_t value) {
    return static_cast<int32_t>(std::clamp<int64_t>(value, -1000000, 1000000));
  };
  const YPoint center{toPixel(left + w / 2), toPixel(top + h / 2)};
  YRect area = system.GetWorkArea(&center);
  const auto isFar = [](int64_t from, int64_t length, int32_t start, int32_t room) {
    return from < start - room || from + length > start + 2 * room;
  };
  if (isFar(left, w, area.left, area.Width()) || isFar(top, h, area.top, area.Height())) return;

  // Nobody has moved one that was in the middle of a screen. So it opens where its owner is by now.
  const YRect before = YRect::At({toPixel(left), toPixel(top)},
                                 {toPixel(GetNumberAttribute(item, "windowsizex", width)),
                                  toPixel(GetNumberAttribute(item, "windowsizey", height))});
  const bool isCentered = moveToScreenCenter && before == before.CenteredIn(area);
  if (isCentered) area = GetWorkArea(Window().owner);
  const YPoint size{static_cast<int32_t>(std::clamp<int64_t>(w, 1, area.Width())),
                    static_cast<int32_t>(std::clamp<int64_t>(h, 1, area.Height()))};
  width = size.x;
  height = size.y;
  if (collapsed) TakeCollapsedSize();
  if (anchored) {
    // Its place is the host's business.
    system.SetSize(*this, GetEffectiveSize());
  } else if (hasNativeWindow) {
    const YRect place = YRect::At({toPixel(left), toPixel(top)}, size).MovedInto(area);
    system.SetRectangle(*this, YRect::At(place.TopLeft(), GetEffectiveSize()));
  }
  geometryRestored = !isCentered;
}

void YControl::SaveWindowStateFile() {
  const YSharedControlLock lock(*this);
  if (IsNumbered(*this)) return;
  try {
    YXMLItem item("ControlState");
    SaveState(item);
    item.SaveToFile(GetStateFilePath(identifier));
  } catch (const YException&) {
    // The window opens as if for the first time then.
  }
}

void YControl::LoadWindowStateFile() {
  const YControlLock lock(*this);
  stateFileLoaded = true;
  if (IsNumbered(*this)) return;
  try {
    const YString path = GetStateFilePath(identifier);
    if (!YFile::Exists(path)) return;
    YXMLItem item;
    item.LoadFromFile(path);
    RestoreState(item);
  } catch (const YException&) {
    // A damaged file: what was restored before stays.
  }
}
