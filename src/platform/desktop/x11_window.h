#pragma once

#include <deque>
#include <optional>

#include "platform/desktop/carrier.h"
#include "platform/desktop/x11_connection.h"

namespace plat {

class X11Desktop;

class X11Window final : public WindowCarrier {
 public:
  X11Window(X11Desktop& desktop, Sink& sink, std::u16string_view title, const Box& box,
            bool taskButton);
  ~X11Window() override;

  NativeWindow GetNative() const override { return window_; }
  int GetDescriptor() override;
  void Embed(NativeWindow parent) override;
  void SetOwner(NativeWindow owner) override;
  void SetPopup(bool popup) override;
  void SetTitle(std::u16string_view title) override;
  Box GetBox() const override;
  void SetLimits(Size smallest, Size largest) override;
  void SetShape(std::span<const Box> parts) override;
  void Minimize(bool minimize) override;
  bool IsMinimized() const override;
  void SetCursor(const Cursor& cursor) override;
  void AcceptDrops(bool accept) override;
  void Present(const Image& image, const Box& part) override;

  // ---- For the desktop

  bool IsEmbedded() const { return host_ != 0; }
  xcb_window_t GetHost() const { return host_; }
  bool IsPopup() const { return isPopup_; }
  bool IsTyping() const { return isTyping_; }
  /// In its own coordinates.
  bool Covers(Point point) const { return Box{0, 0, box_.w, box_.h}.Contains(point); }
  using WindowCarrier::GetOwner;
  /// It shall have the keyboard, but isn't on the screen yet.
  bool IsWaitingForFocus() const { return isWaitingForFocus_; }
  Sink& GetSink() { return sink_; }

  /// The host's outermost window, with which this one comes and goes; 0 is none.
  xcb_window_t GetFollowed() const { return followed_; }
  void FollowHost(bool isMapped);

  /// Sends what waits for the next picture: the place, and that the window shall appear.
  void SendPlace();
  /// Handles what has happened to the native window; false when there is nothing to tell.
  bool Handle(const xcb_generic_event_t& event);

 private:
  /// A place that was asked for, and that the server may still talk about.
  struct Request {
    Box box;
    int64_t time;
  };

  void Create();
  void Destroy();
  void Describe();
  void DescribeSize();
  void SendShape();
  void SelectEvents();
  void GrabKeys();
  void TakeFocus();
  void AskForFocus(xcb_window_t winner, xcb_window_t loser);
  xcb_window_t FindHeir();
  void SetGround(const Image& image);
  bool HandleConfigure(const xcb_configure_notify_event_t& event);
  bool HandleMessage(const xcb_client_message_event_t& event);

  void ShowNative(bool show) override;
  void PlaceNative() override;
  void ActivateNative() override;
  void UpdateTyping() override;
  void UpdateSelecting() override { GrabKeys(); }

  X11Desktop& desktop_;
  X11Connection& x_;
  xcb_window_t window_ = 0;
  xcb_window_t host_ = 0;
  xcb_window_t followed_ = 0;
  std::u16string title_;
  bool hasTaskButton_;
  std::optional<std::vector<xcb_rectangle_t>> shape_;
  Size smallest_, largest_;
  uint32_t cursor_ = 0;
  int descriptor_ = -1;
  std::optional<uint32_t> ground_;  // in place of a picture
  bool acceptsDrops_ = false;

  Box placed_;  // as the server was told last
  std::deque<Request> superseded_;
  bool isPlaceSent_ = true;
  bool isShowingSent_ = true;
  bool isViewable_ = false;
  bool isHostHidden_ = false;  // and this window with it, though it counts as shown
  bool isFramed_ = false;      // by a window manager, which then tells the place itself
  bool isWaitingForFocus_ = false;
  xcb_window_t focusBefore_ = 0;
};

}  // namespace plat
