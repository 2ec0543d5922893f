/*
 * Checks how YEvent calls its handlers, at once through Raise or later through AddPending and
 * YEventProcessor::ProcessEvents, and what happens when handlers delete listeners, throw or
 * destroy the event meanwhile. Each Listener writes its name and the item into the fixture's log,
 * so one comparison covers both the calls and their order. Posted items reach the log when the
 * test pumps ProcessEvents.
 */
#include "core/event.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <memory>
#include <numeric>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "support/printers.h"
#include "support/reports.h"

namespace {

using ::testing::ElementsAre;
using Event = YEvent<YOnItemParams<int>>;

/// Writes down what it is told and then does, once, what a test asks for.
class Listener : public YEventTarget {
 public:
  Listener(std::string name, std::vector<std::string>& log) : name_(std::move(name)), log_(log) {}

  void OnEvent(const YOnItemParams<int>& params) {
    log_.push_back(name_ + std::to_string(params.item));
    // The action is taken out before it runs, so one that raises the event again doesn't call
    // itself without end.
    if (const auto once = std::exchange(action, nullptr)) once();
  }

  std::function<void()> action;

 private:
  std::string name_;
  std::vector<std::string>& log_;
};

/// A handler in a second base sees its own object, not the beginning of the whole.
struct Counter {
  void Count(const YOnNotifyParams&) { ++count; }
  int count = 0;
};
struct CountingTarget : YEventTarget, Counter {};

class EventThreads : public ::testing::Test {
 protected:
  // The reference holds until Delete or until listeners_ is cleared; growth of the vector moves
  // the pointers, not the listeners.
  Listener& Add(Event& event, const char* name) {
    auto& listener = *listeners_.emplace_back(std::make_unique<Listener>(name, log_));
    event.AddHandler<&Listener::OnEvent>(listener);
    return listener;
  }
  // The event isn't told here. The tests expect the end of a YEventTarget alone to keep it from
  // being called.
  void Delete(const Listener& listener) {
    std::erase_if(listeners_, [&](const auto& each) { return each.get() == &listener; });
  }

