#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "gui/draw/style_items.h"
#include "gui/window/window_system.h"
#include "text/string.h"

class YContentDataRef;
class YContentObject;
class YControl;
class YDynamicLibrary;
class YModule;
class YStyle;
class YValue;
class YXMLItem;
enum class YHelpRequest : int32_t;
struct YEventArguments;

/// What windows need from the rooms above them.
class YWindowServices {
 public:
  virtual ~YWindowServices() = default;

  /// Asks with "yes" and "no" and waits for the answer.
  virtual bool AskQuestion(const YContentDataRef& question, YControl* owner) = 0;
  /// Returns at once: the window may stand in that of a host.
  virtual void ShowError(const YString& message, YControl* owner) = 0;
  virtual void ShowHelp(YHelpRequest request, YControl& control) = 0;
  /// Makes the children and layouts that the elements below `element` describe.
  virtual void LoadChildren(YControl& owner, const YXMLItem& element, bool addToLayout) = 0;
  /// Makes the typed value that an element describes; null when it is of no known type.
  virtual std::unique_ptr<YValue> LoadValue(const YXMLItem& element) = 0;
  /// Rich text, for all that shows a content.
  virtual std::unique_ptr<YContentObject> MakeRichText(const YString& markup, bool singleLine) = 0;
  /// The skin of all windows that have none of their own, with its definition loaded.
  virtual std::unique_ptr<YStyle> MakeDefaultStyle() = 0;
};

/// What all windows share. It exists from before the first one until after the last one; sound and
/// settings work without it.
class YWindows {
 public:
  /// Null while there are no windows.
  static YWindows* GetInstance() noexcept { return instance; }
  /// Does nothing when there is one already. The calling thread becomes that of the user interface.
  /// Without a style or a desktop it takes the usual ones; without a display it throws.
  static void CreateGlobalInstance(std::unique_ptr<YWindowServices> services,
                                   std::unique_ptr<YStyle> style = nullptr,
                                   std::unique_ptr<plat::Desktop> desktop = nullptr);
  /// When every window is gone. What another module shares with this one stays as it is.
  static void DestroyGlobalInstance();
  /// For the table of what starts with the library; the one above is the counterpart.
  static void Start(YModule& module);
  /// The service "YWindowsConfiguration": from now on this module uses what the first argument
  /// points to, which belongs to the module that loads it. Windows that are open keep their own.
  static int64_t AdoptGlobalInstance(YModule& module, YEventArguments& arguments);

  ~YWindows();
  YWindows(const YWindows&) = delete;
  YWindows& operator=(const YWindows&) = delete;

  /// Delivers the posted events of all modules that share these windows.
  static void ProcessEvents();

  YWindowSystem& GetWindowSystem() const { return *windowSystem_; }
  YWindowServices& GetServices() const { return *services_; }
  YStyle& GetCurrentStyle() const { return *currentStyle_; }
  /// After a style has taken another definition or other settings: all of its windows follow.
  void RefreshStyle(YStyle& style);

  /// Shows one pointer over every control, during a drag or while the user has to wait.
  void SetCursorOverride(YStdCursor cursor);
  void ClearCursorOverride();
  std::optional<YStdCursor> cursorOverride;

  /// In the order of their creation.
  std::vector<YControl*> windows;

  /// Touch screens: the pointer is never moved. A number, so that check boxes can be bound to it.
  int8_t tabletMode = 0;

 private:
  YWindows(std::unique_ptr<YWindowServices> services, std::unique_ptr<plat::Desktop> desktop);
  void UpdateCursor();
  /// Has this module work with `windows` from now on; null for none.
  static void Use(YWindows* windows);

  static YWindows* instance;
  static YWindows* own;  // the one made here

  std::unique_ptr<YWindowServices> services_;
  std::unique_ptr<YWindowSystem> windowSystem_;
  std::unique_ptr<YStyle> currentStyle_;

  /// A module that uses these windows: the one that made them, or another in place of its own. Each
  /// has a queue of posted events.
  struct User {
    void (*processEvents)();
    void (*useOwn)();
  };
  std::vector<User> users_;
};

/// What a module that has windows does for others of the framework.
class YWindowsModule {
 public:
  /// Comes right after another module was loaded: from then on both share the windows, if there are
  /// any.
  static void DLLLoaded(const YDynamicLibrary& library);
};
