/*
 * Lays out the settings of one signal generator as tables of name, scale and field pointer, and
 * spreads them over six adapters. CreateAll builds these and connects them to the generator's
 * events. For the host, the base class calls Read and Write with an index into an adapter's table,
 * and the pointer there leads straight into the generator, which must therefore outlive the
 * adapters. For edits by the user, handlers turn the number of a changed item back into such an
 * index, so the order of each table and the arithmetic of its handlers have to agree.
 */
#include "plugin/parameters/signal_generator_parameters.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "plugin/parameters/parameter_description.h"

namespace {

using Setting = ParameterSignalGenerator::Setting;
using Settings = ParameterSignalGenerator::Settings;

constexpr YSpecialScale kFraction;
constexpr YSpecialScale kBothWays{YSpecialScale::Percents, -1, 1};
// The place of a shape stays continuous, so values between two shapes are kept; StepShape below is
// rounded to whole numbers.
constexpr YSpecialScale kShapePlace{YSpecialScale::SignalShape, 0, kSignalShapes - 1};
/// Hosts have stored steps of 1/37, so the last value names a shape that doesn't exist.
constexpr YSpecialScale kStepShape{YSpecialScale::StepShape, 0, kStepShapes};
// Must equal the count of fixed entries at the head of GetHarmonics. The handlers find the level
// of item i at 10 + 2 * i and its phase at 11 + 2 * i, so an entry added there without raising
// this would report edits for the wrong parameters.
constexpr int32_t kHarmonicsGenerator = 10;  // settings before the harmonics themselves
constexpr int32_t kShownHarmonics = 64;

YString Numbered(const char* text, int32_t number) {
  return YString::FromLiteral(text) + YString::FromInteger(number);
}

Settings GetMainSettings(YSignalGenerator& generator) {
  return {{"Shape", kShapePlace, &generator.shape},
          {"Custom morph", kFraction, &generator.envelopeDepth},
          {"Step sequencer", kFraction, &generator.stepDepth},
          {"Smoothness", kFraction, &generator.smoothness}};
}

Settings GetStepLevels(YSignalGenerator& generator) {
  Settings settings;
  // The loop variable must be a reference: its address is kept, and has to be that of the
  // generator's own element. The size before each push gives the number, so names start at "Value
  // 1".
  for (float& level : generator.stepValues) {
    settings.push_back(
        {Numbered("Value ", static_cast<int32_t>(settings.size()) + 1), kBothWays, &level});
  }
  return settings;
}

Settings GetStepTypes(YSignalGenerator& generator) {
  Settings settings;
  for (int8_t& type : generator.stepTypes) {
    settings.push_back(
        {Numbered("Shape ", static_cast<int32_t>(settings.size()) + 1), kStepShape, &type});
  }
  return settings;
}

Settings GetTransformations(YSignalGenerator& generator) {
  YSignalGenerator::Operations& operations = generator.operations;
  // Phase has to stay first, because OnPhaseChange tells of index 0 alone.
  return {{"Phase", kBothWays, &operations.phase},
          {"Skew", kBothWays, &operations.skew},
          {"Full skew", kBothWays, &operations.fullSkew},
          {"Halve", kBothWays, &operations.halve}};
}

Settings GetRepeats(YSignalGenerator& generator) {
  Settings settings;
  // Level and phase alternate, as the steps of 2 in the handlers expect: for i = 3, "Level 4" has
  // index 6 and "Phase 4" index 7.
  for (int i = 0; i < YSignalGenerator::kRepeats; ++i) {
    settings.push_back(
        {Numbered("Level ", i + 1), kBothWays, &generator.operations.harmonicLevels[i]});
    settings.push_back(
        {Numbered("Phase ", i + 1), kFraction, &generator.operations.harmonicPhases[i]});
  }
  return settings;
}

Settings GetHarmonics(YSignalGenerator& generator) {
  YSignalGenerator::Harmonics& harmonics = generator.harmonics;
  Settings settings = {
      {"Generator - Harmonicity", kBothWays, &harmonics.harmonicity},
      {"Generator - Slope", kBothWays, &harmonics.slope},
      {"Generator - Fullness", kFraction, &harmonics.fullness},
      {"Generator - Fundamental minimum", kFraction, &harmonics.fundamentalMinimum},
      {"Generator - Sample ratio", kFraction, &harmonics.sampleRatio},
      {"Post-processor - Sharpen", kBothWays, &harmonics.sharpen},
      {"Post-processor - Noise", kFraction, &harmonics.noise},
      {"Post-processor - Clean", kFraction, &harmonics.clean},
      {"Post-processor - Compress", kFraction, &harmonics.compress},
      {"Post-processor - Harmonize", kFraction, &harmonics.harmonize}};
  // Continues behind the 10 fixed entries: the last pair, i = 63, gets the indices 136 and 137,
  // which makes 138 parameters in this adapter.
  for (int i = 0; i < kShownHarmonics; ++i) {
    settings.push_back(
        {Numbered("Harmonics - Level ", i + 1), kFraction, &harmonics.magnitudes[i]});
    settings.push_back({Numbered("Harmonics - Phase ", i + 1), kFraction, &harmonics.phases[i]});
  }
  return settings;
}

// ---- Drawing new settings. The order of the draws is fixed: one state gives one result.

double Draw() {
  return YSharedRandomState::Draw15() / 32767.0;
}

void DrawMainSettings(YSignalGenerator& generator, double amount) {
  // An amount of 1 gives a reach of 2, enough to carry the shape from either end of its range to
  // the other.
  const double reach = 2 * amount;
  constexpr double kLast = kSignalShapes - 1;
  // Works on the shape's place from 0 to 1 and scales back at the end. With an amount of 0.25 the
  // reach is 0.5, so a shape in the middle lands between 0.25 and 0.75 of the range. What would
  // fall outside stops at the ends.
  generator.shape = kLast * std::clamp((Draw() - 0.5) * reach + generator.shape / kLast, 0.0, 1.0);
  // The result is dropped, but the draw moves the random state on; without it the two draws below
  // would give other values.
  Draw();
  generator.envelopeDepth = Draw();
  const double draw = Draw();
  // From an amount of 1 on, the old depth is ignored and the high power keeps most results near 0:
  // a draw of 0.9 gives about 0.12, one of 0.5 about 0.000001. Below that the depth moves by an
  // eighth of the reach at most, such as 0.125 either way for an amount of 0.5.
  generator.stepDepth =
      reach >= 2 ? std::pow(draw, 20)
                 : std::clamp(generator.stepDepth + (draw - 0.5) * reach * 0.25, 0.0, 1.0);
}

void DrawHarmonics(YSignalGenerator& generator, double amount) {
  // The settings are drawn first so that the harmonics are generated from the new ones.
  generator.RandomizeHarmonicsSettings(amount);
  generator.GenerateHarmonics();
}

}  // namespace

