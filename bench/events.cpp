// Raising an event beside a signal of libsigc++, and the window lock beside the system's read/write
// lock, which knows neither nested access nor the step from shared to exclusive.
// pkg: sigc++-2.0
#include <benchmark/benchmark.h>
#include <pthread.h>
#include <sigc++/sigc++.h>

#include <memory>
#include <vector>

#include "core/event.h"
#include "gui/window/window_lock.h"

namespace {

// Times calls to event handlers and the taking of locks, in each case without contention. Raising
// and emitting call the same OnEvent on receivers that are connected before the timed loop, so a
// turn costs the calls alone. The posted variant queues its events and drains the queue within one
// turn. The lock benchmarks take and release once per turn, with ClobberMemory in between so that
// the compiler can't move memory accesses across it.
struct Receiver : YEventTarget, sigc::trackable {
  void OnEvent(const YOnNotifyParams& params) { sum += params.posted ? 2 : 1; }
  int64_t sum = 0;
};

// Each receiver has its own allocation, so its address stays the same while the vector grows.
std::vector<std::unique_ptr<Receiver>> MakeReceivers(int64_t count) {
  std::vector<std::unique_ptr<Receiver>> receivers;
  for (int64_t i = 0; i < count; ++i) receivers.push_back(std::make_unique<Receiver>());
  return receivers;
}

void RaiseEvent(benchmark::State& state) {
  // Declared before the event, so the receivers are destroyed after it.
  const auto receivers = MakeReceivers(state.range(0));
  YEvent<YOnNotifyParams> event;
  for (const auto& receiver : receivers) event.AddHandler<&Receiver::OnEvent>(*receiver);
  for (auto _ : state) event.Raise({});
}

void EmitSigc(benchmark::State& state) {
  const auto receivers = MakeReceivers(state.range(0));
  sigc::signal<void, const YOnNotifyParams&> signal;
  for (const auto& receiver : receivers)
    signal.connect(sigc::mem_fun(*receiver, &Receiver::OnEvent));
  for (auto _ : state) signal.emit({});
}

BENCHMARK(RaiseEvent)->Arg(0)->Arg(1)->Arg(4)->Arg(16);
BENCHMARK(EmitSigc)->Arg(0)->Arg(1)->Arg(4)->Arg(16);

void PostAndProcess(benchmark::State& state) {
  Receiver receiver;
  YEvent<YOnNotifyParams> event;
  event.AddHandler<&Receiver::OnEvent>(receiver);
  for (auto _ : state) {
    // The queue is emptied in the same turn. Otherwise it would grow with the number of
    // iterations.
    for (int64_t i = 0; i < state.range(0); ++i) event.AddPending({});
    YEventProcessor::ProcessEvents();
  }
  // Makes the rate count events, not turns: 10 turns with 64 events are 640 items.
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(PostAndProcess)->Arg(1)->Arg(64)->Arg(65536);

void WindowLock(benchmark::State& state) {
  YERWLock lock;
  // The argument is cast as it is, so 0 and 1 must be the values of the enumerators that the label
  // "exclusive" stands for.
  const auto access = static_cast<YERWLock::Access>(state.range(0));
  for (auto _ : state) {
    const YSynchronizationObjectLocker locker(&lock, access);
    benchmark::ClobberMemory();
  }
}
BENCHMARK(WindowLock)->ArgName("exclusive")->Arg(0)->Arg(1);

void PthreadRwlock(benchmark::State& state) {
  pthread_rwlock_t lock = PTHREAD_RWLOCK_INITIALIZER;
  for (auto _ : state) {
    state.range(0) ? pthread_rwlock_wrlock(&lock) : pthread_rwlock_rdlock(&lock);
    benchmark::ClobberMemory();
    pthread_rwlock_unlock(&lock);
  }
}
BENCHMARK(PthreadRwlock)->ArgName("exclusive")->Arg(0)->Arg(1);

/// What a control operation that calls another one pays.
void WindowLockNested(benchmark::State& state) {
  YERWLock lock;
  // Held for the whole loop, so each inner locker enters a lock that this thread already has.
  const YSynchronizationObjectLocker outer(&lock, YERWLock::Exclusive);
  for (auto _ : state) {
    const YSynchronizationObjectLocker locker(&lock, YERWLock::Exclusive);
    benchmark::ClobberMemory();
  }
}
BENCHMARK(WindowLockNested);

}  // namespace
