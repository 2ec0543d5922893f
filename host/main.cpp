// A small host. It loads a plug-in as any other host does, through its exports alone.
#include <algorithm>
#include <charconv>
#include <clocale>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <iterator>

#include "host/options.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"

namespace {

using namespace host;

// An explicit --plugin path wins; without one, the kind of interface picks which of the two files
// beside the program is loaded.
std::unique_ptr<Plugin> Open(const Options& options) {
  std::filesystem::path path = options.plugin;
  if (path.empty()) {
    // The link names the running executable itself, so the default is found from any working
    // directory.
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    path = folder / (options.vst3 ? "YCorvane.vst3" : "YCorvane.so");
  }
  if (options.vst3) return std::make_unique<Vst3Plugin>(path);
  return std::make_unique<Vst2Plugin>(path);
}

// The iterators take bytes straight from the buffer and leave the stream's flags alone. An empty
// file therefore gives an empty string, while one that can't be opened fails the test.
std::string ReadFile(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  std::string content{std::istreambuf_iterator<char>(file), {}};
  if (!file) throw Failure("can't read " + path.string());
  return content;
}

// Closing comes before the test because the last bytes may still sit in the buffer, and a full
// disk shows only when they are flushed.
void WriteFile(const std::filesystem::path& path, const std::string& content) {
  std::ofstream file(path, std::ios::binary);
  file << content;
  file.close();
  if (!file) throw Failure("can't write " + path.string());
}

// Takes the exact name, or "#" and the number in plain decimal: "#12" finds id 12, but "#012"
// doesn't.
std::uint32_t FindParameter(const std::vector<Parameter>& parameters, const std::string& name) {
  const auto matches = [&](const Parameter& parameter) {
    return parameter.name == name ||
           (name.starts_with('#') && name.substr(1) == std::to_string(parameter.id));
  };
  const auto found = std::find_if(parameters.begin(), parameters.end(), matches);
  if (found == parameters.end()) throw WrongUse("the plug-in has no parameter \"" + name + "\"");
  // The search goes on behind the first match, so that a name shared by two parameters is refused
  // instead of quietly setting the first.
  if (std::any_of(std::next(found), parameters.end(), matches)) {
    throw WrongUse("several parameters are called \"" + name + "\"; use # and the number");
  }
  return found->id;
}

// The state goes in first, so that single settings override what it holds. The parameters are
// listed after it for the same reason: names are looked up in the plug-in as the state left it.
void ApplySettings(Plugin& plugin, const Options& options) {
  if (!options.stateIn.empty()) plugin.SetState(ReadFile(options.stateIn));
  if (options.settings.empty()) return;
  const std::vector<Parameter> parameters = plugin.Parameters();
  for (const auto& [name, value] : options.settings) {
    plugin.SetParameter(FindParameter(parameters, name), value);
  }
  // A block without frames delivers the new values now; otherwise a run that only lists or saves
  // might still see the old ones.
  plugin.Process({});
}

Source MakeInput(const Options& options) {
  const double seconds = options.seconds.value_or(kTuneSeconds);
  const std::string name = options.input.empty() ? "tune" : options.input;
  // Built-in names come first, and anything else is taken as the path of a WAV file. Only made
  // sounds can follow --rate, since files are not resampled here.
  if (auto made = MakeSound(name, options.rate.value_or(44100), seconds)) {
    return FromMemory(std::move(*made));
  }
  Source source = ReadWav(name);
  if (options.rate && *options.rate != source.rate) {
    throw WrongUse(name + " has a rate of " + std::to_string(source.rate) +
                   " Hz; leave --rate out");
  }
  // This compares the files and not their spelling, so a link to the input is caught too. With the
  // error argument, an output that is empty or doesn't exist yet counts as different instead of
  // throwing.
  if (std::error_code error; std::filesystem::equivalent(name, options.output, error)) {
    throw WrongUse("--out names the file that --in reads");
  }
  if (!options.seconds) return source;
  // The length serves as both limits, so a file is cut or padded to fit. At 48000 Hz, two seconds
  // are 96000 frames, and a file of 48000 gets as many silent ones.
  const std::int64_t length = std::llround(seconds * source.rate);
  return Extend(std::move(source), length, length);
}

void PrintList(Plugin& plugin) {
  for (const auto& [heading, text] : plugin.Identity()) {
    std::printf("%-12s %s\n", heading.c_str(), text.c_str());
  }
  const std::vector<Parameter> parameters = plugin.Parameters();
  std::size_t width = 0;
  for (const Parameter& parameter : parameters) width = std::max(width, parameter.name.size());
  for (const Parameter& parameter : parameters) {
    // Not through printf, which would write the user's decimal comma where --set wants a point.
    char value[32] = {};
    // The last byte is held back and stays zero, which ends the text for printf. A value of 0.5
    // becomes "0.5000".
    std::to_chars(value, std::end(value) - 1, parameter.value, std::chars_format::fixed, 4);
    std::printf("%5u  %-*s  %s  %s\n", parameter.id, static_cast<int>(width),
                parameter.name.c_str(), value, parameter.text.c_str());
  }
}

/// Plays the sound, and writes it when a file is named for it.
void Play(Plugin& plugin, const Options& options, const Source& input,
          const std::function<void()>& meanwhile) {
  std::vector<MidiMessage> midi;
  // Each pair is copied, so the options keep their times in seconds. At 44100 Hz, a message at 0.5
  // seconds lands on frame 22050.
  for (auto [seconds, message] : options.midi) {
    message.frame = std::llround(seconds * input.rate);
    midi.push_back(message);
  }
  std::optional<WavWriter> file;
  if (!options.output.empty()) file.emplace(options.output, input.rate);
  // Without --out the sound still runs through the plug-in, and what comes out is dropped.
  const auto write = [&](const Channels& channels, int frames) {
    if (file) file->Write(channels, frames);
  };
  Render(plugin, input, write, options.blocks, std::move(midi), meanwhile);
  if (!file) return;
  file->Close();
  std::printf("The sound is in %s\n", options.output.c_str());
}

/// Plays with the editor open, and takes a picture of it at the end.
void PlayInView(Plugin& plugin, const Options& options, const Source& input) {
  const Display display;
  EditorWindow window;
  plugin.OpenEditor(window);
  if (options.editorSize) plugin.ResizeEditor(*options.editorSize);
  // Passing this callback also makes Render keep to real time. Its short wait bounds how long the
  // end of the sound can go unnoticed.
  Play(plugin, options, input, [&] { plugin.ServeEditor(std::chrono::milliseconds(10)); });
  // The picture has to be taken while the editor is still open.
  window.SavePicture(options.editor);
  std::printf("The picture is in %s\n", options.editor.c_str());
  plugin.CloseEditor();
}

void Run(const Options& options) {
  // The input is made before the plug-in is loaded, so a bad --in fails early. When nothing is
  // rendered, the source has a rate but no function to read with, and must not be played.
  const Source input =
      options.Renders() ? MakeInput(options) : Source{options.rate.value_or(44100), {}};
  const std::unique_ptr<Plugin> plugin = Open(options);
  plugin->offline = options.editor.empty();
  // Processing has to be on before the settings, because they are delivered through a block.
  plugin->Start(input.rate, options.blocks.Largest());
  ApplySettings(*plugin, options);

  if (options.Renders()) {
    // Some settings change the latency only when processing is set up again.
    plugin->Start(input.rate, options.blocks.Largest());
    if (options.editor.empty()) {
      Play(*plugin, options, input, {});
    } else {
      PlayInView(*plugin, options, input);
    }
  }
  // State and list come last, so they include whatever changed while the sound played.
  if (!options.stateOut.empty()) WriteFile(options.stateOut, plugin->GetState());
  if (options.list) PrintList(*plugin);
}

}  // namespace

int main(int count, char** arguments) {
  // Desktop hosts run in the user's language, and a plug-in has to bear its decimal comma.
  std::setlocale(LC_ALL, "");
  // WrongUse is itself a std::exception, so its handler must stand first; else a bad command line
  // would end with 1 instead of 2.
  try {
    const Options options = ParseOptions({arguments + 1, arguments + count});
    if (options.help) {
      std::fputs(kUsage, stdout);
    } else {
      Run(options);
    }
    return 0;
  } catch (const WrongUse& error) {
    std::fprintf(stderr, "host: %s\n", error.what());
    return 2;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "host: %s\n", error.what());
    return 1;
  }
}
