/*
 * Reads and writes archives of an index document and one block of data. Both ways of opening clear
 * the old contents, read the header, load the index and then build one entry for each resource
 * element. Entries point into `index_` and take their bytes from `data_`, so both have to stay in
 * place while entries are in use. Filling an archive through GetIndex and SetData builds no
 * entries; only opening does.
 */
#include "library/resource_archive.h"

#include <algorithm>
#include <array>

#include "text/exception.h"
#include "text/formatter.h"

namespace {
uint32_t ReadNumber(YStream& stream) {
  uint8_t bytes[4];
  stream.ReadExactly(bytes, sizeof bytes);
  // The top byte is widened first, since 0x80 shifted left by 24 doesn't fit a signed int.
  return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
}

void WriteNumber(YStream& stream, size_t number) {
  const uint8_t bytes[] = {static_cast<uint8_t>(number), static_cast<uint8_t>(number >> 8),
                           static_cast<uint8_t>(number >> 16), static_cast<uint8_t>(number >> 24)};
  stream.Write(bytes, sizeof bytes);
}

/// The lengths of index and data.
std::array<uint32_t, 2> ReadHeader(YStream& stream) {
  // Skips the leading number, which Save writes as 0.
  ReadNumber(stream);
  const uint32_t index = ReadNumber(stream);
  return {index, ReadNumber(stream)};
}

/// Reads a block whose size the file states. It grows with what arrives: the size may be a lie.
YDataBlock ReadBlock(YStream& stream, size_t size) {
  constexpr size_t kFirst = 64 * 1024;
  std::vector<uint8_t> bytes;
  while (bytes.size() < size) {
    const size_t old = bytes.size();
    // For a size of 200000 the block grows to 65536, 131072 and then 200000 bytes. A short stream
    // fails in ReadExactly before much memory is taken.
    bytes.resize(std::min(size, std::max(2 * old, kFirst)));
    stream.ReadExactly(bytes.data() + old, static_cast<int64_t>(bytes.size() - old));
  }
  return YDataBlock(std::move(bytes));
}
}  // namespace

YResourceArchive::Entry::Entry(const YXMLItem& element, const YDataBlock& data)
    : name_(element.GetRequiredAttribute("id")),
      element_(&element),
      compressed_(
          static_cast<uint8_t>(element.GetAttributeOrDefault("compressed", "0").ToInteger()) != 0) {
  const int64_t size = element.GetRequiredAttribute("size").ToInteger();
  const int64_t offset = element.GetRequiredAttribute("offset").ToInteger();
  const auto end = static_cast<int64_t>(data.Size());
  // Compares with what is left after the offset, so that no sum can overflow: with 100 bytes of
  // data and offset 90, size 10 passes and 11 fails.
  if (offset < 0 || offset > end || size < 0 || size > end - offset) YStream::ThrowReadFailure();
  stream_.SetDataBlock(data.Part(static_cast<size_t>(offset), static_cast<size_t>(size)));
}

YMemoryStream& YResourceArchive::Entry::GetMemoryStream() {
  if (compressed_) {
    throw YException("Attempt to attach compressed resource using memory-stream.");
  }
  stream_.Seek(0);
  return stream_;
}

YStream& YResourceArchive::Entry::GetContents() {
  if (!compressed_) return GetMemoryStream();
  // Rewinds the stored bytes before the inflater starts on them. Calls for the same entry share
  // one stream, so a new call also moves what an earlier one returned.
  stream_.Seek(0);
  inflater_.Initialize(&stream_, false);
  return inflater_;
}

void YResourceArchive::Open(YStream& stream) {
  Clear();
  const auto [indexLength, dataLength] = ReadHeader(stream);
  YMemoryStream index(ReadBlock(stream, indexLength));
  index_.LoadFromCompressed(index);
  data_ = ReadBlock(stream, dataLength);
  BuildEntries();
}

void YResourceArchive::OpenFromMemory(YMemoryStream& stream) {
  Clear();
  const auto [indexLength, dataLength] = ReadHeader(stream);
  // Adds in 64 bits: in 32 bits, lengths of 4294967295 and 2 would wrap around to 1 and pass.
  if (stream.GetSize() - stream.GetPosition() < int64_t{indexLength} + dataLength) {
    YStream::ThrowReadFailure();
  }
  YMemoryStream index;
  index.Attach(stream.GetCurrentData(), indexLength);
  index_.LoadFromCompressed(index);
  // The index was read through a stream of its own, so this one must be moved past it. With a
  // header at 0 and an index of 100 bytes, the data starts at 112.
  stream.Seek(indexLength, YSeekOrigin::Current);
  data_ = stream.GetDataBlock().Part(static_cast<size_t>(stream.GetPosition()), dataLength);
  BuildEntries();
}

void YResourceArchive::BuildEntries() {
  YXMLItemIterator resources(index_.GetOrAddSubItem("resources"), "resource");
  while (const YXMLItem* element = resources.Next()) {
    entries_.Append(std::make_unique<Entry>(*element, data_));
  }
}

void YResourceArchive::Save(YStream& stream) const {
  YMemoryStream index;
  index_.SaveToCompressedStream(index);
  WriteNumber(stream, 0);
  WriteNumber(stream, index.GetDataBlock().Size());
  WriteNumber(stream, data_.Size());
  index.Seek(0);
  index.CopyTo(stream);
  stream.Write(data_.Data(), static_cast<int64_t>(data_.Size()));
}

void YResourceArchive::Clear() {
  // Entries hold pointers to elements of the index, so they go first.
  entries_.Clear();
  index_.ClearAttributes();
  index_.ClearSubItems();
  index_.SetText({});
  data_ = {};
}

YResourceArchive::Entry& YResourceArchive::Find(const YString& name) {
  for (const auto& entry : entries_) {
    if (entry->GetName().EqualsNoCase(name)) return *entry;
  }
  throw YException(YFormat(Translate("Cannot find requested resource ({0})."), name));
}
