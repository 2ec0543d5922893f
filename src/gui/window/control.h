#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/event.h"
#include "core/object_slot.h"
#include "gui/draw/color.h"
#include "gui/draw/drawing_modes.h"
#include "gui/draw/geometry.h"
#include "gui/draw/style_items.h"
#include "gui/window/axis.h"
#include "gui/window/keyboard_shortcut.h"
#include "gui/window/system_event.h"
#include "text/string.h"
#include "text/string_list.h"

class YCaptionButton;
class YContentDataRef;
class YCursor;
class YDrawer;
class YLayout;
class YStyle;
class YXMLItem;
struct YWindowState;

/// How the user asks for help on a control: with F1, with the "?" of a window, or as a page that is
/// saved in a file of the user's choice.
enum class YHelpRequest : int32_t { Key, Button, Page };

/// Everything that stands on the screen: windows, panels, buttons, lists and graphs derive from it.
///
/// Controls form a tree. Each one belongs to its parent and dies with it; the one on top is the
/// window, and `InitializeWindow` gives it a place on the screen:
///
///   MyDialog(YControl* owner) : YControl(nullptr, "MyDialog") {
///     InitializeWindow(owner, "Title", {400, 300});
///     auto& name = AddChild<YEdit>("name");
///     AddLayout<YLayoutTop>().AddControl(name);
///   }
///
/// Once the window is on the screen, a change of what a control shows ends in `Invalidate`, and one
/// of its size or that of its content in `Refresh`. Both do nothing before, so that the same code
/// builds a window and changes it.
///
/// Controls live on the thread of the user interface. Others may ask under a `YSharedControlLock`,
/// change values under a `YControlLock`, and have a control painted through a
/// `YControlInvalidator`. Every operation takes the lock that it needs; virtual ones leave that to
/// their callers, unless they say otherwise.
class YControl : public YEventTarget {
 public:
  /// Without a parent it is a window, or is going to be one. A name of its own lets the control
  /// keep its state; those without one are numbered.
  explicit YControl(YControl* parent, const YString& name = {});
  /// Takes the control out of all that refers to it. A window closes those that it owns first; its
  /// state is saved only by `Hide`.
  ~YControl() override;

  // ---- The tree

  /// Makes a control within this one, which owns it. The arguments follow the parent; the first is
  /// the name, but for controls that take none.
  template <class Control, class... Arguments>
  Control& AddChild(YString name = {}, Arguments&&... arguments) {
    return *new Control(this, std::move(name), std::forward<Arguments>(arguments)...);
  }
  template <class Control, class First, class... Arguments>
  requires(!std::is_convertible_v<First, YString>) Control& AddChild(First&& first,
                                                                     Arguments&&... arguments) {
    return *new Control(this, std::forward<First>(first), std::forward<Arguments>(arguments)...);
  }
  /// Makes a layout behind the others; it places what is added to it.
  template <class Layout, class... Arguments>
  Layout& AddLayout(Arguments&&... arguments) {
    auto made = std::make_unique<Layout>(std::forward<Arguments>(arguments)...);
    Layout& layoutMade = *made;
    AdoptLayout(std::move(made));
    return layoutMade;
  }
  /// Makes one around the others: it takes its room before them.
  template <class Layout>
  Layout& AddOuterLayout() {
    Layout& layoutMade = AddLayout<Layout>();
    MoveLastLayoutOut();
    return layoutMade;
  }
  void DeleteLayouts();
  /// The child fills what the layouts leave of the client area. Null for none.
  void SetClientControl(YControl* child);
  /// Puts a button into the control's caption.
  YCaptionButton& AddOwnedObject(std::unique_ptr<YCaptionButton> button);
  void DeleteOwnedObjects();
  /// Deletes the children from one on, but for those of the caption, and all layouts, so that the
  /// control can be filled anew. Returns whether the focus was among them.
  bool DestroyChildren(int32_t firstIndex = 0);

  bool IsRoot() const { return rootWindow == this; }
  /// What only the window of the tree has. Every tree has one, also before it is on the screen.
  YWindowState& Window() const { return *rootWindow->windowState; }

