/*
 * Turns a style archive into tables of sizes, pictures, fonts, cursors and colours, and answers
 * what controls ask about their look and measures from these. An archive is found by
 * LoadDefinition or handed to TakeDefinition. The user's colours and scale are written into its
 * index, from which the tables are then read again. Shrink reads with smaller factors but leaves
 * the index alone, so that Regrow can return to the chosen ones. What is asked of the tables needs
 * a definition that has been read before.
 */
#include "gui/style/base_style.h"

#include <algorithm>
#include <span>

#include "gui/draw/drawer.h"
#include "gui/draw/hsv.h"
#include "gui/style/style_attributes.h"
#include "gui/window/control.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "library/built_in_resources.h"
#include "library/module.h"
#include "text/exception.h"

namespace {
// Stored as maincolor0 to maincolor3.
constexpr int32_t kMainColors = 4;

YString GetMainColorName(int32_t index) {
  return "maincolor" + YString::FromInteger(index);
}

// The loops below cast plain numbers to the enum, so its values must follow each other without
// gaps, up to this count minus one.
template <class Enum>
constexpr int32_t CountOf() {
  return GetIdentifiers(Enum()).Count();
}

/// Whether what the control shows is drawn with its brightness turned round.
bool IsInverted(const YControl& control) {
  // The control's own wish and that of the style cancel each other out when both are set.
  return control.invertColors != control.styleInverted;
}

void InvertColors(YBitmap& bitmap) {
  const auto invert = [](std::span<YColor> colors) {
    for (YColor& color : colors) color = color.Inverted();
  };
  // The pixels of an indexed bitmap are only numbers of palette entries, so turning the palette
  // round is enough.
  if (bitmap.IsIndexed()) return invert(bitmap.GetPalette());
  invert({bitmap.Pixels(),
          static_cast<size_t>(bitmap.Width()) * static_cast<size_t>(bitmap.Height())});
}

/// Fonts that a style makes from a larger one are `enlargement` times as high as their element
/// says.
void LoadFont(YFont& font, const YXMLItem& item, float enlargement, const YStyleSource& source) {
  float height = 12 * enlargement;
  float width = 0;
  ReadAttribute(item, "height", height);
  ReadAttribute(item, "width", width);

  const auto selectInstalled = [&] {
    // The faces are tried in the order of the definition, and the first that loads wins.
    YXMLItemIterator faces(item, "face");
    while (const YXMLItem* face = faces.Next()) {
      const YString name = face->GetAttributeOrDefault("name", {});
      if (name.IsEmpty()) continue;
      bool italic = false;
      bool bold = false;
      ReadAttribute(*face, "italic", italic);
      ReadAttribute(*face, "bold", bold);
      try {
        font.LoadSystemFont(name, bold, italic, true);
      } catch (const YException&) {
        continue;  // Not on this machine; the next one may be.
      }
      // Read only after loading has worked, so a face that is missing leaves the sizes of the
      // element untouched for the next one.
      ReadAttribute(*face, "height", height);
      ReadAttribute(*face, "width", width);
      return true;
    }
    return false;
  };
  if (!selectInstalled()) {
    // The font in the archive is the fallback, so its id is required only when no installed face
    // was found. Bold and italic are then synthesized.
    font.LoadFromMemory(
        source.FindResource(item.GetRequiredAttribute("id")).GetMemoryStream().GetDataBlock());
    bool italic = false;
    bool bold = false;
    ReadAttribute(item, "italic", italic);
    ReadAttribute(item, "bold", bold);
    font.SynthesizeStyles(bold, italic);
  }

  CheckLength(std::max(height, width));
  height *= enlargement * static_cast<float>(source.resizeY);
  width *= enlargement * static_cast<float>(source.resizeX);
  // Some faces come in certain sizes only.
  for (; height >= 1; height *= 0.9F) {
    // Each size that is refused is followed by one a tenth lower, with the same width: 20, 18,
    // 16.2 and so on. Below 1 the loop ends without an exception.
    try {
      font.SetSize(height, width);
      break;
    } catch (const YException&) {
    }
  }

  int32_t spacing = 0;
  // Unlike height and width, the spacing isn't scaled.
  ReadAttribute(item, "spacebetweenchars", spacing);
  font.SetCharacterSpacing(spacing);
}
}  // namespace

// ---- The definition

