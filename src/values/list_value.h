#pragma once

#include "text/enum_identifiers.h"
#include "text/string_list.h"
#include "values/value.h"

/// Chooses one of several texts; the quantity is its index.
class YValueChoice : public YValue {
 public:
  int32_t Get() const { return variable.Get(); }

  YString GetText() const override { return GetChoice(variable.Get()); }
  void SetText(const YString& text) override { ParseUserText(text); }
  const YCharFilter& GetKind() const override { return YCharFilter::All(); }

  void Validate() override;
  bool SetDefault() override { return Assign(defaultValue); }
  bool Step(int32_t count, int32_t) override { return Assign(int64_t{variable.Get()} + count); }
  bool StepFine(int32_t count) override { return Step(count, 0); }
  double GetPosition() const override;
  bool SetPosition(double position) override { return Assign(GetAt(position)); }
  YString GetContentAt(double position) const override {
    return GetContentAtIndex(GetAt(position));
  }
  bool SetIndex(int32_t index) override { return Assign(index); }
  YString GetContentAtIndex(int32_t index) const override { return GetChoice(index); }

  YVariableRef<int32_t> variable;
  int32_t defaultValue = 0;

 protected:
  YValueChoice(YVariableRef<int32_t> ref, int32_t count);
  /// The text of a choice, empty for an index outside the choices.
  virtual YString GetChoice(int32_t index) const = 0;

  YString FormatDisplayText() const override { return GetChoice(variable.Get()); }
  /// The index at a place from 0 to 1.
  virtual int32_t GetAt(double position) const {
    return static_cast<int32_t>((GetCount() - 1) * position + 0.5);
  }
  /// Stores an index within the range and tells whether that was a change.
  bool Assign(int64_t index);
};

/// Chooses one of the texts of a list.
class YValueList : public YValueChoice {
 public:
  YValueList(YVariableRef<int32_t> ref, YStringList names);

  void LoadDefinition(const YXMLItem& item) override;
  int32_t GetCount() const override { return names_.Count(); }

 protected:
  YString GetChoice(int32_t index) const override;
  /// Leaves the choice when no text is the same name.
  bool ParseUserText(const YString& text) override;

 private:
  YStringList names_;
};

/// Chooses a value of an enumeration, by its identifiers.
class YValueEnum : public YValueChoice {
 public:
  YValueEnum(YVariableRef<int32_t> ref, const YEnumIdentifiers& identifiers)
      : YValueChoice(ref, identifiers.Count()), identifiers_(identifiers) {}

  void LoadDefinition(const YXMLItem& item) override;
  int32_t GetCount() const override { return identifiers_.Count(); }

 protected:
  YString GetChoice(int32_t index) const override { return identifiers_.GetName(index); }
  /// A text that names nothing chooses the first value.
  bool ParseUserText(const YString& text) override { return Assign(identifiers_.Find(text)); }

 private:
  YEnumIdentifiers identifiers_;
};
