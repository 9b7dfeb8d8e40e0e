#include "host/image/formats/png_unpacking.h"

#include <libdeflate.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <initializer_list>
#include <vector>

namespace tevk {
namespace {

// A file is a signature and chunks: a length, a name, so many bytes, and a checksum of these and the name.
constexpr std::size_t kSignature = 8, kHead = 8, kChecksum = 4;

uint32_t number_at(std::span<const uint8_t> file, std::size_t i) {
  return uint32_t{file[i]} << 24 | file[i + 1] << 16 | file[i + 2] << 8 | file[i + 3];
}

/// How many bytes the pixels take; 0 when they aren't to be unpacked at once.
std::size_t unpacked_size(std::span<const uint8_t> file) {
  constexpr std::size_t kFirst = kSignature + kHead, kInHeader = 13;
  constexpr std::size_t kMostBytes = std::size_t{64} << 20, kBestPacked = 1032;
  constexpr std::array<uint8_t, 7> kChannels = {1, 0, 3, 1, 2, 0, 4};  // by type
  if (file.size() < kFirst + kInHeader + kChecksum) return 0;
  const std::size_t width = number_at(file, kFirst), height = number_at(file, kFirst + 4);
  const uint8_t depth = file[kFirst + 8], type = file[kFirst + 9], interlace = file[kFirst + 12];
  if (interlace != 0 || type >= kChannels.size() || depth > 16 || height == 0) return 0;
  const std::size_t row = (width * kChannels[type] * depth + 7) / 8 + 1;
  return row > kMostBytes / height || row * height / kBestPacked > file.size() ? 0 : row * height;
}

struct PackedPixels {
  std::vector<uint8_t> data;
  std::size_t begin = 0;  // of their chunks in the file
  std::size_t end = 0;
};

/// Without data when a chunk is damaged.
PackedPixels collect_pixels(std::span<const uint8_t> file) {
  PackedPixels pixels;
  for (std::size_t at = kSignature; at + kHead + kChecksum <= file.size();) {
    const std::size_t length = number_at(file, at);
    if (length > file.size() - at - kHead - kChecksum) return {};
    const std::size_t next = at + kHead + length + kChecksum;
    if (std::memcmp(&file[at + 4], "IDAT", 4) == 0) {
      if (libdeflate_crc32(0, &file[at + 4], 4 + length) != number_at(file, next - kChecksum)) return {};
      if (pixels.data.empty()) pixels.begin = at;
      pixels.data.insert(pixels.data.end(), &file[at + kHead], &file[at + kHead] + length);
      pixels.end = next;
    } else if (!pixels.data.empty()) {
      break;
    }
    at = next;
  }
  return pixels;
}

}  // namespace

UnpackedPng unpacked_png(std::span<const uint8_t> file) {
  const std::size_t size = unpacked_size(file);
  if (size == 0) return {};
  const PackedPixels packed = collect_pixels(file);
  if (packed.data.empty()) return {};

  constexpr std::size_t kMostInBlock = 65535, kBlockHead = 5;
  const std::size_t blocks = (size + kMostInBlock - 1) / kMostInBlock;
  const std::size_t length = 2 + kBlockHead * blocks + size + kChecksum;
  const std::span<const uint8_t> behind = file.subspan(packed.end);
  UnpackedPng result;
  result.size = packed.begin + kHead + length + kChecksum + behind.size();
  result.bytes = std::make_unique_for_overwrite<uint8_t[]>(result.size);

  // The pixels come to the end of their room, and move forward behind the heads of their blocks.
  uint8_t* from = result.bytes.get() + result.size - behind.size() - size;
  const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> inflater(
      libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
  if (!inflater || libdeflate_zlib_decompress(inflater.get(), packed.data.data(), packed.data.size(), from, size,
                                              nullptr) != LIBDEFLATE_SUCCESS) {
    return {};
  }
  uint8_t* to = std::copy_n(file.data(), packed.begin, result.bytes.get());
  const auto add = [&to](std::initializer_list<std::size_t> bytes) {
    for (const std::size_t byte : bytes) *to++ = static_cast<uint8_t>(byte);
  };
  add({length >> 24, length >> 16, length >> 8, length, 'I', 'D', 'A', 'T', 0x78, 0x01});
  for (std::size_t left = size; left > 0;) {
    const std::size_t count = std::min(left, kMostInBlock);
    left -= count;
    add({left == 0, count, count >> 8, ~count, ~count >> 8});
    std::memmove(to, from, count);
    to += count, from += count;
  }
  add({0, 0, 0, 0, 0, 0, 0, 0});  // two checksums: the pixels have been checked
  std::ranges::copy(behind, to);
  return result;
}

}  // namespace tevk
