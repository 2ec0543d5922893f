#pragma once

#include <functional>
#include <list>
#include <optional>
#include <span>

#include "platform/desktop.h"
#include "platform/desktop/x11_connection.h"

namespace plat {

/// The clipboard, and data that is dropped on windows. X keeps no copy: who copies something hands
/// it out himself whenever somebody pastes, in pieces when it is large.
class X11Clipboard {
 public:
  explicit X11Clipboard(X11Connection& connection);

  void Copy(std::string_view format, Bytes data);
  void CopyText(std::u16string_view text);
  /// Null when there is nothing of this kind.
  std::optional<Bytes> Paste(std::string_view format);
  std::optional<std::u16string> PasteText();

  /// While somebody is typing, text is fetched before it is needed. The host's own windows may have
  /// copied it, and they can't answer while this thread waits for them.
  void FetchAhead(bool isTyping);
  /// Gives everything that was copied to the desktop's clipboard manager, since nobody will be here
  /// to hand it out, and programs that paste would hang.
  void HandOver();

  /// What a window has been offered by dragging.
  std::optional<Bytes> TakeDropped(std::string_view format, xcb_timestamp_t time);

  /// Whether the event was about the clipboard.
  bool Handle(const xcb_generic_event_t& event);

 private:
  struct Offer {
    xcb_atom_t type;
    std::shared_ptr<const Bytes> data;
  };
  /// Data on its way to somebody else.
  struct Transfer {
    xcb_window_t to;
    xcb_atom_t property;
    Offer offer;
    size_t sent;
  };
  /// Data on its way to us.
  struct Fetch {
    xcb_atom_t selection = XCB_ATOM_NONE;
    xcb_atom_t property = XCB_ATOM_NONE;
    enum State { None, Asked, Growing, Done, Refused } state = None;
    Bytes data;
  };

  /// Events of others, kept while this thread waits for those of the clipboard.
  struct Others {
    explicit Others(X11Connection& connection) : x(connection) {}
    ~Others();
    X11Connection& x;
    std::vector<Event> events;
  };

  void Own(std::vector<Offer> offers);
  /// 0 when nobody has the clipboard, or we.
  xcb_window_t GetOtherOwner();
  std::optional<Bytes> GetOwn(xcb_atom_t type) const;
  void Ask(Fetch& fetch, xcb_atom_t selection, std::string_view type, std::string_view property,
           xcb_timestamp_t time);
  std::optional<Bytes> Take(xcb_atom_t selection, std::string_view type, xcb_timestamp_t time);
  /// Whether there was anything for the clipboard.
  bool HandleWaiting(Others& others);
  /// False when the other side has been silent for too many milliseconds.
  bool ServeUntil(const std::function<bool()>& isDone, int patience);

  void Answer(const xcb_selection_request_event_t& request);
  void SetData(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
               std::span<const std::byte> data);
  bool Give(xcb_window_t to, xcb_atom_t property, xcb_atom_t type);
  void Continue(const xcb_property_notify_event_t& event);
  void Receive(Fetch& fetch, bool isFirst);

  X11Connection& x_;
  const xcb_atom_t clipboard_;
  xcb_window_t window_;  // never shown; owns what is copied
  uint8_t ownerEvent_ = 0;
  bool isOwner_ = false;
  xcb_timestamp_t time_ = XCB_CURRENT_TIME;  // since when it owns
  std::vector<Offer> offers_;
  std::list<Transfer> transfers_;
  Fetch fetch_;
  Fetch text_;  // stays until somebody copies something else
  bool isTyping_ = false;
};

}  // namespace plat
