#include "presets/exchange/preset_exchange.h"

#include <algorithm>
#include <limits>
#include <string>
#include <unordered_map>

#include "core/date_time.h"
#include "io/files/memory_stream.h"
#include "io/net/url.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "presets/preset_manager.h"
#include "text/exception.h"

namespace {

constexpr int64_t kInterval = 7 * 86400;
constexpr char kLastAttempt[] = "LastOnlineExchange";
constexpr char kNumber[] = "ExchangeIndex";
/// More new ones at once would bury the user's own.
constexpr int32_t kMostEntries = 10'000;

[[noreturn]] void ThrowUnreachable() {
  throw YException(Translate("Could not access the preset exchange server."));
}

/// A time that is damaged, or still to come, tells nothing.
bool IsDue(const YXMLItem& document) {
  const YString* const last = document.FindAttribute(kLastAttempt);
  if (!last) return true;
  try {
    const YDateTime time = YDateTime::Parse(*last);
    const int64_t passed = YDateTime::GetLocalTime().GetTotalSeconds() - time.GetTotalSeconds();
    return time.ToText() != *last || passed < 0 || passed > kInterval;
  } catch (const YException&) {
    return true;
  }
}

/// Behind the largest number there would be no next one, so it counts for none.
int32_t GetNumber(const YXMLItem& item, int32_t otherwise) {
  const YString* const text = item.FindAttribute(kNumber);
  const int64_t number = text ? text->ToInteger() : otherwise;
  constexpr std::numeric_limits<int32_t> kRange;
  return number >= kRange.min() && number < kRange.max() ? static_cast<int32_t>(number) : otherwise;
}

/// Nobody gets past a preset that can't be loaded when stepping from one to the next.
void DropDamaged(YXMLItem& received) {
  YXMLAllowance allowance;
  for (YXMLItem* const preset : YPresetManagerBase::CollectPresets(received)) {
    if (!preset->FindAttribute("compressed")) continue;
    bool isWhole = false;
    try {
      YMemoryStream packed;
      YHexaStream::DecodeToStream(*preset, packed, false);
      isWhole = YXMLItem().LoadWholeCompressed(packed, allowance);
    } catch (const YException&) {
      if (allowance.IsExceeded()) ThrowUnreachable();
    }
    if (!isWhole) preset->Remove();
  }
}

/// Takes out what earlier exchanges have brought, and returns the number for this one.
int32_t DropKnown(YXMLItem& received, int32_t next) {
  int32_t latest = 0;
  for (YXMLTreeIterator items(received); const YXMLItem* const item = items.Next();) {
    // What lacks a name would keep the user's own presets from being shown.
    if (item->GetName().EqualsNoCase("Directory")) item->GetRequiredAttribute("Name");
    if (!item->GetName().EqualsNoCase("preset")) continue;
    item->GetRequiredAttribute("name");
    const int32_t number = GetNumber(*item, -1);
    latest = std::max(latest, number);
    if (number < next) items.RemoveCurrent();
  }
  // Never less than before: what the user has deleted would return.
  return std::max({latest + 1, next, 1});
}

/// How many presets and folders there are, and whatever else lies beside them.
int32_t CountEntries(const YXMLItem& folder) {
  int32_t count = 0;
  for (const YXMLItem& entry : folder.SubItems()) {
    ++count;
    if (entry.GetName().EqualsNoCase("Directory")) count += CountEntries(entry);
  }
  return count;
}

/// Whether the user has made a preset, named it, and never sent it.
bool IsToBeSent(const YXMLItem& preset) {
  const YString name = preset.GetAttributeOrDefault("name", {});
  if (name.IsEmpty() || name.Find("preset") >= 0 || preset.FindAttribute(kNumber)) return false;
  if (!preset.FindAttribute("compressed")) return true;
  try {
    // Earlier versions have packed the mark with the rest.
    YXMLItem item;
    YPresetManagerBase::ReadCompressedElement(preset, item);
    return !item.FindAttribute(kNumber);
  } catch (const YException&) {
    return false;  // it is damaged
  }
}

/// The names of the folders around a preset, and its own.
std::u16string GetPlace(const YXMLItem& preset) {
  std::u16string place = preset.GetAttributeOrDefault("name", {}).ToStdWide();
  for (const YXMLItem* folder = preset.GetParent(); folder->GetParent();
       folder = folder->GetParent()) {
    place = folder->GetRequiredAttribute("Name").ToStdWide() + u'\0' + place;
  }
  return place;
}

}  // namespace

YPresetExchange::YPresetExchange(const YPresetManagerBase& manager, YString url)
    : file_(manager.GetPresetsFilePath()), name_(manager.name), url_(std::move(url)) {}