std::shared_ptr<YResourceArchive> YBaseStyle::OpenDefinition(YStream& stream) {
  auto definition = std::make_shared<YResourceArchive>();
  definition->Open(stream);
  return definition;
}

void YBaseStyle::TakeDefinition(std::shared_ptr<YResourceArchive> definition) {
  // Reading comes before taking: if it throws, the archive that was there before stays in place.
  ReadDefinition(YStyleSource(*definition));
  definition_ = std::move(definition);
}

void YBaseStyle::LoadResources(YStream& stream) {
  TakeDefinition(OpenDefinition(stream));
}

void YBaseStyle::SaveResources(YStream& stream) {
  GetDefinition().Save(stream);
}

YResourceArchive& YBaseStyle::GetDefinition() const {
  if (!definition_) throw YException(Translate("Style resources have not been loaded."));
  return *definition_;
}

void YBaseStyle::LoadDefinition() {
  // Further calls cost nothing once there is a definition.
  if (definition_) return;
  try {
    YResourceArchive resources;
    YLoadGlobalResources(resources);
    // Loading is inside the try block too, so a built-in style that fails to load also leads on to
    // the files.
    return LoadResources(resources.Find("ystyle").GetContents());
  } catch (const YException&) {
    // A library without a skin of its own has one beside it.
  }
  static constexpr char kFile[] = "ystyle.yrf";
  for (const YString& path : {YPath::CombineWithDirectoryOf(YModule::GetPath(), kFile),
                              YPath::Combine(YFile::GetCurrentDirectory(), kFile)}) {
    if (!YFile::Exists(path)) continue;
    YStdFileStream file(path, YOpenRead);
    // The folder of the module comes before the current one. An exception isn't caught here: a
    // file that exists but can't be read ends the search.
    return LoadResources(file);
  }
  throw YException(Translate("No style definition has been found."));
}

YString YBaseStyle::GetStylesFolder() const {
  if (!stylesFolder.IsEmpty()) return stylesFolder;
  return YPath::Combine(YFile::GetSystemPath(YSystemFolder::SharedData), "YStyles");
}

void YBaseStyle::ChangeDefinition(YResourceArchive& definition, const YXMLItem& settings) {
  YXMLItem& root = definition.GetIndex();
  for (int32_t i = 0; i < kMainColors; ++i) {
    const YString name = GetMainColorName(i);
    // Colours that the settings don't name keep their value in the archive.
    if (const YString* color = settings.FindAttribute(name)) root.SetAttribute(name, *color);
  }
  for (const YString& name : {YString("ResizeX"), YString("ResizeY")}) {
    // The factors are different from the colours: when the settings don't name them, they go back
    // to 1.
    double factor = 1;
    ReadAttribute(settings, name, factor);
    root.SetAttributeDouble(name, factor);
  }
}

void YBaseStyle::ApplySettings(const YXMLItem& settings) {
  YResourceArchive& definition = GetDefinition();
  // The index has to be changed first, since the tables are read from it.
  ChangeDefinition(definition, settings);
  ReadDefinition(YStyleSource(definition));
}

void YBaseStyle::StoreSettings(YXMLItem& settings) {
  YResourceArchive& definition = GetDefinition();
  for (int32_t i = 0; i < kMainColors; ++i) {
    const YString name = GetMainColorName(i);
    settings.SetAttribute(name, definition.GetIndex().GetRequiredAttribute(name));
  }
  // Taken from the archive and not from the tables, which Shrink may have made smaller for the
  // moment. So only the user's own scale is stored.
  const YStyleSource source(definition);
  settings.SetAttributeDouble("ResizeX", source.resizeX);
  settings.SetAttributeDouble("ResizeY", source.resizeY);
}

// Makes the style smaller when a window of `size` doesn't fit into `room`, and returns whether it
// did. The sizes that controls ask for have changed then, and the window may need another round.
bool YBaseStyle::Shrink(YPoint size, YPoint room) {
  const auto getRatio = [](double factor, int32_t length, int32_t space) {
    // What fits needs no change, and a factor of 1 or less isn't reduced any further.
    if (length <= space || factor <= 1) return 1.0;
    // Some lengths don't shrink along. A little more at once spares many rounds.
    return std::max(static_cast<double>(space) / length - 0.01, 1 / factor);
  };
  // With both factors at 1.5, a width of 1200 and room for 1000, the ratio is 0.833 - 0.01 =
  // 0.823, which leaves a factor of about 1.23.
  const double x = tables_->resizeX;
  const double y = tables_->resizeY;
  // Letters grow with the height, and make windows wider too.
  const double ratio =
      std::min(getRatio(std::max(x, y), size.x, room.x), getRatio(y, size.y, room.y));
  // Comparing exactly works, since any real reduction gives less than 1 and the other case returns
  // that very number.
  if (ratio == 1) return false;
  YStyleSource source(GetDefinition());
  // Neither factor falls below 1, or below its present value if that is less already. With 0.8 and
  // 1.5 and a ratio of 0.7, the first stays at 0.8 and the second becomes 1.05.
  source.resizeX = std::max(x * ratio, std::min(x, 1.0));
  source.resizeY = std::max(y * ratio, std::min(y, 1.0));
  ReadDefinition(source);
  return true;
}

