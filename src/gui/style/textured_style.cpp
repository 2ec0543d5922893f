/*
 * Draws controls and answers questions about their sizes from one set of pictures, kept in
 * `elements_`. ApplySettings picks a style file and hands its definition on; ReadDefinition turns
 * a definition into new tables and elements. The code below uses `elements_` without checking it
 * for null, so a definition must have been read before a control is measured or drawn. What goes
 * beyond `YControl`, such as a value or a check mark, is asked of the face that a control may also
 * implement. Drawing a scroll bar also stores the place of its thumb in the control, where
 * GetScrollBarCursor reads it later.
 */
#include "gui/style/textured_style.h"

#include <cmath>
#include <numbers>

#include "gui/style/style_attributes.h"
#include "gui/style/textured_elements.h"
#include "gui/window/bitmap_renderer.h"
#include "gui/window/control.h"
#include "gui/window/control_faces.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "text/exception.h"

namespace {
constexpr char kExtension[] = "yrf";
constexpr char kDefaultStyle[] = "Default";

/// What a control tells beyond `YControl`, or null when it isn't of the kind that it looks like.
template <class Face>
const Face* FindFace(const YControl& control) {
  return dynamic_cast<const Face*>(&control);
}

// A control without a value face gets a default span, so that the drawing code needs no check of
// its own.
YValueFace::Span GetSpan(const YControl& control) {
  const auto* face = FindFace<YValueFace>(control);
  return face ? face->GetShownSpan() : YValueFace::Span();
}
}  // namespace

// ---- The style file

YTexturedStyle::YTexturedStyle() = default;
YTexturedStyle::~YTexturedStyle() = default;

YStyleInfo YTexturedStyle::GetInfo() const {
  return {0, 1, "YTexturedStyle", "Universal textured style using XML definition", "Kestova"};
}

// A folder set in `stylesFolder` wins without a look at the disk. The user's folder counts only if
// it exists, and the shared one is returned even if it doesn't.
YString YTexturedStyle::GetStylesFolder() const {
  if (!stylesFolder.IsEmpty()) return stylesFolder;
  static constexpr char kFolder[] = "YTexturedStyles";
  const YString own = YPath::Combine(YFile::GetSystemPath(YSystemFolder::UserData), kFolder);
  if (YFile::Exists(own)) return own;
  return YPath::Combine(YFile::GetSystemPath(YSystemFolder::SharedData), kFolder);
}

YStringList YTexturedStyle::FindStyleFiles() const {
  const YString folder = GetStylesFolder();
  const YFileTypeFilterList filter = {{{}, kExtension}};
  YStringList files;
  YFile::FindFiles(folder, folder, {.filter = &filter}, files);
  return files;
}

// Tries the named style, then the default one, then the first file found, and throws only when the
// folder has none at all.
void YTexturedStyle::ApplySettings(const YXMLItem& settings) {
  const YString folder = GetStylesFolder();
  const auto getPath = [&](const YString& name) {
    return YPath::Combine(folder, YPath::AppendExtension(name, kExtension));
  };
  YString name = settings.GetAttributeOrDefault("Style", {});
  if (name.IsEmpty() || !YFile::Exists(getPath(name))) name = kDefaultStyle;
  YString path = getPath(name);
  if (!YFile::Exists(path)) {
    const YStringList files = FindStyleFiles();
    if (files.IsEmpty()) {
      throw YException(Translate("No styles are available. Please reinstall the software."));
    }
    path = YPath::Combine(folder, files[0]);
    // The name follows the file that is really loaded, so StoreSettings writes that one and not
    // the name that was asked for.
    name = YPath::GetFileNameWithoutExtension(path);
  }
  YStdFileStream file(path, YOpenRead);
  auto definition = OpenDefinition(file);
  // The settings must go into the definition before it is handed over, as the move gives it away.
  ChangeDefinition(*definition, settings);
  TakeDefinition(std::move(definition));
  // Set last, so that the old name stays if opening or taking the definition throws.
  styleName_ = name;
}

void YTexturedStyle::StoreSettings(YXMLItem& settings) {
  YBaseStyle::StoreSettings(settings);
  settings.SetAttribute("Style", styleName_);
}

