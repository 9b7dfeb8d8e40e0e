/*
 * Gathers the character groups of a region into text lines, kept in bands, with one slot for a
 * band per row of finder cells. estimate_skew() sweeps the cells from left to right, begins lines,
 * adds groups to them and measures the slope as it goes. split_and_merge() then cuts and joins
 * those lines and puts the bands in order, assign_rest() offers the groups still in the cells to
 * them, and output() hands everything to the region and leaves the bands empty. The passes share
 * each band's current line and last group, and the zones (top and bottom) that neighbouring lines
 * divide between them; line_gain() weighs a group against these.
 */
#include "engine/blocking/text_lines/row_bands.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <utility>

#include "engine/blocking/baselines/line_parting.h"
#include "engine/blocking/line_ops.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kReach = 4;            // typical heights
constexpr int kRowsTried = 8;        // heights of a group, in sixteenths of a cell
constexpr int kLeastMatch = 8;       // the share of a group's height that lies in its line, as a divisor
constexpr int kRefreshStep = 128;    // pixels between two measures of the slope
constexpr double kStep = 0.125;      // of a group's height
constexpr double kSameLine = 0.375;  // mean heights

// How far the zone of a line reaches above and below it, in its heights.
constexpr double kAbove = (2.5 - 1) * (1 - 0.4);
constexpr double kBelow = (2.5 - 1) * 0.4;

// Needs a band with a current line; settle() closes a band by setting that to null.
BK_LINE& line_of(const SKEW_ROW& band) { return *bk_line_of(*band.current); }

/// Parts the room between two lines. False when they overlap.
bool share_gap(BK_LINE* lower, BK_LINE* upper) {
  double above = lower ? kAbove * (lower->baseline - lower->top_line) : 0;
  double below = upper ? kBelow * (upper->baseline - upper->top_line) : 0;
  const double gap = lower && upper ? lower->top_line - upper->baseline : 0;
  if (lower && upper && above + below > gap) {
    // The claims shrink in proportion. With claims of 18 and 12 in a gap of 10, the upper line
    // gets 4 and the lower one 6. When the lines overlap the gap is negative, so both shares are
    // too, and each zone ends inside its own line.
    below = above + below != 0 ? below * gap / (above + below) : 0;
    above = gap - below;
  }
  if (lower) lower->top = lower->top_line - above;
  if (upper) upper->bottom = upper->baseline + below;
  return gap >= 0;
}

// A missing or closed band counts as no neighbour, so the result is then true and the other line
// gets its full zone.
bool share_line_gap(const SKEW_ROW* lower, const SKEW_ROW* upper) {
  const auto current = [](const SKEW_ROW* band) { return band && band->current ? &line_of(*band) : nullptr; };
  return share_gap(current(lower), current(upper));
}

// Starts each line from its full zone, so that nothing remains of an earlier sharing, then shares
// with those lines of the neighbouring bands that overlap it sideways. This also writes the facing
// edge of the neighbour's zone.
void share_band_gaps(const SKEW_ROW& band, const SKEW_ROW* above, const SKEW_ROW* below) {
  const auto overlap = [](const BK_LINE& a, const BK_LINE& b) { return a.left < b.right && b.left < a.right; };
  for (const TEXT_LINE* text_line : band.lines) {
    BK_LINE& line = *bk_line_of(*text_line);
    share_gap(&line, nullptr);
    share_gap(nullptr, &line);
    if (above) {
      for (const TEXT_LINE* other : above->lines) {
        if (overlap(line, *bk_line_of(*other))) share_gap(&line, bk_line_of(*other));
      }
    }
    if (below) {
      for (const TEXT_LINE* other : below->lines) {
        if (overlap(line, *bk_line_of(*other))) share_gap(bk_line_of(*other), &line);
      }
    }
  }
}

