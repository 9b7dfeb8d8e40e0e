#include "engine/model/outlines/turn_patterns.h"

#include <fstream>
#include <string>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_drawing.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// Written by hand: whether an outline is smooth where it makes these turns, for all patterns of eight turns.
constexpr const char* kPatternFile = "a6561.txt";
constexpr std::size_t kPatterns = kTurnPatterns - 1;
constexpr std::size_t kEntriesPerLine = 50;

constexpr int kTurns = 8;
constexpr int kFewestSteps = 32;
constexpr int kLargestDrawn = 500;  // pixels
constexpr double kSmoothShare = 0.8;

enum Pen { kRoughPen = pen::red, kSmoothPen = pen::gold, kShortPen = pen::cyan };

/// A digit for each pattern; a fourth turn reaches one place further than the patterns count.
std::vector<uint8_t> load_patterns() {
  std::vector<uint8_t> marks;
  std::ifstream file(kPatternFile);
  for (std::string line; marks.size() < kPatterns && std::getline(file, line);) {
    for (std::size_t i = 0; i < kEntriesPerLine && 2 * i < line.size(); ++i) marks.push_back(line[2 * i] - '0');
  }
  marks.resize(kPatterns);
  marks.resize(kTurnPatterns);
  return marks;
}

struct TurnVotes {
  int smooth = 0;
  int rough = 0;
};

/// Calls `visit` with each pattern from the eighth turn on. The chain ends with the turn `closing` and straight on.
template <class Visit>
void for_patterns(const POLY_STEP& outline, int closing, Visit visit) {
  std::size_t pattern = 0;
  int turns = 0;
  auto turn = [&](int digit) {
    pattern = 3 * pattern % kPatterns + static_cast<std::size_t>(digit);
    if (++turns >= kTurns) visit(pattern);
  };
  int previous = outline.code_at(outline.step_count - 1);
  for (ChainStep step : outline.steps()) turn((step.code - std::exchange(previous, step.code)) & 3);
  turn(closing);
  for (int i = 2; i < kTurns; ++i) turn(0);
}

/// Calls `visit` for the outline and the chains in it that are long enough to tell.
template <class Visit>
void for_long_chains(const POLY_STEP& outline, Visit visit) {
  for_subtree<const POLY_BASE>(outline, [&](const POLY_BASE& node) {
    const POLY_STEP* chain = as_chain(&node);
    if (chain && chain->step_count >= kFewestSteps) visit(*chain);
  });
}

bool is_smooth(const POLY_STEP& outline, const std::vector<uint8_t>& marks) {
  TurnVotes votes;
  for_long_chains(outline, [&](const POLY_STEP& chain) {
    for_patterns(chain, 0, [&](std::size_t pattern) { ++(marks[pattern] ? votes.smooth : votes.rough); });
  });
  return votes.smooth > kSmoothShare * (votes.smooth + votes.rough);
}

Pen pen_of(const POLY_STEP& outline, const std::vector<uint8_t>& marks) {
  if (outline.step_count < kFewestSteps) return kShortPen;
  return is_smooth(outline, marks) ? kSmoothPen : kRoughPen;
}

}  // namespace

bool turn_histogram(const POLY_STEP& outline, std::span<int> counts, bool with_children) {
  if (outline.step_count < kFewestSteps) return false;
  const auto add = [counts](const POLY_STEP& chain) {
    const int closing = (chain.code_at(0) - chain.code_at(chain.step_count - 1)) & 3;
    for_patterns(chain, closing, [counts](std::size_t pattern) { ++counts[pattern]; });
  };
  with_children ? for_long_chains(outline, add) : add(outline);
  return true;
}

bool matches_turn_patterns(const POLY_STEP& outline) {
  return outline.step_count >= kFewestSteps && is_smooth(outline, load_patterns());
}

void show_debug_clumps(const DLIST<POLY_BASE>& nodes, const PIXELS& image) {
  const auto window = MANWIN::create_over(image, "clumps");
  if (!window) return;
  const std::vector<uint8_t> marks = load_patterns();
  std::vector<const POLY_BASE*> open;
  for (const POLY_BASE* node : nodes) open.push_back(node);
  while (!open.empty()) {
    const POLY_BASE* node = open.back();
    open.pop_back();
    const POLY_STEP* outline = as_chain(node);
    if (outline && outline->box.width() < kLargestDrawn && outline->box.height() < kLargestDrawn) {
      draw_poly(*outline, window.get(), pen_of(*outline, marks));
    } else {
      for (const POLY_BASE* child : node->children) open.push_back(child);
    }
  }
  window->update();
}

}  // namespace tevk
