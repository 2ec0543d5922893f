/*
 * Tests the desktop for X11 on a real server, with command line tools in the part of the user and
 * small Python programs in the part of hosts. Our windows live on the thread of the test, so
 * whoever waits for a program or an event has to keep stepping the desktop; Do, WaitFor and
 * TakeUntil see to that. Where events are meant to pile up unhandled, the tests call std::system
 * instead. Expected events are cut from the front of the shared log, and what came after them
 * stays for the next check.
 */
#include <gmock/gmock.h>
#include <poll.h>
#include <xcb/xcb.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <thread>

#include "platform/recorder.h"
#include "support/display.h"

using namespace plat;

namespace {

class X11DesktopTest : public testing::Test {
 protected:
  // The tests use the desktop without asking, and a failure here keeps their bodies from running.
  void SetUp() override { ASSERT_NE(desktop, nullptr); }

  void Open(Recorder& recorder, const Box& box) {
    recorder.window = desktop->Open(recorder, u"Our window", box, false);
  }
  void OpenActive(Recorder& recorder, const Box& box) {
    Open(recorder, box);
    recorder.window->Show(true);
    recorder.window->Activate();
    const std::string native = std::to_string(recorder.window->GetNative()) + "\n";
    // Asks the server, not our desktop, who has the focus, because keys sent by xdotool go there.
    // Until then they could land elsewhere.
    EXPECT_TRUE(WaitFor([&] { return Do("xdotool getwindowfocus 2>&1") == native; }));
    log.clear();
  }

  template <class Condition>
  bool WaitFor(Condition condition) {
    // Ten seconds in milliseconds, after which a condition that never comes true fails the test
    // instead of hanging it.
    const int64_t end = desktop->GetTime() + 10'000;
    while (!condition()) {
      if (desktop->GetTime() > end) return false;
      desktop->Step(10);
    }
    return true;
  }
  /// Runs a command while our windows live on, and answers what it has printed.
  std::string Do(const std::string& command) {
    std::string output;
    std::atomic<bool> isDone = false;
    // Reading the pipe blocks until the program ends, and the program may itself be waiting for an
    // answer from our windows. Hence the reading is done on a thread of its own while this one
    // keeps stepping.
    std::thread program([&] {
      std::FILE* pipe = popen(command.c_str(), "r");
      char block[4096];
      while (const size_t size = std::fread(block, 1, sizeof block, pipe))
        output.append(block, size);
      pclose(pipe);
      // Set after the last output has been appended, and the join below makes it complete for the
      // caller.
      isDone = true;
    });
    while (!isDone) desktop->Step(5);
    program.join();
    return output;
  }
  /// What a window has heard up to an event, which it may still have to wait for.
  std::string TakeUntil(const std::string& last) {
    size_t place = log.npos;
    // The line end belongs to the search, so that "a key up 1" is not found in "a key up 13".
    if (!WaitFor([&] { return (place = log.find(last + "\n")) != log.npos; })) {
      // Returns what was heard with a note, so that a failed comparison prints both.
      return std::exchange(log, {}) + "but not: " + last;
    }
    const std::string heard = log.substr(0, place + last.size() + 1);
    log.erase(0, heard.size());
    return heard;
  }
  uint32_t GetPixel(int x, int y) {
    // Lets pending painting reach the server before the screen is read.
    while (desktop->Step(0) != Desktop::Item::None) {
    }
    // A connection of its own reads the root window, and thus what is really on the screen,
    // whatever our desktop believes.
    xcb_connection_t* connection = xcb_connect(nullptr, nullptr);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_get_image_reply_t* image = xcb_get_image_reply(
        connection,
        xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, root, static_cast<int16_t>(x),
                      static_cast<int16_t>(y), 1, 1, ~0u),
        nullptr);
    // The top byte carries no colour, so it is cut off to compare with values such as 0x204060.
    const uint32_t pixel = *reinterpret_cast<const uint32_t*>(xcb_get_image_data(image)) & 0xFFFFFF;
    std::free(image);
    xcb_disconnect(connection);
    return pixel;
  }