/// How many rows of pixels a group and the last one of its line share.
double common_rows(const CHAR_GROUP& group, const CHAR_GROUP& last) {
  // The result comes to the lesser of the two heights minus the distance between the tops, and at
  // least 0. A group at 100 to 110 beside a last one at 95 to 120 has its end set to 105 and
  // scores 5, though all its 10 rows lie within the other.
  const int end = group.band_height() < last.band_height() ? group.band_bottom + last.band_top - group.band_top
                                                           : last.band_height() + group.band_top;
  return std::max(0, std::min({group.band_bottom, last.band_bottom, static_cast<int16_t>(end)}) -
                         std::max(group.band_top, last.band_top));
}

// of_first leaves out the test of sideways distance, which assign_first() makes in its own way;
// of_first and of_others take off for what sticks out of the line, and none does not.
enum class Tolerance { of_first, of_others, none };

/// How well a group fits a line, in pixels of its height.
double line_gain(const SKEW_ROW& band, const BK_LINE& line, const CHAR_GROUP& group, int reach, Tolerance tolerance) {
  const I2BOX& box = group.box;
  if (tolerance != Tolerance::of_first && (box.left > line.right + reach || box.right < line.left - reach)) return 0;
  const bool is_letter = group_is_complex_alnum(group);
  // Top line and baseline are held as heights at x = 0, so the slope times x brings them to where
  // the group stands.
  const double shift = box.left * line.slope;
  // Marks that are less than half as high as the line, such as accents and commas, may lie
  // anywhere in its zone; the rest is measured against the line's body.
  const bool takes_zone = !is_letter && line.mean_height > 2 * group.band_height();
  const double low = shift + (takes_zone ? line.top : std::max(line.top, line.top_line));
  const double high = shift + (takes_zone ? line.bottom : std::min(line.bottom, line.baseline));
  double overlap = std::min<double>(box.bottom, high) - std::max<double>(box.top, low);
  // A letter that misses the line keeps its negative overlap, which counts against it; other
  // groups just gain nothing.
  if (!is_letter) overlap = std::max(overlap, 0.0);
  double inside = std::min<double>(group.band_bottom, high) - std::max<double>(group.band_top, low);
  if (tolerance != Tolerance::none) {
    // Sticking out above costs four times as much as hanging below, where descenders are to be
    // expected. A letter at 104 to 126, its band the same, in a line at 100 to 120 has 16 inside,
    // less 6 / 8, which with the overlap of 16 makes 31.25.
    inside -= kStep * std::max(group.band_bottom - high, 0.0) + 0.5 * std::max(low - group.band_top, 0.0);
  }
  const CHAR_GROUP* last = band.last_group;
  const bool is_near = last && box.left <= last->box.right + reach && last->box.left <= box.right + reach;
  return inside + overlap + (is_near ? common_rows(group, *last) : 0);
}

/// The line of a band that a group fits best, from the current one on.
TEXT_LINE* choose_line(const SKEW_ROW& band, const CHAR_GROUP& group, int reach, Tolerance tolerance, double& gain) {
  const I2BOX& box = group.box;
  // The walk goes forward from the current line, so it suits a sweep to the right. A sweep to the
  // left starts at the last line and gets back through the look at the previous one, one line at a
  // time.
  TEXT_LINE* line = band.current;
  while (bk_line_of(*line)->right < box.left + reach && band.lines.next_of(line)) line = band.lines.next_of(line);
  gain = line_gain(band, *bk_line_of(*line), group, reach, tolerance);
  // Only a line higher than the group is marked down. For a group 15 high, a gain of 20 in a line
  // of mean height 40 counts as -5, and a gain of 12 in one of 18 counts as 9, so the second is
  // chosen although the gain reported falls to 12.
  const auto misfit = [&group](const TEXT_LINE& of) {
    return std::max(bk_line_of(of)->mean_height - group.band_height(), 0.0);
  };
  TEXT_LINE* chosen = line;
  TEXT_LINE* next = band.lines.next_of(line);
  TEXT_LINE* previous = band.lines.previous_of(line);
  if (next && box.right + reach <= bk_line_of(*next)->left) next = nullptr;
  if (previous && box.left - reach >= bk_line_of(*previous)->right) previous = nullptr;
  for (TEXT_LINE* other : {next, previous}) {
    if (!other) continue;
    const double its = line_gain(band, *bk_line_of(*other), group, reach, Tolerance::of_others);
    if (its - misfit(*other) <= gain - misfit(*chosen)) continue;
    chosen = other;
    gain = its;
  }
  return chosen;
}

