#pragma once

#include <vector>

#include "gui/draw/text_flags.h"
#include "gui/markup/table.h"
#include "io/xml/markup_parser.h"

class YSTMLParagraph;
struct YSTMLRun;
struct YSTMLTag;

/// Builds the items of a rich text from its markup. A closing tag ends the latest style of its
/// kind, whichever tag has begun that.
class YSTMLParser : private YMLParser {
 public:
  YSTMLParser(YSTMLContainer& document, bool singleLine)
      : document_(document), container_(&document), singleLine_(singleLine) {}
  void Read(const YString& markup);

 private:
  /// A tag that stands for others, which the text defines.
  struct TagSet {
    struct Entry {
      YString name;
      YAttributeList attributes;
      bool closing;
    };
    YString name;
    std::vector<Entry> entries;
  };

  bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override;
  bool OnText(std::u16string_view text) override;

  void HandleTag(const YString& name, const YAttributeList& attributes, bool closing);
  void OpenTag(const YSTMLTag& tag, const YAttributeList& attributes);
  void CloseTag(const YSTMLTag& tag);
  void ExpandTagSets(const YString& name, bool closing);

  void StartParagraph(const YAttributeList& attributes);
  YSTMLParagraph& GetParagraph();
  /// The run that takes what follows, in the present style.
  YSTMLRun& StartRun();
  void AddObject(std::unique_ptr<YSTMLItem> object);

  /// Null where no row may stand.
  YSTMLTableRow* OpenRow();
  YSTMLTableCell& OpenCell();
  void CloseRow();
  void OpenListItem(int32_t bullet);

  YSTMLContainer& document_;
  /// Where items go; null between cells.
  YSTMLContainer* container_;
  YSTMLParagraph* paragraph_ = nullptr;
  std::vector<YSTMLTableRow*> rows_;  // the open ones

  const bool singleLine_;
  YTextFlags alignment_ = YTextJustified;
  std::vector<YStdFont> fonts_;
  std::vector<YStdColor> colors_;
  std::vector<uint8_t> alphas_;
  int32_t inverse_ = 0;

  std::vector<TagSet> tagSets_;
  bool isRecording_ = false;
  int32_t expandedTags_ = 0;  // since the last tag of the text
};
