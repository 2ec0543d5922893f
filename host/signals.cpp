/*
 * Makes the test sounds and the sources that playback reads from. MakeSound picks a generator by
 * name, sizes the sound and lets the generator fill it. FromMemory turns a finished sound into a
 * Source, and Extend wraps any Source to lengthen or cut it. A source signals its end by giving
 * fewer frames than it was asked for, and each call to read moves it forward.
 */
#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <random>

#include "host/plugin.h"
#include "host/sound.h"

namespace host {

namespace {

using std::numbers::pi;

/// White noise between -1 and 1, the same on every machine.
class Noise {
 public:
  // The generator gives 0 to 2^32 - 1, so 0 becomes -1, 2^31 becomes 0, and 1 itself is never
  // reached.
  double Next() { return random_() / 2147483648.0 - 1; }

 private:
  // Not seeded, so it starts with the fixed default and every new Noise repeats the same values.
  std::mt19937 random_;
};

double NoteFrequency(int midiNote) {
  // Note 69 is 440 Hz and twelve notes double it: note 57 gives 220 Hz and note 33 gives 55 Hz.
  return 440 * std::exp2((midiNote - 69) / 12.0);
}

/// Adds a note. `wave` is asked for its value at each time since the start, in seconds.
template <class Wave>
void Add(Sound& sound, double start, double length, double left, double right, Wave wave) {
  const auto first = static_cast<std::size_t>(start * sound.rate);
  // A note that runs past the end is cut, and one that starts behind it adds nothing, since `last`
  // is then below `first`.
  const std::size_t last =
      std::min(first + static_cast<std::size_t>(length * sound.rate), sound.Frames());
  for (std::size_t i = first; i < last; ++i) {
    const double value = wave(static_cast<double>(i - first) / sound.rate);
    sound.channels[0][i] += static_cast<float>(left * value);
    sound.channels[1][i] += static_cast<float>(right * value);
  }
}

/// A plucked string: the higher a harmonic, the sooner it fades.
double Pluck(double frequency, int harmonics, double fading, double time) {
  double value = 0;
  for (int k = 1; k <= harmonics; ++k) {
    // Harmonic k has a strength of 1/k and fades at (1 + 0.5k) times `fading`: 1.5 times for the
    // first, 4 times for the sixth.
    value += std::sin(2 * pi * k * frequency * time) / k * std::exp(-fading * (1 + 0.5 * k) * time);
  }
  // The note rises over its first 2.5 ms, since a sudden start would click.
  return value * std::min(1.0, time * 400);
}

void AddBass(Sound& sound, double bar, double beat, int root) {
  constexpr double beats[] = {0, 0.75, 1.5, 2, 2.75, 3.5};
  for (const double at : beats) {
    // The notes at 1.5 and 3.5 jump up an octave. Comparing doubles is exact here, as both values
    // come unchanged from the table.
    const double frequency = NoteFrequency(at == 1.5 || at == 3.5 ? root + 12 : root);
    Add(sound, bar + at * beat, 1, 0.2, 0.2,
        [&](double time) { return Pluck(frequency, 6, 3, time); });
  }
}

void AddChords(Sound& sound, double bar, double beat, const std::array<int, 4>& notes) {
  constexpr double beats[] = {0, 1.5, 2.5};
  // The share of each chord note that goes to the right. The first gets 0.09 left and 0.01 right,
  // so the four notes spread out while each keeps a total of 0.1.
  constexpr double right[] = {0.1, 0.9, 0.75, 0.25};
  for (const double at : beats) {
    for (std::size_t i = 0; i < notes.size(); ++i) {
      const double frequency = NoteFrequency(notes[i]);
      Add(sound, bar + at * beat, 2, 0.1 * (1 - right[i]), 0.1 * right[i],
          [&](double time) { return Pluck(frequency, 24, 1, time); });
    }
  }
}

void AddShakers(Sound& sound, double bar, double beat, Noise& noise) {
  for (int step = 0; step < 16; ++step) {
    // Sixteenth notes: the one halfway through each beat is loudest, those on the beat come next,
    // and the odd ones are softest. The side changes with every beat.
    const double loud = step % 4 == 2 ? 0.24 : step % 2 ? 0.08 : 0.14;
    const double right = step / 4 % 2 ? 0.8 : 0.2;
    double before = 0;
    Add(sound, bar + step * beat / 4, 0.1, loud * (1 - right), loud * right, [&](double time) {
      const double now = noise.Next();
      // Subtracting the previous value takes out the low frequencies and leaves a bright hiss.
      // After 0.1 seconds it has faded to about 0.0025, so the cut at the end isn't heard.
      return (now - std::exchange(before, now)) * std::exp(-60 * time);
    });
  }
}

/// Bass, chords and shakers, so that every part of the spectrum has something to do.
void MakeTune(Sound& sound) {
  struct Bar {
    int root;
    std::array<int, 4> chord;
  };
  constexpr Bar bars[] = {{33, {57, 60, 64, 67}},
                          {29, {57, 60, 64, 65}},
                          {36, {55, 60, 64, 67}},
                          {31, {55, 59, 62, 69}}};
  constexpr double beat = 60 / kTempo;
  // Four bars of four beats at half a second make 8 seconds. A change of tempo or bars has to
  // change the constant too, or this won't compile.
  static_assert(std::size(bars) * 4 * beat == kTuneSeconds);
  Noise noise;
  double time = 0;
  // The bars repeat until the sound is full, and Add cuts the last one. The noise runs on from bar
  // to bar, so the shakers differ in each round.
  for (std::size_t i = 0; time * sound.rate < static_cast<double>(sound.Frames()); ++i) {
    const Bar& bar = bars[i % std::size(bars)];
    AddBass(sound, time, beat, bar.root);
    AddChords(sound, time, beat, bar.chord);
    AddShakers(sound, time, beat, noise);
    time += 4 * beat;
  }
}

void MakeNoise(Sound& sound) {
  Noise noise;
  // One generator fills left and then right, so the two channels are unrelated.
  for (auto& channel : sound.channels) {
    for (float& sample : channel) sample = static_cast<float>(0.25 * noise.Next());
  }
}

/// From 20 Hz to 20 kHz, an octave always taking the same time.
void MakeSweep(Sound& sound) {
  const double frames = static_cast<double>(sound.Frames());
  // This is the natural logarithm of the last frequency over the first, not a count of octaves.
  // The top stays below half the rate: at 44100 Hz the sweep ends at 19845 Hz, at 48000 Hz it
  // reaches 20000.
  const double octaves = std::log(std::min(20000.0, 0.45 * sound.rate) / 20);
  const double scale = 2 * pi * 20 * frames / octaves / sound.rate;
  for (std::size_t i = 0; i < sound.Frames(); ++i) {
    // The phase is the integral of a frequency that grows exponentially, so it starts at zero and
    // has no jumps. expm1 stays accurate for the tiny values at the start.
    const double phase = scale * std::expm1(octaves * static_cast<double>(i) / frames);
    sound.channels[0][i] = sound.channels[1][i] = static_cast<float>(0.5 * std::sin(phase));
  }
}

void MakeImpulse(Sound& sound) {
  for (auto& channel : sound.channels) {
    // A sound of zero seconds has no first sample to set.
    if (!channel.empty()) channel[0] = 1;
  }
}

}  // namespace

std::optional<Sound> MakeSound(std::string_view name, int rate, double seconds) {
  constexpr std::pair<std::string_view, void (*)(Sound&)> kinds[] = {{"tune", MakeTune},
                                                                     {"noise", MakeNoise},
                                                                     {"sweep", MakeSweep},
                                                                     {"impulse", MakeImpulse},
                                                                     {"silence", [](Sound&) {}}};
  const auto kind = std::find_if(std::begin(kinds), std::end(kinds),
                                 [&](const auto& entry) { return entry.first == name; });
  // An unknown name is no error here, so the caller can try it as a file.
  if (kind == std::end(kinds)) return std::nullopt;
  Sound sound;
  sound.rate = rate;
  // Rounding avoids losing a frame when the product falls just below a whole number.
  sound.Resize(static_cast<std::size_t>(std::llround(seconds * rate)));
  kind->second(sound);
  return sound;
}

Source FromMemory(Sound sound) {
  const int rate = sound.rate;
  // Copies of the source share the samples but keep their own place, so each can be read
  // independently from where it was copied.
  auto read = [all = std::make_shared<const Sound>(std::move(sound)), place = std::size_t{0}](
                  const Channels& channels, int frames) mutable {
    const std::size_t count = std::min<std::size_t>(frames, all->Frames() - place);
    for (std::size_t c = 0; c < 2; ++c) {
      std::copy_n(all->channels[c].data() + place, count, channels[c]);
    }
    place += count;
    return static_cast<int>(count);
  };
  return {rate, std::move(read)};
}

Source Extend(Source source, std::int64_t silence, std::int64_t length) {
  auto read = [before = std::move(source.read), silence, length](const Channels& channels,
                                                                 int frames) mutable {
    // Both limits count down across calls. With 100 frames, a silence of 30 and a length of 120,
    // reads of 64 give 64 frames, then 36 and 20 silent ones, then nothing.
    const int wanted = static_cast<int>(std::min<std::int64_t>(frames, length));
    const int there = before(channels, wanted);
    const int silent = static_cast<int>(std::min<std::int64_t>(wanted - there, silence));
    for (float* const channel : channels) std::fill_n(channel + there, silent, 0.0f);
    silence -= silent;
    length -= there + silent;
    return there + silent;
  };
  return {source.rate, std::move(read)};
}

}  // namespace host
