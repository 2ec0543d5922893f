#pragma once

#include <cstdint>

#include "io/xml/storable.h"
#include "text/char_filter.h"
#include "values/variable_ref.h"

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
  /// Takes what the user typed, or the display text itself. No text changes nothing.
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
  /// Nobody finds anything among more choices, and a definition may ask for billions.
  static constexpr int32_t kMostChoices = 10'000;
  virtual bool SetIndex(int32_t index) = 0;
  /// The choice at the present position.
  int32_t GetIndex() const;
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
