// What the editor asks the makers' server for, and what the user sees of it.
#include <thread>

#include "core/date_time.h"
#include "gui/controls/edit.h"
#include "gui/controls/list_box.h"
#include "gui/window/content_controls.h"
#include "io/files/memory_stream.h"
#include "io/net/socket_stream.h"
#include "plugin/plugin_configuration.h"
#include "shell/editor/contact_forms.h"
#include "shell/editor/frame_fixture.h"
#include "support/test_server.h"

namespace {

// Status line and the empty line that ends the headers. Tests append the body; alone it is a
// successful answer without content.
const std::string kOk = "HTTP/1.0 200 OK\n\n";

class OnlineThreads : public Menus {
 protected:
  // The values of the rows in the main menu, by which Choose finds them.
  enum Command {
    WriteNote = 11,
    WriteMail = 12,
    SubmitPreset = 14,
    CheckForUpdates = 15,
    OpenSettings = 20
  };

  void UseServer(const TestServer& server) {
    // Has to be called before the command that connects. The port comes from the server, as each
    // test starts its own.
    plugin.webAddress = "http://127.0.0.1:" + YString::FromInteger(server.Port());
  }
  void Open(Command command) {
    Choose(command);
    windows.desktop->Advance(200);  // a click right after the menu doesn't count
  }
  YControl& Last() { return *YWindows::GetInstance()->windows.back(); }
  /// Waits for a message and answers what it says.
  YString ReadMessage(const YString& title) {
    // Two clocks have to move: the answer arrives in real time, while the editor looks for it in
    // the desktop's time. After 1000 rounds, about five seconds, it gives up.
    for (int i = 0; i < 1000 && !FindCaption(title); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      windows.desktop->Advance(5);
    }
    YControl* const message = FindCaption(title);
    // A text instead of a null pointer, so that the comparison in the test fails with something
    // readable.
    if (!message) return "no message";
    const auto& label = dynamic_cast<YStatic&>(*Find(*message, "Info").children[0]);
    const YString text = label.GetContent()->GetText();
    message->CancelWindow();
    windows.desktop->Advance(200);
    return text;
  }
  /// A silent server waits for the end of one connection. The request may have been given up before
  /// there was any.
  static void WaitForTheEnd(TestServer& server) {
    // The temporary client closes its connection at the end of the statement, which gives the
    // server the one end it waits for.
    MessageOf([&] { YTCPClient().Open("127.0.0.1", server.Port()); });
    server.TakeRequests();
  }
  static YControl* FindCaption(const YString& title) {
    const auto& all = YWindows::GetInstance()->windows;
    const auto found = std::ranges::find_if(
        all, [&](const YControl* window) { return window->visible && window->caption == title; });
    return found == all.end() ? nullptr : *found;
  }
};

TEST_F(OnlineThreads, FindsUpdates) {
  const YString unreachable =
      "Couldn't connect to Kestova server. Please check your internet connection.";
  const struct {
    std::string answer;
    YString title;
    YString message;
  } cases[] = {
      {kOk + "ok\r\n7.11 <b>\n", "Question",
       "There is a newer version 7.11 <b> available. Would you like to proceed to the download "
       "page?"},
      {kOk + "OK\n7.10\n", "Information", "No new updates have been found."},
      {kOk + "Sorry\n", "Information", "No new updates have been found."},
      {"HTTP/1.0 500 Broken\n\nOK\n7.11\n", "Error", unreachable},
      {kOk, "Error", unreachable},
  };
  for (const auto& [answer, title, message] : cases) {
    TestServer server({answer});
    UseServer(server);
    Open(CheckForUpdates);
    EXPECT_EQ(ReadMessage(title), message);
    EXPECT_TRUE(server.TakeRequests()[0].starts_with(
        "GET /updatecheck.php?cmd=check&product=YCorvane HTTP/1.0\r\n"));
  }
}

TEST_F(OnlineThreads, KeepsANoteUntilItHasArrived) {
  // One answer per request: the first attempt fails and the second succeeds. The empty note is
  // turned down before anything is sent and uses up neither.
  TestServer server({"HTTP/1.0 500 Broken\n\n", kOk});
  UseServer(server);
  Open(WriteNote);
  YControl& form = Last();
  const auto send = [&] { Click(Find(form, "okbutton")); };
  send();
  EXPECT_EQ(ReadMessage("Error"), "You did not specify any note.");
  auto& text = static_cast<YEdit&>(Find(form, "text"));
  text.SetText("Hello");
  send();
  EXPECT_EQ(ReadMessage("Error"),
            "Couldn't connect to Kestova server. Please check your internet connection.");
  // After the failure the form and its text have to remain, so that the next send needs no typing.
  EXPECT_TRUE(form.visible);
  EXPECT_EQ(text.GetText(), "Hello");
  send();
  EXPECT_EQ(ReadMessage("Information"), "Your note has successfully been posted.");
  EXPECT_FALSE(form.visible);
  // Index 1 is the second request, the one that succeeded. Spaces and brackets travel
  // percent-encoded, so %20%28 stands for " (".
  EXPECT_NE(server.TakeRequests()[1].find("text=Hello&subject=YCORVANE%20%28PROG%29"),
            std::string::npos);
}

TEST_F(OnlineThreads, SubmitsWhatIsPlaying) {
  TestServer server({kOk});
  UseServer(server);
  // Gives the current preset a name from the user's own folders, which must not appear in what is
  // submitted.
  plugin.presetManager.SetCurrentPlace({0, "/Client/Vox take 3"});
  Open(SubmitPreset);
  static_cast<YEdit&>(Find(Last(), "name")).SetText("Me");
  Click(Find(Last(), "okbutton"));
  EXPECT_EQ(ReadMessage("Information"), "Your preset has successfully been submitted.");
  const std::string request = server.TakeRequests()[0];
  EXPECT_NE(request.find("text=TESTING%20PRESET%0AName%3A%20Me%0A"), std::string::npos);
  // Documents travel as digits.
  EXPECT_NE(request.find("54455354204D65"), std::string::npos) << "TEST Me";
  EXPECT_EQ(request.find("566F782074616B65"), std::string::npos) << "Vox take";
}

TEST_F(OnlineThreads, TellsWhoHasNoMailProgram) {
  const std::string path = getenv("PATH");
  // With no program to be found on the path, starting a mail client has to fail on any machine.
  setenv("PATH", "/nowhere", 1);
  plugin.mailAddress = "us@example.org";
  Open(WriteMail);
  EXPECT_EQ(ReadMessage("Information"),
            "Could not open your mail client. There is probably none configured in your system.");
  setenv("PATH", path.c_str(), 1);
}

TEST_F(OnlineThreads, LetsTheUserCancel) {
  TestServer server({""});
  UseServer(server);
  Open(CheckForUpdates);
  YControl& progress = Last();
  EXPECT_EQ(progress.caption, "Wait please...");
  Click(Find(progress, "cancel"));
  // Cancelling asks for confirmation, and a question takes no answer right after it appears.
  windows.desktop->Advance(600);
  Click(Find(Last(), "Button0"));
  windows.desktop->Advance(200);
  EXPECT_FALSE(FindCaption("Wait please..."));
  // The request may have been cancelled before it connected; without a connection the server would
  // go on waiting.
  WaitForTheEnd(server);
}

TEST_F(OnlineThreads, ShowsExchangedPresetsInTheOpenWindow) {
  YXMLItem offer("new");
  YXMLItem& preset = offer.AddSubItem("preset");
  preset.SetAttribute("name", "Sent by a friend");
  preset.SetAttribute("ExchangeIndex", "3");
  YMemoryStream packed;
  offer.SaveToCompressedStream(packed);
  const YDataBlock& bytes = packed.GetDataBlock();
  // Passes the size explicitly, because compressed data may contain zero bytes, at which a plain C
  // string would end.
  const std::string answer =
      kOk + std::string(reinterpret_cast<const char*>(bytes.Data()), bytes.Size());
  // The same offer twice: once for opening the preset window and once for the button in the
  // settings, which then finds nothing new.
  TestServer server({answer, answer});
  UseServer(server);
  const auto countPresets = [&] {
    return static_cast<YListBox&>(*FindCaption("Presets")->clientControl->children[1])
        .GetItemCount();
  };
  Caption("presetbutton").Click(false);
  // The exchange is still off, so the list stays empty. This makes the one preset further down
  // attributable to the server.
  EXPECT_EQ(countPresets(), 0);
  FindCaption("Presets")->CancelWindow();

  Open(OpenSettings);
  YControl& general = Find(Last(), "general");
  static_cast<YCheckBox&>(Find(general, "enableonlinepresetexchange")).Toggle();
  windows.desktop->Advance(200);
  FindCaption("Settings")->CancelWindow();
  Caption("presetbutton").Click(false);
  // The window is already open when the answer arrives, so the list has to grow in place; the loop
  // waits up to about five seconds for it.
  for (int i = 0; i < 1000 && countPresets() == 0; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    windows.desktop->Advance(5);
  }
  EXPECT_EQ(countPresets(), 1);
  FindCaption("Presets")->CancelWindow();

  Open(OpenSettings);
  Click(Find(Find(Last(), "general"), "onlinepresetexchangenow"));
  // Position 0 means that the message starts with this sentence; more may follow.
  EXPECT_TRUE(ReadMessage("Information").Find("There are no new presets available.") == 0);
}

TEST_F(OnlineThreads, EndWithTheEditor) {
  TestServer server({""});
  UseServer(server);
  // Makes opening the preset window start a request, so that the editor can be destroyed while it
  // is under way.
  YPluginConfiguration::SetOnlinePresetExchange(true);
  Caption("presetbutton").Click(false);
  plugin.DestroyEditor();
  WaitForTheEnd(server);
}

TEST(ContactCheckNumber, WrapsAround) {
  EXPECT_EQ(YContactCheckNumber(0), "0");
  EXPECT_EQ(YContactCheckNumber(1), YString::FromInteger(YDateTime::GetSystemTime().year));
  // Multiplying by the year exceeds 32 bits, but wrapping takes off multiples of 2^32, which are
  // multiples of 2^30 too. For the year 2025, 2025 * 2^30 leaves 1 * 2^30, so the remainder is 0.
  EXPECT_EQ(YContactCheckNumber(1 << 30).ToInteger() % (1 << 30), 0);
}

}  // namespace