// Takes the name as it stands, without looking for the file; it becomes empty when the choice
// names no style.
void YTexturedStyle::SetChoice(const Choice& choice) {
  YBaseStyle::SetChoice(choice);
  styleName_ = choice.settings.GetAttributeOrDefault("Style", {});
}

// Builds both parts in locals first, so an exception leaves the old style whole. The old elements
// must also live until the new ones are built, because these may borrow dials from them. The
// tables come first, since the constructor of the elements raises sizes in them.
void YTexturedStyle::ReadDefinition(const YStyleSource& source) {
  auto tables = std::make_unique<Tables>(source);
  auto elements = std::make_unique<Elements>(source, *tables, elements_.get());
  // Made once and kept when later definitions are read.
  if (!renderer_) renderer_ = std::make_unique<YRenderer_YBitmap>();
  tables_ = std::move(tables);
  elements_ = std::move(elements);
}

// ---- Sizes

YPoint YTexturedStyle::GetBorders(YControlType type) const {
  const YStyleElement* element = elements_->Find(type);
  return element ? element->border : YPoint();
}

const YStyleCaption* YTexturedStyle::GetCaption(YControlType type, YCaptionType caption) const {
  const YStyleCaptionedElement* element = elements_->FindCaptioned(type);
  return element ? element->GetCaption(caption) : nullptr;
}

int32_t YTexturedStyle::GetCaptionHeight(YControlType type, YCaptionType caption,
                                         bool withoutTopBorder) const {
  const YStyleCaption* found = GetCaption(type, caption);
  // A switcher reports no height even if a caption is found for it. For others, a height of 20
  // with a top border of 4 gives 24, or 20 without the border.
  if (!found || type == YControlType::Switcher) return 0;
  return found->height + (withoutTopBorder ? 0 : found->topBorder);
}

// With a caption 20 high and a border of 3, a collapsed control is 23 high; without a caption just
// its two borders remain, which makes 6. The width is left at 0.
YPoint YTexturedStyle::GetCollapsedSize(const YControl& control) {
  const int32_t border = GetBorders(control.controlType).y;
  const YStyleCaption* caption = GetCaption(control.controlType, control.captionType);
  return {0, caption ? caption->height + border : 2 * border};
}

YStyle::ClientRects YTexturedStyle::GetClientRects(const YControl& control) {
  ClientRects rects;
  if (control.controlType == YControlType::Rotator) {
    rects.outer = rects.inner = YRect::OfSize(control.GetEffectiveSize());
  } else if (control.controlType == YControlType::Tracker) {
    rects.outer = rects.inner = GetTrackerValueButtonRect(control);
  }
  // A tracker that shows no value button arrives here with an empty rectangle and gets the usual
  // one, like the types not handled above.
  if (rects.outer.IsEmpty()) rects = YBaseStyle::GetClientRects(control);
  if (const YStyleElement* element = elements_->Find(control.controlType)) {
    rects.outer = rects.outer + element->contentOffset;
    rects.inner = rects.inner + element->contentOffset;
  }
  return rects;
}

// Moves the top of the ground to where the caption's picture ends. With an image height of 18 and
// a corner 4 high, the ground starts at 18, or at 22 if its picture continues under the caption.
// Each type with a caption must be known to Find as well, because its result is used unchecked.
void YTexturedStyle::AdjustGroundTop(const YControl& control, YRect& rect) {
  const YStyleCaption* caption = GetCaption(control.controlType, control.captionType);
  if (!caption) return;
  rect.top = caption->imageHeight;
  // A picture that begins below the caption starts with the line between the two.
  const auto& pictures = elements_->Find(control.controlType)->GetNormal().images;
  if (caption->backgroundUnderCaption && !pictures.empty()) rect.top += pictures.front().corner.y;
}

// Shifts the content only while the control is pressed, so that text and icons move along with the
// picture of the button.
void YTexturedStyle::AdjustContentRect(const YControl& control, YRect& rect) {
  if (!(control.GetDrawState() & YDrawClicked)) return;
  if (control.controlType == YControlType::Button) rect = rect + elements_->button.contentMove;
  if (control.controlType == YControlType::CaptionButton) {
    rect = rect + elements_->captionButton.contentMove;
  }
}

