#include <png.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <vector>

#include "host/base/lanes.h"
#include "host/image/bit_rows.h"
#include "host/image/formats/camera_mark.h"
#include "host/image/formats/decoders.h"
#include "host/image/formats/page_rows.h"
#include "host/image/formats/png_rows.h"
#include "host/image/formats/png_unpacking.h"

namespace tevk {
namespace {

constexpr double kMetresPerInch = 0.0254;

/// Lays pixels with an opacity on white paper.
void lay_on_paper(const uint8_t* rgba, uint8_t* rgb, int width) {
  constexpr int kAtOnce = kByteLaneCount / 4;
  int x = 0;
  // What is written behind four pixels is overwritten by the next.
  for (; x + 6 <= width; x += kAtOnce) {
    ByteLanes pixels = load_lanes(rgba + 4 * x);
    constexpr ByteLanes kOpaque = {0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0, 255};
    const auto missing = std::bit_cast<std::array<uint64_t, 2>>(~pixels & kOpaque);
    if (missing[0] | missing[1]) break;
    pixels = __builtin_shufflevector(pixels, pixels, 0, 1, 2, 4, 5, 6, 8, 9, 10, 12, 13, 14, 3, 7, 11, 15);
    std::memcpy(rgb + 3 * x, &pixels, sizeof pixels);
  }
  for (; x < width; ++x) {
    const int opacity = rgba[4 * x + 3];
    for (int i = 0; i < 3; ++i) {
      const int sum = rgba[4 * x + i] * opacity + 255 * (255 - opacity) + 128;
      rgb[3 * x + i] = static_cast<uint8_t>((sum + (sum >> 8)) >> 8);
    }
  }
}

// libpng leaves a failed call by a long jump: no function between setjmp and the call may own anything.
class PngReader {
 public:
  explicit PngReader(PngBytes& file) : file_(file) {
    png_ = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp png, png_const_charp) { png_longjmp(png, 1); },
        [](png_structp, png_const_charp) {});
    if (png_) info_ = png_create_info_struct(png_);
    if (!info_) throw std::bad_alloc();
    // Each piece of the file has a checksum of its own: that over all its pixels would tell nothing more.
    png_set_option(png_, PNG_IGNORE_ADLER32, PNG_OPTION_ON);
    png_set_read_fn(png_, this, read);
  }
  PngReader(const PngReader&) = delete;
  ~PngReader() { png_destroy_read_struct(&png_, &info_, nullptr); }

  bool read_header() {
    if (setjmp(png_jmpbuf(png_))) return false;
    png_read_info(png_, info_);
    return true;
  }

  /// Chooses the pixels that rows are turned into and returns their depth.
  int prepare_rows() {
    if (setjmp(png_jmpbuf(png_))) return 0;
    const int type = png_get_color_type(png_, info_);
    const int depth = png_get_bit_depth(png_, info_);
    const bool transparent = type & PNG_COLOR_MASK_ALPHA || png_get_valid(png_, info_, PNG_INFO_tRNS);
    has_plain_rows_ = depth == 8 && !is_interlaced() && type != PNG_COLOR_TYPE_PALETTE &&
                      (!transparent || type == PNG_COLOR_TYPE_RGB_ALPHA);
    if (type == PNG_COLOR_TYPE_RGB_ALPHA && has_plain_rows_) {
      png_read_update_info(png_, info_);
      has_opacity_ = true;
      return 24;
    }
    if (depth != 1 || transparent || has_colours()) {
      png_set_expand(png_);
      if (transparent) {
        const png_color_16 paper{0, 0xFF, 0xFF, 0xFF, 0xFF};  // in the 8 bits that deeper pixels end up with
        png_set_background(png_, &paper, PNG_BACKGROUND_GAMMA_SCREEN, 0, 1);
      }
      png_set_scale_16(png_);
    }
    png_set_interlace_handling(png_);
    png_read_update_info(png_, info_);
    return png_get_bit_depth(png_, info_) * png_get_channels(png_, info_);
  }

  /// In rows of 1 bit a pixel the darker of the two colours is ink.
  bool zero_is_ink() const {
    const std::span<const png_color> colours = palette();
    if (colours.size() < 2) return true;
    const auto brightness = [](const png_color& colour) { return colour.red + 2 * colour.green + colour.blue; };
    return brightness(colours[0]) < brightness(colours[1]);
  }

  /// How many colours their pixels have, the opacity among them; 0 when rows aren't plain.
  int plain_colours() const { return has_plain_rows_ ? png_get_channels(png_, info_) : 0; }

  /// To be called before rows are read.
  void make_room() {
    if (has_opacity_) rgba_.resize(4 * static_cast<std::size_t>(width()));
  }
  /// The header was whole, and the pixels have been checked.
  void trust_pixels() { png_set_crc_action(png_, PNG_CRC_QUIET_USE, PNG_CRC_NO_CHANGE); }

  bool read_rows(png_bytepp rows) {
    if (has_opacity_) {
      return std::all_of(rows, rows + height(), [this](png_bytep row) { return read_row(row); });
    }
    if (setjmp(png_jmpbuf(png_))) return false;
    png_read_image(png_, rows);
    return true;
  }

