// Reads and writes presets files of 5 MB, tree included, beside a library known for its speed.
// pkg: pugixml
#include <benchmark/benchmark.h>

#include <pugixml.hpp>
#include <string>

#include "io/files/memory_stream.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"

namespace {
constexpr size_t kSize = 5'000'000;

/// Presets as the preset manager stores them: compressed, as hexadecimal text.
void AddPacked(YXMLItem& preset, uint32_t& state) {
  uint8_t bytes[700];
  for (uint8_t& byte : bytes) byte = static_cast<uint8_t>((state = state * 214013 + 2531011) >> 16);
  preset.SetAttribute("compressed", "1");
  YHexaStream::EncodeValue(preset, bytes, sizeof bytes, false);
}

/// Presets as older versions and other kinds of objects store them: many small elements.
void AddPlain(YXMLItem& preset, uint32_t& state) {
  for (int i = 0; i < 12; ++i) {
    YXMLItem& band = preset.AddSubItem("Band");
    for (const char* name : {"Delay", "Enabled", "Exciter", "Gain", "Width"}) {
      state = state * 214013 + 2531011;
      band.SetAttributeDouble(YString::FromLiteral(name), (state >> 16) / 65536.0);
    }
  }
}

template <void (*Add)(YXMLItem&, uint32_t&)>
const std::string& Document() {
  static const std::string document = [] {
    YXMLItem root("presets");
    uint32_t state = 1;
    const auto save = [&] {
      YMemoryStream stream;
      root.SaveToStream(stream);
      const YDataBlock& bytes = stream.GetDataBlock();
      return std::string(reinterpret_cast<const char*>(bytes.Data()), bytes.Size());
    };
    std::string text;
    for (int folder = 0; (text = save()).size() < kSize; ++folder) {
      YXMLItem& directory = root.AddSubItem("Directory");
      directory.SetAttribute("Name", "Folder " + YString::FromInteger(folder));
      for (int i = 0; i < 100; ++i) {
        YXMLItem& preset = directory.AddSubItem("preset");
        preset.SetAttribute("name", "Wide & warm " + YString::FromInteger(i));
        Add(preset, state);
      }
    }
    return text;
  }();
  return document;
}

void SetBytes(benchmark::State& state, const std::string& document) {
  state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(document.size()));
}

template <const std::string& (*Document)()>
void Read(benchmark::State& state) {
  const std::string& text = Document();
  for (auto _ : state) {
    YMemoryStream stream;
    stream.Attach(text.data(), static_cast<int64_t>(text.size()));
    YXMLItem item;
    item.LoadFromStream(stream);
    benchmark::DoNotOptimize(item.GetFirst());
  }
  SetBytes(state, Document());
}

template <const std::string& (*Document)()>
void ReadPugixml(benchmark::State& state) {
  const std::string& text = Document();
  for (auto _ : state) {
    pugi::xml_document document;
    document.load_buffer(text.data(), text.size());
    benchmark::DoNotOptimize(document.first_child());
  }
  SetBytes(state, Document());
}

template <const std::string& (*Document)()>
void Write(benchmark::State& state) {
  YMemoryStream source;
  source.Attach(Document().data(), static_cast<int64_t>(Document().size()));
  YXMLItem item;
  item.LoadFromStream(source);
  for (auto _ : state) {
    YMemoryStream stream;
    item.SaveToStream(stream);
    benchmark::DoNotOptimize(stream.GetSize());
  }
  SetBytes(state, Document());
}

template <const std::string& (*Document)()>
void WritePugixml(benchmark::State& state) {
  struct Writer : pugi::xml_writer {
    void write(const void* data, size_t size) override {
      text.append(static_cast<const char*>(data), size);
    }
    std::string text;
  };
  pugi::xml_document document;
  document.load_buffer(Document().data(), Document().size());
  for (auto _ : state) {
    Writer writer;
    document.save(writer);
    benchmark::DoNotOptimize(writer.text.size());
  }
  SetBytes(state, Document());
}

#define BOTH(operation, document)                   \
  BENCHMARK(operation<Document<document>>)          \
      ->Name(#operation "/" #document)              \
      ->Unit(benchmark::kMillisecond);              \
  BENCHMARK(operation##Pugixml<Document<document>>) \
      ->Name(#operation "/" #document "/pugixml")   \
      ->Unit(benchmark::kMillisecond)

BOTH(Read, AddPacked);
BOTH(Read, AddPlain);
BOTH(Write, AddPacked);
BOTH(Write, AddPlain);
}  // namespace
