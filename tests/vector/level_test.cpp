/*
 * Checks how the processor's registers turn into a dispatch level, feature flags and a cache size,
 * and how aligned blocks are allocated. PresentedProcessor puts a made-up processor in place of
 * the real one, so the outcome doesn't depend on the machine. The tests then call the functions as
 * usual and compare the globals they set.
 */
#include "vector/level.h"

#include <array>
#include <cstring>

#include "levels.h"
#include "vector/memory.h"
#include "vector/processor.h"

namespace {

// Bits of cpuid leaf 1, ecx, by the instruction sets they stand for.
constexpr uint32_t kSse3 = 1 << 0, kSsse3 = 1 << 9, kSse41 = 1 << 19, kOsxsave = 1 << 27,
                   kAvx = 1 << 28;

// The defaults describe a processor that can report its caches through leaf 4 but lists none, and
// whose system saves the x87, SSE and AVX registers.
struct Registers {
  bool intel = true;
  uint32_t highestLeaf = 4;
  uint32_t features = 0;  // ecx of leaf 1
  uint64_t saved = 7;     // XCR0
  CpuIdRegs descriptors = {};
  std::array<CpuIdRegs, 4> caches = {};
};

/// A processor made of a few registers, for as long as this object lives.
class PresentedProcessor {
 public:
  explicit PresentedProcessor(const Registers& registers) : level_(CpuDispatchLevel) {
    shown = registers;
    static constexpr CpuReader kReader{Answer, [] { return shown.saved; }};
    UseCpuReader(&kReader);
  }
  ~PresentedProcessor() {
    // The dispatch level is global and bounds the loop in AtEveryLevel, so later tests need the
    // real one back.
    UseCpuReader(nullptr);
    CpuDispatchLevel = level_;
  }

 private:
  static CpuIdRegs Answer(uint32_t leaf, uint32_t subleaf) {
    if (leaf == 0 && shown.intel) return {shown.highestLeaf, 0x756E6547, 0x6C65746E, 0x49656E69};
    if (leaf == 0) return {shown.highestLeaf, 0x68747541, 0x444D4163, 0x69746E65};
    // The three bits in edx are fixed, so MMX and SSE show up in the features without being asked
    // for.
    if (leaf == 1) return {0, 0, shown.features, 7u << 23};
    if (leaf == 2) return shown.descriptors;
    return subleaf < 4 ? shown.caches[subleaf] : CpuIdRegs{};
  }

  // The reader's functions have no object to look into, hence the static member. Only one
  // processor can be presented at a time.
  static inline Registers shown;
  int32_t level_;
};

TEST(Level, FollowsTheHighestInstructionSet) {
  const struct {
    uint32_t features;
    uint64_t saved;
    int level;
  } cases[] = {
      {0, 7, 0},
      {kSse3, 7, 1},
      {kSsse3, 7, 2},
      {kSse41, 7, 3},
      {kSse41 | kAvx | kOsxsave, 7, 4},
      {kAvx | kOsxsave, 6, 4},
      // The operating system doesn't save the wide registers.
      {kSse3 | kSse41 | kAvx | kOsxsave, 3, 3},
      {kSse3 | kAvx, 7, 1},
  };
  for (const auto& test : cases) {
    for (bool intel : {true, false}) {
      const PresentedProcessor processor(
          {.intel = intel, .features = test.features, .saved = test.saved});
      // Another vendor changes the status but not the level.
      EXPECT_EQ(InitCpuDispatch(), intel ? VecStatus::Ok : VecStatus::OtherVendor);
      EXPECT_EQ(CpuDispatchLevel, test.level);
    }
  }
}

TEST(Level, FeaturesAndRegisters) {
  // AVX is reported as a feature even without OSXSAVE, though the dispatch level would ignore it.
  const PresentedProcessor processor({.features = kSse3 | kAvx});
  uint64_t features = 0;
  CpuIdRegs regs = {0, 0, 0, 0};
  EXPECT_EQ(GetCpuFeatures(nullptr, &regs), VecStatus::NullPointer);
  EXPECT_EQ(GetCpuFeatures(&features, nullptr), VecStatus::Ok);
  EXPECT_EQ(features, kCpuMmx | kCpuSse | kCpuSse3 | kCpuAvx);
  GetCpuFeatures(&features, &regs);
  EXPECT_EQ(regs.ecx, kSse3 | kAvx);
  regs = {};
  // With these eight bytes in features at the call, regs comes back with leaf 0 instead of leaf 1,
  // whose ebx is zero here.
  std::memcpy(&features, "getinfoa", 8);
  GetCpuFeatures(&features, &regs);
  EXPECT_EQ(regs.ebx, 0x756E6547u);
  EXPECT_EQ(features, kCpuMmx | kCpuSse | kCpuSse3 | kCpuAvx);
}

TEST(Level, CacheSize) {
  const auto cache = [](uint32_t type, uint32_t ways, uint32_t sets) {
    // Ways, line length and sets are stored less one. The size is their product: 16 ways * 64
    // bytes * 4096 sets = 4 MiB.
    return CpuIdRegs{type, (ways - 1) << 22 | 63, sets - 1, 0};
  };
  const struct {
    Registers processor;
    VecStatus status;
    int32_t size;
  } cases[] = {
      {{.intel = false}, VecStatus::NoProcessorInfo, 0},
      {{.highestLeaf = 1}, VecStatus::NoProcessorInfo, 0},
      {{}, VecStatus::NoCacheSize, 0},
      // Data, instructions (which don't count) and both.
      {{.caches = {cache(1, 8, 64), cache(2, 64, 65536), cache(3, 16, 4096)}},
       VecStatus::Ok,
       4 << 20},
      {{.highestLeaf = 2, .descriptors = {0x4301, 0x49, 0, 0}}, VecStatus::Ok, 4 << 20},
      {{.highestLeaf = 2, .descriptors = {0x4901, 0x43, 0, 0}}, VecStatus::Ok, 4 << 20},
      // Registers with the highest bit set name nothing, nor does the count of repetitions.
      {{.highestLeaf = 3, .descriptors = {1, 0x80000049, 0x00430000, 0}}, VecStatus::Ok, 512 << 10},
      {{.highestLeaf = 2, .descriptors = {0x4902, 0, 0, 0}}, VecStatus::NoCacheSize, 0},
  };
  for (const auto& test : cases) {
    const PresentedProcessor processor(test.processor);
    int32_t size = 7;
    EXPECT_EQ(GetCacheSize(nullptr), VecStatus::NullPointer);
    EXPECT_EQ(GetCacheSize(&size), test.status);
    EXPECT_EQ(size, test.size);
    // Half the cache, but at least 1 MiB: 4 MiB give 2 MiB, while 512 KiB are raised to 1 MiB.
    // Without a known size the threshold is never reached.
    EXPECT_EQ(StreamingThreshold, size == 0 ? INT64_MAX : std::max(size / 2, 1 << 20));
  }
}

TEST(Memory, BlocksAreAligned) {
  EXPECT_EQ(VecMalloc(0), nullptr);
  EXPECT_EQ(VecMalloc(-5), nullptr);
  VecFree(nullptr);
  for (int size : {1, 31, 32, 1000}) {
    void* block = VecMalloc(size);
    ASSERT_NE(block, nullptr);
    // Each block starts at a multiple of 32, even one of a single byte.
    EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 32, 0u);
    std::memset(block, 1, size);
    VecFree(block);
  }
}

}  // namespace