  // ---- How it looks. Each of these repaints or lays out what it must.

  void SetVisible(bool on);
  void SetEnabled(bool on);
  void SetCollapsed(bool on);
  virtual void OnCollapseChanged();
  void SetCaption(const YString& text, YCaptionType type);
  void SetCaptionType(YCaptionType type);
  /// Shown in place of the caption's text, until a text is set.
  void SetCaptionContent(const YContentDataRef& content);
  /// Which of the usual buttons the caption has: bits of `CaptionButton`.
  void SetShowHelp(uint8_t buttons);
  void SetControlType(YControlType type);
  void SetFont(YStdFont standardFont);
  void SetHelp(const YString& text);
  /// Prints the button bold and lets it have the keys that nobody else in the window wants.
  void MakeDefaultButton();

  // ---- Style

  /// The window's own style, or else that of all windows.
  YStyle& GetStyle() const;
  /// Null for that of all windows.
  void SetStyle(YStyle* style);
  /// Takes the style of another control's window.
  void InheritStyle(const YControl& other);
  /// The size that the style gives to a new control of this type. Constructors call it.
  void ApplyStyleDefaultSize();
  /// Takes anew what the control keeps of the style's sizes; the base does so with its own size if
  /// a layout places it. Comes before each time that a window finds its sizes.
  virtual void AdoptStyleSizes();
  /// Shrinks the style until the window has room. Returns false when it has.
  bool FitStyle();
  /// Gives a window the size that it would have if it had been made with the style as it is now.
  /// One that the user has enlarged stays larger in proportion.
  void FollowStyle();

  // ---- Sizes

  /// Sets the size and lays out what depends on it. A window also changes on the screen.
  void SetSize(YPoint size);
  /// Finds the smallest sizes of the control and all below it, and makes them at least that large.
  void ComputeMinimumSize();
  /// Makes the control as large as it needs to be now, which is its minimum from then on.
  virtual void AdaptSize();
  /// The height that a list asks for to show some rows. It can be scrolled, so it gives way first
  /// where its window would be higher than the screen.
  int32_t GetListHeight(int32_t rows, int32_t rowHeight) const;
  /// Raises a size to a balanced shape, for a content that reflows.
  void PlasticAdaptSize(YPoint& size);

  /// The size that the control takes up now: collapsed ones are smaller.
  YPoint GetEffectiveSize() const {
    return {collapsed && collapsedWidth != 0 ? collapsedWidth : width,
            collapsed && collapsedHeight != 0 ? collapsedHeight : height};
  }
  /// Where it stands, counted from its parent's top left corner.
  YPoint GetPositionInParent() const;
  YRect GetRectInParent() const { return YRect::At(GetPositionInParent(), GetEffectiveSize()); }
  YPoint GetAbsolutePosition() const { return {absoluteX, absoluteY}; }
  /// From the coordinates of events to those of the control.
  YPoint ToLocal(YPoint windowPoint) const { return windowPoint - GetAbsolutePosition(); }

  /// The size that the content needs, without frame and borders. It may lock and measure.
  virtual YPoint GetContentSize();
  /// The same for what it shows right now.
  virtual YPoint GetCurrentContentSize();
  enum Stretch : uint8_t { StretchX = 1, StretchY = 2 };
  /// Along which axes the control can use more room than its minimum.
  virtual uint8_t GetStretchFlags() const;
  /// For `plastic` controls: the client extent along `axis` that goes with one along the other
  /// axis.
  virtual int32_t ComputePlasticSize(YAxis axis, int32_t otherExtent);
  /// The user has pulled a window in a host's to another size. The base takes it.
  virtual void RequestSize(YPoint size) { SetSize(size); }
  /// How large the window may become when it follows its style. Where even the smallest size of an
  /// editor is larger, the style shrinks.
  virtual YPoint GetRoom() const { return {maxWidth, maxHeight}; }
  /// Told after a window has changed its size.
  virtual void OnSizeChanged(YPoint oldSize, YPoint newSize);

  // ---- Layout