  /// Of a page that isn't interlaced.
  bool read_row(png_bytep row) {
    if (setjmp(png_jmpbuf(png_))) return false;
    png_read_row(png_, has_opacity_ ? rgba_.data() : row, nullptr);
    if (has_opacity_) lay_on_paper(rgba_.data(), row, width());
    return true;
  }

  bool is_interlaced() const { return png_get_interlace_type(png_, info_) != PNG_INTERLACE_NONE; }
  int width() const { return static_cast<int>(png_get_image_width(png_, info_)); }
  int height() const { return static_cast<int>(png_get_image_height(png_, info_)); }
  int x_resolution() const { return dots_per_inch(png_get_x_pixels_per_meter(png_, info_)); }
  int y_resolution() const { return dots_per_inch(png_get_y_pixels_per_meter(png_, info_)); }

 private:
  std::span<const png_color> palette() const {
    png_colorp colours = nullptr;
    int count = 0;
    png_get_PLTE(png_, info_, &colours, &count);
    return {colours, static_cast<std::size_t>(count)};
  }
  bool has_colours() const {
    return std::ranges::any_of(
        palette(), [](const png_color& colour) { return colour.red != colour.green || colour.green != colour.blue; });
  }

  static int dots_per_inch(png_uint_32 per_metre) { return static_cast<int>(per_metre * kMetresPerInch + 0.5); }

  static void read(png_structp png, png_bytep to, std::size_t count) {
    if (!static_cast<PngReader*>(png_get_io_ptr(png))->file_.read(to, count)) png_error(png, "cut off");
  }

  PngBytes& file_;
  png_structp png_ = nullptr;
  png_infop info_ = nullptr;
  bool has_plain_rows_ = false;  // of 8 bits a colour, which needn't be changed
  bool has_opacity_ = false;     // rows are read with it
  std::vector<uint8_t> rgba_;
};

DecodedPage read_reduced(PngReader& reader, int bits, int reduction) {
  // Such rows are whole only when the last one has come.
  if (reader.is_interlaced()) throw FileFault("is too large for an interlaced page");
  const int width = reader.width(), height = reader.height();
  CImage image(width / reduction, height / reduction, bits, reader.x_resolution() / reduction,
               reader.y_resolution() / reduction);
  PageRows rows(image, width, reduction);
  for (int y = 0; y < height; ++y) {
    if (!reader.read_row(rows.next_row())) throw damaged_file();
    rows.finish_row();
  }
  return {std::move(image), {width, height}};
}

DecodedPage read_whole(PngReader& reader, int bits) {
  CImage image = CImage::unwritten(reader.width(), reader.height(), bits, reader.x_resolution(), reader.y_resolution());
  std::vector<png_bytep> rows(image.y_size());
  for (int y = 0; y < image.y_size(); ++y) rows[y] = image.row(y);
  if (!reader.read_rows(rows.data())) throw damaged_file();
  if (bits == 1) {
    if (reader.zero_is_ink()) image.InvertRect();
    for (png_bytep row : rows) {
      for_bytes_of_row(row, image.x_size(), image.bytes_per_line() * 8,
                       [](uint8_t& byte, uint8_t mask, int) { byte &= ~mask; });
    }
  }
  return image;
}

/// Without libpng, which copies them several times. Pixels take no more room than their rows in the file, and take
/// their place.
DecodedPage read_plain(const PngReader& reader, int bits, PixelMemory pixels) {
  const int width = reader.width(), height = reader.height(), colours = reader.plain_colours();
  const int bytes = bytes_per_image_row(width, bits);
  PngRows rows(pixels.data(), width, colours);
  uint8_t* to = pixels.data();
  for (int y = 0; y < height; ++y, to += bytes) {
    const uint8_t* const row = rows.next();
    if (!row) throw damaged_file();
    if (colours == 4) {
      lay_on_paper(row, to, width);
    } else {
      std::copy_n(row, bytes, to);
    }
  }
  return CImage::of_pixels(std::move(pixels), width, height, bits, reader.x_resolution(), reader.y_resolution());
}

}  // namespace

DecodedPage decode_png(std::span<const uint8_t> file) {
  PngBytes bytes(file);
  PngReader reader(bytes);
  if (!reader.read_header()) throw damaged_file();
  if (bytes.has_unpacked()) reader.trust_pixels();
  const int bits = reader.prepare_rows();
  if (bits == 0) throw damaged_file();
  require_page_size(reader.width(), reader.height(), bits, file.size());
  reader.make_room();
  const int reduction = page_reduction(reader.width(), reader.height(), bits);
  const auto read_page = [&] {
    if (reduction > 1) return read_reduced(reader, bits, reduction);
    if (bytes.has_unpacked() && reader.plain_colours() != 0) return read_plain(reader, bits, bytes.take_unpacked());
    return read_whole(reader, bits);
  };
  return shown_upright(read_page(), camera_mark(exif_of_png(file)));
}

}  // namespace tevk
