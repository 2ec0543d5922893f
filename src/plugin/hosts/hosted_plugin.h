#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <thread>

#include "library/module.h"
#include "plugin/audio_plugin.h"
#include "text/data_block.h"

/// What an object of either host interface owns: the plug-in, and the library for as long as the
/// plug-in lives.
struct YHostedPlugin {
  YModuleReference library;
  std::unique_ptr<YAudioPlugin> plugin;
};

/// Room for the pointers that go to the plug-in in a block, on either side.
inline constexpr int32_t kMostChannels = 128;

/// Puts the start of a bar on a whole beat, since some hosts are a little off it.
double SnapBarStart(double barStart, int32_t denominator);

/// Follows the host's transport from block to block.
class YPlayingState {
 public:
  /// Call it once the new position stands in `transport`.
  void Update(YTransport& transport, bool isPlaying);

 private:
  double lastPosition_ = 0;
};

/// Tells the thread that is processing a block from all others. What the plug-in reports from there
/// takes another way to the host, or waits.
class YBlockThread {
 public:
  class Scope {
   public:
    explicit Scope(YBlockThread& thread) : thread_(thread) {
      thread_.id_ = std::this_thread::get_id();
    }
    ~Scope() { thread_.id_ = std::thread::id(); }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    YBlockThread& thread_;
  };
  bool IsCurrent() const { return id_ == std::this_thread::get_id(); }

 private:
  std::atomic<std::thread::id> id_;
};

/// The whole state as hosts keep it, the same through both interfaces: a deflated "settings"
/// document. `complete` may change it before it is packed.
YDataBlock StoreHostState(YAudioPlugin& plugin,
                          const std::function<void(YXMLItem& settings)>& complete = {});
/// Takes such a document, deflated or as plain text. Throws, and leaves the plug-in as it is, when
/// the bytes hold none.
void LoadHostState(YAudioPlugin& plugin, const YDataBlock& state);
