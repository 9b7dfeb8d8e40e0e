/*
 * Settles the gaps on both sides of a sign together, letting the clearer gap guide the other. Each
 * gap is first measured against the usual gaps between letters and between words; the more
 * decisive one keeps its own verdict, and the other is judged relative to it. Only then are spaces
 * set or removed through the edits. Two signs in a row are treated as two overlapping groups of
 * three, whose verdicts on the shared middle gap are reconciled.
 */
#include "engine/recog/spacing/two_gap_rule.h"

#include <algorithm>
#include <cmath>

#include "engine/recog/spacing/gap_measure.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD spacing_two_gap_factor{0.25};

struct GapPair {
  bool first_is_space = false;
  bool second_is_space = false;
};

/// A gap and how clearly it is one of the two kinds.
struct JudgedGap {
  GAP_MEASURE gap;
  float decisiveness = 0;

  JudgedGap(const PathCell& left, const PathCell& right, const POLY_REGN& region)
      : gap(left.spaced(), right.spaced(), region) {
    const auto excess = [this](float width) { return gap.over_letter_gaps(width) - gap.under_word_gaps(width); };
    const float by_edges = excess(gap.by_edges);
    const float by_widths = excess(gap.by_widths);
    // The weaker of both measures counts, in the direction that by_edges points to. Excesses of 3
    // and 1 give 1, and -2 and -3 give 2; 2 and -1 give -1, so measures that disagree make the gap
    // undecided.
    decisiveness = by_edges >= 0 ? std::min(by_edges, by_widths) : std::min(-by_edges, -by_widths);
  }

  bool is_space() const { return gap.by_edges >= gap.usual.gap; }
  float over_letter_gaps() const { return gap.over_letter_gaps(gap.by_edges); }
};

/// Whether the other gap is a space, once the clearer one is settled.
bool other_is_space(const JudgedGap& clear, const JudgedGap& other) {
  if (clear.is_space()) {
    const float word_gap = clear.gap.usual.word_gap.mean;
    // With a mean word gap of 12 and a clear space of 10, the other gap is a space from 10 - 3 = 7
    // on. A clear space of 20 is capped at 12, which asks for 9.
    return std::min(clear.gap.by_edges, word_gap) - static_cast<float>(spacing_two_gap_factor) * word_gap <=
           other.gap.by_edges;
  }
  // Beside a clear letter gap, the other one keeps its own verdict if that is decisive too.
  // Otherwise it must exceed the letter gaps by distinctly more than the clear one does.
  if (other.decisiveness > spacing_gap_z_far) return other.is_space();
  return other.over_letter_gaps() > std::max(0.0F, clear.over_letter_gaps()) + spacing_gap_z_far;
}

GapPair test_two_gaps(const PathCell& a, const PathCell& b, const PathCell& c, const POLY_REGN& region) {
  log_judged_gap();
  const JudgedGap first(a, b, region);
  const JudgedGap second(b, c, region);
  // On a tie the second gap leads.
  if (first.decisiveness > second.decisiveness) return {first.is_space(), other_is_space(first, second)};
  return {other_is_space(second, first), second.is_space()};
}

// True only for a real space that was made; removing one, or finding none to remove, gives false.
bool set_space(bool is_space, const PathCell& left, const PathCell& right, SPACE_EDITS& edits) {
  if (is_space) return edits.make_real(left.result, right.result) != nullptr;
  if (CHAR_GROUP* space = SPACE_EDITS::space_behind(left.result)) edits.remove(*space);
  return false;
}

}  // namespace

bool apply_two_gap_rule(const PathCell& a, const PathCell& b, const PathCell& c, SPACE_EDITS& edits) {
  const GapPair gaps = test_two_gaps(a, b, c, edits.region());
  const bool made_first = set_space(gaps.first_is_space, a, b, edits);
  // The call stands before `||`, so the second gap is set even when the first one became a space.
  return set_space(gaps.second_is_space, b, c, edits) || made_first;
}

bool apply_two_gap_rule_across(const PathCell& a, const PathCell& b, const PathCell& c, const PathCell& d,
                               SPACE_EDITS& edits) {
  const GapPair left = test_two_gaps(a, b, c, edits.region());
  const GapPair right = test_two_gaps(b, c, d, edits.region());
  const auto gap = [](const PathCell& x, const PathCell& y) { return y.result.box.left - x.result.box.right; };
  const int before = gap(a, b), middle = gap(b, c), behind = gap(c, d);
  bool middle_is_space = left.first_is_space;
  // Where both verdicts on the middle gap agree, they hold. Otherwise it follows one of the outer
  // gaps: with widths of 2, 8 and 10 and a space behind, 10 - 8 is less than 8 - 2, so the middle
  // becomes a space too.
  if (left.second_is_space == right.first_is_space) {
    middle_is_space = right.first_is_space;
  } else if (left.first_is_space == right.second_is_space ||
             (right.second_is_space && behind - middle < middle - before) ||
             (right.first_is_space && before - middle > middle - behind)) {
    middle_is_space = right.second_is_space;
  }
  bool made_real = set_space(left.first_is_space, a, b, edits);
  made_real |= set_space(middle_is_space, b, c, edits);
  return set_space(right.second_is_space, c, d, edits) || made_real;
}

}  // namespace tevk
