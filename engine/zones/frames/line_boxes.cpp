/*
 * Finds the rectangles that printed lines enclose, and tells how their borders are made. The
 * search pairs line ends into corners and corners into boxes, and keeps a box when its four sides
 * are covered well enough. A second pass looks for boxes with one side that lines don't cover, and
 * counts the ink in the image there instead. Each pass reduces its finds to the smallest box at a
 * corner, and boxes from the first pass take precedence. Nearness is measured with a tolerance
 * taken from the resolution of kOcrImage, which the page must have.
 */
#include "engine/zones/frames/line_boxes.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>

#include "engine/lines/page/line_course.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// How far lines may end from a corner, and the two of a double border lie apart.
int tolerance(const CPage& page) { return page.GetImage(kOcrImage)->x_resolution() / 20; }

bool is_broken(const RLINE& line) { return line.style == PageLineStyle::Dotted || line.style == PageLineStyle::Dashed; }

/// What lines there are along one side of a box.
struct SideCover {
  int covered = 0;       // pixels, by all lines together
  bool goes_on = false;  // beyond a corner
};

// Clips each line near the side to the corners and measures the union of the stretches, so that
// the two of a double line don't count twice. Lines wholly beyond a corner are passed over, but
// one that covers part of the side and overshoots by more than the tolerance sets goes_on.
SideCover cover_of(const std::vector<RLINE>& lines, const I2BOX& box, Axis axis, int step, int tolerance) {
  const int side = side_towards(box, cross_axis(axis), step);
  const int low = low_side(box, axis), high = high_side(box, axis);
  std::vector<std::pair<int, int>> stretches;
  SideCover cover;
  for (const RLINE& line : lines) {
    if (line.is_vertical() != (axis == Axis::vertical)) continue;
    const LineCourse course = course_of(line, axis);
    if (std::abs(course.side_from - side) > tolerance || course.from >= high || course.to <= low) continue;
    cover.goes_on |= course.from < low - tolerance || course.to > high + tolerance;
    stretches.emplace_back(std::max(course.from, low), std::min(course.to, high));
  }
  std::ranges::sort(stretches);
  // Needs the stretches sorted: the side is accounted for up to `end`. With 0 to 60 and 50 to 100,
  // the second adds only 100 - 60 = 40, so 100 pixels are covered and not 110.
  int end = low;
  for (const auto& [from, to] : stretches) {
    cover.covered += std::max(0, to - std::max(from, end));
    end = std::max(end, to);
  }
  return cover;
}

/// How much of a box's side is drawn on the image.
double ink_on_side(const CImage& image, const I2BOX& box, Axis axis, int step) {
  constexpr int kReach = 3;  // pixels that lines may lie off
  const int side = side_towards(box, cross_axis(axis), step), low = low_side(box, axis), high = high_side(box, axis);
  int inked = 0;
  for (int place = low; place < high; ++place) {
    bool has_ink = false;
    // A place counts once, however many of the seven pixels across the side are set, so a thick
    // line gives no more than a thin one.
    for (int y = side - kReach; y <= side + kReach; ++y) {
      has_ink |= (axis == Axis::horizontal ? image.GetPixel(place, y) : image.GetPixel(y, place)) != 0;
    }
    inked += has_ink;
  }
  return static_cast<double>(inked) / (high - low);
}

bool share_sides(const tagRECT& a, const tagRECT& b, int tolerance) {
  return std::abs(a.left - b.left) <= tolerance && std::abs(a.top - b.top) <= tolerance &&
         std::abs(a.right - b.right) <= tolerance && std::abs(a.bottom - b.bottom) <= tolerance;
}

class BoxSearch {
 public:
  explicit BoxSearch(const CPage& page) : image_(*page.GetImage(kOcrImage)), tolerance_(tolerance(page)) {
    for (const RLINE& line : page.Lines()) {
      if (line.style != PageLineStyle::FrameEdge) lines_.push_back(line);
    }
  }

  std::vector<tagRECT> find() {
    constexpr std::size_t kMostCorners = 300;  // more are squared paper, or a drawing
    find_corners();
    // The limit holds for each kind of corner by itself. 300 paired with 300 already make 90000
    // candidates on one diagonal. Beyond it nothing is found, not even open boxes.
    if (std::ranges::any_of(corners_, [](const auto& corners) { return corners.size() > kMostCorners; })) return {};
    for (const auto& [left, top] : corners_[kTopLeft]) {
      for (const auto& [right, bottom] : corners_[kBottomRight]) try_box({left, top, right, bottom});
    }
    // The other diagonal finds boxes whose top left or bottom right corner is missing. Pairs that
    // lie the wrong way round have a negative width or height, and try_box refuses them.
    for (const auto& [right, top] : corners_[kTopRight]) {
      for (const auto& [left, bottom] : corners_[kBottomLeft]) try_box({left, top, right, bottom});
    }
    std::vector<tagRECT> boxes = smallest_boxes();
    // smallest_boxes reads drawn_, so the first boxes must go before the open ones are collected.
    drawn_.clear();
    for (const Axis axis : {Axis::horizontal, Axis::vertical}) try_open_boxes(axis);
    for (const tagRECT& box : smallest_boxes()) {
      if (std::ranges::none_of(boxes, [&](const tagRECT& known) { return share_corner(box, known); })) {
        boxes.push_back(box);
      }
    }
    return boxes;
  }

 private:
  enum Corner { kTopLeft, kTopRight, kBottomLeft, kBottomRight };

