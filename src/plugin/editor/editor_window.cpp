#include "plugin/editor/editor_window.h"

#include <algorithm>
#include <thread>
#include <utility>

#include "core/thread.h"
#include "gui/window/native_window.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"
#include "plugin/plugin_configuration.h"
#include "text/exception.h"
#include "text/string.h"

namespace {

/// Of meters, and of what the plug-in leaves to this thread.
constexpr int32_t kTick = 50;

/// What hosts and window managers put around an editor, on both sides together.
constexpr YPoint kHostFrame = {20, 80};

YWindowSystem& System() {
  return YWindows::GetInstance()->GetWindowSystem();
}

}  // namespace

YAudioPlugin::YEditor::YEditor(YAudioPlugin& owner) : YControl(nullptr, "editor"), plugin(owner) {
  InitializeWindow(nullptr, owner.productName, {1, 1});
  // Place and size are the host's affair, and so is closing.
  autoSaveState = false;
  moveToScreenCenter = false;
  closeOnEscape = false;
  SetShowHelp(ButtonHelp);
  standsForProduct = true;
}

void YAudioPlugin::YEditor::OnTimer() {
  plugin.ProcessUpdate();
  OnTick.Raise({this});
}

void YAudioPlugin::YEditor::RequestSize(YPoint size) {
  // A host that is closing the editor asks for its size when it opens it the next time.
  if (!plugin.IsEditorVisible()) return SetSize(size);
  plugin.ResizeEditor({size.x, size.y});
}

/// What lies off the screen is out of reach, and with it "Settings", where the user could choose a
/// smaller style.
YPoint YAudioPlugin::YEditor::GetRoom() const {
  if (anchored) {
    // One that the user has pulled beyond its screen stays as it is.
    const YPoint room = GetWorkArea(this).Size() - kHostFrame;
    return {std::max(room.x, width), std::max(room.y, height)};
  }
  // The host may open its window on any screen; that with the pointer is the most likely one.
  const YPoint pointer = System().GetScreenCursorPosition();
  return System().GetWorkArea(&pointer).Size() - kHostFrame;
}

YEditorWindow::YEditorWindow(YAudioPlugin& plugin, Build build)
    : root_(plugin), build_(std::move(build)) {
  onRebuild_.AddHandler<&YEditorWindow::OnRebuild>(*this);
  YPluginConfiguration::LoadTabletMode(YWindows::GetInstance()->tabletMode);
  BuildContents();
}

YEditorWindow::~YEditorWindow() {
  guarded("YEditorWindow::~YEditorWindow", [this] { DestroyContents(); });
}

void YEditorWindow::BuildContents() {
  const YAudioPlugin& plugin = root_.plugin;
  root_.minClientWidth = plugin.editorMinimumSize.width;
  root_.minClientHeight = plugin.editorMinimumSize.height;
  contents_ = build_(root_);
  FitScreen();
  root_.InitializeShow();
  const YEditorSize wished = YPluginConfiguration::GetDefaultSize(
      plugin.GetCompactName(), YControl::GetWorkArea(nullptr).Width(), GetScale());
  if (wished.width > 0) SetSize({wished.width, std::min(wished.height, root_.GetRoom().y)});
}

void YEditorWindow::Rebuild() {
  const YEditorSize before = GetSize();
  {
    const YControlLock lock(root_);
    DestroyContents();
    root_.minimumSizesComputed = false;
    root_.width = root_.height = 0;  // other contents, another size
    try {
      BuildContents();
    } catch (...) {
      DestroyContents();
      throw;
    }
  }
  // A host that has no room for it keeps its window as it is.
  if (!root_.plugin.ResizeEditor(GetSize())) SetSize(before);
  root_.FocusNext();
}

void YEditorWindow::DestroyContents() {
  root_.CancelOwnedWindows();  // they tell the contents, which may delete them then
  root_.shown = false;
  contents_.reset();
  root_.DeleteOwnedObjects();
  root_.DestroyChildren();
}

// ---- Sizes

void YEditorWindow::FitScreen() {
  // Some hosts ask for the size on the thread that loads plug-ins.
  if (!YIsUserInterfaceThread()) return;
  const auto isOtherEditor = [this](const YControl* window) {
    return window != &root_ && window->anchored && window->windowOpen;
  };
  YWindows& windows = *YWindows::GetInstance();
  // No editor changes because another one opens, maybe on a smaller screen.
  if (std::ranges::none_of(windows.windows, isOtherEditor)) {
    YStyle& style = root_.GetStyle();
    const bool grows = style.Regrow();
    const bool shrinks = root_.FitStyle();
    if (grows || shrinks) return windows.RefreshStyle(style);
  }
  root_.FollowStyle();
}

