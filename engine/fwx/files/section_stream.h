#pragma once
// How the sections of the data files are read and written. Numbers have their highest byte first.
#include <cstdint>
#include <istream>
#include <ostream>
#include <span>

#include "engine/fwx/fwx_engine.h"

namespace tevk {

// 0 past the end of the file, which then has failed.
uint8_t fwx_read_byte(std::istream& file);
uint16_t fwx_read_be16(std::istream& file);
uint32_t fwx_read_be32(std::istream& file);
void fwx_skip_bytes(std::istream& file, int count);
template <class Byte>
void fwx_read_bytes(std::istream& file, std::span<Byte> bytes) {
  static_assert(sizeof(Byte) == 1);
  file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
}

void fwx_write_byte(std::ostream& file, int value);
void fwx_write_be16(std::ostream& file, int value);
void fwx_write_be32(std::ostream& file, uint32_t value);
template <class Byte>
void fwx_write_bytes(std::ostream& file, std::span<const Byte> bytes) {
  static_assert(sizeof(Byte) == 1);
  file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
}

/// A section that doesn't hold together.
struct FwxSectionError {
  FwxResult result;
};
inline void fwx_require(bool holds, FwxResult otherwise = kFwxBadModel) {
  if (!holds) throw FwxSectionError{otherwise};
}

}  // namespace tevk
