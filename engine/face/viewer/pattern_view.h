#pragma once
// Character patterns and the text line that a host works on, for the developer. While the parameter `tevk_show_page`
// lacks the bit "mt", nothing is shown.
#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>

namespace tevk {

/// A thing on the line that a host tells of: a piece of a character. Only some of its words are known.
struct PAV_OBJECT {
  uint32_t next;
  uint32_t unused_4;
  uint32_t next_of_first;  // in the first record of a chain
  uint32_t unused_12[14];
  uint32_t left;
  uint32_t right;
  uint32_t top;
  uint32_t bottom;
  uint32_t unused_84[6];
  uint32_t x;
  uint32_t y;
};

struct PAV_MARK {
  uint32_t x;
  uint32_t y;
  uint8_t unused[16];
};

struct PAV_CANDIDATE {
  uint8_t kind;
  uint8_t code;
  uint8_t second;
  uint8_t value;
  uint8_t flags;
};

/// The line as the host has it in its memory. Coordinates are pixels of the page.
struct PAV_STATE {
  const PAV_OBJECT* (*find_object)(uint32_t id);
  const uint8_t* image;  // 1 bit a pixel, the highest one on the left
  const PAV_MARK* marks;
  uint32_t n;
  uint32_t tr;
  uint32_t object;
  uint32_t left;
  uint32_t top;
  uint32_t right;
  uint32_t bottom;
  uint32_t image_top;
  uint32_t image_height;
  uint32_t bytes_per_row;
  uint8_t unused_64[4];
  int32_t percentage;
  uint32_t abl;
  uint32_t cpi;
  int32_t koz;
  uint32_t x;
  uint32_t y;
  uint8_t unused_92[6];
  uint8_t mark_count;
  uint8_t ly;
  std::array<PAV_CANDIDATE, 3> candidates;
  std::array<uint8_t, 2> plain_codes;
  uint8_t plain_value;
  uint8_t candidate_mode;  // 0 plain codes, 1 candidates, others: none
  uint8_t first_character;
  uint8_t ara;
  std::array<uint8_t, 2> mag;
  uint8_t third_code;  // of the first candidate
  uint8_t unused_124[4];
};
static_assert(sizeof(PAV_STATE) == 128 && offsetof(PAV_STATE, percentage) == 68);
static_assert(offsetof(PAV_STATE, candidates) == 100 && offsetof(PAV_STATE, third_code) == 123);
static_assert(offsetof(PAV_OBJECT, left) == 68 && offsetof(PAV_OBJECT, x) == 108);

struct PatternViewControls {
  std::array<uint16_t, 3> values;
  std::array<uint32_t, 3> options;
};
/// None while nothing is shown.
std::optional<PatternViewControls> pattern_view_controls();
/// Draws the line, its box and what it may stand for; when the developer asked for it, the patterns of the file
/// "MINTAS.PAT" in the debug folder instead.
void draw_pattern_view(const PAV_STATE& state);

}  // namespace tevk
