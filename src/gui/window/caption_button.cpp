/*
 * Binds a caption button to the boolean that holds its state: one inside the button, or a plain or
 * shared one handed in by its owner.
 */
#include "gui/window/caption_button.h"

#include "gui/window/content.h"

YCaptionButton::YCaptionButton(YString name, const YContentDataRef& shown)
    : identifier(std::move(name)), content(std::make_unique<YContentDataRef>(shown)) {}

YCaptionButton::YCaptionButton(YString name, const YContentDataRef& shown, bool& state)
    : YCaptionButton(std::move(name), shown) {
  switchable = true;
  state_ = &state;
}

YCaptionButton::YCaptionButton(YString name, const YContentDataRef& shown, YShared<bool>& state)
    : YCaptionButton(std::move(name), shown) {
  switchable = true;
  state_ = &state;
}

YCaptionButton::~YCaptionButton() = default;

void YCaptionButton::Click(bool on) {
  // Stored before the event goes out, so that handlers calling `IsSwitched` get the new state.
  SetSwitched(on);
  OnClick.Raise({{this}, this});
}
