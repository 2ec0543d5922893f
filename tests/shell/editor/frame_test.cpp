// The buttons around the effect's controls, clicked on a desktop without a display.
#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <thread>

#include "gui/controls/check_box.h"
#include "plugin/plugin_configuration.h"
#include "shell/editor/frame_fixture.h"
#include "support/reports.h"

namespace {

// Covers both directions: a click has to reach the plug-in and the host, and a change by the host
// has to reach the button.
TEST_F(Frame, SwitchesBypassBothWays) {
  YCaptionButton& bypass = Caption("Bypass");
  bypass.Click(true);
  EXPECT_TRUE(plugin.bypass);
  EXPECT_EQ(host.bypasses, std::vector{true});
  plugin.bypass = false;  // by the host's automation
  windows.desktop->Advance(60);
  EXPECT_FALSE(bypass.IsSwitched());
  // Still the one report from the click. Following the host must not be reported back to it as if
  // the user had switched.
  EXPECT_EQ(host.bypasses.size(), 1u);
  // Switches only the button and leaves plugin.bypass off. The regular update sees the two differ
  // and must not turn the button back.
  bypass.SetSwitched(true);
  windows.desktop->Advance(60);
  EXPECT_TRUE(bypass.IsSwitched()) << "its click is still on the way";
}

TEST_F(Frame, FollowsADialThatTheHostKeepsTurning) {
  const int32_t gain = plugin.parameters.FindParameterIndexByID("Globals - Gain");
  auto& panel = static_cast<YPluginParameters&>(Find(Root(), "MainPluginParameters"));
  const YControl& dial = *panel.FindControl(YCorvaneAudioEffectPlugin::kGain);
  // The desktop position of the dial's top left corner, the pixel that is watched below.
  const YPoint place = Root().GetPositionInParent() + dial.GetAbsolutePosition();
  for (const uint32_t color : {0xFF0000u, 0x00FF00u, 0x0000FFu}) {
    // Only what is painted anew takes it.
    windows.style->color = YColor::FromRGB(color);
    // Halving gives a new value in each round as long as the gain isn't zero, so there is a reason
    // to paint the dial each time.
    plugin.parameters.SetParameter(gain, plugin.parameters.GetParameter(gain) / 2);
    // Gives up after 1000 tries of 5 ms, about five seconds of real time, so a dial that is never
    // painted fails the test instead of hanging it.
    for (int i = 0; i < 1000 && windows.GetPixel(place) != color; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      YEventProcessor::ProcessEvents();
      windows.desktop->Run();
    }
    ASSERT_EQ(windows.GetPixel(place), color);
  }
}

TEST_F(Frame, StartsFromSilenceAndReportsTheLatencyWhenAsked) {
  std::array<float, 64> left, right;
  // Fills one block with a constant, processes it in place and returns the left channel's peak.
  // max_element compares magnitudes but yields the sample itself, so a peak of -0.4 needs the
  // outer abs to become 0.4.
  const auto play = [&](float input) {
    left.fill(input);
    right.fill(input);
    float* const channels[] = {left.data(), right.data()};
    plugin.ProcessBlock(channels, channels, 64, true);
    return std::abs(*std::ranges::max_element(left, {}, [](float x) { return std::abs(x); }));
  };
  play(1);
  // Makes sure that there is something to silence. If nothing rang on after the input ended, the
  // last check would pass even without the button.
  ASSERT_GT(play(0), 0.1f) << "the filters ring";
  // Fills the filters again, since the block of silence before let them fade.
  play(1);
  const int before = host.reports;
  Caption("Panic").Click(false);
  EXPECT_EQ(host.reports, before + 1);
  EXPECT_LT(play(0), 1e-6f);
}

TEST_F(Frame, ShowsWhatALoadedStateChanges) {
  auto& upsampling = InRow<YSwitcher>("upsampling");
  upsampling.StepValue(1);
  windows.desktop->Run();
  EXPECT_EQ(plugin.GetUpsamplingFactor(), 2);
  EXPECT_EQ(upsampling.GetContent()->GetText(), "2x");

  YXMLItem state;
  // Starts from a complete saved state, so that only the three attributes changed below differ
  // when it is loaded.
  plugin.Store(Saving(state));
  state.SetAttribute("upsampling", "4");
  state.SetAttribute("AGC", "1");
  state.SetAttribute("ChannelMode", "Mono + Stereo");
  plugin.Store(Loading(state));
  // Loading changes the plug-in and not the controls; they catch up when the desktop's time moves
  // on.
  windows.desktop->Advance(60);
  EXPECT_EQ(upsampling.GetContent()->GetText(), "4x");
  EXPECT_TRUE(InRow<YButton>("AGC").IsSwitched());
  EXPECT_EQ((*Caption("ChannelMode").content)->GetText(), "M+S");
}

TEST_F(Menus, LeaveTheHostItsTimeDuringAMeasurement) {
  Click(InRow<YButton>("SetAGC"));
  EXPECT_TRUE(plugin.measuresLoudness);
  // Long enough for the measurement to end by itself. As no block was processed, it ends with an
  // error.
  windows.desktop->Advance(5000);
  EXPECT_FALSE(plugin.measuresLoudness);
  EXPECT_EQ(YWindows::GetInstance()->windows.back()->caption, "Error") << "there was no sound";
  YWindows::GetInstance()->windows.back()->CancelWindow();
  windows.desktop->Advance(200);

  Click(InRow<YButton>("SetAGC"));
  EXPECT_TRUE(plugin.measuresLoudness);
  // The second measurement is cut short by hiding the editor, not by time.
  plugin.HideEditor();
  EXPECT_FALSE(plugin.measuresLoudness) << "nobody would end it";
}

TEST_F(Menus, OpenTheMIDISettingsForAsLongAsTheEditorIsSeen) {
  Choose(0);
  ASSERT_TRUE(FindWindow("MIDISettings"));
  EXPECT_TRUE(FindWindow("MIDISettings")->IsVisibleOnScreen());
  // Opens the window again while the first is there. Closing one and finding none left proves that
  // there was only one.
  Choose(0);
  FindWindow("MIDISettings")->CancelWindow();
  EXPECT_FALSE(FindWindow("MIDISettings")) << "the second one took the place of the first";
  Choose(0);
  Choose(31);
  EXPECT_FALSE(FindWindow("MIDISettings")) << "it belonged to the controls that are gone";
  Choose(0);
  plugin.HideEditor();
  EXPECT_FALSE(FindWindow("MIDISettings"));
  Choose(0);  // the host closed the editor before this had its effect
  ASSERT_TRUE(FindWindow("MIDISettings"));
  plugin.DestroyEditor();
  EXPECT_FALSE(FindWindow("MIDISettings"));
}

TEST_F(Menus, OfferTheChannelModesInTheTitleBar) {
  Caption("ChannelMode").Click(false);
  // Down moves to the next row and Enter takes it. The braces turn the key into an int, because
  // all elements of the list need the same type.
  for (const int key : {int{YKeyDown}, kEnter}) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
    windows.desktop->Run();
  }
  EXPECT_EQ(plugin.channelMode, YChannelMode::MonoStereo);
  EXPECT_EQ((*Caption("ChannelMode").content)->GetText(), "M+S");
}