std::vector<std::unique_ptr<ParameterSpecialMainBase>> ParameterSignalGenerator::CreateAll(
    const YSpecialDescription& record, YPlugin& effect) {
  YSignalGenerator& generator = *record.generator;
  YSignalGeneratorEvents& events = generator.events;
  std::vector<std::unique_ptr<ParameterSpecialMainBase>> all;
  const auto create = [&](const char* group, Settings settings,
                          Draws draws) -> ParameterSignalGenerator& {
    // The constructor is private, out of reach for std::make_unique, hence the plain new.
    auto* const created = new ParameterSignalGenerator(record, effect, YString::FromLiteral(group),
                                                       std::move(settings), draws);
    // Only the main settings stand where the effect wants them.
    constexpr int32_t kBehindTheRest = 78;
    // The first adapter keeps the record's order, so the main settings must be created first. For
    // the others an order of 5 becomes 78, while one of 90 stays.
    if (!all.empty()) created->order = std::max(record.order, kBehindTheRest);
    // A preset may change any of them.
    generator.presets.OnChange.AddHandler<&ParameterSignalGenerator::OnEdit>(*created);
    // The vector owns the adapter from here on. Its growth moves the pointers and not the
    // adapters, so the returned reference and the connected handlers stay valid.
    all.emplace_back(created);
    return *created;
  };
  using Self = ParameterSignalGenerator;

  // One event covers all four main settings; the comparison in TellEdits picks out those that
  // differ.
  Self& main = create("", GetMainSettings(generator), DrawMainSettings);
  events.OnShapeChange.AddHandler<&Self::OnEdit>(main);

  Self& levels = create("Step sequencer", GetStepLevels(generator), nullptr);
  events.OnStepChange.AddHandler<&Self::OnItemChange<0, 1>>(levels);

  Self& types = create("Step sequencer", GetStepTypes(generator), nullptr);
  events.OnStepTypeChange.AddHandler<&Self::OnStepTypeChange>(types);

  // A function that draws nothing differs from nullptr: Draw still computes the shape and answers
  // true, so the effect is told and the known values are forgotten.
  Self& transformations =
      create("Transformations", GetTransformations(generator), [](YSignalGenerator&, double) {});
  events.OnTransformationChange.AddHandler<&Self::OnEdit>(transformations);
  events.OnPhaseChange.AddHandler<&Self::OnPhaseChange>(transformations);

  Self& repeats = create("Shape harmonics", GetRepeats(generator), nullptr);
  events.OnShapeHarmonicChange.AddHandler<&Self::OnItemChange<0, 2>>(repeats);
  events.OnShapeHarmonicPhaseChange.AddHandler<&Self::OnItemChange<1, 2>>(repeats);

  Self& harmonics = create("", GetHarmonics(generator), DrawHarmonics);
  // Hosts that play what they have recorded draw no harmonics, so they record these, too.
  events.OnHarmonicsChange.AddHandler<&Self::OnEdit>(harmonics);
  events.OnMagnitudeChange.AddHandler<&Self::OnItemChange<kHarmonicsGenerator, 2>>(harmonics);
  events.OnPhasesGraphChange.AddHandler<&Self::OnItemChange<kHarmonicsGenerator + 1, 2>>(harmonics);
  return all;
}

