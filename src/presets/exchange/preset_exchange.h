#pragma once

#include <cstdint>
#include <optional>

#include "core/background_request.h"
#include "io/net/http_stream.h"

class YPresetManagerBase;
class YXMLItem;

/// One exchange of presets with other users: it brings in what the makers' server offers, and sends
/// those that the user has made and that were never sent before.
///
/// It takes its time, so a background request runs it. Others change the presets file meanwhile:
/// nobody waits for the server, and each change is made in the file as it is then.
///
/// Presets that are not to be sent carry the attribute "ExchangeIndex": the number of the exchange
/// that brought them, or 0 for those that were sent or came from a file.
class YPresetExchange {
 public:
  /// What begins an exchange. By itself it runs at most once a week.
  enum class Occasion { Weekly, Request };
  static constexpr int32_t kSteps = 5;

  /// `url` is the address of the server's script.
  YPresetExchange(const YPresetManagerBase& manager, YString url);

  /// Returns how many presets are new, or nothing when the week isn't over. What fails throws; the
  /// presets that came before stay, and the user's own are sent again another time.
  std::optional<int32_t> Run(Occasion occasion, const YRequestRun& run) const;

  /// For a folder that the user imports: what is in it may be the work of others, and isn't sent.
  static void MarkImported(YXMLItem& folder);

 private:
  bool NoteAttempt(Occasion occasion) const;
  YXMLItem Receive(const YRequestRun& run) const;
  int32_t TakeIn(YXMLItem& received, YXMLItem& present) const;
  void Send(const YXMLItem& presets, const YRequestRun& run) const;
  void MarkSent(const YXMLItem& present) const;
  /// Reports a step once there is a connection.
  YDataBlock Ask(YFormFields fields, int32_t step, const YRequestRun& run) const;

  YString file_;
  YString name_;  // of the kind of presets
  YString url_;
};
