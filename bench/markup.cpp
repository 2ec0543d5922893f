// Wraps and paints a text of 20,000 words at 400 pixels, as rich text and with Pango and cairo.
// pkg: pangocairo
#include <benchmark/benchmark.h>

#include <string>

#include <pango/pangocairo.h>

#include "gui/draw/bitmap_drawer.h"
#include "gui/draw/font.h"
#include "gui/markup/stml.h"

namespace {

// Compares laying out one long text, with and without painting it, in the library's markup class
// and in Pango. All four benchmarks use the same text from MakeText, the same font name and size,
// and this width in pixels. The two that paint build their layout anew in each turn, so building
// and wrapping count there too. They also report the height they reached, which shows whether both
// wrapped the text alike.
constexpr int kWidth = 400;

std::string MakeText() {
  static constexpr const char* kWords[] = {"range",      "mode", "defines",    "how", "the",
                                           "parameter",  "is",   "deduced,",   "and", "makes",
                                           "compressed", "if",   "necessary.", "For", "example"};
  std::string text;
  uint32_t random = 1;
  for (int i = 0; i < 20'000; ++i) {
    // A linear congruential generator that wraps at 32 bits. The fixed seed makes the text the
    // same in every run. The first step gives 1015568748, whose upper half is 15496, and 15496 %
    // 15 = 1 picks "mode". The upper bits are used because the lowest ones repeat after a few
    // steps.
    random = random * 1664525 + 1013904223;
    text += kWords[(random >> 16) % std::size(kWords)];
    // A line break after every 100th word makes 200 paragraphs, the last of which ends in a break
    // too.
    text += i % 100 == 99 ? '\n' : ' ';
  }
  return text;
}

// Answers each request for a standard font or colour with the same font and with black, so the
// result depends on no style.
class Drawer : public YDrawerToYBitmap {
 public:
  explicit Drawer(YBitmap& target) : YDrawerToYBitmap(target) {
    font_.LoadSystemFont("DejaVu Sans Condensed", false, false, true);
    font_.SetSize(12);
  }
  YFont& GetStdFont(YStdFont) override { return font_; }
  YColor GetStdColor(YStdColor) override { return YColor::FromRGB(0); }

 private:
  YFont font_;
};

void Wrap(benchmark::State& state) {
  // Built once outside the loop, so a turn measures only GetHeightForWidth.
  YSTML text("<left>" + YString::FromUTF8(MakeText()));
  // One pixel of height is enough, because the drawer needs a target but nothing is painted.
  YBitmap page({kWidth, 1}, true);
  Drawer drawer(page);
  int32_t width = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(text.GetHeightForWidth(drawer, kWidth, width, YStdFont::Normal));
  }
}
BENCHMARK(Wrap)->Unit(benchmark::kMillisecond);

void WrapAndPaint(benchmark::State& state) {
  const YString markup = "<left>" + YString::FromUTF8(MakeText());
  YBitmap page({kWidth, 1}, true);
  Drawer measure(page);
  int32_t width = 0;
  // The page can be made only when the height is known, so the text is measured once on a small
  // page. Then the page is replaced and gets a drawer of its own.
  const int32_t height = YSTML(markup).GetHeightForWidth(measure, kWidth, width, YStdFont::Normal);
  page = YBitmap({kWidth, height}, true);
  Drawer drawer(page);
  drawer.FillRectangle(page.Bounds(), YColor::FromRGB(0xFFFFFF), YColorOp::Copy);
  for (auto _ : state) {
    YSTML(markup).Draw(drawer, page.Bounds(), YStdFont::Normal, {0, 0, 0, 0});
  }
  state.counters["height"] = height;
}
BENCHMARK(WrapAndPaint)->Unit(benchmark::kMillisecond);

// The caller owns the layout and must release it with g_object_unref.
PangoLayout* MakeLayout(cairo_t* cairo, const std::string& text) {
  PangoLayout* layout = pango_cairo_create_layout(cairo);
  PangoFontDescription* font = pango_font_description_from_string("DejaVu Sans Condensed");
  // An absolute size is in device units, here pixels, while a normal one is in points and depends
  // on the resolution. Pango counts in 1/1024 of a unit, so this is 12288.
  pango_font_description_set_absolute_size(font, 12 * PANGO_SCALE);
  pango_layout_set_font_description(layout, font);
  pango_font_description_free(font);
  pango_layout_set_width(layout, kWidth * PANGO_SCALE);
  pango_layout_set_text(layout, text.c_str(), static_cast<int>(text.size()));
  return layout;
}

void PangoWrapAndPaint(benchmark::State& state) {
  const std::string text = MakeText();
  // The height is fixed in advance, because the layout is made only in the loop. It stays below
  // 32767, the most that a cairo image surface takes. Text below the edge would be clipped, though
  // the counter would still give the full height.
  cairo_surface_t* page = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kWidth, 32'000);
  cairo_t* cairo = cairo_create(page);
  int height = 0;
  for (auto _ : state) {
    PangoLayout* layout = MakeLayout(cairo, text);
    pango_cairo_show_layout(cairo, layout);
    pango_layout_get_pixel_size(layout, nullptr, &height);
    g_object_unref(layout);
  }
  state.counters["height"] = height;
  cairo_destroy(cairo);
  cairo_surface_destroy(page);
}
BENCHMARK(PangoWrapAndPaint)->Unit(benchmark::kMillisecond);

void PangoWrap(benchmark::State& state) {
  const std::string text = MakeText();
  cairo_surface_t* page = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kWidth, 1);
  cairo_t* cairo = cairo_create(page);
  for (auto _ : state) {
    PangoLayout* layout = MakeLayout(cairo, text);
    int height = 0;
    // Pango wraps lazily, so asking for the size is what makes it do the work.
    pango_layout_get_pixel_size(layout, nullptr, &height);
    benchmark::DoNotOptimize(height);
    g_object_unref(layout);
  }
  cairo_destroy(cairo);
  cairo_surface_destroy(page);
}
BENCHMARK(PangoWrap)->Unit(benchmark::kMillisecond);

}  // namespace
