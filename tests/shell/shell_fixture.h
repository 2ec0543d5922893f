/*
 * Gives tests a plug-in ready to play, helpers that turn its state into text and back, and a data
 * folder of their own. Save writes and parses the project, so a comparison covers what its file
 * would keep.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "effect/corvane_effect.h"
#include "io/files/memory_stream.h"
#include "io/xml/storable.h"
#include "shell/kestova_plugin.h"
#include "support/printers.h"
#include "support/temp_folder.h"

/// The plug-in as hosts get it.
class Plugin : public YKestovaAudioEffectPlugin {
 public:
  Plugin() {
    Initialize("YCorvane", "Kestova", YCallEffect<YCorvaneAudioEffectPlugin>, {700, 0});
    InitProcessing();
  }

  double GetGain() { return parameters.GetParameter(gain_); }
  void SetGain(double value) { parameters.SetParameter(gain_, value); }
  void Switch(int32_t slot) {
    // Must be set before the call, which takes no argument.
    requestedSlot = slot;
    OnChangePreset();
  }

 private:
  const int32_t gain_ = parameters.FindParameterByName("Globals - Gain");
};

inline std::string Text(const YXMLItem& item) {
  YMemoryStream stream;
  item.SaveToStream(stream);
  const YDataBlock& bytes = stream.GetDataBlock();
  return {reinterpret_cast<const char*>(bytes.Data()), bytes.Size()};
}

/// What a project keeps, after a way through its file.
inline YXMLItem Save(Plugin& plugin) {
  YXMLItem settings("settings");
  plugin.Store(Saving(settings));
  const std::string text = Text(settings);
  YMemoryStream stream;
  stream.Attach(text.data(), static_cast<int64_t>(text.size()));
  YXMLItem loaded;
  loaded.LoadFromStream(stream);
  return loaded;
}

/// A home of its own, without any file of ours.
class Shell : public testing::Test {
 protected:
  Shell() { setenv("XDG_DATA_HOME", home.Path().c_str(), 1); }
  ~Shell() override { unsetenv("XDG_DATA_HOME"); }

  // Constructed before the constructor's body runs, so its path exists when the environment
  // variable is set.
  TempFolder home;
};