  // Comes before the desktop, which connects to it when opened, and so outlives it. The recorders
  // with their windows go first of all.
  const TestDisplay display;
  std::unique_ptr<Desktop> desktop = Desktop::OpenX11();
  std::string log;
  Recorder a{"a", log, 0x204060}, b{"b", log, 0x604020};
};

TEST_F(X11DesktopTest, ShowsWindowsWhereTheyBelong) {
  Open(a, {759, 389, 400, 300});
  // A window that has been opened but not shown is not yet known to the window manager.
  EXPECT_EQ(Do("wmctrl -l"), "");
  a.window.reset();
  OpenActive(a, {759, 389, 400, 300});
  const std::string place = Do("xdotool search --name 'Our window' getwindowgeometry");
  EXPECT_NE(place.find("759,389"), place.npos) << place;
  EXPECT_NE(place.find("400x300"), place.npos) << place;
  EXPECT_EQ(GetPixel(759, 389), 0x204060u);
  // The pixel to the left still belongs to the empty screen, so the window is not shifted by a
  // frame.
  EXPECT_EQ(GetPixel(758, 389), 0u);

  // The window manager answers late, but the window follows none of its echoes.
  for (int step = 0; step < 100; ++step) {
    a.window->Place({700 + step, 300, 300 + 2 * step, 200 + step});
    desktop->Step(1);
    EXPECT_EQ(a.window->GetBox(), (Box{700 + step, 300, 300 + 2 * step, 200 + step}));
  }
  // The last step, 99, leaves the box {799, 300, 498, 299}, whose bottom right pixel is 497 and
  // 298 further on.
  EXPECT_TRUE(WaitFor([this] { return GetPixel(799 + 497, 300 + 298) == 0x204060; }));
  // Sizes that we set ourselves are not reported back, unlike the one that wmctrl sets next.
  EXPECT_EQ(log, "");
  Do("wmctrl -r 'Our window' -e 0,10,20,333,222");
  TakeUntil("a size 333x222");
  EXPECT_EQ(a.window->GetBox(), (Box{10, 20, 333, 222}));
  Do("wmctrl -c 'Our window'");
  EXPECT_EQ(TakeUntil("a close"), "a close\n");
}

TEST_F(X11DesktopTest, HearsMouseAndKeyboard) {
  OpenActive(a, {100, 100, 400, 300});
  // The host is busy, and hears of it all when the user is through.
  EXPECT_EQ(std::system("xdotool mousemove 150 160 click 1 click 1 click 4 key a shift+b Return"),
            0);
  // X reports a turn of the wheel as button 4, which becomes a delta of 120. Shift counts as held
  // in its own key down, but no longer in its key up.
  EXPECT_EQ(TakeUntil("a key up 13"),
            "a move 50,60\na down1 50,60 held1\na up1 50,60\na double1 50,60 held1\na up1 50,60\n"
            "a wheel120 50,60\na key 65\na char 97\na key up 65\n"
            "a key 16 held64\na key 66 held64\na char 66 held64\na key up 16\na key up 66\n"
            "a key 13\na char 13\na key up 13\n");
  // The server repeats a key that is held for a second. Repeats arrive as further downs without an
  // up in between.
  Do("xdotool keydown Down sleep 1 keyup Down");
  const std::string heard = TakeUntil("a key up 40");
  EXPECT_EQ(heard.find("a key 40\na key 40\n"), 0u) << heard;

  // Its first click and its first key close a window. The others were for nobody else.
  Open(b, {600, 100, 100, 100});
  b.window->SetOwner(a.window->GetNative());
  // Closes the window on the first half of each input below, while the second half is already on
  // its way to it.
  b.then = [this](const std::string& event) {
    if (event == "up1 50,50" || event == "key 13") b.window->Show(false);
  };
  for (const std::string input : {"mousemove 650 150 click 1 click 1", "key Return key b"}) {
    b.window->Show(true);
    b.window->Activate();
    const std::string native = std::to_string(b.window->GetNative()) + "\n";
    EXPECT_TRUE(WaitFor([&] { return Do("xdotool getwindowfocus") == native; }));
    log.clear();
    EXPECT_EQ(std::system(("xdotool " + input).c_str()), 0);
    TakeUntil("a focus other");
    Do("xdotool key z");
    // Starts right after a has got the focus, so a leftover second click or "b" would stand before
    // the "z" and fail the comparison.
    EXPECT_EQ(TakeUntil("a key up 90"), "a key 90\na char 122\na key up 90\n");
  }
}

