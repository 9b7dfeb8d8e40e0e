/*
 * Finds the orientation mark in Exif data and turns a decoded page accordingly. `camera_mark`
 * walks the first directory of the small TIFF file, and `shown_upright` looks its result up in a
 * table of mirrorings and quarter turns.
 */
#include "host/image/formats/camera_mark.h"

#include <algorithm>
#include <string_view>

#include "host/image/rotate.h"

namespace tevk {
namespace {

/// Reads numbers of a TIFF file, in the order of bytes that it begins with. Beyond its end all are 0.
class TiffNumbers {
 public:
  explicit TiffNumbers(std::span<const uint8_t> file) : file_(file), little_endian_(!file.empty() && file[0] == 'I') {}

  uint32_t at(std::size_t place, int bytes) const {
    if (place + bytes > file_.size()) return 0;
    uint32_t number = 0;
    // The highest byte goes in first: the bytes 12 01 (hex) in a little-endian file are taken from
    // the back and give 0x112.
    for (int i = 0; i < bytes; ++i) number = number << 8 | file_[place + (little_endian_ ? bytes - 1 - i : i)];
    return number;
  }

 private:
  std::span<const uint8_t> file_;
  bool little_endian_;
};

}  // namespace

int camera_mark(std::span<const uint8_t> exif) {
  constexpr std::string_view kPrefix("Exif\0\0", 6);
  if (exif.size() >= kPrefix.size() && std::equal(kPrefix.begin(), kPrefix.end(), exif.begin())) {
    exif = exif.subspan(kPrefix.size());
  }
  constexpr uint32_t kOrientationTag = 0x112;
  constexpr int kEntrySize = 12;
  const TiffNumbers numbers(exif);
  const std::size_t directory = numbers.at(4, 4);
  const std::size_t first = directory + 2, count = numbers.at(directory, 2);
  // A false count does little harm: it has 16 bits, and entries beyond the end read as 0, which
  // isn't the tag.
  for (std::size_t entry = first; entry < first + count * kEntrySize; entry += kEntrySize) {
    if (numbers.at(entry, 2) == kOrientationTag) return static_cast<int>(numbers.at(entry + 8, 2));
  }
  return 0;
}

DecodedPage shown_upright(DecodedPage page, int mark) {
  struct Way {
    bool mirrored;
    int quarter_turns;  // clockwise, after it was mirrored
  };
  constexpr Way kWays[] = {{false, 0}, {false, 0}, {true, 0}, {false, 2}, {true, 2},
                           {true, 3},  {false, 1}, {true, 1}, {false, 3}};
  // 0 and marks above 8 leave the page as it is.
  const Way way = mark < std::ssize(kWays) ? kWays[mark] : Way{};
  // Mirroring must come first, as the table's turns are meant for the mirrored image.
  if (way.mirrored) page.image = mirrored(page.image);
  if (way.quarter_turns != 0) page.image = rotated(page.image, way.quarter_turns);
  if (way.quarter_turns % 2 != 0) page.size = I2COORD(page.size.y, page.size.x);
  return page;
}

}  // namespace tevk
