/*
 * Computes the new pixels for the colour operations. A rule tells how one pixel changes, a source
 * gives the colour and the weight at each position, and `DrawRow` brings the two together, four
 * pixels at a time where the rule's formula works on lanes. `kRule` turns a rule into the
 * functions of a `YPixelRule`, which callers get from `Find` or `ForNativeShapes`. A formula must
 * give the same values for four pixels as for one, or the end of a row would differ from the rest.
 */
#include "gui/draw/pixel_rules.h"

#include <algorithm>
#include <iterator>

#include "gui/draw/hsv.h"
#include "gui/draw/pixel_lanes.h"

namespace {

int32_t Clamp(int32_t value) {
  return std::clamp(value, 0, 255);
}

/// The mix that most rules end with. The weights add up to 255, the divisor is 256.
template <class Value>
Value Mix(Value value, Value old, Value weight) {
  // The sum is at most 255 * 255 = 65025 and so fits a lane. 200 over 100 with a weight of 128
  // gives (25600 + 12700) >> 8 = 149. Even a weight of 0 takes 1 from an old value above 0: 100
  // becomes 25500 >> 8 = 99.
  return (value * weight + old * (255 - weight)) >> 8;
}

// True for rules whose `Channel` is a template, false for those that take `int32_t` or have no
// `Channel`. Only the signature is tested, so the body of such a template must compile for lanes
// too.
template <class Rule>
constexpr bool kIsWide = requires(PixelLanes lanes) {
  Rule::Channel(lanes, lanes, lanes);
};

/// Base of the rules that treat blue, green and red alike and leave the alpha. `Rule::Channel`
/// tells the new value from the source, the old value and the weight. Where it does so for any
/// type, several pixels are computed at once.
template <class Rule>
struct ChannelRule {
  static YColor Apply(YColor old, YColor source, int32_t weight) {
    if constexpr (kIsWide<Rule>) {
      // The lane of the alpha goes through the formula as well; its result is replaced by the old
      // alpha.
      return PixelOf(Rule::Channel(LanesOf(source), LanesOf(old), AllLanes(weight)))
          .WithAlpha(old.alpha);
    } else {
      const auto channel = [=](int32_t value, int32_t before) {
        return static_cast<uint8_t>(Rule::Channel(value, before, weight));
      };
      return {channel(source.blue, old.blue), channel(source.green, old.green),
              channel(source.red, old.red), old.alpha};
    }
  }
};

struct AlphaBlend : ChannelRule<AlphaBlend> {
  template <class Value>
  static Value Channel(Value source, Value old, Value weight) {
    return Mix(source, old, weight);
  }
};

struct Modulate : ChannelRule<Modulate> {
  template <class Value>
  static Value Channel(Value source, Value old, Value weight) {
    // Adding 1 lets an old value of 255 keep the source as it is, and 256 * 255 still fits a lane.
    // A source of 128 over 99 aims at (100 * 128) >> 8 = 50.
    return Mix(((old + 1) * source) >> 8, old, weight);
  }
};

// The old pixel doesn't count at all. Where a mask has a coverage of 0, the pixel is still
// overwritten and ends with an alpha of 0.
struct Copy {
  static YColor Apply(YColor, YColor source, int32_t weight) {
    return source.WithAlpha(static_cast<uint8_t>(weight));
  }
};

struct Overlay {
  static YColor Apply(YColor old, YColor source, int32_t weight) {
    // The colour of a fully transparent pixel must not shine through, so the source replaces it.
    // Otherwise the alphas add up: 100 and a weight of 100 give 200.
    if (old.alpha == 0) return Copy::Apply(old, source, weight);
    return AlphaBlend::Apply(old, source, weight)
        .WithAlpha(static_cast<uint8_t>(Min(old.alpha + weight, 255)));
  }
};

/// The hue of the source with the saturation and the brightness that were there.
struct Color {
  static YColor Apply(YColor old, YColor source, int32_t weight) {
    YHSV hsv = ConvertRGBToHSV(old);
    hsv.hue = ConvertRGBToHSV(source).hue;
    // The blend keeps the old alpha, whatever the conversion returns.
    return AlphaBlend::Apply(old, ConvertHSVToRGB(hsv), weight);
  }
};

struct Invert : ChannelRule<Invert> {
  template <class Value>
  static Value Channel(Value, Value old, Value weight) {
    // Of the source only the alpha matters, by way of the weight.
    return Mix(255 - old, old, weight);
  }
};

struct Add : ChannelRule<Add> {
  template <class Value>
  static Value Channel(Value source, Value old, Value weight) {
    // The sum is at most 255 + 255, so it can't overflow a lane before it is limited. A source of
    // 0 adds (1 * 255) >> 8 = 0.
    return Min(old + (((source + 1) * weight) >> 8), 255);
  }
};

struct Subtract : ChannelRule<Subtract> {
  template <class Value>
  static Value Channel(Value source, Value old, Value weight) {
    // Lanes have no sign, so the amount is limited before it is subtracted: 30 less 50 would wrap
    // around, but 30 less `Min(30, 50)` is 0.
    return old - Min(old, ((source + 1) * weight) >> 8);
  }
};

struct Lighten {
  static YColor Apply(YColor old, YColor source, int32_t weight) {
    return SetBrightness(
        old, Min(GetBrightness(old) + (((GetBrightness(source) + 1) * weight) >> 8), 255));
  }
};

struct Darken {
  static YColor Apply(YColor old, YColor source, int32_t weight) {
    // The darker the source, the more is taken away: at full weight a brightness of 255 takes (1 *
    // 255) >> 8 = 0, one of 0 takes 255.
    return SetBrightness(
        old, std::max(GetBrightness(old) - (((256 - GetBrightness(source)) * weight) >> 8), 0));
  }
};

struct Difference : ChannelRule<Difference> {
  template <class Value>
  static Value Channel(Value source, Value old, Value weight) {
    // One-sided: 200 over 50 aims at 150, but 50 over 200 aims at 0.
    return Mix(source - Min(source, old), old, weight);
  }
};

/// Moves values away from the middle, up to 17 times as far for a source of 0.
struct IncreaseContrast : ChannelRule<IncreaseContrast> {
  static int32_t Channel(int32_t source, int32_t old, int32_t weight) {
    // The factor is 17 - 16 * source / 255, thus 1 for a source of 255. With a source of 0, an old
    // value of 130 aims at 3 * 17 + 127 = 178. The products are signed and exceed 16 bits, so this
    // rule can't use lanes.
    return Mix(Clamp((old - 127) * (4335 - 16 * source) / 255 + 127), old, weight);
  }
};

struct DecreaseContrast : ChannelRule<DecreaseContrast> {
  static int32_t Channel(int32_t source, int32_t old, int32_t weight) {
    // A source of 255 aims at the old value, one of 0 at 127. With a source of 51, 200 aims at 73
    // * 51 / 255 + 127 = 141.
    return Mix(Clamp((old - 127) * source / 255 + 127), old, weight);
  }
};

struct LightenByContrast : ChannelRule<LightenByContrast> {
  static int32_t Channel(int32_t source, int32_t old, int32_t weight) {
    const int32_t strength = ((source + 1) * weight) >> 8;
    // The weight is already part of the strength, so no mix follows, and a strength of 0 leaves
    // the old value exact. A strength of 105 turns 60 into 60 * 255 / 150 = 102. At 255 the
    // divisor would be 0.
    return strength == 255 ? 255 : Min(old * 255 / (255 - strength), 255);
  }
};

struct DarkenByContrast : ChannelRule<DarkenByContrast> {
  static int32_t Channel(int32_t source, int32_t old, int32_t weight) {
    const int32_t strength = ((256 - source) * weight) >> 8;
    // Old values up to the strength become 0, and the rest is stretched over the whole range: a
    // strength of 50 turns 100 into 50 * 255 / 205 = 62.
    return strength == 255 ? 0 : Clamp((old - strength) * 255 / (255 - strength));
  }
};

/// Neither alpha nor coverage weakens the source, and sums above 255 start again at 0.
struct AddAndOverflow : ChannelRule<AddAndOverflow> {
  template <class Value>
  static Value Channel(Value source, Value old, Value) {
    // 200 + 100 gives 44. Without the mask, packing the lanes into bytes would stop at 255 instead
    // of wrapping.
    return (old + source) & 255;
  }
};

/// Puts an opaque colour over what is there. The coverage grows into the alpha.
struct Solid {
  static YColor Apply(YColor old, YColor source, int32_t weight) {
    const auto mix = [=](int32_t value, int32_t before) {
      // Dividing by 255 makes both ends exact: a weight of 255 gives the source, one of 0 the old
      // value. Adding 127 rounds to the nearest.
      return static_cast<uint8_t>((value * weight + before * (255 - weight) + 127) / 255);
    };
    return {mix(source.blue, old.blue), mix(source.green, old.green), mix(source.red, old.red),
            mix(255, old.alpha)};
  }
};

/// What a rule draws on a row of pixels: a colour and a weight for each pixel, or for four at once.
struct Uniform {
  // Full coverage keeps the alpha exactly, as ((alpha + 1) * 255) >> 8 equals alpha from 0 to 255.
  Uniform(YColor source, int32_t coverage)
      : color(source), weight(((source.alpha + 1) * coverage) >> 8) {}

