/*
 * Wraps a value that it owns and passes calls on to it, so the quantity lives only in the inner
 * object. Positions are converted on the way: by the root when they are read, by the matching
 * power when they are set or previewed. The two undo each other, so a slider stays where the user
 * put it, apart from rounding and limits of the inner value.
 */
#pragma once

#include <cmath>
#include <memory>
#include <utility>

#include "values/value.h"

/// Shows another value on a bent scale, so that a knob gives more room to its lower part: the
/// position is the root of the value's own. Everything else is that of the value.
template <int Power>
class YValueScalePower : public YValue {
 public:
  // Takes ownership. `value` must not be null, as the methods use it unchecked.
  explicit YValueScalePower(std::unique_ptr<YValue> value) : inner_(std::move(value)) {}

  YString GetText() const override { return inner_->GetText(); }
  void SetText(const YString& text) override { inner_->SetText(text); }
  bool SetDefault() override { return inner_->SetDefault(); }
  bool Store(YXMLItem& item) const override { return inner_->Store(item); }
  void Load(const YXMLItem& item) override { inner_->Load(item); }
  void LoadDefinition(const YXMLItem& item) override { inner_->LoadDefinition(item); }
  const YCharFilter& GetKind() const override { return inner_->GetKind(); }
  void Validate() override { inner_->Validate(); }
  bool Step(int32_t count, int32_t level) override { return inner_->Step(count, level); }
  int32_t GetCount() const override { return inner_->GetCount(); }
  bool SetIndex(int32_t index) override { return inner_->SetIndex(index); }

  // Moves the bent position, not the inner one: with `Power` 2, a step from 0.5 to 0.501 reaches
  // the inner value as 0.251001.
  bool StepFine(int32_t count) override { return StepPosition(count); }
  double GetPosition() const override { return std::pow(inner_->GetPosition(), 1.0 / Power); }
  bool SetPosition(double position) override {
    return inner_->SetPosition(std::pow(position, Power));
  }
  YString GetContentAt(double position) const override {
    return inner_->GetContentAt(std::pow(position, Power));
  }
  YString GetContentAtIndex(int32_t index) const override {
    return inner_->GetContentAtIndex(index);
  }

 protected:
  // Asks the public method, so that a text function set on the inner value still counts.
  YString FormatDisplayText() const override { return inner_->GetDisplayText(); }
  bool ParseUserText(const YString& text) override { return inner_->SetFromUserText(text); }

 private:
  std::unique_ptr<YValue> inner_;
};

using YValueScaleSqr = YValueScalePower<2>;
