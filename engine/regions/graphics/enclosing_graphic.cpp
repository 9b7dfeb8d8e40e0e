#include "engine/regions/graphics/enclosing_graphic.h"

#include <algorithm>
#include <climits>
#include <optional>

#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/text_tests.h"
#include "engine/regions/outlines/line_cutting.h"
#include "engine/regions/outlines/sibling_trimming.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD polygon_max_margin{100};
INT_THRESHOLD polygon_container_gap{50};  // nearer graphics enclose a region

/// The room on one side of a region, up to its neighbour's lines there. On the right all coordinates count negative, so
/// that one rule holds for both sides.
class SideGap {
 public:
  enum Side { left, right };
  explicit SideGap(Side side) : side_(side) {}

  void add(const I2BOX& line, const I2BOX& other) {
    gap_ = std::min(gap_, own_edge(line) - other_edge(other));
    own_ = std::min(own_, own_edge(line));
    other_ = std::max(other_, other_edge(other));
  }
  /// Lines just above and below count too, when they don't end much nearer to the other region.
  void add_own_neighbour(const I2BOX& line) {
    if (own_edge(line) < own_ && own_ - own_edge(line) < gap_) own_ = own_edge(line);
  }
  void add_other_neighbour(const I2BOX& line) {
    if (other_edge(line) > other_ && other_edge(line) - other_ < gap_) other_ = other_edge(line);
  }
  int margin() const {
    constexpr int kBorder = 2;
    return std::min<int>(polygon_max_margin, std::max(std::min(own_ - other_, gap_), kBorder) - kBorder);
  }

 private:
  int own_edge(const I2BOX& box) const { return side_ == left ? box.left : -box.right; }
  int other_edge(const I2BOX& box) const { return side_ == left ? box.right : -box.left; }

  Side side_;
  int gap_ = SHRT_MAX;  // the smallest between two lines
  int own_ = SHRT_MAX;
  int other_ = -SHRT_MAX;
};

/// The lines next to the rows that two regions share.
struct RowNeighbours {
  std::optional<I2BOX> above;
  std::optional<I2BOX> below;
};

/// Measures a region's lines against those of a neighbour, which are cut to the same rows on the way.
class NeighbourLines {
 public:
  NeighbourLines(const POLY_REGN& region, POLY_REGN& neighbour, const BlockingPage& page)
      : region_(region), neighbour_(neighbour), page_(page), is_settled_(!neighbour.test_flags(RegionFlag::trimming)) {}

  /// False when the neighbour encloses the region so closely that nothing else needs to be known.
  bool measure() {
    neighbour_.text_lines.sort(compare_lines);
    if (is_settled_ && is_drawn(neighbour_)) cut_lines_at_text(neighbour_, region_.text_lines);
    bool has_met = false;
    for (const TEXT_LINE* line : region_.text_lines) {
      if (line->box.v_overlap(neighbour_.box) > 0) {
        has_met = true;
        if (!measure_line(line->box)) return false;
      } else if (!has_met) {
        own_.above = line->box;
      } else if (!own_.below) {
        own_.below = line->box;
      }
    }
    if (has_met) add_neighbours();
    return true;
  }

  int left_margin() const { return left_.margin(); }
  int right_margin() const { return right_.margin(); }
  bool lines_meet() const { return lines_meet_; }

  /// Keeps the lines of both regions apart by the margins.
  void limit_lines() const {
    for (TEXT_LINE* line : region_.text_lines) {
      if (line->box.v_overlap(neighbour_.box) <= 0) continue;
      for (TEXT_LINE* other : neighbour_.text_lines) {
        if (other->box.top >= line->box.bottom) break;
        if (shares_rows(line->box, other->box)) limit(*line, *other);
      }
    }
  }

 private:
  static bool shares_rows(const I2BOX& line, const I2BOX& other) {
    return other.v_overlap(line) > 0 && other.left < other.right;
  }
  bool has_content() const { return neighbour_.is_graphic() || neighbour_.region_type == NONBOX_REGN; }

  bool measure_line(const I2BOX& line) {
    const TEXT_LINE* other = neighbour_.text_lines.front();
    while (other && other->box.top < line.bottom) {
      const I2BOX box = other->box;
      if (box.bottom <= line.top) others_.above = box;
      const bool runs_across = box.left < line.left && line.right < box.right;
      if (shares_rows(line, box) && runs_across && has_content()) {
        if (!make_room_for(line)) return false;
        last_other_ = box;
        other = first_line_behind(box.top_left());
        continue;
      }
      if (shares_rows(line, box)) compare(line, box);
      other = neighbour_.text_lines.next_of(other);
    }
    if (other) others_.below = other->box;
    return true;
  }

