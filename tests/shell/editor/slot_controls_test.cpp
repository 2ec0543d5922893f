/*
 * Drives the slot controls of an open editor with simulated mouse, keys and MIDI, then checks the
 * gain, the current slot and what the host was told. Slots adds clicks, keys and waiting to the
 * editor fixture, and Morph builds on it: its constructor gives slots 0 to 4 different gains, and
 * its helpers open the mixing window, move on the pad and answer the final question. Slot changes
 * and window closings take effect on later ticks, so helpers wait before a result is read. Tests
 * about cancelling and saving compare the text of whole projects, which catches a change in a
 * parameter that no test names.
 */
#include "shell/editor/slot_controls.h"
#include "gui/window/clipboard.h"
#include "gui/window/window_state.h"
#include "shell/editor/frame_fixture.h"

namespace {

class Slots : public Frame {
 protected:
  /// The letters share the width of the selector.
  void Choose(int32_t slot) {
    const auto& selector = InRow<YSelector>("presets");
    Click(selector, selector.GetItemRect(slot).TopLeft() + YPoint{3, 3});
  }
  void Press(const YString& button) { Click(InRow<YButton>(button)); }
  void Press(int key) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
  }
  /// Several ticks of the editor. Windows also take no clicks right after another one has gone.
  void Wait() { windows.desktop->Advance(200); }
  static YControl& GetTopWindow() { return *YWindows::GetInstance()->windows.back(); }
};

TEST_F(Slots, ChangeTheSoundAndTellTheHost) {
  plugin.SetGain(0.75);
  // Slot 1 still has the gain a new plug-in starts with, 0.5, while 0.75 stays behind in slot 0.
  Choose(1);
  EXPECT_NEAR(plugin.GetGain(), 0.5, 1e-9);
  ASSERT_EQ(host.sent.size(), plugin.parameters.GetParameterCount());
  EXPECT_EQ(host.sent[0], (std::pair{0, plugin.parameters.GetParameter(0)}));
  // Choosing the slot that already plays must send nothing: the count stays at one full set of
  // parameters.
  Choose(1);
  EXPECT_EQ(host.sent.size(), plugin.parameters.GetParameterCount());
  Press("AH");
  EXPECT_NEAR(plugin.GetGain(), 0.75, 1e-9);
  EXPECT_EQ(InRow<YSelector>("presets").GetSelected(), 0);
}

TEST_F(Slots, FollowMIDIWhileTheEditorIsOpen) {
  const auto change = [&](uint8_t program) {
    // 0xC3 is a program change on the fourth MIDI channel, whose message has just one data byte;
    // the rest of the array is zero.
    const uint8_t message[4] = {0xC3, program};
    plugin.ProcessMIDIEvent(0, message);
  };
  plugin.SetGain(0.75);
  change(9);
  EXPECT_EQ(plugin.GetCurrentSlot(), 0) << "not on the thread of the sound";
  // Saving between the request and the tick that carries it out must not swallow the request.
  Save(plugin);
  Wait();
  // Program 9 ends in slot 1, as counting round the eight slots gives: 9 - 8 = 1.
  EXPECT_EQ(plugin.GetCurrentSlot(), 1);
  EXPECT_NEAR(plugin.GetGain(), 0.5, 1e-9);
  plugin.HideEditor();
  // A program that arrives while no editor is open isn't caught up with later: after reopening,
  // the slot is still 1, not 5.
  change(5);
  plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1000, 900}));
  Wait();
  EXPECT_EQ(plugin.GetCurrentSlot(), 1);
}

TEST_F(Slots, TravelThroughTheClipboard) {
  Press("paste");  // there is nothing
  plugin.SetGain(0.75);
  Press("copy");
  YXMLItem copied;
  YClipboard::GetDocument("YAudioPluginSettings", copied);
  EXPECT_EQ(copied.GetName(), "YAudioPluginSettings");
  // Only the playing settings are copied. A project would also hold the other slots under names
  // such as Preset1.
  EXPECT_FALSE(copied.FindSubItem("Preset1"));

  Choose(2);
  plugin.upsampling.variable.Set(4);
  // Choosing slot 2 has already sent a full set, so the list is emptied to count what pasting
  // alone sends.
  host.sent.clear();
  Press("paste");
  EXPECT_NEAR(plugin.GetGain(), 0.75, 1e-9);
  EXPECT_EQ(host.sent.size(), plugin.parameters.GetParameterCount());
  EXPECT_EQ(plugin.GetCurrentSlot(), 2);
  // The upsampling factor belongs to the plug-in and not to the sound, so pasting leaves the 4
  // that was set after copying.
  EXPECT_EQ(plugin.upsampling.Get(), 4);
}

