#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <vector>

#include "core/event.h"
#include "io/xml/xml_item.h"
#include "text/string.h"

struct YStoreContext;

/// An object whose state the user keeps as presets.
class YPresetBase {
 public:
  /// Writes the state into a "preset" element.
  virtual void StorePreset(YXMLItem& preset) = 0;
  /// Returns whether the object took the state. One that doesn't suit it is passed by.
  virtual bool LoadPreset(YXMLItem& preset) = 0;

 protected:
  ~YPresetBase() = default;
};

/// Saves the presets of one kind of object and brings them back: one after the other, at random, or
/// crossed with each other.
///
/// They lie in one XML document in the user's data. Its "Directory" elements are folders with a
/// "Name"; its "preset" elements have a "name" and hold the state, readable or compressed. Other
/// plug-ins change the same file, so every operation reads it afresh, and nobody writes it but
/// through `ChangePresetsFile`.
class YPresetManagerBase {
 public:
  YPresetManagerBase(YPresetBase& object, YObject& sender, YString presetsName)
      : name(std::move(presetsName)), object_(object), sender_(sender) {}
  YPresetManagerBase(const YPresetManagerBase&) = delete;
  YPresetManagerBase& operator=(const YPresetManagerBase&) = delete;

  YPresetBase& GetObject() const { return object_; }
  /// Of the kind of object; the file is called after it.
  YString name;
  /// Posted for the user-interface thread when a preset has been loaded; the object is the sender.
  YEvent<YOnNotifyParams> OnChange;

  // ---- The current preset: the one that was loaded or saved last

  /// Presets come and go, so it is known by its name, too.
  struct Place {
    int32_t index = 0;  // among all that `CollectPresets` finds; -1 outside of the document
    /// Folders and name, such as "/Drums/Wide". Older settings don't tell it, and kinds without
    /// names have none.
    YString path;
  };
  Place GetCurrentPlace() const;
  void SetCurrentPlace(Place place);
  void SetCurrentPreset(const YXMLItem& preset) { SetCurrentPlace(Locate(preset)); }
  /// In the document of any element; null when it is gone, or can't be told from others.
  YXMLItem* FindCurrentPreset(const YXMLItem& element) const {
    return FindPreset(element, GetCurrentPlace());
  }
  /// The same for any other preset, by the place that it has in one document or had in another.
  static YXMLItem* FindPreset(const YXMLItem& element, const Place& place);
  static Place Locate(const YXMLItem& preset);
  /// Part of an object's own settings.
  void StoreCurrentPresetIndex(const YStoreContext& context);
  /// Changes whenever the object gets another state, be it from a preset or from its owner.
  uint32_t GetLoadCount() const { return loads_; }

  // ---- Loading. When the answer is false or 0, the object is as it was: there is no file, or too
  // ---- little in it. A preset that can't be read throws.

  /// The next preset for 1, the previous one for -1, around the ends. One that can't be read
  /// becomes the current preset, too.
  bool LoadPresetByOffset(int32_t offset);
  bool LoadRandomPreset();
  /// Breeds a new state from presets of the folder "Randomizer", from many of "Randomizer Multi",
  /// or from any where these folders are missing. A positive answer tells that it was loaded.
  int32_t Randomize();
  /// Loads one "preset" element, which becomes the current preset.
  bool ApplyPresetItem(const YXMLItem& preset);

  // ---- Saving

  /// Adds the object's state behind the presets outside of all folders. An empty name gives a
  /// preset without one, for kinds that show pictures.
  void SaveNewPreset(const YString& presetName) { AddPreset(MakePreset(presetName)); }
  void AddPreset(YXMLItem preset);
  /// The "preset" element for the object's state as it is now.
  YXMLItem MakePreset(const YString& presetName) const;

  // ---- The file

  YString GetPresetsFileName() const { return name + "presets.xml"; }
  /// Presets that an installation has left one folder above are merged in first.
  YString GetPresetsFilePath() const;

  /// Reads a presets file. A missing one is an empty document; one that is damaged throws, and the
  /// message says what the user can do.
  static void LoadPresetsFile(const YString& path, YXMLItem& document);
  /// Does the same, lets `change` work on the document, and saves it when the answer is true.
  /// Everybody else waits meanwhile.
  using Change = std::function<bool(YXMLItem& document)>;
  static void ChangePresetsFile(const YString& path, const Change& change);
  /// The same for the manager's own file, where all presets are compressed before and after. An
  /// empty `document` takes what the file then holds.
  void ChangePresets(YXMLItem& document, const Change& change) const;

  // ---- The document

  /// What menus and lists show for a preset that has a name.
  static bool GetPresetContent(const YXMLItem& preset, YString& content);
  /// All presets below an element: its own, then those of each folder.
  static std::vector<YXMLItem*> CollectPresets(const YXMLItem& folder);
  /// Gives presets the compressed form, up to the first without a name. Returns how many had
  /// another form, or 0 when there is such a one.
  static int32_t CompressPresets(YXMLItem& document);
  /// Fills an element with the readable form of a preset.
  static void ReadCompressedElement(const YXMLItem& preset, YXMLItem& item);

  /// Moves presets and folders into a folder that lacks them; what has a name that is there already
  /// stays behind, and so does a preset without a name when there is one that holds the same. The
  /// new presets carry `exchangeIndex`: 0 for those from files, or the number of the exchange with
  /// other users that brought them. Returns how many there are.
  static int32_t MergeDirectory(YXMLItem& target, YXMLItem& source, int32_t exchangeIndex);
  static int32_t MergePresetsFile(const YString& target, const YString& source,
                                  int32_t exchangeIndex);
  /// Marks all presets in a folder, or those without a mark. Returns how many.
  static int32_t SetExchangeIndex(YXMLItem& folder, bool overwrite, int32_t exchangeIndex);

 private:
  /// Returns whether there is a document.
  bool ReadPresetsFile(YXMLItem& document) const;
  bool Load(YXMLItem& state, Place place);

  YPresetBase& object_;
  YObject& sender_;
  std::atomic<uint32_t> loads_ = 0;
  mutable YLock placeLock_;
  Place place_;
};

/// The manager of one kind of object, as a member of the object or its owner.
template <class T>
class YPresetManagerT : public YPresetManagerBase {
 public:
  explicit YPresetManagerT(T& object, YString presetsName = {})
      : YPresetManagerBase(object, object, std::move(presetsName)) {}
};