// ---- Controls

void YTexturedStyle::DrawControl(YControl& control, YDrawer& drawer) {
  const YPoint size = control.GetEffectiveSize();
  const YRect rect = YRect::OfSize(size);
  const uint8_t state = control.GetDrawState();
  // These kinds need more than one ground picture or data from a face, so they leave here. The
  // others fall through to the general case below.
  switch (control.controlType) {
    case YControlType::CheckBox:
      return DrawCheckBox(control, drawer, rect, state);
    case YControlType::Tracker:
      return DrawValue(elements_->tracker, control, drawer, rect, state);
    case YControlType::ProgressBar:
      return DrawValue(elements_->progressBar, control, drawer, rect, state);
    case YControlType::Rotator:
      return DrawRotator(control, drawer, size, state);
    case YControlType::Knob:
      return DrawKnob(control, drawer, size, state);
    case YControlType::HScrollBar:
    case YControlType::VScrollBar:
      return DrawScrollBar(control, drawer, rect, state);
    default:
      break;
  }
  // Captioned elements are asked for first, as the plain lookup further down would draw no
  // caption.
  if (const YStyleCaptionedElement* element = elements_->FindCaptioned(control.controlType)) {
    element->DrawWithCaption(drawer, rect, control.captionType, state);
    DrawCaptionText(control, drawer, state);
    if (control.controlType != YControlType::Window) return;
    // A host frames the editor by itself.
    if (control.IsRoot() && !control.anchored) elements_->windowEdge.Draw(drawer, rect, state);
    DrawSizeGrip(control, drawer, size, state);
  } else if (const YStyleElement* ground = elements_->Find(control.controlType)) {
    ground->Draw(drawer, rect, state);
  }
}

// Fills a small triangle at the lower right. For a size of 200 by 100 its points are (193, 97),
// (197, 97) and (197, 93).
void YTexturedStyle::DrawSizeGrip(const YControl& window, YDrawer& drawer, YPoint size,
                                  uint8_t state) {
  // One direction in which the window can be resized is enough for the grip.
  if (!window.resizableX && !window.resizableY) return;
  const YColor color = GetStdColor(YStdColor::Shape, &window, state).Weakened(180);
  const YPoint corner = size - YPoint{3, 3};
  const YPoint points[] = {corner - YPoint{4, 0}, corner, corner - YPoint{0, 4}};
  drawer.FillPolygon(points, color, YColorOp::AlphaBlend);
}

void YTexturedStyle::DrawCheckBox(const YControl& control, YDrawer& drawer, const YRect& rect,
                                  uint8_t state) {
  const auto* face = FindFace<YCheckBoxFace>(control);
  const bool isRadioButton = face && face->IsRadioButton();
  // A control without the face is drawn as a check box that is off.
  const YStyleCheckElement& element = isRadioButton ? elements_->radioButton : elements_->checkBox;
  element.image.Draw(drawer, rect, state);

  const YCheckBoxState shown = face ? face->GetShownState() : YCheckBoxState::Off;
  // The mark gets a strip at the left end over the full height; the ground above was drawn over
  // the whole control.
  const YRect mark = {0, 0, GetStdSize(YStdSize::CheckBoxIconSize), rect.bottom};
  const auto picture = face ? face->GetStateImage(shown) : YCheckBoxFace::Picture();
  // A picture that the control brings along replaces the mark of the style, and is drawn with its
  // own alpha.
  if (picture.bitmap) {
    drawer.DrawBitmapLayout(mark, *picture.bitmap, picture.bitmap->Bounds(), 0, picture.alpha,
                            YColorOp::AlphaBlend);
  } else {
    element.marks[static_cast<size_t>(shown)].DrawWithLayout(drawer, mark, 0, state);
  }
}

// ---- Dials

