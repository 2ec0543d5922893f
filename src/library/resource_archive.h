#pragma once

#include "io/files/memory_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/xml_item.h"
#include "text/list.h"

/// Named resources, such as images and style definitions, in one file or block of memory.
///
/// In the file stand 0, the length of the index and the length of the data, as 32-bit numbers with
/// the lowest byte first, then the compressed index document and the data. The element "resources"
/// of the index has a "resource" element for each resource.
class YResourceArchive {
 public:
  /// One resource. Its bytes are never copied.
  class Entry {
   public:
    Entry(const YXMLItem& element, const YDataBlock& data);

    const YString& GetName() const { return name_; }
    /// The "resource" element of the index, which may say more about the resource.
    const YXMLItem& GetElement() const { return *element_; }
    bool IsCompressed() const { return compressed_; }
    /// The bytes as they are stored, from the start; only for a resource that isn't compressed.
    YMemoryStream& GetMemoryStream();
    /// The resource's contents from the start, whether compressed or not.
    YStream& GetContents();

   private:
    YString name_;
    const YXMLItem* element_;
    bool compressed_;
    YMemoryStream stream_;
    YZLibStream inflater_;
  };

  /// Reads an archive from the stream's current position.
  void Open(YStream& stream);
  /// The same without copying the data, which the archive shares with the stream.
  void OpenFromMemory(YMemoryStream& stream);
  void Save(YStream& stream) const;
  void Clear();

  Entry& Find(const YString& name);
  const YOwnedList<Entry>& GetEntries() const { return entries_; }

  /// Index and data for building an archive; they must describe each other.
  YXMLItem& GetIndex() { return index_; }
  void SetData(YDataBlock data) { data_ = std::move(data); }

 private:
  void BuildEntries();

  YXMLItem index_;
  YDataBlock data_;
  YOwnedList<Entry> entries_;
};
