/*
 * Counts the users of the library under one lock. The first YModuleReference creates the module
 * and starts the subsystems, the last one stops them and deletes it. In between, the module
 * answers service calls by name, while the static functions derive names and folders from the
 * library's path and work without an instance.
 */
#include "library/module.h"

#include <algorithm>
#include <string_view>

#include "core/lock.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "platform/library.h"
#include "text/exception.h"
#include "text/folding.h"
#include "text/translation.h"

namespace {

/// The library lock, and what it guards.
constinit YLock libraryLock;
constinit YModule* instance = nullptr;
constinit int references = 0;

// Constant initialization matters here: static initializers in other source files may call
// SetSubsystems, and no later initializer of this span can then wipe out what they set.
constinit std::span<const YSubsystem> subsystems;

bool SameName(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, YLowerCase, YLowerCase);
}

}  // namespace

YModuleReference::YModuleReference() {
  const YLocker locker(libraryLock);
  if (!instance) instance = new YModule;
  // The count is already 1 while the subsystems start, so a reference that one of them takes makes
  // it 2 and starts nothing again. Such a nested call enters the lock that this thread still
  // holds.
  if (++references == 1) instance->StartSubsystems();
}

YModuleReference::~YModuleReference() {
  const YLocker locker(libraryLock);
  // What ends may still take references of its own, so this one goes last.
  if (references == 1) YModule::StopSubsystems();
  if (--references > 0) return;
  delete instance;
  instance = nullptr;
}

YModule* YModule::GetInstance() noexcept {
  return instance;
}

YModule::YModule() {
  // Other modules may ask for these; this library has no further plug-ins and no styles to share.
  for (const char* name : {"YRegisterAllPlugins", "YWindowsCreateStyle", "YWindowsRegisterStyle"})
    AddService(name, [](YModule&, YEventArguments&) -> int64_t { return 0; });
}

YModule::~YModule() {
  YTranslationDictionary::Install(nullptr);
}

void YModule::SetSubsystems(std::span<const YSubsystem> table) {
  const YLocker locker(libraryLock);
  subsystems = table;
}

void YModule::StartSubsystems() {
  for (const YSubsystem& subsystem : subsystems)
    guarded("YModule::StartSubsystems", [&] { subsystem.start(*this); });
}

void YModule::StopSubsystems() {
  for (auto subsystem = subsystems.rbegin(); subsystem != subsystems.rend(); ++subsystem)
    guarded("YModule::StopSubsystems", subsystem->stop);
}

const YString& YModule::GetPath() {
  // Allocated once and never deleted, so the reference stays valid even while static objects are
  // being destroyed.
  static const auto& path = *new YString(YFile::NormalizePath(YString::FromUTF8(OwnLibraryPath())));
  return path;
}

YString YModule::GetName() {
  return YPath::GetFileNameWithoutExtension(GetPath());
}

YString YModule::GetDataPath(const YString& name) {
  const YString path = YPath::Combine(YFile::GetSystemPath(YSystemFolder::UserData), name);
  // Whoever writes there learns what is wrong with the folder.
  guarded("YModule::GetDataPath", [&] { YFile::CreatePath(path); });
  return path;
}

YString YModule::GetDocumentationPath() {
  return YPath::Combine(GetGlobalDataPath(), "DocEffects");
}

YString YModule::LoadDocumentation(const YString& name) {
  return guarded("YModule::LoadDocumentation", YString(), [&] {
    const YString path = YPath::Combine(GetDocumentationPath(), name + ".txt");
    if (!YFile::Exists(path)) return YString();
    YStdFileStream file(path, YOpenRead);
    return file.ReadAllText();
  });
}

// Searches in the order of registration, so the first of two services with the same name wins. The
// result of a match is passed on unchanged.
int64_t YModule::FindService(const char* name, YEventArguments& arguments) {
  for (const NamedService& service : services_) {
    if (SameName(service.name, name)) return service.service(*this, arguments);
  }
  return -1;
}
