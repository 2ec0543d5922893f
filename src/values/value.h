#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <utility>

#include "io/xml/storable.h"
#include "text/char_filter.h"

/// Where a typed value or a control keeps its quantity: in a variable of somebody who outlives it,
/// or inside. Other threads may use the variable: each access is whole.
template <class T>
class YVariableRef {
 public:
  YVariableRef() = default;
  YVariableRef(T value) : own_(value), holdsValue_(true) {}
  // A template, so that a plain 0 is a number and not a pointer.
  template <std::same_as<T*> Pointer>
  YVariableRef(Pointer variable) : outside_(variable) {}

  T Get() const { return Access().load(std::memory_order_relaxed); }
  void Set(T value) { Access().store(value, std::memory_order_relaxed); }

  /// What controls do with a reference that they are given later: they move to the variable that it
  /// names, store the value that it holds or, when it has neither, return to what they keep inside.
  /// Tells whether that changed anything.
  bool Follow(const YVariableRef& other) {
    if (!other.outside_ && other.holdsValue_) {
      const bool changed = !(Get() == other.own_);
      if (changed) Set(other.own_);
      return changed;
    }
    return std::exchange(outside_, other.outside_) != other.outside_;
  }

 private:
  std::atomic_ref<T> Access() const { return std::atomic_ref<T>(outside_ ? *outside_ : own_); }

  mutable T own_ = {};
  T* outside_ = nullptr;
  bool holdsValue_ = false;
};

/// One quantity that a user can edit. It knows its range, steps, default and texts, so sliders,
/// edit fields, menus and settings all work through this interface.
///
/// What changes the quantity returns whether it did; the caller then repaints or tells others.
/// Values have no lock: their owner's thread uses them.
class YValue : public YStorable {
 public:
  /// Replaces the texts that the user reads and types: asked with the empty text for the display
  /// text, and otherwise told what was typed.
  using TextFunction = YString (*)(YValue& value, const YString& text);

  /// Reads range, steps, default and format from the attributes of an element.
  virtual void LoadDefinition(const YXMLItem& item) = 0;
  /// Tells integers, real numbers and lists apart, and which characters an edit field takes.
  virtual const YCharFilter& GetKind() const = 0;

  YString GetDisplayText();
  /// Takes what the user typed, or the display text itself.
  bool SetFromUserText(const YString& text);

  /// Moves the quantity into its range. `Load` doesn't: whoever uses a stored value for more than
  /// showing it calls this first.
  virtual void Validate() = 0;
  bool SetDefault() override = 0;

  /// `count` steps, each twice as long per level up to the coarse step.
  virtual bool Step(int32_t count, int32_t level) = 0;
  /// Steps of a mouse that drags.
  virtual bool StepFine(int32_t count) = 0;

  /// The place in the range, from 0 to 1, and what sliders show for other places.
  virtual double GetPosition() const = 0;
  virtual bool SetPosition(double position) = 0;
  virtual YString GetContentAt(double position) const = 0;

  /// The number of choices that a menu offers; 0 when they are without number.
  virtual int32_t GetCount() const = 0;
  virtual bool SetIndex(int32_t index) = 0;
  virtual YString GetContentAtIndex(int32_t index) const = 0;

  TextFunction textFunction = nullptr;

 protected:
  /// The texts of a value without a text function.
  virtual YString FormatDisplayText() const = 0;
  virtual bool ParseUserText(const YString& text) = 0;

  /// A fine step for scales that aren't straight: a thousandth of the way.
  bool StepPosition(int32_t count);
  double GetPositionOfIndex(int32_t index) const;
};
