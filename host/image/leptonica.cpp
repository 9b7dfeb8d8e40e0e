/*
 * Copies images to and from Leptonica's Pix, row by row. Colour changes between 3 bytes and a
 * 32-bit word a pixel; other depths keep their bits, and swap_bytes turns round the bytes of each
 * word. Palettes and resolutions go along in both directions. The rows of the two sides may differ
 * in length, so each copy is given both.
 */
#include "host/image/leptonica.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <new>

namespace tevk {
namespace {

/// One-bit and grey rows differ from ours only by the order of the bytes in a word.
void swap_bytes(const uint8_t* from, int from_bytes, uint8_t* to, int to_bytes) {
  const int common = std::min(from_bytes, to_bytes);
  uint32_t word = 0;
  int i = 0;
  for (; i + 4 <= common; i += 4) {
    std::memcpy(&word, from + i, 4);
    word = __builtin_bswap32(word);
    std::memcpy(to + i, &word, 4);
  }
  // One row ends within a word here. The zeroed word stands in for source bytes that don't exist:
  // with 6 bytes from and 8 to, bytes 4 and 5 land at 7 and 6, and 4 and 5 become 0.
  if (i == common) return;
  word = 0;
  std::memcpy(&word, from + i, std::min(from_bytes - i, 4));
  word = __builtin_bswap32(word);
  std::memcpy(to + i, &word, std::min(to_bytes - i, 4));
}

}  // namespace

void FreePix::operator()(Pix* pix) const { pixDestroy(&pix); }

void silence_leptonica() {
  // A static is set up once, even when several threads come here together, so later calls cost
  // next to nothing.
  static const bool done = [] {
    setMsgSeverity(L_SEVERITY_NONE);
    leptSetStderrHandler([](const char*) {});
    return true;
  }();
  static_cast<void>(done);
}

PixPointer to_pix(const CImage& image) {
  silence_leptonica();
  const int depth = image.bits_per_pixel() == 24 ? 32 : image.bits_per_pixel();
  PixPointer pix(pixCreateNoInit(image.x_size(), image.y_size(), depth));
  if (!pix) throw std::bad_alloc();
  pixSetResolution(pix.get(), image.x_resolution(), image.y_resolution());
  if (const uint8_t* colour = image.GetPaletteAddress()) {
    PIXCMAP* colours = pixcmapCreate(depth);
    for (int i = 0; i < 256; ++i, colour += 3) pixcmapAddColor(colours, colour[0], colour[1], colour[2]);
    // The Pix owns the colour map from here on and frees it with itself.
    pixSetColormap(pix.get(), colours);
  }
  const int words = pixGetWpl(pix.get());
  for (int y = 0; y < image.y_size(); ++y) {
    const uint8_t* row = image.row(y);
    // The product is taken in std::size_t, as rows times words may not fit into an int.
    uint32_t* target = pixGetData(pix.get()) + static_cast<std::size_t>(y) * words;
    if (depth == 32) {
      for (int x = 0; x < image.x_size(); ++x, row += 3) {
        target[x] = row[0] << L_RED_SHIFT | row[1] << L_GREEN_SHIFT | row[2] << L_BLUE_SHIFT;
      }
    } else {
      swap_bytes(row, image.bytes_per_line(), reinterpret_cast<uint8_t*>(target), words * 4);
    }
  }
  return pix;
}

CImage to_image(Pix& source) {
  Pix* pix = &source;
  const int depth = pixGetDepth(pix);
  CImage image = CImage::unwritten(pixGetWidth(pix), pixGetHeight(pix), depth == 32 ? 24 : depth, pixGetXRes(pix),
                                   pixGetYRes(pix));
  // Bits beyond the width may hold anything in a Pix, and the copy takes whole words. This writes
  // to the source, but to none of its pixels.
  if (depth == 1) pixSetPadBits(pix, 0);
  if (PIXCMAP* colours = pixGetColormap(pix)) {
    // Entries beyond the count of the colour map stay 0.
    Palette palette{};
    for (int i = 0; i < pixcmapGetCount(colours); ++i) {
      int rgb[3];
      pixcmapGetColor(colours, i, &rgb[0], &rgb[1], &rgb[2]);
      std::copy_n(rgb, 3, &palette[3 * i]);
    }
    image.SetPalette(palette);
  }
  const int words = pixGetWpl(pix);
  for (int y = 0; y < image.y_size(); ++y) {
    uint8_t* row = image.row(y);
    const uint32_t* from = pixGetData(pix) + static_cast<std::size_t>(y) * words;
    if (depth == 32) {
      for (int x = 0; x < image.x_size(); ++x) {
        *row++ = static_cast<uint8_t>(from[x] >> L_RED_SHIFT);
        *row++ = static_cast<uint8_t>(from[x] >> L_GREEN_SHIFT);
        *row++ = static_cast<uint8_t>(from[x] >> L_BLUE_SHIFT);
      }
    } else {
      swap_bytes(reinterpret_cast<const uint8_t*>(from), words * 4, row, image.bytes_per_line());
    }
  }
  return image;
}

}  // namespace tevk
