#pragma once

#include <utility>
#include <variant>
#include <vector>

#include "gui/markup/item.h"
#include "gui/window/content.h"

/// A rich text: captions, rows of menus, messages and the help on every control are written in its
/// markup and shown by it.
///
///   "<name><img icon=right> button</name> loads next preset."
///
/// Text from outside, such as the name of a file, goes through `YXMLEscaper::Escape` first, or its
/// special characters would be read as markup.
///
/// Contents hold rich texts as objects (`YContentData::SetSTML`).
class YSTML : public YContentObject {
 public:
  /// Throws when the markup is malformed. Unknown tags, attributes and words are passed over.
  explicit YSTML(const YString& markup, bool singleLine = false);

  /// Gives pictures to "img" tags with that "number" or "id". The first picture of a key counts.
  /// Bitmaps stay the caller's and live at least as long as the rich text.
  using Image = std::variant<const YBitmap*, YStdIcon, YStdBitmap>;
  void AddImage(int32_t key, const Image& image) { images_.emplace_back(key, image); }
  /// Null when there is none.
  const YBitmap* FindImage(int32_t key, YDrawer& drawer) const;

  std::unique_ptr<YContentObject> Clone() const override;
  bool IsWidthDependent() const override { return body_.IsWrapping(); }
  int32_t GetNaturalWidth(YDrawer& drawer, YStdFont font) override;
  int32_t GetNaturalHeight(YDrawer& drawer, YStdFont font) override;
  int32_t GetWidthForHeight(YDrawer& drawer, int32_t height, YStdFont font) override;
  int32_t GetHeightForWidth(YDrawer& drawer, int32_t width, int32_t& usedWidth,
                            YStdFont font) override;
  void Draw(YDrawer& drawer, const YRect& rect, YStdFont font, YColor textColor) override;

 private:
  YSTML(const YSTML& other);

  YSTMLContainer body_;
  std::vector<std::pair<int32_t, Image>> images_;
};
