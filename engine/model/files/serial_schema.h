#pragma once
// The header of self-describing bit files: the record types that the writer knew, with the fields of each. Fields are
// told by their places, so that files outlive changes of the records: new fields come last, old ones retire.
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace tevk {

class BIT_SERIAL;

enum class FieldKind : uint8_t { number = 1, real = 2, flag = 4, record = 5, list = 6, values = 8, array = 10 };

struct SerialField {
  FieldKind kind;
  int16_t width;             // in bits; 0 and below for a retired field, of which nothing is stored
  int16_t record_type = -1;  // of embedded and listed records
};
using SerialType = std::span<const SerialField>;

/// What a file has of each record type.
class SERIAL_SCHEMA {
 public:
  /// The width that the file tells for a field, which may be any up to 32767; 0 when the file leaves it out.
  int width(std::size_t type, std::size_t field) const {
    return type < widths_.size() && field < widths_[type].size() ? widths_[type][field] : 0;
  }

 private:
  friend std::optional<SERIAL_SCHEMA> serial_file_open(BIT_SERIAL& file, const std::string& path);
  std::vector<std::vector<int16_t>> widths_;  // by type and field
};

/// Starts a file with the header for these types; false when it can't be written.
bool serial_file_create(BIT_SERIAL& file, const std::string& path, std::span<const SerialType> types);
/// Opens a file and reads its header; none when it is damaged or nothing follows it.
std::optional<SERIAL_SCHEMA> serial_file_open(BIT_SERIAL& file, const std::string& path);

}  // namespace tevk
