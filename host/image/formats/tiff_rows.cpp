// Pages of TIFF files read row by row, by strips or by rows of tiles.
#include <tiffio.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

#include "host/image/formats/camera_mark.h"
#include "host/image/formats/decoders.h"
#include "host/image/formats/page_rows.h"

namespace tevk {
namespace {

constexpr std::size_t kMostPixelsAtOnce = kMostPagePixels, kMostBytesAtOnce = 512'000'000;
constexpr int kMostBits = 64, kMostColours = 64;  // the format allows 65,535 of each

/// What libtiff reads from, in the place of a file.
struct Source {
  std::span<const uint8_t> file;
  // May lie beyond the end after a seek; read_source then delivers nothing.
  std::size_t at = 0;
};

tmsize_t read_source(thandle_t handle, void* to, tmsize_t count) {
  Source& source = *static_cast<Source*>(handle);
  const std::size_t rest = source.file.size() - std::min(source.at, source.file.size());
  const std::size_t got = std::min(rest, static_cast<std::size_t>(count));
  if (got > 0) std::memcpy(to, source.file.data() + source.at, got);
  source.at += got;
  return static_cast<tmsize_t>(got);
}

// The offset is unsigned, but a step back still works, as the sum wraps: from 100 a step of -20
// arrives as 2^64 - 20 and gives 80.
toff_t seek_source(thandle_t handle, toff_t offset, int whence) {
  Source& source = *static_cast<Source*>(handle);
  const std::size_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? source.at : source.file.size();
  return source.at = from + offset;
}

// Opens the file and goes to the page, counted from 0. The TIFF keeps a pointer to `source`, which
// must therefore outlive it. The handlers are set for the whole process, so libtiff's messages are
// silenced and failures show in return values. The m in the mode turns off memory mapping, so the
// bytes come through read_source.
std::unique_ptr<TIFF, void (*)(TIFF*)> open_page(Source& source, int page) {
  TIFFSetWarningHandler(nullptr);
  TIFFSetErrorHandler(nullptr);
  std::unique_ptr<TIFF, void (*)(TIFF*)> tiff(
      TIFFClientOpen(
          "page", "rm", &source, read_source, [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; }, seek_source,
          [](thandle_t) { return 0; },
          [](thandle_t handle) -> toff_t { return static_cast<Source*>(handle)->file.size(); },
          [](thandle_t, void**, toff_t*) { return 0; }, [](thandle_t, void*, toff_t) {}),
      TIFFClose);
  if (!tiff || !TIFFSetDirectory(tiff.get(), static_cast<tdir_t>(page))) throw damaged_file();
  return tiff;
}

/// Some rows of the page. libtiff delivers them from the bottom up.
class Band {
 public:
  // A strip is treated as a single tile as wide as the page, so both kinds share the same
  // reckoning below.
  Band(TIFF& tiff, I2COORD page) : tiff_(tiff), page_(page), is_tiled_(TIFFIsTiled(&tiff)) {
    uint32_t rows = 0;
    if (is_tiled_) {
      TIFFGetField(&tiff, TIFFTAG_TILEWIDTH, &tile_width_);
      TIFFGetField(&tiff, TIFFTAG_TILELENGTH, &rows);
    } else {
      TIFFGetFieldDefaulted(&tiff, TIFFTAG_ROWSPERSTRIP, &rows);
      tile_width_ = static_cast<uint32_t>(page.x);
      // Without the tag libtiff gives the largest 32-bit number, meaning one strip for the whole
      // page.
      rows = std::min(rows, static_cast<uint32_t>(page.y));
    }
    constexpr uint32_t kLargestTile = 1 << 16;
    if (std::min(rows, tile_width_) == 0 || std::max(rows, tile_width_) > kLargestTile) throw damaged_file();
    // Rounded up: a page 1000 wide with tiles of 256 needs 4 side by side. The check above keeps
    // the divisor from being zero.
    const std::size_t tiles = (page.x + tile_width_ - 1) / tile_width_;
    // The size of one piece as the file stores it once unpacked, which may exceed the four bytes a
    // pixel that are kept here.
    const uint64_t bytes = is_tiled_ ? TIFFTileSize64(&tiff) : TIFFStripSize64(&tiff);
    if (std::size_t{rows} * tile_width_ * tiles > kMostPixelsAtOnce || bytes > kMostBytesAtOnce)
      throw FileFault("is too large for a page in one piece");
    rows_ = static_cast<int>(rows);
    tile_size_ = std::size_t{rows} * tile_width_;
    pixels_.resize(tile_size_ * tiles);
  }