Tolerance tolerance_in(BandPass pass) { return pass == BandPass::rightwards ? Tolerance::none : Tolerance::of_others; }

// The first pass looks at the current line alone. The later ones choose among lines just as add()
// does, so the gain found here belongs to the line that the group will join.
double band_gain(const SKEW_ROW& band, const CHAR_GROUP& group, int reach, BandPass pass) {
  if (pass == BandPass::first) return line_gain(band, line_of(band), group, reach, Tolerance::of_first);
  double gain = 0;
  choose_line(band, group, reach, tolerance_in(pass), gain);
  return gain;
}

/// Whether one of two characters of like height stands above the other.
bool are_stacked(const I2BOX& a, const I2BOX& b) {
  constexpr int kMostTimesHigher = 2;
  const auto [lower, higher] = std::minmax({a.height(), b.height()});
  // The overlap is negative where there is a gap. Heights of 24 and 20 with a gap of 5 count as
  // stacked, since 5 is more than 24 / 8 and 24 no more than twice 20.
  return -a.v_overlap(b) > kStep * a.height() && higher <= kMostTimesHigher * lower;
}

}  // namespace

// output() takes its lines out of the list first, so those given to the region are no longer here.
SKEW_ROW::~SKEW_ROW() { textline_list_clear(lines); }

// The reach depends on the typical height, so the finder is filled, and the parts joined where the
// mode asks for it, before the reach is worked out.
RowBands::RowBands(POLY_REGN& region, int resolution)
    : region_(region), finder_(region.box, resolution), bands_(finder_.rows), reach_([&] {
        BK_REGN& figures = blocking_of(region);
        figures.size_hint = finder_.fill(region.groups);
        figures.min_height = finder_.min_height;
        if (line_finder_mode) finder_.merge_parts();
        return kReach * finder_.typical_height;
      }()) {}

// The slope is set before the group is added, so that it is fitted at the present skew. The new
// line must also be the current one by then, because the first pass adds to that without choosing.
void RowBands::start_line(SKEW_ROW& band, CHAR_GROUP* group) {
  auto* text_line = new TEXT_LINE;
  text_line->region = &region_;
  text_line->blocking_record = std::make_unique<BK_LINE>(text_line);
  bk_line_of(*text_line)->slope = skew_;
  band.lines.append_at_end(text_line);
  band.current = text_line;
  add(band, group, BandPass::first);
}

// Expects the group to be out of its cell's list already. Making the chosen line current is what
// moves a band along during a sweep.
void RowBands::add(SKEW_ROW& band, CHAR_GROUP* group, BandPass pass) {
  if (pass != BandPass::first) {
    double gain = 0;
    band.current = choose_line(band, *group, reach_, tolerance_in(pass), gain);
  }
  line_add_component_fitted(line_of(band), group,
                            {group_is_complex_alnum(*group), finder_.min_height, finder_.max_height});
  band.last_group = group;
}

RowBands::Match RowBands::find_band(const CHAR_GROUP& group, int row, BandPass pass) const {
  Match match;
  const auto gain_of = [&](int at) {
    const SKEW_ROW* band = bands_[at].get();
    return band && band->current ? std::optional(band_gain(*band, group, reach_, pass)) : std::nullopt;
  };
  const auto take = [&](int at, double gain, bool is_known) {
    match.band = bands_[at].get();
    match.gain = gain;
    match.row = is_known ? at : -1;
  };
  // The group's own row comes first, so a band elsewhere must do strictly better to win.
  if (const auto gain = gain_of(row); gain && *gain > 0) take(row, *gain, true);
  const int rows = std::max(group.band_height(), finder_.typical_height) * kRowsTried / kFinderCell + 1;
  for (const int step : {-1, 1}) {
    SKEW_ROW*& beside = step < 0 ? match.above : match.below;
    for (int k = 1, better = 0; k <= rows; ++k) {
      const int at = row + step * k;
      if (at < 0 || at >= finder_.rows) break;
      const auto gain = gain_of(at);
      if (!gain) continue;
      if (*gain <= match.gain) {
        // The first band that does no better ends the search on this side and is kept as the
        // neighbour, which settle() needs. Rows without a current line are passed over.
        beside = bands_[at].get();
        break;
      }
      // The row is noted only for the first improvement on a side. After a second one it is -1,
      // and neither settle() nor assign_first() will then move the band.
      take(at, *gain, ++better == 1);
    }
  }
  // A group 40 high needs a gain of at least 5; one under 16 high still needs 1.
  if (match.gain < std::max(1, group.band_height() / kLeastMatch)) match.band = nullptr;
  return match;
}

