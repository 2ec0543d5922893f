/*
 * Turns the tags and text of rich text markup into a tree of items: paragraphs made of runs, rows
 * made of cells, and drawn objects. A tag goes from OnElement to HandleTag, which looks it up in
 * one table and opens or closes it; other names may be tag sets, whose recorded tags are replayed
 * the same way. New items go to container_, and text to paragraph_; when the latter is null, the
 * next text starts a paragraph. Style tags change stacks and a counter, from which StartRun sets
 * the style of the run that follows.
 */
#include "gui/markup/parser.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>

#include "gui/draw/color_text.h"
#include "gui/markup/objects.h"
#include "gui/markup/paragraph.h"
#include "text/exception.h"

namespace {
// Tags that differ only in a value share a kind, so the switches in OpenTag and CloseTag go by
// kind and not by name.
enum class Kind {
  Font,
  Color,
  InverseColor,
  Alpha,
  Align,
  Paragraph,
  Row,
  Cell,
  ListItem,
  Image,
  Line,
  Rectangle,
  Indicator,
  TagSet
};
}  // namespace

// Stands outside the unnamed namespace because parser.h declares it for the signatures of OpenTag
// and CloseTag.
struct YSTMLTag {
  std::string_view name;
  Kind kind;
  int32_t value = 0;  // which font, colour or alignment
};

namespace {

// Stores enumerators of different types in one integer field. OpenTag casts the value back to the
// type that belongs to the kind.
template <class Enum>
constexpr YSTMLTag Tag(std::string_view name, Kind kind, Enum value) {
  return {name, kind, static_cast<int32_t>(value)};
}

constexpr YSTMLTag kTags[] = {
    Tag("b", Kind::Font, YStdFont::Bold),
    Tag("i", Kind::Font, YStdFont::Italic),
    Tag("s", Kind::Font, YStdFont::Small),
    Tag("l1", Kind::Font, YStdFont::Large1),
    Tag("l2", Kind::Font, YStdFont::Large2),
    Tag("l3", Kind::Font, YStdFont::Large3),
    Tag("l4", Kind::Font, YStdFont::Large4),
    Tag("normal", Kind::Font, YStdFont::Normal),
    Tag("cd", Kind::Color, YStdColor::Text),
    Tag("clight", Kind::Color, YStdColor::Light),
    Tag("cdark", Kind::Color, YStdColor::Dark),
    Tag("cred", Kind::Color, YStdColor::Red),
    Tag("cgreen", Kind::Color, YStdColor::Green),
    Tag("cblue", Kind::Color, YStdColor::Blue),
    {"ci", Kind::InverseColor},
    {"alpha", Kind::Alpha},
    Tag("left", Kind::Align, YTextLeft),
    Tag("center", Kind::Align, YTextCenter),
    Tag("right", Kind::Align, YTextRight),
    Tag("justify", Kind::Align, YTextJustified),
    {"p", Kind::Paragraph},
    {"tr", Kind::Row},
    {"td", Kind::Cell},
    {"li", Kind::ListItem},
    {"img", Kind::Image},
    {"hline", Kind::Line},
    {"rectangle", Kind::Rectangle},
    {"indicator", Kind::Indicator},
    {"tagset", Kind::TagSet},
};
// Keeps the order of kTags, so the index that HandleTag finds among the names also picks the entry
// in kTags.
constexpr auto kTagNames = [] {
  std::array<std::string_view, std::size(kTags)> names;
  std::ranges::transform(kTags, names.begin(), &YSTMLTag::name);
  return names;
}();

// The position of a word is cast to YSTMLPlacement, so both lists must keep the order of its
// values: begin, center, end.
constexpr std::string_view kPlacesX[] = {"left", "center", "right"};
constexpr std::string_view kPlacesY[] = {"top", "center", "bottom"};

/// Reads the attributes of a tag. One that is missing leaves its field as it is.
class Attributes {
 public:
  explicit Attributes(const YAttributeList& list) : list_(list) {}

