/*
 * Gives controls bitmaps of their own, paints into these and copies the result to the window. A
 * control inside another starts from a copy of what that one shows, so the one above must be
 * rendered first. Controls of type Empty have no picture: the search for the ground skips them,
 * and their invalid areas are passed on to it. The bitmaps hang on the controls as attachments
 * until DetachControl removes them.
 */
#include "gui/window/bitmap_renderer.h"

#include "gui/window/control.h"
#include "gui/window/style_drawer.h"
#include "gui/window/windows.h"

namespace {

constexpr int32_t kPictureKey = 0x50434259;

/// Measuring needs a bitmap, too, though no pixel of it.
class MeasuringDrawer : public YStyleDrawer {
 public:
  explicit MeasuringDrawer(const YControl& control) : YStyleDrawer(empty_, control) {}

 private:
  YBitmap empty_;
};

YBitmap& GetPicture(YControl& control) {
  YObjectSlot* slot = control.attachments.FindSlot(kPictureKey);
  if (!slot) {
    control.attachments.InsertSlot(kPictureKey, std::make_unique<YBitmap>());
    slot = control.attachments.FindSlot(kPictureKey);
  }
  auto& picture = static_cast<YBitmap&>(*slot->object);
  // Runs on each access, even when only the ground is read, so the drawing relies on pixels
  // staying while the size does.
  picture.CreateSystemBitmap(control.GetEffectiveSize(), true);
  return picture;
}

/// The next control above that has a picture, and where this one stands in it.
struct Ground {
  YControl* control;
  YPoint offset;
};
Ground FindGround(const YControl& control) {
  // A control at (5, 5) in an empty one at (10, 20) gets the offset (15, 25). Without a picture
  // above, `control` ends up null.
  Ground ground{control.parent, control.GetPositionInParent()};
  while (ground.control && ground.control->controlType == YControlType::Empty) {
    ground.offset += ground.control->GetPositionInParent();
    ground.control = ground.control->parent;
  }
  return ground;
}

/// Copies what earlier children of the same parent show where an overlay stands on them.
void CopySiblings(YControl& control, YBitmap& picture, const YRect& rect) {
  for (const std::unique_ptr<YControl>& sibling : control.parent->children) {
    // Later children don't lie beneath the overlay, so the copying ends at the control itself.
    if (sibling.get() == &control) break;
    if (!sibling->visible || sibling->controlType == YControlType::Empty) continue;
    // Leads from this control's coordinates to the sibling's: 30 against 10 gives 20.
    const YPoint offset = control.GetPositionInParent() - sibling->GetPositionInParent();
    const YRect shared = rect & (sibling->visibleRect - offset);
    if (!shared.IsEmpty())
      picture.CopyRectangle(shared, GetPicture(*sibling), shared.TopLeft() + offset);
  }
}

bool AddToControl(YControl& control, const YRect& rect) {
  // False means that the area was already waiting to be drawn.
  if (!control.invalidRect.IsEmpty() && (control.invalidRect | rect) == control.invalidRect)
    return false;
  control.invalidRect = control.invalidRect | rect;
  control.invalidFlag = true;
  return true;
}

}  // namespace

bool YRenderer_YBitmap::AddInvalidRect(YControl& control, const YRect& rect) {
  if (!AddToControl(control, rect)) return false;
  if (control.controlType != YControlType::Empty) return true;
  const Ground ground = FindGround(control);
  if (ground.control)
    AddToControl(*ground.control, (rect + ground.offset) & ground.control->visibleRect);
  return true;
}

void YRenderer_YBitmap::RenderControl(YControl& control, const YRect& rect) {
  if (control.controlType == YControlType::Empty) return;
  YBitmap& picture = GetPicture(control);
  picture.SetClipRect(rect);
  YStyleDrawer drawer(picture, control);
  if (const Ground ground = FindGround(control); ground.control) {
    picture.CopyRectangle(rect, GetPicture(*ground.control), rect.TopLeft() + ground.offset);
    if (control.overlayControl) CopySiblings(control, picture, rect);
  } else if (control.controlType != YControlType::Window) {
    // With nothing above to copy, the old pixels are covered in black before see-through pictures
    // are blended on them.
    drawer.FillRectangle(rect, YColor::FromRGB(0), YColorOp::Copy);
  }
  control.DrawFrame(drawer);
  if (!control.collapsed) control.PaintContent(drawer);
  // The clip is widened again, as the picture outlives this call and others copy from it.
  picture.SetClipRect(picture.Bounds());
  YDrawerToYBitmap::UpdateBitmap(picture);

  YDrawer& window = YWindows::GetInstance()->GetWindowSystem().GetWindowDrawer(*control.rootWindow);
  window.BitBlt(rect + control.GetAbsolutePosition(), picture, rect.TopLeft(), 255, YColorOp::Copy);
}

std::unique_ptr<YDrawer> YRenderer_YBitmap::CreateDrawer(YControl& control) {
  return std::make_unique<MeasuringDrawer>(control);
}

void YRenderer_YBitmap::DetachControl(YControl& control) {
  control.attachments.RemoveSlot(kPictureKey);
}

void YRenderer_YBitmap::CreateBitmap(YBitmap& bitmap, YPoint size) {
  YDrawerToYBitmap::CreateBitmap(bitmap, size);
}

void YRenderer_YBitmap::UpdateBitmap(YBitmap& bitmap) {
  YDrawerToYBitmap::UpdateBitmap(bitmap);
}
