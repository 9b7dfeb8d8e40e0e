/*
 * Reads and writes the numbers that the sections are built of, composing wider ones from single
 * bytes, so that one failed byte makes the whole number 0.
 */
#include "engine/fwx/files/section_stream.h"

#include <cstdint>

namespace tevk {

uint8_t fwx_read_byte(std::istream& file) {
  char byte = 0;
  return file.get(byte) ? static_cast<uint8_t>(byte) : 0;
}

uint16_t fwx_read_be16(std::istream& file) {
  // Two statements, since the operands of | may be evaluated in either order.
  const int high = fwx_read_byte(file);
  const int low = fwx_read_byte(file);
  return file ? static_cast<uint16_t>(high << 8 | low) : 0;
}

uint32_t fwx_read_be32(std::istream& file) {
  const uint32_t high = fwx_read_be16(file);
  const uint32_t low = fwx_read_be16(file);
  return file ? high << 16 | low : 0;
}

void fwx_skip_bytes(std::istream& file, int count) {
  file.ignore(count);
  // At the end of the file ignore sets only eofbit, which fail() doesn't report.
  if (file.gcount() < count) file.setstate(std::ios::failbit);
}

void fwx_write_byte(std::ostream& file, int value) { file.put(static_cast<char>(value)); }

void fwx_write_be16(std::ostream& file, int value) {
  fwx_write_byte(file, value >> 8);
  fwx_write_byte(file, value);
}

void fwx_write_be32(std::ostream& file, uint32_t value) {
  fwx_write_be16(file, static_cast<int>(value >> 16));
  fwx_write_be16(file, static_cast<int>(value & 0xFFFF));
}

}  // namespace tevk
