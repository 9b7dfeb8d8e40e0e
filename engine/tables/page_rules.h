#pragma once
#include <vector>

#include "engine/tables/text_pieces.h"
#include "host/page/page.h"
#include "host/page/slant.h"

namespace tevk {

/// A rule on a level page.
struct RuleLine {
  int place;  // x of an upright rule, y of a level one
  int from;
  int to;
  bool is_dashed = false;

  int length() const { return to - from; }
};

struct RuleLines {
  std::vector<RuleLine> uprights;
  std::vector<RuleLine> levels;
};

/// Those longer than a letter, without underlines and leaders. Broken ones are whole again.
RuleLines rule_lines(const CPage& page, const Slant& slant, const std::vector<TextPiece>& pieces, int letter_height);

/// Where rules are, in order; those at most `near` apart are at one place.
std::vector<int> places_of(const std::vector<RuleLine>& rules, int near);

/// Whether the rules at a place cover at least half of a stretch.
bool is_covered(const std::vector<RuleLine>& rules, int place, int from, int to, int near);
/// Whether one of them has a part there. It may be broken; round a merged cell it ends at the corners.
bool is_touched(const std::vector<RuleLine>& rules, int place, int from, int to, int near);

}  // namespace tevk
