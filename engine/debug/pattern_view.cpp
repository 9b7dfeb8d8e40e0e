/*
 * Reports no controls and draws nothing, whatever state is passed in.
 */
#include "engine/debug/pattern_view.h"

namespace tevk {

std::optional<PatternViewControls> pattern_view_controls() { return std::nullopt; }
void draw_pattern_view(const PAV_STATE&) {}

}  // namespace tevk