  // Declared before the listeners, which refer to it, so that it is destroyed after them.
  std::vector<std::string> log_;
  std::vector<std::unique_ptr<Listener>> listeners_;
};

TEST_F(EventThreads, SurvivesWhateverHandlersDo) {
  for (const bool posted : {false, true}) {
    log_.clear();
    listeners_.clear();
    // Each round needs a new event, since its last action destroys the old one.
    auto event = std::make_unique<Event>();
    const auto raise = [&](int item) {
      if (!posted) return event->Raise({{}, item});
      event->AddPending({{}, item});
      YEventProcessor::ProcessEvents();
    };
    Listener& a = Add(*event, "a");
    Listener& b = Add(*event, "b");
    Listener& c = Add(*event, "c");
    Listener& d = Add(*event, "d");

    // b goes before its turn, so there is no "b1". c then removes a, which has had its call, and
    // itself; e joins during the raise and still hears item 1. That leaves d and e for the next
    // item.
    a.action = [&] { Delete(b); };
    c.action = [&] {
      event->RemoveTarget(a);
      event->RemoveTarget(c);
    };
    d.action = [&] { Add(*event, "e"); };
    raise(1);
    EXPECT_THAT(log_, ElementsAre("a1", "c1", "d1", "e1"));

    log_.clear();
    // The throw doesn't keep e from its call. Afterwards the exception reaches the caller of
    // Raise, while for a posted item it becomes a report.
    d.action = [] { throw YException("first"); };
    if (posted) {
      const ExpectedReport report("YEventProcessor::ProcessEvents: first");
      raise(2);
    } else {
      EXPECT_EQ(MessageOf([&] { raise(2); }), "first");
    }
    EXPECT_THAT(log_, ElementsAre("d2", "e2"));

    log_.clear();
    // With the event gone the delivery has to stop without touching it again, so e hears nothing
    // of item 3.
    d.action = [&] { event.reset(); };
    raise(3);
    EXPECT_THAT(log_, ElementsAre("d3"));
  }
}

TEST_F(EventThreads, RaisesInsideARaise) {
  Event event;
  Listener& a = Add(event, "a");
  Listener& b = Add(event, "b");
  // The inner raise reaches both with item 2. Then b is deleted while the outer raise still has it
  // ahead, so "b1" must not appear.
  a.action = [&] {
    event.Raise({{}, 2});
    Delete(b);
  };
  event.Raise({{}, 1});
  EXPECT_THAT(log_, ElementsAre("a1", "a2", "b2"));
}

TEST_F(EventThreads, PostInOrder) {
  Event first;
  auto second = std::make_unique<Event>();
  Add(first, "a");
  Add(*second, "b");
  const auto post = [&] {
    first.AddPending({{}, 1});
    second->AddPending({{}, 2});
    first.AddPending({{}, 3});
  };
  // Both events share one order of posting: b's item comes between the two of a.
  std::thread(post).join();
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(log_, ElementsAre("a1", "b2", "a3"));

  log_.clear();
  std::thread(post).join();
  // An event takes its undelivered items with it; those of the other stay in the queue.
  second.reset();
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(log_, ElementsAre("a1", "a3"));
}

TEST_F(EventThreads, KeepALongBacklogInOrder) {
  struct Source : YEventTarget {
    void Post() { event.AddPending({{}, posted++}); }
    void OnEvent(const YOnItemParams<int>& params) {
      delivered.push_back(params.item);
      // Items 0 to 120 hold 41 multiples of 3, so 141 are posted in all. At 120 the post comes
      // before the cancelling, which thus drops 121 to 140 and leaves 121 delivered.
      if (params.item % 3 == 0) Post();
      if (params.item == 120) event.CancelPending();
    }
    Event event;
    int posted = 0;
    std::vector<int> delivered;
  } source;
  source.event.AddHandler<&Source::OnEvent>(source);
  while (source.posted < 100) source.Post();
  YEventProcessor::ProcessEvents();
  std::vector<int> expected(121);
  std::iota(expected.begin(), expected.end(), 0);
  EXPECT_EQ(source.delivered, expected);

  // This is item 141, a multiple of 3, so it posts 142, which has to arrive in the same pumping.
  source.Post();
  YEventProcessor::ProcessEvents();
  EXPECT_EQ(source.delivered.back(), source.posted - 1);
}

TEST_F(EventThreads, EndEventsThatOthersDeliver) {
  std::atomic<bool> done = false;
  CountingTarget counter;
  std::thread owner([&] {
    for (int i = 0; i < 2000; ++i) {
      YEvent<YOnNotifyParams> event;
      // Two handlers on each of 2000 events with one post make 4000 calls at most. Many events may
      // end before their item is delivered, so the count has no lower bound.
      event.AddHandler<&Counter::Count>(counter);
      event.AddHandler<&Counter::Count>(counter);
      event.AddPending({});
      if (i % 2 == 0) std::this_thread::yield();
    }
    done = true;
  });
  while (!done) YEventProcessor::ProcessEvents();
  owner.join();
  EXPECT_LE(counter.count, 4000);
}

TEST_F(EventThreads, KeepsTheQueueWhenAHandlerThrows) {
  Event event;
  Event unheard;
  Listener& a = Add(event, "a");
  // Item 3 is queued behind 2 before the throw, and both must still arrive after the report.
  a.action = [&] {
    event.AddPending({{}, 3});
    throw YException("stop");
  };
  // A post to an event without handlers is turned down.
  EXPECT_FALSE(unheard.AddPending({{}, 0}));
  event.AddPending({{}, 1});
  event.AddPending({{}, 2});
  const ExpectedReport report("YEventProcessor::ProcessEvents: stop");
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(log_, ElementsAre("a1", "a2", "a3"));

  event.AddPending({{}, 4});
  event.CancelPending();
  for (const int item : {5, 6, 7}) event.AddPending({{}, item});
  event.CancelPending([](const auto& posted) { return posted.item == 6; });
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(log_, ElementsAre("a1", "a2", "a3", "a5", "a7"));
}

TEST_F(EventThreads, WakesTheLoopWithEachPost) {
  Event event;
  Add(event, "a");
  std::atomic<int> woken = 0;
  // The callback runs for posts from other threads too, so it counts in an atomic. Raise needs no
  // loop and doesn't call it.
  YEventProcessor::SetWakeUp([](void* count) { ++*static_cast<std::atomic<int>*>(count); }, &woken);
  event.Raise({{}, 1});
  EXPECT_EQ(woken, 0);
  std::thread([&] { event.AddPending({{}, 2}); }).join();
  EXPECT_EQ(woken, 1);
  // The callback is set for the whole process and points to a local variable, so it must be taken
  // back before the test ends.
  YEventProcessor::SetWakeUp(nullptr, nullptr);
  event.AddPending({{}, 3});
  EXPECT_EQ(woken, 1);
  YEventProcessor::ProcessEvents();
}

TEST_F(EventThreads, ForwardsInTheSameManner) {
  CountingTarget counter;
  Event source;
  Event other;
  YEvent<YOnNotifyParams> notify;  // tells less
  source.ForwardTo(other);
  source.ForwardTo(notify);
  Add(other, "a");
  // An entry without a handler must do no harm when the event is raised.
  notify.AddHandlerEntry({});
  notify.AddHandlerEntry(YHandlerEntry<YOnNotifyParams>::To<&Counter::Count>(counter));
  source.Raise({{}, 1});
  EXPECT_THAT(log_, ElementsAre("a1"));
  // Forwarding keeps the manner: a raise passes on at once, while a post waits for the pumping at
  // every target.
  source.AddPending({{}, 2});
  EXPECT_THAT(log_, ElementsAre("a1"));
  EXPECT_EQ(counter.count, 1);
  YEventProcessor::ProcessEvents();
  EXPECT_THAT(log_, ElementsAre("a1", "a2"));
  EXPECT_EQ(counter.count, 2);
}

TEST(EventTargets, MayHaveSeveralBases) {
  YEvent<YOnNotifyParams> event;
  CountingTarget target;
  event.AddHandler<&Counter::Count>(target);
  event.Raise({});
  EXPECT_EQ(target.count, 1);
}

}  // namespace