std::optional<int32_t> YPresetExchange::Run(Occasion occasion, const YRequestRun& run) const {
  if (!NoteAttempt(occasion)) return std::nullopt;
  YXMLItem received = Receive(run);
  run.report(2);
  YXMLItem present;
  const int32_t count = TakeIn(received, present);
  run.report(3);

  YXMLItem own = present;
  bool isAny = false;
  for (YXMLItem* const preset : YPresetManagerBase::CollectPresets(own)) {
    if (IsToBeSent(*preset)) {
      isAny = true;
    } else {
      preset->Remove();
    }
  }
  if (isAny) {
    Send(own, run);
    MarkSent(present);
  }
  run.report(kSteps);
  return count;
}

/// Before the server is asked: one that fails would be asked again each time otherwise.
bool YPresetExchange::NoteAttempt(Occasion occasion) const {
  bool isWanted = true;
  YPresetManagerBase::ChangePresetsFile(file_, [&](YXMLItem& document) {
    isWanted = occasion == Occasion::Request || IsDue(document);
    if (isWanted) document.SetAttribute(kLastAttempt, YDateTime::GetLocalTime().ToText());
    return isWanted;
  });
  return isWanted;
}

/// To the user, all that can go wrong with a connection is the same.
YDataBlock YPresetExchange::Ask(YFormFields fields, int32_t step, const YRequestRun& run) const {
  fields.insert(fields.begin(), {"id", name_});
  YString host;
  YString path;
  uint16_t port;
  YURL::Parse(url_, host, path, port);
  try {
    YHTTPStream stream(run.stop);
    stream.Open(host, path, fields, port);
    run.report(step);
    if (stream.Request()) {
      YMemoryStream reply;
      stream.CopyTo(reply);
      return reply.GetDataBlock();
    }
  } catch (const YException&) {
  }
  ThrowUnreachable();
}

YXMLItem YPresetExchange::Receive(const YRequestRun& run) const {
  YMemoryStream reply(Ask({{"cmd", "receive"}}, 1, run));
  try {
    YXMLAllowance allowance;
    YXMLItem document;
    document.LoadWholeCompressed(reply, allowance);
    if (document.GetFirst() || document.GetAttributes().Count() > 0) return document;
  } catch (const YException&) {
    // Some networks answer in place of the server.
  }
  ThrowUnreachable();
}

/// Returns how many presets are new. `present` becomes a copy of all that there are.
int32_t YPresetExchange::TakeIn(YXMLItem& received, YXMLItem& present) const {
  int32_t count = 0;
  YPresetManagerBase::ChangePresetsFile(file_, [&](YXMLItem& document) {
    const int32_t number = DropKnown(received, GetNumber(document, 0));
    if (CountEntries(received) > kMostEntries) ThrowUnreachable();
    DropDamaged(received);
    count = YPresetManagerBase::MergeDirectory(document, received, number);
    YPresetManagerBase::CompressPresets(document);
    present = document;
    document.SetAttributeInt(kNumber, number);
    return true;
  });
  return count;
}

void YPresetExchange::Send(const YXMLItem& presets, const YRequestRun& run) const {
  YMemoryStream packed;
  presets.SaveToCompressedStream(packed);
  YMemoryStream reply(Ask({{"cmd", "send"}, {"data", YHexaStream::EncodeBytes(packed)}}, 4, run));
  YString line;
  reply.TryReadTextLine(line);
  const YString answer = YHTTPStream::MakeMessage(line);
  if (answer.IsEmpty()) ThrowUnreachable();
  if (!answer.EqualsNoCase("OK")) throw YException(answer);
}

/// What the user has kept or moved since `present` was read stays for the next time.
void YPresetExchange::MarkSent(const YXMLItem& present) const {
  std::unordered_map<std::u16string, int> sent;
  for (const YXMLItem* const preset : YPresetManagerBase::CollectPresets(present)) {
    if (!preset->FindAttribute(kNumber)) ++sent[GetPlace(*preset)];
  }
  YPresetManagerBase::ChangePresetsFile(file_, [&](YXMLItem& document) {
    for (YXMLItem* const preset : YPresetManagerBase::CollectPresets(document)) {
      if (!preset->FindAttribute(kNumber) && sent[GetPlace(*preset)]-- > 0) {
        preset->SetAttributeInt(kNumber, 0);
      }
    }
    return true;
  });
}

void YPresetExchange::MarkImported(YXMLItem& folder) {
  YPresetManagerBase::SetExchangeIndex(folder, false, 0);
}
