/*
 * Writes a small resource archive into memory and reads it back, from a stream and from memory.
 * Archive puts one plain and one compressed resource behind an index, and can overwrite one
 * attribute of the second to produce a damaged index. The tests then check that both ways of
 * opening give the same content and refuse the same damage.
 */
#include "library/resource_archive.h"

#include <gtest/gtest.h>

#include <string>

#include "support/printers.h"
#include "text/exception.h"

namespace {

const std::string kPicture = "0123456789";
const std::string kText = std::string(100, 'x');

void AddResource(YXMLItem& index, const YString& id, size_t offset, size_t size) {
  // The common parent is created by the first call and reused by the second.
  YXMLItem& resource = index.GetOrAddSubItem("resources").AddSubItem("resource");
  resource.SetAttribute("id", id);
  resource.SetAttributeInt64("offset", static_cast<int64_t>(offset));
  resource.SetAttributeInt64("size", static_cast<int64_t>(size));
}

/// The picture as it is and the text compressed behind it.
YMemoryStream Archive(const YString& badAttribute = {}, const YString& badValue = {}) {
  YMemoryStream data;
  data.Write(kPicture.data(), 10);
  YZLibStream deflater(data, true);
  deflater.Write(kText.data(), 100);
  // Has to come before the size is taken below, or the end of the compressed data would be missing
  // from it.
  deflater.Finish();

  YResourceArchive archive;
  archive.GetIndex().SetName("style");
  archive.GetIndex().SetAttribute("maincolor0", "red");
  AddResource(archive.GetIndex(), "a.png", 0, 10);
  // Starts behind the ten bytes of the picture. The size is that of the packed data, not the 100
  // characters of the text.
  AddResource(archive.GetIndex(), "b.xml", 10, data.GetDataBlock().Size() - 10);
  // From the index to "resources", to its first child a.png and on to b.xml.
  YXMLItem& second = *archive.GetIndex().GetFirst()->GetFirst()->GetNext();
  second.SetAttribute("compressed", "1");
  // Comes last, so that it replaces the correct value set above.
  if (!badAttribute.IsEmpty()) second.SetAttribute(badAttribute, badValue);
  archive.SetData(data.GetDataBlock());
  YMemoryStream stream;
  archive.Save(stream);
  stream.Seek(0);
  return stream;
}

TEST(ResourceArchive, KeepsResourcesInFilesAndMemory) {
  for (const bool fromMemory : {false, true}) {
    YMemoryStream stream = Archive();
    YResourceArchive archive;
    fromMemory ? archive.OpenFromMemory(stream) : archive.Open(stream);
    EXPECT_EQ(archive.GetIndex().GetRequiredAttribute("maincolor0"), "red");
    EXPECT_EQ(archive.Find("A.PNG").GetMemoryStream().ReadAllText().ToStdString(), kPicture);
    YResourceArchive::Entry& text = archive.Find("b.xml");
    // Reading twice shows that the second call starts at the beginning of the text again.
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(text.GetContents().ReadAllText().ToStdString(), kText);
    }
    // A memory stream gives direct access to the stored bytes, which for this resource are still
    // packed.
    EXPECT_EQ(MessageOf([&] { text.GetMemoryStream(); }),
              "Attempt to attach compressed resource using memory-stream.");
    EXPECT_EQ(MessageOf([&] { archive.Find("c"); }), "Cannot find requested resource (c).");

    // A font goes on reading its file when its style is gone.
    const YDataBlock kept = archive.Find("a.png").GetMemoryStream().GetDataBlock();
    archive.Clear();
    stream.Clear();
    EXPECT_EQ(std::string(kept.Bytes().begin(), kept.Bytes().end()), kPicture);
  }
}

TEST(ResourceArchive, TrustsNoNumberInTheFile) {
  const YString failure = "Could not read required data from stream.";
  const auto expectFailure = [&](YMemoryStream stream) {
    for (const bool fromMemory : {false, true}) {
      // The previous round has moved the position.
      stream.Seek(0);
      YResourceArchive archive;
      EXPECT_EQ(
          MessageOf([&] { fromMemory ? archive.OpenFromMemory(stream) : archive.Open(stream); }),
          failure);
    }
  };
  // More bytes than there are, a negative size, a negative offset, and the largest 64-bit offset,
  // to which no size can be added without overflow.
  expectFailure(Archive("size", "1000"));
  expectFailure(Archive("size", "-1"));
  expectFailure(Archive("offset", "-10"));
  expectFailure(Archive("offset", "9223372036854775807"));
  // Streams that consist of nothing but a few equal bytes must fail with the same error as a wrong
  // index.
  for (const std::string& header : {std::string(8, '\0'), std::string(12, '\xFF')}) {
    YMemoryStream stream;
    stream.Write(header.data(), static_cast<int64_t>(header.size()));
    expectFailure(stream);
  }
}

}  // namespace