  /// Lays the control out again, with all below it, and repaints it.
  void Refresh();
  /// The same without repainting.
  void Relayout();
  /// Lays out the control itself. Those with parts of their own call the base, then place the
  /// parts.
  virtual void ApplyLayout();
  /// May change the areas that the style has found for content and children.
  virtual void AdjustControlRects(YRect& inner, YRect& client);
  /// Works out the position in the window anew, after the control or one above it has moved.
  void UpdateAbsolutePosition();

  // ---- Painting

  /// Marks the control, or a part of it, for painting. That happens once the thread is idle.
  void Invalidate();
  void InvalidateRect(const YRect& rect);
  /// Paints now what is marked in the window, the second one with all of this control.
  void UpdateWindowNow();
  void RepaintNow();
  /// Brings up to date what the control shows of values that changed elsewhere.
  virtual void Actualise();
  /// The same as a handler, for the events of what the control shows.
  void OnActualiseEvent(const YOnNotifyParams&) { Actualise(); }

  /// Background and frame come first, then the content, which a collapsed control doesn't show.
  /// Both draw in the control's own coordinates.
  virtual void DrawFrame(YDrawer& drawer);
  virtual void PaintContent(YDrawer& drawer);
  /// Bits of `YDrawState`.
  virtual uint8_t GetDrawState() const;
  virtual YColor GetColor(YStdColor color) const;

  // ---- Events for owners of controls. All but the last two are posted: their handlers run outside
  // of the window's lock and may destroy the control.

  YEvent<YOnClickParams> OnLeftClick;  // pressed and released on the control; the others alike
  YEvent<YOnClickParams> OnRightClick;
  YEvent<YOnClickParams> OnMiddleClick;
  YEvent<YOnClickParams> OnLeftDown;  // for controls with `raisesLeftDown`
  YEvent<YOnClickParams> OnLeftDoubleClick;
  YEvent<YOnClickParams> OnRightDoubleClick;
  YEvent<YOnClickParams> OnMiddleDoubleClick;
  YOnKeyboardShortcut OnKeyboardShortcut;
  /// What it edits or selects has changed.
  YEvent<YOnNotifyParams> OnNotify;
  /// The window was closed.
  YEvent<YOnNotifyParams> OnNotify2;
  /// A saved value was restored; raised at once.
  YCallback<YOnNotifyParams> NotifyCallback;
  /// The control was painted, or something in it; raised at once.
  YCallback<YOnNotifyParams> NotifyCallback2;

  virtual void PostNotify();
  virtual void RaiseNotify();
  virtual void RaiseClosedNotify();

  // ---- Input

  /// What the control does with an event that is meant for it. True keeps it from its parents. The
  /// base moves the focus with Tab and the arrows, and closes windows with Escape.
  virtual bool HandleEvent(const YSystemEvent& event);
  /// Sees every event that passes on its way to `child`, or to the control itself when that is
  /// null. True ends the way.
  virtual bool ProcessWindowSystemEvent(YControl* child, const YSystemEvent& event);
  /// Offered to the window's listeners: what no control wanted.
  virtual bool OnWindowEvent(const YSystemEvent& event);
  void AddEventListener();
  /// Sends an event on its way from this control down. Returns whether somebody wanted it.
  bool DispatchEvent(const YSystemEvent& event);

  /// What overrides these calls the base.
  virtual void OnMouseEnter();
  virtual void OnMouseLeave();
  /// The control gets all mouse events from now on, wherever the pointer is. A press does this by
  /// itself, and its release ends it.
  void CaptureMouse();
  void ReleaseMouse();
  /// The mouse was taken away, as when another window opens during a press.
  virtual void OnCaptureLost();
  /// The pointer over a point of the control. One that isn't of the style goes into `cursor`.
  virtual YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const;
  void UpdateCursor(YPoint point);
  /// The same for whichever control is under the pointer.
  void GetUnderCursorAndUpdate();
  /// Counted from the window's top left corner.
  YPoint GetCursorPosition() const;
  /// Counted from the control's. Returns false when the pointer can't be moved, as on a tablet.
  bool SetCursorPosition(YPoint point);

