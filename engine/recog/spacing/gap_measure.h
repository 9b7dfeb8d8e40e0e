#pragma once
#include "engine/recog/spacing/pair_spacing.h"
#include "host/base/parameter.h"

namespace tevk {

/// The gap between two characters against what their fonts have between letters and between words.
struct GAP_MEASURE {
  /// `digit_width` and `outer_gap` are as `pair_space_threshold` takes them.
  GAP_MEASURE(const SpacedCharacter& left, const SpacedCharacter& right, const POLY_REGN& region, float digit_width = 0,
              float outer_gap = 0);

  /// False without a font that tells.
  bool is_known() const { return usual.word_gap.mean > 0; }

  // How sure it is a space, where both ways to measure agree: in spreads, positive for spaces.
  bool is_surely_space() const { return score(by_edges) >= margin() && score(by_widths) >= margin(); }
  bool is_surely_none() const { return score(by_edges) <= -margin() && score(by_widths) <= -margin(); }
  // Where one of them does.
  bool may_surely_be_space() const { return score(by_edges) >= margin() || score(by_widths) >= margin(); }
  bool may_surely_be_none() const { return score(by_edges) <= -margin() || score(by_widths) <= -margin(); }

  bool exceeds_threshold() const { return by_edges > usual.gap && by_widths > usual.gap; }
  bool is_far_from_letter_gaps() const;

  /// Spreads above the letter gaps, and below the word gaps.
  float over_letter_gaps(float gap) const { return (gap - usual.letter_gap.mean) / usual.letter_gap.spread; }
  float under_word_gaps(float gap) const { return (usual.word_gap.mean - gap) / usual.word_gap.spread; }

  float by_edges = 0;
  float by_widths = 0;  // as if letters like 'r' and 'j' took the room that they usually do
  SpaceThreshold usual;

 private:
  float score(float gap) const { return over_letter_gaps(gap) - under_word_gaps(gap); }
  static float margin();
};

inline DOUBLE_THRESHOLD spacing_gap_z_far{2.5};  // spreads

}  // namespace tevk
