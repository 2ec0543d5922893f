/*
 * Stands in for the owner of a window and turns what it hears into lines of text. Apart from
 * painting, which is collected in a list, the events end up in Note, which appends the recorder's
 * name and the event to a log that several recorders can share. A test creates the recorder first
 * and then stores the window opened for it.
 */
#pragma once

#include <functional>
#include <sstream>
#include <string>
#include <vector>

#include "platform/desktop.h"

/// Paints its window in one colour and writes down what it hears.
class Recorder : public plat::Sink {
 public:
  Recorder(std::string recorderName, std::string& recorderLog, uint32_t windowColor = 0xFF808080)
      : name(std::move(recorderName)), color(windowColor), log_(recorderLog) {}

  std::unique_ptr<plat::Window> window;
  std::string name;
  uint32_t color;
  std::vector<plat::Box> painted;
  std::u16string typed;
  std::vector<std::string> dropped;
  /// Runs after each event that has been written down.
  std::function<void(const std::string& event)> then;

  void OnPaint(plat::Box part) override {
    painted.push_back(part);
    const plat::Box box = window->GetBox();
    // Fills an image of the whole window, whatever the part, because Present takes the part in
    // window coordinates. The window must have been stored by then.
    const std::vector<uint32_t> pixels(static_cast<size_t>(box.w) * box.h, color);
    window->Present({pixels.data(), {box.w, box.h}}, part);
  }
  void OnResize(plat::Size size) override { Note("size ", size.w, "x", size.h); }
  void OnMaximizeRequest() override { Note("maximize"); }
  void OnCloseRequest() override { Note("close"); }
  void OnFocus(bool got, plat::Window* other) override {
    Note(got ? "focus" : "blur", other ? " other" : "");
  }
  void OnCaptureLost() override { Note("capture lost"); }
  void OnPointerLeave() override { Note("leave"); }
  bool OnMouse(const plat::Mouse& mouse) override {
    // Indexed by the kind, so the order has to follow that of the enumeration. The first three are
    // those with a button.
    constexpr const char* kKinds[] = {"down", "up", "double", "move", "wheel"};
    std::ostringstream text;
    text << kKinds[mouse.kind];
    if (mouse.kind < plat::Mouse::Move) text << static_cast<int>(mouse.button);
    if (mouse.kind == plat::Mouse::Wheel) text << mouse.delta;
    Note(text.str(), " ", mouse.at.x, ",", mouse.at.y, TellHeld(mouse.held));
    return true;
  }
  bool OnKey(bool down, int virtualKey, uint8_t held) override {
    Note(down ? "key " : "key up ", virtualKey, TellHeld(held));
    return true;
  }
  bool OnCharacter(char16_t character, uint8_t held) override {
    typed += character;
    Note("char ", static_cast<int>(character), TellHeld(held));
    return true;
  }
  void OnTimer(uintptr_t id) override { Note("timer ", id); }
  void OnMessage(unsigned number, uintptr_t value) override {
    Note("message ", number, ",", value);
  }
  bool OnDrop(const std::vector<std::string>& paths) override {
    dropped = paths;
    Note("drop ", paths.size());
    return true;
  }

 private:
  static std::string TellHeld(uint8_t held) {
    // Adds nothing when nothing is held, so 1 gives " held1" and 0 an empty string.
    return held ? " held" + std::to_string(held) : std::string();
  }
  template <class... Words>
  void Note(const Words&... words) {
    std::ostringstream text;
    (text << ... << words);
    log_ += name + " " + text.str() + "\n";
    // Comes last, since the callback may destroy the window or cause further events, which then
    // follow this line in the log. It gets the text without name and line end, such as "blur
    // other".
    if (then) then(text.str());
  }

  // Belongs to the test and has to outlive the recorder.
  std::string& log_;
};