TEST_F(X11DesktopTest, TypesWhatTheLayoutOfTheUserSays) {
  // A language that has no table of composed characters.
  setenv("LC_ALL", "en_DE.UTF-8", true);
  const auto type = [this](const std::string& layout, const std::string& keys) {
    Do("setxkbmap " + layout);
    // Opens a new desktop so that it starts out with the layout and locale just set.
    desktop = Desktop::OpenX11();
    OpenActive(a, {100, 100, 400, 300});
    a.typed.clear();
    Do("xdotool key " + keys + " Escape");
    const std::string heard = TakeUntil("a key up 27");
    // The next call replaces the desktop, and the window must not outlive the one it came from.
    a.window.reset();
    // Removes the character of the closing Escape, which was pressed to tell when the typing is
    // through.
    a.typed.pop_back();
    return heard;
  };
  // The Shift between the accent and the "o" must not break up the pair. Caps Lock is pressed
  // twice and so is off again, or the letter would be a capital.
  type("es", "dead_acute a Shift_L Control_L Caps_Lock Caps_Lock dead_acute Shift_L o");
  EXPECT_EQ(a.typed, u"áó");
  type("us -option compose:menu", "Multi_key quotedbl u Shift_L");
  EXPECT_EQ(a.typed, u"ü");
  // Letters that are no Latin ones, some with signs above them: Ctrl+A, Ctrl+C, Ctrl+V.
  const std::string heard = type("ara", "ctrl+38 ctrl+54 ctrl+55");
  // xdotool takes these numbers as places on the keyboard. The Arabic letters there must still be
  // reported as 65, 67 and 86, the codes of the Latin letters, with Ctrl as 16.
  for (const char* key : {"a key 65 held16\n", "a key 67 held16\n", "a key 86 held16\n"}) {
    EXPECT_THAT(heard, testing::HasSubstr(key));
  }
  unsetenv("LC_ALL");
}

TEST_F(X11DesktopTest, TellsTheLoopsOfHostsWhenToCall) {
  OpenActive(a, {100, 100, 400, 300});
  // Hosts with a loop of their own watch the descriptor, so it has to be readable whenever there
  // is something for Step to do.
  const auto isReadable = [this](int milliseconds) {
    pollfd waiting = {a.window->GetDescriptor(), POLLIN, 0};
    return poll(&waiting, 1, milliseconds) == 1;
  };
  const auto callUntilNone = [this] {
    while (desktop->Step(0) != Desktop::Item::None) {
    }
  };
  const std::function<void()> causes[] = {
      [this] { a.window->SetTimer(1, 20); }, [this] { a.window->InvalidateAll(); },
      [this] { a.window->Post(1, 2); },
      // An answer from the server brings along what has happened before it.
      [this] {
        EXPECT_EQ(std::system("xdotool mousemove 110 110 mousemove 120 120"), 0);
        // Waiting for the reply also reads the moves from the socket into the queue of the
        // library. The socket is then empty although events are left to handle.
        desktop->GetPointer();
      }};
  for (const auto& cause : causes) {
    // Starts from nothing to do, so that what becomes readable below is due to the cause alone.
    callUntilNone();
    EXPECT_FALSE(isReadable(0));
    cause();
    EXPECT_TRUE(isReadable(5000));
    callUntilNone();
    // Otherwise the timer of the first cause would make the descriptor readable in later rounds.
    a.window->SetTimer(1, 0);
  }
  // Of the two moves just the last is heard, at 120 - 100 = 20.
  EXPECT_EQ(log, "a timer 1\na message 1,2\na move 20,20\n");
  Open(b, {100, 100, 400, 300});
  EXPECT_NE(a.window->GetDescriptor(), b.window->GetDescriptor());
}

