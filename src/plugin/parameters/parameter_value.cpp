// All that depends on the kind of a parameter, a class for each: where a value lies in the host's
// range, how it reads, what it is in the settings. Making such a value allocates nothing, so the
// operations of a record, which the audio thread calls too, make one for a moment.
#include "plugin/parameters/parameter_value.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <type_traits>

#include "plugin/parameters/parameter_description.h"
#include "text/formatter.h"
#include "values/list_value.h"
#include "values/number_value.h"

namespace {

double RoundHalfUp(double value) {
  return std::floor(value + 0.5);
}

/// Hosts ask for the text of any number, or of none.
double LimitPosition(double x) {
  return x > 0 ? std::min(x, 1.0) : 0;
}

/// Lets the text function of a record write a value. It works on a copy, since it reads the value
/// from a record.
template <class Variable, class T>
YString WriteText(const YParameterDescription& record, Variable variable, T value) {
  YParameterDescription copy = record;
  variable(copy) = value;
  return record.text(copy, {});
}

template <class Variable, class T>
bool ReadText(const YParameterDescription& record, Variable variable, const YString& text,
              T& value) {
  // Without a word, the function would answer the value instead of reading one.
  if (text.IsEmpty()) return false;
  YParameterDescription copy = record;
  record.text(copy, text);
  value = variable(copy);
  return true;
}

constexpr auto kNumberOf = [](YParameterDescription & record) -> auto& {
  return record.number.value;
};
constexpr auto kIntegerOf = [](YParameterDescription & record) -> auto& {
  return record.integer.value;
};
constexpr auto kIndexOf = [](YParameterDescription & record) -> auto& {
  return record.list.index;
};

class FloatValue final : public YValueNumber<double> {
 public:
  FloatValue(const YParameterDescription& record, YVariableRef<double> ref)
      : YValueNumber(ref, record.number.minimum, record.number.maximum), record_(record) {
    defaultValue = record.number.defaultValue;
    const double range = maximum - minimum;
    SetSteps(range * 0.0005, std::max(range * 0.005, range * 0.0005));
  }

  void Load(const YXMLItem& item) override {
    const YString* text = item.FindAttribute(name);
    Assign(text ? text->ToDouble() : defaultValue);
  }
  bool StepFine(int32_t count) override {
    return record_.number.law == YParameterLaw::Linear ? YValueNumber::StepFine(count)
                                                       : StepPosition(count);
  }
  double GetPosition() const override {
    const double place = YValueNumber::GetPosition();
    switch (record_.number.law) {
      case YParameterLaw::Square:
        return std::sqrt(place);
      case YParameterLaw::FourthPower:
        return std::sqrt(std::sqrt(place));
      default:
        return place;
    }
  }

 protected:
  double GetAt(double position) const override {
    const double square = position * position;
    const YParameterLaw law = record_.number.law;
    const double number = YValueNumber::GetAt(law == YParameterLaw::Square        ? square
                                              : law == YParameterLaw::FourthPower ? square * square
                                                                                  : position);
    return record_.Has(kParameterWholeNumbers) ? RoundHalfUp(number) : number;
  }
  YString Format(double number) const override {
    if (record_.text) return WriteText(record_, kNumberOf, number);
    return record_.format.IsEmpty() ? YString::FromDouble(number, 6)
                                    : YFormat(record_.format, number);
  }
  bool Read(const YString& text, double& number) const override {
    if (record_.text) return ReadText(record_, kNumberOf, text, number);
    number = text.ToDouble();
    return true;
  }

 private:
  const YParameterDescription& record_;
};

class IntegerValue final : public YValueNumber<int32_t> {
 public:
  IntegerValue(const YParameterDescription& record, YVariableRef<int32_t> ref)
      : YValueNumber(ref, record.integer.minimum, record.integer.maximum), record_(record) {
    defaultValue = record.integer.defaultValue;
  }

  void Load(const YXMLItem& item) override {
    const YString* text = item.FindAttribute(name);
    Assign(text ? text->ToInteger() : defaultValue);
  }

 protected:
  YString Format(int32_t number) const override {
    if (record_.text) return WriteText(record_, kIntegerOf, number);
    return record_.format.IsEmpty() ? YString::FromInteger(number)
                                    : YFormat(record_.format, number);
  }
  bool Read(const YString& text, int32_t& number) const override {
    if (record_.text) return ReadText(record_, kIntegerOf, text, number);
    number = static_cast<int32_t>(text.ToInteger());
    return true;
  }

