/*
 * Reads and writes bitmaps as PNG through libpng. `PngFile` owns the library's structures and runs
 * steps under `setjmp`, so that errors of the library and of the stream reach the caller as
 * exceptions. Loading takes two runs on one file: the first reads the header and the palette, then
 * the size is checked and the bitmap created, and the second reads the rows straight into it.
 * Saving needs a single run.
 */
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <exception>
#include <utility>

#include "gui/draw/image_file.h"
#include "io/files/stream.h"
#include "text/exception.h"

namespace {
/// A picture that libpng reads or writes. Its errors jump back over whatever called it, and
/// exceptions must not pass through it, so both stop here.
class PngFile {
 public:
  enum class Direction { Read, Write };

  PngFile(YStream& stream, Direction direction) : stream_(stream), direction_(direction) {
    const auto create =
        direction == Direction::Read ? png_create_read_struct : png_create_write_struct;
    png_ = create(PNG_LIBPNG_VER_STRING, this, OnError, OnWarning);
    if (!png_) throw YException(Translate("Could not initialize libpng."));
    info_ = png_create_info_struct(png_);
    if (!info_) {
      // The destructor doesn't run when a constructor throws, so the first structure must be freed
      // here.
      Destroy();
      throw YException(Translate("Could not initialize libpng info structure."));
    }
    if (direction == Direction::Read) {
      png_set_read_fn(png_, this, OnRead);
    } else {
      png_set_write_fn(png_, this, OnWrite, OnFlush);
    }
  }
  // The library holds the address of this object, and a copy would free the same structures again.
  PngFile(const PngFile&) = delete;
  PngFile& operator=(const PngFile&) = delete;
  ~PngFile() { Destroy(); }

  /// Calls `steps(png, info)`, which may hold nothing that needs a destructor.
  template <class Steps>
  void Run(Steps&& steps) {
    // The jump is valid only while the function that called `setjmp` is still running, so the
    // steps are called from here, and each run sets a new target. After a jump `setjmp` returns 1
    // and the code below follows.
    if (setjmp(png_jmpbuf(png_)) == 0) {
      steps(png_, info_);
      return;
    }
    // Taking the exception out keeps a later run from throwing it again. When there is none, the
    // library, a step or a short read raised the error.
    if (failure_) std::rethrow_exception(std::exchange(failure_, nullptr));
    throw YException(Translate("Error loading a PNG file."));
  }

 private:
  // Valid once the constructor has set the read or write functions, which store `this` as the I/O
  // pointer.
  static PngFile& Of(png_structp png) { return *static_cast<PngFile*>(png_get_io_ptr(png)); }

  /// The stream's exception is kept, and becomes an error of the library.
  template <class Transfer>
  void Guard(Transfer&& transfer) {
    bool done = false;
    try {
      done = transfer(stream_);
    } catch (...) {
      failure_ = std::current_exception();
    }
    // Called only after the handler has ended, since a jump out of it would skip the release of
    // the caught exception.
    if (!done) png_error(png_, "stream error");
  }
  static void OnRead(png_structp png, png_bytep data, size_t count) {
    const auto size = static_cast<int64_t>(count);
    // Fewer bytes than asked for count as an error, because the library expects the whole amount.
    Of(png).Guard([&](YStream& stream) { return stream.Read(data, size) == size; });
  }
  static void OnWrite(png_structp png, png_bytep data, size_t count) {
    Of(png).Guard([&](YStream& stream) {
      stream.Write(data, static_cast<int64_t>(count));
      return true;
    });
  }
  static void OnFlush(png_structp png) {
    Of(png).Guard([](YStream& stream) {
      stream.Flush();
      return true;
    });
  }
  // The library requires that this doesn't return. Its message is dropped; `Run` throws one of its
  // own.
  [[noreturn]] static void OnError(png_structp png, png_const_charp) { png_longjmp(png, 1); }
  /// A host's standard output is no place for remarks about odd files.
  static void OnWarning(png_structp, png_const_charp) {}

  // Also called with `info_` still null, when the constructor fails halfway.
  void Destroy() {
    if (direction_ == Direction::Read) {
      png_destroy_read_struct(&png_, &info_, nullptr);
    } else {
      png_destroy_write_struct(&png_, &info_);
    }
  }

