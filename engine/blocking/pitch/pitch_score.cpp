/*
 * Rates how evenly a region's characters follow one another, as the deviation of their advances in
 * percent of the mean. A line's boundaries are taken in pairs; the ink and edge profiles show
 * where the character between them starts and ends, and its distance from the one before goes into
 * a histogram. Cells with a full stop or comma inside a number are gathered apart, and join the
 * rest only if they are no less regular. The boundaries must be laid before.
 */
#include "engine/blocking/pitch/pitch_score.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/regions/region.h"
#include "host/base/histogram.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

constexpr int kFewestAdvances = 3;
constexpr int kUnknown = -1;

/// The columns that a character reaches over.
struct Reach {
  int start = kUnknown;
  int end = kUnknown;
  bool is_known() const { return start != kUnknown && end != kUnknown; }
};

bool is_figure(char16_t code) { return ChrUIsDigit(code) || code == u'l' || code == u'O'; }

/// Where a line has a full stop or comma inside a number: it stands closer to its neighbours than figures do.
std::vector<int> signs_in_numbers(const BK_LINE& line) {
  std::vector<int> places;
  for (const CHAR_GROUP* member : line.members) {
    const char16_t code = first_code(*member);
    if (code != u'.' && code != u',') continue;
    const CHAR_GROUP* before = line.members.previous_of(member);
    const CHAR_GROUP* behind = line.members.next_of(member);
    if (!before || !behind || !is_figure(first_code(*before)) || !is_figure(first_code(*behind))) continue;
    places.push_back(member->box.centre().x);
  }
  return places;
}

/// Twice the advances between neighbouring characters, by their left and their right sides.
class Advances {
 public:
  Advances(const BK_REGN& figures, bool has_pieces)
      : pitch_(figures.pitch),
        has_pieces_(has_pieces),
        least_height_(figures.size_hint / 2),
        usual(0, static_cast<int>(4 * figures.pitch)),
        in_numbers(0, static_cast<int>(4 * figures.pitch)) {}

  void add_line(const BK_LINE& line) {
    line_ = &line;
    const std::vector<int> signs = signs_in_numbers(line);
    const std::vector<PITCH_GAP>& gaps = line.pitch_gaps;
    for (std::size_t i = 1; i < gaps.size(); ++i) {
      // Advances don't reach from one run into the next, and the space between two runs isn't a
      // cell.
      if (gaps[i - 1].kind == PITCH_GAP::run_start) previous_ = {};
      if (gaps[i].kind == PITCH_GAP::run_start) continue;
      const int from = gaps[i - 1].x, to = gaps[i].x;
      // The search relies on places that ascend with the members. A sign right at `from` belongs
      // to this cell, one at `to` to the next.
      const auto sign = std::ranges::lower_bound(signs, from);
      add_cell(from - line.left, to - line.left, sign != signs.end() && *sign < to ? in_numbers : usual);
    }
  }

 private:
  // Columns outside the profile count as blank, since cells are also looked at just beyond their
  // boundaries.
  int ink(int column) const {
    return column >= 0 && column < static_cast<int>(line_->ink_profile.size()) ? line_->ink_profile[column] : 0;
  }
  int edge(int column) const {
    return column >= 0 && column < static_cast<int>(line_->edge_profile.size()) ? line_->edge_profile[column] : 0;
  }
  bool is_inked(int first) const { return ink(first) > 0 && ink(first + 1) > 0 && ink(first + 2) > 0; }

  /// The ink between two boundaries. Where it runs over one of them, the character ends there.
  void add_cell(int from, int to, HISTOGRAM& advances) {
    Reach reach;
    if (is_inked(from)) reach = {from, from};
    for (int column = from; column <= to; ++column) {
      const int here = ink(column), before = ink(column - 1);
      if (edge(column) <= 0) continue;
      // Where the edge equals the ink of both columns together, one character ends and the next
      // starts, though no blank column parts them.
      const bool meets = here > 0 && before > 0 && edge(column) == here + before;
      if (column > from && (here < before || meets)) reach.end = column;
      if (column == to || !(here > before || meets)) continue;
      // The end may have been set just above, so the character before is closed first and this
      // column starts a new one. Steps of up to half the character height don't part characters.
      if (!has_pieces_ && reach.is_known() && reach.end > reach.start && edge(column) > least_height_) {
        add_within_cell(reach);
        reach = {};
      }
      if (reach.start == kUnknown) reach.start = column;
    }
    if (is_inked(to - 3)) reach.end = to;
    if (previous_.is_known() && reach.is_known()) {
      // A character from 10 to 18 and then one from 30 to 40 give 20 + 22 = 42, twice an advance
      // of 21.
      advances.add(reach.start - previous_.start + reach.end - previous_.end);
    }
    // A cell without a character leaves this unknown, so that no advance is taken across it.
    previous_ = reach;
  }

  /// Characters that share a cell tell against the pitch.
  void add_within_cell(const Reach& reach) {
    constexpr int kLeast = 3;
    constexpr double kMost = 1.5;  // pitches
    const int by_start = reach.start - previous_.start, by_end = reach.end - previous_.end;
    const auto counts = [&](int advance) { return advance >= kLeast && advance < kMost * pitch_; };
    if (previous_.is_known() && counts(by_start) && counts(by_end)) usual.add(by_start + by_end);
    previous_ = reach;
  }

  const double pitch_;
  const bool has_pieces_;  // cells may hold several of one character
  const int least_height_;
  const BK_LINE* line_ = nullptr;
  Reach previous_;

 public:
  HISTOGRAM usual;
  HISTOGRAM in_numbers;
};

}  // namespace

std::optional<double> pitch_score(const POLY_REGN& region) {
  Advances advances(blocking_of(region), region.test_flags(RegionFlag::dot_matrix));
  for (const TEXT_LINE* line : region.text_lines) advances.add_line(*bk_line_of(*line));
  HISTOGRAM& all = advances.usual;
  if (all.total_count() < kFewestAdvances) return std::nullopt;
  const HISTOGRAM& in_numbers = advances.in_numbers;
  // Compared before they are added: signs that stand less evenly than the other characters would
  // spoil the score.
  if (in_numbers.total_count() >= kFewestAdvances && all.sd() >= in_numbers.sd()) {
    for (int advance = 0; advance <= in_numbers.highest(); ++advance) all.add(advance, in_numbers.count(advance));
  }
  // The doubling cancels out: a deviation of 4 at a mean of 40 gives 10, as 2 at 20 would.
  return 100 * all.sd() / all.mean();
}

}  // namespace tevk
