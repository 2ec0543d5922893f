// The plain records in which an effect declares what it offers. The framework reads them to create
// the host's parameters, to store and load their values, to randomise and to build the parameter
// panel.
#pragma once

#include <cstdint>
#include <span>

#include "core/shared_value.h"
#include "text/string.h"

class YADSR;
class YAutomationAdapter;
class YBitmap;
class YPresetManagerBase;
class YSignalGenerator;
class YXMLItem;
struct YEnvelope;
struct YModelEvents;
struct YParameterDescription;

enum class YParameterKind : int32_t {
  None,
  Float,
  Integer,
  Enumeration,
  Switch,
  Group,   // heads the parameters that follow it; may have a switch of its own
  Button,  // a button of the panel, never a host parameter
  Text,    // a line of text in the panel, stored with the settings
};

/// Bits of `YParameterDescription::flags`.
enum YParameterFlag : uint32_t {
  kParameterActive = 1u << 0,        // the host sees it
  kParameterHighlighted = 1u << 1,   // its label stands out
  kParameterHidden = 1u << 2,        // never shown in the panel
  kParameterInterpolated = 1u << 3,  // glides from its old value to a new one
  kParameterGliding = 1u << 4,       // is gliding now; set by the block processing alone
  kParameterNeedsUpdate = 1u << 5,   // a change needs `UpdateProcessing`
  kParameterRandomizable = 1u << 6,
  kParameterJoinsInSliders = 1u << 7,  // the group joins the section before it, by control style
  kParameterFramed = 1u << 8,
  kParameterEnabled = 1u << 10,
  kParameterEndsGroup = 1u << 11,  // belongs to no group, and neither does what follows
  kParameterCollapsable = 1u << 12,
  kParameterWholeNumbers = 1u << 14,  // a float that takes whole numbers only
  kParameterJoinsInKnobs = 1u << 15,
  kParameterJoinsInButtons = 1u << 16,
  kParameterOutputGain = 1u << 17,  // the gain in dB that automatic gain compensation moves
  kParameterInMainPanel = 1u << 18,
  kParameterAdvanced = 1u << 19,

  kParameterDefaultFlags = kParameterActive | kParameterNeedsUpdate | kParameterRandomizable |
                           kParameterFramed | kParameterEnabled | kParameterInMainPanel,
};

/// How a float's range lies on the host's range from 0 to 1.
enum class YParameterLaw : int32_t { Linear, Square, FourthPower };

/// Two directions in one: with an empty text, returns the record's value as text. With any other
/// text, parses it into the record's value. The record may be a copy.
using YParameterText = YString (*)(YParameterDescription& record, const YString& text);

/// Percent, read and written: "50.0%" is 0.5.
YString YPercentValueText(YParameterDescription& record, const YString& text);

/// One parameter, group heading, panel button or text line. The effect owns the records and fills
/// them before it is connected; afterwards the framework writes the values, from any thread. While
/// processing, read them through the `Current` operations. What depends on the kind of parameter
/// goes through its typed value (parameter_value.h), which controls edit too.
struct YParameterDescription {
  YShared<uint32_t> flags = kParameterDefaultFlags;
  YParameterKind kind = YParameterKind::None;
  YString name;  // as shown
  YString id;    // as stored in settings
  YString help;
  YString innerContext;
  YString outerContext;
  YParameterText text = nullptr;
  YString format;  // of a number, such as "{+0.2} dB"; empty for the plain number
  /// The host sees smaller numbers first. Projects automate parameters by their place, so a later
  /// one goes behind all: above `kFrameworkParameterOrder`, and `kBehindTheRest` of generators.
  int32_t order = 0;

