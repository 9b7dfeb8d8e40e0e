/*
 * Estimates a region's pitch from the gaps in the column profiles of its lines. Each gap is held
 * against the next few in its line, which fills one histogram with distances between gaps and
 * another with candidate pitches. When all lines are in, pitches whose multiples also turn up
 * among the distances gain support, and the best supported and most periodic candidate leads to
 * the result. Pitch and periodicity go into the region's blocking record, whose cell widths and
 * piece step must be set beforehand.
 */
#include "engine/blocking/pitch/pitch_estimate.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/pitch/cell_widths.h"
#include "engine/blocking/pitch/periodicity.h"
#include "engine/model/regions/region.h"
#include "host/base/histogram.h"

namespace tevk {
namespace {

/// A stretch of columns between characters; `to` is the first one behind it.
struct Stretch {
  int from;
  int to;
  int width() const { return to - from; }
};
struct Gap {
  Stretch whole;
  Stretch middle;  // what is left of a wide one
  int strength;    // height of the characters beside it
};

class PitchEstimate {
 public:
  explicit PitchEstimate(const POLY_REGN& region)
      : region_(region), figures_(blocking_of(region)), is_dotted_(region.test_flags(RegionFlag::dot_matrix)) {
    constexpr double kDottedGap = 0.25;  // of a cell
    const double least = figures_.least_cell_width, largest = figures_.largest_cell_width;
    // With a largest width of 40 this is 7 columns, or 10 in dotted print.
    widest_gap_ = std::max(2, static_cast<int>((is_dotted_ ? kDottedGap : kCellGapMargin) * largest));
    divisor_ = region.test_flags(RegionFlag::separate_cells) ? widest_gap_ : 1;
    least_pitch_ = std::max(static_cast<int>(least), 2);
    pitch_end_ = static_cast<int>(largest) + 1;
    // Leaves room for several multiples of the widest pitch: widths of 20 and 30 give a range from
    // 16 to 36 * 5 = 180.
    distances_.set_min_max(static_cast<int>((1 - kCellGapMargin) * least),
                           static_cast<int>((1 + kCellGapMargin) * largest + 1) * kPitchNeighbours);
    candidates_.set_min_max(least_pitch_, pitch_end_);
  }

  void run() {
    for (const TEXT_LINE* line : region_.text_lines) {
      find_gaps(bk_line_of(*line)->edge_profile);
      for (std::size_t i = 0; i < gaps_.size(); ++i) add_distances(i);
    }
    for (int pitch = least_pitch_; pitch < pitch_end_; ++pitch) {
      const int periodic = distances_.count(pitch) > 0 ? periodicity_of(pitch, distances_).count : 0;
      // Only pitches whose multiples add something to their own count gain support.
      if (periodic > distances_.count(pitch)) candidates_.add(pitch, periodic);
    }
    choose();
  }

 private:
  bool begins_gap(std::span<const int16_t> edges, std::size_t x) const {
    if (!is_dotted_) return edges[x] != 0;
    // Asks for a blank two columns further on as well, so that most narrow blanks between dots
    // don't begin a gap.
    return edges[x] < 0 && x + 2 < edges.size() && edges[x + 2] < 0;
  }
  bool goes_on(int16_t edge) const { return is_dotted_ ? edge < 0 : edge != 0; }

  void find_gaps(std::span<const int16_t> edges) {
    gaps_.clear();
    for (std::size_t x = 0; x < edges.size(); ++x) {
      if (!begins_gap(edges, x)) continue;
      const std::size_t from = x;
      while (x + 1 < edges.size() && goes_on(edges[x + 1])) ++x;
      const Stretch whole{static_cast<int>(from), static_cast<int>(x) + 1};
      // x stands on the gap's last column here, and the strength is read from that one.
      gaps_.push_back({whole, middle_of(whole), std::abs(edges[x])});
    }
  }

  /// Of a gap as wide as a blank cell, what counts stands before the next character.
  Stretch middle_of(const Stretch& gap) const {
    if (gap.width() <= widest_gap_) return gap;
    // With a widest gap of 4 and a least pitch of 12, a gap from 10 to 30 is a blank cell and
    // leaves 26 to 30, while one from 10 to 20 leaves its centre, 13 to 17.
    if (is_blank_cell(gap)) return {gap.to - widest_gap_, gap.to};
    const int from = (gap.from + gap.to - widest_gap_) / 2;
    return {from, from + widest_gap_};
  }
  bool is_blank_cell(const Stretch& gap) const { return gap.width() > least_pitch_ + widest_gap_; }