  // Null tells a missing attribute from an empty one. The pointer leads into the list and is good
  // only as long as that is.
  const YString* Find(const YString& name) const {
    const int32_t index = list_.Find(name);
    return index < 0 ? nullptr : &list_[index].value;
  }
  // Flags and one-byte fields keep the low eight bits of the number, so 256 gives false or 0.
  // Wider fields are held between 0 and kLongest: -5 gives 0 and 40000 gives 32767.
  template <class Integer>
  void Read(const YString& name, Integer& value, int radix = 10) const {
    const YString* text = Find(name);
    if (!text) return;
    const int64_t number = text->ToInteger(radix);
    if constexpr (std::is_same_v<Integer, bool>) {
      value = static_cast<uint8_t>(number) != 0;
    } else if constexpr (sizeof(Integer) == 1) {
      value = static_cast<Integer>(number);
    } else {
      // No picture is larger, and sums of such lengths stay in range.
      value = static_cast<Integer>(std::clamp<int64_t>(number, 0, kLongest));
    }
  }
  void Read(const YString& name, double& value) const {
    if (const YString* text = Find(name)) value = text->ToDouble();
    // Checked even when the attribute is missing, so the field is finite after each call.
    if (!std::isfinite(value)) value = 0;
  }
  void Read(const YString& name, YColor& color) const {
    if (const YString* text = Find(name)) color = ParseColorText(*text);
  }
  void Read(const YString& name, YStdColor& color) const {
    if (const YString* text = Find(name)) color = YParseIdentifier<YStdColor>(*text);
  }
  void Read(const YString& name, std::span<const std::string_view> names,
            YSTMLPlacement& placement) const {
    const YString* text = Find(name);
    if (!text) return;
    // A word that is not in the list has a negative index, which becomes 0. It therefore means
    // left or top, whatever the field held before.
    placement = static_cast<YSTMLPlacement>(std::max(YEnumIdentifiers(names).Find(*text), 0));
  }
  // The first character decides: a digit starts a number, anything else is looked up as the name
  // of a standard size, and an empty value resets the field. "50%" gets the unit Percent and "50"
  // gets Pixels, while "-5" counts as a name.
  void Read(const YString& name, YSTMLSize& size) const {
    const YString* text = Find(name);
    if (!text) return;
    if (text->IsEmpty()) {
      size = {};
    } else if ((*text)[0] < u'0' || (*text)[0] > u'9') {
      size = YSTMLSize::FromStandard(YParseIdentifier<YStdSize>(*text));
    } else {
      size.unit = text->FindChar(u'%') >= 0 ? YSTMLSize::Percent : YSTMLSize::Pixels;
      Read(name, size.value);
    }
  }

  void ReadBackground(YSTMLItem::Background& background) const {
    Read("invert", background.isInverse);
    // Hexadecimal, unlike the "value" of an alpha tag: "80" gives 128 here.
    Read("fillalpha", background.textAlpha, 16);
    Read("fill", background.color);
  }
  void ReadBorder(YSTMLItem::Background& background) const {
    Read("border", background.border);
    Read("borderalpha", background.borderAlpha, 16);
  }
  void ReadObject(YSTMLObject& object) const {
    Read("width", object.width);
    Read("height", object.height);
    Read("align", kPlacesX, object.alignX);
    Read("valign", kPlacesY, object.alignY);
  }

