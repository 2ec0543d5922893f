// Drawing beside pixman, which fills areas, and cairo, which draws strokes and text. Each line of
// ours is followed by the other's. Items are pixels.
// pkg: pixman-1 cairo
#include <benchmark/benchmark.h>
#include <cairo.h>
#include <pixman.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "gui/draw/bitmap_drawer.h"
#include "gui/draw/font.h"

namespace {

// Measures fills, copies, blends, scaling, strokes and text of YDrawerToYBitmap beside the same
// work in pixman and cairo. Each benchmark prepares its target before the loop and draws over the
// same pixels again and again; the range argument is a side, a radius, a spoke's length or a font
// size. The pixman functions work on our own bitmaps through ImageOf, while the cairo ones share
// the surface and context that RunCairo sets up. Only the benchmarks that cover a square report
// items.
constexpr int32_t kSize = 512;
constexpr YColor kInk = {40, 160, 230, 200};

YBitmap Filled(YPoint size, YColor color, bool native = false) {
  YBitmap bitmap(size, native);
  // Writes width times height pixels in one run, so rows must follow each other without padding.
  // ImageOf counts on the same layout.
  std::fill_n(bitmap.Pixels(), size.x * size.y, color);
  return bitmap;
}

pixman_image_t* ImageOf(YBitmap& bitmap) {
  // The image only borrows the pixels: the bitmap must outlive it, and unref frees no pixels. The
  // last argument is the length of a row in bytes, 2048 for 512 pixels of four bytes.
  return pixman_image_create_bits(PIXMAN_a8r8g8b8, bitmap.Width(), bitmap.Height(),
                                  reinterpret_cast<uint32_t*>(bitmap.Pixels()), bitmap.Width() * 4);
}

void CountPixels(benchmark::State& state) {
  // Called after the loop, when the number of iterations is final. A side of 16 counts 256 pixels
  // for each iteration.
  state.SetItemsProcessed(state.iterations() * state.range(0) * state.range(0));
}

YRect Square(benchmark::State& state) {
  // The pixman calls use the same offset of 3. The largest side, 500, ends at 503 and so stays
  // within the 512 pixels, and no clipping gets into the figures.
  return YRect::At({3, 3},
                   {static_cast<int32_t>(state.range(0)), static_cast<int32_t>(state.range(0))});
}

void FillOpaque(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  YDrawerToYBitmap drawer(target);
  // With alpha 255 a blend comes to plain overwriting, so PIXMAN_OP_SRC is the partner in the list
  // below.
  for (auto _ : state)
    drawer.FillRectangle(Square(state), kInk.WithAlpha(255), YColorOp::AlphaBlend);
  CountPixels(state);
}

void FillBlended(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  YDrawerToYBitmap drawer(target);
  for (auto _ : state) drawer.FillRectangle(Square(state), kInk, YColorOp::AlphaBlend);
  CountPixels(state);
}

template <pixman_op_t Op>
void PixmanFill(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  pixman_image_t* to = ImageOf(target);
  const int size = static_cast<int>(state.range(0));
  for (auto _ : state) {
    // Channels have 16 bits and are premultiplied, so none may exceed the alpha. 0xc8 is 200, the
    // last number of kInk, and the byte stands twice to fill 16 bits.
    const pixman_color_t color = {0x9999, 0x5555, 0x1111, 0xc8c8};
    // Made and released within the loop, so its cost counts, as our call also receives its colour
    // anew each time.
    pixman_image_t* from = pixman_image_create_solid_fill(&color);
    pixman_image_composite32(Op, from, nullptr, to, 0, 0, 0, 0, 3, 3, size, size);
    pixman_image_unref(from);
  }
  pixman_image_unref(to);
  CountPixels(state);
}

/// The road of the colour operations, and the one onto native bitmaps.
template <bool Native>
void Blend(benchmark::State& state) {
  // Native concerns the target alone; the source is an ordinary bitmap in both cases.
  YBitmap target = Filled({kSize, kSize}, {}, Native);
  const YBitmap source = Filled({kSize, kSize}, kInk);
  YDrawerToYBitmap drawer(target);
  for (auto _ : state) drawer.BitBlt(Square(state), source, {}, 255, YColorOp::AlphaBlend);
  CountPixels(state);
}

void CopyPixels(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  const YBitmap source = Filled({kSize, kSize}, kInk);
  YDrawerToYBitmap drawer(target);
  for (auto _ : state) drawer.BitBlt(Square(state), source, {}, 255, YColorOp::Copy);
  CountPixels(state);
}

// One body serves two partners: with PIXMAN_OP_SRC it stands beside CopyPixels, with
// PIXMAN_OP_OVER beside Blend.
template <pixman_op_t Op>
void PixmanBlit(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  YBitmap source = Filled({kSize, kSize}, kInk);
  pixman_image_t* to = ImageOf(target);
  pixman_image_t* from = ImageOf(source);
  const int size = static_cast<int>(state.range(0));
  for (auto _ : state) {
    pixman_image_composite32(Op, from, nullptr, to, 0, 0, 0, 0, 3, 3, size, size);
  }
  pixman_image_unref(from);
  pixman_image_unref(to);
  CountPixels(state);
}

template <bool Native>
void Scale(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {}, Native);
  // The sides 120 and 500 enlarge this by 1.2 and 5.
  const YBitmap source = Filled({100, 100}, kInk);
  YDrawerToYBitmap drawer(target);
  for (auto _ : state) {
    drawer.StretchBlt(Square(state), source, source.Bounds(), 255, YColorOp::AlphaBlend);
  }
  CountPixels(state);
}

