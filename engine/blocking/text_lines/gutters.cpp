/*
 * Decides which left and right text edges stay, and turns pairs of them that lie close together
 * into vertical rules. It works in a fixed order: distances between gaps may reveal a fixed pitch,
 * and edges with too many narrow points then go; close pairs become rules and their groups leave
 * the finder's grid; last, the remaining edges are tested by what stands in the strip beside them.
 * That test reads the same grid, so rules must be cleared first, or their pieces would count as
 * text. Positions are intercepts, to which y times the slope is added. The caller's lists and grid
 * are changed in place.
 */
#include "engine/blocking/text_lines/gutters.h"

#include <algorithm>
#include <optional>
#include <span>

#include "engine/blocking/text_lines/line_finder.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kEvenSpread = 0.125;  // of a regular distance
// Measured against the points that aren't narrow, not against all: of 9 points 1 may be narrow (1
// > 0.125 * 8 fails), but 2 are too many.
constexpr double kNarrowShare = 0.125;
constexpr double kRuleWidth = 0.25;  // typical heights
constexpr int kSplitRows = 32;       // pixels that an edge may reach beyond the other side of a rule

// Strict on both sides, so lines that merely touch, one ending at the row where the other starts,
// share none.
bool share_rows(const SKEW_LINE& a, const SKEW_LINE& b) { return a.start < b.end && b.start < a.end; }

/// Text beside an edge, from the edge on.
struct Band {
  // Both sides are intercepts; has_content() adds the shift of each row.
  double left;
  double right;
  int top;
  int bottom;
  // The larger point count of the edges concerned. It sets how wide the white must be and also how
  // much content is tolerated.
  int points;
};

class GutterSettler {
 public:
  GutterSettler(LINE_FINDER& finder, double slope, SKEW_LINE_SET& lines)
      : finder_(finder),
        slope_(slope),
        height_(finder.typical_height),
        lefts_(lines[SkewLineKind::left_edge]),
        rights_(lines[SkewLineKind::right_edge]),
        gaps_(lines[SkewLineKind::gap]),
        rules_(lines[SkewLineKind::vertical_rule]) {}

  void run() {
    // The binary search in for_gap_pairs() and the single forward scan in make_rules() rely on
    // this order.
    for (SkewLines* lines : {&lefts_, &rights_, &gaps_}) sort_by_intercept(*lines);
    if (const std::optional<double> pitch = find_pitch()) {
      drop_narrow(lefts_, *pitch);
      drop_narrow(rights_, *pitch);
    }
    make_rules();
    keep_edges_beside_white();
  }

 private:
  /// Calls `visit` with the distance of each gap to the next one beside it, where no text edge lies between.
  template <class Visit>
  void for_gap_pairs(const Visit& visit) const {
    constexpr std::size_t kMostTried = 5;
    for (std::size_t i = 0; i + 1 < gaps_.size(); ++i) {
      const SKEW_LINE& gap = *gaps_[i];
      // Tries up to five following gaps. The first that is far enough away and shares rows ends
      // the search, even if an edge between them keeps the pair from being visited.
      for (std::size_t j = i + 1; j < std::min(gaps_.size(), i + 1 + kMostTried); ++j) {
        const double distance = gaps_[j]->intercept - gap.intercept;
        if (distance > widest_pitch()) break;
        if (distance <= finder_.min_height || !share_rows(gap, *gaps_[j])) continue;
        const auto is_free = [&](const SkewLines& edges) {
          const auto next =
              std::ranges::lower_bound(edges, gap.intercept, {}, [](const auto& e) { return e->intercept; });
          // An edge exactly on either gap counts as lying between.
          return next == edges.end() || (*next)->intercept > gaps_[j]->intercept;
        };
        if (is_free(lefts_) && is_free(rights_)) visit(distance);
        break;
      }
    }
  }
  // Bounds both the pairs that for_gap_pairs() looks at and the range of the histograms in
  // find_pitch().
  int widest_pitch() const { return kFinderCell * (3 * finder_.typical_height / kFinderCell) + 1; }

