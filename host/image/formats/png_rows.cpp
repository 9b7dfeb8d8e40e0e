#include "host/image/formats/png_rows.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <functional>

#include "host/base/lanes.h"

namespace tevk {
namespace {

constexpr int kRoom = PngRows::kRoomBehind;  // pixels of three bytes are read as if they had four

// A grey pixel, or the colours of one side by side.
template <class Pixel>
Pixel read_pixel(const uint8_t* from);
template <>
int read_pixel<int>(const uint8_t* from) {
  return *from;
}
template <>
Lanes read_pixel<Lanes>(const uint8_t* from) {
  uint32_t bytes;
  std::memcpy(&bytes, from, sizeof bytes);
  return lanes_of_bytes(bytes);
}
void write_pixel(int pixel, uint8_t* to) { *to = static_cast<uint8_t>(pixel); }
void write_pixel(Lanes pixel, uint8_t* to) {
  const auto bytes = std::bit_cast<ByteLanes>(pixel);
  const ByteLanes colours = __builtin_shufflevector(bytes, bytes, 0, 2, 4, 6, 0, 2, 4, 6, 0, 2, 4, 6, 0, 2, 4, 6);
  std::memcpy(to, &colours, 4);
}

// What a pixel is foretold by: the one on its left, the one above, and the one in the corner.
constexpr auto left_one = [](auto left, auto, auto) { return left; };
constexpr auto mean = [](auto left, auto above, auto) { return (left + above) >> 1; };
/// The one that is nearest to left + above - corner.
constexpr auto nearest = [](auto left, auto above, auto corner) {
  const auto size_of = [](auto number) { return number < 0 ? -number : number; };
  const auto to_left = size_of(above - corner), to_above = size_of(left - corner);
  const auto to_corner = size_of(left - corner + (above - corner));
  const auto beside = to_above < to_left ? above : left;
  return to_corner < (to_above < to_left ? to_above : to_left) ? corner : beside;
};

/// Whole pixels of any size fill them.
constexpr int kBytesAtOnce = 24;

/// Whether the row above goes on unchanged for so many bytes, this one was like it, and nothing is to be added.
bool is_even(const uint8_t* differences, const uint8_t* above, const uint8_t* row, int colours) {
  constexpr std::array<uint8_t, kBytesAtOnce> kNone{};
  return std::memcmp(differences, kNone.data(), kBytesAtOnce) == 0 &&
         std::memcmp(above, above - colours, kBytesAtOnce) == 0 && std::equal(row - colours, row, above - colours);
}

template <class Pixel, class Foretell>
void add_foretold(const uint8_t* differences, const uint8_t* above, std::vector<uint8_t>& row, int colours,
                  Foretell foretell) {
  Pixel left{}, corner{};
  const std::size_t bytes = row.size() - kRoom;
  for (std::size_t i = 0; i < bytes;) {
    const std::size_t end = std::min(i + kBytesAtOnce, bytes);
    if (i > 0 && end < bytes && is_even(differences + i, above + i, &row[i], colours)) {
      std::copy_n(above + i, kBytesAtOnce, &row[i]);  // its last pixel is as `left` and `corner` are
      i = end;
    }
    for (; i < end; i += colours) {
      const auto here = read_pixel<Pixel>(above + i);
      left = (read_pixel<Pixel>(differences + i) + foretell(left, here, corner)) & 255;
      write_pixel(left, &row[i]);
      corner = here;
    }
  }
}

}  // namespace

PngRows::PngRows(const uint8_t* rows, int width, int colours)
    : from_(rows), bytes_(width * colours), colours_(colours), row_(bytes_ + kRoom), above_(bytes_ + kRoom) {}

const uint8_t* PngRows::next() {
  const int way = *from_++;
  const uint8_t* const differences = from_;
  from_ += bytes_;
  row_.swap(above_);
  const bool is_known = colours_ == 1 ? restore<int>(way, differences) : restore<Lanes>(way, differences);
  return is_known ? row_.data() : nullptr;
}

template <class Pixel>
bool PngRows::restore(int way, const uint8_t* differences) {
  switch (way) {
    case 0:
      std::copy_n(differences, bytes_, row_.begin());
      return true;
    case 1:
      add_foretold<Pixel>(differences, above_.data(), row_, colours_, left_one);
      return true;
    case 2:
      std::transform(differences, differences + bytes_, above_.begin(), row_.begin(), std::plus<uint8_t>());
      return true;
    case 3:
      add_foretold<Pixel>(differences, above_.data(), row_, colours_, mean);
      return true;
    case 4:
      add_foretold<Pixel>(differences, above_.data(), row_, colours_, nearest);
      return true;
    default:
      return false;
  }
}

}  // namespace tevk