void PixmanScale(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  YBitmap source = Filled({100, 100}, kInk);
  pixman_image_t* to = ImageOf(target);
  pixman_image_t* from = ImageOf(source);
  const int size = static_cast<int>(state.range(0));
  pixman_transform_t scale;
  // pixman's transform leads from target to source, so the factor is the inverse of the
  // enlargement: for 500 it is 0.2 source pixels for each target pixel.
  pixman_transform_init_scale(&scale, pixman_double_to_fixed(100.0 / size),
                              pixman_double_to_fixed(100.0 / size));
  pixman_image_set_transform(from, &scale);
  pixman_image_set_filter(from, PIXMAN_FILTER_BILINEAR, nullptr, 0);
  // Bilinear samples at the rim reach beyond the source. At factor 0.2 the first pixel's centre
  // falls on 0.1, between the source centres -0.5 and 0.5. Padding repeats the rim there; without
  // it, transparency would mix in.
  pixman_image_set_repeat(from, PIXMAN_REPEAT_PAD);
  for (auto _ : state) {
    pixman_image_composite32(PIXMAN_OP_OVER, from, nullptr, to, 0, 0, 0, 0, 3, 3, size, size);
  }
  pixman_image_unref(from);
  pixman_image_unref(to);
  CountPixels(state);
}

/// Draws with cairo onto a surface as large as our bitmaps.
template <class Draw>
void RunCairo(benchmark::State& state, Draw&& draw) {
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kSize, kSize);
  cairo_t* cairo = cairo_create(surface);
  // Colour and width outlast all iterations, since a stroke or fill uses up only the path.
  cairo_set_source_rgba(cairo, 0.9, 0.6, 0.2, 0.8);
  cairo_set_line_width(cairo, 1);
  for (auto _ : state) draw(cairo);
  cairo_destroy(cairo);
  cairo_surface_destroy(surface);
}

/// The ends of spokes, in all directions.
std::vector<YPoint> Spokes(benchmark::State& state) {
  std::vector<YPoint> ends;
  for (int i = 0; i < 32; ++i) {
    // Steps of 11.25 degrees, and the 0.3 keeps every angle off the axes and diagonals. For length
    // 200 the first end is 455.65, 267.77, cut to 455, 267.
    const double angle = (i + 0.3) * std::numbers::pi / 16;
    ends.push_back({static_cast<int32_t>(256 + state.range(0) * std::cos(angle)),
                    static_cast<int32_t>(256 + state.range(0) * std::sin(angle))});
  }
  return ends;
}

void Lines(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  const std::vector<YPoint> ends = Spokes(state);
  YDrawerToYBitmap drawer(target);
  for (auto _ : state) {
    for (const YPoint end : ends) {
      drawer.MoveTo({256, 256});
      drawer.LineTo(end, kInk, YColorOp::AlphaBlend);
    }
  }
}

void SmoothLines(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  const std::vector<YPoint> ends = Spokes(state);
  YDrawerToYBitmap drawer(target);
  for (auto _ : state) {
    for (const YPoint end : ends) {
      drawer.MoveToF({256, 256});
      // The fractions put the ends between pixels, so whole coordinates cannot make the work
      // easier.
      drawer.LineToF({end.x + 0.3, end.y + 0.6}, kInk, YColorOp::Overlay);
    }
  }
}

