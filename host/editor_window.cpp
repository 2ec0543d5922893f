#include "host/editor_window.h"

#include <fcntl.h>
#include <png.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

#include "host/plugin.h"

namespace host {

namespace {

template <class T>
using Reply = std::unique_ptr<T, decltype(&std::free)>;

}  // namespace

void Disconnect::operator()(xcb_connection_t* connection) const {
  xcb_disconnect(connection);
}

Display::Display() : connection_(xcb_connect(nullptr, nullptr)) {
  if (!xcb_connection_has_error(connection_.get())) return;
  int ends[2];
  if (pipe(ends) != 0) throw Failure("can't start a display");
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_addclose(&files, ends[0]);
  posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  std::string number = std::to_string(ends[1]);
  // It ends with its last window, so none is left behind when this program is killed.
  std::string words[] = {"Xvfb",         "-displayfd", number, "-screen",   "0",
                         "1920x1080x24", "-nolisten",  "tcp",  "-terminate"};
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  const int error = posix_spawnp(&server_, "Xvfb", &files, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&files);
  close(ends[1]);
  // The server writes the number of its display once it takes connections.
  std::string name = ":";
  for (char c = 0; error == 0 && read(ends[0], &c, 1) == 1 && c != '\n';) name += c;
  close(ends[0]);
  if (error != 0) server_ = 0;
  if (name == ":") throw Failure("there is no display, and Xvfb, which would make one, fails");
  setenv("DISPLAY", name.c_str(), true);
}

Display::~Display() {
  if (server_ == 0) return;
  kill(server_, SIGTERM);
  waitpid(server_, nullptr, 0);
}

EditorWindow::EditorWindow() : connection_(xcb_connect(nullptr, nullptr)) {
  xcb_connection_t* const x = connection_.get();
  if (xcb_connection_has_error(x)) throw Failure("no display answers");
  const xcb_screen_t& screen = *xcb_setup_roots_iterator(xcb_get_setup(x)).data;
  id_ = xcb_generate_id(x);
  const std::uint32_t values[] = {screen.black_pixel, XCB_EVENT_MASK_STRUCTURE_NOTIFY};
  xcb_create_window(x, XCB_COPY_FROM_PARENT, id_, screen.root, 0, 0, 1, 1, 0,
                    XCB_WINDOW_CLASS_INPUT_OUTPUT, screen.root_visual,
                    XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK, values);
  constexpr char title[] = "host";
  xcb_change_property(x, XCB_PROP_MODE_REPLACE, id_, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, 8,
                      sizeof title - 1, title);
  xcb_flush(x);
}

EditorWindow::~EditorWindow() {
  xcb_destroy_window(connection_.get(), id_);
  xcb_flush(connection_.get());
}

void EditorWindow::Resize(Size size) {
  size_ = size;
  const std::uint32_t values[] = {static_cast<std::uint32_t>(std::max(size.width, 1)),
                                  static_cast<std::uint32_t>(std::max(size.height, 1))};
  xcb_configure_window(connection_.get(), id_, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                       values);
  // Whoever asks the server next, on whatever connection, finds the new size.
  std::free(xcb_get_input_focus_reply(connection_.get(), xcb_get_input_focus(connection_.get()),
                                      nullptr));
}

void EditorWindow::Show() {
  xcb_map_window(connection_.get(), id_);
  xcb_flush(connection_.get());
}

int EditorWindow::Descriptor() const {
  return xcb_get_file_descriptor(connection_.get());
}

std::optional<Size> EditorWindow::TakeResize() {
  Size last = size_;
  while (
      const Reply<xcb_generic_event_t> event{xcb_poll_for_event(connection_.get()), &std::free}) {
    if ((event->response_type & 0x7F) != XCB_CONFIGURE_NOTIFY) continue;
    const auto& configured = reinterpret_cast<const xcb_configure_notify_event_t&>(*event);
    last = {configured.width, configured.height};
  }
  if (last == size_) return {};
  size_ = last;
  return last;
}

void EditorWindow::SavePicture(const std::filesystem::path& path) {
  xcb_connection_t* const x = connection_.get();
  const Reply<xcb_get_geometry_reply_t> place{
      xcb_get_geometry_reply(x, xcb_get_geometry(x, id_), nullptr), &std::free};
  if (!place) throw Failure("the editor's window is gone");
  const Reply<xcb_get_image_reply_t> image{
      xcb_get_image_reply(
          x,
          xcb_get_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, id_, 0, 0, place->width, place->height, ~0u),
          nullptr),
      &std::free};
  const std::size_t pixels = std::size_t{place->width} * place->height;
  if (!image || xcb_get_image_data_length(image.get()) != static_cast<int>(4 * pixels)) {
    throw Failure("the editor can't be seen as a whole");
  }
  // Each pixel comes as blue, green, red and a byte without meaning.
  const std::uint8_t* from = xcb_get_image_data(image.get());
  std::vector<std::uint8_t> rows;
  rows.reserve(3 * pixels);
  for (std::size_t i = 0; i < pixels; ++i, from += 4) rows.insert(rows.end(), from, from + 3);
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  png.width = place->width;
  png.height = place->height;
  png.format = PNG_FORMAT_BGR;
  if (!png_image_write_to_file(&png, path.c_str(), 0, rows.data(), 0, nullptr)) {
    throw Failure("can't write " + path.string());
  }
}

}  // namespace host