namespace {
/// Where a dial is drawn that is as large as the space allows.
YRect PlaceDial(const YStyleRotaryElement& element, const YRect& space) {
  const YPoint image = element.image.GetNormal().GetImageSize();
  // Besides having nothing to draw, a picture without height would make the division below fail.
  if (space.IsEmpty() || image.x < 1 || image.y < 1) return {};
  // Fits the height first, and the width if that gets too wide. A 40 by 50 picture in a space of
  // 100 by 100 becomes 80 by 100 and starts at x = 10. In 60 by 100 it becomes 60 by 75 and starts
  // at y = 13. The product is taken in 64 bits so that it can't overflow.
  const int64_t fullWidth = int64_t{space.Height()} * image.x / image.y;
  const YPoint size = fullWidth < space.Width()
                          ? YPoint{static_cast<int32_t>(fullWidth), space.Height()}
                          : YPoint{space.Width(), space.Width() * image.y / image.x};
  return YRect::At(
      space.TopLeft() + YPoint{space.Width() / 2 - size.x / 2, space.Height() / 2 - size.y / 2},
      size);
}

/// Draws the dot on a dial, which turns with the value.
void DrawDot(const YStyleRotaryElement& element, YDrawer& drawer, const YRect& dial, double value,
             uint8_t state) {
  if (dial.IsEmpty()) return;
  // `baseAngle`, in radians, is the gap left free on either side of the lowest point. Value 0
  // stands that far to the left of the bottom, 0.5 at the top, and 1 as far to the right of the
  // bottom, so the dot turns clockwise.
  const double turn = 2 * std::numbers::pi - 2 * element.baseAngle;
  const double angle = turn * value + element.baseAngle - std::numbers::pi / 2;
  const auto place = [&](int32_t start, int32_t size, int32_t dot, double direction) {
    // The radius has a sign: negative values lead left or up from the middle. It is worked out for
    // width and height separately, so the path follows a dial that isn't round. Taking off half
    // the dot puts its middle on the path.
    const int32_t radius = ScaleLength(size / 2, -direction);
    return start + size / 2 + ScaleLength(radius, element.selectorRatio) - dot / 2;
  };
  const YPoint dot = element.selector.GetNormal().GetImageSize();
  element.selector.Draw(drawer,
                        YRect::At({place(dial.left, dial.Width(), dot.x, std::cos(angle)),
                                   place(dial.top, dial.Height(), dot.y, std::sin(angle))},
                                  dot),
                        state);
}
}  // namespace

void YTexturedStyle::DrawRotator(const YControl& control, YDrawer& drawer, YPoint size,
                                 uint8_t state) {
  const YStyleRotaryElement& rotator = elements_->rotator;
  // The lower end stays free for the value, and the dial gets only the height above it.
  const int32_t text = rotator.valueButton.GetNormal().size.y;
  const YRect dial = PlaceDial(rotator, YRect::OfSize({size.x, size.y - text}));
  if (!dial.IsEmpty()) rotator.image.Draw(drawer, dial, state);
  DrawDot(rotator, drawer, dial, GetSpan(control).to, state);
}

// The dial stands in a column at the left that is as wide as its picture. The value button covers
// the whole control and is drawn after the dial, so the dot has to come last to stay on top.
void YTexturedStyle::DrawKnob(const YControl& control, YDrawer& drawer, YPoint size,
                              uint8_t state) {
  const YStyleRotaryElement& knob = elements_->knob;
  const YRect dial =
      PlaceDial(knob, YRect::OfSize({knob.image.GetNormal().GetImageSize().x, size.y}));
  if (!dial.IsEmpty()) knob.image.Draw(drawer, dial, state);
  knob.valueButton.Draw(drawer, YRect::OfSize(size), state);
  DrawDot(knob, drawer, dial, GetSpan(control).to, state);
}

// ---- Trackers and progress bars

namespace {
/// The width of the button at the right end that shows the value, or 0.
int32_t GetValueButtonWidth(const YStyleValueElement& element, const YControl& control,
                            int32_t width) {
  const auto* face = FindFace<YValueFace>(control);
  if (!element.enableValueButton || !face || !face->HasValueButton()) return 0;
  const int32_t button = element.valueButton.GetNormal().GetNaturalSize().x;
  // The button shows only if some track remains beside it: one of 40 needs a width of at least 52,
  // and at 51 it is left out. DrawValue, GetTrackerPosition and GetTrackerValueButtonRect all ask
  // here, so they agree on whether it is there.
  return width >= button * 1.3 ? button : 0;
}
}  // namespace