// A host with a frame that can contain a foreign window. Its first line gives the frame's handle
// and place and the handle of a widget beside it; afterwards it prints a line for each key that it
// hears. Flushing matters, as the test waits for those lines at the other end of a pipe.
constexpr const char* kHost = R"(/usr/bin/python3 -c '
import tkinter
host = tkinter.Tk()
host.title("Host")
host.geometry("600x400+200+150")
frame = tkinter.Frame(host, container=True, width=320, height=200)
frame.pack(pady=20)
beside = tkinter.Frame(host, width=10, height=10)
beside.pack()
host.bind("<Key>", lambda event: print("host", event.keysym, flush=True))
host.update()
host.focus_force()
print(frame.winfo_id(), frame.winfo_rootx(), frame.winfo_rooty(), beside.winfo_id(), flush=True)
host.mainloop()
')";

TEST_F(X11DesktopTest, LivesInTheWindowsOfHosts) {
  Open(a, {0, 0, 200, 100});
  // The second turn embeds the same window object again after the first host has taken the native
  // one with it.
  for (int turn = 0; turn < 2; ++turn) {
    Program host(kHost);
    NativeWindow frame;
    int x, y;
    std::string beside;
    std::istringstream(host.ReadLine()) >> frame >> x >> y >> beside;
    a.window->Embed(frame);
    a.window->Place({0, 0, 320, 200});
    a.window->Show(true);
    EXPECT_TRUE(WaitFor([&] { return GetPixel(x + 319, y + 199) == 0x204060; }));
    // Placed at 0,0 within the frame, but the box is told in screen coordinates.
    EXPECT_EQ(a.window->GetBox(), (Box{x, y, 320, 200}));
    EXPECT_EQ(desktop->GetTitleAt({x, y}), u"Host");

    // The window manager looks at each press before we get it, and keys may overtake it.
    const std::string there = std::to_string(x + 5) + " " + std::to_string(y + 5);
    const auto beginDrag = [&] {
      Do("xdotool mousemove " + there + " mousedown 1");
      // Leaves out the word before the button, since the press may count as "down1" or "double1"
      // depending on the click before.
      TakeUntil("1 5,5 held1");
      a.window->Capture(true);
    };

    // Only somebody who types takes the keys away from the host.
    Do("xdotool mousemove " + there + " click 1");
    EXPECT_EQ(TakeUntil("a up1 5,5"), "a move 5,5\na down1 5,5 held1\na up1 5,5\n");
    a.window->Activate();
    Do("xdotool key space");
    // Activating an embedded window without typing leaves the keyboard with the host.
    EXPECT_EQ(host.ReadLine(), "host space\n");
    // But whoever asks for help means what lies under the mouse.
    Do("xdotool key 67");  // F1, by its place: by its name, some layouts add Alt
    EXPECT_EQ(TakeUntil("a key up 112"), "a focus\na key 112\na key up 112\n");
    // Many hosts keep the focus in a window beside ours.
    const std::string focus = Do("xdotool getwindowfocus");
    Do("xdotool windowfocus --sync " + beside + " key 67");
    EXPECT_EQ(TakeUntil("a key up 112"), "a key 112\na key up 112\n");
    // So do those that take back a drag, as long as there is one.
    beginDrag();
    // Moves 20 to the left, from 5 to -15 and so out of our window, where just the capture still
    // leads the keys to us.
    Do("xdotool mousemove_relative -- -20 0 key Escape key BackSpace");
    EXPECT_THAT(
        TakeUntil("a key up 8"),
        testing::EndsWith("a key 27\na char 27\na key up 27\na key 8\na char 8\na key up 8\n"));
    a.window->Capture(false);
    Do("xdotool mouseup 1 key Escape");
    EXPECT_EQ(host.ReadLine(), "host Escape\n");
    // Elsewhere the key stays the host's own.
    Do("xdotool key 67");
    EXPECT_EQ(host.ReadLine(), "host F1\n");
    Do("xdotool mousemove_relative 20 0 windowfocus --sync " + focus);
    log.clear();
    // And what is selected there is deleted, not what the host has selected.
    Do("xdotool key Delete");
    EXPECT_EQ(host.ReadLine(), "host Delete\n");
    a.window->SetSelecting(true);
    Do("xdotool key Delete key ctrl+a");
    // The Ctrl key alone still goes to the host. Delete and Ctrl+A are what a selection claims,
    // and neither gives a character.
    EXPECT_EQ(host.ReadLine(), "host Control_L\n");
    EXPECT_THAT(TakeUntil("a key up 65"),
                testing::StartsWith("a key 46\na key up 46\na key 65 held16\n"));
    a.window->SetSelecting(false);
    // The same key where no layout has an "a".
    Do("setxkbmap ara");
    a.window->SetSelecting(true);
    // Key 38 is where a US keyboard has its "A".
    Do("xdotool key ctrl+38");
    EXPECT_EQ(host.ReadLine(), "host Control_L\n");
    EXPECT_THAT(TakeUntil("a key up 65"), testing::StartsWith("a key 65 held16\n"));
    a.window->SetSelecting(false);
    Do("setxkbmap us");
    a.window->SetTyping(true);
    Do("xdotool key y");
    EXPECT_EQ(TakeUntil("a key up 89"), "a key 89\na char 121\na key up 89\n");
    a.window->SetTyping(false);
    Do("xdotool key z");
    EXPECT_EQ(host.ReadLine(), "host z\n");

    // It hides its window during a drag, and the button is released elsewhere. The window is found
    // before that, since no other may vanish while xdotool searches.
    std::string window = Do("xdotool search --name '^Host$'");
    // Cuts the line end, which would otherwise split the commands built from it.
    window.pop_back();
    const std::string hide = "windowunmap --sync " + window, show = "windowmap --sync " + window;
    beginDrag();
    Do("xdotool " + hide);
    EXPECT_THAT(TakeUntil("a capture lost"), testing::EndsWith("a capture lost\n"));
    Do("xdotool mouseup 1 " + show);
    Do("xdotool windowfocus --sync " + beside + " key Escape");
    EXPECT_EQ(host.ReadLine(), "host Escape\n");

    // The same while we are busy.
    beginDrag();
    // Hiding, releasing and showing again are over before our loop sees the first of it.
    EXPECT_EQ(std::system(("xdotool " + hide + " mouseup 1 " + show).c_str()), 0);
    while (desktop->Step(0) != Desktop::Item::None) {
    }
    log.clear();
    Do("xdotool mousemove_relative 1 1");
    // The loss is told with the next move, which shows that the button is no longer held.
    EXPECT_EQ(TakeUntil("a move 6,6"), "a capture lost\na move 6,6\n");

    // The host destroys its window first, and ours with it.
    Do("wmctrl -c Host");
    EXPECT_EQ(TakeUntil("a blur"), "a blur\n");
    EXPECT_EQ(a.window->GetNative(), 0u);
    // Takes the pointer away, so that the next turn hears a move to 5,5 again.
    Do("xdotool mousemove 1 1");
  }
}

