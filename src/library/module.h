#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/command_call.h"
#include "text/string.h"

class YModule;

/// Something of the rooms above that starts and ends with the library. Both may take references to
/// the module, and what they throw keeps no other from starting or ending.
struct YSubsystem {
  void (*start)(YModule& module);
  void (*stop)();
};

/// What modules offer each other. They are built apart, so the call goes through a virtual
/// operation, and this is the only one.
class YModuleServices {
 public:
  /// Returns -1 when no service has this name, whatever its case.
  virtual int64_t FindService(const char* name, YEventArguments& arguments) = 0;

 protected:
  ~YModuleServices() = default;
};

/// The library while somebody uses it: its services for other modules, and the start and end of
/// what all plug-ins share. Hosts stop using it and begin anew as often as they like.
class YModule final : public YModuleServices {
 public:
  /// Null while nobody uses the library.
  static YModule* GetInstance() noexcept;

  /// Says what starts with the library, in this order; it ends in reverse. The table outlives the
  /// library, and is named while nobody uses it. The display isn't in it: that is opened with the
  /// first window, since many hosts load the library only to learn its name.
  static void SetSubsystems(std::span<const YSubsystem> subsystems);

  /// The file of the library and its name without the extension, which names the settings folder.
  static const YString& GetPath();
  static YString GetName();

  /// Folders in the user's data; a missing one is created.
  static YString GetDataPath(const YString& name);
  static YString GetOwnDataPath() { return GetDataPath(GetName()); }
  static YString GetGlobalDataPath() { return GetDataPath("Data"); }
  /// Where the help texts that the product ships lie, and one of them; empty when it is missing.
  static YString GetDocumentationPath();
  static YString LoadDocumentation(const YString& name);

  using Service = int64_t (*)(YModule& module, YEventArguments& arguments);
  int64_t FindService(const char* name, YEventArguments& arguments) override;
  void AddService(const char* name, Service service) { services_.push_back({name, service}); }

 private:
  friend class YModuleReference;
  YModule();
  ~YModule();
  void StartSubsystems();
  static void StopSubsystems();

  struct NamedService {
    const char* name;
    Service service;
  };
  std::vector<NamedService> services_;
};

/// Keeps the library in use. The plug-in object of either host interface holds one from before it
/// is built until after it is destroyed; the first one starts the library and the last one ends it.
class YModuleReference {
 public:
  YModuleReference();
  ~YModuleReference();
  YModuleReference(const YModuleReference&) = delete;
  YModuleReference& operator=(const YModuleReference&) = delete;
};