bool YBaseStyle::Regrow() {
  // Made anew from the archive, this has the factors that were chosen, whatever Shrink has done to
  // the tables.
  const YStyleSource chosen(GetDefinition());
  if (chosen.resizeX == tables_->resizeX && chosen.resizeY == tables_->resizeY) return false;
  ReadDefinition(chosen);
  return true;
}

YBaseStyle::Choice YBaseStyle::GetChoice() {
  // The archive is shared, not copied, and ApplySettings changes it in place. That is why the
  // settings are stored separately.
  Choice choice{definition_, YXMLItem("StyleConfiguration")};
  StoreSettings(choice.settings);
  return choice;
}

void YBaseStyle::SetChoice(const Choice& choice) {
  // The shared archive may hold other colours and factors by now, so those of the choice are
  // written back before it is read. The choice must have a definition.
  ChangeDefinition(*choice.definition, choice.settings);
  TakeDefinition(choice.definition);
}

// ---- The tables

YBaseStyle::Tables::Tables(const YStyleSource& source)
    : resizeX(source.resizeX), resizeY(source.resizeY) {
  YXMLItem& root = source.GetRoot();
  // Only its presence is asked for here, before the longer work begins.
  root.GetRequiredAttribute("iconcolor");
  // Must come before the standard sizes, which widen the check box entries made here.
  LoadControlSizes(root);
  LoadStandardSizes(source);
  LoadPictures(source);
  LoadFonts(source);
  LoadCursors(source);
  LoadColors(root);
}

void YBaseStyle::Tables::LoadControlSizes(const YXMLItem& root) {
  const YXMLItem& defaults = root.GetRequiredSubItem("defaultcontrolsizes");
  const YXMLItem& minima = root.GetRequiredSubItem("minimalcontrolsizes");
  YPoint usualDefault = {12, 12};
  YPoint usualMinimum = {12, 12};
  ReadAttribute(defaults, "x", usualDefault.x);
  ReadAttribute(defaults, "y", usualDefault.y);
  ReadAttribute(minima, "x", usualMinimum.x);
  ReadAttribute(minima, "y", usualMinimum.y);

  // Both fall back to each other: a smallest size to the usual size, and a size to its smallest.
  for (auto i = static_cast<int32_t>(YControlType::Panel); i < CountOf<YControlType>(); ++i) {
    const auto type = static_cast<YControlType>(i);
    const YString name = YGetIdentifier(type);
    YPoint& minimum = minimalSizes[type];
    // Stays unscaled until the end of the round, because the usual size below is derived from it.
    minimum = usualDefault;
    ReadAttribute(minima, name + "x", minimum.x);
    ReadAttribute(minima, name + "y", minimum.y);
    // With a usual size of 12 and a usual minimum of 16, a type that only names a smallest width
    // of 20 gets a width of 20 and a height of 16, before scaling.
    YPoint size = {std::max(minimum.x, usualMinimum.x), std::max(minimum.y, usualMinimum.y)};
    ReadAttribute(defaults, name + "x", size.x);
    ReadAttribute(defaults, name + "y", size.y);
    defaultSizes[type] = {ScaleLength(size.x, resizeX), ScaleLength(size.y, resizeY)};
    minimum = {ScaleLength(minimum.x, resizeX), ScaleLength(minimum.y, resizeY)};
  }
}

