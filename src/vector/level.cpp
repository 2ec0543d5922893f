#include "vector/level.h"

#include "vector/processor.h"

constinit int32_t CpuDispatchLevel = 0;

VecStatus InitCpuDispatch() {
  uint64_t features = 0;
  GetCpuFeatures(&features, nullptr);
  if (features & kCpuAvx && features & kCpuYmmSaved) {
    CpuDispatchLevel = 4;
  } else if (features & kCpuSse41) {
    CpuDispatchLevel = 3;
  } else if (features & kCpuSsse3) {
    CpuDispatchLevel = 2;
  } else {
    CpuDispatchLevel = features & kCpuSse3 ? 1 : 0;
  }
  return IsGenuineIntel() ? VecStatus::Ok : VecStatus::OtherVendor;
}

namespace {
// The earliest priority: a filter state or an FFT set-up made by another static initialiser must
// already be of the level that will use it.
[[gnu::constructor(101)]] void ChooseLevelAtLoad() {
  InitCpuDispatch();
}
}  // namespace