  // A corner is where an end of a level line and an end of an upright one nearly meet, so a line
  // that ends at the middle of another makes none. It gets the x of the upright and the y of the
  // level line, so that the sides of boxes lie on the lines.
  void find_corners() {
    for (const RLINE& level : lines_) {
      if (level.is_vertical()) continue;
      for (const RLINE& upright : lines_) {
        if (!upright.is_vertical()) continue;
        for (const bool is_right : {false, true}) {
          for (const bool is_bottom : {false, true}) {
            const int x = is_right ? level.x2 : level.x1, y = is_bottom ? upright.y2 : upright.y1;
            if (std::abs(x - upright.x1) > tolerance_ || std::abs(y - level.y1) > tolerance_) continue;
            // The index follows the order of Corner: bottom right is 2 * 1 + 1 = 3.
            corners_[2 * is_bottom + is_right].emplace_back(upright.x1, level.y1);
          }
        }
      }
    }
  }

  /// Where an arrow meets a side, that isn't among the lines. Those beside it end there.
  void try_open_boxes(Axis axis) {
    const auto near = [this](int a, int b) { return std::abs(a - b) <= tolerance_; };
    std::vector<LineCourse> bases, sides;
    for (const RLINE& line : lines_) {
      const bool is_base = line.is_vertical() == (axis == Axis::vertical);
      (is_base ? bases : sides).push_back(course_of(line, is_base ? axis : cross_axis(axis)));
    }
    // Takes a base, a side at its first end, and another side of the same extent at its other end.
    // The box reaches from the base to the far ends of the two sides, where no line is asked for.
    for (const LineCourse& base : bases) {
      for (const LineCourse& side : sides) {
        const bool meets = near(side.from, base.side_from) || near(side.to, base.side_from);
        if (!meets || !near(side.side_from, base.from)) continue;
        const auto faces = [&](const LineCourse& other) {
          return near(other.side_from, base.to) && near(other.from, side.from) && near(other.to, side.to);
        };
        if (std::ranges::none_of(sides, faces)) continue;
        if (axis == Axis::horizontal) {
          try_box({base.from, side.from, base.to, side.to}, true);
        } else {
          try_box({side.from, base.from, side.to, base.to}, true);
        }
      }
    }
  }

  void try_box(const tagRECT& box, bool may_lack_line = false) {
    // At 300 dots per inch the tolerance is 15 pixels, so a box must be at least 45 wide and high.
    // That is more than twice the tolerance, so a line can't count for two opposite sides.
    if (std::min(box.width(), box.height()) < 3 * tolerance_) return;
    if (is_drawn(to_box(box), may_lack_line)) drawn_.push_back(box);
  }

  /// A corner belongs to one box only: larger ones go round several. Those with double borders are found twice.
  std::vector<tagRECT> smallest_boxes() {
    // Smallest first, so that a larger box sharing a corner finds the smaller one already kept. It
    // takes that one's place only when all four sides nearly agree: of a double border the outer
    // rectangle stays.
    std::ranges::sort(drawn_, {}, &tagRECT::area);
    std::vector<tagRECT> boxes;
    for (const tagRECT& box : drawn_) {
      const auto known = std::ranges::find_if(boxes, [&](const tagRECT& other) { return share_corner(box, other); });
      if (known == boxes.end()) {
        boxes.push_back(box);
      } else if (share_sides(*known, box, tolerance_)) {
        *known = box;
      }
    }
    return boxes;
  }

  /// `may_lack_line`: one side may be told by the ink alone, when the others are whole.
  bool is_drawn(const I2BOX& box, bool may_lack_line) const {
    constexpr double kLeastOfSide = 0.45, kLeastOfAll = 3, kLeastOfWhole = 3.7;  // sides
    // Chosen before the loop, which clears may_lack_line once ink has stood in for a side. Three
    // whole sides and one inked for 0.8 pass with 3.8; with 0.6 they fail.
    const double least = may_lack_line ? kLeastOfWhole : kLeastOfAll;
    double all = 0;
    for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
      for (const int step : {-1, 1}) {
        const SideCover cover = cover_of(lines_, box, axis, step, tolerance_);
        double share = static_cast<double>(cover.covered) / extent(box, axis);
        if (share < kLeastOfSide && may_lack_line) {
          may_lack_line = false;
          share = ink_on_side(image_, box, axis, step);
        }
        // One weak side refuses the box, however well the others are covered.
        if (cover.goes_on || share < kLeastOfSide) return false;
        all += share;
      }
    }
    return all >= least;
  }

  // Compares corners of the same kind only, such as top left with top left. Neighbours in a row,
  // where the right side of one is the left side of the other, share none, and both stay.
  bool share_corner(const tagRECT& a, const tagRECT& b) const {
    const auto near = [&](int one, int other) { return std::abs(one - other) <= tolerance_; };
    return (near(a.left, b.left) || near(a.right, b.right)) && (near(a.top, b.top) || near(a.bottom, b.bottom));
  }

  // Borrowed from the page, which must outlive the search.
  const CImage& image_;
  const int tolerance_;
  std::vector<RLINE> lines_;
  std::array<std::vector<std::pair<int, int>>, 4> corners_;
  std::vector<tagRECT> drawn_;
};

}  // namespace

std::vector<tagRECT> find_line_boxes(const CPage& page) { return BoxSearch(page).find(); }

bool has_broken_border(const tagRECT& box, const CPage& page) {
  std::vector<RLINE> broken;
  std::ranges::copy_if(page.Lines(), std::back_inserter(broken), is_broken);
  int sides = 0;
  for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
    for (const int step : {-1, 1}) {
      // The comparison adds 1 for a side that broken lines cover for more than half. Lines that
      // run on past the corners don't matter here.
      sides += 2 * cover_of(broken, to_box(box), axis, step, tolerance(page)).covered > extent(to_box(box), axis);
    }
  }
  return sides >= 3;
}

bool share_border(const tagRECT& a, const tagRECT& b, const CPage& page) { return share_sides(a, b, tolerance(page)); }

}  // namespace tevk
