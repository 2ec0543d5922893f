// A shared library, loaded for as long as the object lives.
#pragma once

#include <filesystem>

namespace host {

class Library {
 public:
  /// Throws Failure with the loader's reason.
  explicit Library(const std::filesystem::path& path);
  ~Library();
  Library(const Library&) = delete;
  Library& operator=(const Library&) = delete;

  void* Handle() const { return handle_; }
  /// An exported function, or null.
  template <class Function>
  Function* Find(const char* name) const {
    return reinterpret_cast<Function*>(FindSymbol(name));
  }

 private:
  void* FindSymbol(const char* name) const;

  void* handle_;
};

}  // namespace host