void YBaseStyle::Tables::LoadStandardSizes(const YStyleSource& source) {
  for (int32_t i = 0; i < CountOf<YStdSize>(); ++i) {
    const auto size = static_cast<YStdSize>(i);
    // A size that the definition doesn't name is zero.
    sizes[size] = 0;
    ReadAttribute(source.GetRoot(), YGetIdentifier(size), sizes[size]);
  }
  using enum YStdSize;
  for (const YStdSize size :
       {LayoutSpace, ScrollerLayoutSpace, ContentSpaceX, ContentSpaceY, ContentBorderX,
        ContentBorderY, WindowBorderSizeX, WindowBorderSizeY}) {
    CheckLength(sizes[size]);
  }
  for (const YStdSize size : {CheckBoxIconSize, ListBoxItemCheckBoxSize, TreeItemCheckBoxSize}) {
    // Check boxes are pictures and so take the factor of the pictures, not that of the lengths.
    sizes[size] = ScaleLength(sizes[size], source.Enlarged().pictureFactor);
  }
  for (YPoint* size :
       {&minimalSizes[YControlType::CheckBox], &defaultSizes[YControlType::CheckBox]}) {
    // Needs the icon size already scaled, as the control sizes are. The box would otherwise be
    // wider than its control.
    size->x = std::max(size->x, sizes[CheckBoxIconSize]);
  }
  // The others are as good at any size, or grow with the rows of a list.
  for (const YStdSize size : {ContentSpaceX, ContentBorderX, MaxStdIconSizeX, MaxStdBitmapSizeX,
                              VSplitterSize, WindowBorderSizeX}) {
    // A size may stand in only one of the scaling loops, or it would grow twice.
    sizes[size] = ScaleLength(sizes[size], resizeX);
  }
  for (const YStdSize size : {MaxStdIconSizeY, MaxStdBitmapSizeY, HSplitterSize}) {
    sizes[size] = ScaleLength(sizes[size], resizeY);
  }
}

void YBaseStyle::Tables::LoadPictures(const YStyleSource& source) {
  bool invertIcons = false;
  ReadAttribute(source.GetRoot(), "inverticons", invertIcons);
  for (int32_t i = 0; i < CountOf<YStdIcon>(); ++i) {
    const auto icon = static_cast<YStdIcon>(i);
    const YString name = "icon" + YGetIdentifier(icon);
    const YString displayName = "display" + name;
    icons[icon] = source.LoadImage(name, true);
    // Icons without a version for displays use the ordinary one, so both tables are complete and
    // GetStdIcon needn't check.
    displayIcons[icon] = source.LoadImage(source.HasImage(displayName) ? displayName : name, true);
    if (!invertIcons) continue;
    InvertColors(icons[icon]);
    InvertColors(displayIcons[icon]);
  }
  bool invertBitmaps = false;
  ReadAttribute(source.GetRoot(), "invertbitmaps", invertBitmaps);
  for (int32_t i = 0; i < CountOf<YStdBitmap>(); ++i) {
    const auto bitmap = static_cast<YStdBitmap>(i);
    bitmaps[bitmap] = source.LoadImage("bitmap" + YGetIdentifier(bitmap), true);
    if (invertBitmaps) InvertColors(bitmaps[bitmap]);
  }
}

void YBaseStyle::Tables::LoadFonts(const YStyleSource& source) {
  const YXMLItem& items = source.GetRoot().GetRequiredSubItem("fonts");
  for (int32_t i = 0; i < CountOf<YStdFont>(); ++i) {
    const auto font = static_cast<YStdFont>(i);
    if (const YXMLItem* item = items.FindSubItem(YGetIdentifier(font));
        item || font != YStdFont::Large4) {
      // Only Large4 may be missing. For any other font the search is repeated with the call that
      // insists on the element, so that it reports the gap.
      LoadFont(fonts[font], item ? *item : items.GetRequiredSubItem(YGetIdentifier(font)), 1,
               source);
    } else {
      // The largest one follows from the one before it.
      LoadFont(fonts[font], items.GetRequiredSubItem("large3"), 3, source);
    }
  }
}

void YBaseStyle::Tables::LoadCursors(const YStyleSource& source) {
  for (int32_t i = 0; i < CountOf<YStdCursor>(); ++i) {
    YCursor& cursor = cursors[static_cast<YStdCursor>(i)];
    YResourceArchive::Entry& entry =
        source.FindResource("cursor" + YGetIdentifier(static_cast<YStdCursor>(i)));
    // Holds unless the element has a minalpha.
    cursor.alphaThreshold = 50;
    ReadAttribute(entry.GetElement(), "hotx", cursor.hotSpot.x);
    ReadAttribute(entry.GetElement(), "hoty", cursor.hotSpot.y);
    ReadAttribute(entry.GetElement(), "minalpha", cursor.alphaThreshold);
    source.LoadPicture(cursor.image, entry, true);
  }
}