// The base is initialized before the members, so the size is taken while the settings are still
// there; they are moved out afterwards.
ParameterSignalGenerator::ParameterSignalGenerator(const YSpecialDescription& record,
                                                   YPlugin& effect, YString group,
                                                   Settings settings, Draws draws)
    : ParameterSpecialMainBase(record, effect, static_cast<int32_t>(settings.size()),
                               record.generator->lock, &record.generator->events.OnAutomation),
      generator_(*record.generator),
      group_(std::move(group)),
      settings_(std::move(settings)),
      draws_(draws) {}

YString ParameterSignalGenerator::GetName() {
  return JoinParameterNames(ParameterSpecialMainBase::GetName(), group_);
}

double ParameterSignalGenerator::Read(int32_t sub) const {
  return std::visit([](const auto* field) -> double { return *field; }, settings_[sub].field);
}

/// Whoever reads the table next computes it anew.
bool ParameterSignalGenerator::Write(int32_t sub, double value) {
  // The cast to int8_t would cut off a fraction, but step types arrive already rounded by their
  // scale.
  std::visit([&]<class T>(T* field) { *field = static_cast<T>(value); }, settings_[sub].field);
  return true;
}

bool ParameterSignalGenerator::Draw(double amount) {
  if (!draws_) return false;
  draws_(generator_, amount);
  // Done at once for a draw, unlike in Write, which leaves the table to its next reader.
  generator_.ComputeShape();
  return true;
}

/// Editors show more harmonics than hosts.
template <int32_t kFirst, int32_t kStep>
void ParameterSignalGenerator::OnItemChange(const YOnItemParams<int32_t>& params) {
  const int32_t sub = kFirst + kStep * params.item;
  // Items beyond the table are ignored: harmonic item 64 would have its level at 10 + 2 * 64 =
  // 138, just past the last index.
  if (sub < parameterCount) TellEdits(sub, 1);
}

/// A type may be set anew to what it is.
void ParameterSignalGenerator::OnStepTypeChange(const YOnItemParams<int32_t>& params) {
  // TellEdits would skip a value that equals the known one, so this sends without comparing, and a
  // type chosen again still reaches the host.
  BeginEdit(params.item);
  SendAutomationValueWithChange(params.item, GetValue(params.item));
}
