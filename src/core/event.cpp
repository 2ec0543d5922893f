#include "core/event.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <exception>

#include "text/exception.h"

namespace {

// Objects with events may live until the process ends, so what they need is never destroyed.
constinit YLock ownLock;
constinit std::atomic<YSynchronizer*> eventLock{&ownLock};

/// One entry for each posted raise, oldest first.
std::deque<YEventBase*>& Queue() {
  static auto& queue = *new std::deque<YEventBase*>;
  return queue;
}

constinit YEventProcessor::WakeUp wakeUp = nullptr;
constinit void* wakeUpContext = nullptr;

}  // namespace

YEventLockGuard::YEventLockGuard() : lock_(&GetLock()) {
  lock_->Lock(YSynchronizer::kForever);
}

YSynchronizer& YEventLockGuard::GetLock() {
  return *eventLock.load(std::memory_order_acquire);
}

void YEventLockGuard::SetLock(YSynchronizer& lock) {
  eventLock.store(&lock, std::memory_order_release);
}

YEventTarget::~YEventTarget() {
  const YEventLockGuard guard;
  while (!events_.empty()) events_.front()->RemoveTarget(*this);
}

/// The place of a raise in an event's list of handlers. Whoever changes the list corrects the
/// raises that are under way, so that none skips a handler, calls one twice or reads a destroyed
/// event.
///
/// Direct raises are known to their own thread alone, which lets them do without a lock. Posted
/// ones are known to all and change under the event lock.
class YEventBase::Walk {
 public:
  Walk(YEventBase& event, Walk*& first) : event_(&event), first_(first), outer_(first) {
    first = this;
  }
  Walk(const Walk&) = delete;
  Walk& operator=(const Walk&) = delete;

  /// Hands out the next handler. After the last one the raise is over, and nobody knows of it.
  bool Next(Handler& handler) {
    if (event_) {
      const auto& handlers = event_->handlers_;
      const auto next = handlers.begin() + next_;
      if (next != handlers.end()) {
        handler = *next;
        ++next_;
        return true;
      }
    }
    Walk** link = &first_;
    while (*link != this) link = &(*link)->outer_;
    *link = outer_;
    return false;
  }
  void Call(const Handler& handler, const void* parameters) {
    try {
      handler.call(handler.object, parameters);
    } catch (...) {
      if (!thrown_) thrown_ = std::current_exception();
    }
  }
  void Rethrow() const {
    if (thrown_) std::rethrow_exception(thrown_);
  }

  static void OnRemoved(const YEventBase& event, ptrdiff_t index) {
    ForEach(event, [&](Walk& walk) { walk.next_ -= index < walk.next_ ? 1 : 0; });
  }
  static void OnDestroyed(const YEventBase& event) {
    ForEach(event, [](Walk& walk) { walk.event_ = nullptr; });
  }

  static inline constinit thread_local Walk* direct = nullptr;
  static inline constinit Walk* posted = nullptr;

 private:
  template <class Action>
  static void ForEach(const YEventBase& event, Action action) {
    for (Walk* first : {direct, posted}) {
      for (Walk* walk = first; walk; walk = walk->outer_) {
        if (walk->event_ == &event) action(*walk);
      }
    }
  }

  YEventBase* event_;
  ptrdiff_t next_ = 0;
  Walk*& first_;
  Walk* outer_;
  std::exception_ptr thrown_;
};

void YEventBase::Add(const Handler& handler) {
  const YEventLockGuard guard;
  handlers_.push_back(handler);
  auto& events = handler.target->events_;
  if (std::ranges::find(events, this) == events.end()) events.push_back(this);
}

void YEventBase::RemoveTarget(YEventTarget& target) {
  const YEventLockGuard guard;
  for (auto handler = handlers_.begin(); handler != handlers_.end();) {
    if (handler->target != &target) {
      ++handler;
      continue;
    }
    Walk::OnRemoved(*this, handler - handlers_.begin());
    handler = handlers_.erase(handler);
  }
  std::erase(target.events_, this);
}

void YEventBase::CancelPending() {
  const YEventLockGuard guard;
  std::erase(Queue(), this);
  ClearPending();
}

void YEventBase::DisconnectAll() {
  const YEventLockGuard guard;
  std::erase(Queue(), this);
  for (const Handler& handler : handlers_) std::erase(handler.target->events_, this);
  handlers_.clear();
  Walk::OnDestroyed(*this);
}

void YEventBase::Enqueue() {
  Queue().push_back(this);
  if (wakeUp) wakeUp(wakeUpContext);
}

void YEventBase::CallHandlers(const void* parameters) {
  Walk walk(*this, Walk::direct);
  Handler handler;
  while (walk.Next(handler)) walk.Call(handler, parameters);
  walk.Rethrow();
}

void YEventBase::CallHandlersPosted(const void* parameters, YEventLockGuard& guard) {
  Walk walk(*this, Walk::posted);
  guard.Release();
  Handler handler;
  const auto next = [&] {
    const YEventLockGuard step;
    return walk.Next(handler);
  };
  while (next()) walk.Call(handler, parameters);
  walk.Rethrow();
}

void YEventProcessor::ProcessEvents() {
  for (;;) {
    YEventLockGuard guard;
    if (Queue().empty()) return;
    YEventBase* const event = Queue().front();
    Queue().pop_front();
    guarded("YEventProcessor::ProcessEvents", [&] { event->ProcessPending(guard); });
  }
}

void YEventProcessor::SetWakeUp(WakeUp newWakeUp, void* context) {
  const YEventLockGuard guard;
  wakeUp = newWakeUp;
  wakeUpContext = context;
}
