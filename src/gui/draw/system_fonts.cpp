/*
 * Looks up installed fonts by face name and style. The first lookup scans the system's font folder
 * and sorts the descriptors of what could be loaded; later ones search the same list by bisection.
 * An unknown name ends in an exception, and so does a missing style unless the caller accepts any.
 */
#include <algorithm>
#include <vector>

#include "gui/draw/font.h"
#include "io/files/file.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {
/// The first face of every font file, sorted as descriptors compare.
std::vector<YFontDescriptor> ScanSystemFonts() {
  std::vector<YFontDescriptor> fonts;
  guarded("YFont::ReScanSystemFonts", [&] {
    YStringList paths;
    YFile::FindFiles({}, YFile::GetSystemPath(YSystemFolder::Fonts), {.recursive = true}, paths);
    for (const YString& path : paths) {
      try {
        YFont font;
        font.LoadFromFile(YFontDescriptor(path));
        // The list keeps a descriptor; the loaded font itself ends with this round.
        fonts.push_back(font);
      } catch (const YException&) {
        // Other files lie among the fonts.
      }
    }
  });
  std::stable_sort(fonts.begin(), fonts.end(),
                   [](const auto& a, const auto& b) { return YFontDescriptor::Compare(a, b) < 0; });
  return fonts;
}
}  // namespace

const YFontDescriptor& YFont::FindSystemFont(const YString& name, bool bold, bool italic,
                                             bool anyStyle) {
  // Built on the first call and not changed afterwards, so returned references stay valid, but
  // fonts installed later aren't found.
  static const std::vector<YFontDescriptor> fonts = ScanSystemFonts();
  struct ByName {
    bool operator()(const YFontDescriptor& font, const YString& wanted) const {
      return YString::CompareNoCaseNoAccents(font.GetFaceName(), wanted) < 0;
    }
    bool operator()(const YString& wanted, const YFontDescriptor& font) const {
      return YString::CompareNoCaseNoAccents(wanted, font.GetFaceName()) < 0;
    }
  };
  // Bisection works only if `YFontDescriptor::Compare` puts face names in the same order as
  // `ByName`.
  const auto [first, last] = std::equal_range(fonts.begin(), fonts.end(), name, ByName());
  if (first == last) throw YException(YFormat("Font {0} was not found in the system.", name));
  const auto exact = std::find_if(first, last, [&](const YFontDescriptor& font) {
    return font.IsBold() == bold && font.IsItalic() == italic;
  });
  if (exact != last) return *exact;
  if (anyStyle) return *first;
  throw YException(YFormat("Font {0} was not found in the system with correct styles.", name));
}