  int rows() const { return rows_; }

  bool read(int top) {
    const auto y = static_cast<uint32_t>(top);
    // The last strip may be shorter, and then its rows fill only the beginning of the buffer;
    // tiles keep their full layout even past the page's edge.
    filled_rows_ = is_tiled_ ? rows_ : std::min(rows_, page_.y - top);
    if (!is_tiled_) return TIFFReadRGBAStrip(&tiff_, y, pixels_.data());
    for (std::size_t tile = 0; tile * tile_size_ < pixels_.size(); ++tile) {
      const auto x = static_cast<uint32_t>(tile * tile_width_);
      if (!TIFFReadRGBATile(&tiff_, x, y, pixels_.data() + tile * tile_size_)) return false;
    }
    return true;
  }

  uint32_t pixel(int x, int row) const {
    // The lowest row comes first. With 36 rows filled, row 0 is found 35 rows in; with tiles 256
    // wide, x = 300 is column 44 of tile 1.
    const std::size_t column = x % tile_width_, tile = x / tile_width_;
    return pixels_[tile * tile_size_ + (filled_rows_ - 1 - row) * std::size_t{tile_width_} + column];
  }

 private:
  TIFF& tiff_;
  I2COORD page_;
  bool is_tiled_;
  uint32_t tile_width_ = 0;
  int rows_ = 0;
  int filled_rows_ = 0;
  std::size_t tile_size_ = 0;
  std::vector<uint32_t> pixels_;
};

// Only for tags that libtiff delivers as one 16-bit number, as it writes through the pointer. 0
// when the file has no value and libtiff no default.
uint16_t field(TIFF& tiff, uint32_t tag) {
  uint16_t value = 0;
  TIFFGetFieldDefaulted(&tiff, tag, &value);
  return value;
}

/// Whether the file's rows are those of an image as they stand. They come one by one even out of a single large strip.
bool has_plain_rows(TIFF& tiff, int width, int colours) {
  // The size of a scanline is compared too, since libtiff writes that many bytes straight into the
  // image's row.
  const int kind = field(tiff, TIFFTAG_PHOTOMETRIC);
  return !TIFFIsTiled(&tiff) && field(tiff, TIFFTAG_BITSPERSAMPLE) == 8 &&
         field(tiff, TIFFTAG_SAMPLESPERPIXEL) == colours && field(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_CONTIG &&
         TIFFScanlineSize(&tiff) == width * colours &&
         kind == (colours == 1 ? PHOTOMETRIC_MINISBLACK : PHOTOMETRIC_RGB);
}

/// False when a row can't be read.
bool read_plain_rows(TIFF& tiff, int height, PageRows& rows) {
  // From top to bottom, since rows in a packed strip are unpacked in order.
  for (int y = 0; y < height; ++y) {
    if (TIFFReadScanline(&tiff, rows.next_row(), static_cast<uint32_t>(y)) != 1) return false;
    rows.finish_row();
  }
  return true;
}

/// In pixels an inch; 0 when the file doesn't tell.
int resolution(TIFF& tiff, uint32_t tag) {
  constexpr double kCentimetresPerInch = 2.54;
  float value = 0;
  // Written as a negation so that a NaN gives 0, too.
  if (TIFFGetField(&tiff, tag, &value) != 1 || !(value > 0 && value <= kMaxImageSide)) return 0;
  const bool is_metric = field(tiff, TIFFTAG_RESOLUTIONUNIT) == RESUNIT_CENTIMETER;
  // 118.11 a centimetre become 300 an inch.
  return static_cast<int>(value * (is_metric ? kCentimetresPerInch : 1) + 0.5);
}

void read_bands(TIFF& tiff, I2COORD page, int colours, PageRows& rows) {
  Band band(tiff, page);
  for (int top = 0; top < page.y; top += band.rows()) {
    if (!band.read(top)) throw damaged_file();
    for (int row = 0; row < std::min(band.rows(), page.y - top); ++row) {
      uint8_t* to = rows.next_row();
      for (int x = 0; x < page.x; ++x) {
        const uint32_t pixel = band.pixel(x, row);
        // libtiff has already multiplied the colours by alpha, so adding the missing part lays
        // them on white: black with alpha 128 becomes 127.
        const uint32_t paper = 0xFF - TIFFGetA(pixel);  // shines through where the page is transparent
        // Red lies in the lowest byte; a grey page takes only that one.
        for (int i = 0; i < colours; ++i) *to++ = static_cast<uint8_t>((pixel >> 8 * i & 0xFF) + paper);
      }
      rows.finish_row();
    }
  }
}

}  // namespace

int count_tiff_pages(std::span<const uint8_t> file) {
  Source source{file};
  const auto tiff = open_page(source, 0);
  const int count = static_cast<int>(TIFFNumberOfDirectories(tiff.get()));
  // Looks whether another directory follows the last one counted, and if so adds one.
  TIFFSetDirectory(tiff.get(), static_cast<tdir_t>(count - 1));
  return TIFFLastDirectory(tiff.get()) ? count : count + 1;
}

TiffHeader read_tiff_header(std::span<const uint8_t> file, int page) {
  Source source{file};
  const auto tiff = open_page(source, page);
  uint32_t width = 0, height = 0;
  TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
  TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
  const int bits = field(*tiff, TIFFTAG_BITSPERSAMPLE), samples = field(*tiff, TIFFTAG_SAMPLESPERPIXEL);
  if (bits > kMostBits || samples > kMostColours) throw damaged_file();
  require_page_size(width, height, bits * samples, file.size());
  uint16_t* palette[3];
  const TiffHeader header{
      .size = {static_cast<int>(width), static_cast<int>(height)},
      .bits = bits,
      .samples = samples,
      .resolution = resolution(*tiff, TIFFTAG_XRESOLUTION),
      .has_palette = TIFFGetField(tiff.get(), TIFFTAG_COLORMAP, &palette[0], &palette[1], &palette[2]) == 1,
      .place = TIFFCurrentDirOffset(tiff.get())};
  // Every strip or tile must lie within the file, which is found out here without unpacking it.
  // The size is compared with what remains behind the start, so that no sum can overflow.
  const uint32_t pieces = TIFFIsTiled(tiff.get()) ? TIFFNumberOfTiles(tiff.get()) : TIFFNumberOfStrips(tiff.get());
  for (uint32_t piece = 0; piece < pieces; ++piece) {
    const uint64_t start = TIFFGetStrileOffset(tiff.get(), piece), size = TIFFGetStrileByteCount(tiff.get(), piece);
    if (start > file.size() || size > file.size() - start) throw damaged_file();
  }
  return header;
}

// Gives nothing, rather than throwing, when the page isn't plain or upright or a row can't be
// read.
std::optional<CImage> decode_plain_tiff(std::span<const uint8_t> file, int page, I2COORD size, int colours) {
  Source source{file};
  const auto tiff = open_page(source, page);
  if (!has_plain_rows(*tiff, size.x, colours)) return {};
  if (field(*tiff, TIFFTAG_ORIENTATION) != ORIENTATION_TOPLEFT) return {};
  CImage image(size.x, size.y, 8 * colours, resolution(*tiff, TIFFTAG_XRESOLUTION),
               resolution(*tiff, TIFFTAG_YRESOLUTION));
  PageRows rows(image, size.x, 1);
  if (!read_plain_rows(*tiff, size.y, rows)) return {};
  return image;
}

DecodedPage decode_tiff_rows(std::span<const uint8_t> file, int page, const TiffPage& wanted) {
  Source source{file};
  const auto tiff = open_page(source, page);
  // Read before the next line overwrites it, as the whole page is turned by it at the end.
  const int mark = field(*tiff, TIFFTAG_ORIENTATION);
  TIFFSetField(tiff.get(), TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);  // or each tile would be mirrored by itself
  // Fewer pixels cover the same paper: 600 an inch reduced by 2 are 300.
  const int colours = wanted.is_grey ? 1 : 3, resolution = wanted.resolution / wanted.reduction;
  CImage image(wanted.size.x / wanted.reduction, wanted.size.y / wanted.reduction, 8 * colours, resolution, resolution);
  PageRows rows(image, wanted.size.x, wanted.reduction);
  if (has_plain_rows(*tiff, wanted.size.x, colours)) {
    if (!read_plain_rows(*tiff, wanted.size.y, rows)) throw damaged_file();
  } else {
    read_bands(*tiff, wanted.size, colours, rows);
  }
  return shown_upright({std::move(image), wanted.size}, mark);
}

}  // namespace tevk
