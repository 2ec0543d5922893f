#pragma once

#include <memory>

#include "gui/style/textured_style.h"
#include "gui/window/windows.h"
#include "platform/desktop.h"
#include "support/empty_home.h"
#include "values/value.h"

/// A window of ours with the product's skin, on the display that is there and in a home of its own.
class OwnWindow {
  struct NoServices : YWindowServices {
    bool AskQuestion(const YContentDataRef&, YControl*) override { return false; }
    void ShowError(const YString&, YControl*) override {}
    void ShowHelp(YHelpRequest, YControl&) override {}
    void LoadChildren(YControl&, const YXMLItem&, bool) override {}
    std::unique_ptr<YValue> LoadValue(const YXMLItem&) override { return nullptr; }
    std::unique_ptr<YContentObject> MakeRichText(const YString&, bool) override { return nullptr; }
    std::unique_ptr<YStyle> MakeDefaultStyle() override {
      return std::make_unique<YTexturedStyle>();
    }
  };

 public:
  explicit OwnWindow(YPoint size) {
    YWindows::CreateGlobalInstance(std::make_unique<NoServices>(), nullptr,
                                   plat::Desktop::OpenX11());
    window_ = std::make_unique<YWindow>(nullptr, YString("bench"), YString("Own"), size);
    window_->autoSaveState = false;
  }
  ~OwnWindow() {
    window_.reset();
    YWindows::DestroyGlobalInstance();
  }

 protected:
  void Show() {
    window_->ShowModeless();
    Finish();
  }
  /// Paints what a step has changed and hands it to the display.
  void Finish() {
    window_->UpdateWindowNow();
    YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
  }

  EmptyHome home_;
  std::unique_ptr<YWindow> window_;
};
