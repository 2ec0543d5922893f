#pragma once

#include <cstdint>
#include <memory>

#include "text/formatter.h"
#include "text/string.h"
#include "values/drawing_modes.h"

/// What a simple control shows. Typed values produce it; windows measure and draw it.
struct YContentData {
  /// How the text is laid out: one of the horizontal places, and any of the others.
  enum TextLayout : uint8_t {
    TextLeft = 0,
    TextCenter = 1,
    TextRight = 2,
    TextJustified = 3,
    TextBottom = 4,
    TextVerticalCenter = 8,
    TextSingleLine = 16,
  };
  /// What values, rows and captions use.
  static constexpr uint8_t kCaptionLayout = TextSingleLine | TextVerticalCenter;

  YString text;
  uint8_t textLayout = TextVerticalCenter;
  int32_t font = -1;  // of the style's standard fonts; -1 is the control's own
  uint8_t alignment = YAlignLeft | YAlignTop;  // of the whole content in its rectangle
};

/// A content that several holders share. One that changes it gets a copy of its own first.
class YContentDataRef {
 public:
  YContentDataRef() = default;
  static YContentDataRef FromText(YString text, uint8_t layout = YContentData::kCaptionLayout) {
    YContentDataRef content;
    content.data_ = std::make_shared<YContentData>();
    content.data_->text = std::move(text);
    content.data_->textLayout = layout;
    return content;
  }
  static YContentDataRef FromFormatter(const YStringFormatter& formatter,
                                       uint8_t layout = YContentData::kCaptionLayout) {
    return FromText(formatter.GetResult(), layout);
  }

  explicit operator bool() const { return data_ != nullptr; }
  const YContentData* operator->() const { return data_.get(); }
  const YContentData& operator*() const { return *data_; }

  /// The content for changing; no other holder sees the change.
  YContentData& MakeUnique() {
    if (!data_) {
      data_ = std::make_shared<YContentData>();
    } else if (data_.use_count() > 1) {
      data_ = std::make_shared<YContentData>(*data_);
    }
    return *data_;
  }

 private:
  std::shared_ptr<YContentData> data_;
};
