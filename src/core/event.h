#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "core/lock.h"
#include "core/object.h"

class YEventBase;

/// Holds the one lock that guards all connections between events and their targets, and the queue
/// of posted events. No handler runs while it is held.
class YEventLockGuard {
 public:
  YEventLockGuard();
  ~YEventLockGuard() { Release(); }
  YEventLockGuard(const YEventLockGuard&) = delete;
  YEventLockGuard& operator=(const YEventLockGuard&) = delete;

  void Release() {
    if (lock_) std::exchange(lock_, nullptr)->Unlock();
  }

  /// The lock that new guards take. A module that loads this one shares its own.
  static YSynchronizer& GetLock();
  static void SetLock(YSynchronizer& lock);

 private:
  YSynchronizer* lock_;
};

/// Base of every object that handles events. Its connections end with it.
class YEventTarget : public YObject {
 public:
  YEventTarget() = default;
  ~YEventTarget() override;
  YEventTarget(const YEventTarget&) = delete;
  YEventTarget& operator=(const YEventTarget&) = delete;

 private:
  friend class YEventBase;
  std::vector<YEventBase*> events_;
};

/// What a handler is told; events with more to say derive their parameters from it.
struct YOnNotifyParams {
  YObject* sender = nullptr;
  bool posted = false;  // set by `AddPending`
};

template <class Item>
struct YOnItemParams : YOnNotifyParams {
  Item item;
};

/// What all events have in common, whatever their parameters.
class YEventBase : public YEventTarget {
 public:
  /// Disconnects every handler of one target.
  void RemoveTarget(YEventTarget& target);
  /// Drops the posted raises that haven't been delivered yet.
  void CancelPending();

 protected:
  template <class Parameters>
  friend class YHandlerEntry;
  struct Handler {
    YEventTarget* target = nullptr;
    void* object = nullptr;
    void (*call)(void* object, const void* parameters) = nullptr;
  };

  /// What the destructor of an event begins with.
  void DisconnectAll();
  void Add(const Handler& handler);
  void CallHandlers(const void* parameters);

  bool HasHandlers() const { return !handlers_.empty(); }
  /// Expects the event lock to be held, and wakes whoever runs the queue.
  void Enqueue();
  /// Calls the handlers for a posted raise; `guard` is released before the first of them.
  void CallHandlersPosted(const void* parameters, YEventLockGuard& guard);

 private:
  friend class YEventProcessor;
  class Walk;

  /// Takes the oldest posted parameters while `guard` is held and calls the handlers with them.
  virtual void ProcessPending(YEventLockGuard& guard) = 0;
  virtual void ClearPending() = 0;

  std::vector<Handler> handlers_;
};

/// A handler on its way to an event, for constructors that connect it later. It is empty where
/// nobody listens.
template <class Parameters>
class YHandlerEntry {
 public:
  YHandlerEntry() = default;
  template <auto Function, class Target>
  static YHandlerEntry To(Target& target) {
    YHandlerEntry entry;
    entry.handler_ = {&target, &target, [](void* object, const void* parameters) {
                        std::invoke(Function, static_cast<Target*>(object),
                                    *static_cast<const Parameters*>(parameters));
                      }};
    return entry;
  }

 private:
  template <class>
  friend class YEvent;
  YEventBase::Handler handler_;
};

/// An event that an object offers as a member. Others connect a member function of theirs:
///
///   button.OnClick.AddHandler<&Editor::OnSaveClicked>(*this);
///
/// Handlers run in the order in which they were connected. One may connect and disconnect others,
/// destroy any target and even the event itself: those that are left still run, each of them once.
/// When handlers throw, the first exception reaches the caller after the last handler.
template <class Parameters>
class YEvent final : public YEventBase {
 public:
  YEvent() = default;
  ~YEvent() override { DisconnectAll(); }

  /// Connecting a handler twice makes it run twice.
  template <auto Function, class Target>
  void AddHandler(Target& target) {
    AddHandlerEntry(YHandlerEntry<Parameters>::template To<Function>(target));
  }
  void AddHandlerEntry(const YHandlerEntry<Parameters>& entry) {
    if (entry.handler_.target) Add(entry.handler_);
  }
  /// Makes another event follow this one: posted when this one was posted, raised otherwise. It may
  /// tell less than this one.
  template <class Less>
  void ForwardTo(YEvent<Less>& other) {
    AddHandler<&YEvent<Less>::Forward>(other);
  }

  /// Calls the handlers now, on this thread, without a lock. Meanwhile no other thread may change
  /// the connections; an event for handlers that live on another thread is posted instead.
  void Raise(const Parameters& parameters) {
    if (HasHandlers()) CallHandlers(&parameters);
  }

  /// Queues a raise for the thread that runs `YEventProcessor::ProcessEvents`. Returns false and
  /// does nothing when nobody is connected.
  bool AddPending(Parameters parameters) {
    const YEventLockGuard guard;
    if (!HasHandlers()) return false;
    parameters.posted = true;
    pending_.push_back(std::move(parameters));
    Enqueue();
    return true;
  }

  using YEventBase::CancelPending;
  /// The same for those of them alone that `matches` finds by their parameters.
  template <class Matches>
  void CancelPending(Matches matches) {
    const YEventLockGuard guard;
    for (size_t i = delivered_; i < pending_.size(); ++i) {
      if (pending_[i] && matches(*pending_[i])) pending_[i].reset();
    }
  }

 private:
  template <class>
  friend class YEvent;

  void ProcessPending(YEventLockGuard& guard) override {
    const std::optional<Parameters> parameters = std::move(pending_[delivered_++]);
    // What has been delivered goes in large pieces, so that a long backlog isn't moved up each
    // time.
    if (delivered_ * 2 >= pending_.size()) {
      pending_.erase(pending_.begin(), pending_.begin() + static_cast<ptrdiff_t>(delivered_));
      delivered_ = 0;
    }
    if (parameters) CallHandlersPosted(&*parameters, guard);
  }
  void ClearPending() override {
    pending_.clear();
    delivered_ = 0;
  }

  void Forward(const Parameters& parameters) {
    if (parameters.posted) {
      AddPending(parameters);
    } else {
      Raise(parameters);
    }
  }

  std::vector<std::optional<Parameters>> pending_;  // empty for those that were dropped
  size_t delivered_ = 0;                            // of those, from the front
};

/// The name for events that are only ever raised directly.
template <class Parameters>
using YCallback = YEvent<Parameters>;

/// The queue of posted raises. The thread of the user interface runs it after each message.
class YEventProcessor {
 public:
  /// Delivers in the order of posting until the queue is empty, including what handlers post
  /// meanwhile. Windows of several plug-ins share the queue: an exception is reported, and the rest
  /// is delivered all the same.
  static void ProcessEvents();

  /// Called after each post, on the thread that posts and with the event lock held, so that the
  /// loop of the user interface runs the queue soon. None is called once another one is set.
  using WakeUp = void (*)(void* context);
  static void SetWakeUp(WakeUp wakeUp, void* context);
};
