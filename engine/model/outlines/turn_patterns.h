#pragma once
// How chains turn: patterns of eight steps, each straight on, left, back or right.
#include <span>

#include "engine/model/outlines/outline_node.h"

namespace tevk {

class PIXELS;
class POLY_STEP;

constexpr int kTurnPatterns = 6562;

/// Adds how often the outline shows each pattern; false for one that is too short to tell.
bool turn_histogram(const POLY_STEP& outline, std::span<int> counts, bool with_children);
/// Whether the outline and what lies in it turn smoothly, as the marks of the patterns tell.
bool matches_turn_patterns(const POLY_STEP& outline);

/// Shows a page's outlines in a debug window, coloured by how smoothly they turn.
void show_debug_clumps(const DLIST<POLY_BASE>& nodes, const PIXELS& image);

}  // namespace tevk
