/*
 * Gives tests a window on a simulated desktop, a generator, a listener for its events and a user
 * who finds controls by name and clicks them. Input goes to the desktop first and is handled when
 * that runs, which Click and Drag do at the end.
 */
#pragma once

#include "dsp/signalgenerator/signal_generator.h"
#include "gui/graphs/skinned_window.h"

struct Listener : YEventTarget {
  void Count(const YOnNotifyParams&) { ++count; }
  void Note(const YOnItemParams<int32_t>& change) { items.push_back(change.item); }
  int count = 0;
  std::vector<int32_t> items;
};

/// A generator, a window for what edits it, and a user.
struct GeneratorScreen {
  /// Whatever lies deepest comes last.
  static YControl* FindIn(const YControl& control, const YString& name) {
    // Searches each child and all below it before the next child, so the first of several equal
    // names wins.
    for (const auto& child : control.children) {
      if (child->identifier == name) return child.get();
      if (YControl* const found = FindIn(*child, name)) return found;
    }
    return nullptr;
  }
  template <class Control = YControl>
  static Control& Find(const YControl& control, const YString& name) {
    YControl* const found = FindIn(control, name);
    if (!found) throw std::runtime_error(name.ToStdString() + " isn't there.");
    // The cast isn't checked, so the caller has to name the right class.
    return static_cast<Control&>(*found);
  }

  /// A place of a control, from 0 to 1 along both axes.
  static plat::Point GetPlace(const YControl& control, double x = 0.5, double y = 0.5) {
    const YPoint start =
        control.GetAbsolutePosition() + YPoint{control.rootWindow->x, control.rootWindow->y};
    // One less than the size, so that 1 still hits the last pixel: a width of 101 gives 0 to 100.
    return {start.x + static_cast<int32_t>(x * (control.width - 1)),
            start.y + static_cast<int32_t>(y * (control.height - 1))};
  }
  void Click(const YControl& control, double x = 0.5, double y = 0.5) {
    desktop.Click(GetPlace(control, x, y));
    desktop.Run();
  }
  void Drag(plat::Point from, plat::Point to, plat::Held button = plat::Left) {
    desktop.MoveTo(from);
    desktop.Press(button);
    desktop.MoveTo(to);
    desktop.Release(button);
    desktop.Run();
  }

  SkinnedWindow screen{{920, 600}};
  plat::MemoryDesktop& desktop = *screen.windows.desktop;
  YSignalGenerator generator;
};