TEST_F(Menus, OpenTheSettingsThatAreNoParameters) {
  Choose(20);
  YControl& window = *FindWindow("Settings");
  const auto toggle = [&](const YString& panelName, size_t index) {
    // A cast to a reference throws when the child is no check box, so a changed order of the
    // panel's children fails the test here.
    dynamic_cast<YCheckBox&>(*Find(window, panelName).children[index]).Toggle();
    windows.desktop->Advance(60);
  };
  toggle("general", 0);
  EXPECT_FALSE(YPluginConfiguration::GetConfirmationEnabled());
  toggle("general", 1);
  EXPECT_FALSE(plugin.highQualityUpsampling);
  toggle("general", 2);
  EXPECT_TRUE(YWindows::GetInstance()->tabletMode);
  int8_t stored = 0;
  YPluginConfiguration::LoadTabletMode(stored);
  EXPECT_TRUE(stored);
  YWindows::GetInstance()->tabletMode = 0;  // by another instance
  // Asked without advancing the desktop: the box has to answer from the shared setting, not from
  // what it showed last.
  EXPECT_FALSE(dynamic_cast<YCheckBox&>(Find(Find(window, "general"), "TabletMode")).IsOn());

  toggle("Channel", 1);
  EXPECT_EQ(plugin.channelMode, YChannelMode::MonoStereo);
  EXPECT_EQ((*Caption("ChannelMode").content)->GetText(), "M+S");
  toggle("Modulator", 4);
  EXPECT_EQ(plugin.GetMaximumLFOBlockSize(), 1);
}

