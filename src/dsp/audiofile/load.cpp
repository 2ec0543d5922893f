/*
 * Finds a reader function in a table and runs it on a newly opened file. A known extension gets
 * its one reader, whose exception reaches the caller. Otherwise the readers run in table order
 * until one returns without a YException. Each attempt opens its own stream, so none depends on
 * how far the previous one has read.
 */
#include <algorithm>

#include "dsp/audiofile/audio_file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

struct Format {
  char extension[5];
  int compared;  // how many characters of it
  void (*read)(YAudioSampleBuffer& buffer, YStream& stream);
};

// In the order in which a file of unknown kind is tried.
constexpr Format kFormats[] = {
    {"wav", YString::kWhole, ReadWAVStream}, {"aif", 3, ReadAIFFFile},  // and with it aiff and aifc
    {"yaf", YString::kWhole, ReadYAFFile},   {"flac", YString::kWhole, ReadFLACFile},
    {"mp3", YString::kWhole, ReadMP3File},
};

void Load(const Format& format, YAudioSampleBuffer& buffer, const YString& path) {
  YStdFileStream stream(path, YOpenRead);
  format.read(buffer, stream);
}

// Only a YException means "try the next format"; anything else that is thrown ends the search.
bool TryLoad(const Format& format, YAudioSampleBuffer& buffer, const YString& path) {
  try {
    Load(format, buffer, path);
    return true;
  } catch (const YException&) {
    return false;
  }
}

}  // namespace

void LoadAudioFile(YAudioSampleBuffer& buffer, const YString& path) {
  const YString extension = YPath::GetExtension(path);
  const auto known = std::ranges::find_if(kFormats, [&](const Format& format) {
    return YString::CompareNoCaseNoAccents(extension, YString::FromLiteral(format.extension),
                                           format.compared) == 0;
  });
  if (known != std::end(kFormats)) {
    Load(*known, buffer, path);
  } else if (!std::ranges::any_of(
                 kFormats, [&](const Format& format) { return TryLoad(format, buffer, path); })) {
    throw YException(YFormat(Translate("Unknown audio format {0}."), path));
  }
  // Comes after the search, so a reader that succeeds without finding a frame still stops it, and
  // the file counts as empty rather than unknown.
  if (buffer.Length() < 1) throw YException(Translate("Empty audio file."));
}
