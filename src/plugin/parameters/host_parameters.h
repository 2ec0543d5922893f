#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/shared_value.h"
#include "plugin/parameters/automation.h"
#include "plugin/parameters/parameter_glides.h"

class ParameterBaseCustom;
class YAudioPlugin;
class YParameterLookup;
class YPlugin;
class YPluginEditor;
struct YParameterDescription;

/// The parameters of a plug-in as its host sees them, in one row from 0, and the automation
/// adapters behind them. Hosts, editors, MIDI and presets move the sound through it.
///
/// An index that no parameter has gets a neutral answer.
class YHostParameters {
 public:
  explicit YHostParameters(YAudioPlugin& plugin);
  ~YHostParameters();

  int32_t GetParameterCount() const { return parameterCount_; }
  /// `quiet` leaves out telling the effect and the editor.
  void SetParameter(int32_t index, double value, bool quiet = false);
  void SetParameterIfChanged(int32_t index, double value, bool quiet = false);
  double GetParameter(int32_t index);
  /// Puts another value than the present one into stored settings.
  void StoreParameterAt(int32_t index, double value, YXMLItem& settings);
  YString GetParameterName(int32_t index);
  /// The name with its groups, by which stored assignments find the parameter again.
  YString GetParameterID(int32_t index);
  YString GetParameterValueName(int32_t index);
  YString GetParameterValueNameFrom01(int32_t index, double value);
  double ParseParameterValueName(int32_t index, const YString& text);
  YString GetParameterUnitsName(int32_t index);
  YAutomationType GetParameterType(int32_t index);
  double GetParameterDefaultValue(int32_t index);

  /// The parameter with that identifier, or -1.
  int32_t FindParameterIndexByID(const YString& id);
  /// The same for identifiers as older versions wrote them; always finds one. `found` receives the
  /// present identifier when it is another one.
  int32_t FindParameterByName(const YString& name, YString* found = nullptr);

  // ---- To the host

  void SendAutomation(int32_t index, double value);
  void SendAllParametersToHost();
  /// The user is changing a parameter. Hosts record, and undo, only what lies between the begin and
  /// the end of an edit: the first call begins one. What the host sends for the parameter until its
  /// end is out of date.
  void HoldParameter(int32_t index);
  bool IsHeld(int32_t index) const;
  /// Sets what the host sends, unless it is out of date: hosts hand back what they are told, a
  /// block later or more, and may have rounded it.
  void SetParameterFromHost(int32_t index, double value);
  /// Comes about twenty times a second while the editor can be seen, and ends the edits that the
  /// user is through with.
  void UpdateEdits(const YPluginEditor& editor);
  void EndEdits();

  // ---- To the editor

  /// Lets the editor show the adapter's values again soon.
  void NeedUpdateEditor(YAutomationAdapter& adapter);
  /// Starts handing such requests to the user-interface thread. An editor that is created does it.
  void StartEditorUpdates();

  // ---- Automation adapters

  const std::vector<YAutomationAdapter*>& GetAutomationAdapters() const { return adapters_; }
  void AddAutomationAdapter(std::unique_ptr<YAutomationAdapter> adapter);
  /// The same for one that stays its owner's, and outlives the plug-in or
  /// `ClearAutomationAdapters`.
  void AddAutomationAdapter(YAutomationAdapter& adapter);
  /// Turns the effect's descriptions into adapters and puts the effect under `processingLock`.
  /// Called again, it only adds those of the dynamic descriptions.
  void CreateParameters(YPlugin& effect, const YString& prefix = {});
  /// One parameter that belongs to the framework. The description must outlive the plug-in's
  /// adapters.
  ParameterBaseCustom& CreateCustomParameter(YParameterDescription& description,
                                             const YString& prefix, int32_t order);
  /// The adapter of one of the effect's parameters, or null.
  YAutomationAdapter* FindEffectParameter(int32_t effectIndex) const;
  /// Gives the host's indices out, in the order of the adapters' sort keys.
  void BuildParameterTable();
  void DestroyTemporaryAutomationAdapters();
  void ClearAutomationAdapters();

  /// For a block, which holds `processingLock`.
  YParameterGlides glides;

 private:
  struct Refresh;  // the way to the user-interface thread

  template <class Result, class Use>
  Result AskParameter(const char* place, int32_t index, Result neutral, Use&& use);
  const YParameterLookup& GetLookup();
  template <class Condition>
  void RemoveAdapters(Condition&& condition);

  YAudioPlugin& plugin_;
  std::vector<YAutomationAdapter*> adapters_;  // in the host's order
  std::vector<std::unique_ptr<YAutomationAdapter>> ownAdapters_;
  std::vector<YAutomationAdapter*>
      effectAdapters_;  // by the effect's own index, null where none is
  int32_t hostParameterCount_ = 0;
  int32_t parameterCount_ = 0;               // without the temporary ones
  std::vector<YShared<uint8_t>> heldTicks_;  // by the host's index, until its edit ends
  std::unique_ptr<YParameterLookup> lookup_;
  std::unique_ptr<Refresh> refresh_;
};
