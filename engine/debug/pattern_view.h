#pragma once
// Character patterns and the text line being worked on, for the developer. While the parameter `tevk_show_page` lacks
// the bit "mt", nothing is shown.
#include <array>
#include <cstdint>
#include <optional>

namespace tevk {

struct PAV_STATE;

struct PatternViewControls {
  std::array<uint16_t, 3> values;
  std::array<uint32_t, 3> options;
};
/// None while nothing is shown.
std::optional<PatternViewControls> pattern_view_controls();
void draw_pattern_view(const PAV_STATE& state);

}  // namespace tevk
