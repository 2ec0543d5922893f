/*
 * Makes value objects from XML elements. `LoadValue` looks the `type` attribute up in a table of
 * factories, makes a value with its defaults, lets it read its definition from the element and
 * finally has it validated.
 */
#include <algorithm>

#include "core/thread.h"
#include "gui/draw/drawing_modes.h"
#include "gui/draw/style_items.h"
#include "gui/forms/form_services.h"
#include "text/locale.h"
#include "values/list_value.h"
#include "values/unit_values.h"

namespace {

/// A kind of value, with the range, the steps and the number that it begins with. The element
/// changes what it mentions.
struct ValueType {
  const char* name;
  std::unique_ptr<YValue> (*make)();
};

template <class Value>
std::unique_ptr<YValue> Make() {
  return std::make_unique<Value>();
}
std::unique_ptr<YValue> MakeChoice(const YEnumIdentifiers& identifiers) {
  return std::make_unique<YValueEnum>(0, identifiers);
}
// The enum object is passed for its type, which selects the overload of `GetIdentifiers`. The
// result is a `YValueEnum` whatever the enum is.
template <class Enum>
std::unique_ptr<YValue> MakeEnum() {
  return MakeChoice(GetIdentifiers(Enum()));
}

// "int" and "int32" make the same type. Languages and countries are not enums, so small lambdas
// fetch their identifiers when such a value is made.
constexpr ValueType kValueTypes[] = {
    {"int", Make<YValueNumber<int32_t>>},
    {"int32", Make<YValueNumber<int32_t>>},
    {"int64", Make<YValueNumber<int64_t>>},
    {"int16", Make<YValueNumber<int16_t>>},
    {"float", Make<YValueNumber<float>>},
    {"double", Make<YValueNumber<double>>},
    {"stepdouble", Make<YValueStepDouble>},
    {"percents", Make<YValuePercents>},
    {"signalgeneratorshape", Make<YValueSignalGeneratorShape>},
    {"frequency", Make<YValueFrequency>},
    {"frequencylog", Make<YValueFrequencyLog>},
    {"frequencylinear", Make<YValueFrequencyLinear>},
    {"volume", Make<YValueVolume>},
    {"panorama", Make<YValuePan>},
    {"pitch", Make<YValuePitch>},
    {"timems", Make<YValueTimeMS>},
    {"stdicon", MakeEnum<YStdIcon>},
    {"stdbitmap", MakeEnum<YStdBitmap>},
    {"stdcursor", MakeEnum<YStdCursor>},
    {"stdfont", MakeEnum<YStdFont>},
    {"stdcolor", MakeEnum<YStdColor>},
    {"horizontalobjectlayout", MakeEnum<YHorizontalObjectLayout>},
    {"verticalobjectlayout", MakeEnum<YVerticalObjectLayout>},
    {"language", [] { return MakeChoice(YLocale::Languages()); }},
    {"country", [] { return MakeChoice(YLocale::Countries()); }},
    {"threadpriority", MakeEnum<YThread::Priority>},
    {"controltype", MakeEnum<YControlType>},
    {"captiontype", MakeEnum<YCaptionType>},
    {"modalvalue", MakeEnum<YModalValue>},
    {"checkboxstate", MakeEnum<YCheckBoxState>},
};

}  // namespace

std::unique_ptr<YValue> YFormServices::LoadValue(const YXMLItem& element) {
  const YString& name = element.GetRequiredAttribute("type");
  const auto type = std::ranges::find_if(kValueTypes, [&](const ValueType& each) {
    return name.EqualsNoCase(YString::FromLiteral(each.name));
  });
  // An unknown type gives null, not an exception, so callers must test the result.
  if (type == std::end(kValueTypes)) return nullptr;
  auto value = type->make();
  // The definition must be read before the validation: a value that begins at 0 and is given a
  // minimum of 5 would otherwise stay outside its range.
  value->LoadDefinition(element);
  value->Validate();  // its range may have moved away from it
  return value;
}
