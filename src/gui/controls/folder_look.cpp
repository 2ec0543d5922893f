#include "gui/controls/folder_look.h"

#include "gui/draw/image_file.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {

// Whoever looks at a folder hasn't asked for these files: they must cost next to nothing.
constexpr int32_t kLongestPictureSide = 256;
constexpr int64_t kLongestSettings = 64 * 1024;

/// Looks for a picture in a folder and in those around it. Null when there is none.
std::shared_ptr<const YBitmap> LoadPicture(YString folder) {
  while (true) {
    const YString path = YPath::Combine(folder, ".directoryicon");
    try {
      if (YFile::Exists(path)) {
        auto picture = std::make_shared<YBitmap>();
        YStdFileStream file(path, YOpenRead);
        LoadPNG(*picture, file, kLongestPictureSide);
        return picture;
      }
    } catch (const YException&) {
      // A damaged picture is none.
    }
    const YString around = YPath::GetDirectory(folder);
    if (around == folder) return nullptr;
    folder = around;
  }
}

YStdFont LoadFont(const YString& folder) {
  const YString path = YPath::Combine(folder, ".dirsettings");
  try {
    YXMLItem settings;
    if (YFile::Exists(path)) {
      YStdFileStream file(path, YOpenRead);
      if (file.GetSize() <= kLongestSettings) settings.LoadFromStream(file);
    }
    if (const YString* const font = settings.FindAttribute("font"))
      return YParseIdentifier<YStdFont>(*font);
  } catch (const YException&) {
    // Damaged settings say nothing.
  }
  return kControlFont;
}

}  // namespace

YContentDataRef YMakeFolderContent(const YString& path, const YString& name) {
  YContentDataRef content = YContentDataRef::FromText(name);
  YContentData& data = content.MakeUnique();
  data.image = YStdIcon::Directory;
  data.alignment = YAlignLeft;
  data.borderY = 0;  // a row is hardly higher than the picture
  if (YFile::HoldsDrive(path)) return content;
  if (const auto picture = LoadPicture(path)) data.image = [picture] { return picture.get(); };
  data.font = LoadFont(path);
  return content;
}