class Morph : public Slots {
 protected:
  // Leaves slot 4 current and slot 3 as the one used before. Slots 5 to 7 keep their initial
  // settings, so they count as spare when a mix needs a place.
  Morph() {
    for (int32_t slot = 0; slot < 5; ++slot) {
      plugin.Switch(slot);
      plugin.SetGain(kGains[slot]);
    }
  }
  void Open(int32_t slot) {
    plugin.Switch(slot);
    Wait();
    auto& button = InRow<YButton>("Morph");
    for (int i = 0; i < 2; ++i) button.Click({});  // as some people do
    Wait();
  }
  static YControl& GetPad() { return Find(GetTopWindow(), "pad"); }
  static YPoint GetCenter() {
    const YRect& area = GetPad().innerRect;
    return {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  }
  /// The point counts from the pad's top left corner.
  void MoveTo(YPoint point) {
    // Adds the window's place on the desktop and the pad's place in the window, because the
    // simulated mouse takes desktop coordinates.
    point += GetTopWindow().GetPositionInParent() + GetPad().GetAbsolutePosition();
    windows.desktop->MoveTo({point.x, point.y});
    windows.desktop->Run();
  }
  void End(const YString& button) {
    Click(Find(GetTopWindow(), button));
    Wait();
  }

  /// Answers the question whether the mix shall move.
  void EndAndAnswer(
      bool yes, const std::function<void()>& meanwhile = [] {}) {
    End("okbutton");
    meanwhile();
    if (!yes) Press(YKeyTab);
    Press(YKeyEnter);
    Wait();
  }

  // Slots 0 to 3 are the corners of the pad and slot 4 lies outside the mix. All values are exact
  // binary fractions, which lets several tests compare with EXPECT_EQ.
  static constexpr double kGains[] = {0.125, 0.25, 0.5, 0.875, 1};
};

TEST_F(Morph, MixesFourSlots) {
  Open(4);
  // Starts away from the centre, so that the click there surely changes the gain and sends it
  // once. The expected mix is 1.75 / 4 = 0.4375.
  Click(GetPad(), GetCenter() + YPoint{-40, 0});
  host.sent.clear();
  Click(GetPad(), GetCenter());
  EXPECT_NEAR(plugin.GetGain(), (0.125 + 0.25 + 0.5 + 0.875) / 4, 0.002);
  ASSERT_EQ(host.sent.size(), 1u) << "nothing else is different";
  EXPECT_EQ(host.sent[0].second, plugin.GetGain());
  for (int32_t corner = 0; corner < 4; ++corner) {
    const YRect& area = GetPad().innerRect;
    // Corners count by rows: corner 2 has 2 % 2 = 0 and 2 / 2 = 1, so it is bottom left and gives
    // slot 2's gain, 0.5.
    Click(GetPad(), {corner % 2 ? area.right : area.left, corner / 2 ? area.bottom : area.top});
    EXPECT_NEAR(plugin.GetGain(), kGains[corner], 1e-9);
  }
  // The last click was on corner 3, hence 0.875. Slot 4 isn't part of the mix, so it takes the
  // result without a question.
  End("okbutton");
  EXPECT_NEAR(plugin.GetGain(), 0.875, 1e-9);
  EXPECT_EQ(plugin.GetCurrentSlot(), 4);
}

TEST_F(Morph, KeepsTheGripOnTheHandle) {
  Open(4);
  MoveTo(GetCenter() + YPoint{5, 0});
  windows.desktop->Press();
  // The button went down five pixels right of the centre. With that distance kept, the handle is
  // still five pixels behind the pointer here and must not have reached the end.
  MoveTo({GetPad().innerRect.right - 8 + 3, GetCenter().y});
  const double nearEnd = plugin.GetGain();
  // Far outside the pad the handle stops at the right edge. Halfway down, that is the mean of
  // slots 1 and 3: (0.25 + 0.875) / 2 = 0.5625.
  MoveTo({5000, GetCenter().y});
  windows.desktop->Release();
  windows.desktop->Run();
  EXPECT_NEAR(plugin.GetGain(), (0.25 + 0.875) / 2, 0.002);
  EXPECT_LT(nearEnd, plugin.GetGain() - 1e-4);
}

TEST_F(Morph, IsOneEditForEachParameterThatItMoves) {
  for (const bool isHidden : {false, true}) {
    Open(4);
    host.begun.clear();
    host.ended.clear();
    MoveTo(GetCenter());
    windows.desktop->Press();
    for (const int32_t x : {-40, -20, -30}) {
      MoveTo(GetCenter() + YPoint{x, 0});
      const double mix = plugin.GetGain();
      // The host writes the gain while the user drags it, and the drag must win.
      plugin.parameters.SetParameterFromHost(0, 0);
      EXPECT_EQ(plugin.GetGain(), mix) << "the host plays what it had recorded before";
      windows.desktop->Advance(1000);
    }
    // Three moves with a second's rest after each are still one edit of parameter 0, which ends
    // only when the button is released or the editor is hidden.
    EXPECT_THAT(host.begun, testing::ElementsAre(0));
    EXPECT_THAT(host.ended, testing::IsEmpty());
    if (isHidden) {
      plugin.HideEditor();
    } else {
      windows.desktop->Release();
      windows.desktop->Advance(500);
    }
    EXPECT_EQ(host.ended, host.begun);
    if (!isHidden) End("cancelbutton");
  }
}

/// A choice stays the same for half of the way, but the host may be automating it.
TEST_F(Morph, TakesChoicesBackFromTheHost) {
  const int32_t crossover = plugin.parameters.FindParameterByName("Globals - Crossover");
  // The right corners get 0.5 and the left ones keep 0, so the choice flips at the middle of the
  // pad.
  for (const int32_t right : {1, 3}) {
    plugin.Switch(right);
    plugin.parameters.SetParameter(crossover, 0.5);
  }
  Open(4);
  host.begun.clear();
  MoveTo(GetCenter() + YPoint{-40, 0});
  windows.desktop->Press();
  windows.desktop->Run();
  EXPECT_THAT(host.begun, testing::ElementsAre(0));
  // Left of the middle the choice is 0, as in slot 4, so no edit of it has begun yet. After the
  // host sets 0.5, the next move must begin one and send 0 again.
  plugin.parameters.SetParameterFromHost(crossover, 0.5);
  MoveTo(GetCenter() + YPoint{-30, 0});
  EXPECT_EQ(plugin.parameters.GetParameter(crossover), 0);
  EXPECT_THAT(host.begun, testing::ElementsAre(0, crossover));
  EXPECT_EQ(host.sent.back(), std::pair(crossover, 0.0));
  windows.desktop->Release();
}

TEST_F(Morph, BringsBackEverythingUnlessItIsAccepted) {
  Open(1);
  const std::string before = Text(Save(plugin));
  Click(GetPad(), GetCenter());
  EXPECT_GT(plugin.GetGain(), 0.3);
  EXPECT_EQ(Text(Save(plugin)), before) << "the project that the host saves meanwhile";
  host.sent.clear();
  End("cancelbutton");
  EXPECT_EQ(Text(Save(plugin)), before);
  ASSERT_EQ(host.sent.size(), plugin.parameters.GetParameterCount());
  EXPECT_EQ(host.sent[0].second, plugin.parameters.GetParameter(0));

  // The host may also close its window around the editor, and show it again.
  Press("Morph");
  Click(GetPad(), GetCenter());
  plugin.HideEditor();
  EXPECT_EQ(Text(Save(plugin)), before);
  // Hiding the editor has already cancelled the mix, so showing it again must not restore anything
  // over this newer gain.
  plugin.SetGain(0);
  plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1000, 900}));
  Wait();
  EXPECT_EQ(plugin.GetGain(), 0);
  // Slot 4 was current before slot 1. Mixing and cancelling must not count as visits to other
  // slots.
  Press("AH");
  EXPECT_EQ(plugin.GetCurrentSlot(), 4);
}

