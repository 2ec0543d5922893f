/*
 * Asks the processor through cpuid and xgetbv for its instruction sets, its maker and the size of
 * its largest data cache, and keeps the answers in one static record. The public queries reach
 * that record through Processor(), which fills it if nothing has yet. Both instructions are called
 * through a pair of function pointers, so that UseCpuReader can change the source and ask again.
 * The same pass sets StreamingThreshold, which keeps its starting value until then.
 */
#include "vector/processor.h"

#include <cpuid.h>

#include <algorithm>
#include <cstring>
#include <iterator>
#include <limits>

constexpr int64_t kNever = std::numeric_limits<int64_t>::max();
constinit int64_t StreamingThreshold = kNever;

namespace {

CpuIdRegs RunCpuId(uint32_t leaf, uint32_t subleaf) {
  CpuIdRegs regs;
  __cpuid_count(leaf, subleaf, regs.eax, regs.ebx, regs.ecx, regs.edx);
  return regs;
}

uint64_t RunXgetbv() {
  uint32_t low, high;
  // The 0 in ecx selects XCR0. The result comes in two halves, the high one in edx.
  __asm__("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
  return uint64_t{high} << 32 | low;
}

constexpr CpuReader kRealProcessor{RunCpuId, RunXgetbv};
// Initialized at compile time, so a query from another file's static constructor already finds it
// set.
constinit const CpuReader* reader = &kRealProcessor;

/// The answers. Filled before any other thread can call, so reading needs no lock.
struct Answers {
  bool known;
  bool intel;
  uint64_t features;
  VecStatus cacheStatus;
  int32_t cacheSize;
};
constinit Answers answers{};

uint64_t ReadFeatures() {
  static constexpr struct {
    CpuFeature feature;
    uint32_t CpuIdRegs::*word;
    int bit;
  } kSources[] = {
      {kCpuMmx, &CpuIdRegs::edx, 23},      {kCpuSse, &CpuIdRegs::edx, 25},
      {kCpuSse2, &CpuIdRegs::edx, 26},     {kCpuSse3, &CpuIdRegs::ecx, 0},
      {kCpuSsse3, &CpuIdRegs::ecx, 9},     {kCpuMovbe, &CpuIdRegs::ecx, 22},
      {kCpuSse41, &CpuIdRegs::ecx, 19},    {kCpuSse42, &CpuIdRegs::ecx, 20},
      {kCpuAvx, &CpuIdRegs::ecx, 28},      {kCpuAes, &CpuIdRegs::ecx, 25},
      {kCpuPclmulqdq, &CpuIdRegs::ecx, 1},
  };
  const CpuIdRegs regs = reader->cpuId(1, 0);
  uint64_t features = 0;
  for (const auto& source : kSources) {
    // The shift binds tighter than the &, so this tests a single bit: with bit 26 of edx set,
    // kCpuSse2 joins the word.
    if (regs.*source.word >> source.bit & 1) features |= source.feature;
  }
  // xgetbv is an illegal instruction unless the operating system has announced it (OSXSAVE, bit
  // 27).
  const uint32_t asked = 1u << 27 | 1u << 28;
  // The states of the 128-bit registers and of the upper halves that AVX adds. A 256-bit register
  // survives a thread switch only if both are saved.
  const uint64_t saved = 1 << 1 | 1 << 2;
  if ((regs.ecx & asked) == asked && (reader->extendedControl() & saved) == saved) {
    features |= kCpuYmmSaved;
  }
  return features;
}

/// The caches that leaf 2 names by a descriptor byte, largest first.
constexpr struct {
  int32_t kilobytes;
  // Shorter rows are filled up with zeros. These match nothing, since zero bytes are never put
  // into `named`.
  uint8_t descriptors[9];
} kCacheDescriptors[] = {
    {24576, {0xEC}},
    {18432, {0xEB}},
    {16384, {0x4D}},
    {12288, {0xEA, 0x4C}},
    {8192, {0xE4, 0xDE, 0x4B, 0x47}},
    {6144, {0x4E, 0x4A}},
    {4096, {0xE3, 0xDD, 0xD8, 0x49, 0x29, 0x46}},
    {3072, {0x48}},
    {2048, {0xE2, 0xDC, 0xD7, 0xD2, 0x25, 0x7D, 0x85, 0x45}},
    {1024, {0xD6, 0xD1, 0x23, 0x87, 0x7C, 0x78, 0x84, 0x44}},
    {512, {0xD0, 0x22, 0x7B, 0x80, 0x86, 0x3E, 0x7F, 0x83, 0x43}},
    {384, {0x3D}},
    {256, {0x21, 0x7A, 0x82, 0x3C, 0x3F, 0x42}},
    {192, {0x3A}},
    {128, {0x79, 0x39, 0x3B, 0x41}},
};

int32_t CacheSizeFromDescriptors() {
  const CpuIdRegs regs = reader->cpuId(2, 0);
  // The lowest byte of eax is a count, not a descriptor. With any count but 1 the size stays
  // unknown, and below it is masked out.
  if ((regs.eax & 0xFF) != 1) return 0;
  uint8_t named[16];
  int count = 0;
  for (uint32_t word : {regs.eax & ~0xFFu, regs.ebx, regs.ecx, regs.edx}) {
    if (word >> 31) continue;  // The register holds no descriptors.
    for (int shift = 0; shift < 32; shift += 8) {
      if (const uint8_t descriptor = word >> shift & 0xFF) named[count++] = descriptor;
    }
  }
  // The rows fall in size, so the first match is the largest cache named.
  for (const auto& row : kCacheDescriptors) {
    if (std::find_first_of(named, named + count, std::begin(row.descriptors),
                           std::end(row.descriptors)) != named + count) {
      return row.kilobytes * 1024;
    }
  }
  return 0;
}

/// Leaf 4 describes one cache at each subleaf.
int32_t CacheSizeFromParameters() {
  int32_t largest = 0;
  // The list ends at type 0. The bound ends the loop even with a reader that never reports it.
  for (uint32_t subleaf = 0; subleaf < 32; ++subleaf) {
    const CpuIdRegs regs = reader->cpuId(4, subleaf);
    const uint32_t type = regs.eax & 0x1F;
    if (type == 0) break;
    if (type == 2) continue;  // An instruction cache.
    // Each field holds its value less one: 7, 0, 63 and 63 mean 8 ways · 1 partition · 64 bytes ·
    // 64 sets = 32768 bytes.
    const uint32_t ways = (regs.ebx >> 22) + 1;
    const uint32_t partitions = (regs.ebx >> 12 & 0x3FF) + 1;
    const uint32_t lineSize = (regs.ebx & 0xFFF) + 1;
    const uint32_t sets = regs.ecx + 1;
    largest = std::max(largest, static_cast<int32_t>(ways * partitions * lineSize * sets));
  }
  return largest;
}

void AskProcessor() {
  const CpuIdRegs vendor = reader->cpuId(0, 0);
  const uint32_t highestLeaf = vendor.eax;
  answers.intel = vendor.ebx == 0x756E6547 && vendor.edx == 0x49656E69 && vendor.ecx == 0x6C65746E;
  answers.features = ReadFeatures();
  answers.cacheSize = 0;
  // Stays so for other makers and where leaf 2 doesn't exist.
  answers.cacheStatus = VecStatus::NoProcessorInfo;
  if (highestLeaf >= 2 && answers.intel) {
    answers.cacheSize = highestLeaf >= 4 ? CacheSizeFromParameters() : CacheSizeFromDescriptors();
    answers.cacheStatus = answers.cacheSize > 0 ? VecStatus::Ok : VecStatus::NoCacheSize;
  }
  // Half the cache, but at least 1 MiB: 8 MiB give 4194304, while 1 MiB would give 524288 and is
  // raised to 1048576.
  StreamingThreshold = answers.cacheSize > 0 ? std::max(answers.cacheSize / 2, 1 << 20) : kNever;
  answers.known = true;
}

const Answers& Processor() {
  if (!answers.known) AskProcessor();
  return answers;
}

}  // namespace

void UseCpuReader(const CpuReader* other) {
  reader = other ? other : &kRealProcessor;
  // Asks at once, because `known` may already be set and Processor() would then go on returning
  // the old answers.
  AskProcessor();
}

VecStatus GetCpuFeatures(uint64_t* features, CpuIdRegs* regs) {
  if (!features) return VecStatus::NullPointer;
  // Must be read before the next line overwrites the text with the feature word.
  const bool leafNamed = std::memcmp(features, "getinfoa", sizeof *features) == 0;
  *features = Processor().features;
  if (regs) *regs = leafNamed ? reader->cpuId(regs->eax, regs->ecx) : reader->cpuId(1, 0);
  return VecStatus::Ok;
}

bool IsGenuineIntel() {
  return Processor().intel;
}

VecStatus GetCacheSize(int32_t* size) {
  if (!size) return VecStatus::NullPointer;
  *size = Processor().cacheSize;
  return Processor().cacheStatus;
}
