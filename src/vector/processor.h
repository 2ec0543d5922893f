// What the processor says about itself: instruction sets and cache size. Asked once, when the
// library loads; everything here reads the answers.
#pragma once

#include <cstdint>

#include "vector/status.h"

/// The registers as the cpuid instruction leaves them.
struct CpuIdRegs {
  uint32_t eax, ebx, ecx, edx;
};

/// The two instructions through which a processor tells what it is.
struct CpuReader {
  CpuIdRegs (*cpuId)(uint32_t leaf, uint32_t subleaf);
  uint64_t (*extendedControl)();  // XCR0: which registers the operating system saves
};

/// Lets tests present another processor; null brings back the real one. Forgets the old answers,
/// but the level stays until InitCpuDispatch runs again. Not for use while other threads call this
/// room.
void UseCpuReader(const CpuReader* reader);

/// The bits of the feature word.
enum CpuFeature : uint64_t {
  kCpuMmx = 1 << 0,
  kCpuSse = 1 << 1,
  kCpuSse2 = 1 << 2,
  kCpuSse3 = 1 << 3,
  kCpuSsse3 = 1 << 4,
  kCpuMovbe = 1 << 5,
  kCpuSse41 = 1 << 6,
  kCpuSse42 = 1 << 7,
  kCpuAvx = 1 << 8,
  kCpuYmmSaved = 1 << 9,  // the operating system saves the 256-bit registers
  kCpuAes = 1 << 10,
  kCpuPclmulqdq = 1 << 11,
};

/// Stores the feature word. `regs`, unless null, receives the registers of cpuid leaf 1; when
/// `features` comes in holding the text "getinfoa", those of the leaf and subleaf that `regs` names
/// in eax and ecx.
VecStatus GetCpuFeatures(uint64_t* features, CpuIdRegs* regs);

bool IsGenuineIntel();

/// The size in bytes of the largest data cache, 0 with a status above 0 where none is known.
VecStatus GetCacheSize(int32_t* size);

/// From how many written bytes on a result should bypass the caches, because it would drive
/// everything else out of them. Changes speed only.
extern int64_t StreamingThreshold;