TEST_F(Morph, BringsBackControllersThatAreOff) {
  const auto find = [&](const char* name) {
    return plugin.parameters.FindParameterByName("MIDI controllers - Controller 1 " +
                                                 YString::FromLiteral(name));
  };
  const int32_t enabled = find("Enabled"), value = find("Value");
  for (const int32_t slot : {0, 1}) {
    plugin.Switch(slot);
    plugin.parameters.SetParameter(enabled, 1);
    plugin.parameters.SetParameter(value, slot ? 0.75 : 0.25);
  }
  Open(4);
  // Slot 4 has the controller off while two corners have it on. The mix changes its value all the
  // same, so cancelling must restore that value and tell the host.
  plugin.parameters.SetParameter(enabled, 0);
  const double before = plugin.parameters.GetParameter(value);
  Click(GetPad(), GetCenter() + YPoint{-100, -100});
  EXPECT_NE(plugin.parameters.GetParameter(value), before);
  host.sent.clear();
  End("cancelbutton");
  EXPECT_EQ(plugin.parameters.GetParameter(value), before);
  EXPECT_EQ(host.sent[value].second, before);
}

TEST_F(Morph, LeavesTheSlotsThatItMixes) {
  for (const bool moves : {false, true}) {
    Open(0);
    Click(GetPad(), GetCenter());
    const double mix = plugin.GetGain();
    EndAndAnswer(moves);
    EXPECT_EQ(plugin.GetCurrentSlot(), moves ? 5 : 0) << "E is in use";
    EXPECT_EQ(plugin.GetGain(), mix);
    if (moves) continue;
    // Puts slot 0's own gain back, since the answer no has left the mix there and the second round
    // needs the slot as it was.
    plugin.SetGain(kGains[0]);
    Press("AH");
    EXPECT_EQ(plugin.GetCurrentSlot(), 4) << "the slot used before";
  }
  Press("AH");
  EXPECT_EQ(plugin.GetGain(), kGains[0]);
}