/// Answers the band that took the group; null when it stays in its list.
SKEW_ROW* RowBands::assign(DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group, BandPass pass) {
  const int row = finder_.row_of(group->box.centre().y);
  const Match match = find_band(*group, row, pass);
  // In the leftwards manner a group can join a line but not begin one; it stays in its list for a
  // later pass.
  if (!match.band) return pass == BandPass::leftwards ? nullptr : start_line_in_row(groups, group, row);
  if (pass == BandPass::first) return assign_first(groups, group, match, row);
  groups.remove(group);
  add(*match.band, group, pass);
  return match.band;
}

/// Null when another line runs through the row.
SKEW_ROW* RowBands::start_line_in_row(DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group, int row) {
  std::unique_ptr<SKEW_ROW>& band = bands_[row];
  // A closed band may be used again: the new line is appended behind its finished ones.
  if (band && band->current) return nullptr;
  if (!band) band = std::make_unique<SKEW_ROW>();
  groups.remove(group);
  start_line(*band, group);
  return band.get();
}

/// While the slope is unknown, a far group that fits badly rather begins a line of its own.
SKEW_ROW* RowBands::assign_first(DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group, const Match& match, int row) {
  SKEW_ROW& band = *match.band;
  BK_LINE& line = line_of(band);
  const int half = group->band_height() / 2, gap = group->box.left - line.right;
  const bool is_letter = group_is_complex_alnum(*group);
  const bool is_far = gap > reach_ && (line.alnum_count == 0 || half > match.gain);
  // Half the reach is enough to part letters of unlike size. For a letter 20 high, half is 10, so
  // a line of mean height under 10 or over 40 counts as other text, as does a gain below 10.
  const bool is_other_text =
      is_letter && 2 * gap > reach_ && (half > match.gain || half > line.mean_height || line.mean_height > 4 * half);
  const bool starts_line = is_far || is_other_text;
  if (!starts_line && is_letter && are_stacked(group->box, band.last_group->box)) {
    // They belong to two lines, and the band can follow only one of them.
    CHAR_GROUP* last = band.last_group;
    // The new group is the lower one: the last group begins a fresh line in this band, and the new
    // one tries its own row. If that row is taken it stays in its list, though the last group has
    // moved.
    if (group->box.top > last->box.top) {
      line_remove_component(line, last);
      start_line(band, last);
      return start_line_in_row(groups, group, row);
    }
    if (match.row >= 0 && match.row != row && !bands_[row]) {
      line_remove_component(line, last);
      // The new group is the upper one: the whole band moves to its row, and a new band in the old
      // row begins with the last group. The reference `band` still holds, because only the owning
      // pointer changes its slot.
      bands_[row] = std::exchange(bands_[match.row], std::make_unique<SKEW_ROW>());
      start_line(*bands_[match.row], last);
      groups.remove(group);
      start_line(band, group);
      return &band;
    }
  }
  groups.remove(group);
  if (starts_line) {
    start_line(band, group);
  } else {
    add(band, group, BandPass::first);
  }
  settle(match, *group, row);
  return &band;
}

