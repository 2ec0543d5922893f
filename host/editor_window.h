// The host's window around a plug-in's editor, and a display to show it on.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>

struct xcb_connection_t;

namespace host {

struct Size {
  int width = 0;
  int height = 0;
  friend bool operator==(const Size&, const Size&) = default;
};

struct Disconnect {
  void operator()(xcb_connection_t* connection) const;
};
using Connection = std::unique_ptr<xcb_connection_t, Disconnect>;

/// The user's display, or one in memory where there is none.
class Display {
 public:
  /// Throws Failure when neither can be had.
  Display();
  ~Display();
  Display(const Display&) = delete;
  Display& operator=(const Display&) = delete;

 private:
  /// Some servers start anew, and answer nobody meanwhile, when the last one has left.
  Connection connection_;
  pid_t server_ = 0;  // our own, if any
};

/// A plain window, into which the plug-in puts its editor.
class EditorWindow {
 public:
  EditorWindow();
  ~EditorWindow();
  EditorWindow(const EditorWindow&) = delete;
  EditorWindow& operator=(const EditorWindow&) = delete;

  std::uint32_t Id() const { return id_; }
  void* Handle() const { return reinterpret_cast<void*>(std::uintptr_t{id_}); }
  Size GetSize() const { return size_; }
  void Resize(Size size);
  void Show();
  /// Readable when the desktop has something to tell.
  int Descriptor() const;
  /// The size that the user gave the window since the last call.
  std::optional<Size> TakeResize();
  /// Writes what the window shows now, editor included, as a PNG file.
  void SavePicture(const std::filesystem::path& path);

 private:
  Connection connection_;
  std::uint32_t id_ = 0;
  Size size_{1, 1};
};

}  // namespace host
