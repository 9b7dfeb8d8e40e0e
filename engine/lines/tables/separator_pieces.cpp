/*
 * Marks upright pieces of a cut table outline that may be separators between its columns.
 * `mark_comb_separators` chooses between two ways: in the `table_form` mode, thin pieces that
 * reach from rule to rule are marked together or not at all; otherwise a framed table with a top
 * and a bottom rule goes to `FrameSeparators`. That class marks the clear cases first, measures
 * their usual distance, and then accepts less clear pieces that stand at this distance from a
 * neighbour. The result is the `kSeparatorPiece` shape on the pieces.
 */
#include "engine/lines/tables/separator_pieces.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/model/outlines/clump.h"
#include "engine/model/outlines/stroke_slant.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr std::size_t kManySeparators = 4;
constexpr double kShareInPlace = 0.8;  // of the ink around a place where a separator is expected

float width_of(const CLUMP& rule) { return std::abs(rule.end_b.x - rule.end_a.x); }
// Twice the mean height, which spares a division; the callers double their limits to match.
float twice_height_of(const CLUMP& rule) { return rule.end_a.y + rule.end_b.y; }
float axis_of(const POLY_BASE& piece) {
  const POLY_STEP* outline = as_chain(&piece);
  return outline ? std::abs(fit_axis(*outline, false).x) : static_cast<float>(piece.box.centre().x);
}
float mean_width(const POLY_BASE& piece) {
  // Ink per row: 200 pixels over a height of 100 give 2. The lower limit of 1 avoids a division by
  // zero.
  return static_cast<float>(std::abs(piece.area)) / std::max(piece.box.height(), 1);
}

/// On pages of colour areas: all that reaches from one rule to the other.
void mark_between_rules(const RuledOutline& table, const DLIST<CLUMP>& rules, DLIST<POLY_BASE>& pieces) {
  const I2BOX& box = table.outline.box;
  if (box.width() < table.resolution) return;
  float longest = 0, thickest = 0;
  for (const CLUMP* rule : rules) {
    longest = std::max(longest, width_of(*rule));
    thickest = std::max(thickest, rule->thickness);
  }
  if (longest < box.width() - table.resolution / 10) return;
  const int thickness = trunc_plus_half(thickest);
  const int slack = table.resolution / 30;
  // At a resolution of 300, a box 400 high with rules 4 thick asks for pieces higher than 382 and
  // narrower than 10.
  const int min_height = box.height() - slack - 2 * thickness;
  const int max_width = std::max(slack, 2 * thickness);
  const I2COORD margin(std::max(5, box.height() / 50), std::max(5, box.width() / 50));
  // One tall, wide piece that isn't a box frame speaks against a table. This is settled for the
  // whole list before the first mark is set, so no marks are left behind on refusal.
  for (const POLY_BASE* piece : pieces) {
    if (piece->box.width() < max_width || piece->box.height() <= min_height) continue;
    const POLY_STEP* outline = as_chain(piece);
    if (!outline || !outline->is_box_frame(margin)) return;
  }
  for (POLY_BASE* piece : pieces) {
    if (piece->box.width() < max_width && piece->box.height() > min_height) piece->set_shape(kSeparatorPiece, true);
  }
}

/// The separators of a framed table, and among the pieces that look less like them those that stand as far from one as
/// the others do from each other.
class FrameSeparators {
 public:
  // At 300 with two rules 4 thick, the width limit is 8 and a box 200 high needs pieces higher
  // than 179.
  FrameSeparators(const RuledOutline& table, const CLUMP& top, const CLUMP& bottom)
      : box_(table.outline.box),
        limit_(std::max(table.resolution / 50, round_half_away(top.thickness + bottom.thickness))),
        thickness_((top.thickness + bottom.thickness) / 2),
        min_height_(box_.height() - 2 * limit_ - table.resolution / 60) {}

  void mark(DLIST<POLY_BASE>& pieces) {
    std::size_t marked = 0;
    for (POLY_BASE* piece : pieces) {
      if (piece->box.width() > limit_ || piece->box.height() <= min_height_) continue;
      if (mean_width(*piece) >= thickness_ + 1) continue;
      piece->set_shape(kSeparatorPiece, true);
      ++marked;
    }
    // At least five marks are needed, which also gives `measure_pitch` the four distances or more
    // that it reads from.
    if (marked <= kManySeparators) return;
    // Both passes need the pieces in their own direction. The list is left sorted from right to
    // left.
    pieces.sort([](const POLY_BASE* a, const POLY_BASE* b) { return a->box.left - b->box.left; });
    measure_pitch(pieces);
    mark_at_pitch(pieces, 1);
    pieces.sort([](const POLY_BASE* a, const POLY_BASE* b) { return b->box.left - a->box.left; });
    mark_at_pitch(pieces, -1);
  }