 private:
  static constexpr int64_t kLongest = 32767;
  const YAttributeList& list_;
};

/// Up to four characters in one number, as programs write the keys of their pictures.
int32_t PackKey(const YString& text) {
  // The first character fills the lowest byte, so "ab" gives 97 + 98 * 256 = 25185. Only the low
  // eight bits of each character count, and characters after the fourth are ignored.
  uint32_t key = 0;
  for (int32_t i = 0; i < std::min(text.Length(), 4); ++i) {
    key |= static_cast<uint32_t>(static_cast<uint8_t>(text[i])) << 8 * i;
  }
  return static_cast<int32_t>(key);
}

std::unique_ptr<YSTMLObject> MakeImage(const Attributes& attributes) {
  auto image = std::make_unique<YSTMLImage>();
  attributes.ReadObject(*image);
  // The source holds a single value, so the last attribute found wins: "number" goes before "id",
  // that before "icon", and "bitmap" comes last.
  if (const YString* text = attributes.Find("bitmap")) {
    image->source = YParseIdentifier<YStdBitmap>(*text);
  }
  if (const YString* text = attributes.Find("icon")) {
    image->source = YParseIdentifier<YStdIcon>(*text);
  }
  if (const YString* text = attributes.Find("id")) image->source = PackKey(*text);
  if (const YString* text = attributes.Find("number")) {
    image->source = static_cast<int32_t>(text->ToInteger());
  }
  return image;
}

std::unique_ptr<YSTMLObject> MakeLine(const Attributes& attributes) {
  auto line = std::make_unique<YSTMLLine>();
  // Must come before ReadObject, which replaces the full width only when the tag has a width of
  // its own.
  line->width = {YSTMLSize::Percent, 100};
  attributes.ReadObject(*line);
  attributes.Read("size", line->thickness);
  attributes.Read("color", line->color);
  attributes.Read("alpha", line->alpha);
  attributes.Read("hspace", line->space.x);
  attributes.Read("vspace", line->space.y);
  return line;
}

std::unique_ptr<YSTMLObject> MakeRectangle(const Attributes& attributes) {
  auto rectangle = std::make_unique<YSTMLRectangle>();
  attributes.ReadObject(*rectangle);
  attributes.Read("color", rectangle->color);
  attributes.Read("bordercolor", rectangle->frameColor);
  return rectangle;
}

std::unique_ptr<YSTMLObject> MakeIndicator(const Attributes& attributes) {
  auto indicator = std::make_unique<YSTMLIndicator>();
  attributes.ReadObject(*indicator);
  attributes.Read("color", indicator->color);
  attributes.Read("bordercolor", indicator->frameColor);
  attributes.Read("value", indicator->value);
  attributes.Read("min", indicator->minimum);
  attributes.Read("max", indicator->maximum);
  attributes.Read("middle", indicator->middle);
  return indicator;
}

// Markup may close a style that it has not opened. Such a tag finds the stack empty and removes
// nothing.
template <class T>
void Pop(std::vector<T>& stack) {
  if (!stack.empty()) stack.pop_back();
}

}  // namespace

void YSTMLParser::Read(const YString& markup) {
  YMLSource source(markup);
  Parse(source);
}

bool YSTMLParser::OnText(std::u16string_view text) {
  // Between the cells of a row there is no place for text, so it is dropped.
  if (!container_) return false;
  YSTMLParagraph& paragraph = GetParagraph();
  // A single empty run means that the paragraph has no content yet. White space and control
  // characters are skipped there, so line breaks after a tag do not show up before the first word.
  if (paragraph.runs.size() == 1 && paragraph.runs[0].IsEmpty()) {
    while (!text.empty() && text[0] <= u' ') text.remove_prefix(1);
  }
  paragraph.runs.back().text += text;
  return false;
}

bool YSTMLParser::OnElement(const YString& name, YAttributeList& attributes, bool closing) {
  expandedTags_ = 0;
  // Inside a definition, tags are stored instead of obeyed. "tagset" itself must pass, or
  // recording could not end. As no entry is a "tagset", a replay cannot add to tagSets_ while
  // ExpandTagSets walks through it.
  if (isRecording_ && !name.EqualsNoCase("tagset")) {
    tagSets_.back().entries.push_back({name, attributes, closing});
  } else {
    HandleTag(name, attributes, closing);
  }
  return false;
}

// Built-in names are tried first, so a tag set that bears one of them is not expanded.
void YSTMLParser::HandleTag(const YString& name, const YAttributeList& attributes, bool closing) {
  const int32_t index = YEnumIdentifiers(kTagNames).Find(name);
  if (index < 0) {
    ExpandTagSets(name, closing);
  } else if (closing) {
    CloseTag(kTags[index]);
  } else {
    OpenTag(kTags[index], attributes);
  }
}

