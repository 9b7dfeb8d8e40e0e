/*
 * Wipes letters and small drawings out of a colour image by filling the rectangle of each with the
 * commonest colour on its sides. Letters come first, then drawings, and each fill reads what
 * earlier ones have painted. One allowance of pixels covers them all.
 */
#include "engine/pdf/parse/drawn_letters.h"

#include <algorithm>
#include <vector>

#include "engine/run/run_state.h"
#include "host/image/image.h"
#include "host/page/pdf_info.h"

namespace tevk {
namespace {

constexpr int kSoftEdge = 3;  // pixels around a letter that its ink may shade

tagRECT with_soft_edge(const tagRECT& rect) {
  return {rect.left - kSoftEdge, rect.top - kSoftEdge, rect.right + kSoftEdge, rect.bottom + kSoftEdge};
}

/// The value that most pixels along the sides of a rectangle have.
uint32_t colour_around(const CImage& image, const tagRECT& rect) {
  std::vector<uint32_t> colours;
  for (int x = rect.left; x < rect.right; ++x) {
    colours.push_back(image.GetPixel(x, rect.top));
    colours.push_back(image.GetPixel(x, rect.bottom - 1));
  }
  for (int y = rect.top; y < rect.bottom; ++y) {
    colours.push_back(image.GetPixel(rect.left, y));
    colours.push_back(image.GetPixel(rect.right - 1, y));
  }
  std::ranges::sort(colours);
  uint32_t most = 0;
  std::ptrdiff_t count = 0;
  for (auto at = colours.begin(); at != colours.end();) {
    const auto end = std::upper_bound(at, colours.end(), *at);
    // Of equally frequent colours the lowest value wins.
    if (end - at > count) {
      count = end - at;
      most = *at;
    }
    at = end;
  }
  return most;
}

void fill(CImage& image, const tagRECT& rect, uint32_t colour) {
  // Colours are written lowest byte first, 0x112233 as 33, 22, 11. Images with less than 8 bits
  // per pixel give 0 bytes and stay unchanged.
  const int bytes = image.bits_per_pixel() / 8;
  for (int y = rect.top; y < rect.bottom; ++y) {
    uint8_t* pixel = image.row(y) + rect.left * bytes;
    for (int x = rect.left; x < rect.right; ++x) {
      for (int i = 0; i < bytes; ++i) *pixel++ = static_cast<uint8_t>(colour >> 8 * i);
    }
  }
}

}  // namespace

void paint_over_letters(CImage& colours, const PdfPageInfo& pdf) {
  const int sign_size = colours.x_resolution() / 10;
  int64_t pixels_left = 4 * int64_t{colours.x_size()} * colours.y_size();  // more are drawn to keep a reader busy
  const auto paint_over = [&](const tagRECT& drawn) {
    end_if_cancelled();
    const tagRECT rect = colours.clip(with_soft_edge(drawn));
    // Overlapping rectangles count in full each time. Once the allowance is used up, the rest
    // stays unpainted.
    pixels_left -= int64_t{rect.width()} * rect.height();
    if (!rect.is_empty() && pixels_left > 0) fill(colours, rect, colour_around(colours, rect));
  };
  for (const LETTER& letter : pdf.letters.GetText()) paint_over(to_rect(letter.box()));
  for (const tagRECT& drawing : pdf.graphics) {
    // The shorter side decides, at 300 dpi up to 30 pixels, so long thin lines are painted over
    // too.
    if (std::min(drawing.width(), drawing.height()) <= sign_size) paint_over(drawing);
  }
}

}  // namespace tevk