/// Closes neighbours that the line has reached, and lets the band follow the text to its row.
void RowBands::settle(const Match& match, const CHAR_GROUP& group, int row) {
  SKEW_ROW& band = *match.band;
  const auto close = [&](SKEW_ROW* other, bool shares) {
    // Closes a neighbour only for a line just begun whose body overlaps the neighbour's, and only
    // if that one ended more than the reach to the left. The zones have been shared by then in any
    // case.
    if (shares || !other || !other->current || line_of(band).member_count != 1) return;
    if (group.box.left > line_of(*other).right + reach_ && other->current == other->lines.back()) {
      other->current = nullptr;
    }
  };
  close(match.above, share_line_gap(&band, match.above));
  close(match.below, share_line_gap(match.below, &band));
  if (match.row < 0 || match.row == row) return;
  // The band stops short of the first occupied slot, so it cannot pass another band and upset
  // their order. From row 10 towards an occupied row 13 it gets to 12.
  const int step = row > match.row ? 1 : -1;
  int at = match.row;
  while (at != row && !bands_[at + step]) at += step;
  if (at != match.row) bands_[at] = std::move(bands_[match.row]);
}

SkewEstimate RowBands::estimate_skew() {
  constexpr int kFewestGroups = 5, kShortLine = 300, kLeastWeight = 1000;
  double offset = 0, line_offset = 0;  // how far the text has sunk, and how much of it the lines know
  int start = INT_MIN, end = finder_.box.left, refreshed = end, single = 0, count = 0;
  const auto follow = [&](DLIST<CHAR_GROUP>& groups, CHAR_GROUP* group) {
    const SKEW_ROW* band = assign(groups, group, BandPass::first);
    const int x = group->box.left;
    // Across a wide gap the offset grows with the distance, so that the slope it stands for stays
    // the same. With start 100, end 300 and the next group at 500 it doubles.
    if (start != INT_MIN && x - end > finder_.typical_height && end - start > finder_.typical_height) {
      offset *= static_cast<double>(x - start) / (end - start);
    }
    end = std::max(end, x);
    ++count;
    if (!band) return;
    const BK_LINE& line = line_of(*band);
    if (line.member_count == 1) {
      ++single;
      if (start == INT_MIN) start = end;
    } else if (x + finder_.typical_height >= end) {
      // Narrow groups and many lines make each sample count for less. With a typical height of 20,
      // a width of 10 and 3 lines begun, the share is 1/5. Groups well behind the front are not
      // sampled.
      const int divisor = finder_.typical_height / std::max(group->box.width(), 1) + single;
      const double share = 1.0 / std::max(divisor, 1);
      offset = (group->band_bottom - line.baseline - line_offset) * share + (1 - share) * offset;
    }
  };
  for (int column = 0; column < finder_.columns; ++column) {
    end_if_cancelled();
    for (int row = 0; row < finder_.rows; ++row) {
      FinderGroups& cell = finder_.groups(column, row);
      for (DLIST<CHAR_GROUP>* groups : {&cell.normal, &cell.pieces, &cell.big}) {
        for (CHAR_GROUP* group = groups->front(); group;) {
          // Fetched beforehand, since following a group may take it out of this list.
          CHAR_GROUP* next = groups->next_of(group);
          if (groups != &cell.big || group_is_complex_alnum(*group)) follow(*groups, group);
          group = next;
        }
      }
    }
    const bool is_last = column + 1 == finder_.columns;
    if (start == INT_MIN || end - start <= kRefreshStep || count < kFewestGroups) continue;
    if (!is_last && end - refreshed <= kRefreshStep) continue;
    // The offset is measured from the middle of the stretch, hence the factor 2. With start 100,
    // end 700 and a slope of 0.01, text at 700 lies 7 below the baseline at x = 0; the lines
    // account for 4 of it, and the 3 left give 2 * 3 / 600 = 0.01 again.
    skew_ = 2 * offset / (end - start);
    line_offset = (start + end) * skew_ / 2;
    apply_skew(skew_);
    refreshed = end;
  }
  double weight = 0;
  for (const std::unique_ptr<SKEW_ROW>& band : bands_) {
    if (!band) continue;
    for (const TEXT_LINE* text_line : band->lines) {
      const BK_LINE& line = *bk_line_of(*text_line);
      // Twenty members with widths adding up to 400 give 2000 and count; a sum of 300 or less
      // gives nothing, however many the members.
      const double own = static_cast<double>(line.width_sum - kShortLine) * line.member_count;
      if (own >= kLeastWeight) weight += own;
    }
  }
  return {skew_, weight};
}