  YColor Color(int32_t) const { return color; }
  int32_t Weight(int32_t) const { return weight; }
  FourPixels Colors(int32_t) const {
    // The alpha lanes may be 0, since `StoreColors` leaves the alpha of the target.
    const PixelLanes two = {color.blue, color.green, color.red, 0,
                            color.blue, color.green, color.red, 0};
    return {two, two};
  }
  FourPixels Weights(const FourPixels&, int32_t) const {
    return {AllLanes(weight), AllLanes(weight)};
  }

  YColor color;
  int32_t weight;
};

// `Weight` and `Weights` hide those of the base without being virtual. `DrawRow` must therefore
// get this very type; as a `Uniform` it would ignore the mask.
struct Masked : Uniform {
  Masked(YColor source, const uint8_t* mask) : Uniform(source, 255), coverage(mask) {}

  int32_t Weight(int32_t i) const { return ((color.alpha + 1) * coverage[i]) >> 8; }
  FourPixels Weights(const FourPixels&, int32_t i) const {
    // Reads four bytes of the mask, which `DrawRow` asks for only while four pixels remain.
    const FourPixels four = FourPixels::Spread(coverage + i);
    const PixelLanes alpha = AllLanes(color.alpha + 1);
    return {(four.first * alpha) >> 8, (four.second * alpha) >> 8};
  }

