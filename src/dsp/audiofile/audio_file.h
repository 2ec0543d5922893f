// Brings a musician's own recordings in.
#pragma once

#include "dsp/audiofile/sample_buffer.h"
#include "io/files/stream.h"
#include "text/string.h"

/// The extensions that `LoadAudioFile` knows.
inline constexpr char kAudioFileExtensions[] = "wav;yaf;aif;aiff;mp3;flac";

/// Loads a file with the reader for its extension; a file with another extension may hold any of
/// the formats. Throws YException. The buffer is worth nothing then.
void LoadAudioFile(YAudioSampleBuffer& buffer, const YString& path);

/// Each reads a whole stream of one format into the buffer or throws YException.
void ReadWAVStream(YAudioSampleBuffer& buffer, YStream& stream);
void ReadAIFFFile(YAudioSampleBuffer& buffer, YStream& stream);
void ReadYAFFile(YAudioSampleBuffer& buffer, YStream& stream);
void ReadFLACFile(YAudioSampleBuffer& buffer, YStream& stream);
void ReadMP3File(YAudioSampleBuffer& buffer, YStream& stream);