 private:
  const YParameterDescription& record_;
};

class EnumerationValue final : public YValueChoice {
 public:
  EnumerationValue(const YParameterDescription& record, YVariableRef<int32_t> ref)
      : YValueChoice(ref, CountOf(record)), record_(record) {
    defaultValue = record.list.defaultIndex;
  }

  int32_t GetCount() const override { return CountOf(record_); }
  void LoadDefinition(const YXMLItem&) override {}

  /// The settings name the item. Those of older versions have its number.
  bool Store(YXMLItem& item) const override {
    item.SetAttribute(name + "Enum", record_.GetItemName(Get()));
    return true;
  }
  void Load(const YXMLItem& item) override {
    if (const YString* text = item.FindAttribute(name + "Enum")) {
      const int32_t index = record_.FindItem(*text);
      Assign(index < 0 ? defaultValue : index);
    } else {
      text = item.FindAttribute(name);
      Assign(text ? text->ToInteger() : defaultValue);
    }
  }

 protected:
  /// Each item has an equal share of the host's range.
  int32_t GetAt(double position) const override {
    return std::min(static_cast<int32_t>(GetCount() * position), GetCount() - 1);
  }
  YString GetChoice(int32_t index) const override {
    return record_.text ? WriteText(record_, kIndexOf, index) : record_.GetItemName(index);
  }
  bool ParseUserText(const YString& text) override {
    int32_t index = 0;
    if (!record_.text) {
      index = record_.FindItem(text);
    } else if (!ReadText(record_, kIndexOf, text, index)) {
      return false;
    }
    return Assign(index);
  }

 private:
  static int32_t CountOf(const YParameterDescription& record) {
    return static_cast<int32_t>(record.list.names.size());
  }

  const YParameterDescription& record_;
};

/// A switch by itself or that of a group. Settings keep the byte as it is, as a signed number.
class SwitchValue final : public YValue {
 public:
  SwitchValue(YVariableRef<uint8_t> ref, bool defaultValue)
      : variable_(ref), defaultValue_(defaultValue) {}

  YString GetText() const override {
    return YString::FromInteger(static_cast<int8_t>(variable_.Get()));
  }
  void SetText(const YString& text) override {
    variable_.Set(static_cast<uint8_t>(text.ToInteger()));
  }
  void LoadDefinition(const YXMLItem&) override {}
  const YCharFilter& GetKind() const override { return YCharFilter::All(); }

  void Validate() override {}
  bool SetDefault() override { return Assign(defaultValue_); }
  bool Step(int32_t count, int32_t) override { return count != 0 && Assign(count > 0); }
  bool StepFine(int32_t count) override { return Step(count, 0); }
  double GetPosition() const override { return IsOn() ? 1 : 0; }
  bool SetPosition(double position) override { return Assign(position >= 0.5); }
  YString GetContentAt(double position) const override { return NameOf(position >= 0.5); }
  int32_t GetCount() const override { return 2; }
  bool SetIndex(int32_t index) override { return Assign(index > 0); }
  YString GetContentAtIndex(int32_t index) const override { return NameOf(index > 0); }

 protected:
  YString FormatDisplayText() const override { return NameOf(IsOn()); }
  bool ParseUserText(const YString& text) override {
    return Assign(text.EqualsNoCase("On") || text.ToDouble() >= 0.5);
  }

 private:
  static YString NameOf(bool on) { return on ? YString("On") : YString("Off"); }
  bool IsOn() const { return variable_.Get() != 0; }
  bool Assign(bool on) {
    const bool changed = on != IsOn();
    variable_.Set(on);
    return changed;
  }

  YVariableRef<uint8_t> variable_;
  const bool defaultValue_;
};

/// A line of text. It has a place in the settings, and none in the host's range.
class TextValue final : public YStorable {
 public:
  explicit TextValue(YParameterDescription& record) : record_(record) {}

  YString GetText() const override { return record_.textValue; }
  void SetText(const YString& text) override { record_.textValue = text; }
  bool SetDefault() override {
    record_.textValue.SetEmpty();
    return true;
  }

