#pragma once
// Box files: the characters of a page with their places, as reference for tests or made from results.
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "host/base/flags.h"
#include "host/base/geometry.h"

namespace tevk {

class CHAR_RESULT;
class CHOICE;

/// What stands before a character.
enum class XyBreak : uint8_t { none, space, wide_gap, line_end };

enum class XyFlag : uint16_t {
  marked = 0x400,  // a letter of fixed pitch
  underlined = 0x2000,
};

/// One character. Right and bottom are the last column and row that belong to it. Bits without a name have a meaning
/// for the tools that make reference files.
struct XY_RECORD {
  /// Right and bottom lie one past the character, as in all boxes.
  I2BOX box() const { return {left, top, right + 1, bottom + 1}; }

  int16_t left = 0;
  int16_t right = 0;
  int16_t top = 0;
  int16_t bottom = 0;
  // The rows of the text line, from `top` down
  int16_t top_row = 0;
  int16_t mean_row = 0;
  int16_t base_row = 0;
  int16_t second_row = 0;

  uint8_t attributes_a = 0;
  uint8_t attributes_b = 0;
  uint16_t code = 0;  // engine code; 0 for none, 15 for a reject
  Flags<XyFlag> flags{};
  uint16_t kind = 0;  // an XyBreak in the lowest two bits
  uint16_t advance = 0;
  uint16_t zone = 0;
  std::array<uint8_t, 8> reserved{};

  XyBreak break_before() const { return static_cast<XyBreak>(kind & 3); }
  bool operator==(const XY_RECORD&) const = default;
};

/// A record for the character at a position of the choice. The position moves on to the next character; it becomes -1
/// after the last, and for a reject or no choice.
XY_RECORD make_xy_record(const CHAR_RESULT& result, XyBreak before, const CHOICE* choice, int& position);

/// None when there is no such file or it ends before the first record. Marked records get their distance to the next.
std::optional<std::vector<XY_RECORD>> read_xy_file(const std::string& path);
/// False when the file isn't complete.
bool write_xy_record_list(const std::string& path, std::span<const XY_RECORD> records);

}  // namespace tevk