  /// The first visible child under a point, or null; and the deepest one, or the control itself.
  /// Points count from the window's top left corner.
  YControl* GetChildAt(YPoint point) const;
  YControl& FindDeepestChildAt(YPoint point);
  bool ContainsPoint(YPoint point) const;

  /// Files were dropped on a control with `acceptsDroppedFiles`. The base asks its parent.
  virtual bool OnDropFiles(const YStringList& files);

  /// Calls `OnTimer` again and again. Below 1 it stops.
  void SetTimer(int32_t milliseconds);
  /// The base repaints the control.
  virtual void OnTimer();

  // ---- Focus

  /// Takes the keyboard, if the control can.
  void SetFocus();
  /// Whether it is in the control or in one below it.
  bool HasFocus() const;
  bool CanTakeFocus() const;
  /// Whether the user types text here. An embedded window takes the keyboard from its host only for
  /// that.
  virtual bool TakesText() const { return false; }
  /// Whether the user selects and deletes things here. While the mouse is over an embedded window,
  /// its host leaves it the keys for these.
  virtual bool LetsSelect() const { return false; }
  void FocusNext();
  void FocusPrevious();
  /// Puts the window's controls in order for the Tab key. Whoever adds some to a window that was
  /// shown calls it again.
  void BuildFocusChain();
  YControl* FindNextFocusable() const;
  YControl* FindPreviousFocusable() const;
  /// Itself and those above it.
  bool IsEffectivelyEnabled() const;
  bool IsVisibleOnScreen() const;

  // ---- Windows

  /// Makes the control a window, hidden for now. Constructors of window classes call it first. The
  /// size is one before scaling by the style.
  void InitializeWindow(YControl* owner, const YString& title, YPoint size, YPoint position = {},
                        bool taskButton = false);
  /// A control whose window will own the window that is shown. Nothing keeps the present owner.
  using Owner = std::optional<YControl*>;
  /// Shows the window, waits until it was ended and returns how. In the editor, only true questions
  /// may do that: the host's own windows stand still meanwhile.
  virtual int32_t RunModal(Owner owner = {});
  /// Shows the window and returns. Its owner takes no input until it was closed.
  virtual void ShowModeless(Owner owner = {});
  /// Loads the window's saved state, finds its sizes and lays it out. `Show` does that the first
  /// time; a host that asks for the editor's size is earlier.
  void InitializeShow();
  /// What both ways to show a window have in common, and the same with the window raised.
  void Show();
  void ShowAndActivate();
  /// Ends a window in any state; `RunModal` returns `result`.
  void EndWindow(int32_t result);
  void EndWindow(YModalValue result) { EndWindow(static_cast<int32_t>(result)); }
  /// Whether the window was ended that way the last time.
  bool HasEndedWith(YModalValue result) const;
  /// The same with `YModalValue::Cancel`, for it and those that it owns.
  void CancelWindow();
  void CancelOwnedWindows();
  void CloseWindow();
  /// Takes the window off the screen and saves its state. It stays as it is, ready for `Show`.
  void Hide();
  /// May the window close? With `confirmClose` the user is asked.
  virtual bool OnCloseRequest();
  /// Asked when the user presses Escape.
  virtual bool ClosesOnEscape() const { return closeOnEscape; }

  /// Changes the window to which this one belongs: it stays above that one and closes with it.
  void SetOwner(YControl* newOwner);
  /// Puts the window into one of the host's, given by its native number; 0 takes it out again.
  void SetParentWindow(uint64_t nativeParent);
  /// Brings it to the front, or else the modal window that must be answered first.
  void ActivateWindow();

  void Maximize();
  void Restore();
  void ToggleMaximize();
  void Minimize();
  bool CanMinimize() const;
  bool IsMaximized() const;
  /// Starts to follow the mouse. `edges` are bits of `YAlignment`.
  virtual void BeginMove(YPoint point);
  virtual void BeginResize(YPoint point, uint8_t edges);
  /// The edges by which the window would be resized at that point.
  virtual uint8_t GetResizeEdgesAt(YPoint point) const;
  /// Told the size of the window on the screen whenever it changes.
  virtual void SizeFromNativeWindow(YPoint size);
  void MoveToScreenCenter();
  /// The part of the screen that windows may cover, where the control's window is, or on the main
  /// monitor.
  static YRect GetWorkArea(const YControl* control);

