#pragma once

#include "values/number_value.h"

/// Numbers that show and read themselves in a unit. The defaults of each constructor are what a
/// definition starts from. The static functions write such a number for everybody else.
///
/// A user may type a number in the unit, or the text that the value shows.

class YUnitValue : public YValueNumber<double> {
 protected:
  struct Unit {
    YString (*format)(double number);
    /// Finds the number in what the user typed; false when there is none.
    bool (*read)(const YString& text, double& number);
    /// Steps that don't follow from the range; they get shorter when it is small.
    double increment = 0;
    double maxIncrement = 0;
  };
  YUnitValue(const Unit& unit, YVariableRef<double> ref, double min, double max);

  YString Format(double number) const override { return unit_.format(number); }
  bool Read(const YString& text, double& number) const override { return unit_.read(text, number); }

 private:
  Unit unit_;
};

/// A fraction shown as percents.
class YValuePercents : public YUnitValue {
 public:
  explicit YValuePercents(YVariableRef<double> ref = 0, double min = 0, double max = 1);
  static YString FormatFraction(double fraction);
};

/// A fraction of a turn shown as degrees.
class YValueDegreesFrom01 : public YUnitValue {
 public:
  explicit YValueDegreesFrom01(YVariableRef<double> ref = 0, double min = 0, double max = 1);
  static YString FormatDegrees(double turn);
};

/// A frequency in Hz, on a scale on which octaves are equally long. A range that begins at 0 has a
/// straight one.
class YValueFrequency : public YUnitValue {
 public:
  explicit YValueFrequency(YVariableRef<double> ref = 1000, double min = 20, double max = 20000);
  static YString FormatFrequency(double frequency);

  bool StepFine(int32_t count) override { return StepPosition(count); }
  double GetPosition() const override;

 protected:
  double GetAt(double position) const override;

 private:
  bool HasOctaves() const;
};

/// The same on a straight scale.
class YValueFrequencyLinear : public YUnitValue {
 public:
  explicit YValueFrequencyLinear(YVariableRef<double> ref = 1000, double min = 20,
                                 double max = 20000);
};

/// The decimal logarithm of a frequency.
class YValueFrequencyLog : public YUnitValue {
 public:
  explicit YValueFrequencyLog(YVariableRef<double> ref = 2, double min = 1.3010299956639813,
                              double max = 4.301029995663981);
};

/// A gain shown in decibels.
class YValueVolume : public YUnitValue {
 public:
  explicit YValueVolume(YVariableRef<double> ref = 1, double min = 0, double max = 1);
  static YString FormatVolume(double gain);
};

/// A place between left, -1, and right, 1.
class YValuePan : public YUnitValue {
 public:
  explicit YValuePan(YVariableRef<double> ref = 0, double min = -1, double max = 1);
  static YString FormatPan(double place);
};

/// Seconds shown as milliseconds.
class YValueTimeMS : public YUnitValue {
 public:
  explicit YValueTimeMS(YVariableRef<double> ref = 1, double min = 0, double max = 1);
  static YString FormatTime(double seconds);
};

/// A place between two neighbouring waveforms of the signal generator.
class YValueSignalGeneratorShape : public YUnitValue {
 public:
  explicit YValueSignalGeneratorShape(YVariableRef<double> ref = 5, double min = 0,
                                      double max = 15);
  static YString FormatShape(double shape);
};

/// A factor of the pitch.
class YValuePitch : public YValueNumber<double> {
 public:
  explicit YValuePitch(YVariableRef<double> ref = 1, double min = 0.25, double max = 4);
};

/// A MIDI note shown by its name. Only its number can be typed.
class YValueMIDINote : public YValueNumber<int32_t> {
 public:
  explicit YValueMIDINote(YVariableRef<int32_t> ref = 48, int32_t min = 0, int32_t max = 127)
      : YValueNumber(ref, min, max) {}
  static YString FormatNote(int32_t note);

 protected:
  YString Format(int32_t number) const override { return FormatNote(number); }
};

/// A number that moves in whole steps; the ends of the range are reached exactly.
class YValueStepDouble : public YValueNumber<double> {
 public:
  void LoadDefinition(const YXMLItem& item) override;

  double step = 0.01;

 protected:
  double Limit(double number) const override;
};

class YValueStepPercents : public YValueStepDouble {
 protected:
  YString Format(double number) const override { return YValuePercents::FormatFraction(number); }
  bool Read(const YString& text, double& number) const override;
};
