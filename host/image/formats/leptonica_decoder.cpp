/*
 * Decodes TIFF pages and the kinds of files that have no decoder of their own, mostly through
 * Leptonica. TIFF pages take one of three ways: row by row when they are huge or have more than 3
 * samples, a quick one for plain 8-bit pages, and the library for the rest. Other files are first
 * rewritten or refused where the library would fail or take too much memory. What it returns goes
 * through `simplified`, which leaves no palette or opacity.
 */
#include <leptonica/allheaders.h>

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

#include "host/image/formats/camera_mark.h"
#include "host/image/formats/decoders.h"
#include "host/image/formats/page_rows.h"
#include "host/image/leptonica.h"

namespace tevk {
namespace {

/// Makes an image of 1, 8 or 24 bits a pixel, without palette and transparent parts.
CImage simplified(PixPointer pix) {
  // Callers pass on the library's result unchecked; a null one is reported here as a damaged file.
  if (!pix) throw damaged_file();
  // The old image is freed only after the new one has been made from it. A failed conversion
  // counts as lack of memory.
  const auto replace = [&](Pix* by) {
    if (!by) throw std::bad_alloc();
    pix.reset(by);
  };
  // The palette has to go first: with transparent entries it leaves an image of 4 samples, which
  // the next step then blends with white.
  if (PIXCMAP* colours = pixGetColormap(pix.get())) {
    int opaque = 1;
    pixcmapIsOpaque(colours, &opaque);
    replace(pixRemoveColormap(pix.get(), opaque ? REMOVE_CMAP_BASED_ON_SRC : REMOVE_CMAP_WITH_ALPHA));
  }
  if (pixGetSpp(pix.get()) == 4) replace(pixAlphaBlendUniform(pix.get(), 0xFFFFFF00));
  switch (pixGetDepth(pix.get())) {
    case 2:
    case 4:
      replace(pixConvertTo8(pix.get(), 0));
      break;
    case 16:
      // Keeps the upper byte: 0x12F0 becomes 0x12.
      replace(pixConvert16To8(pix.get(), L_MS_BYTE));
      break;
  }
  return to_image(*pix);
}

/// Of a WebP file: a list of parts, each with a name, its size and data that fill an even number of bytes.
std::span<const uint8_t> exif_of_webp(std::span<const uint8_t> file) {
  constexpr std::size_t kHead = 8;
  const auto is_named = [](std::span<const uint8_t> part, std::string_view name) {
    return std::equal(name.begin(), name.end(), part.begin());
  };
  if (file.size() < 12 || !is_named(file.subspan(8), "WEBP")) return {};
  file = file.subspan(12);
  while (file.size() > kHead) {
    // The last byte is widened before the shift, as 128 or more would otherwise reach the sign bit
    // of an int.
    const std::size_t told = file[4] | file[5] << 8 | file[6] << 16 | std::size_t{file[7]} << 24;
    const std::size_t size = std::min(told, file.size() - kHead);
    if (is_named(file, "EXIF")) return file.subspan(kHead, size);
    // A part of 5 bytes is followed by one of padding, so the next begins 8 + 5 + 1 = 14 bytes on.
    // A size beyond the end was cut above, so the walk ends there.
    file = file.subspan(std::min(kHead + size + size % 2, file.size()));
  }
  return {};
}

/// Of all images in a GIF file. The library unpacks them before it tells their size.
int64_t pixels_of_gif(std::span<const uint8_t> file) {
  constexpr std::size_t kHead = 13, kImageHead = 10;
  // Bytes beyond the end read as 0, which ends both loops below when a file is cut off.
  const auto byte = [file](std::size_t at) -> std::size_t { return at < file.size() ? file[at] : 0; };
  const auto colours = [&](std::size_t flags_at) {
    const std::size_t flags = byte(flags_at);
    // Three bytes for each colour: flags of 0x81 mean 3 << 2 = 12 bytes, a table of 4 colours.
    // Without the top bit there is no table.
    return flags & 0x80 ? std::size_t{3} << ((flags & 7) + 1) : 0;
  };
  int64_t pixels = 0;
  for (std::size_t at = kHead + colours(10); byte(at) == ',' || byte(at) == '!';) {
    if (byte(at) == ',') {
      pixels += static_cast<int64_t>((byte(at + 5) | byte(at + 6) << 8) * (byte(at + 7) | byte(at + 8) << 8));
      // The 1 is for the byte between the colour table and the pieces, which tells the size of the
      // codes.
      at += kImageHead + colours(at + 9) + 1;
    } else {
      at += 2;
    }
    // Pieces follow, each behind its size, and an empty one.
    while (byte(at) != 0) at += byte(at) + 1;
    ++at;
  }
  return pixels;
}

enum BmpHead {
  kPixelsAt = 10,
  kInfoSize = 14,
  kWidth = 18,
  kBits = 28,
  kPacking = 30,
  kSizeOfPixels = 34,
  kBmpHead = 54
};

bool is_packed_bmp(std::span<const uint8_t> file) {
  return file.size() > kBmpHead && file[0] == 'B' && file[kPacking] != 0;
}

/// A BMP file of 32 bits a pixel as one of 24: the library swaps the colours of the former, and takes none that tells
/// which bits are which colour. Nothing for all other files, and for unusual colours.
std::vector<uint8_t> bmp_of_24_bits(std::span<const uint8_t> file) {
  constexpr std::array<uint8_t, 12> kUsualMasks = {0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0, 0};
  if (file.size() < kBmpHead + kUsualMasks.size() || file[0] != 'B' || file[kBits] != 32) return {};
  const bool has_masks = is_packed_bmp(file);
  // Other masks are refused because the loop below copies the first three bytes of each pixel in
  // their order.
  if (has_masks && !std::ranges::equal(file.subspan(kBmpHead, kUsualMasks.size()), kUsualMasks)) return {};
  const auto number = [file](std::size_t at) {
    return file[at] | file[at + 1] << 8 | file[at + 2] << 16 | std::size_t{file[at + 3]} << 24;
  };
  const std::size_t width = number(kWidth), begin = number(kPixelsAt);
  if (width == 0 || begin > file.size()) return {};

  std::vector<uint8_t> made(file.begin(), file.begin() + kBmpHead);
  // The new header ends at byte 54 and the pixels follow at once, whatever stood between them in
  // the file. A size of 0 for the pixels is allowed when they aren't packed.
  for (const int place : {kPixelsAt, kSizeOfPixels}) std::fill_n(made.begin() + place, 4, 0);
  made[kPixelsAt] = kBmpHead;
  made[kInfoSize] = kBmpHead - kInfoSize;
  made[kBits] = 24;
  made[kPacking] = 0;
  // Rows of a BMP file fill a multiple of 4 bytes: 5 pixels need 15 and get 16.
  const std::size_t room = (width * 3 + 3) / 4 * 4;
  // Bytes at the end that don't make up a whole row are dropped.
  for (auto rest = file.subspan(begin); rest.size() >= width * 4; rest = rest.subspan(width * 4)) {
    const std::size_t row = made.size();
    made.resize(row + room);
    for (std::size_t x = 0; x < width; ++x) std::copy_n(&rest[x * 4], 3, &made[row + x * 3]);
  }
  return made;
}

}  // namespace

DecodedPage decode_tiff(std::span<const uint8_t> file, int page, int& pages) {
  silence_leptonica();
  // Written to the caller's variable before anything can throw about this page, which lets the
  // error name the page among several.
  pages = count_tiff_pages(file);
  if (page >= pages) throw FileFault("has only " + std::to_string(pages) + (pages == 1 ? " page" : " pages"));
  const auto [size, bits, samples, resolution, has_palette, place] = read_tiff_header(file, page);
  const int reduction = page_reduction(size.x, size.y, bits * samples);
  const TiffPage wanted{size, resolution, reduction, samples == 1 && !has_palette};
  if (reduction > 1 || samples > 3) return decode_tiff_rows(file, page, wanted);
  if (bits == 8 && (samples == 1 || samples == 3)) {
    if (std::optional<CImage> image = decode_plain_tiff(file, page, size, samples)) return std::move(*image);
  }
  std::size_t from = place;
  // `from` is where the page's directory lies. The library moves it on to the next page, hence the
  // copy of `place`.
  PixPointer pix(pixReadMemFromMultipageTiff(file.data(), file.size(), &from));
  // The library knows neither tiles nor colours that lie apart.
  return pix || bits == 1 ? simplified(std::move(pix)) : decode_tiff_rows(file, page, wanted);
}

DecodedPage decode_other(std::span<const uint8_t> file) {
  silence_leptonica();
  const std::vector<uint8_t> plain_bmp = bmp_of_24_bits(file);
  // From here on `file` may point into `plain_bmp`, which therefore has to live until the end of
  // the function.
  if (!plain_bmp.empty()) file = plain_bmp;
  if (is_packed_bmp(file)) throw FileFault("is a BMP file of a rare kind, which can't be read");
  // Must come before the header is read, as the library would unpack all images for that.
  if (file[0] == 'G' && pixels_of_gif(file) > kMostPagePixels) throw FileFault("is too large for a page in a GIF file");
  int format = 0, width = 0, height = 0, bits = 0, samples = 0, has_palette = 0;
  if (pixReadHeaderMem(file.data(), file.size(), &format, &width, &height, &bits, &samples, &has_palette) != 0) {
    throw damaged_file();
  }
  require_page_size(width, height, bits * samples, file.size());
  // Files that aren't WebP give no Exif data, hence the mark 0, and stay unturned.
  return shown_upright(simplified(PixPointer(pixReadMem(file.data(), file.size()))), camera_mark(exif_of_webp(file)));
}

}  // namespace tevk