void YBaseStyle::Tables::LoadColors(YXMLItem& root) {
  const YXMLItem& items = root.GetOrAddSubItem("colors");
  for (int32_t i = 0; i < CountOf<YStdColor>(); ++i) {
    const auto color = static_cast<YStdColor>(i);
    // Every standard colour is required, so an index without colours fails at the first one.
    colors[color] = ParseColorText(items.GetRequiredAttribute(YGetIdentifier(color)));
  }
  ReadAttribute(items, "disabledalpha", disabledAlpha);
  ReadAttribute(items, "focusedalpha", focusedAlpha);
  ReadAttribute(items, "highlightedalpha", highlightedAlpha);
  ReadAttribute(items, "clickedalpha", clickedAlpha);

  const YXMLItem& rendering = root.GetOrAddSubItem("contentrendering");
  for (int32_t i = 0; i < CountOf<YControlType>(); ++i) {
    const auto type = static_cast<YControlType>(i);
    const YXMLItem* item = rendering.FindSubItem(YGetIdentifier(type));
    // A type without an element keeps the defaults of its entry.
    if (!item) continue;
    ReadAttribute(*item, "invert", contentRendering[type].invert);
    ReadAttribute(*item, "textshadowalpha", contentRendering[type].textShadowAlpha);
  }
}

// ---- What it provides by name

const YBitmap& YBaseStyle::GetStdIcon(YStdIcon icon, const YControl* control, uint8_t) {
  // Without a control the ordinary icons are used.
  const bool onDisplay = control && !IsInverted(*control);
  return (onDisplay ? tables_->displayIcons : tables_->icons)[icon];
}
const YBitmap& YBaseStyle::GetStdBitmap(YStdBitmap bitmap, const YControl*, uint8_t) {
  return tables_->bitmaps[bitmap];
}
YFont& YBaseStyle::GetStdFont(YStdFont font, const YControl*, uint8_t) {
  return tables_->fonts[font];
}
YCursor& YBaseStyle::GetStdCursor(YStdCursor cursor, const YControl*, uint8_t) {
  return tables_->cursors[cursor];
}
int32_t YBaseStyle::GetStdSize(YStdSize size) {
  return tables_->sizes[size];
}
uint8_t YBaseStyle::GetTextShadowAlpha(const YControl& control) {
  return tables_->contentRendering[control.controlType].textShadowAlpha;
}
int32_t YBaseStyle::ScaleX(int32_t x) {
  return ScaleLength(x, tables_->resizeX);
}
int32_t YBaseStyle::ScaleY(int32_t y) {
  return ScaleLength(y, tables_->resizeY);
}

YColor YBaseStyle::Fade(YColor color, uint8_t state) const {
  // The factors of all states that apply are multiplied: an alpha of 200 with 0.5 for disabled and
  // 1.2 for highlighted gives 120. Factors above 1 may exceed the range, hence the limit before
  // the cast.
  float alpha = color.alpha;
  if (!(state & YDrawEnabled)) alpha *= tables_->disabledAlpha;
  if (state & YDrawFocused) alpha *= tables_->focusedAlpha;
  if (state & YDrawHighlighted) alpha *= tables_->highlightedAlpha;
  if (state & YDrawClicked) alpha *= tables_->clickedAlpha;
  return color.WithAlpha(static_cast<uint8_t>(std::clamp(alpha, 0.0F, 255.0F)));
}

YColor YBaseStyle::GetStdColor(YStdColor index, const YControl* control, uint8_t state) {
  const YColor stored = tables_->colors[index];
  // Without a control the state is ignored as well, and the colour comes as it is stored.
  if (!control) return stored;
  const YColor color = Fade(stored, state);
  const bool inverted = IsInverted(*control);
  // Relies on the order of the enum: everything before Red is an ordinary colour and is simply
  // turned round.
  if (index < YStdColor::Red) return inverted ? InvertBrightness(color) : color;

  // Signal colours stay what they are, but become as bright as the text around them wants.
  YHSV hsv = ConvertRGBToHSV(color);
  int32_t text = ConvertRGBToHSV(tables_->colors[YStdColor::Text]).value;
  if (inverted) text = 255 - text;
  // Two thirds of its own brightness and one third of the text's: a full 255 becomes 170 beside
  // black text, and stays 255 beside white.
  hsv.value = static_cast<uint8_t>(2 * hsv.value / 3 + text / 3);
  return ConvertHSVToRGB(hsv, color.alpha);
}