// The new slope shifts top lines and baselines, so the zones between current lines are shared anew
// from top to bottom. The last call gives the lowest line its full room below.
void RowBands::apply_skew(double skew) {
  skew_ = skew;
  const SKEW_ROW* above = nullptr;
  for (const std::unique_ptr<SKEW_ROW>& band : bands_) {
    if (!band) continue;
    for (const TEXT_LINE* line : band->lines) line_set_slope(*bk_line_of(*line), skew);
    if (!band->current) continue;
    share_line_gap(band.get(), above);
    above = band.get();
  }
  share_line_gap(nullptr, above);
}

int RowBands::split_and_merge() {
  int splits = 0;
  for (const std::unique_ptr<SKEW_ROW>& band : bands_) {
    if (!band) continue;
    for (TEXT_LINE* line = band->lines.front(); line; line = band->lines.next_of(line)) {
      std::unique_ptr<TEXT_LINE> rest = split_line_at_gap(*bk_line_of(*line), reach_ / 2, finder_.min_height);
      if (!rest) continue;
      rest->region = &region_;
      // The rest goes right behind its line, so the loop comes to it next and can split it again.
      DLIST_ITERATOR<TEXT_LINE>(band->lines, line).append_after(rest.release());
      ++splits;
    }
  }
  for (int row = 0; row < finder_.rows; ++row) splits += split_low_lines(row);
  for (int row = 0; row < finder_.rows; ++row) merge_lines(row);
  order_bands();
  return splits;
}

/// What hangs below a line gets a line in the row of cells where it stands, or the nearest free one.
int RowBands::split_low_lines(int row) {
  int splits = 0;
  if (!bands_[row]) return splits;
  for (TEXT_LINE* line = bands_[row]->lines.front(); line; line = bands_[row]->lines.next_of(line)) {
    std::unique_ptr<TEXT_LINE> low = split_low_members(*bk_line_of(*line), finder_.min_height, finder_.max_height);
    if (!low) continue;
    low->region = &region_;
    const BK_LINE& its = *bk_line_of(*low);
    // The middle of the low line at its left end picks the row. From there the search goes up to
    // the row of the parent line, then down past all occupied ones; if none is free, the low line
    // stays in the parent's band.
    int at = finder_.row_of(static_cast<int>((its.baseline + its.top_line) / 2 + its.slope * its.left));
    while (at > row && bands_[at]) --at;
    while (at < finder_.rows && bands_[at]) ++at;
    SKEW_ROW* band = bands_[row].get();
    if (at < finder_.rows) {
      bands_[at] = std::make_unique<SKEW_ROW>();
      band = bands_[at].get();
    }
    band->lines.append_at_end(low.release());
    ++splits;
  }
  return splits;
}

/// Joins the lines that go on in one another, in this row or those below.
void RowBands::merge_lines(int row) {
  if (!bands_[row]) return;
  for (TEXT_LINE* text_line : bands_[row]->lines) {
    BK_LINE& line = *bk_line_of(*text_line);
    for (int at = row; at < finder_.rows; ++at) {
      if (!bands_[at]) continue;
      DLIST<TEXT_LINE>& lines = bands_[at]->lines;
      bool is_near = false;
      for (TEXT_LINE* other = lines.front(); other;) {
        TEXT_LINE* next = lines.next_of(other);
        BK_LINE& its = *bk_line_of(*other);
        // Top lines and baselines must both agree. Mean heights of 24 and 32 allow a difference of
        // less than 9 pixels.
        const double limit = kSameLine * std::min(line.mean_height, its.mean_height);
        const bool is_level =
            std::abs(line.top_line - its.top_line) < limit && std::abs(line.baseline - its.baseline) < limit;
        const bool touches = its.left - reach_ <= line.right && line.left - reach_ <= its.right;
        is_near = is_near || its.top_line - line.top_line < 2 * line.mean_height;
        // The next line of the same band needs no contact: being level is enough, however wide the
        // gap.
        if (other != text_line && is_level && (touches || other == lines.next_of(text_line))) {
          line_merge(line, its, finder_.max_height);
          lines.remove(other);
          delete other;
          refit_line(line, finder_.min_height);
        }
        other = next;
      }
      // Ends at the first band with no line that starts less than two mean heights below this
      // one's top.
      if (!is_near) break;
    }
  }
}