  // ---- Properties, state and help

  /// Reads the control's properties from its element in a window definition, then makes its
  /// children. Derived classes call it first.
  virtual void LoadProperties(const YXMLItem& element);
  /// Stores what the user would miss. Returns whether there was anything.
  virtual bool SaveState(YXMLItem& item);
  virtual void RestoreState(const YXMLItem& item);

  /// Adds to the help on this control: "info", and what a type of control says about itself.
  virtual void GetHelpDescription(YXMLItem& item) const;
  virtual bool HasOwnHelp() const;
  virtual void OpenHelp(YHelpRequest request, YControl& control);
  /// The names from the window down to the control, joined by "_". A limit cuts each of them.
  YString GetIdPath(int32_t maxLength = -1) const;

  // ---- The record itself. Anybody may read it; whoever changes something here while the window is
  // on the screen says so with `Invalidate` or `Refresh`.

  YString identifier;
  YControl* const parent;
  YControl* const rootWindow;
  std::vector<std::unique_ptr<YControl>> children;
  std::vector<std::unique_ptr<YLayout>> layouts;
  std::vector<std::unique_ptr<YCaptionButton>> ownedObjects;
  YControl* clientControl = nullptr;
  YLayout* layout = nullptr;  // the one that places this control

  /// In the parent's client area. A window's position is the one on the screen.
  int32_t x = 0;
  int32_t y = 0;
  int32_t width = 0;
  int32_t height = 0;
  int32_t minWidth = 0;
  int32_t minHeight = 0;
  int32_t maxWidth = std::numeric_limits<int32_t>::max();
  int32_t maxHeight = std::numeric_limits<int32_t>::max();
  /// Before scaling by the style.
  int32_t minClientWidth = 0;
  int32_t minClientHeight = 0;
  /// 0 keeps the normal one.
  int32_t collapsedWidth = 0;
  int32_t collapsedHeight = 0;
  /// How far a parent that scrolls has moved the control.
  YPoint positionOffset;
  /// In the window.
  int32_t absoluteX = 0;
  int32_t absoluteY = 0;

  /// These count from the control's top left corner. Its content belongs into the first.
  YRect innerRect;
  YRect clientRect;      // what the layouts have left
  YRect fullClientRect;  // before they took their parts
  YRect visibleRect;     // what those above the control don't cut off
  YRect invalidRect;     // to be painted
  YRect paintRect;       // being painted

  /// Shares of the free space; 0 keeps the size.
  int32_t layoutRatioX = 100;
  int32_t layoutRatioY = 100;
  int32_t layoutBorderX = 0;
  int32_t layoutBorderY = 0;
  /// For the layout that holds it: columns and rows in a grid, else the extra distance behind it.
  int16_t layoutSpanX = 0;
  int16_t layoutSpanY = 0;
  int32_t layoutSpace = 0;
  YAlignment layoutPlacement = YAlignLeft;
  float plasticAspectRatio = 1;

  /// The same along an axis, for code that treats columns and rows alike.
  int32_t& Position(YAxis axis) { return axis == YVertical ? y : x; }
  int32_t& Size(YAxis axis) { return axis == YVertical ? height : width; }
  int32_t EffectiveSize(YAxis axis) const { return Along(axis, GetEffectiveSize()); }
  int32_t MinSize(YAxis axis) const { return axis == YVertical ? minHeight : minWidth; }
  int32_t LayoutRatio(YAxis axis) const { return axis == YVertical ? layoutRatioY : layoutRatioX; }
  int32_t LayoutBorder(YAxis axis) const {
    return axis == YVertical ? layoutBorderY : layoutBorderX;
  }

  YControlType controlType = YControlType::Control;
  YStdFont font = YStdFont::Normal;
  YString caption;
  std::unique_ptr<YContentDataRef> captionContent;
  YCaptionType captionType = YCaptionType::None;
  enum CaptionButton : uint8_t {
    ButtonClose = 1,
    ButtonMaximize = 2,
    ButtonMinimize = 4,
    ButtonHelp = 8,
  };
  uint8_t captionButtons = ButtonClose | ButtonMaximize | ButtonMinimize | ButtonHelp;
  YString help;