// ---- Sizes

YPoint YBaseStyle::GetBorders(const YControl& control) const {
  // Controls with window frame metrics take the border of windows, whatever their type.
  if (!control.windowFrameMetrics) return GetBorders(control.controlType);
  return {tables_->sizes[YStdSize::WindowBorderSizeX], tables_->sizes[YStdSize::WindowBorderSizeY]};
}

int32_t YBaseStyle::GetCaptionHeight(const YControl& control) const {
  return GetCaptionHeight(control.controlType, control.captionType, control.windowFrameMetrics);
}

YPoint YBaseStyle::GetMinimalClientSize(const YControl& control) {
  const YPoint border = GetBorders(control);
  // The table holds outer sizes, so the border goes off on both sides.
  return tables_->minimalSizes[control.controlType] - border - border;
}

YPoint YBaseStyle::GetDefaultSize(const YControl& control) {
  const YPoint size = tables_->defaultSizes[control.controlType];
  const YPoint minimum = tables_->minimalSizes[control.controlType];
  // A definition may name a usual size below the smallest one.
  return {std::max(size.x, minimum.x), std::max(size.y, minimum.y)};
}

YPoint YBaseStyle::GetCollapsedSize(const YControl& control) {
  if (control.captionType != YCaptionType::None) return {0, GetCaptionHeight(control)};
  return {0, 2 * GetBorders(control.controlType).y};
}

int32_t YBaseStyle::AddBorders(const YControl& control, bool vertical, int32_t clientSize) {
  const YPoint border = GetBorders(control);
  // Counts borders only, and RemoveBorders takes off the same. The caption is left to
  // ClientToControlSize.
  return clientSize + 2 * (vertical ? border.y : border.x);
}

int32_t YBaseStyle::RemoveBorders(const YControl& control, bool vertical, int32_t size) {
  const YPoint border = GetBorders(control);
  return size - 2 * (vertical ? border.y : border.x);
}

YPoint YBaseStyle::ClientToControlSize(const YControl& control, YPoint clientSize) {
  const YPoint border = GetBorders(control);
  const bool captioned = control.captionType != YCaptionType::None;
  // The caption takes the place of the upper border: a client area of 100 by 50 with borders of 2
  // and a caption of 20 needs 104 by 72.
  return clientSize + border + YPoint{border.x, captioned ? GetCaptionHeight(control) : border.y};
}

YStyle::ClientRects YBaseStyle::GetClientRects(const YControl& control) {
  const YPoint size = control.GetEffectiveSize();
  const YPoint border = GetBorders(control);
  // Right and bottom are the last pixels inside: a width of 100 with borders of 2 runs from 2 to
  // 97.
  YRect rect = {border.x, border.y, size.x - 1 - border.x, size.y - 1 - border.y};
  AdjustClientTop(control, rect);
  return {rect, rect};
}

void YBaseStyle::AdjustClientTop(const YControl& control, YRect& rect) {
  // The top is replaced, not moved down, because the height of the caption includes the upper
  // border.
  if (control.captionType != YCaptionType::None) rect.top = GetCaptionHeight(control);
}

bool YBaseStyle::ContainsPoint(const YControl& control, YPoint point) {
  return control.visibleRect.Contains(point);
}

bool YBaseStyle::IsInCaption(const YControl& control, YPoint point) {
  if (control.captionType == YCaptionType::None) {
    // Without a caption the upper border stands in for it.
    return point.y < GetBorders(control.controlType).y;
  }
  // Window frame metrics are left out here, unlike in GetClientRects.
  return point.y < GetCaptionHeight(control.controlType, control.captionType, false);
}

// Finds out whether the style wants the control inverted, by asking its own type first and then
// those of its parents. The nearest one with a 0 or 1 decides; any other value passes the question
// on, and without an answer it is not inverted. So an undecided label in a panel with 1 is
// inverted. The result is kept in the control, so new tables or another parent call for a new run.
void YBaseStyle::PrepareControl(YControl& control) {
  control.styleInverted = false;
  for (const YControl* above = &control; above; above = above->parent) {
    const int8_t invert = tables_->contentRendering[above->controlType].invert;
    if (invert != 0 && invert != 1) continue;
    control.styleInverted = invert == 1;
    return;
  }
}