// Merging can leave bands without lines, and these are dropped here. Zones are shared only once
// the order is final, because sharing depends on who the neighbours are.
void RowBands::order_bands() {
  std::vector<int> kept;
  for (int row = 0; row < finder_.rows; ++row) {
    if (!bands_[row]) continue;
    SKEW_ROW& band = *bands_[row];
    band.top = INT_MAX;
    band.baseline = INT_MIN;
    for (TEXT_LINE* text_line = band.lines.front(); text_line;) {
      TEXT_LINE* next = band.lines.next_of(text_line);
      const BK_LINE& line = *bk_line_of(*text_line);
      if (line.members.empty()) {
        band.lines.remove(text_line);
        delete text_line;
      } else {
        band.top = std::min(band.top, line.top_line);
        band.baseline = std::max(band.baseline, line.baseline);
      }
      text_line = next;
    }
    if (band.lines.empty()) {
      bands_[row].reset();
      continue;
    }
    if (!kept.empty()) {
      const SKEW_ROW& above = *bands_[kept.back()];
      // Twice the middle heights are compared. The swap exchanges slots, so the higher band gets
      // the earlier row and the lower one is compared with the next band.
      if (above.top + above.baseline > band.top + band.baseline) std::swap(bands_[kept.back()], bands_[row]);
    }
    kept.push_back(row);
  }
  for (std::size_t i = 0; i < kept.size(); ++i) {
    share_band_gaps(*bands_[kept[i]], i > 0 ? bands_[kept[i - 1]].get() : nullptr,
                    i + 1 < kept.size() ? bands_[kept[i + 1]].get() : nullptr);
  }
}

void RowBands::assign_cells(BandPass pass) {
  const bool goes_left = pass == BandPass::leftwards;
  for (const std::unique_ptr<SKEW_ROW>& band : bands_) {
    if (!band) continue;
    // This also reopens the bands closed in the first pass. The last group is forgotten, since it
    // stood at the other end of the sweep.
    band->current = goes_left ? band->lines.back() : band->lines.front();
    band->last_group = nullptr;
  }
  for (int i = 0; i < finder_.columns; ++i) {
    end_if_cancelled();
    for (int row = 0; row < finder_.rows; ++row) {
      FinderGroups& cell = finder_.groups(goes_left ? finder_.columns - 1 - i : i, row);
      for (DLIST<CHAR_GROUP>* groups : {&cell.normal, &cell.big, &cell.small, &cell.tiny}) {
        for (CHAR_GROUP* group = groups->front(); group;) {
          CHAR_GROUP* next = groups->next_of(group);
          // Tiny groups are handled the leftwards way in both sweeps, so a speck cannot begin a
          // line.
          assign(*groups, group, groups == &cell.tiny ? BandPass::leftwards : pass);
          group = next;
        }
      }
    }
  }
}

// The leftward sweep only adds to lines that exist. The rightward one tries what is left without
// the deduction for sticking out, and lets normal, big and small groups begin lines. The skew is
// for those new lines; the others keep their slope.
void RowBands::assign_rest(double skew) {
  skew_ = skew;
  assign_cells(BandPass::leftwards);
  assign_cells(BandPass::rightwards);
}

void RowBands::output() {
  for (const std::unique_ptr<SKEW_ROW>& band : bands_) {
    if (!band) continue;
    while (TEXT_LINE* line = band->lines.pop_front()) {
      // Empty members go before the refit, so that they have no part in it.
      line_drop_empty_members(*bk_line_of(*line));
      refit_line(*bk_line_of(*line), finder_.min_height);
      region_.text_lines.append_at_end(line);
    }
  }
  finder_.output(region_.loose_groups);
}

}  // namespace tevk