TEST_F(Menus, ShowTheSettingsOfThisInstanceAndNotOfTheLastOne) {
  // Opens the window twice with opposite settings. A box that kept its state from the first time
  // would be wrong the second time.
  for (const bool on : {false, true}) {
    plugin.highQualityUpsampling = on;
    Choose(20);
    YControl& window = *FindWindow("Settings");
    auto& box = dynamic_cast<YCheckBox&>(Find(Find(window, "general"), "hqupsampling"));
    EXPECT_EQ(box.IsOn(), on);
    window.CancelWindow();
    windows.desktop->Advance(200);
  }
}

TEST_F(Menus, AskBeforeTheyReset) {
  const YString name = plugin.GetCompactName();
  // A stored size serves as the trace: 900 is still there after a refusal, and 0 is reported once
  // the reset has removed it.
  YPluginConfiguration::SetDefaultSize(name, {900, 800});
  // Refuses first, because after a reset there would be no stored size left to show that a refusal
  // keeps it.
  for (const bool yes : {false, true}) {
    Choose(23);
    windows.desktop->Advance(600);  // nobody answers sooner
    Click(Find(*YWindows::GetInstance()->windows.back(),
               yes ? YString("Button0") : YString("Button1")));
    windows.desktop->Advance(200);
    EXPECT_EQ(YPluginConfiguration::GetDefaultSize(name, 1280).width, yes ? 0 : 900);
  }
}

TEST_F(Menus, AskBeforeTheyReplaceOtherDefaults) {
  // Tries to store a gain as default and tells whether a question came up. It closes the window
  // either way: Button1 declines the question, Button0 dismisses the plain message.
  const auto isAskedAt = [&](double gain) {
    plugin.SetGain(gain);
    Choose(22);
    windows.desktop->Advance(600);
    YControl& window = *YWindows::GetInstance()->windows.back();
    const bool isQuestion = window.caption == "Question";
    Click(Find(window, isQuestion ? YString("Button1") : YString("Button0")));
    windows.desktop->Advance(200);
    return isQuestion;
  };
  EXPECT_FALSE(isAskedAt(0.75)) << "there were none";
  EXPECT_FALSE(isAskedAt(0.75)) << "they stay the same";
  EXPECT_TRUE(isAskedAt(0.25));
  // The question at 0.25 was declined, so a new instance still starts with the 0.75 stored before.
  EXPECT_NEAR(Plugin().GetGain(), 0.75, 1e-6);
}

TEST_F(Menus, TellWhatCannotBeKept) {
  // A copy, because setenv may invalidate the pointer that getenv returned. The variable has to be
  // set already.
  const std::string data = std::getenv("XDG_DATA_HOME");
  // A device is no directory, so no folder can be created below it and every attempt to store
  // something fails.
  setenv("XDG_DATA_HOME", "/dev/null", 1);
  const ExpectedReport report("Could not create path");
  const auto getMessage = [&] {
    windows.desktop->Advance(200);
    return YWindows::GetInstance()->windows.back()->caption;
  };
  Choose(20);
  YControl& settings = *FindWindow("Settings");
  auto& box = dynamic_cast<YCheckBox&>(Find(Find(settings, "general"), "showconfirmations"));
  box.Toggle();
  EXPECT_EQ(getMessage(), "Error");
  // The setting couldn't be stored, so the box has to return to the state before the click.
  EXPECT_TRUE(box.IsOn()) << "as it will be the next time";
  settings.CancelWindow();

  Choose(23);
  windows.desktop->Advance(600);
  Click(Find(*YWindows::GetInstance()->windows.back(), "Button0"));
  EXPECT_EQ(getMessage(), "Error");
  // The environment belongs to the whole process, so later tests need the old value back.
  setenv("XDG_DATA_HOME", data.c_str(), 1);
}

TEST_F(Menus, RunTheirCommands) {
  Choose(31);
  EXPECT_EQ(YPluginConfiguration::GetEditorMode(0), 1);
  EXPECT_EQ(plugin.editorMode, 1);

  plugin.SetGain(0.75);
  Choose(22);
  // A fresh instance proves that the gain was stored, and not just kept in the one that was
  // changed.
  EXPECT_NEAR(Plugin().GetGain(), 0.75, 1e-6) << "new instances start with the settings";
}

}  // namespace
