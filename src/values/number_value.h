#pragma once

#include <concepts>
#include <cstdint>
#include <type_traits>

#include "values/value.h"

/// A number in a closed range. `T` is `double`, `float` or an integer of 16, 32 or 64 bits.
template <class T>
class YValueNumber : public YValue {
 public:
  /// The steps follow from the range: a thousandth of it, and ten times that.
  explicit YValueNumber(YVariableRef<T> ref = T{}, T min = 0, T max = 100);

  T Get() const { return variable.Get(); }

  YString GetText() const override;
  void SetText(const YString& text) override { variable.Set(ReadPlain(text)); }
  bool Store(YXMLItem& item) const override;
  void Load(const YXMLItem& item) override;
  void LoadDefinition(const YXMLItem& item) override;
  const YCharFilter& GetKind() const override;

  void Validate() override;
  bool SetDefault() override { return Assign(defaultValue); }
  bool Step(int32_t count, int32_t level) override;
  bool StepFine(int32_t count) override;
  double GetPosition() const override { return Locate(variable.Get(), minimum, maximum); }
  bool SetPosition(double position) override { return Assign(GetAt(position)); }
  YString GetContentAt(double position) const override { return Format(GetAt(position)); }
  int32_t GetCount() const override;
  bool SetIndex(int32_t index) override { return SetPosition(GetPositionOfIndex(index)); }
  YString GetContentAtIndex(int32_t index) const override {
    return GetContentAt(GetPositionOfIndex(index));
  }

  /// Where a number lies in a range, from 0 to 1.
  static double Locate(T number, T minimum, T maximum);

  YVariableRef<T> variable;
  T minimum;
  T maximum;
  T increment;
  T maxIncrement;
  T defaultValue;
  /// Both writes the number and finds it in what the user types.
  YString format = "{0}";

 protected:
  static constexpr bool kInteger = std::integral<T>;
  /// Holds every step and every position without overflow.
  using Wide = std::conditional_t<kInteger, __int128, T>;

  /// What classes with a unit replace: the text of a number, and the number in what the user typed.
  /// Reading returns false when there is none.
  virtual YString Format(T number) const;
  virtual bool Read(const YString& text, T& number) const;
  /// The number at a place in the range.
  virtual T GetAt(double position) const;
  /// The nearest number that the value may have.
  virtual T Limit(T number) const;

  YString FormatDisplayText() const override { return Format(variable.Get()); }
  bool ParseUserText(const YString& text) override;

  /// Stores a number within the range and tells whether that was a change.
  bool Assign(Wide number);
  /// Reads a number of a definition. What isn't finite counts as missing.
  static bool ReadNumber(const YXMLItem& item, const YString& key, T& number);
  /// Gives other steps than the usual ones, unless the range is too small for them.
  void SetSteps(T fine, T coarse);

 private:
  static T ReadPlain(const YString& text);
};

extern template class YValueNumber<double>;
extern template class YValueNumber<float>;
extern template class YValueNumber<int16_t>;
extern template class YValueNumber<int32_t>;
extern template class YValueNumber<int64_t>;
