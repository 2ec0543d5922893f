// A plug-in as the host program sees it, whichever interface it speaks. The program, the tests and
// the benchmarks all drive plug-ins through this.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "host/editor_window.h"

namespace host {

/// Something went wrong that the user should read about, in one plain line.
struct Failure : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// The transport always plays at this speed, in four quarter notes a bar.
inline constexpr double kTempo = 120;

struct MidiMessage {
  std::int64_t frame = 0;  // from the start of the sound; in a block, from the start of the block
  std::array<std::uint8_t, 3> bytes{};
};

/// One call of the plug-in's sound. A block without frames brings parameters and messages alone.
struct Block {
  std::int64_t position = 0;
  int frames = 0;
  std::array<float*, 2> inputs{};
  std::array<float*, 2> outputs{};
  std::span<const MidiMessage> midi;
};

struct Parameter {
  std::uint32_t id;
  std::string name;
  double value;
  std::string text;
};

/// A value that the plug-in changed itself.
struct Edit {
  std::uint32_t id;
  double value;
};

/// One instance of a plug-in. Process() may run on a thread of its own; everything else belongs to
/// the thread that opened the plug-in.
class Plugin {
 public:
  Plugin() = default;
  Plugin(const Plugin&) = delete;
  Plugin& operator=(const Plugin&) = delete;
  virtual ~Plugin() = default;

  /// What the plug-in says of itself, as pairs of heading and text.
  virtual std::vector<std::pair<std::string, std::string>> Identity() = 0;
  virtual std::vector<Parameter> Parameters() = 0;
  /// A plug-in may hear of the value only with the next block, which can be one without frames.
  virtual void SetParameter(std::uint32_t id, double value) = 0;

  /// Whether the sound goes into a file, so that blocks may take their time. Set before `Start`.
  bool offline = false;
  /// Sets processing up and switches it on; again when it was on before.
  virtual void Start(double rate, int largestBlock) = 0;
  virtual int Latency() = 0;
  virtual void Process(const Block& block) = 0;

  /// Exactly the bytes that the plug-in gives.
  virtual std::string GetState() = 0;
  virtual void SetState(const std::string& state) = 0;

  // ---- The editor

  /// Shows the editor in a window, which takes its size. The window must outlive the editor.
  virtual void OpenEditor(EditorWindow& window) = 0;
  /// What a host does all the time while an editor is open. Waits up to that long for something to
  /// do.
  virtual void ServeEditor(std::chrono::milliseconds longest) = 0;
  /// Resizes window and editor as far as the plug-in lets it.
  virtual void ResizeEditor(Size size) = 0;
  virtual void CloseEditor() = 0;

  /// What came from the plug-in since the last call.
  virtual std::vector<Edit> TakeEdits() = 0;
  virtual std::vector<MidiMessage> TakeMidi() = 0;
};

}  // namespace host