YEditorSize YEditorWindow::GetSize() const {
  const YSharedControlLock lock(root_);
  return {root_.width, root_.height};
}

YEditorSize YEditorWindow::GetMinimumSize() const {
  const YSharedControlLock lock(root_);
  return {root_.minWidth, root_.minHeight};
}

void YEditorWindow::SetDefaultSizeToCurrent() const {
  YPluginConfiguration::SetDefaultSize(root_.plugin.GetCompactName(), GetSize(), GetScale());
}

YEditorSize YEditorWindow::GetScale() const {
  const YPoint scale = root_.GetStyle().GetScale();
  return {scale.x, scale.y};
}

void YEditorWindow::SetSize(const YEditorSize& size) {
  const YEditorSize least = GetMinimumSize();
  root_.SetSize({std::max(size.width, least.width), std::max(size.height, least.height)});
}

// ---- What it shows

void YEditorWindow::Refresh() {
  UpdateAllParameters();
  root_.Refresh();
}

void YEditorWindow::UpdateParameter(int32_t effectIndex) {
  if (contents_) contents_->UpdateParameter(effectIndex);
}

void YEditorWindow::UpdateAllParameters() {
  if (contents_) contents_->UpdateAllParameters();
}

// ---- Inside the host's window

void YEditorWindow::Attach(uint64_t hostWindow) {
  // Some hosts ask for the size on the thread that loads plug-ins, which isn't that of windows.
  YSetUserInterfaceThread(std::this_thread::get_id());
  if (!contents_) Rebuild();  // which failed the last time
  root_.SetParentWindow(hostWindow);
  // A host whose window is on another display, or none, may have other controls to offer.
  if (!System().GetNativeHandle(root_)) throw YException("The host's window doesn't exist.");
  UpdateAllParameters();  // nobody told it what has changed since it was hidden
  root_.Show();
  root_.SetTimer(kTick);
}

void YEditorWindow::Detach() {
  root_.SetTimer(0);
  root_.CloseWindow();  // with those that belong to it
  root_.SetParentWindow(0);
}

void YEditorWindow::ResizeHostWindows(const YEditorSize& size) {
  plat::Desktop& desktop = System().GetDesktop();
  // A window that is much larger isn't a frame around the editor.
  constexpr int kWidestFrame = 80;
  plat::Size frame{0, 0};
  plat::NativeWindow window = desktop.GetParent(System().GetNativeHandle(root_));
  while (window) {
    const plat::NativeWindow outer = desktop.GetParent(window);
    const plat::Box before = desktop.GetBox(window);
    const plat::Box around = outer ? desktop.GetBox(outer) : before;
    desktop.Resize(window, {size.width + frame.w, size.height + frame.h});
    frame.w = std::max(frame.w + around.w - before.w, 0);
    frame.h = std::max(frame.h + around.h - before.h, 0);
    if (frame.w > kWidestFrame || frame.h > kWidestFrame) return;
    window = outer;
  }
}

void YEditorWindow::ProcessMessages() {
  System().ProcessPendingMessages();
}

int YEditorWindow::GetDescriptor() const {
  return root_.Window().native->Get().GetDescriptor();
}

bool YEditorWindow::IsLost() const {
  return System().IsLost();
}

// ---- Keys

bool YEditorWindow::OnKey(bool down, uint32_t virtualKey) {
  return root_.DispatchEvent({.kind = down ? YSystemEvent::KeyDown : YSystemEvent::KeyUp,
                              .position = root_.GetCursorPosition(),
                              .modifiers = System().GetKeyboardState(),
                              .keyCode = virtualKey});
}

bool YEditorWindow::OnCharacter(char16_t character) {
  return root_.DispatchEvent({.kind = YSystemEvent::Character,
                              .position = root_.GetCursorPosition(),
                              .modifiers = System().GetKeyboardState(),
                              .character = character});
}

bool YEditorWindow::IsShiftHeld() const {
  return System().GetKeyboardState() & YModifierShift;
}

bool YEditorWindow::IsMouseHeld() const {
  return System().GetKeyboardState() & YModifierButtons;
}