  // Takes the median distance as a first pitch, folds multiples of it back to one pitch, and
  // answers the median of those. Nothing is answered for fewer than ten pairs or when the folded
  // distances scatter by more than an eighth of the pitch.
  std::optional<double> find_pitch() const {
    constexpr int kFewestPairs = 10;
    HISTOGRAM distances(0, widest_pitch()), folded(0, widest_pitch());
    for_gap_pairs([&](double distance) { distances.add(trunc_plus_half(distance)); });
    if (distances.total_count() < kFewestPairs) return std::nullopt;
    const double pitch = distances.median();
    if (pitch < finder_.min_height) return std::nullopt;
    for_gap_pairs([&](double distance) {
      // With a pitch of 20, a distance of 41 counts as two pitches and gives 41 - 20 = 21, so a
      // skipped gap still helps to measure.
      folded.add(trunc_plus_half(distance - (trunc_plus_half(distance / pitch) - 1) * pitch));
    });
    return folded.sd() > kEvenSpread * pitch ? std::nullopt : std::optional(folded.median());
  }

  static void drop_narrow(SkewLines& edges, double pitch) {
    constexpr std::size_t kShortEdge = 10;
    std::erase_if(edges, [pitch](const std::unique_ptr<SKEW_LINE>& edge) {
      // Short edges need wider points: at a pitch of 20 the limit is 30 below ten points, else 25.
      const double limit = (edge->points.size() < kShortEdge ? 1.5 : 1.25) * pitch;
      const auto narrow = std::ranges::count_if(edge->points, [limit](const SKEW_POINT& p) { return p.size < limit; });
      return narrow > kNarrowShare * static_cast<double>(edge->points.size() - narrow);
    });
  }

  /// A left and a right edge close together are the sides of a rule.
  void make_rules() {
    for (std::size_t i = 0, first = 0; i < lefts_.size(); ++i) {
      while (first < rights_.size() && rights_[first]->intercept < lefts_[i]->intercept) ++first;
      // `first` may stay behind for the next left edges, as their intercepts don't decrease, but
      // the search for shared rows starts afresh for each.
      std::size_t j = first;
      while (j < rights_.size() && !share_rows(*lefts_[i], *rights_[j])) ++j;
      if (j == rights_.size() || rights_[j]->intercept - lefts_[i]->intercept >= kRuleWidth * height_) continue;
      cut_to_common_rows(i, j);
      // Taken after the cut, which may put another object at these indices.
      SKEW_LINE &left = *lefts_[i], &right = *rights_[j];
      left.kind = right.kind = SkewLineKind::vertical_rule;
      clear_rule(left, right);
    }
    // Moved out after the loop, so that its indices stay valid; the emptied places are erased
    // afterwards.
    for (SkewLines* edges : {&lefts_, &rights_}) {
      for (std::unique_ptr<SKEW_LINE>& edge : *edges) {
        if (edge->kind == SkewLineKind::vertical_rule) rules_.push_back(std::move(edge));
      }
      std::erase(*edges, nullptr);
    }
  }

  /// What reaches beyond the other edge stays an edge of its own.
  void cut_to_common_rows(std::size_t i, std::size_t j) {
    const auto cut_above = [](SkewLines& lines, std::size_t at, const SKEW_LINE& other) {
      if (lines[at]->start >= other.start - kSplitRows || lines[at]->end <= other.start) return;
      std::unique_ptr<SKEW_LINE> rest = skew_line_split_at(*lines[at], other.start);
      // The split answers the lower part. It takes over the index, as that is the part beside the
      // other edge, and the upper part is spared.
      std::swap(lines[at], rest);
      spare(lines, at, std::move(rest));
    };
    const auto cut_below = [](SkewLines& lines, std::size_t at, const SKEW_LINE& other) {
      if (lines[at]->end <= other.end + kSplitRows || lines[at]->start >= other.end) return;
      spare(lines, at, skew_line_split_at(*lines[at], other.end));
    };
    cut_above(lefts_, i, *rights_[j]);
    cut_above(rights_, j, *lefts_[i]);
    cut_below(lefts_, i, *rights_[j]);
    cut_below(rights_, j, *lefts_[i]);
  }
  // Inserting behind `at` keeps the indices of the pair valid, and make_rules() comes to a spared
  // left part next.
  static void spare(SkewLines& lines, std::size_t at, std::unique_ptr<SKEW_LINE> part) {
    if (!part->points.empty()) lines.insert(lines.begin() + static_cast<std::ptrdiff_t>(at) + 1, std::move(part));
  }