TEST_F(X11DesktopTest, GivesMenusTheMouseAndTheKeys) {
  Program host(kHost);
  // Waits until the host is up and has taken the focus, or it could take it from our window later.
  host.ReadLine();
  OpenActive(a, {900, 100, 400, 300});
  b.then = [this](const std::string& event) {
    if (event.starts_with("blur")) b.window->Show(false);
  };
  Open(b, {1000, 200, 100, 300});
  b.window->SetOwner(a.window->GetNative());
  b.window->SetPopup(true);
  const auto openMenu = [this] {
    a.window->Activate();
    b.window->Show(true);
    b.window->Activate();
    log.clear();
  };
  openMenu();
  Do("xdotool mousemove 1005 205 click 1 key Escape");
  EXPECT_EQ(TakeUntil("b key up 27"),
            "b move 5,5\nb down1 5,5 held1\nb up1 5,5\nb key 27\nb char 27\nb key up 27\n");
  // Presses elsewhere close the menu and arrive all the same, in our windows and in others.
  Do("xdotool mousemove 905 105 click 1");
  EXPECT_EQ(TakeUntil("a up1 5,5"), "a move 5,5\nb blur other\na down1 5,5 held1\na up1 5,5\n");
  openMenu();
  Do("xdotool mousemove 210 400 click 1");
  // The point lies in the host's window, from 200,150 on, so no window of ours gets the focus and
  // " other" is missing.
  EXPECT_EQ(TakeUntil("b blur"), "b blur\n");
  Do("xdotool key q");
  // The press has reached the host as well and brought the keyboard back to it.
  EXPECT_EQ(host.ReadLine(), "host q\n");
}