// Cases that change the style break and reach StartRun at the end, so the text that follows gets a
// run in the new style. The others return, as they place their own items or only record. Between
// cells a style tag still changes the style, and the next paragraph picks it up.
void YSTMLParser::OpenTag(const YSTMLTag& tag, const YAttributeList& list) {
  const Attributes attributes(list);
  switch (tag.kind) {
    case Kind::Font:
      fonts_.push_back(static_cast<YStdFont>(tag.value));
      break;
    case Kind::Color:
      colors_.push_back(static_cast<YStdColor>(tag.value));
      break;
    case Kind::InverseColor:
      ++inverse_;
      break;
    case Kind::Alpha:
      // Pushed even when the tag has no value, so that the closing tag finds an entry of its own
      // to remove.
      alphas_.push_back(255);
      attributes.Read("value", alphas_.back());
      break;
    case Kind::Align:
      // Stays in force for later paragraphs until another alignment tag comes. The closing tag
      // ends only the paragraph.
      alignment_ = static_cast<YTextFlags>(tag.value);
      [[fallthrough]];
    case Kind::Paragraph:
      if (container_) StartParagraph(list);
      return;
    case Kind::Row:
      if (YSTMLTableRow* row = OpenRow()) {
        attributes.Read("height", row->height);
        attributes.Read("padding", row->padding);
        attributes.Read("cellspaces", row->cellSpace);
        attributes.ReadBorder(row->background);
      }
      return;
    case Kind::Cell:
      // A cell without an open row is passed over. The cell before it need not be closed, since
      // OpenCell simply moves the container on.
      if (!rows_.empty()) {
        YSTMLTableCell& cell = OpenCell();
        attributes.Read("width", cell.width);
        attributes.Read("valign", kPlacesY, cell.alignY);
        attributes.Read("padding", cell.padding);
        attributes.Read("autosize", cell.autoSize);
        attributes.ReadBackground(cell.background);
        attributes.ReadBorder(cell.background);
      }
      return;
    case Kind::ListItem: {
      int32_t bullet = 2;
      attributes.Read("size", bullet);
      OpenListItem(bullet);
      return;
    }
    case Kind::Image:
      if (container_) {
        // The first call ends the text before the picture, and the second gives the text after it
        // a run of its own.
        StartRun().object = MakeImage(attributes);
        StartRun();
      }
      return;
    case Kind::Line:
      AddObject(MakeLine(attributes));
      // Text after the line starts a new paragraph below it. A rectangle or an indicator leaves
      // the paragraph open, and text after those goes on in it.
      paragraph_ = nullptr;
      return;
    case Kind::Rectangle:
      AddObject(MakeRectangle(attributes));
      return;
    case Kind::Indicator:
      AddObject(MakeIndicator(attributes));
      return;
    case Kind::TagSet: {
      const YString* name = attributes.Find("name");
      // OnElement adds the tags that follow to this last set until the closing tag ends the
      // recording.
      tagSets_.push_back({name ? *name : YString(), {}});
      isRecording_ = true;
      return;
    }
  }
  if (container_) StartRun();
}

void YSTMLParser::CloseTag(const YSTMLTag& tag) {
  switch (tag.kind) {
    case Kind::Font:
      Pop(fonts_);
      break;
    case Kind::Color:
      Pop(colors_);
      break;
    case Kind::InverseColor:
      --inverse_;
      break;
    case Kind::Alpha:
      Pop(alphas_);
      break;
    case Kind::Align:
    case Kind::Paragraph:
      paragraph_ = nullptr;
      return;
    case Kind::Row:
    // A list item is a row of two cells, so it is closed like any row.
    case Kind::ListItem:
      CloseRow();
      return;
    case Kind::Cell:
      // With the container null, content is dropped until the next cell opens. The row itself
      // stays open in rows_.
      if (!rows_.empty() && !rows_.back()->cells.empty()) {
        container_ = nullptr;
        paragraph_ = nullptr;
      }
      return;
    case Kind::TagSet:
      isRecording_ = false;
      return;
    default:
      return;
  }
  if (container_) StartRun();
}

// Opening replays the recorded tags in their order. Closing goes backwards through those that open
// something and closes them: a set of "b" and "cred" ends "cred" first, then "b". When several
// sets share the name, each of them applies, in the order of definition.
void YSTMLParser::ExpandTagSets(const YString& name, bool closing) {
  // A set that contains itself would never end.
  constexpr int32_t kMostTags = 1000;
  const auto replay = [&](const TagSet::Entry& entry, bool close) {
    // The count runs on through nested sets, so two sets that contain each other are caught as
    // well. The 1001st replayed tag throws.
    if (++expandedTags_ > kMostTags) {
      YThrowInvalidContents("Tag set \"" + name + "\" contains itself.");
    }
    HandleTag(entry.name, entry.attributes, close);
  };
  for (const TagSet& set : tagSets_) {
    if (!set.name.EqualsNoCase(name)) continue;
    if (!closing) {
      for (const TagSet::Entry& entry : set.entries) replay(entry, entry.closing);
      continue;
    }
    for (size_t i = set.entries.size(); i-- > 0;) {
      if (!set.entries[i].closing) replay(set.entries[i], true);
    }
  }
}

