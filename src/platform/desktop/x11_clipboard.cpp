/*
 * Serves copied data to other programs and fetches theirs, all through properties of windows.
 * Copying only stores offers and claims the selection; the bytes leave later, when a request
 * reaches Handle, which passes it on to Answer and Give. Pasting asks the owner, then runs
 * ServeUntil, which keeps handling clipboard events until a Fetch is done, refused or too late.
 * Requests from others are therefore answered even during a wait, and events that aren't about the
 * clipboard are put aside and returned afterwards. Data too large for one piece moves step by
 * step, driven by property events in both directions.
 */
#include "platform/desktop/x11_clipboard.h"

#include <xcb/xfixes.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "platform/desktop/utf.h"

namespace plat {
namespace {

// How long the other side may be silent before it counts as dead. The whole host waits meanwhile.
constexpr int kPatience = 1000;
// Some clipboard managers never answer: they come when nobody else has the data any more.
constexpr int kPatienceWithManager = 200;
// Up to this size data goes out whole; beyond it Give starts a transfer in pieces, and Copy leaves
// no direct copy on the window.
constexpr size_t kLargestPiece = 1 << 20;

constexpr std::string_view kText = "UTF8_STRING";
// What was copied last also lies here, on the window that owns it, with its format as the type. So
// it reaches another library of ours that waits for it on the same thread.
constexpr std::string_view kCopied = "_COPIED";
// By these names other programs ask for the same text.
constexpr std::string_view kTextNames[] = {kText, "text/plain;charset=utf-8", "text/plain", "TEXT"};

Bytes ToBytes(std::string_view text) {
  const auto* bytes = reinterpret_cast<const std::byte*>(text.data());
  return {bytes, bytes + text.size()};
}

std::string_view ToText(const Bytes& bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace

X11Clipboard::X11Clipboard(X11Connection& connection)
    : x_(connection), clipboard_(x_.GetAtom("CLIPBOARD")), window_(xcb_generate_id(x_)) {
  // The window exists to own the selection and to hold properties. Without the property events
  // neither the server's time nor the pieces of a large paste would be noticed. The two values
  // must stand in the order of their mask bits.
  xcb_create_window(x_, 0, window_, x_.GetRoot(), -1, -1, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK,
                    std::array<uint32_t, 2>{1, XCB_EVENT_MASK_PROPERTY_CHANGE}.data());
  const auto* fixes = xcb_get_extension_data(x_, &xcb_xfixes_id);
  if (!fixes || !fixes->present) return;
  // The server wants to know the version before anything else.
  x_.Get<xcb_xfixes_query_version_reply>(xcb_xfixes_query_version(x_, 1, 0));
  // Extensions get their event numbers when the server runs. While this stays 0, nobody tells us
  // of new owners, so text is neither fetched ahead nor kept after a paste.
  ownerEvent_ = fixes->first_event + XCB_XFIXES_SELECTION_NOTIFY;
  xcb_xfixes_select_selection_input(x_, window_, clipboard_,
                                    XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER);
}

// ---- Copying

void X11Clipboard::Copy(std::string_view format, Bytes data) {
  const Offer offer{x_.GetAtom(format), std::make_shared<const Bytes>(std::move(data))};
  Own({offer});
  // This has to come after Own, which deletes the property. For larger data it stays deleted, and
  // Paste then asks for the data in the usual way.
  if (offer.data->size() > kLargestPiece) return;
  SetData(window_, x_.GetAtom(kCopied), offer.type, *offer.data);
  GetOtherOwner();  // the server's answer tells that it is there for whoever pastes next
}

void X11Clipboard::CopyText(std::u16string_view text) {
  // All names share one buffer in UTF-8; only STRING needs a buffer of its own, in Latin-1.
  const auto data = std::make_shared<const Bytes>(ToBytes(ToUtf8(text)));
  std::vector<Offer> offers;
  for (const std::string_view name : kTextNames) offers.push_back({x_.GetAtom(name), data});
  offers.push_back({XCB_ATOM_STRING, std::make_shared<const Bytes>(ToBytes(ToLatin1(text)))});
  Own(std::move(offers));
}

void X11Clipboard::Own(std::vector<Offer> offers) {
  // An empty change of a property is the way to learn the server's time.
  time_ = XCB_CURRENT_TIME;
  // What lies here belongs to the previous copy, and Paste in another library would take it for
  // the current one.
  xcb_delete_property(x_, window_, x_.GetAtom(kCopied));
  x_.SetProperty(window_, "TIMESTAMP", XCB_ATOM_INTEGER, std::vector<uint32_t>{});
  // Handle sets the time when the notice of the change comes in. Requests that arrive meanwhile
  // still get the old offers, which are replaced only afterwards.
  ServeUntil([this] { return time_ != XCB_CURRENT_TIME; }, kPatience);
  offers_ = std::move(offers);
  isOwner_ = true;
  xcb_set_selection_owner(x_, window_, clipboard_, time_);
  x_.Flush();
}

// Writes what was asked for into the requestor's property first and sends the notice last, since
// the notice says that the data is there to read.
void X11Clipboard::Answer(const xcb_selection_request_event_t& request) {
  // Old programs name no property.
  const xcb_atom_t property = request.property ? request.property : request.target;
  bool isGiven = false;
  if (request.target == x_.GetAtom("MULTIPLE")) {
    // The list holds pairs of target and property. A target that can't be given gets its property
    // replaced by none, and the list goes back so that the requestor sees which ones failed.
    std::vector<uint32_t> pairs = x_.GetProperty(request.requestor, property).GetNumbers();
    for (size_t place = 0; place + 1 < pairs.size(); place += 2) {
      if (!Give(request.requestor, pairs[place + 1], pairs[place]))
        pairs[place + 1] = XCB_ATOM_NONE;
    }
    x_.SetProperty(request.requestor, property, x_.GetAtom("ATOM_PAIR"), pairs);
    isGiven = !pairs.empty();
  } else {
    isGiven = request.selection == clipboard_ && Give(request.requestor, property, request.target);
  }
  xcb_selection_notify_event_t answer = {};
  answer.response_type = XCB_SELECTION_NOTIFY;
  answer.time = request.time;
  answer.requestor = request.requestor;
  answer.selection = request.selection;
  answer.target = request.target;
  // A property of 0 tells the requestor that it was refused.
  answer.property = isGiven ? property : 0;
  xcb_send_event(x_, false, request.requestor, 0, reinterpret_cast<const char*>(&answer));
}

void X11Clipboard::SetData(xcb_window_t window, xcb_atom_t property, xcb_atom_t type,
                           std::span<const std::byte> data) {
  xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window, property, type, 8,
                      static_cast<uint32_t>(data.size()), data.data());
}

// Answers one target by writing to the property, and returns false when there is no offer of that
// type. The first three targets are about the selection itself; the others are looked up in the
// offers.
bool X11Clipboard::Give(xcb_window_t to, xcb_atom_t property, xcb_atom_t type) {
  const auto give = [&](xcb_atom_t as, const std::vector<uint32_t>& numbers) {
    x_.SetProperty(to, property, as, numbers);
    return true;
  };
  if (type == x_.GetAtom("TARGETS")) {
    std::vector<uint32_t> names = {type, x_.GetAtom("TIMESTAMP"), x_.GetAtom("MULTIPLE"),
                                   x_.GetAtom("SAVE_TARGETS")};
    for (const Offer& offer : offers_) names.push_back(offer.type);
    return give(XCB_ATOM_ATOM, names);
  }
  if (type == x_.GetAtom("TIMESTAMP")) return give(XCB_ATOM_INTEGER, {time_});
  // This target asks for an action, not for data, so an empty property is the whole answer.
  if (type == x_.GetAtom("SAVE_TARGETS")) return give(x_.GetAtom("NULL"), {});

  const auto offer = std::find_if(offers_.begin(), offers_.end(),
                                  [type](const Offer& each) { return each.type == type; });
  if (offer == offers_.end()) return false;
  const Bytes& data = *offer->data;
  // The other names are but ways to ask for the same text.
  const xcb_atom_t as = type == x_.GetAtom("TEXT") ? x_.GetAtom(kText) : type;
  if (data.size() <= kLargestPiece) {
    SetData(to, property, as, data);
    return true;
  }
  // Each time the other side has taken a piece it deletes the property.
  const uint32_t mask = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
  // The window belongs to another program, so its events must be asked for, and before the
  // transfer is announced, or the first deletion could be missed. Its destruction matters too, as
  // it ends the transfer.
  xcb_change_window_attributes(x_, to, XCB_CW_EVENT_MASK, &mask);
  // The transfer shares the bytes, so it can finish even when a later copy replaces the offers.
  transfers_.push_back({to, property, {as, offer->data}, 0});
  return give(x_.GetAtom("INCR"), {static_cast<uint32_t>(data.size())});
}

// Sends the next piece after a deletion. With 2.5 MiB, four deletions bring 1 MiB, 1 MiB, 0.5 MiB
// and an empty piece; the first of them removes the announcement.
void X11Clipboard::Continue(const xcb_property_notify_event_t& event) {
  const auto transfer =
      std::find_if(transfers_.begin(), transfers_.end(), [&event](const Transfer& each) {
        return each.to == event.window && each.property == event.atom;
      });
  if (transfer == transfers_.end()) return;
  const Bytes& data = *transfer->offer.data;
  const size_t size = std::min(data.size() - transfer->sent, kLargestPiece);
  SetData(transfer->to, transfer->property, transfer->offer.type,
          std::span(data).subspan(transfer->sent, size));
  transfer->sent += size;
  // An empty piece was the last.
  if (size == 0) transfers_.erase(transfer);
}

void X11Clipboard::HandOver() {
  if (!isOwner_) return;
  const xcb_atom_t manager = x_.GetAtom("CLIPBOARD_MANAGER");
  const auto owner = x_.Get<xcb_get_selection_owner_reply>(xcb_get_selection_owner(x_, manager));
  if (owner && owner->owner) {
    std::vector<uint32_t> types;
    for (const Offer& offer : offers_) types.push_back(offer.type);
    x_.SetProperty(window_, "_SAVED_TYPES", XCB_ATOM_ATOM, types);
    // A fetch may be under way further up the call stack, so its state is put aside and restored
    // after the wait.
    Fetch saving;
    std::swap(fetch_, saving);
    fetch_ = {manager, x_.GetAtom("_SAVED_TYPES"), Fetch::Asked, {}};
    xcb_convert_selection(x_, window_, manager, x_.GetAtom("SAVE_TARGETS"), fetch_.property, time_);
    // Meanwhile the manager sends its own requests for the data, which this loop answers. Each of
    // them starts the patience anew.
    ServeUntil([this] { return fetch_.state > Fetch::Growing; }, kPatienceWithManager);
    std::swap(fetch_, saving);
  }
  // The manager, or anyone else, may still be taking large data in pieces.
  ServeUntil([this] { return transfers_.empty(); }, kPatience);
  // The selection is given up only if nobody else has taken it.
  if (!GetOtherOwner()) xcb_set_selection_owner(x_, XCB_WINDOW_NONE, clipboard_, time_);
  // Done before the server's notice arrives, because Handle drops the offers only while this is
  // set.
  isOwner_ = false;
  transfers_.clear();
  x_.Flush();
}

// ---- Pasting

xcb_window_t X11Clipboard::GetOtherOwner() {
  const auto reply = x_.Get<xcb_get_selection_owner_reply>(xcb_get_selection_owner(x_, clipboard_));
  return reply && reply->owner != window_ ? reply->owner : 0;
}

std::optional<Bytes> X11Clipboard::GetOwn(xcb_atom_t type) const {
  const auto offer = std::find_if(offers_.begin(), offers_.end(),
                                  [type](const Offer& each) { return each.type == type; });
  if (offer == offers_.end()) return std::nullopt;
  return *offer->data;
}

std::optional<Bytes> X11Clipboard::Paste(std::string_view format) {
  // Who has copied last may have been this window, or nobody since.
  const xcb_window_t owner = GetOtherOwner();
  // Our own offers are read from memory; asking through the server would mean answering ourselves.
  if (!owner) return GetOwn(x_.GetAtom(format));
  X11Connection::Property copied = x_.GetProperty(owner, x_.GetAtom(kCopied));
  // The type of the property is the format, so anything else lying there, or nothing, leads to an
  // ordinary request.
  if (copied.type == x_.GetAtom(format)) return std::move(copied.bytes);
  return Take(clipboard_, format, XCB_CURRENT_TIME);
}

std::optional<std::u16string> X11Clipboard::PasteText() {
  std::optional<Bytes> text;
  if (!GetOtherOwner()) {
    text = GetOwn(x_.GetAtom(kText));
  } else {
    // Somebody else may have copied something since it was fetched.
    Others others(x_);
    // A notice of a new owner that is handled here empties the fetched text, so the next line asks
    // again. Otherwise text that has arrived, or is on its way, is used.
    HandleWaiting(others);
    if (text_.state == Fetch::None) Ask(text_, clipboard_, kText, "_TEXT", XCB_CURRENT_TIME);
    ServeUntil([this] { return text_.state > Fetch::Growing; }, kPatience);
    // Copied, not moved, since the same text may be pasted again.
    if (text_.state == Fetch::Done) text = text_.data;
    const bool knowsLatinAlone = text_.state == Fetch::Refused;
    // Without notices of new owners nothing may be kept, as it could be out of date. A fetch that
    // ran out of time is dropped too, so that the next paste asks afresh.
    if (!ownerEvent_ || text_.state <= Fetch::Growing) text_ = {};
    if (knowsLatinAlone) {
      text = Take(clipboard_, "STRING", XCB_CURRENT_TIME);
      if (!text) return std::nullopt;
      std::u16string latin;
      // Latin-1 bytes have the same numbers as their characters: 0xE9 becomes U+00E9.
      for (const std::byte character : *text) latin += std::to_integer<char16_t>(character);
      return latin;
    }
  }
  if (!text) return std::nullopt;
  return ToUtf16(ToText(*text));
}

void X11Clipboard::Ask(Fetch& fetch, xcb_atom_t selection, std::string_view type,
                       std::string_view property, xcb_timestamp_t time) {
  fetch = {selection, x_.GetAtom(property), Fetch::Asked, {}};
  // A leftover from an earlier fetch must not pass for the new answer.
  xcb_delete_property(x_, window_, fetch.property);
  xcb_convert_selection(x_, window_, selection, x_.GetAtom(type), fetch.property, time);
}

std::optional<Bytes> X11Clipboard::Take(xcb_atom_t selection, std::string_view type,
                                        xcb_timestamp_t time) {
  Ask(fetch_, selection, type, "_PASTED", time);
  // After a timeout the state goes back to None, so Handle ignores an answer that comes too late.
  if (!ServeUntil([this] { return fetch_.state > Fetch::Growing; }, kPatience))
    fetch_.state = Fetch::None;
  if (fetch_.state != Fetch::Done) return std::nullopt;
  return std::move(fetch_.data);
}

std::optional<Bytes> X11Clipboard::TakeDropped(std::string_view format, xcb_timestamp_t time) {
  return Take(x_.GetAtom("XdndSelection"), format, time);
}

void X11Clipboard::FetchAhead(bool isTyping) {
  isTyping_ = isTyping;
  // Needs notices of new owners, or stale text would go unnoticed. A fetch already begun or
  // finished is left alone, and our own text needs none.
  if (!isTyping || !ownerEvent_ || text_.state != Fetch::None || !GetOtherOwner()) return;
  Ask(text_, clipboard_, kText, "_TEXT", XCB_CURRENT_TIME);
  // Nobody waits for the answer here, so the request must be sent off explicitly.
  x_.Flush();
}

// The first call follows the owner's notice, the later ones follow each new piece. An INCR
// property carries no data of its own but announces pieces, and an empty piece ends them.
void X11Clipboard::Receive(Fetch& fetch, bool isFirst) {
  X11Connection::Property part = x_.GetProperty(window_, fetch.property, true);
  if (isFirst && part.type == x_.GetAtom("INCR")) {
    fetch.state = Fetch::Growing;
  } else if (isFirst) {
    fetch.data = std::move(part.bytes);
    fetch.state = Fetch::Done;
  } else if (part.bytes.empty()) {
    fetch.state = Fetch::Done;
  } else {
    fetch.data.insert(fetch.data.end(), part.bytes.begin(), part.bytes.end());
  }
}

// However a wait ends, the events kept aside go back to the connection, the latest first.
X11Clipboard::Others::~Others() {
  if (!events.empty()) x.Signal();
  for (; !events.empty(); events.pop_back()) x.PutBack(std::move(events.back()));
}

bool X11Clipboard::HandleWaiting(Others& others) {
  bool hasHandled = false;
  while (Event event = x_.TakeEvent()) {
    if (Handle(*event)) {
      hasHandled = true;
    } else {
      // Held until the wait is over; put back at once, this loop would meet them again.
      others.events.push_back(std::move(event));
    }
  }
  return hasHandled;
}

// The patience measures silence, not the whole duration: each round that handles a clipboard event
// moves the end, so a long transfer in many pieces may take far more than a second.
bool X11Clipboard::ServeUntil(const std::function<bool()>& isDone, int patience) {
  Others others(x_);
  int64_t end = X11Connection::GetTime() + patience;
  while (!isDone()) {
    if (HandleWaiting(others)) {
      end = X11Connection::GetTime() + patience;
      continue;
    }
    const int64_t left = end - X11Connection::GetTime();
    if (left <= 0 || x_.IsLost()) return false;
    x_.WaitForServer(static_cast<int>(left));
  }
  return true;
}

// ---- Events

bool X11Clipboard::Handle(const xcb_generic_event_t& event) {
  const int kind = GetKind(event);
  // The first test matters because ownerEvent_ is 0 without the extension, and 0 is the kind of X
  // errors.
  if (ownerEvent_ && kind == ownerEvent_) {
    const auto& notice = reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(event);
    // Offers go only when another window has taken over since we copied. With a time_ of 5000, a
    // notice from 4990 is about an earlier owner and changes nothing.
    if (notice.owner && notice.owner != window_ && notice.selection_timestamp >= time_) {
      offers_.clear();
    }
    // Any change of owner outdates the fetched text; while somebody types, the new text is asked
    // for at once.
    text_ = {};
    FetchAhead(isTyping_);
    return true;
  }
  switch (kind) {
    case XCB_SELECTION_REQUEST:
      Answer(reinterpret_cast<const xcb_selection_request_event_t&>(event));
      return true;
    case XCB_SELECTION_CLEAR:
      // What was given up, rather than taken by others, can still be pasted here.
      if (isOwner_ && reinterpret_cast<const xcb_selection_clear_event_t&>(event).time >= time_) {
        // An older notice is about an ownership that we have renewed since.
        isOwner_ = false;
        offers_.clear();
      }
      return true;
    case XCB_SELECTION_NOTIFY: {
      const auto& notice = reinterpret_cast<const xcb_selection_notify_event_t&>(event);
      // Both fetches may wait on the same selection; the property named in the notice tells whose
      // data has come.
      for (Fetch* fetch : {&fetch_, &text_}) {
        if (fetch->state != Fetch::Asked || fetch->selection != notice.selection) continue;
        if (notice.property == fetch->property) {
          Receive(*fetch, true);
        } else if (!notice.property) {
          fetch->state = Fetch::Refused;
        }
      }
      return true;
    }
    case XCB_PROPERTY_NOTIFY: {
      const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(event);
      if (change.window != window_) {
        const bool isTransfer =
            std::any_of(transfers_.begin(), transfers_.end(),
                        [&change](const Transfer& each) { return each.to == change.window; });
        // Only a deletion calls for the next piece. Our own writes cause notices of new values,
        // which must not.
        if (isTransfer && change.state == XCB_PROPERTY_DELETE) Continue(change);
        // Windows without a transfer are none of our business, so their events stay available to
        // others.
        return isTransfer;
      }
      // This is what Own waits for.
      if (change.atom == x_.GetAtom("TIMESTAMP")) time_ = change.time;
      for (Fetch* fetch : {&fetch_, &text_}) {
        // The first write arrives while the state is still Asked and is skipped here, as it is
        // read when the selection notice comes.
        if (fetch->state == Fetch::Growing && fetch->property == change.atom &&
            change.state == XCB_PROPERTY_NEW_VALUE) {
          Receive(*fetch, false);
        }
      }
      return true;
    }
    case XCB_DESTROY_NOTIFY: {
      const auto gone = reinterpret_cast<const xcb_destroy_notify_event_t&>(event).window;
      // A window that is gone takes no more pieces, and HandOver would wait in vain for its
      // transfer. Destroyed windows without one are left to others.
      return std::erase_if(transfers_, [gone](const auto& each) { return each.to == gone; }) > 0;
    }
    default:
      return false;
  }
}

}  // namespace plat