TEST_F(X11DesktopTest, HidesMenusAndDialogsWithTheirHost) {
  Program host(kHost);
  NativeWindow frame;
  std::istringstream(host.ReadLine()) >> frame;
  Recorder editor("editor", log), late("late", log);
  Open(editor, {0, 0, 320, 200});
  editor.window->Embed(frame);
  editor.window->Show(true);
  // Builds a chain of owners: the dialog belongs to the embedded editor, and the menu and the late
  // dialog belong to the dialog.
  const auto open = [this](Recorder& recorder, const Recorder& owner, const Box& box) {
    Open(recorder, box);
    recorder.window->SetOwner(owner.window->GetNative());
    recorder.window->Show(true);
    recorder.window->Activate();
  };
  // Asks the server what can be seen, while IsShown tells what we have asked for. The two differ
  // as long as the host is hidden.
  const auto isThere = [this](const Recorder& recorder) {
    const std::string native = std::to_string(recorder.window->GetNative()) + "\n";
    return Do("xdotool search --onlyvisible 'Our window' 2>&1").find(native) != std::string::npos;
  };
  open(a, editor, {900, 100, 400, 300});
  for (const char* hide : {"xdotool windowminimize ", "xdotool windowunmap "}) {
    b.then = [this](const std::string& event) {
      if (event.starts_with("blur")) b.window->Show(false);
    };
    Open(b, {1000, 200, 100, 300});
    b.window->SetOwner(a.window->GetNative());
    b.window->SetPopup(true);
    b.window->Show(true);
    EXPECT_TRUE(WaitFor([&] { return isThere(a) && isThere(b); }));
    const std::string window = Do("xdotool search --name '^Host$'");
    Do(hide + window);
    // The menu is closed for good by its own handler, whereas the dialog is just out of sight and
    // returns with the host.
    EXPECT_TRUE(WaitFor([&] { return !isThere(a) && !b.window->IsShown(); })) << hide;
    // What comes up meanwhile waits, too. Nobody has closed anything.
    open(late, a, {900, 500, 100, 100});
    EXPECT_FALSE(isThere(late));
    EXPECT_TRUE(a.window->IsShown() && late.window->IsShown());
    Do("xdotool windowmap " + window);
    EXPECT_TRUE(WaitFor([&] { return isThere(a) && isThere(late); })) << hide;
    EXPECT_EQ(a.window->GetBox(), (Box{900, 100, 400, 300}));
    EXPECT_TRUE(WaitFor([this] { return GetPixel(901, 101) == 0x204060; }));
  }
  // One that belongs to somebody else now has nothing to do with this host any more.
  a.window->SetOwner(0);
  Do("xdotool search --name '^Host$' windowunmap");
  // The late dialog is expected to go with the host all the same, though its owner has just been
  // released from it.
  EXPECT_TRUE(WaitFor([&] { return !isThere(late); }));
  EXPECT_TRUE(isThere(a));
}

/// Most hosts mark the windows of plug-ins as tools of their main one.
constexpr const char* kHostWithTool = R"(/usr/bin/python3 -c '
import tkinter
host = tkinter.Tk()
host.geometry("600x400+200+150")
tool = tkinter.Toplevel(host, container=True, width=320, height=200)
tool.title("Tool")
tool.transient(host)
tool.wm_attributes("-type", "utility")
tool.update()
print(tool.winfo_id(), flush=True)
host.mainloop()
')";

