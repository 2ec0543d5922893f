#pragma once

#include "core/lock.h"
#include "dsp/envelope/envelope.h"
#include "dsp/envelope/envelope_computer.h"
#include "dsp/model_events.h"

/// The envelope of a note: attack, decay, sustain and release, built from a few times or from two
/// drawn curves. Whoever changes settings holds `lock` and calls `Update`.
class YADSR {
 public:
  YADSR() { Update(); }

  // In seconds at a time scale of 1.
  double delay = 0;
  double attack = 0.01;
  double hold = 0;
  double decay = 0.1;
  double release = 0.1;

  double sustain = 0.5;  // a level
  double smoothing = 0;
  double attackShape = 0;  // from −1 to 1
  double decayShape = 0;
  double releaseShape = 0;
  double timeScale = 1;

  /// In place of times and shapes: drawn over x from 0 to 1, and stretched to the times of attack
  /// and release.
  bool customShape = false;
  YEnvelope attackEnvelope;
  YEnvelope releaseEnvelope;

  void Update();

  /// Where the parts end. The sustained part is drawn with a fixed length.
  struct Ends {
    double delay = 0, attack = 0, hold = 0, decay = 0, sustain = 0, release = 0;
  };
  const Ends& GetEnds() const { return ends_; }
  const YEnvelope& GetEnvelope() const { return envelope_; }
  const YEnvelopeComputer& GetComputer() const { return computer_; }

  YModelEvents events;
  YLock lock;

 private:
  void BuildFromTimes();
  void BuildFromCurves();

  Ends ends_;
  YEnvelope envelope_;
  YEnvelopeComputer computer_;
};