 private:
  void measure_pitch(const DLIST<POLY_BASE>& pieces) {
    std::vector<float> distances;
    const POLY_BASE* last = nullptr;
    for (const POLY_BASE* piece : pieces) {
      if (!piece->test_shape(kSeparatorPiece)) continue;
      if (last) distances.push_back(axis_of(*piece) - axis_of(*last));
      last = piece;
    }
    std::ranges::sort(distances);
    // The value a third of the way up is less disturbed by gaps where separators were missed than
    // a mean would be: of 20, 20, 21 and 40 it takes the second, 20.
    pitch_ = distances[distances.size() / 3];
    tolerance_ = std::max(4, static_cast<int>(pitch_));
  }

  /// `way`: 1 from left to right, -1 back.
  void mark_at_pitch(DLIST<POLY_BASE>& pieces, int way) const {
    float previous = -1;
    for (POLY_BASE* piece : pieces) {
      if (!piece->test_shape(kSeparatorPiece)) {
        // Pieces before the first separator have nothing to measure from and are passed over; the
        // pass the other way can reach them.
        if (previous <= 0 || !may_be_separator(*piece)) continue;
        const float expected = previous + way * pitch_;
        if (std::abs(axis_of(*piece) - expected) >= tolerance_ || !stands_at(*piece, expected)) continue;
        piece->set_shape(kSeparatorPiece, true);
      }
      // A newly marked piece becomes the next starting point, so a row of doubtful pieces can be
      // accepted one after another.
      previous = axis_of(*piece);
    }
  }

  bool may_be_separator(const POLY_BASE& piece) const {
    // Looser than the first pass in width and ink, but not in height: with a mean rule thickness
    // of 4, the mean width may be just under 8 instead of 5.
    return piece.box.width() <= 3 * limit_ && piece.box.height() > min_height_ &&
           mean_width(piece) < static_cast<int>(thickness_) + 4;
  }

  /// Whether most of the piece's ink lies round a column.
  bool stands_at(const POLY_BASE& piece, float column) const {
    const float half = mean_width(piece) / 2 + 1;
    // For a mean width of 4 at column 100 this strip goes from 97 to 104, and more than 80 percent
    // of the ink found in the table's full width must be in it.
    const I2BOX narrow(static_cast<int>(column - half), piece.box.top, static_cast<int>(column + half + 1.5F),
                       piece.box.bottom);
    const I2BOX band(box_.left, piece.box.top, box_.right, piece.box.bottom);
    return std::abs(piece.box_overlap_area(narrow)) > kShareInPlace * std::abs(piece.box_overlap_area(band));
  }

  // The order of these members matters: `min_height_` is computed from `box_` and `limit_`, which
  // must be set before it.
  I2BOX box_;
  int limit_;
  float thickness_;
  int min_height_;
  float pitch_ = 0;
  int tolerance_ = 0;
};

void mark_frame_separators(const RuledOutline& table, const DLIST<CLUMP>& rules, DLIST<POLY_BASE>& pieces) {
  const I2BOX& box = table.outline.box;
  const int margin = table.resolution / 30 + box.width() / 500;
  const CLUMP* top = nullptr;
  const CLUMP* bottom = nullptr;
  for (const CLUMP* rule : rules) {
    // Short rules inside the table can't pass for its upper or lower edge, as more than three
    // quarters of the width is asked for.
    if (rule->kind != ClumpKind::row || width_of(*rule) <= 3 * box.width() / 4) continue;
    if (twice_height_of(*rule) < 2 * (box.top + margin)) top = rule;
    if (twice_height_of(*rule) > 2 * (box.bottom - margin)) bottom = rule;
  }
  // Without both edges there is no thickness or height to judge by, and nothing is marked.
  if (top && bottom) FrameSeparators(table, *top, *bottom).mark(pieces);
}

}  // namespace

void mark_comb_separators(const RuledOutline& table, const DLIST<CLUMP>& rules, DLIST<POLY_BASE>& pieces,
                          Flags<RemovalMode> mode) {
  // At 300 a table less than 40 pixels high is left alone.
  if (table.removed == 0 || table.outline.box.height() < table.resolution / 7.5) return;
  if (mode.has(RemovalMode::table_form)) {
    mark_between_rules(table, rules, pieces);
  } else if (table.removed > 1 && table.is_frame) {
    mark_frame_separators(table, rules, pieces);
  }
}

}  // namespace tevk
