#pragma once

#include <functional>
#include <memory>

#include "io/xml/xml_item.h"
#include "text/string.h"

class YPresetManagerBase;

/// The presets file of a manager as a window shows it, for changing it piece by piece.
///
/// Others may change the file at the same time. So each change reads it afresh, finds there what
/// the user has seen, and saves the rest as it is now. The answer is the element that the change
/// leaves behind, in a document that takes the place of the one before. It is null when the folder
/// or the preset is gone, or no longer what the user has seen; then the file stays as it was.
///
/// A file that can't be read or written throws, and the document stays.
class YPresetLibrary {
 public:
  explicit YPresetLibrary(YPresetManagerBase& manager);
  ~YPresetLibrary();

  /// Reads the file, and gives its presets the compressed form there, too. A missing file is empty.
  void Read();
  /// The same after others have changed the file. Returns the element that now stands for the one
  /// shown, or null.
  YXMLItem* ReadAgain(const YXMLItem& shown);

  /// Presets and folders in it stay until the next change.
  YXMLItem& GetDocument() const { return *document_; }
  /// See `YPresetManagerBase`.
  YXMLItem* FindCurrentPreset() const;

  /// Both take what the file holds now; what is gone there, as it was shown.
  void LoadPreset(const YXMLItem& preset) const;
  void ExportFolder(const YXMLItem& folder, const YString& path) const;

  /// The state of the manager's object at one moment. The user may take his time to say where it
  /// goes, and a song steps on meanwhile.
  struct Draft {
    YXMLItem preset;
    uint32_t loads = 0;  // of the manager, until then
  };
  Draft MakeDraft() const;
  /// Both keep a draft. It becomes the current preset, unless another one plays by now. A preset
  /// without a name is one of a kind that shows pictures.
  YXMLItem* AddPreset(const YXMLItem& folder, const YString& name, Draft draft);
  YXMLItem* ReplacePreset(const YXMLItem& preset, Draft draft);
  /// Keeps another state, in readable form.
  YXMLItem* ReplacePreset(const YXMLItem& preset, YXMLItem state);

  YXMLItem* AddFolder(const YXMLItem& parent, const YString& name);
  YXMLItem* RenameFolder(const YXMLItem& folder, const YString& name);
  /// Removes a preset, or a folder with all that is in it. What is left is the folder around it.
  YXMLItem* Remove(const YXMLItem& item);

  // ---- A folder from a file of its own, which another user or computer has saved

  /// One that breaks off, has folders without names, or holds another kind of presets, throws.
  void ReadFolder(const YString& path, YXMLItem& folder) const;
  /// Takes out the presets without a name, for kinds whose presets have one. Returns how many.
  static int32_t RemoveUnnamed(YXMLItem& folder);
  /// Puts what the other folder holds in the place of what is in this one, which keeps its name.
  YXMLItem* ReplaceContent(const YXMLItem& folder, const YXMLItem& other);

 private:
  /// Gets the element that stands for the one shown, and returns what to show then. Null means that
  /// there is nothing to save.
  using Action = std::function<YXMLItem*(YXMLItem& present)>;
  YXMLItem* Change(const YXMLItem& shown, const Action& action);
  YXMLItem ReadPresent() const;
  /// Returns the same preset.
  YXMLItem* MakeCurrent(YXMLItem* preset, uint32_t loads);

  YPresetManagerBase& manager_;
  std::unique_ptr<YXMLItem> document_;
};