void CairoLines(benchmark::State& state) {
  const std::vector<YPoint> ends = Spokes(state);
  RunCairo(state, [&](cairo_t* cairo) {
    for (const YPoint end : ends) {
      // In cairo, whole coordinates lie between pixels; the added half hits the centre of pixel
      // 256. Each spoke is stroked by itself, to match one LineTo each.
      cairo_move_to(cairo, 256.5, 256.5);
      cairo_line_to(cairo, end.x + 0.5, end.y + 0.5);
      cairo_stroke(cairo);
    }
  });
}

void Circles(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  YDrawerToYBitmap drawer(target);
  const int32_t radius = static_cast<int32_t>(state.range(0));
  for (auto _ : state) drawer.Circle({256, 256}, radius, kInk, YColorOp::AlphaBlend);
}

void CairoCircles(benchmark::State& state) {
  RunCairo(state, [&](cairo_t* cairo) {
    cairo_arc(cairo, 256.5, 256.5, static_cast<double>(state.range(0)), 0, 2 * std::numbers::pi);
    cairo_stroke(cairo);
  });
}

void Discs(benchmark::State& state) {
  YBitmap target = Filled({kSize, kSize}, {});
  YDrawerToYBitmap drawer(target);
  const int32_t radius = static_cast<int32_t>(state.range(0));
  for (auto _ : state) drawer.FillCircle({256, 256}, radius, kInk, YColorOp::AlphaBlend);
}

void CairoDiscs(benchmark::State& state) {
  RunCairo(state, [&](cairo_t* cairo) {
    // The half takes in the outer pixels entirely: radius 4 reaches from 252 to 261, nine pixels
    // across.
    cairo_arc(cairo, 256.5, 256.5, static_cast<double>(state.range(0)) + 0.5, 0,
              2 * std::numbers::pi);
    cairo_fill(cairo);
  });
}

constexpr char kText[] = "Stereo widening: 12.5 dB at 1500 Hz";

void Text(benchmark::State& state) {
  YFont font;
  // Loading and sizing the font stay outside the timed loop.
  font.LoadSystemFont("DejaVu Sans Book", false, false, true);
  font.SetSize(static_cast<double>(state.range(0)));
  YBitmap target = Filled({kSize, kSize}, {});
  YDrawerToYBitmap drawer(target);
  const YString text = kText;
  for (auto _ : state) {
    drawer.AlignedTextOut(font, target.Bounds(), text, 0, kInk, YColorOp::AlphaBlend);
  }
}

void CairoText(benchmark::State& state) {
  RunCairo(state, [&](cairo_t* cairo) {
    cairo_select_font_face(cairo, "DejaVu Sans", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo, static_cast<double>(state.range(0)));
    // The y is that of the baseline; at 0 the letters would stand above the surface. Showing text
    // also moves the current point, so each iteration must set it back.
    cairo_move_to(cairo, 0, 20);
    cairo_show_text(cairo, kText);
  });
}

// A side of 16 shows mainly what a call costs, 500 what each of its 250,000 pixels costs.
BENCHMARK(FillOpaque)->Arg(16)->Arg(500);
BENCHMARK(PixmanFill<PIXMAN_OP_SRC>)->Arg(16)->Arg(500);
BENCHMARK(FillBlended)->Arg(16)->Arg(500);
BENCHMARK(PixmanFill<PIXMAN_OP_OVER>)->Arg(16)->Arg(500);
BENCHMARK(CopyPixels)->Arg(16)->Arg(500);
BENCHMARK(PixmanBlit<PIXMAN_OP_SRC>)->Arg(16)->Arg(500);
BENCHMARK(Blend<false>)->Arg(16)->Arg(500);
BENCHMARK(Blend<true>)->Arg(16)->Arg(500);
BENCHMARK(PixmanBlit<PIXMAN_OP_OVER>)->Arg(16)->Arg(500);
BENCHMARK(Scale<false>)->Arg(120)->Arg(500);
BENCHMARK(Scale<true>)->Arg(120)->Arg(500);
BENCHMARK(PixmanScale)->Arg(120)->Arg(500);
// These lengths and radii start from 256, 256, so they must stay below 256 to remain on the
// target.
BENCHMARK(Lines)->Arg(10)->Arg(200);
BENCHMARK(SmoothLines)->Arg(10)->Arg(200);
BENCHMARK(CairoLines)->Arg(10)->Arg(200);
BENCHMARK(Circles)->Arg(4)->Arg(100);
BENCHMARK(CairoCircles)->Arg(4)->Arg(100);
BENCHMARK(Discs)->Arg(4)->Arg(100);
BENCHMARK(CairoDiscs)->Arg(4)->Arg(100);
BENCHMARK(Text)->Arg(12)->Arg(24);
BENCHMARK(CairoText)->Arg(12)->Arg(24);

}  // namespace