void YTexturedStyle::DrawValue(const YStyleValueElement& element, const YControl& control,
                               YDrawer& drawer, YRect rect, uint8_t state) {
  if (const int32_t button = GetValueButtonWidth(element, control, rect.Width())) {
    element.valueButton.Draw(drawer, {rect.right - button, rect.top, rect.right, rect.bottom},
                             state);
    // Right ends are inclusive. In a bar from 0 to 199 a button of 40 is drawn from 159 to 199,
    // and the track then ends at 158.
    rect.right -= button + 1;
  }
  const YValueFace::Span span = GetSpan(control);
  // From 0 to 100 with a border of 2, the length is 96, and a span of 0.25 to 0.5 runs from 26 to
  // 50. Both ends count from x = 0, so `rect` must begin there, as it does in DrawControl.
  const int32_t length = rect.right - rect.left - 2 * element.borderSize;
  const int32_t start = ScaleLength(length, span.from) + element.borderSize;
  const int32_t end = ScaleLength(length, span.to) + element.borderSize;
  // Clips instead of shrinking the rectangle, so that pictures keep their size and place while the
  // value changes.
  const auto drawWithin = [&](const YStyleElement& part, int32_t left, int32_t right) {
    const YDrawerClipGuard clip(drawer, {left, rect.top, right, rect.bottom});
    if (!drawer.GetClipRect().IsEmpty()) part.Draw(drawer, rect, state);
  };
  // A selector that lies over the ground needs all of it beneath. Otherwise the ground leaves its
  // place free, so that it can't show through: in the example it covers 0 to 25 and 51 to 100.
  if (element.selectorOverlay) {
    element.Draw(drawer, rect, state);
  } else {
    drawWithin(element, rect.left, start - 1);
    drawWithin(element, end + 1, rect.right);
  }
  drawWithin(element.selector, start, end);
}

// Turns a pixel into a part of the track, after taking off the value button and the borders. With
// a width of 104, no button and a border of 2, x = 52 gives 0.5. The result isn't clamped: x = 0
// gives -0.02, so callers must expect values outside 0 to 1. A track without length gives 0.
double YTexturedStyle::GetTrackerPosition(const YControl& tracker, int32_t x) {
  const YStyleValueElement& element = elements_->tracker;
  int32_t width = tracker.GetEffectiveSize().x;
  if (const int32_t button = GetValueButtonWidth(element, tracker, width)) width -= button + 1;
  const int32_t length = width - 2 * element.borderSize;
  return length > 0 ? static_cast<double>(x - element.borderSize) / length : 0;
}

YRect YTexturedStyle::GetTrackerValueButtonRect(const YControl& tracker) {
  const YPoint size = tracker.GetEffectiveSize();
  const int32_t button = GetValueButtonWidth(elements_->tracker, tracker, size.x);
  // The empty result tells GetClientRects to use the usual rectangles.
  if (button == 0) return {};
  return {std::max(size.x - button, 0), 0, size.x - 1, size.y - 1};
}

// ---- Scroll bars

