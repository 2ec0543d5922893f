/*
 * Turns the arguments into an Options object, or throws WrongUse with a line for the user.
 * ParseOptions looks up each argument in a table of handlers that write straight into the result,
 * and the helpers above it check one kind of value each. They all read numbers through Parse,
 * which ignores the locale that main sets. Rules that involve several options are checked only
 * after the last argument, so the order of options on the command line doesn't matter to them.
 */
#include "host/options.h"

#include <charconv>
#include <functional>
#include <map>

namespace host {

const char* const kUsage =
    R"(host [--vst2 | --vst3] [--plugin PATH] [--rate HZ] [--block N | --block random:SEED]
     [--in FILE.wav | --in tune | noise | sweep | impulse | silence] [--seconds S] [--out FILE.wav]
     [--set "PARAMETER NAME=0.5"]... [--midi "SECONDS:BYTES IN HEX"]...
     [--state-in FILE] [--state-out FILE] [--list]
     [--editor PICTURE.png] [--size WIDTHxHEIGHT]

Loads a plug-in, the one built beside this program unless --plugin names another, plays a sound
through it and writes what comes out. --set also takes "#" and a number from --list as the name.
VST 3 has no message for program changes, so --midi leaves them out there.
--editor shows the plug-in's window while the sound plays, and takes a picture of it at the end.
)";

namespace {

/// Reads a whole text as a number, always with a decimal point, whatever the user's language.
template <class Number>
bool Parse(std::string_view text, Number& number, auto... format) {
  // from_chars stops at the first character that it can't use, so the end is compared too: "12ab"
  // yields 12 but is refused. Blanks and a leading plus are refused as well. The extra arguments
  // pass on a number base.
  const char* const end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, number, format...);
  return error == std::errc() && stop == end && !text.empty();
}

// Both bounds are allowed, and their type decides what is read: 1 and 10000 take whole numbers,
// 0.0 and 1.0 take fractions. A "nan" parses as a double but fails both comparisons, so it is
// refused.
template <class Number>
Number ParseBetween(const std::string& option, std::string_view text, Number least, Number most) {
  Number number{};
  if (Parse(text, number) && number >= least && number <= most) return number;
  throw WrongUse(option + " takes no \"" + std::string(text) + "\"");
}

BlockSizes ParseBlocks(const std::string& option, const std::string& text) {
  constexpr std::string_view random = "random:";
  if (!text.starts_with(random)) {
    return BlockSizes::Equal(ParseBetween(option, text, 1, 65536));
  }
  // The type is spelled out because 0 and UINT32_MAX differ in theirs. "random:7" gives the seed
  // 7, and the same seed brings the same sizes again.
  return BlockSizes::Random(ParseBetween<std::uint32_t>(
      option, std::string_view(text).substr(random.size()), 0, UINT32_MAX));
}

std::pair<std::string, double> ParseSetting(const std::string& option, const std::string& text) {
  // Names may contain an equals sign, values can't.
  const std::size_t place = text.rfind('=');
  if (place == std::string::npos) throw WrongUse(option + " needs a name, \"=\" and a value");
  // "A=B=0.5" splits into the name "A=B" and the value 0.5.
  return {text.substr(0, place),
          ParseBetween(option, std::string_view(text).substr(place + 1), 0.0, 1.0)};
}

Size ParseSize(const std::string& option, const std::string& text) {
  const std::string_view all = text;
  // Without an "x" the cut falls on the last character, which leaves nothing behind it, and the
  // second number is then refused. This relies on a text that isn't empty, which ParseOptions
  // ensures.
  const std::size_t cross = std::min(all.find('x'), all.size() - 1);
  return {ParseBetween(option, all.substr(0, cross), 1, 10000),
          ParseBetween(option, all.substr(cross + 1), 1, 10000)};
}

