#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "gui/draw/geometry.h"
#include "gui/window/control.h"
#include "gui/window/window_lock.h"

class YControlInvalidator;
class YNativeWindow;

/// What a tree of controls has once: the window's side of things. `YControl::Window` finds it from
/// any control of the tree.
struct YWindowState {
  YWindowState();
  ~YWindowState();

  /// Guards all controls of the tree.
  YERWLock lock;
  /// Null for the style of all windows.
  YStyle* style = nullptr;
  /// The user's factors by which the window was laid out last, in some unit.
  YPoint styleScale = {1, 1};
  /// The size that the window had before it began to follow the style. With the factors of that
  /// time it returns to exactly that one.
  struct {
    YPoint size;
    YPoint scale;
    bool isNarrowest = false;
    bool isLowest = false;
    YPoint asked;  // what it became with the last change, and what a host made of that
    YPoint given;
  } sizeBeforeStyle;

  /// How much higher than the screen the window would be if its lists didn't give way.
  int32_t excessHeight = 0;

  YControl* owner = nullptr;
  std::vector<YControl*> ownedWindows;
  /// How the window was ended; 0 while it runs.
  int32_t modalResult = 0;
  /// Its loop ends, be it without a result.
  bool modalEnded = false;

  YControl* focusedControl = nullptr;
  /// Offered, in this order, what no control wanted.
  std::vector<YControl*> eventListeners;

  uint8_t resizeEdgeWidth = 6;
  /// How many events and other operations are at work in the window. One that closes meanwhile
  /// tells so later, since that may destroy it.
  int32_t dispatching = 0;

  /// While the user moves the window: where it was grabbed.
  YPoint dragStart;
  /// While the user resizes it: by which edges, bits of `YAlignment`.
  uint8_t dragEdges = 0;

  /// The window on the screen; null for a tree that has none.
  std::unique_ptr<YNativeWindow> native;
  std::map<uintptr_t, YControl*> timers;
  std::vector<YControlInvalidator*> invalidators;
};

/// Puts off for a scope what may destroy a window that closes.
class YWindowAtWork {
 public:
  explicit YWindowAtWork(const YControl& control) : depth_(control.Window().dispatching) {
    ++depth_;
  }
  ~YWindowAtWork() { --depth_; }
  YWindowAtWork(const YWindowAtWork&) = delete;
  YWindowAtWork& operator=(const YWindowAtWork&) = delete;

 private:
  int32_t& depth_;
};

/// Has a window count as not laid out for a scope: what changes meanwhile is neither laid out nor
/// painted. Whoever has changed something does that once, afterwards.
class YWindowUnshown {
 public:
  explicit YWindowUnshown(const YControl& control)
      : window_(*control.rootWindow), wasShown_(window_.shown) {
    window_.shown = false;
  }
  ~YWindowUnshown() { window_.shown = wasShown_; }
  YWindowUnshown(const YWindowUnshown&) = delete;
  YWindowUnshown& operator=(const YWindowUnshown&) = delete;

 private:
  YControl& window_;
  const bool wasShown_;
};

/// Holds the lock of a control's window for a scope, to ask. A thread that has one of the two locks
/// gets the other at once. Never hold one while a modal window runs.
class YSharedControlLock : public YSynchronizationObjectLocker {
 public:
  explicit YSharedControlLock(const YControl& control)
      : YSynchronizationObjectLocker(&control.Window().lock, YERWLock::Shared) {}
};

/// The same to change something.
class YControlLock : public YSynchronizationObjectLocker {
 public:
  explicit YControlLock(const YControl& control)
      : YSynchronizationObjectLocker(&control.Window().lock, YERWLock::Exclusive) {}
};