  YStream& stream_;
  const Direction direction_;
  png_structp png_ = nullptr;
  png_infop info_ = nullptr;
  // Set by `Guard`, taken by `Run`.
  std::exception_ptr failure_;
};

/// What the header says, and how the library is to deliver the rows.
struct PngLayout {
  YPoint size;
  bool isIndexed;
  int passes;
  size_t rowBytes;
};

// Must be called within `Run`. The conversions have to be requested after the header is read and
// before `png_read_update_info`, which makes the row size count for the converted rows.
PngLayout PrepareRows(png_structp png, png_infop info) {
  png_read_info(png, info);
  const int type = png_get_color_type(png, info);
  const bool isTransparent = png_get_valid(png, info, PNG_INFO_tRNS) != 0;
  // Plain grey fits an indexed bitmap, with the level as the index. Grey with transparency needs a
  // real alpha and takes the way of the colours.
  const bool isGray = type == PNG_COLOR_TYPE_GRAY && !isTransparent;
  const bool isIndexed = type == PNG_COLOR_TYPE_PALETTE || isGray;

  png_set_scale_16(png);
  // Indices of 1, 2 or 4 bits get a byte each but keep their value, while grey levels are scaled
  // to match the grey palette: 2 of 2 bits becomes 170.
  if (type == PNG_COLOR_TYPE_PALETTE) png_set_packing(png);
  if (isGray) png_set_expand_gray_1_2_4_to_8(png);
  if (!isIndexed) {
    png_set_expand(png);
    png_set_gray_to_rgb(png);
    // Only pictures without an alpha get 255; by now `png_set_expand` has turned a transparent
    // colour into an alpha.
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_set_bgr(png);
  }
  const int passes = png_set_interlace_handling(png);
  png_read_update_info(png, info);
  return {{static_cast<int32_t>(png_get_image_width(png, info)),
           static_cast<int32_t>(png_get_image_height(png, info))},
          isIndexed,
          passes,
          png_get_rowbytes(png, info)};
}

void GetPalette(png_structp png, png_infop info, YBitmap::Palette& palette) {
  // The grey levels serve grey pictures, and stay in the entries that a shorter palette of the
  // file doesn't fill.
  for (size_t i = 0; i < palette.size(); ++i) {
    const auto level = static_cast<uint8_t>(i);
    palette[i] = {level, level, level, 255};
  }
  png_colorp colors = nullptr;
  int count = 0;
  if (png_get_PLTE(png, info, &colors, &count) == 0) return;
  for (int i = 0; i < count; ++i)
    palette[i] = {colors[i].blue, colors[i].green, colors[i].red, 255};
  png_bytep alpha = nullptr;
  if (png_get_tRNS(png, info, &alpha, &count, nullptr) == 0 || !alpha) return;
  // `count` is now the number of alphas, which may be smaller than that of the colours; the
  // remaining entries stay opaque.
  for (int i = 0; i < count; ++i) palette[i].alpha = alpha[i];
}
}  // namespace

void CheckImageSize(YPoint size, int32_t longestSide) {
  // A side of exactly `longestSide` is allowed. The product is taken in 64 bits, as 65536 * 65536
  // would overflow 32.
  if (std::max(size.x, size.y) > longestSide || int64_t{size.x} * size.y > kMostImagePixels) {
    throw YException(Translate("Invalid file contents. ") + Translate("The image is too large."),
                     YErrorCode::Data);
  }
}

void LoadPNG(YBitmap& bitmap, YStream& stream, int32_t longestSide) {
  bitmap.Release();
  PngFile file(stream, PngFile::Direction::Read);
  PngLayout layout{};
  YBitmap::Palette palette;
  file.Run([&](png_structp png, png_infop info) {
    layout = PrepareRows(png, info);
    if (layout.isIndexed) GetPalette(png, info, palette);
  });
  // Checked before the bitmap is created, so that a huge size in the header can't claim the
  // memory.
  CheckImageSize(layout.size, longestSide);

  uint8_t* pixels = nullptr;
  size_t stride = static_cast<size_t>(layout.size.x);
  if (layout.isIndexed) {
    bitmap.CreateIndexedSystemBitmap(layout.size, palette);
    pixels = bitmap.Indices().data();
  } else {
    bitmap.CreateSystemBitmap(layout.size, true);
    pixels = reinterpret_cast<uint8_t*>(bitmap.Pixels());
    stride *= sizeof(YColor);
  }
  file.Run([&](png_structp png, png_infop) {
    // Rows go directly into the bitmap, so a longer one would write past its end. A width of 100
    // needs 100 bytes for indices and 400 for colours.
    if (layout.rowBytes != stride) png_error(png, "unexpected row size");
    // An interlaced picture comes in several passes over all rows, each adding pixels to what the
    // earlier ones left in the bitmap.
    for (int pass = 0; pass < layout.passes; ++pass) {
      for (int32_t y = 0; y < layout.size.y; ++y) {
        png_read_row(png, pixels + static_cast<size_t>(y) * stride, nullptr);
      }
    }
  });
}

void SavePNG(const YBitmap& bitmap, YStream& stream) {
  if (bitmap.IsEmpty()) throw YException(Translate("Empty image cannot be saved to PNG."));
  PngFile file(stream, PngFile::Direction::Write);
  file.Run([&](png_structp png, png_infop info) {
    png_set_compression_level(png, 9);
    png_set_IHDR(png, info, static_cast<png_uint_32>(bitmap.Width()),
                 static_cast<png_uint_32>(bitmap.Height()), 8,
                 bitmap.IsIndexed() ? PNG_COLOR_TYPE_PALETTE : PNG_COLOR_TYPE_RGB_ALPHA,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (bitmap.IsIndexed()) {
      // Plain arrays, as an error jumps out of these steps without running destructors.
      png_color colors[256];
      png_byte alpha[256];
      bool isTransparent = false;
      for (size_t i = 0; i < 256; ++i) {
        const YColor color = bitmap.GetPalette()[i];
        colors[i] = {color.red, color.green, color.blue};
        alpha[i] = color.alpha;
        isTransparent |= color.alpha != 255;
      }
      png_set_PLTE(png, info, colors, 256);
      // Written only when an entry isn't opaque; without it, readers take all entries as opaque.
      if (isTransparent) png_set_tRNS(png, info, alpha, 256, nullptr);
    } else {
      png_set_bgr(png);
    }
    // Writes what was set above, so the palette and its alphas must be set before this call.
    png_write_info(png, info);
    for (int32_t y = 0; y < bitmap.Height(); ++y) {
      // Rows of indices follow each other without a gap, one byte for each pixel.
      const auto offset = static_cast<size_t>(y) * static_cast<size_t>(bitmap.Width());
      png_write_row(png, bitmap.IsIndexed() ? bitmap.Indices().data() + offset
                                            : reinterpret_cast<const uint8_t*>(bitmap.Row(y)));
    }
    png_write_end(png, info);
  });
}