  const uint8_t* coverage;
};

struct Samples {
  YColor Color(int32_t i) const { return pixels[i]; }
  int32_t Weight(int32_t i) const { return pixels[i].alpha; }
  FourPixels Colors(int32_t i) const { return FourPixels::Load(pixels + i); }
  FourPixels Weights(const FourPixels& colors, int32_t) const {
    return {AlphaLanes(colors.first), AlphaLanes(colors.second)};
  }

  const YColor* pixels;
};

// Each pixel's own alpha is scaled by one more for the whole row: 255 at an `alpha` of 128 gives
// (256 * 128) >> 8 = 128.
struct WeakenedSamples : Samples {
  int32_t Weight(int32_t i) const { return ((pixels[i].alpha + 1) * alpha) >> 8; }
  FourPixels Weights(const FourPixels& colors, int32_t) const {
    return {((AlphaLanes(colors.first) + 1) * AllLanes(alpha)) >> 8,
            ((AlphaLanes(colors.second) + 1) * AllLanes(alpha)) >> 8};
  }

  int32_t alpha;
};

// A count of 7 takes one step of four and three single ones; a count of 0 or less draws nothing.
template <class Rule, class Source>
void DrawRow(YColor* pixels, int32_t count, const Source& source) {
  int32_t i = 0;
  if constexpr (kIsWide<Rule>) {
    for (; i + 4 <= count; i += 4) {
      const FourPixels old = FourPixels::Load(pixels + i);
      const FourPixels colors = source.Colors(i);
      const FourPixels weights = source.Weights(colors, i);
      const FourPixels mixed = {Rule::Channel(colors.first, old.first, weights.first),
                                Rule::Channel(colors.second, old.second, weights.second)};
      // Rules with lanes must leave the alpha alone, because a change to it would be lost here.
      mixed.StoreColors(pixels + i);
    }
  }
  for (; i < count; ++i) pixels[i] = Rule::Apply(pixels[i], source.Color(i), source.Weight(i));
}

template <class Rule>
constexpr YPixelRule kRule = {
    .plot =
        [](YColor* pixel, YColor color, uint8_t coverage) {
          const Uniform source(color, coverage);
          *pixel = Rule::Apply(*pixel, color, source.weight);
        },
    .fill = [](YColor* pixels, int32_t count, YColor color,
               uint8_t coverage) { DrawRow<Rule>(pixels, count, Uniform(color, coverage)); },
    .mask = [](YColor* pixels, const uint8_t* coverage, int32_t count,
               YColor color) { DrawRow<Rule>(pixels, count, Masked(color, coverage)); },
    .blend =
        [](YColor* pixels, const YColor* samples, int32_t count, uint8_t alpha) {
          // Nearly all pictures are drawn with their own alpha alone.
          if (alpha == 255) return DrawRow<Rule>(pixels, count, Samples{samples});
          // At 255 the weights would be the same as those of `Samples`, so the shortcut affects
          // only the speed.
          DrawRow<Rule>(pixels, count, WeakenedSamples{{samples}, alpha});
        },
};

/// In the order of `YColorOp`, from `AlphaBlend` on.
constexpr YPixelRule kRules[] = {kRule<AlphaBlend>,
                                 kRule<Modulate>,
                                 kRule<Copy>,
                                 kRule<Overlay>,
                                 kRule<Color>,
                                 kRule<Invert>,
                                 kRule<Add>,
                                 kRule<Subtract>,
                                 kRule<Lighten>,
                                 kRule<Darken>,
                                 kRule<Difference>,
                                 kRule<IncreaseContrast>,
                                 kRule<DecreaseContrast>,
                                 kRule<LightenByContrast>,
                                 kRule<DarkenByContrast>,
                                 kRule<AddAndOverflow>};

}  // namespace

const YPixelRule* YPixelRule::Find(YColorOp op) {
  // An operation of 0 wraps around to the largest index and so gets null, like those past the end
  // of the table.
  const auto index = static_cast<uint32_t>(op) - 1;
  return index < std::size(kRules) ? &kRules[index] : nullptr;
}

// This rule isn't in the table, so `Find` never returns it.
const YPixelRule& YPixelRule::ForNativeShapes() {
  return kRule<Solid>;
}
