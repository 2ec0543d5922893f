/*
 * Carries data between host and plug-in: states through a stream in memory, edits from the editor,
 * and the parameter changes and events of a block. ParameterChanges keeps one ValueQueue per
 * parameter, which addParameterData finds or makes and addPoint fills. Only ComponentHandler locks
 * its lists, and it expects its calls on the thread that made it; the other objects serve one
 * thread at a time.
 */
#include "host/vst3_objects.h"

#include <algorithm>

#include "platform/vst/text.h"

namespace host {

using namespace Vst3;

tresult Stream::read(void* buffer, std::int32_t size, std::int32_t* sizeRead) {
  if (!buffer || size < 0) return kInvalidArgument;
  // With pieces of 100 bytes, a content of 250 is read as 100, 100, 50 and then 0. The end is no
  // error, so a reader has to go by sizeRead.
  const auto wanted = static_cast<std::size_t>(std::min(size, largestPiece_));
  const std::size_t count = content_.copy(static_cast<char*>(buffer), wanted, position_);
  position_ += count;
  if (sizeRead) *sizeRead = static_cast<std::int32_t>(count);
  return kResultOk;
}

tresult Stream::write(void* buffer, std::int32_t size, std::int32_t* sizeWritten) {
  if (!buffer || size < 0) return kInvalidArgument;
  const auto count = static_cast<std::size_t>(std::min(size, largestPiece_));
  // Overwrites what follows the position and lets the content grow past its end.
  content_.replace(position_, count, static_cast<const char*>(buffer), count);
  position_ += count;
  if (sizeWritten) *sizeWritten = static_cast<std::int32_t>(count);
  return kResultOk;
}

tresult Stream::seek(std::int64_t position, std::int32_t mode, std::int64_t* result) {
  if (mode == kSeekCur) position += static_cast<std::int64_t>(position_);
  if (mode == kSeekEnd) position += static_cast<std::int64_t>(content_.size());
  // The end itself is allowed, anything beyond it is not: read and write rely on position_ never
  // passing the content, or copy and replace would throw.
  if (position < 0 || position > static_cast<std::int64_t>(content_.size())) {
    return kInvalidArgument;
  }
  position_ = static_cast<std::size_t>(position);
  return result ? tell(result) : kResultOk;
}

tresult Stream::tell(std::int64_t* position) {
  if (!position) return kInvalidArgument;
  *position = static_cast<std::int64_t>(position_);
  return kResultOk;
}

tresult Application::getName(char16_t* name) {
  copyText(name, std::size(String128{}), std::u16string_view(u"Kestova host"));
  return kResultOk;
}

tresult ComponentHandler::Check(bool inOrder) {
  // A stray call is counted but still answered with kResultOk, so the plug-in doesn't notice.
  if (!inOrder || std::this_thread::get_id() != thread_) ++strayCalls_;
  return kResultOk;
}

tresult ComponentHandler::beginEdit(ParamID id) {
  const std::lock_guard guard(lock_);
  // insert tells whether the parameter was free: a second begin without an end counts as stray.
  return Check(held_.insert(id).second);
}

tresult ComponentHandler::endEdit(ParamID id) {
  const std::lock_guard guard(lock_);
  ++gestures_[id];
  return Check(held_.erase(id) > 0);
}

tresult ComponentHandler::performEdit(ParamID id, ParamValue normalized) {
  const std::lock_guard guard(lock_);
  // The value is kept even when no edit is open.
  edits_.push_back({id, normalized});
  return Check(held_.contains(id));
}

tresult ComponentHandler::restartComponent(std::int32_t flags) {
  // Flags gather until TakeRestarts fetches them; being atomic, they need no lock.
  restarts_ |= flags;
  return Check();
}

int ComponentHandler::Gestures(ParamID id) {
  const std::lock_guard guard(lock_);
  return gestures_[id];
}

std::vector<Edit> ComponentHandler::TakeEdits() {
  const std::lock_guard guard(lock_);
  return std::exchange(edits_, {});
}

tresult ValueQueue::getPoint(std::int32_t index, std::int32_t* sampleOffset, ParamValue* value) {
  if (index < 0 || index >= getPointCount()) return kInvalidArgument;
  std::tie(*sampleOffset, *value) = points_[static_cast<std::size_t>(index)];
  return kResultOk;
}

tresult ValueQueue::addPoint(std::int32_t sampleOffset, ParamValue value, std::int32_t* index) {
  points_.emplace_back(sampleOffset, value);
  if (index) *index = getPointCount() - 1;
  return kResultOk;
}

IParamValueQueue* ParameterChanges::getParameterData(std::int32_t index) {
  if (index < 0 || index >= getParameterCount()) return nullptr;
  return &queues_[static_cast<std::size_t>(index)];
}

IParamValueQueue* ParameterChanges::addParameterData(const ParamID* id, std::int32_t* index) {
  auto queue = std::find_if(queues_.begin(), queues_.end(),
                            [&](ValueQueue& other) { return other.getParameterId() == *id; });
  if (queue == queues_.end()) {
    // A deque leaves the earlier queues in place when it grows, so pointers that the plug-in holds
    // stay valid. Iterators don't, so the new queue is looked up again.
    queues_.emplace_back(*id);
    queue = std::prev(queues_.end());
  }
  if (index) *index = static_cast<std::int32_t>(queue - queues_.begin());
  return &*queue;
}

void ParameterChanges::Add(ParamID id, std::int32_t sampleOffset, ParamValue value) {
  addParameterData(&id, nullptr)->addPoint(sampleOffset, value, nullptr);
}

tresult EventList::getEvent(std::int32_t index, Event* event) {
  if (index < 0 || index >= getEventCount()) return kInvalidArgument;
  *event = events_[static_cast<std::size_t>(index)];
  return kResultOk;
}

tresult EventList::addEvent(Event* event) {
  events_.push_back(*event);
  return kResultOk;
}

}  // namespace host