  YControl* nextInFocusOrder = nullptr;
  YControl* previousInFocusOrder = nullptr;
  /// Each the next control on the way down to the one that has the focus, the mouse over it, or the
  /// mouse for itself.
  YControl* focusedChild = nullptr;
  YControl* hoverChild = nullptr;
  YControl* captureChild = nullptr;

  /// Shows, hides and enables itself with this one: its label.
  YControl* linkedControl = nullptr;
  /// A ring of controls that collapse together.
  YControl* collapseLink = nullptr;

  /// What other parts of the system keep with the control.
  YObjectSlots<16> attachments;

  // State
  bool visible : 1 = true;
  bool enabled : 1 = true;
  bool collapsed : 1 = false;
  bool mouseInside : 1 = false;
  bool leftPressed : 1 = false;
  bool middlePressed : 1 = false;
  bool rightPressed : 1 = false;

  // Input
  bool tabStop : 1 = true;
  bool takesInput : 1 = true;  // else mouse and focus pass it by
  bool childrenTakeInput : 1 = true;
  bool passThrough : 1 = false;       // takes input in spite of that; the parent sees presses, too
  bool showsInputState : 1 = false;   // looks different with the mouse over it or pressed
  bool showsPressedState : 1 = true;  // draws itself pressed
  bool noPressRepaint : 1 = false;    // never looks different; has its parent's pointer
  bool raisesLeftDown : 1 = false;    // works at the press already, like a link
  bool noCaptureOnLeftPress : 1 = false;
  bool clicksWhileInactive : 1 = false;  // needs no active window
  bool acceptsDroppedFiles : 1 = false;

  // Layout
  bool placedByLayout : 1 = false;
  bool overlayControl : 1 = false;    // stands over the others and takes no room
  bool noPositionOffset : 1 = false;  // doesn't scroll
  bool sizeFromChildren : 1 = true;   // is large enough for those that no layout places
  bool autoDetectMinimalSize : 1 = true;
  bool adaptSize : 1 = true;          // grows to what it needs when it is first shown
  bool plastic : 1 = false;           // its height depends on its width
  bool plasticAdaptSize : 1 = false;  // and it looks for a balanced shape
  bool fitToMinimum : 1 = false;      // is never larger than it must be
  bool ratioFromMinimum : 1 = false;  // its share of the free space goes by its smallest size
  bool collapsable : 1 = false;
  bool keptOnChildReset : 1 = false;  // part of the caption
  bool laidOut : 1 = false;

  // Drawing
  bool styleApplied : 1 = false;
  bool styleInverted : 1 = false;       // the style draws it light on dark, or the other way round
  bool invertColors : 1 = false;        // and the control wants it differently
  bool styleAlpha : 1 = true;           // text has the shadow that the style gives it
  bool windowFrameMetrics : 1 = false;  // has the frame of a window, whatever its type
  bool invalidFlag : 1 = false;
  bool invalidBelow : 1 = false;  // some control in this one
  bool paintFlag : 1 = false;
  bool paintBelow : 1 = false;

  // Help
  bool useParentHelp : 1 = false;
  bool helpFromSubControls : 1 = false;  // a group: the help on it is that on its children
  bool listedInHelp : 1 = true;
  bool listsSubControls : 1 = true;
  bool standsForProduct : 1 = false;  // the help on it is that on the whole product

  // Saved state
  bool enableSaveState : 1 = true;
  bool saveSubControlState : 1 = true;

  // Windows: how they behave
  bool closeOnEscape : 1 = true;
  bool closeOnDeactivation : 1 = false;  // menus
  bool confirmClose : 1 = false;
  bool f1Help : 1 = true;
  bool movable : 1 = true;
  bool resizableX : 1 = true;
  bool resizableY : 1 = true;
  bool captionMoveOnly : 1 = true;  // else any place that no control wants moves the window
  bool movesWhileInactive : 1 = false;
  bool nativeChildOfOwner : 1 = false;
  bool moveToScreenCenter : 1 = true;  // when it is first shown
  bool autoSaveState : 1 = true;
  bool saveWindowPos : 1 = true;
  bool saveWindowSize : 1 = true;
  bool saveOnlyOnAccept : 1 = false;