 private:
  YParameterDescription& record_;
};

/// What a value made for a moment works on: the record's own value, that of its glide, or a number
/// of its own, with which a question changes nothing.
enum class Target { Value, Glide, Copy };

/// Makes the value of a record and hands it to `use`, which takes a `YValue&`, or a `YStorable&` if
/// it has to do with lines of text too. Does nothing for kinds without one.
template <class Use>
void With(const YParameterDescription& constRecord, Target target, Use use) {
  // Who only asks changes nothing: values are always in their range.
  auto& record = const_cast<YParameterDescription&>(constRecord);
  const auto refer = [&]<class T>(YShared<T>& value, YShared<T>& gliding) {
    if (target == Target::Copy) return YVariableRef<T>(T{value});
    return YVariableRef<T>(target == Target::Glide ? &gliding : &value);
  };
  const auto useValue = [&](auto value) { use(value); };
  switch (record.kind) {
    case YParameterKind::Float:
      return useValue(FloatValue(record, refer(record.number.value, record.number.gliding)));
    case YParameterKind::Integer:
      return useValue(IntegerValue(record, refer(record.integer.value, record.integer.gliding)));
    case YParameterKind::Enumeration:
      return useValue(EnumerationValue(record, refer(record.list.index, record.list.index)));
    case YParameterKind::Switch:
      return useValue(SwitchValue(refer(record.toggle.value, record.toggle.value),
                                  record.toggle.defaultValue != 0));
    case YParameterKind::Group:
      if (!record.group.on) return;
      return useValue(
          SwitchValue(refer(*record.group.on, *record.group.on), record.group.defaultValue != 0));
    case YParameterKind::Text:
      if constexpr (std::invocable<Use, YStorable&>) {
        TextValue value(record);
        use(value);
      }
      return;
    case YParameterKind::None:
    case YParameterKind::Button:
      return;
  }
}

}  // namespace

std::unique_ptr<YValue> YMakeParameterValue(YParameterDescription& record) {
  std::unique_ptr<YValue> made;
  With(record, Target::Value, [&]<std::derived_from<YValue> Value>(const Value& value) {
    made = std::make_unique<Value>(value);
  });
  return made;
}

double YParameterDescription::GetNormalized() const {
  // Each block asks all parameters that may glide, and most of them are like this.
  if (kind == YParameterKind::Float && number.law == YParameterLaw::Linear) {
    return YValueNumber<double>::Locate(number.value, number.minimum, number.maximum);
  }
  double position = 0;
  With(*this, Target::Value, [&](const YValue& value) { position = value.GetPosition(); });
  return position;
}

double YParameterDescription::GetNormalizedDefault() const {
  double position = 0;
  With(*this, Target::Copy, [&](YValue& value) {
    value.SetDefault();
    position = value.GetPosition();
  });
  return position;
}

void YParameterDescription::SetNormalized(double x) {
  With(*this, Target::Value, [&](YValue& value) { value.SetPosition(LimitPosition(x)); });
}

void YParameterDescription::SetGlidingNormalized(double x) {
  if (kind != YParameterKind::Float && kind != YParameterKind::Integer) return;
  With(*this, Target::Glide, [&](YValue& value) { value.SetPosition(LimitPosition(x)); });
}

YString YParameterDescription::GetText() const {
  YString shown;
  With(*this, Target::Value, [&](YValue& value) { shown = value.GetDisplayText(); });
  return shown;
}

void YParameterDescription::SetText(const YString& typed) {
  With(*this, Target::Value, [&](YValue& value) { value.SetFromUserText(typed); });
}

YString YParameterDescription::GetTextAt(double x) const {
  YString shown;
  With(*this, Target::Copy,
       [&](const YValue& value) { shown = value.GetContentAt(LimitPosition(x)); });
  return shown;
}

double YParameterDescription::FindNormalized(const YString& typed) const {
  double position = 0;
  With(*this, Target::Copy, [&](YValue& value) {
    value.SetFromUserText(typed);
    position = value.GetPosition();
  });
  return position;
}

void YParameterDescription::Store(YXMLItem& item, const YString& key) const {
  With(*this, Target::Value, [&](YStorable& value) {
    value.name = key;
    value.Store(item);
  });
}

void YParameterDescription::Load(const YXMLItem& item, const YString& key) {
  With(*this, Target::Value, [&](YStorable& value) {
    value.name = key;
    value.Load(item);
  });
}
