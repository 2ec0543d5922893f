#include "plugin/hosts/vst3_view.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "plugin/hosts/host_keys.h"
#include "plugin/plugin_editor.h"
#include "text/exception.h"

using namespace Vst3;

YAudioPluginVST3Adapter::YEditor::~YEditor() {
  removed();
  if (owner_) std::erase(owner_->views_, this);
}

void YAudioPluginVST3Adapter::YEditor::Disconnect() {
  removed();
  owner_ = nullptr;
}

YPluginEditor* YAudioPluginVST3Adapter::YEditor::GetEditor() const {
  return owner_ ? owner_->plugin_.editor.get() : nullptr;
}

// ---- References

tresult YAudioPluginVST3Adapter::YEditor::queryInterface(const char* id, void** object) {
  if (!id || !object) return kInvalidArgument;
  *object = nullptr;
  if (IPlugView::iid != id && FUnknown::iid != id) return kNoInterface;
  addRef();
  *object = static_cast<IPlugView*>(this);
  return kResultOk;
}

uint32_t YAudioPluginVST3Adapter::YEditor::release() {
  const uint32_t left = --references_;
  if (left > 0) return left;
  references_ = 1;  // the host hears of the end, and may hold the view for a moment once more
  delete this;
  return 0;
}

// ---- In the host's window

tresult YAudioPluginVST3Adapter::YEditor::isPlatformTypeSupported(const char* type) {
  return type && std::string_view(type) == kPlatformTypeX11 ? kResultOk : kResultFalse;
}

tresult YAudioPluginVST3Adapter::YEditor::attached(void* parent, const char* type) {
  if (!owner_ || attached_ || isPlatformTypeSupported(type) != kResultOk) return kResultFalse;
  return guarded("YAudioPluginVST3Adapter::YEditor::attached", tresult{kResultFalse}, [&] {
    // The editor is in one window at a time. Some hosts close the old one only after this.
    for (const Ref<YEditor>& other : owner_->GetViews()) other->removed();
    if (!owner_->plugin_.ShowEditor(reinterpret_cast<uintptr_t>(parent))) return kResultFalse;
    attached_ = true;
    JoinRunLoop();
    // Nobody else would let the editor paint itself.
    if (LacksRunLoop()) ProcessMessages();
    return kResultOk;
  });
}

tresult YAudioPluginVST3Adapter::YEditor::removed() {
  if (!std::exchange(attached_, false)) return kResultFalse;
  LeaveRunLoop();
  guarded("YAudioPluginVST3Adapter::YEditor::removed", [&] { owner_->plugin_.HideEditor(); });
  return kResultOk;
}

tresult YAudioPluginVST3Adapter::YEditor::setFrame(IPlugFrame* frame) {
  LeaveRunLoop();
  frame_ = Ref<IPlugFrame>(frame);
  if (attached_) JoinRunLoop();
  return kResultOk;
}

void YAudioPluginVST3Adapter::YEditor::JoinRunLoop() {
  constexpr uint64_t kMilliseconds = 50;
  runLoop_ = query<IRunLoop>(frame_.get());
  YPluginEditor* const editor = GetEditor();
  if (!runLoop_ || !editor) return;
  runLoop_->registerEventHandler(&eventHandler_, editor->GetDescriptor());
  runLoop_->registerTimer(&timerHandler_, kMilliseconds);
}

void YAudioPluginVST3Adapter::YEditor::LeaveRunLoop() {
  const Ref<IRunLoop> loop = std::exchange(runLoop_, {});
  if (!loop) return;
  loop->unregisterEventHandler(&eventHandler_);
  loop->unregisterTimer(&timerHandler_);
}

void YAudioPluginVST3Adapter::YEditor::ProcessMessages() {
  // A message may make the host close the editor, and a window that runs the host's loop even the
  // plug-in.
  const Ref<IPlugView> kept(this);
  const Ref<IComponent> plugin(owner_);
  guarded("YAudioPluginVST3Adapter::YEditor::ProcessMessages", [&] {
    if (YPluginEditor* const editor = GetEditor()) editor->ProcessMessages();
  });
}

void YAudioPluginVST3Adapter::YEditor::OnTimer() {
  // A new latency may make the host start the plug-in anew, with another editor.
  const Ref<IPlugView> kept(this);
  if (owner_) owner_->ReportPendingLatency();
  ProcessMessages();
}

// ---- Sizes

tresult YAudioPluginVST3Adapter::YEditor::getSize(ViewRect* size) {
  if (!size) return kInvalidArgument;
  return guarded("YAudioPluginVST3Adapter::YEditor::getSize", tresult{kResultFalse}, [&] {
    const auto found = owner_ ? owner_->plugin_.FindEditorSize() : std::nullopt;
    if (!found) return kResultFalse;
    *size = {0, 0, found->width, found->height};
    return kResultOk;
  });
}

tresult YAudioPluginVST3Adapter::YEditor::onSize(ViewRect* newSize) {
  if (!newSize) return kInvalidArgument;
  return guarded("YAudioPluginVST3Adapter::YEditor::onSize", tresult{kResultFalse}, [&] {
    YPluginEditor* const editor = GetEditor();
    if (!editor) return kResultFalse;
    editor->SetSize({newSize->right - newSize->left, newSize->bottom - newSize->top});
    if (LacksRunLoop()) editor->ProcessMessages();
    return kResultOk;
  });
}

tresult YAudioPluginVST3Adapter::YEditor::checkSizeConstraint(ViewRect* rect) {
  if (!rect) return kInvalidArgument;
  return guarded("YAudioPluginVST3Adapter::YEditor::checkSizeConstraint", tresult{kResultFalse},
                 [&] {
                   const YPluginEditor* const editor = GetEditor();
                   if (!editor) return kResultFalse;
                   const YEditorSize least = editor->GetMinimumSize();
                   rect->right = std::max(rect->right, rect->left + least.width);
                   rect->bottom = std::max(rect->bottom, rect->top + least.height);
                   return kResultOk;
                 });
}

bool YAudioPluginVST3Adapter::YEditor::Resize(const YEditorSize& size) {
  // While the host makes room, the editor may ask for what it is just getting.
  if (resizing_) return true;
  const Ref<IPlugFrame> frame = frame_;
  if (!attached_ || !frame) return false;
  ViewRect rect{0, 0, size.width, size.height};
  const YEditorSize before = GetEditor()->GetSize();
  resizing_ = true;
  const tresult result = frame->resizeView(this, &rect);
  resizing_ = false;
  YPluginEditor* const editor = GetEditor();
  if (result != kResultOk || !editor) return false;
  // Some hosts tell the editor here what it gets, which is the same as before once they have no
  // more room. Others leave that to us, and tell it nothing, or always its old size.
  if (editor->GetSize() != before) hostGivesSize_ = true;
  if (!hostGivesSize_) editor->SetSize(size);
  return true;
}

// ---- Keys

tresult YAudioPluginVST3Adapter::YEditor::OnKey(bool down, char16_t key, int16_t keyCode) {
  return guarded("YAudioPluginVST3Adapter::YEditor::OnKey", tresult{kResultFalse}, [&] {
    YPluginEditor* const editor = GetEditor();
    return editor && ProcessVSTKeyDown(*editor, down, key, keyCode) ? kResultOk : kResultFalse;
  });
}
