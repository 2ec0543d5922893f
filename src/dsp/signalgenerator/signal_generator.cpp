/*
 * Gives a generator its default settings, copies them from another one and resets them. Settings
 * and table change together under the lock, so that whoever holds it finds a table in step with
 * them after a copy or reset.
 */
#include "dsp/signalgenerator/signal_generator.h"

#include <memory>

#include "core/random.h"

YSignalGeneratorSettings::YSignalGeneratorSettings() {
  envelope.minY = -1;
  envelope.AddEndPoints(0, 0);
  // Comes before the insertion, so that only the two end points are fixed in height and the peaks
  // between them stay movable.
  for (YEnvelopePoint& point : envelope.points) point.flags |= kEnvelopeFixedY;
  envelope.points.insert(envelope.points.begin() + 1, {{0.25, 1}, {0.75, -1}});
  for (int i = 0; i < kSteps; ++i) stepValues[i] = i % 2 == 0 ? 1 : -1;

  // From (0, 0) to (1, 1): switched on, it leaves the time as it is.
  operations.transform.AddEndPoints(0, 1);
  operations.amplitudeTransform.minX = operations.amplitudeTransform.minY = -1;
  operations.amplitudeTransform.AddEndPoints(-1, 1);
}

YSignalGenerator::YSignalGenerator() {
  SetDefaults();
}

void YSignalGenerator::CopySettings(const YSignalGenerator& source) {
  if (&source == this) return;
  // One lock after the other: two generators may be copied to each other at the same time.
  std::unique_ptr<YSignalGeneratorSettings> settings;
  std::array<float, kTableLength + 1> table;
  {
    const YLocker locker(source.lock);
    settings = std::make_unique<YSignalGeneratorSettings>(source);
    table = source.table_;
  }
  const YLocker locker(lock);
  static_cast<YSignalGeneratorSettings&>(*this) = std::move(*settings);
  table_ = table;
}

void YSignalGenerator::SetDefaults() {
  const YLocker locker(lock);
  const YSignalGeneratorSettings defaults;
  mode = defaults.mode;
  envelopeDepth = stepDepth = sampleDepth = smoothness = 0;
  stepBaseLowest = defaults.stepBaseLowest;
  customSample = false;

  // Set aside, because the assignment below replaces the whole struct and would lose the drawn
  // curves.
  YEnvelope transform = std::move(operations.transform);
  YEnvelope amplitudeTransform = std::move(operations.amplitudeTransform);
  operations = {};
  operations.transform = std::move(transform);
  operations.amplitudeTransform = std::move(amplitudeTransform);

  // Likewise for the loaded sample and its analysis; the rest starts afresh with a new seed.
  Harmonics old = std::move(harmonics);
  harmonics = {};
  harmonics.seed = static_cast<int64_t>(YRandomState::Next());
  harmonics.sampleFilePath = std::move(old.sampleFilePath);
  harmonics.analysisSample = std::move(old.analysisSample);
  harmonics.analysisSamplePath = std::move(old.analysisSamplePath);
  harmonics.analysisPeriod = std::move(old.analysisPeriod);
  harmonics.analysisMessage = std::move(old.analysisMessage);
  ComputeShape();
}
