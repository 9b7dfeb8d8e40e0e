/*
 * Inflates the pixels of a PNG file in one go and serves the file again as a list of pieces in
 * which stored deflate blocks replace the packed pixels. The constructor sizes the pixels from the
 * header, joins the pixel chunks, inflates them, and lists the file's beginning, the new chunk and
 * the file's rest. When one of these steps fails, the list stays the file as it came. The pieces
 * only point into the file and the object's own buffers.
 */
#include "host/image/formats/png_unpacking.h"

#include <libdeflate.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

#include "host/image/formats/png_rows.h"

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
  // One byte more for the filter's number: 100 pixels of three 8-bit colours take 301.
  const std::size_t row = (width * kChannels[type] * depth + 7) / 8 + 1;
  // Dividing keeps a huge height from overflowing the product. Deflate packs at most about 1032 to
  // 1, so a header that promises more than the file can hold is refused before memory is taken.
  return row > kMostBytes / height || row * height / kBestPacked > file.size() ? 0 : row * height;
}

struct Chunk {
  std::string_view name;
  std::span<const uint8_t> data;
  std::size_t end;  // in the file

  /// By its checksum, which stands behind it.
  bool is_whole() const {
    const uint32_t sum = libdeflate_crc32(libdeflate_crc32(0, name.data(), name.size()), data.data(), data.size());
    // Reaches four bytes past the data, which chunk_at has made sure lie in the file.
    return sum == number_at({data.data(), data.size() + kChecksum}, data.size());
  }
};

/// None where the file is cut off.
std::optional<Chunk> chunk_at(std::span<const uint8_t> file, std::size_t at) {
  if (at + kHead + kChecksum > file.size()) return {};
  const std::size_t length = number_at(file, at);
  // The check of the head and checksum above keeps this subtraction from wrapping below zero.
  if (length > file.size() - at - kHead - kChecksum) return {};
  const std::string_view name(reinterpret_cast<const char*>(&file[at + 4]), 4);
  return Chunk{name, file.subspan(at + kHead, length), at + kHead + length + kChecksum};
}

struct PackedPixels {
  std::vector<uint8_t> data;
  std::size_t begin = 0;  // of their chunks in the file
  std::size_t end = 0;
};

/// Without data when a chunk is damaged.
PackedPixels collect_pixels(std::span<const uint8_t> file) {
  PackedPixels pixels;
  std::size_t at = kSignature;
  while (const std::optional<Chunk> chunk = chunk_at(file, at)) {
    if (chunk->name == "IDAT") {
      if (!chunk->is_whole()) return {};
      if (pixels.data.empty()) {
        pixels.begin = at;
        pixels.data.reserve(file.size() - at);
      }
      pixels.data.insert(pixels.data.end(), chunk->data.begin(), chunk->data.end());
      pixels.end = chunk->end;
    } else if (!pixels.data.empty()) {
      // Only the first unbroken run is taken, so begin to end holds nothing but pixel chunks and
      // can be replaced as a whole.
      break;
    }
    at = chunk->end;
  }
  return pixels;
}

}  // namespace

std::span<const uint8_t> exif_of_png(std::span<const uint8_t> file) {
  std::size_t at = kSignature;
  while (const std::optional<Chunk> chunk = chunk_at(file, at)) {
    // A chunk with a wrong checksum is passed over, and the search goes on.
    if (chunk->name == "eXIf" && chunk->is_whole()) return chunk->data;
    at = chunk->end;
  }
  return {};
}

PngBytes::PngBytes(std::span<const uint8_t> file) : pieces_{file} {
  const std::size_t size = unpacked_size(file);
  if (size == 0) return;
  const PackedPixels packed = collect_pixels(file);
  if (packed.data.empty()) return;
  pixels_ = PixelMemory(size + PngRows::kRoomBehind, PixelMemory::Content::anything);
  const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> inflater(
      libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
  // Without a place for the actual size, libdeflate succeeds only when exactly `size` bytes come
  // out.
  has_unpacked_ = inflater && libdeflate_zlib_decompress(inflater.get(), packed.data.data(), packed.data.size(),
                                                         pixels_.data(), size, nullptr) == LIBDEFLATE_SUCCESS;
  if (!has_unpacked_) return;
  pieces_ = {file.first(packed.begin)};
  add_pixels({pixels_.data(), size});
  pieces_.push_back(file.subspan(packed.end));
}

void PngBytes::add_pixels(std::span<const uint8_t> pixels) {
  constexpr std::size_t kMostInBlock = 65535, kBlockHead = 5;
  const std::size_t blocks = (pixels.size() + kMostInBlock - 1) / kMostInBlock;
  // Two bytes of zlib header, five before each block, and the stream's own checksum: 100,000 bytes
  // need two blocks and a length of 100,016.
  const std::size_t length = 2 + kBlockHead * blocks + pixels.size() + kChecksum;
  // Must cover all that add() will push, as pieces_ points into heads_ and would dangle if it were
  // moved.
  heads_.reserve(kHead + 2 + kBlockHead * blocks + 2 * kChecksum);
  const auto add = [this](std::initializer_list<std::size_t> bytes) {
    const std::size_t begin = heads_.size();
    for (const std::size_t byte : bytes) heads_.push_back(static_cast<uint8_t>(byte));
    pieces_.push_back(std::span(heads_).subspan(begin));
  };
  add({length >> 24, length >> 16, length >> 8, length, 'I', 'D', 'A', 'T', 0x78, 0x01});
  while (!pixels.empty()) {
    const std::size_t count = std::min(pixels.size(), kMostInBlock);
    // A flag for the last block, then its length and the complement, low byte first. Of 100,000
    // bytes the last block has 34,465, written 01 A1 86 5E 79.
    add({pixels.size() == count, count, count >> 8, ~count, ~count >> 8});
    pieces_.push_back(pixels.first(count));
    pixels = pixels.subspan(count);
  }
  add({0, 0, 0, 0, 0, 0, 0, 0});  // two checksums: the pixels have been checked
}

// Shortens each piece by what was taken, so the next call goes on from there. When the pieces run
// out, the bytes before that have still been copied.
bool PngBytes::read(uint8_t* to, std::size_t count) {
  while (count > 0) {
    if (next_ == pieces_.size()) return false;
    std::span<const uint8_t>& piece = pieces_[next_];
    const std::size_t part = std::min(count, piece.size());
    std::memcpy(to, piece.data(), part);
    to += part, count -= part;
    piece = piece.subspan(part);
    next_ += piece.empty();
  }
  return true;
}

}  // namespace tevk
