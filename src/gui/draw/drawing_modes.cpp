#include "gui/draw/drawing_modes.h"

#include "text/exception.h"
#include "text/formatter.h"

namespace {

constexpr std::string_view kAlignmentNames[] = {
    "center,center", "left,center", "right,center",  "yyy",         "center,top",  "left,top",
    "right,top",     "xxx",         "center,bottom", "left,bottom", "right,bottom"};
constexpr std::string_view kBitmapFillNames[] = {"Stretch", "HPattern", "VPattern", "Pattern"};
constexpr std::string_view kColorOpNames[] = {"None",
                                              "Alphablend",
                                              "Modulate",
                                              "Copy",
                                              "Overlay",
                                              "Color",
                                              "Invert",
                                              "Add",
                                              "Subtract",
                                              "Lighten",
                                              "Darken",
                                              "Difference",
                                              "IncContrast",
                                              "DecContrast",
                                              "LightenByContrast",
                                              "DarkenByContrast",
                                              "AddAndOverflow"};

int32_t Parse(std::span<const std::string_view> names, const YString& text, int32_t forEmpty,
              const YString& message) {
  if (text.IsEmpty()) return forEmpty;
  const int32_t value = YEnumIdentifiers(names).Find(text);
  if (value < 0) throw YException(YFormat(message, text));
  return value;
}

}  // namespace

YAlignment YParseAlignment(const YString& text) {
  return static_cast<YAlignment>(
      Parse(kAlignmentNames, text, YAlignCenter, "Invalid YAlignment identifier to parse ({0})."));
}

YBitmapFill YParseBitmapFill(const YString& text) {
  return static_cast<YBitmapFill>(
      Parse(kBitmapFillNames, text, 0, "Invalid YBitmapFill identifier to parse ({0})."));
}

YColorOp YParseColorOp(const YString& text) {
  return static_cast<YColorOp>(Parse(kColorOpNames, text,
                                     static_cast<int32_t>(YColorOp::AlphaBlend),
                                     "Invalid YColorOp identifier to parse ({0})."));
}
