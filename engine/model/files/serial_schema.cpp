/*
 * Writes and reads the header of a bit file: two counts, then for each type its field descriptors
 * and a zero byte. Reading keeps only the widths, by type and field, and leaves the file where the
 * data starts.
 */
#include "engine/model/files/serial_schema.h"

#include <algorithm>

#include "host/base/bit_serial.h"

namespace tevk {

bool serial_file_create(BIT_SERIAL& file, const std::string& path, std::span<const SerialType> types) {
  if (!file.create(path)) return false;
  // Two types with 2 and 3 fields make 3 + 5 = 8 descriptors.
  std::size_t descriptors = types.size() + 1;  // each type ends with one, and so does the whole
  for (SerialType type : types) descriptors += type.size();
  file.write_bits(static_cast<uint32_t>(types.size() + 1), 16);
  file.write_bits(static_cast<uint32_t>(descriptors), 24);
  for (SerialType type : types) {
    for (const SerialField& field : type) {
      file.write_bits(static_cast<uint32_t>(field.kind), 8);
      file.write_bits(static_cast<uint32_t>(field.width), 16);
      file.write_bits(static_cast<uint32_t>(field.record_type), 16);
    }
    file.write_bits(0, 8);
  }
  file.write_bits(0, 8);
  return true;
}

std::optional<SERIAL_SCHEMA> serial_file_open(BIT_SERIAL& file, const std::string& path) {
  if (!file.open(path)) return std::nullopt;
  const uint32_t type_count = file.read_bits(16);
  uint32_t descriptors_left = file.read_bits(24);
  SERIAL_SCHEMA schema;
  for (uint32_t type = 0; type < type_count && !file.short_read(); ++type) {
    std::vector<int16_t>& widths = schema.widths_.emplace_back();
    for (; descriptors_left > 0 && file.read_bits(8) != 0; --descriptors_left) {
      // Retired fields may have negative widths in the header; as 0 they count as left out.
      widths.push_back(static_cast<int16_t>(std::max(file.read_signed_bits(16), 0)));
      file.skip_bytes(16);
    }
    // Takes off the type's closing zero. Nothing left here means that the count ran out before it.
    if (descriptors_left-- == 0) return std::nullopt;
  }
  if (file.eof()) return std::nullopt;
  return schema;
}

}  // namespace tevk