// ---- Paragraphs

void YSTMLParser::StartParagraph(const YAttributeList& list) {
  // Callers make sure that container_ is not null. The container owns the paragraph, and
  // paragraph_ stays valid while further items are added, because the list moves only the owning
  // pointers.
  auto made = std::make_unique<YSTMLParagraph>();
  paragraph_ = made.get();
  container_->items.push_back(std::move(made));
  paragraph_->alignment = alignment_;
  paragraph_->isSingleLine = singleLine_;
  const Attributes attributes(list);
  attributes.Read("singleline", paragraph_->isSingleLine);
  attributes.ReadBackground(paragraph_->background);
  // StartRun gets the paragraph from GetParagraph and looks at its last run. By now paragraph_
  // must be set and one run must exist, or the two would call each other without end.
  paragraph_->runs.emplace_back();
  StartRun();
}

YSTMLParagraph& YSTMLParser::GetParagraph() {
  if (!paragraph_) StartParagraph({});
  return *paragraph_;
}

YSTMLRun& YSTMLParser::StartRun() {
  std::vector<YSTMLRun>& runs = GetParagraph().runs;
  // A run that is still empty is used again, so "<b><i>" restyles one run instead of leaving blank
  // ones behind.
  if (!runs.back().IsEmpty()) runs.emplace_back();
  YSTMLRun& run = runs.back();
  run.font = fonts_.empty() ? kControlFont : fonts_.back();
  run.color = colors_.empty() ? std::nullopt : std::optional(colors_.back());
  run.alpha = alphas_.empty() ? 255 : alphas_.back();
  // A count rather than a switch: an inverse tag inside another one does not turn the effect off.
  run.isInverse = inverse_ > 0;
  return run;
}

void YSTMLParser::AddObject(std::unique_ptr<YSTMLItem> object) {
  if (container_) container_->items.push_back(std::move(object));
}

// ---- Tables

YSTMLTableRow* YSTMLParser::OpenRow() {
  if (!container_) return nullptr;
  auto made = std::make_unique<YSTMLTableRow>();
  rows_.push_back(made.get());
  container_->items.push_back(std::move(made));
  // Content has to wait for a cell. Until OpenCell sets the container, text and objects are
  // dropped and no further row can open.
  container_ = nullptr;
  paragraph_ = nullptr;
  return rows_.back();
}

YSTMLTableCell& YSTMLParser::OpenCell() {
  // Callers make sure that a row is open. The new cell belongs to the innermost one.
  YSTMLTableRow& row = *rows_.back();
  row.cells.push_back(std::make_unique<YSTMLTableCell>());
  container_ = row.cells.back().get();
  paragraph_ = nullptr;
  return *row.cells.back();
}

void YSTMLParser::CloseRow() {
  if (rows_.empty()) return;
  rows_.pop_back();
  // An outer row has a cell here, because OpenRow needs a container and within a row only a cell
  // can be that. Content then goes on in the cell that held the closed row.
  container_ = rows_.empty() ? &document_ : rows_.back()->cells.back().get();
  paragraph_ = nullptr;
}

void YSTMLParser::OpenListItem(int32_t bullet) {
  if (!OpenRow()) return;
  YSTMLTableCell& cell = OpenCell();
  // The bullet's cell takes just the width it needs. The second cell, opened last, keeps the
  // default of 0 percent and so gets the rest of the row for the text.
  cell.autoSize = true;
  cell.alignY = YSTMLPlacement::Center;
  auto image = std::make_unique<YSTMLImage>();
  image->source = bullet == 1   ? YStdIcon::Bullet1
                  : bullet == 2 ? YStdIcon::Bullet2
                                : YStdIcon::Bullet3;
  cell.items.push_back(std::move(image));
  OpenCell();
}
