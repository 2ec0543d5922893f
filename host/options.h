// The command line of the host program.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "host/plugin.h"
#include "host/render.h"

namespace host {

/// The command line makes no sense.
struct WrongUse : Failure {
  using Failure::Failure;
};

struct Options {
  bool vst3 = false;
  std::filesystem::path plugin;  // empty: the one that was built beside the program
  std::optional<int> rate;
  BlockSizes blocks = BlockSizes::Equal(512);
  std::string input;  // a sound of our own or a file; empty: none was asked for
  std::optional<double> seconds;
  std::filesystem::path output;
  std::vector<std::pair<std::string, double>> settings;  // "name" or "#id", and the value
  std::vector<std::pair<double, MidiMessage>> midi;      // seconds and message
  std::filesystem::path stateIn;
  std::filesystem::path stateOut;
  std::filesystem::path editor;    // the picture to take of it; empty: it stays closed
  std::optional<Size> editorSize;  // else its own
  bool list = false;
  bool help = false;

  bool Renders() const {
    return !output.empty() || !input.empty() || seconds || !midi.empty() || !editor.empty();
  }
};

extern const char* const kUsage;

Options ParseOptions(const std::vector<std::string>& arguments);

}  // namespace host