  // Windows: what became of them
  bool shown : 1 = false;  // was laid out; before that nothing is painted
  bool hasNativeWindow : 1 = false;
  bool windowOpen : 1 = false;
  bool dialogOpen : 1 = false;
  bool modeless : 1 = false;
  bool active : 1 = false;
  bool anchored : 1 = false;  // stands in a window of the host
  bool moving : 1 = false;
  bool dragInProgress : 1 = false;
  bool adapted : 1 = true;  // classes that want `adaptSize` heeded clear it in their constructor
  bool adaptsToStyle : 1 = false;  // was adapted, and is again when the style changes
  bool minimumSizesComputed : 1 = false;
  bool stateFileLoaded : 1 = false;
  bool geometryRestored : 1 = false;

  /// Of the root alone; see `Window`.
  std::unique_ptr<YWindowState> windowState;

 private:
  friend class YNativeWindow;
  friend class YWindowSystem;

  /// The same, or null while there are no windows.
  YStyle* FindStyle() const;
  void ApplyStyle();
  void DetachStyle();
  void ReleaseStyleData();

  void ArrangeChildren();
  void TakeCollapsedSize();
  void UpdateHelpButton();

  /// What a repaint consists of: invalid areas become those to paint, then each control paints its
  /// own. `requested` is what the parent paints behind this control.
  YRect PreparePaint(const YRect* requested);
  void RenderTree();
  void MarkWholeWindowInvalid();
  /// Tells a control and the visible ones in it that they leave the screen.
  void NotifyHidden();

  // Dispatch
  bool DispatchMouse(const YSystemEvent& event);
  bool DispatchKey(const YSystemEvent& event);
  bool HandleOwnEvent(const YSystemEvent& event);
  bool FinishDispatch(const YSystemEvent& event);
  void UpdateInputState(const YSystemEvent& event);
  void PostMouseEvents(const YSystemEvent& event);
  void DispatchAtPointer(YSystemEvent::Kind kind);
  void TrackMouseOver(YControl* child);
  bool IsCaptureTarget() const;
  bool IsPressed(uint32_t button) const;
  void SetPressed(uint32_t button, bool on);
  void RepaintInputState();
  bool DropFiles(const YStringList& files);

  // Windows
  void Open(Owner owner, bool isModeless);
  void SyncWithNativeWindow();
  void FindSizes();
  void ForgetSizes();
  void AdaptSizes();
  void AdoptStyleSizesOfAll();
  bool SaveSubControls(YXMLItem& item);
  void RestoreSubControls(const YXMLItem& item);
  void LoadWindowStateFile();
  void SaveWindowStateFile();
  void RestoreGeometry(const YXMLItem& item);
  bool TrackMoveResize(YPoint pointer);
  bool EndMoveResize(YPoint pointer);
  void ApplyResize(YPoint pointer);
  YRect ComputeResizeRect(YPoint point) const;
  YControl* FindOpenOwnedWindow() const;
  YControl* GetBlockingWindow() const;

  YControl* LinkFocusSubtree(YControl* previous);
  using FocusLink = YControl* YControl::*;
  YControl* FindFocusable(FocusLink link) const;

  void AdoptLayout(std::unique_ptr<YLayout> made);
  void MoveLastLayoutOut();
  void DestroyChild(size_t index);
  void Unlink();
  void UnlinkFromRings();

  /// Leads the mouse to a child, or frees it.
  void SetCapture(YControl* child);
  void ReleaseCapture();
  void SetHoverChild(YControl* child);
};

/// A window as it comes, for those who fill it from outside.
class YWindow : public YControl {
 public:
  YWindow(YControl* owner, const YString& name, const YString& title, YPoint size)
      : YControl(nullptr, name) {
    InitializeWindow(owner, title, size);
  }
};