  struct {
    double minimum = 0, maximum = 0, defaultValue = 0;
    YShared<double> value;
    YShared<double> gliding;  // used in place of the value while the parameter glides
    YShared<double> latched;  // the value at the last `ApplyParameterValues`
    YParameterLaw law = YParameterLaw::Linear;
  } number;
  struct {
    int32_t minimum = 0, maximum = 0, defaultValue = 0;
    YShared<int32_t> value;
    YShared<int32_t> gliding;
    bool switcher = false;  // shown as a switcher
  } integer;
  struct {
    std::span<const char* const> names;
    int32_t defaultIndex = 0;
    YShared<int32_t> index;
    bool selector = false;  // shown as a selector
  } list;
  struct {
    uint8_t defaultValue = 0;
    YShared<uint8_t> value;
    bool captionButton = false;  // shown in the caption of a framed group
    bool button = false;         // shown as a button that stays down
  } toggle;
  struct {
    YShared<uint8_t>* on = nullptr;  // null: the group has no switch
    uint8_t defaultValue = 0;
    const YBitmap* icon = nullptr;          // at the right of the parameters
    YPresetManagerBase* presets = nullptr;  // of the group alone; they also make it random
  } group;
  void (*onButton)(int32_t index) = nullptr;
  YString textValue;

  // By control style of the panel:
  int32_t columns[3] = {0, 0, 0};         // of the grid that starts here, 0 for none
  int32_t moves[3] = {0, 0, 0};           // how far the record moves in the panel's order
  YAutomationAdapter* adapter = nullptr;  // set for parameters of the framework's own

  static YParameterDescription MakeFloat(YString name, YString id, double minimum, double maximum,
                                         double defaultValue);
  static YParameterDescription MakeInteger(YString name, YString id, int32_t minimum,
                                           int32_t maximum, int32_t defaultValue);
  static YParameterDescription MakeEnumeration(YString name, YString id,
                                               std::span<const char* const> names,
                                               int32_t defaultIndex = 0);
  static YParameterDescription MakeSwitch(YString name, YString id, bool defaultValue = false);
  static YParameterDescription MakeGroup(YString name);

  bool Has(uint32_t flag) const { return flags & flag; }

  /// What processing uses now: the value, or where a glide towards it has got to.
  double CurrentNumber() const { return Has(kParameterGliding) ? number.gliding : number.value; }
  int32_t CurrentInteger() const {
    return Has(kParameterGliding) ? integer.gliding : integer.value;
  }
  int32_t CurrentIndex() const { return list.index; }
  bool IsOn() const { return toggle.value != 0; }

  /// The value on the host's scale from 0 to 1, through the law of its range. Setting takes what
  /// lies outside for the nearest end, and what is no number for 0. `SetGlidingNormalized` sets
  /// what a glide has got to.
  double GetNormalized() const;
  double GetNormalizedDefault() const;
  void SetNormalized(double x);
  void SetGlidingNormalized(double x);

  /// The value as text, and back. A text that says nothing gives 0, "Off" or the first name.
  YString GetText() const;
  void SetText(const YString& typed);

  /// The same questions about other values, which change nothing.
  YString GetTextAt(double x) const;
  double FindNormalized(const YString& typed) const;

  /// The value as an attribute of the settings. One that is missing or names no item loads as the
  /// default, one outside the range as the nearest end.
  void Store(YXMLItem& item, const YString& key) const;
  void Load(const YXMLItem& item, const YString& key);

  /// The name of an item of an enumeration, empty when there is none, and the index of a name or
  /// -1.
  YString GetItemName(int32_t index) const;
  int32_t FindItem(const YString& itemName) const;
};

enum class YSpecialKind : int32_t {
  SignalGenerator,
  HarmonicsGenerator,
  ADSR,
  Envelope,
  EnvelopeGraph,
  Adapter,  // the effect brings the finished automation adapter
};

/// A whole object with many automatable values of its own. The field for its kind points to it. The
/// effect stores it in `OnStoreLoad`, and computes it anew after `ParameterChanged(-1)`.
struct YSpecialDescription {
  YSpecialKind kind = YSpecialKind::Adapter;
  YString name;
  YString innerContext;
  YString outerContext;
  YAutomationAdapter* adapter = nullptr;  // stays the effect's own
  YSignalGenerator* generator = nullptr;  // for both kinds of them
  YADSR* adsr = nullptr;
  YEnvelope* envelope = nullptr;           // guarded by the effect's lock
  YModelEvents* envelopeEvents = nullptr;  // null when no editor shows it
  int32_t order = 0;
  uint32_t randomDivisor = 1;  // random settings change one in so many generators
};