namespace {
bool IsHorizontal(const YControl& scrollBar) {
  return scrollBar.controlType == YControlType::HScrollBar;
}

/// Finds the place of the thumb. It is at least `shortest` long, and grows around its middle.
void UpdateThumb(YScrollBarFace& bar, int32_t length, int32_t arrowSize, int32_t shortest) {
  // The limits are subtracted as doubles, since their distance may not fit into 32 bits. For 0 to
  // 99 at position 25 with a page of 50, a length of 120 and arrows of 10, the track is 100 long
  // and the thumb goes from 25 to 75 on it, stored as 35 to 85.
  const double range = static_cast<double>(bar.maximum) - bar.minimum + 1;
  const double track = length - 2 * arrowSize;
  double start = 0;
  double end = track;
  // Without a valid range the thumb fills the whole track.
  if (range > 0) {
    const double position = static_cast<double>(bar.position) - bar.minimum;
    start = std::clamp(position / range, 0.0, 1.0) * track;
    end = std::clamp((position + bar.pageSize) / range, 0.0, 1.0) * track;
  }
  // A thumb from 50 to 54 is 5 long; if 20 is the least, 15 are missing and it starts 7.5 earlier,
  // at 42.5. The clamp keeps it on the track, and on a track shorter than `shortest` it takes up
  // all of it.
  const double missing = shortest - (end - start + 1);
  if (missing > 0) {
    start = std::clamp(start - missing / 2, 0.0, std::max(track - shortest + 1, 0.0));
    end = std::min(start + shortest - 1, track);
  }
  // Rounds to whole pixels and adds the arrow, so both ends count from the edge of the control, as
  // mouse positions do.
  bar.thumbStart = static_cast<int32_t>(std::floor(start + 0.5)) + arrowSize;
  bar.thumbEnd = static_cast<int32_t>(std::floor(end + 0.5)) + arrowSize;
}
}  // namespace

void YTexturedStyle::DrawScrollBar(YControl& control, YDrawer& drawer, const YRect& rect,
                                   uint8_t state) {
  const bool horizontal = IsHorizontal(control);
  const YStyleScrollBarElement& element =
      horizontal ? elements_->hScrollBar : elements_->vScrollBar;
  element.Draw(drawer, rect, state);
  auto* bar = dynamic_cast<YScrollBarFace*>(&control);
  if (!bar) return;
  // The thumb has to be updated before it is drawn. The locator's `size.y` is its least length
  // along the bar, for horizontal bars too.
  UpdateThumb(*bar, horizontal ? rect.Width() : rect.Height(), element.arrowSize,
              element.locator.GetNormal().size.y);
  element.locator.Draw(drawer,
                       horizontal ? YRect{bar->thumbStart, 0, bar->thumbEnd, rect.bottom}
                                  : YRect{0, bar->thumbStart, rect.right, bar->thumbEnd},
                       state);
}

void YTexturedStyle::ScrollBarMouseEvent(YControl& scrollBar, const YSystemEvent& event) {
  const auto& element = IsHorizontal(scrollBar) ? elements_->hScrollBar : elements_->vScrollBar;
  if (auto* bar = dynamic_cast<YScrollBarFace*>(&scrollBar)) {
    bar->ProcessMouseEvent(element.arrowSize, event);
  }
}

YStdCursor YTexturedStyle::GetScrollBarCursor(const YControl& scrollBar, YPoint point) {
  const auto* bar = FindFace<YScrollBarFace>(scrollBar);
  if (!bar) return YStdCursor::Arrow;
  // Comes before the checks of the place, because the pointer may leave the thumb during a drag.
  if (bar->dragging) return YStdCursor::Move;
  const YAxis axis = IsHorizontal(scrollBar) ? YHorizontal : YVertical;
  const int32_t arrow =
      (axis == YHorizontal ? elements_->hScrollBar : elements_->vScrollBar).arrowSize;
  const int32_t place = Along(axis, point);
  // The arrows at both ends act like links. With a size of 120 and arrows of 10, these are the
  // places below 10 and above 110.
  if (place < arrow || place > scrollBar.EffectiveSize(axis) - arrow) return YStdCursor::Link;
  const bool onThumb = bar->thumbStart <= place && place <= bar->thumbEnd;
  return onThumb ? YStdCursor::Move : YStdCursor::Arrow;
}

// ---- Parts of lists, trees, menus and tab sets

void YTexturedStyle::DrawItemBackground(const YControl& control, YDrawer& drawer, const YRect& rect,
                                        uint8_t itemState, bool current) {
  const bool inMenu = control.controlType == YControlType::Menu;
  uint8_t state = drawer.GetState();
  // An item can be disabled in an enabled control, but an enabled item doesn't light up in a
  // disabled one.
  if (!(itemState & YItemEnabled)) state &= static_cast<uint8_t>(~YDrawEnabled);
  if (itemState & YItemSelected) {
    (inMenu ? elements_->menuSelectedItem : elements_->listSelectedItem).Draw(drawer, rect, state);
  }
  // Drawn after the selection, so that the mark of the current item stays visible on a selected
  // one.
  if (current)
    (inMenu ? elements_->menuSelector : elements_->listSelector).Draw(drawer, rect, state);
}

