#pragma once
#include <cstdint>
#include <memory>
#include <span>

namespace tevk {

/// A PNG file with its pixels stored as they are, so that libpng needn't unpack them, which takes it three times as
/// long. Empty where the file is damaged, interlaced, or too large to lie in memory twice.
struct UnpackedPng {
  std::unique_ptr<uint8_t[]> bytes;
  std::size_t size = 0;
};
UnpackedPng unpacked_png(std::span<const uint8_t> file);

}  // namespace tevk