std::pair<double, MidiMessage> ParseMidi(const std::string& option, const std::string& text) {
  const std::string_view all = text;
  const std::size_t colon = all.find(':');
  // A missing colon leaves no digits, so it ends in the same error as a bad message.
  std::string digits(colon == all.npos ? "" : all.substr(colon + 1));
  std::erase(digits, ' ');
  MidiMessage message;
  // One to three bytes, of two digits each. "B0 07 7F" and "B0077F" are the same, since blanks are
  // gone by now.
  bool good = !digits.empty() && digits.size() % 2 == 0 && digits.size() <= 6;
  for (std::size_t i = 0; good && i < digits.size(); i += 2) {
    good = Parse(std::string_view(digits).substr(i, 2), message.bytes[i / 2], 16);
  }
  // A MIDI message starts with a status byte, which has its top bit set. Bytes that aren't given
  // stay zero, so "C005" becomes C0 05 00.
  if (!good || message.bytes[0] < 0x80) {
    throw WrongUse(option + " needs seconds, \":\" and a message such as B0077F");
  }
  return {ParseBetween(option, all.substr(0, colon), 0.0, 3600.0), message};
}

}  // namespace

Options ParseOptions(const std::vector<std::string>& arguments) {
  Options options;
  using Take = std::function<void(const std::string& option, const std::string& value)>;
  // Makes a handler that stores the text as it is. The handlers hold references into the local
  // options, so they must not outlive this call.
  const auto text = [](auto& target) {
    return [&target](const std::string&, const std::string& value) { target = value; };
  };
  // A repeated option replaces its earlier value, except --set and --midi, which add to their
  // lists in the order given.
  const std::map<std::string, Take> withValue = {
      {"--plugin", text(options.plugin)},
      {"--in", text(options.input)},
      {"--out", text(options.output)},
      {"--state-in", text(options.stateIn)},
      {"--state-out", text(options.stateOut)},
      {"--editor", text(options.editor)},
      {"--size", [&](auto& option, auto& value) { options.editorSize = ParseSize(option, value); }},
      {"--rate", [&](auto& option,
                     auto& value) { options.rate = ParseBetween(option, value, 1000, 768000); }},
      {"--block", [&](auto& option, auto& value) { options.blocks = ParseBlocks(option, value); }},
      {"--seconds",
       [&](auto& option, auto& value) {
         options.seconds = ParseBetween(option, value, 0.0, 3600.0);
       }},
      {"--set",
       [&](auto& option, auto& value) { options.settings.push_back(ParseSetting(option, value)); }},
      {"--midi",
       [&](auto& option, auto& value) { options.midi.push_back(ParseMidi(option, value)); }},
  };
  // Stays empty until --vst2 or --vst3 is given, the last one winning; without either, the path
  // decides. No path at all means VST 2.
  std::optional<bool> vst3;
  for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
    if (const auto found = withValue.find(*argument); found != withValue.end()) {
      // The next argument is the value whatever it looks like, even when it begins with dashes. An
      // empty one is refused here, so no handler has to deal with it.
      if (++argument == arguments.end() || argument->empty()) {
        throw WrongUse(found->first + " needs a value");
      }
      found->second(found->first, *argument);
    } else if (*argument == "--vst2" || *argument == "--vst3") {
      vst3 = *argument == "--vst3";
    } else if (*argument == "--list") {
      options.list = true;
    } else if (*argument == "--help") {
      options.help = true;
    } else {
      throw WrongUse("there is no option " + *argument + "; --help shows all");
    }
  }
  // A folder can only be a VST 3 bundle.
  options.vst3 = vst3.value_or(std::filesystem::is_directory(options.plugin));
  if (options.editorSize && (options.editor.empty() || !options.vst3)) {
    throw WrongUse("--size needs --editor, and --vst3: VST 2.4 hosts can't resize an editor");
  }
  // Anything that makes Renders() true is enough to do, even without --out. Saving the state or
  // printing the list also counts.
  if (!options.help && !options.list && !options.Renders() && options.stateOut.empty()) {
    throw WrongUse("nothing to do: name a file with --out, or ask for --list; --help shows all");
  }
  return options;
}

}  // namespace host
