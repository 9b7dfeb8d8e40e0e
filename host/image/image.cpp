/*
 * Makes images, reads and changes their pixels, and lets views look at pixels kept elsewhere. Work
 * on rectangles first clips them to the image and then goes row by row; 1-bit rows need masks
 * where a rectangle begins or ends within a byte, while deeper ones go by whole bytes. A view
 * holds plain pointers, so the image or rows under it must outlive it, unless allocate made the
 * image, which copies of the view then share.
 */
#include "host/image/image.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "host/image/bit_rows.h"

namespace tevk {
namespace {

template <class Change>
void change_rect(CImage& image, const std::optional<tagRECT>& rect, Change change) {
  const tagRECT area = image.clip(rect.value_or(tagRECT{0, 0, image.x_size(), image.y_size()}));
  if (area.is_empty()) return;
  const int bits = image.bits_per_pixel();
  for (int y = area.top; y < area.bottom; ++y) {
    for_bytes_of_row(image.row(y), area.left * bits, area.right * bits, change);
  }
}

/// Whole bytes that lie alike are copied as they stand.
void copy_ink(uint8_t* target, int to, const uint8_t* source, int from, int count) {
  const auto copy = [&](int first, int pixels) {
    merge_rows(target, to + first, source, from + first, pixels,
               [](uint8_t& byte, uint8_t bits, uint8_t mask) { byte = (byte & ~mask) | (bits & mask); });
  };
  // With `to` 5, `from` 13 and 30 pixels, 3 pixels fill up the first byte, 3 whole bytes follow,
  // and 3 pixels are left over. If the two places differ within their bytes, or no whole byte
  // remains, everything goes through masks.
  const int before = (8 - to % 8) % 8, bytes = (count - before) / 8;
  if ((to - from) % 8 != 0 || bytes <= 0) return copy(0, count);
  copy(0, before);
  std::memcpy(target + (to + before) / 8, source + (from + before) / 8, bytes);
  copy(before + 8 * bytes, count - before - 8 * bytes);
}

}  // namespace

CImage::CImage(int width, int height, int bits_per_pixel, int x_resolution, int y_resolution,
               PixelMemory::Content content)
    : width_(width), height_(height), bits_per_pixel_(bits_per_pixel) {
  if (width < 0 || height < 0 || width > kMaxImageSide || height > kMaxImageSide) {
    throw std::length_error("no image can have this size");
  }
  if (bits_per_pixel != 1 && bits_per_pixel != 8 && bits_per_pixel != 24) {
    throw std::invalid_argument("images have 1, 8 or 24 bits a pixel");
  }
  set_resolution(x_resolution, y_resolution);
  bytes_per_line_ = bytes_per_image_row(width, bits_per_pixel);
  // The largest colour image takes about 3.2 billion bytes, more than a 32-bit int holds, hence
  // the wider product.
  data_ = PixelMemory(static_cast<std::size_t>(height) * bytes_per_line_, content);
}

CImage::CImage(int width, int height, int bits_per_pixel, int x_resolution, int y_resolution)
    : CImage(width, height, bits_per_pixel, x_resolution, y_resolution, PixelMemory::Content::zeros) {}

CImage CImage::unwritten(int width, int height, int bits_per_pixel, int x_resolution, int y_resolution) {
  return {width, height, bits_per_pixel, x_resolution, y_resolution, PixelMemory::Content::anything};
}

CImage CImage::of_pixels(PixelMemory pixels, int width, int height, int bits_per_pixel, int x_resolution,
                         int y_resolution) {
  // An empty image checks the depth and settles the resolution without asking for pixels that
  // would be replaced at once. `pixels` must already hold the bytes of the whole image, since it
  // is only cut down to them.
  CImage image(0, 0, bits_per_pixel, x_resolution, y_resolution);
  image.width_ = width, image.height_ = height;
  image.bytes_per_line_ = bytes_per_image_row(width, bits_per_pixel);
  pixels.shrink(static_cast<std::size_t>(height) * image.bytes_per_line_);
  image.data_ = std::move(pixels);
  return image;
}

void CImage::set_resolution(int x, int y) {
  x_resolution_ = x > 0 ? x : kDefaultResolution;
  y_resolution_ = y > 0 ? y : kDefaultResolution;
}

uint32_t CImage::GetPixel(int x, int y) const {
  if (x < 0 || y < 0 || x >= width_ || y >= height_) return 0;
  const uint8_t* line = row(y);
  // Pixel 10 lies in byte 1 and moves down by 5 bits.
  if (bits_per_pixel_ == 1) return line[x / 8] >> (7 - x % 8) & 1;
  if (bits_per_pixel_ == 8) return line[x];
  return line[3 * x] | line[3 * x + 1] << 8 | line[3 * x + 2] << 16;
}

tagRECT CImage::clip(const tagRECT& rect) const {
  // A rectangle wholly outside gets its sides crossed: 120 to 150 in a width of 100 becomes 120 to
  // 100. So callers ask is_empty before they touch a row.
  return {std::max(rect.left, 0), std::max(rect.top, 0), std::min(rect.right, width_), std::min(rect.bottom, height_)};
}

void CImage::SetRect(std::optional<tagRECT> rect) {
  change_rect(*this, rect, [](uint8_t& byte, uint8_t mask, int) { byte |= mask; });
}

void CImage::ClearRect(std::optional<tagRECT> rect) {
  change_rect(*this, rect, [](uint8_t& byte, uint8_t mask, int) { byte &= ~mask; });
}

void CImage::InvertRect(std::optional<tagRECT> rect) {
  change_rect(*this, rect, [](uint8_t& byte, uint8_t mask, int) { byte ^= mask; });
}

void CImage::CopyRect(I2COORD to, const CImage& source, const tagRECT& from) {
  if (bits_per_pixel_ != source.bits_per_pixel_) throw std::invalid_argument("images of different depth");
  // Rows are copied from the top down, so within one image a shift downwards would read rows
  // already overwritten. The copy is another object, so this branch is taken just once.
  if (&source == this) return CopyRect(to, CImage(source), from);
  // The shift leads from a pixel of the source to its place here.
  const int dx = to.x - from.left;
  const int dy = to.y - from.top;
  // Clipped in the source first and then here, so that both stay within their rows. Columns -10 to
  // 20 sent to 5 give a shift of 15: 0 to 20 remain and land on 15 to 35.
  const tagRECT inside = source.clip(from);
  const tagRECT area = clip({inside.left + dx, inside.top + dy, inside.right + dx, inside.bottom + dy});
  if (area.is_empty()) return;
  for (int y = area.top; y < area.bottom; ++y) {
    const uint8_t* line = source.row(y - dy);
    if (bits_per_pixel_ == 1) {
      copy_ink(row(y), area.left, line, area.left - dx, area.width());
    } else {
      const int bytes = bits_per_pixel_ / 8;
      std::memcpy(row(y) + area.left * bytes, line + (area.left - dx) * bytes, area.width() * bytes);
    }
  }
}

void PIXELS::assign(CImage* image) {
  *this = PIXELS();
  if (!image || image->is_empty()) return;
  assign(image->data().data(), image->x_size(), image->y_size(), image->bytes_per_line(), image->bits_per_pixel(),
         image->x_resolution(), image->y_resolution());
  // Set after the call, which clears the whole view and would turn this back to null.
  image_ = image;
}

void PIXELS::assign(uint8_t* data, int width, int height, int bytes_per_line, int bits_per_pixel, int x_resolution,
                    int y_resolution) {
  *this = PIXELS();
  data_ = data;
  width_ = width;
  height_ = height;
  bytes_per_line_ = bytes_per_line;
  bits_per_pixel_ = bits_per_pixel;
  if (x_resolution > 0) x_resolution_ = x_resolution;
  if (y_resolution > 0) y_resolution_ = y_resolution;
}

void PIXELS::allocate(int width, int height, int bits_per_pixel, int x_resolution, int y_resolution) {
  auto image = std::make_shared<CImage>(width, height, bits_per_pixel, x_resolution, y_resolution);
  assign(image.get());
  // Also after assign, which drops what the view owned; until then the local pointer keeps the
  // image alive.
  owned_ = std::move(image);
}

void PIXELS::paste_in(const PIXELS& source, int x, int y) const {
  if (bits_per_pixel_ != 1 || source.bits_per_pixel_ > 8) throw std::invalid_argument("only ink can be pasted");
  // At an x of -3 the paste starts in column 0 with pixel 3 of the source.
  const int left = std::max(x, 0);
  const int right = std::min(x + source.width_, width_);
  const int bottom = std::min(y + source.height_, height_);
  if (left >= right) return;
  for (int line = std::max(y, 0); line < bottom; ++line) {
    uint8_t* target = image_data(0, line);
    const uint8_t* from = source.image_data(0, line - y);
    if (source.bits_per_pixel_ == 1) {
      merge_rows(target, left, from, left - x, right - left,
                 [](uint8_t& byte, uint8_t bits, uint8_t mask) { byte |= bits & mask; });
    } else {
      for (int at = left; at < right; ++at) {
        if (from[at - x] != 0) target[at / 8] |= 0x80 >> (at % 8);
      }
    }
  }
}

void set_or_clear_rects(CImage& image, std::span<const tagRECT> rects, bool set) {
  for (const tagRECT& rect : rects) set ? image.SetRect(rect) : image.ClearRect(rect);
}

CImage copy_of(const PIXELS& pixels) {
  CImage image(pixels.x_size(), pixels.y_size(), pixels.bits_per_pixel(), pixels.x_resolution(), pixels.y_resolution());
  // A caller's rows may be padded otherwise: 33 pixels of 1 bit take 8 bytes here but may take 5
  // there, and the last 3 then stay zero.
  const int length = std::min(image.bytes_per_line(), pixels.bytes_per_line());
  for (int y = 0; y < image.y_size(); ++y) std::memcpy(image.row(y), pixels.image_data(0, y), length);
  if (pixels.get_cimage() && pixels.get_cimage()->IsPalette()) image.SetPalette(*pixels.get_cimage()->palette());
  return image;
}

}  // namespace tevk