void YTexturedStyle::DrawCheckBoxIcon(const YControl&, YDrawer& drawer, const YRect& rect,
                                      uint8_t itemState) {
  constexpr size_t kOn = static_cast<size_t>(YCheckBoxState::On);
  const size_t shown = itemState & YItemCheckMask;
  // A state beyond the icons is shown as checked, which also keeps the index within the array.
  const YBitmap& icon = elements_->checkIcons[shown < elements_->checkIcons.size() ? shown : kOn];
  // Only the alpha of this colour is used: it carries the icon's own alpha through the fading for
  // the drawer's state.
  const YColor faded = Fade({0, 0, 0, elements_->checkIconAlpha}, drawer.GetState());
  drawer.StretchBlt(rect, icon, icon.Bounds(), faded.alpha, YColorOp::AlphaBlend);
}

void YTexturedStyle::DrawTreeExpander(const YControl&, YDrawer& drawer, const YRect& rect,
                                      bool expanded) {
  const YColor line = Fade(elements_->treeLineColor, drawer.GetState());
  const YColor fill = Fade(elements_->treeFillColor, drawer.GetState());
  const YPoint center = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
  // The definition gives lengths for this size.
  constexpr int32_t kSize = 12;
  // Rounds to the nearest pixel: in a box 24 wide, a length of 3 becomes (72 + 6) / 12 = 6.
  const auto scale = [&](int32_t length) { return (length * rect.Width() + kSize / 2) / kSize; };
  const int32_t radius = rect.Width() / 2 - rect.Width() / 6;
  drawer.FillCircle(center, radius, fill, YColorOp::AlphaBlend);
  drawer.Circle(center, radius, line, YColorOp::AlphaBlend);

  // With the default offset of 3 an arm is 2 long at size 12, and 4 at size 24. `half` is 0 and 1
  // there, so the bars are 1 and 3 pixels thick.
  const int32_t arm = scale(kSize / 2 - 1 - elements_->treeParentCrossOffset);
  const int32_t half = scale(1) / 2;
  drawer.FillRectangle({center.x - arm, center.y - half, center.x + arm, center.y + half}, line,
                       YColorOp::AlphaBlend);
  // The level bar alone makes a minus; the upright one turns it into a plus for a closed branch.
  if (expanded) return;
  drawer.FillRectangle({center.x - half, center.y - arm, center.x + half, center.y + arm}, line,
                       YColorOp::AlphaBlend);
}

void YTexturedStyle::DrawTreeLine(const YControl&, YDrawer& drawer, YPoint from, YPoint to) {
  const YColor strong = Fade(elements_->treeLineColor, drawer.GetState());
  drawer.DrawDottedLine(from, to, strong, strong.Weakened(128));
}

void YTexturedStyle::DrawTabItem(const YControl&, YDrawer& drawer, const YRect& rect,
                                 bool selected) {
  const YStyleItemsElement& element = elements_->tabSet;
  (selected ? element.selectedItem : element.item).Draw(drawer, rect, drawer.GetState());
}

void YTexturedStyle::DrawMenuBarItem(const YControl&, YDrawer& drawer, const YRect& rect,
                                     bool selected, bool enabled) {
  const YStyleItemsElement& element = elements_->menuBar;
  uint8_t state = drawer.GetState();
  if (!enabled) state &= static_cast<uint8_t>(~YDrawEnabled);
  (selected ? element.selectedItem : element.item).Draw(drawer, rect, state);
}

void YTexturedStyle::DrawSplitter(const YControl&, YDrawer& drawer, const YRect& rect, bool upright,
                                  bool pressed) {
  // The click state of the whole control is dropped first, so a splitter looks pressed only when
  // it is the one held.
  uint8_t state = drawer.GetState() & static_cast<uint8_t>(~YDrawClicked);
  if (pressed) state |= YDrawClicked;
  (upright ? elements_->splitterV : elements_->splitterH).Draw(drawer, rect, state);
}
