#include "io/files/path.h"

#include <algorithm>
#include <string_view>

#include "text/string_list.h"

namespace {
/// Where the file name is cut off, or -1. Below the root of this system a '\' is a letter like any
/// other; elsewhere it may come from a file that was stored on another one.
int32_t FindSeparator(const YString& path) {
  if (path.FindChar(u'/') == 0) return path.ReverseFindChar(u'/');
  const int32_t backslash = path.ReverseFindChar(u'\\');
  return backslash >= 0 ? backslash : path.ReverseFindChar(u'/');
}

bool StepsUp(const YString& path) {
  return path == ".." || path.Mid(0, 3) == "../";
}
}  // namespace

namespace YPath {

YString GetDirectory(const YString& path) {
  const int32_t separator = FindSeparator(path);
  return separator == 0 ? YString("/") : path.Mid(0, std::max(separator, 0));
}

YString GetFileName(const YString& path) {
  return path.Mid(FindSeparator(path) + 1);
}

YString GetExtension(const YString& path) {
  const YString name = GetFileName(path);
  const int32_t dot = name.ReverseFindChar(u'.');
  return dot < 0 ? YString() : name.Mid(dot + 1);
}

YString GetFileNameWithoutExtension(const YString& path) {
  const YString name = GetFileName(path);
  return name.Mid(0, name.FindChar(u'.') < 0 ? YString::kWhole : name.ReverseFindChar(u'.'));
}

YString RemoveExtension(const YString& path) {
  const int32_t length = GetExtension(path).Length();
  return length == 0 ? path : path.Mid(0, path.Length() - length - 1);
}

YString AppendExtension(const YString& path, const YString& extension) {
  return path + "." + extension;
}

YString ChangeExtension(const YString& path, const YString& extension) {
  const int32_t dot = path.ReverseFindChar(u'.');
  const bool hasExtension = dot >= std::max(FindSeparator(path), 0);
  return AppendExtension(hasExtension ? path.Mid(0, dot) : path, extension);
}

YString Combine(const YString& base, const YString& relative) {
  if (base.IsEmpty()) return relative;
  if (relative.IsEmpty()) return base;
  YString folder = base;
  if (folder[folder.Length() - 1] != u'/') folder += u'/';
  YString rest = relative.Mid(relative[0] == u'/');
  while (folder.Length() > 1 && StepsUp(rest)) {
    const int32_t above = folder.ReverseFindChar(u'/', folder.Length() - 2);
    if (folder.Mid(above + 1) == "../") break;
    rest = rest.Mid(3);
    folder = folder.Mid(0, above + 1);
  }
  return folder + rest;
}

YString CombineWithDirectoryOf(const YString& filePath, const YString& relative) {
  return Combine(GetDirectory(filePath), relative);
}

YString MakeFileName(const YString& text) {
  if (text == "." || text == "..") return {};
  // Some of these would lead into other folders, the others would end a link or begin a query.
  constexpr std::u16string_view kForbidden = u"/\\\"<>&#%?";
  YString name;
  for (int32_t i = 0; i < text.Length(); ++i) {
    const bool allowed = text[i] >= u' ' && kForbidden.find(text[i]) == kForbidden.npos;
    name += allowed ? text[i] : u'_';
  }
  return name;
}

YString MakeRelative(const YString& target, const YString& base) {
  if (target == base) return {};
  YStringList to;
  YStringList from;
  target.Split(u'/', to);
  base.Split(u'/', from);
  int32_t shared = 0;
  while (shared < to.Count() && shared < from.Count() && to[shared] == from[shared]) ++shared;
  const bool sharesRoot = target[0] == u'/' && base[0] == u'/';
  if (shared == 0 && !sharesRoot) return target;

  YString path;
  for (int32_t i = shared; i < from.Count(); ++i) path = Combine(path, "..");
  for (int32_t i = shared; i < to.Count(); ++i) path = Combine(path, to[i]);
  return path;
}

}  // namespace YPath