/// Hosts save before they quit, close the editor, or only hide it: the mix is kept, and so is what
/// it would replace.
TEST_F(Morph, LosesNothingToAnOpenQuestion) {
  for (const bool isClosedByHost : {false, true}) {
    Open(0);
    Click(GetPad(), GetCenter());
    const double mix = plugin.GetGain();
    End("okbutton");
    EXPECT_EQ(InRow<YSelector>("presets").GetSelected(), 0);
    const YXMLItem saved = Save(plugin);
    if (isClosedByHost) {
      plugin.HideEditor();
      plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1000, 900}));
    } else {
      Press(YKeyEscape);
    }
    Wait();
    EXPECT_EQ(Text(Save(plugin)), Text(saved));
    // The first round takes slot 5, the first spare one. That is then in use, so the second round
    // takes slot 6.
    EXPECT_EQ(InRow<YSelector>("presets").GetSelected(), 5 + isClosedByHost);
    EXPECT_EQ(plugin.GetGain(), mix);
    plugin.Switch(0);
    EXPECT_EQ(plugin.GetGain(), kGains[0]);
  }
}

TEST_F(Morph, ReplacesWhatTheUserNamesWhenAllSlotsAreInUse) {
  // Gives the last three slots gains of 0.3125, 0.375 and 0.4375, after which no slot is spare.
  for (int32_t slot = 5; slot < 8; ++slot) {
    plugin.Switch(slot);
    plugin.SetGain(slot / 16.0);
  }
  const auto answer = [&](std::initializer_list<int> keys) {
    Open(0);
    Click(GetPad(), GetCenter());
    End("okbutton");
    for (const int key : keys) Press(key);
    Wait();
  };
  answer({YKeyEscape});
  EXPECT_EQ(plugin.GetGain(), kGains[0]) << "as if there had been no mix";
  // The second answer puts the mix into slot 4, the first slot outside the four corners. The slot
  // used before 0 was 7, so it isn't chosen by that.
  answer({YKeyTab, YKeyEnter});
  EXPECT_EQ(plugin.GetCurrentSlot(), 4);
  answer({YKeyEnter});
  EXPECT_EQ(plugin.GetCurrentSlot(), 0);
  EXPECT_GT(plugin.GetGain(), kGains[0]);
}

TEST_F(Morph, EndsWhenOtherSettingsCome) {
  const auto changeTo = [&](uint8_t slot) {
    const uint8_t message[4] = {0xC0, slot};
    plugin.ProcessMIDIEvent(0, message);
    Wait();
  };
  Open(0);
  Click(GetPad(), GetCenter());
  // A program change during the mix drops it: slot 4 plays its own gain, and slot 0 gets back the
  // one it had.
  changeTo(4);
  EXPECT_EQ(plugin.GetGain(), kGains[4]);
  plugin.Switch(0);
  EXPECT_EQ(plugin.GetGain(), kGains[0]);

  YXMLItem project = Save(plugin);
  Open(0);
  MoveTo(GetCenter());
  windows.desktop->Press();
  project.SetAttribute("parametergain", "3");
  // The project arrives while the button is held. Later moves of the same drag must not write over
  // the loaded gain.
  plugin.Store(Loading(project));
  const double loaded = plugin.GetGain();
  MoveTo(GetCenter() + YPoint{50, 0});
  EXPECT_EQ(plugin.GetGain(), loaded);
  windows.desktop->Release();
  Wait();
  EXPECT_EQ(plugin.GetGain(), loaded);

  Open(0);
  // The slot changes while the question is open, so the yes that follows must not put the mix into
  // slot 1. Going to slot 0 and back reads slot 1 from its stored settings.
  EndAndAnswer(true, [&] { changeTo(1); });
  plugin.Switch(0);
  plugin.Switch(1);
  EXPECT_EQ(plugin.GetGain(), kGains[1]);
}

}  // namespace
