// The objects that a VST 3 host lends to its plug-ins. They belong to whoever made them and must
// outlive the plug-in; References() shows whether it gave everything back.
#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "host/plugin.h"
#include "platform/vst/vst3_interfaces.h"

namespace host {

template <class Interface>
class Lent : public Interface {
 public:
  Lent() = default;
  Lent(const Lent&) = delete;
  Lent& operator=(const Lent&) = delete;

  Vst3::tresult queryInterface(const char* id, void** object) override {
    if (Interface::iid != id && Vst3::FUnknown::iid != id) return Vst3::kNoInterface;
    addRef();
    *object = static_cast<Interface*>(this);
    return Vst3::kResultOk;
  }
  std::uint32_t addRef() override { return ++references_; }
  std::uint32_t release() override { return --references_; }

  /// How many references the plug-in holds.
  std::uint32_t References() const { return references_; }

 private:
  std::atomic<std::uint32_t> references_ = 0;
};

/// A state in memory. Like some real streams it can pass on a few bytes at a time.
class Stream final : public Lent<Vst3::IBStream> {
 public:
  explicit Stream(std::string content = {}, std::int32_t largestPiece = INT32_MAX)
      : content_(std::move(content)), largestPiece_(largestPiece) {}

  const std::string& Content() const { return content_; }

  Vst3::tresult read(void* buffer, std::int32_t size, std::int32_t* sizeRead) override;
  Vst3::tresult write(void* buffer, std::int32_t size, std::int32_t* sizeWritten) override;
  Vst3::tresult seek(std::int64_t position, std::int32_t mode, std::int64_t* result) override;
  Vst3::tresult tell(std::int64_t* position) override;

 private:
  std::string content_;
  std::int32_t largestPiece_;
  std::size_t position_ = 0;
};

class Application final : public Lent<Vst3::IHostApplication> {
 public:
  Vst3::tresult getName(char16_t* name) override;
  Vst3::tresult createInstance(const char*, const char*, void**) override {
    return Vst3::kNoInterface;
  }
};

/// Collects what the plug-in reports, and notes reports that come from the wrong thread or out of
/// order: each value belongs between the begin and the end of an edit.
class ComponentHandler final : public Lent<Vst3::IComponentHandler> {
 public:
  Vst3::tresult beginEdit(Vst3::ParamID id) override;
  Vst3::tresult performEdit(Vst3::ParamID id, Vst3::ParamValue normalized) override;
  Vst3::tresult endEdit(Vst3::ParamID id) override;
  Vst3::tresult restartComponent(std::int32_t flags) override;

  std::vector<Edit> TakeEdits();
  /// All restart flags since the last call.
  std::int32_t TakeRestarts() { return restarts_.exchange(0); }
  int StrayCalls() const { return strayCalls_; }
  /// How many edits of that parameter were ended.
  int Gestures(Vst3::ParamID id);

 private:
  /// Counts a call that shouldn't have come, or not from this thread.
  Vst3::tresult Check(bool inOrder = true);

  const std::thread::id thread_ = std::this_thread::get_id();
  std::mutex lock_;
  std::vector<Edit> edits_;
  std::set<Vst3::ParamID> held_;
  std::map<Vst3::ParamID, int> gestures_;
  std::atomic<std::int32_t> restarts_ = 0;
  std::atomic<int> strayCalls_ = 0;
};

class ValueQueue final : public Lent<Vst3::IParamValueQueue> {
 public:
  explicit ValueQueue(Vst3::ParamID id) : id_(id) {}

  Vst3::ParamID getParameterId() override { return id_; }
  std::int32_t getPointCount() override { return static_cast<std::int32_t>(points_.size()); }
  Vst3::tresult getPoint(std::int32_t index, std::int32_t* sampleOffset,
                         Vst3::ParamValue* value) override;
  Vst3::tresult addPoint(std::int32_t sampleOffset, Vst3::ParamValue value,
                         std::int32_t* index) override;

 private:
  Vst3::ParamID id_;
  std::vector<std::pair<std::int32_t, Vst3::ParamValue>> points_;
};

class ParameterChanges final : public Lent<Vst3::IParameterChanges> {
 public:
  std::int32_t getParameterCount() override { return static_cast<std::int32_t>(queues_.size()); }
  Vst3::IParamValueQueue* getParameterData(std::int32_t index) override;
  Vst3::IParamValueQueue* addParameterData(const Vst3::ParamID* id, std::int32_t* index) override;

  void Add(Vst3::ParamID id, std::int32_t sampleOffset, Vst3::ParamValue value);

 private:
  std::deque<ValueQueue> queues_;
};

class EventList final : public Lent<Vst3::IEventList> {
 public:
  std::int32_t getEventCount() override { return static_cast<std::int32_t>(events_.size()); }
  Vst3::tresult getEvent(std::int32_t index, Vst3::Event* event) override;
  Vst3::tresult addEvent(Vst3::Event* event) override;

  const std::vector<Vst3::Event>& Events() const { return events_; }

 private:
  std::vector<Vst3::Event> events_;
};

}  // namespace host
