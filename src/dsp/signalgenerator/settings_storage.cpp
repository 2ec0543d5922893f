// The settings of a signal generator as an XML element.
#include <algorithm>
#include <cmath>
#include <span>

#include "dsp/signalgenerator/signal_generator.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/storable.h"

namespace {

using Settings = YSignalGeneratorSettings;

// ---- Attributes that are always there. A missing one leaves the setting as it is.

void StoreAlways(const YStoreContext& context, const YString& key, double& value, double low,
                 double high) {
  if (context.store) {
    context.item.SetAttributeDouble(key, value);
  } else if (const YString* text = context.item.FindAttribute(key)) {
    const double stored = text->ToDouble();
    // A value that isn't finite leaves the setting alone, as a missing attribute does; clamp would
    // let a NaN through.
    if (std::isfinite(stored)) value = std::clamp(stored, low, high);
  }
}

/// Stores how many entries of an array are in use, and returns those that the document holds. It
/// may claim any number of them.
template <class T, size_t kMost>
std::span<T> StoreCount(const YStoreContext& context, const YString& key, int32_t& count,
                        std::array<T, kMost>& entries) {
  // Read at 64 bits and clamped before it is narrowed, so a huge claim can't wrap around to a
  // small or negative count.
  int64_t stored = count;
  YStorable::StoreAlways(context, key, stored);
  // The two limits differ at the bottom. A document that claims 0 entries gives a count of 1 but
  // an empty span, so nothing is read into the array. A claim above kMost gives kMost for both.
  count = static_cast<int32_t>(std::clamp<int64_t>(stored, 1, kMost));
  return {entries.data(), static_cast<size_t>(std::clamp<int64_t>(stored, 0, kMost))};
}

// ---- Attributes that are left out at 0

void StoreLimited(const YStoreContext& context, const YString& key, double& value, double low) {
  YStorable::StoreNumber(context, key, value);
  // Applies to loaded values; writing leaves the setting as it is.
  if (!context.store) value = std::clamp(value, low, 1.0);
}

// ---- Everything else

void Limit(std::span<float> values, float low) {
  // Tested before clamp, which would hand a NaN back unchanged.
  for (float& value : values) value = std::isfinite(value) ? std::clamp(value, low, 1.0f) : 0;
}

/// Floats as they lie in memory, compressed.
void StoreBlock(const YStoreContext& context, std::span<float> values, float low) {
  const auto bytes = static_cast<int64_t>(values.size_bytes());
  if (context.store) {
    YHexaStream::EncodeValue(context.item, values.data(), bytes, true);
  } else {
    // The decoded bytes may form any float, infinities and NaN included, so they are limited
    // before anyone uses them.
    YHexaStream::DecodeValue(context.item, values.data(), bytes, true);
    Limit(values, low);
  }
}

/// Hands the child with this name to `store`. When it is missing, it is created for writing; for
/// reading the answer is false.
template <class Store>
bool StoreChild(const YStoreContext& context, const YString& element, Store&& store) {
  // GetOrAddSubItem makes sure of an item when writing, so the answer can be false for reading
  // alone.
  YXMLItem* const item =
      context.store ? &context.item.GetOrAddSubItem(element) : context.item.FindSubItem(element);
  if (item) store(YStoreContext{context.store, *item});
  return item;
}

/// The same for a child that counts as empty when it is missing.
template <class Store>
void StoreGroup(const YStoreContext& context, const YString& element, Store&& store) {
  YXMLItem empty;
  // Reached without a child just when reading. The callback then runs on an empty item, so
  // attributes left out at 0 are reset instead of keeping the values from before.
  if (!StoreChild(context, element, store)) store(Loading(empty));
}

void StoreEnvelope(const YStoreContext& context, const YString& element, YEnvelope& envelope) {
  StoreChild(context, element, [&](const YStoreContext& child) {
    // Clears what an earlier save left, so that old entries don't mix with the new ones. When
    // reading finds no such child, the envelope stays as it is.
    if (child.store) child.item.ClearSubItems();
    envelope.Store(child);
  });
}

void StoreSteps(const YStoreContext& context, Settings& settings) {
  if (context.store) context.item.ClearSubItems();
  const std::span values =
      StoreCount(context, "StepItemCount", settings.stepCount, settings.stepValues);
  // Types and values share one count, so both spans have the same size.
  const std::span types(settings.stepTypes.data(), values.size());
  StoreAlways(context, "StepDepth", settings.stepDepth, 0, 1);
  YStorable::StoreInteger(context, "StepBaseLowest", settings.stepBaseLowest, true);
  YStorable::StoreDoubleArray(context, values, "Item", 0);
  YStorable::StoreIntArray(context, types, "Types", 0, 0);
  // What follows repairs loaded data: values go to -1 to 1, and types to the step shapes that
  // exist.
  if (context.store) return;
  Limit(values, -1);
  for (int8_t& type : types) type = std::clamp<int8_t>(type, 0, kStepShapes - 1);
}

void StoreOperations(const YStoreContext& context, Settings::Operations& operations) {
  StoreLimited(context, "Phase", operations.phase, -1);
  StoreLimited(context, "Skew", operations.skew, -1);
  StoreLimited(context, "FullSkew", operations.fullSkew, -1);
  StoreLimited(context, "Halve", operations.halve, -1);
  for (int i = 0; i < Settings::kRepeats; ++i) {
    // The first repeat is the second harmonic, so i = 0 is stored as Harmonic2 and HarmonicPhase2.
    const YString number = YString::FromInteger(i + 2);
    StoreLimited(context, "Harmonic" + number, operations.harmonicLevels[i], -1);
    StoreLimited(context, "HarmonicPhase" + number, operations.harmonicPhases[i], 0);
  }
  YStorable::StoreInteger(context, "TransformEnable", operations.transformEnable);
  YStorable::StoreInteger(context, "AmplitudeTransformEnable", operations.amplitudeTransformEnable);
  StoreEnvelope(context, "Transform", operations.transform);
  StoreEnvelope(context, "AmplitudeTransform", operations.amplitudeTransform);
}

void StoreNormal(const YStoreContext& context, Settings& settings) {
  StoreAlways(context, "value", settings.shape, 0, kSignalShapes - 1);
  StoreAlways(context, "Smoothness", settings.smoothness, 0, 1);
  // StoreAlways keeps the present value when the attribute is missing. Resetting it first makes a
  // document without one load with a depth of 0.
  if (!context.store) settings.envelopeDepth = 0;
  StoreAlways(context, "EnvelopeDepth", settings.envelopeDepth, 0, 1);
  StoreEnvelope(context, "Envelope", settings.envelope);
  StoreChild(context, "Step", [&](const YStoreContext& step) { StoreSteps(step, settings); });

  // The element itself is the flag: reading takes its presence for a custom sample. An old one
  // must therefore go when there is none to write.
  if (context.store && !settings.customSample) {
    if (YXMLItem* const old = context.item.FindSubItem("CustomSample")) old->Remove();
  } else {
    // When reading, this turns the custom sample on or off by whether the child was found; when
    // writing, the flag is already true and stays so.
    settings.customSample = StoreChild(context, "CustomSample", [&](const YStoreContext& sample) {
      StoreAlways(sample, "Depth", settings.sampleDepth, 0, 1);
      StoreBlock(sample, settings.sampleTable, -1);
    });
    // Without a table of its own, the depth from an earlier load must not linger.
    if (!settings.customSample) settings.sampleDepth = 0;
  }

  StoreGroup(context, "Operations", [&](const YStoreContext& operations) {
    StoreOperations(operations, settings.operations);
  });
}

void StoreHarmonics(const YStoreContext& context, Settings::Harmonics& harmonics) {
  // The count comes first because it sizes the spans for both magnitudes and phases. Entries
  // behind it are neither written nor read.
  const std::span magnitudes = StoreCount(context, "Count", harmonics.count, harmonics.magnitudes);
  const std::span phases(harmonics.phases.data(), magnitudes.size());
  // True whenever the context stores, so the branch with single attributes serves reading alone.
  if (StoreChild(context, "Magnitudes",
                 [&](const YStoreContext& block) { StoreBlock(block, magnitudes, 0); })) {
    StoreGroup(context, "Phases",
               [&](const YStoreContext& block) { StoreBlock(block, phases, 0); });
  } else {
    // Documents of older versions hold an attribute for each.
    YStorable::StoreDoubleArray(context, magnitudes, "X", 0);
    YStorable::StoreDoubleArray(context, phases, "Y", 0);
    // The attributes pass through no StoreBlock, so they are limited here.
    Limit(magnitudes, 0);
    Limit(phases, 0);
  }

  StoreAlways(context, "Harmonicity", harmonics.harmonicity, -1, 1);
  StoreAlways(context, "Slope", harmonics.slope, -1, 1);
  StoreAlways(context, "Fullness", harmonics.fullness, 0, 1);
  StoreAlways(context, "FundamentalMinimum", harmonics.fundamentalMinimum, 0, 1);
  YStorable::StoreAlways(context, "Seed", harmonics.seed);
  StoreAlways(context, "SampleRatio", harmonics.sampleRatio, 0, 1);
  StoreAlways(context, "SamplePosition", harmonics.samplePosition, 0, 1);
  YStorable::StoreAlways(context, "SampleFilePath", harmonics.sampleFilePath);
  StoreLimited(context, "PostProcess.Sharpen", harmonics.sharpen, -1);
  StoreLimited(context, "PostProcess.Noise", harmonics.noise, 0);
  StoreLimited(context, "PostProcess.Clean", harmonics.clean, 0);
  StoreLimited(context, "PostProcess.Compress", harmonics.compress, 0);
  StoreLimited(context, "PostProcess.Harmonize", harmonics.harmonize, 0);
}

}  // namespace

bool YSignalGenerator::Store(YXMLItem& item) {
  // Held throughout, so that no other holder of the lock changes settings halfway through the
  // document.
  const YLocker locker(lock);
  StoreMode(Saving(item));
  return true;
}

void YSignalGenerator::Load(YXMLItem& item) {
  const YLocker locker(lock);
  // Back to the default first, so that the mode before the load can't decide how a document
  // without the attribute is read.
  mode = {};
  StoreMode(Loading(item));
  // Comes last, when the new settings are complete, and still under the lock.
  ComputeShape();
}

void YSignalGenerator::StoreMode(const YStoreContext& context) {
  // Has to come first: when loading, the mode just read chooses the branch below. Only that mode's
  // settings are stored or loaded; those of the other keep their values in memory.
  YStorable::StoreAlways(context, "Mode", mode);
  if (mode == YSignalGeneratorKind::Normal) {
    StoreNormal(context, *this);
  } else {
    StoreGroup(context, "Harmonics",
               [&](const YStoreContext& child) { StoreHarmonics(child, harmonics); });
  }
  presets.StoreCurrentPresetIndex(context);
}
