// What hosts wait for: creating an instance, which they do with every plug-in while they scan, and
// the state that they keep in projects. Both go through the library's own entries.
#include <benchmark/benchmark.h>

#include <memory>
#include <string>

#include "platform/vst/vst2_records.h"
#include "platform/vst/vst3.h"
#include "support/empty_home.h"

// Times creating a plug-in instance through the VST 2 and VST 3 entries, and saving and loading
// state through the VST 2 one. The two instance structs tie a plug-in's life to a scope, so that
// one template can create and destroy either kind. Saving and loading work on a single instance
// that lives through the loop.
extern "C" Vst2::AEffect* VSTPluginMain(Vst2::audioMasterCallback host);
extern "C" Vst3::IPluginFactory* GetPluginFactory();

namespace {

struct Vst2Instance {
  static std::int64_t Host(Vst2::AEffect*, std::int32_t opcode, std::int32_t, std::int64_t, void*,
                           float) {
    // Reports version 2.4 and answers every other request with 0.
    return opcode == Vst2::HostOpcode::kVersion ? 2400 : 0;
  }
  // Closing ends the effect's life, so the pointer must not be used afterwards.
  ~Vst2Instance() { Dispatch(Vst2::Opcode::kClose); }
  std::int64_t Dispatch(std::int32_t opcode, std::int64_t value = 0, void* pointer = nullptr) {
    return effect->dispatcher(effect, opcode, 0, value, pointer, 0);
  }
  Vst2::AEffect* effect = VSTPluginMain(Host);
};

struct Vst3Instance {
  Vst3Instance() {
    const auto factory = Vst3::Ref<Vst3::IPluginFactory>::adopt(GetPluginFactory());
    Vst3::PClassInfo info;
    factory->getClassInfo(0, &info);
    void* object = nullptr;
    // Asks for IComponent by its id, which is what makes the cast from void* below valid. The
    // class id comes from the factory's first entry.
    factory->createInstance(info.cid, Vst3::IComponent::iid.bytes, &object);
    component = static_cast<Vst3::IComponent*>(object);
    component->initialize(nullptr);
  }
  ~Vst3Instance() {
    // Undoes initialize, and has to come before the reference is given up.
    component->terminate();
    component->release();
  }
  Vst3::IComponent* component;
};

/// With `others`, the library is in use already; without, each instance starts and ends it.
template <class Instance>
void CreateInstance(benchmark::State& state) {
  // Declared before the instances, so it outlives them.
  const EmptyHome home;
  const auto other = state.range(0) ? std::make_unique<Instance>() : nullptr;
  // The time covers the destructor as well.
  for (auto _ : state) Instance instance;
}
BENCHMARK(CreateInstance<Vst2Instance>)->ArgName("others")->Arg(0)->Arg(1);
BENCHMARK(CreateInstance<Vst3Instance>)->ArgName("others")->Arg(0)->Arg(1);

void SaveState(benchmark::State& state) {
  const EmptyHome home;
  Vst2Instance instance;
  std::int64_t size = 0;
  for (auto _ : state) {
    void* chunk = nullptr;
    // The plug-in sets chunk to its own data and returns the size in bytes. Nothing is freed here.
    size = instance.Dispatch(Vst2::Opcode::kGetChunk, 0, &chunk);
  }
  state.counters["bytes"] = static_cast<double>(size);
}
BENCHMARK(SaveState);

void LoadState(benchmark::State& state) {
  const EmptyHome home;
  Vst2Instance instance;
  void* chunk = nullptr;
  const std::int64_t size = instance.Dispatch(Vst2::Opcode::kGetChunk, 0, &chunk);
  // A copy, so that loading doesn't read from the buffer that the plug-in handed out.
  std::string saved(static_cast<const char*>(chunk), static_cast<std::size_t>(size));
  for (auto _ : state) instance.Dispatch(Vst2::Opcode::kSetChunk, size, saved.data());
}
BENCHMARK(LoadState);

}  // namespace