  /// Drops the groups that the rule was made of.
  void clear_rule(const SKEW_LINE& left, const SKEW_LINE& right) {
    const int top = std::min(left.start, right.start), bottom = std::max(left.end, right.end);
    for (int row = finder_.row_of(top); row <= finder_.row_of(bottom); ++row) {
      const int y = finder_.box.top + kFinderCell * row;
      const double from = y * slope_ + left.intercept - 1, to = y * slope_ + right.intercept + 1;
      // A piece touches the strip and juts out by less than the minimum height. With a strip from
      // 99 to 104 and a height of 10, a box from 95 to 106 goes, while one from 95 to 130 stays,
      // as a letter touching the rule would.
      const auto is_piece = [&](const I2BOX& box) {
        return box.left < to && box.right > from && box.top < bottom && box.bottom > top &&
               box.left > from - finder_.min_height && box.right < to + finder_.min_height;
      };
      const int first = std::max(finder_.column_of(static_cast<int>(from)) - 1, 0);
      const int last = std::min(finder_.column_of(static_cast<int>(to)) + 1, finder_.columns - 1);
      for (int column = first; column <= last; ++column) {
        FinderGroups& cell = finder_.groups(column, row);
        for (DLIST<CHAR_GROUP>* groups : {&cell.big, &cell.normal, &cell.pieces, &cell.small, &cell.tiny}) {
          for (CHAR_GROUP* group = groups->front(); group;) {
            // Fetched before the group is freed.
            CHAR_GROUP* next = groups->next_of(group);
            if (is_piece(group->box)) {
              groups->remove(group);
              group_free(group);
            }
            group = next;
          }
        }
      }
    }
  }

  /// Goes through both lists from the left. An edge that faces another one across the white is tested with it.
  void keep_edges_beside_white() {
    for (SkewLines* edges : {&lefts_, &rights_}) {
      std::erase_if(*edges, [](const std::unique_ptr<SKEW_LINE>& edge) { return edge->points.empty(); });
      // Sorted again because cutting rules inserted parts behind their origin.
      sort_by_intercept(*edges);
    }
    SkewLines kept_lefts, kept_rights;
    auto left = lefts_.begin();
    for (auto right = rights_.begin(); left != lefts_.end() || right != rights_.end();) {
      // This left edge was already taken by settle_right_edge() as the facing one.
      if (left != lefts_.end() && !*left) {
        ++left;
      } else if (right == rights_.end() || (left != lefts_.end() && (*left)->intercept < (*right)->intercept)) {
        // Looks at kept right edges, which were added in ascending order, so the search from the
        // back meets the nearest first.
        if (!has_content(band_before(**left, kept_rights))) kept_lefts.push_back(std::move(*left));
        ++left;
      } else if (left != lefts_.end() && (*left)->intercept == (*right)->intercept) {
        // Edges at the same intercept have no band between them to test; both stay.
        kept_lefts.push_back(std::move(*left++));
        kept_rights.push_back(std::move(*right++));
      } else {
        settle_right_edge(std::move(*right++), std::span(left, lefts_.end()), kept_lefts, kept_rights);
      }
    }
    // A facing left edge is kept ahead of others that lie before it but share no rows with the
    // right one.
    sort_by_intercept(kept_lefts);
    sort_by_intercept(kept_rights);
    lefts_ = std::move(kept_lefts);
    rights_ = std::move(kept_rights);
  }

  /// Drops a right edge that stands before text, and with it the left edge that it faces.
  void settle_right_edge(std::unique_ptr<SKEW_LINE> right, std::span<std::unique_ptr<SKEW_LINE>> lefts,
                         SkewLines& kept_lefts, SkewLines& kept_rights) const {
    // With 13 points and a height of 20 the gutter is 19.8 wide, so a right edge at 300 looks for
    // its partner up to 339.6.
    const double limit = right->intercept + 2 * gutter_width(right->point_count);
    const auto next = std::ranges::find_if(
        lefts, [&](const auto& left) { return left && (left->intercept > limit || share_rows(*left, *right)); });
    std::unique_ptr<SKEW_LINE> facing;
    if (next != lefts.end() && (*next)->intercept <= limit) facing = std::move(*next);
    Band band{right->intercept, right->intercept, right->start, right->end, right->point_count};
    if (facing) {
      widen(band, *facing);
      band.right = facing->intercept;
      // Returning here destroys both edges: too little white parts them.
      if (band.right - band.left < gutter_width(band.points)) return;
    } else {
      band.right += gutter_width(band.points);
    }
    if (has_content(band)) return;
    kept_rights.push_back(std::move(right));
    if (facing) kept_lefts.push_back(std::move(facing));
  }