TEST_F(X11DesktopTest, GivesTheKeyboardBackToThePluginsWindow) {
  Program host(kHostWithTool);
  NativeWindow tool;
  std::istringstream(host.ReadLine()) >> tool;
  Recorder editor("editor", log);
  Open(editor, {0, 0, 320, 200});
  editor.window->Embed(tool);
  editor.window->Show(true);
  // Waits for the title of the focused window, hence the different titles below.
  const auto isActive = [this](const std::string& title) {
    return WaitFor([&] { return Do("xdotool getwindowfocus getwindowname 2>&1") == title + "\n"; });
  };
  Open(a, {900, 100, 400, 300});
  a.window->SetTitle(u"Dialog");
  a.window->SetOwner(editor.window->GetNative());
  Open(b, {1000, 200, 100, 100});
  b.window->SetTitle(u"Question");
  b.window->SetOwner(a.window->GetNative());
  a.window->Show(true);
  a.window->Activate();
  EXPECT_TRUE(isActive("Dialog"));
  b.window->Show(true);
  b.window->Activate();
  EXPECT_TRUE(isActive("Question"));
  b.window->Show(false);
  EXPECT_TRUE(isActive("Dialog"));
  a.window->Show(false);
  // The last dialog returns the focus to the tool window that contains the editor, not to the main
  // window of the host.
  EXPECT_TRUE(isActive("Tool"));
}

TEST_F(X11DesktopTest, ExchangesMegabytesThroughTheClipboard) {
  // Stays open throughout, because some window of ours has to be shown to answer other programs,
  // even after a is gone.
  OpenActive(b, {0, 0, 10, 10});
  Open(a, {100, 100, 400, 300});
  a.window->Show(true);
  // Each piece has 16 units in UTF-16, with a surrogate pair among them, and 23 bytes in UTF-8. So
  // 312500 pieces make exactly 5 million units and about 7.2 million bytes to send.
  std::u16string text;
  while (text.size() < 5'000'000) text += u"0123456789äöü€\xD834\xDD1E";
  desktop->CopyText(text);
  EXPECT_EQ(desktop->PasteText(), text);
  a.window.reset();
  // The process number keeps runs at the same time from sharing a file.
  const std::string file = testing::TempDir() + "clipboard" + std::to_string(getpid());
  Do("xclip -selection clipboard -o > " + file);
  // xclip stays in the background to serve the clipboard. Were its output not redirected, it would
  // hold the pipe open and Do would wait on.
  Do("xclip -selection clipboard -i " + file + " > /dev/null 2>&1");
  EXPECT_EQ(desktop->PasteText(), text);
  std::remove(file.c_str());

  desktop->Copy("Our format", Bytes(3, std::byte{'x'}));
  EXPECT_EQ(Do("xclip -selection clipboard -t 'Our format' -o"), "xxx");
  // A copy replaces the whole clipboard, so the text from before is gone.
  EXPECT_EQ(desktop->PasteText(), std::nullopt);
  // Without any window nobody would answer, and others would hang.
  b.window->Show(false);
  EXPECT_EQ(Do("xclip -selection clipboard -t 'Our format' -o 2>/dev/null"), "");
  EXPECT_EQ(desktop->Paste("Our format"), Bytes(3, std::byte{'x'}));
}

TEST_F(X11DesktopTest, PastesWhatTheHostHasCopiedOnTheSameThread) {
  OpenActive(a, {100, 100, 400, 300});
  a.window->SetTyping(true);
  const std::unique_ptr<Desktop> host = Desktop::OpenX11();
  b.window = host->Open(b, u"Host", {600, 100, 100, 100}, false);
  b.window->Show(true);
  for (const char16_t* text : {u"first", u"second"}) {
    host->CopyText(text);
    // From the copying to the pasting a user takes longer.
    for (int step = 0; step < 50; ++step) {
      // Both desktops share this thread, so each can answer the other just while it is being
      // stepped.
      host->Step(2);
      desktop->Step(2);
    }
    // Nobody steps the host during this call, so waiting here for its answer would be in vain.
    EXPECT_EQ(desktop->PasteText(), text);
  }
  // As does another plug-in in the same host.
  host->Copy("Our format", Bytes(3, std::byte{'x'}));
  // Here not even a step lies between copying and pasting.
  EXPECT_EQ(desktop->Paste("Our format"), Bytes(3, std::byte{'x'}));
  host->CopyText(u"third");
  EXPECT_EQ(desktop->Paste("Our format"), std::nullopt);
  // The window belongs to the local host desktop, which is destroyed before the recorders of the
  // fixture.
  b.window.reset();
}

}  // namespace