  /// Parts the neighbour's content around a line that stands in a gap of it. False when the line belongs to the
  /// content.
  bool make_room_for(const I2BOX& line) {
    end_if_cancelled();
    const ColumnRun run = column_free_run(neighbour_, line.centre());
    if (region_.region_type == TEXT_REGN && neighbour_.region_type != NONBOX_REGN &&
        column_text_absorbable(neighbour_, line.centre().x, run, page_)) {
      return false;
    }
    split_lines_at_column(neighbour_, line, run);
    return true;
  }

  const TEXT_LINE* first_line_behind(I2COORD place) const {
    const TEXT_LINE* line = neighbour_.text_lines.front();
    while (line && (line->box.top < place.y || (line->box.top == place.y && line->box.left <= place.x))) {
      line = neighbour_.text_lines.next_of(line);
    }
    return line;
  }

  void compare(const I2BOX& line, const I2BOX& other) {
    last_other_ = other;
    if (other.left < line.left) left_.add(line, other);
    if (other.right > line.right) right_.add(line, other);
    if (other.left < line.left || other.right > line.right) return;
    const int common = other.v_overlap(line);
    lines_meet_ |= common > other.height() / 2 || common > line.height() / 2 || common > polygon_container_gap;
  }

  void add_neighbours() {
    for (SideGap* side : {&left_, &right_}) {
      if (own_.above) side->add_own_neighbour(*own_.above);
      if (own_.below) side->add_own_neighbour(*own_.below);
      if (!last_other_) continue;
      if (others_.above) side->add_other_neighbour(*others_.above);
      if (others_.below) side->add_other_neighbour(*others_.below);
    }
  }

  void limit(TEXT_LINE& line, TEXT_LINE& other) const {
    const auto lower = [](int16_t& limit, int end, int most) {
      limit = static_cast<int16_t>(std::min<int>(limit, std::max(end, most)));
    };
    const auto raise = [](int16_t& limit, int end, int least) {
      limit = static_cast<int16_t>(std::max<int>(limit, std::min(end, least)));
    };
    const I2BOX &a = line.box, &b = other.box;
    if (a.right < b.right) lower(line.outer_right, a.right, b.left - right_margin());
    if (a.left > b.left) raise(line.outer_left, a.left, b.right + left_margin());
    if (!is_settled_) return;
    if (a.right > b.right) lower(other.outer_right, b.right, a.left - left_margin());
    if (a.left < b.left) raise(other.outer_left, b.left, a.right + right_margin());
  }

  const POLY_REGN& region_;
  POLY_REGN& neighbour_;
  const BlockingPage& page_;
  const bool is_settled_;  // the neighbour's lines may change

  SideGap left_{SideGap::left};
  SideGap right_{SideGap::right};
  bool lines_meet_ = false;  // one above the other, with more than a few common rows
  RowNeighbours own_;
  RowNeighbours others_;
  std::optional<I2BOX> last_other_;
};

/// Whether a graphic has lines above and below a box.
bool reaches_round(const POLY_REGN& graphic, const I2BOX& box) {
  bool has_above = false, has_below = false;
  for (const TEXT_LINE* line : graphic.text_lines) {
    if (line->box.h_overlap(box) <= 0) continue;
    has_above |= line->box.bottom <= box.top;
    has_below |= line->box.top >= box.bottom;
  }
  return has_above && has_below;
}

}  // namespace

POLY_REGN* find_enclosing_graphic(POLY_REGN& region, Neighbourhood& neighbourhood, const BlockingPage& page) {
  const bool can_be_enclosed = region.is_graphic() || region.region_type == TEXT_REGN;
  POLY_REGN* nearest = nullptr;
  int least_margin = SHRT_MAX;
  for (POLY_REGN* neighbour : neighbourhood.of(region)) {
    if (!neighbour->box.overlaps(region.box)) continue;
    NeighbourLines lines(region, *neighbour, page);
    if (!lines.measure()) return neighbour;
    lines.limit_lines();
    if (!neighbour->is_graphic() || !can_be_enclosed) continue;

    const int margin = lines.lines_meet() ? 0 : std::min(lines.left_margin(), lines.right_margin());
    const bool encloses = !nearest && neighbour->box.contains(region.box) && reaches_round(*neighbour, region.box);
    if (lines.lines_meet() || encloses || (margin < polygon_container_gap && margin < least_margin)) {
      nearest = neighbour;
      least_margin = margin;
    }
  }
  return nearest;
}

}  // namespace tevk