  /// What lies between a left edge and the right edge before it.
  Band band_before(const SKEW_LINE& left, const SkewLines& rights) const {
    Band band{left.intercept, left.intercept, left.start, left.end, left.point_count};
    const double limit = left.intercept - 2 * gutter_width(left.point_count);
    for (auto right = rights.rbegin(); right != rights.rend() && (*right)->intercept >= limit; ++right) {
      if (!share_rows(left, **right)) continue;
      widen(band, **right);
      band.left = (*right)->intercept;
      return band;
    }
    band.left -= gutter_width(band.points);
    return band;
  }

  static void widen(Band& band, const SKEW_LINE& edge) {
    band.points = std::max(band.points, edge.point_count);
    band.top = std::min(band.top, edge.start);
    band.bottom = std::max(band.bottom, edge.end);
  }

  /// How wide the white beside an edge must be: less for long ones.
  double gutter_width(int points) const { return (points + 6.5) / points * 0.66 * height_; }

  /// Whether too much stands in a band for a gap between columns.
  bool has_content(const Band& band) const {
    constexpr double kLarge = 8, kSmall = 2;
    int large = 0, small = 0;
    std::vector<int> places;  // of low groups; the dots of a line stand evenly
    for (int row = finder_.row_of(band.top); row <= finder_.row_of(band.bottom); ++row) {
      const double shift = (finder_.box.top + kFinderCell * row) * slope_;
      const double from = shift + band.left, to = shift + band.right;
      const auto lies_inside = [&](const I2BOX& box) {
        // The centre decides, so a group that merely juts into the band doesn't count.
        const I2COORD centre = box.centre();
        return centre.x > from && centre.x < to && centre.y > band.top && centre.y < band.bottom;
      };
      for (int x = finder_.column_of(static_cast<int>(from)); x <= finder_.column_of(static_cast<int>(to)); ++x) {
        const FinderGroups& cell = finder_.groups(x, row);
        for (const CHAR_GROUP* group : cell.big) large += lies_inside(group->box);
        for (const CHAR_GROUP* group : cell.small) small += lies_inside(group->box);
        for (const CHAR_GROUP* group : cell.normal) {
          if (!lies_inside(group->box)) continue;
          if (std::max(group->box.width(), group->box.height()) > finder_.min_height) {
            ++large;
          } else {
            ++small;
            places.push_back(group->box.centre().y);
          }
        }
      }
    }
    weigh_spacing(places, static_cast<int>(2 * (band.right - band.left)), large, small);
    // A band of 13 points bears one large and two small groups (12), but not a third small one
    // (14).
    return kLarge * large + kSmall * small > band.points;
  }

  // Even spacing turns low groups into evidence of text, uneven spacing discounts them as specks.
  // Six places 10 apart give four spacings with no spread, which add 4 to `large`. `small` stays
  // positive, as there are two fewer spacings than places, each of which was counted in it.
  static void weigh_spacing(const std::vector<int>& places, int widest, int& large, int& small) {
    constexpr int kFewSpacings = 3;
    HISTOGRAM spacings(0, std::max(widest, 1));
    for (std::size_t i = 2; i < places.size(); ++i) {
      // The larger of two neighbouring steps, so that two groups at the same height don't add a
      // zero: 10, 10, 20 gives 10.
      spacings.add(std::max(places[i - 1] - places[i - 2], places[i] - places[i - 1]));
    }
    if (spacings.total_count() <= kFewSpacings) return;
    const double even = kEvenSpread * spacings.median();
    if (even > spacings.sd()) {
      large += spacings.total_count();
    } else if (spacings.sd() > 2 * even) {
      small -= spacings.total_count();
    }
  }

  LINE_FINDER& finder_;
  const double slope_;
  const double height_;
  SkewLines& lefts_;
  SkewLines& rights_;
  SkewLines& gaps_;
  SkewLines& rules_;
};

}  // namespace

void settle_text_edges(LINE_FINDER& finder, double slope, SKEW_LINE_SET& lines) {
  GutterSettler(finder, slope, lines).run();
}

}  // namespace tevk
