/*
 * Builds a whole PNG file in memory as one string. The rows are filtered into one buffer and
 * deflated in a single call, and every part after the signature is wrapped with its length and
 * checksum. Nothing is kept between calls.
 */
#include "host/image/formats/png_encoder.h"

#include <libdeflate.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <new>
#include <string_view>
#include <vector>

namespace tevk {
namespace {

constexpr double kMetresPerInch = 0.0254;
/// Files are as large as those that zlib makes in twice the time.
constexpr int kPackingLevel = 5;

enum ColourType : char { kGrey = 0, kColour = 2, kPalette = 3 };
ColourType type_of(const CImage& image) {
  return image.bits_per_pixel() == 24 ? kColour : image.IsPalette() ? kPalette : kGrey;
}

// Four bytes with the highest first, as PNG wants its numbers; the casts keep the low 8 bits. 300
// dots an inch are 11811 a metre, or 00 00 2E 23.
std::string number(std::size_t value) {
  const auto byte = [value](int shift) { return static_cast<char>(value >> shift); };
  return {byte(24), byte(16), byte(8), byte(0)};
}

// The length counts the data alone, while the checksum covers the name as well.
std::string chunk(std::string_view name, std::string_view bytes) {
  const std::string content = std::string(name).append(bytes);
  return number(bytes.size()) + content + number(libdeflate_crc32(0, content.data(), content.size()));
}

/// Which of the bytes to the left, above and between them lies nearest to what their slope lets expect.
int expected(int left, int above, int between) {
  // The estimate is left + above - between, so its distance to left is |above - between|. With 10,
  // 20 and 12 it is 18, the distances are 8, 2 and 6, and 20 is chosen. Ties go to left, then
  // above, as decoders choose too.
  const int to_left = std::abs(above - between), to_above = std::abs(left - between);
  const int to_between = std::abs(left + above - 2 * between);
  const int nearer = to_left <= to_above ? left : above;
  return std::min(to_left, to_above) <= to_between ? nearer : between;
}

/// All rows, each behind the number of its filter. Greys and colours are told by how they differ from what is expected.
std::vector<uint8_t> filtered_rows(const CImage& image) {
  constexpr uint8_t kPlain = 0, kByDifference = 4;
  const int bits = image.bits_per_pixel(), bytes = (image.x_size() * bits + 7) / 8, pixel = bits / 8;
  const bool by_difference = pixel > 0 && !image.IsPalette();
  std::vector<uint8_t> rows(static_cast<std::size_t>(bytes + 1) * image.y_size());
  // The first row is compared with a row of zeros.
  const std::vector<uint8_t> nothing(bytes);
  const uint8_t* above = nothing.data();
  uint8_t* to = rows.data();
  for (int y = 0; y < image.y_size(); ++y, to += bytes) {
    const uint8_t* const row = image.row(y);
    *to++ = by_difference ? kByDifference : kPlain;
    if (by_difference) {
      // Without a left neighbour the expected byte is the one above, since expected(0, above, 0)
      // gives just that.
      for (int i = 0; i < pixel; ++i) to[i] = row[i] - above[i];
      for (int i = pixel; i < bytes; ++i) to[i] = row[i] - expected(row[i - pixel], above[i], above[i - pixel]);
      above = row;
    } else {
      const uint8_t turned = bits == 1 ? 0xFF : 0;  // ink is 0 in the file
      std::transform(row, row + bytes, to, [turned](uint8_t byte) { return byte ^ turned; });
    }
  }
  return rows;
}

std::string packed(const std::vector<uint8_t>& bytes) {
  const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> packer(
      libdeflate_alloc_compressor(kPackingLevel), libdeflate_free_compressor);
  if (!packer) throw std::bad_alloc();
  // The bound covers the worst case, so packing can't run out of room.
  std::string result(libdeflate_zlib_compress_bound(packer.get(), bytes.size()), '\0');
  result.resize(libdeflate_zlib_compress(packer.get(), bytes.data(), bytes.size(), result.data(), result.size()));
  return result;
}

}  // namespace

std::string encode_png(const CImage& image) {
  const auto per_metre = [](int resolution) { return number(std::lround(resolution / kMetresPerInch)); };
  // Depth is counted for one colour, so 24 bits a pixel become 8.
  const char depth = static_cast<char>(std::min(image.bits_per_pixel(), 8));
  std::string file = "\x89PNG\r\n\x1A\n";
  file += chunk("IHDR", number(image.x_size()) + number(image.y_size()) + std::string{depth, type_of(image), 0, 0, 0});
  file += chunk("pHYs", per_metre(image.x_resolution()) + per_metre(image.y_resolution()) + '\1');
  // The palette must stand before the pixels.
  if (const Palette* colours = image.palette()) file += chunk("PLTE", std::string(colours->begin(), colours->end()));
  return file + chunk("IDAT", packed(filtered_rows(image))) + chunk("IEND", {});
}

}  // namespace tevk