  /// Holds a gap against those that follow.
  void add_distances(std::size_t first) {
    const Gap& a = gaps_[first];
    for (std::size_t i = first + 1; i < gaps_.size() && i <= first + kPitchNeighbours; ++i) {
      const Gap& b = gaps_[i];
      if (b.whole.from - a.whole.to >= distances_.highest()) return;
      const int weight = std::min(a.strength, b.strength);
      if (b.whole.from - a.whole.from > distances_.lowest()) spread(a.middle, b.middle, weight);
      if (i > first + 1) {
        add_candidate(a, gaps_[first + 1].whole, gaps_[i - 1].whole, b, weight);
      }
      // The blank cell itself was still measured, but no distance is taken across it.
      if (is_blank_cell(b.whole)) return;
    }
  }

  /// Adds the distance of each column of one gap from each of the other.
  void spread(const Stretch& a, const Stretch& b, int weight) {
    const int narrow = std::min(a.width(), b.width()), wide = std::max(a.width(), b.width());
    const int least = b.from - a.to + 1, largest = b.to - a.from - 1;
    for (int i = 1; i < narrow; ++i) {
      // The shares rise, stay level and fall, as the number of column pairs at each distance does.
      // Gaps from 0 to 2 and from 10 to 13 with a weight of 8 and a divisor of 1 add 4, 8, 8 and 4
      // at the distances 9 to 12.
      const int share = i * weight / (narrow * divisor_);
      distances_.add(least + i - 1, share);
      distances_.add(largest - i + 1, share);
    }
    for (int i = 0; i <= wide - narrow; ++i) distances_.add(least + narrow - 1 + i, weight / divisor_);
  }

  /// The mean advance over the characters from gap to gap.
  void add_candidate(const Gap& a, const Stretch& first, const Stretch& previous, const Gap& b, int weight) {
    // A first or last piece of ink too wide for one cell gives no candidate.
    if (b.whole.from - previous.to >= pitch_end_ || first.from - a.whole.to >= pitch_end_) return;
    // Twice the distance between the centres of the first and last characters. For characters from
    // 10 to 18 and from 20 to 28 it is 28 - 10 - 18 + 20 = 20, so 10 gains support; an odd sum
    // shares it between both neighbours.
    const int twice = b.whole.from - a.whole.to - first.from + previous.to;
    const int support = std::max(a.middle.width(), b.middle.width()) * weight;
    if (twice % 2 == 0) {
      candidates_.add(twice / 2, support);
    } else {
      candidates_.add(twice / 2, support / 2);
      candidates_.add(twice / 2 + 1, support / 2);
    }
  }

  int most_periodic_candidate() const {
    constexpr double kRival = 0.9;  // of the main candidate's support
    int best = candidates_.mode();
    double score = periodicity_of(best, distances_).score;
    const int needed = static_cast<int>(kRival * candidates_.count(best));
    for (int pitch = least_pitch_; pitch < pitch_end_; ++pitch) {
      if (candidates_.count(pitch) < needed) continue;
      const double rival = periodicity_of(pitch, distances_).score;
      // On equal scores the earlier choice stays, so the mode gives way only to a lower score.
      if (rival >= score) continue;
      best = pitch;
      score = rival;
    }
    return best;
  }

  void choose() {
    // These stay when there are no candidates; page_pitch.cpp treats a periodicity of 10 as a
    // special case.
    figures_.pitch = figures_.piece_step;
    figures_.periodicity = 10;
    if (candidates_.total_count() == 0) return;
    const int best = most_periodic_candidate();
    // Takes in the neighbourhood of the best one, for 20 the pitches 15 to 23, so that the median
    // weighs close candidates too.
    const int from = static_cast<int>((1 - kCellGapMargin) * (best - 1));
    const int end = static_cast<int>((1 + kCellGapMargin) * (best + 1));
    HISTOGRAM near(candidates_.lowest(), candidates_.highest());
    for (int pitch = std::max(from, near.lowest()); pitch < end; ++pitch) near.add(pitch, candidates_.count(pitch));
    if (near.total_count() == 0) return;
    figures_.pitch = near.median();
    const int pitch = static_cast<int>(figures_.pitch);
    // The whole pitch may be off by one after the median is cut down, so its neighbours are tried
    // as well, but none below 2.
    for (int i = std::max(pitch - 1, 2); i <= pitch + 1; ++i)
      figures_.periodicity = std::min(figures_.periodicity, periodicity_of(i, distances_).score);
  }

  const POLY_REGN& region_;
  BK_REGN& figures_;
  const bool is_dotted_;
  int widest_gap_;  // wider ones are narrowed to this
  // 1 except in separate cells, where it equals widest_gap_ and scales down what spread adds.
  int divisor_;
  int least_pitch_;
  int pitch_end_;
  std::vector<Gap> gaps_;  // of one line
  HISTOGRAM distances_;    // from gap to gap
  HISTOGRAM candidates_;
};

}  // namespace

void estimate_pitch(const POLY_REGN& region) { PitchEstimate(region).run(); }

}  // namespace tevk
