#include "engine/decomp/groups/line_parts.h"

#include <cstdlib>
#include <new>

#include "engine/decomp/groups/line_part_chains.h"
#include "engine/decomp/groups/line_part_records.h"
#include "engine/decomp/groups/line_parts_near_text.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kMinCellSize = 64;            // pixels; more above 300 dpi
constexpr double kMinExcess = 5.0;          // mm: a line is so much longer than its pieces
constexpr double kMinThickness = 0.2;       // mm
constexpr int kMaxThinLine = 5;             // pixels; pieces of thicker lines are no dashes
constexpr double kMinThickLineShare = 0.8;  // of a thick line's width: thinner groups aren't compared with it
constexpr int kMaxPieceExcess = 5;          // pixels by which a piece is thicker than its line
constexpr double kMinCrossedHeight = 3.0;   // line widths
constexpr double kMinCrossedLength = 0.5;   // of the group
constexpr double kMinCrossedInk = 0.9;      // of the group

Axis axis_of(const RLINE& line) {
  if (line.is_horizontal() != line.is_vertical()) return line.is_horizontal() ? Axis::horizontal : Axis::vertical;
  return std::abs(line.x2 - line.x1) >= std::abs(line.y2 - line.y1) ? Axis::horizontal : Axis::vertical;
}

PieceLine make_line(const RLINE& line) {
  const int width = std::max<int>(line.width, 1);
  if (axis_of(line) == Axis::horizontal) return {Axis::horizontal, line.x1, line.x2, line.y1, line.y2, width};
  return {Axis::vertical, line.y1, line.y2, line.x1, line.x2, width};
}

/// Whether a group that is no thicker than a thin line lies on it.
bool lies_on_line(const I2BOX& box, const PieceLine& line, const LineBand& band) {
  if (line.width > kMaxThinLine) return false;
  const double half = line.width / 2.0;
  const double low_end = band.near[0] + half, high_end = band.near[1] + half, middle = (low_end + high_end) / 2;
  const int low = low_side(box, cross_axis(line.axis)), high = high_side(box, cross_axis(line.axis));
  return (low <= std::max(low_end, high_end) || high <= middle + half + 3) &&
         (std::min(low_end, high_end) <= high || middle - half + 3 <= low);
}

/// Whether a line runs through the middle of a group, along half of it or more.
bool is_crossed(const I2BOX& box, const PieceLine& line, const LineBand& band) {
  const int low = low_side(box, line.axis), high = high_side(box, line.axis);
  const int common = line.end < high ? line.end - low : high - line.start;
  if (common <= kMinCrossedLength * (high - low)) return false;
  // Of vertical lines the right edge counts.
  const std::array<double, 2>& other_edge = line.axis == Axis::horizontal ? band.near : band.far;
  const double middle = (other_edge[0] + band.far[1]) / 2;
  return low_side(box, cross_axis(line.axis)) < middle && middle < high_side(box, cross_axis(line.axis));
}

class LinePartSearch {
 public:
  LinePartSearch(const CPage& page, const CImage& image)
      : dpi_(image.x_resolution()),
        page_height_(image.y_size()),
        min_thickness_(pixels_of_mm(kMinThickness, dpi_)),
        min_excess_{pixels_of_mm(kMinExcess, dpi_), pixels_of_mm(kMinExcess, image.y_resolution())} {
    grid_.cell_size = std::max(kMinCellSize * dpi_ / kDefaultResolution, kMinCellSize);
    grid_.columns = image.x_size() / grid_.cell_size + 1;
    grid_.rows = image.y_size() / grid_.cell_size + 1;
    grid_.cells.resize(static_cast<std::size_t>(grid_.columns) * grid_.rows);
    lines_by_row_.resize(grid_.rows);
    lines_by_column_.resize(grid_.columns);
    for (int i = 0; i < page.LineCount(); ++i) lines_.push_back(make_line(page.Line(i)));
    for (PieceLine& line : lines_) enter_line(line);
  }

  void find_parts(const DLIST<CHAR_GROUP>& groups) {
    for (CHAR_GROUP* group : groups) {
      if (!lines_near(group->box).empty()) parts_.push_back({group, group->box});
    }
    if (parts_.empty()) return;
    for (LinePart& part : parts_) {
      for_cells(grid_.cells_of(part.box), [&part](LinePartGrid::Cell& cell) { cell.groups.push_back(&part); });
      for (PieceLine* line : lines_near(part.box)) compare(part, *line);
    }
    for (PieceLine& line : lines_) {
      if (!line.parts.empty()) chain_parts(line);
    }
    for (PieceLine& line : lines_) {
      if (line.parts.empty()) continue;
      for (LinePart* part : line.parts) part->state = PartState::line_part;
      for_cells(cells_around(line), [&line](LinePartGrid::Cell& cell) { cell.lines.push_back(&line); });
    }
    settle_line_parts_near_text(grid_, dpi_, page_height_);
  }

  /// Takes the pieces of lines out of the list.
  void remove_parts(DLIST<CHAR_GROUP>& groups) {
    for (LinePart& part : parts_) {
      const bool is_covered = part.state == PartState::crossed && part.crossed_ink.share() > kMinCrossedInk;
      if (part.state != PartState::line_part && !is_covered) continue;
      for (POLY_STEP* outline : part.group->outlines) {
        outline->set_flag(NodeFlag::clump, false);
        outline->set_flag(NodeFlag::line_part, true);
      }
      groups.remove(part.group);
      group_free(part.group);
    }
  }

 private:
  /// Files a line under the rows, or the columns, that it comes near to.
  void enter_line(PieceLine& line) {
    auto& buckets = line.axis == Axis::horizontal ? lines_by_row_ : lines_by_column_;
    const auto [low, high] = std::minmax(line.start_across, line.end_across);
    const int reach = (line.width + 1) / 2 + 3;
    const int first = std::max((low - reach) / grid_.cell_size, 0);
    const int last = std::min((high + reach) / grid_.cell_size, static_cast<int>(buckets.size()) - 1);
    for (int i = first; i <= last; ++i) buckets[i].push_back(&line);
  }

  /// Valid until the next call.
  const std::vector<PieceLine*>& lines_near(const I2BOX& box) {
    near_.clear();
    auto add = [this](const std::vector<PieceLine*>& lines) {
      for (PieceLine* line : lines) {
        if (std::ranges::find(near_, line) == near_.end()) near_.push_back(line);
      }
    };
    // The last line that fits decides on the state of a group: those that cross its first row of cells come first.
    const I2BOX cells = grid_.cells_of(box);
    add(lines_by_row_[cells.top]);
    for (int column = cells.left; column <= cells.right; ++column) add(lines_by_column_[column]);
    for (int row = cells.top + 1; row <= cells.bottom; ++row) add(lines_by_row_[row]);
    return near_;
  }

  template <class Visit>
  void for_cells(const I2BOX& cells, Visit visit) {
    for (int row = cells.top; row <= cells.bottom; ++row) {
      for (int column = cells.left; column <= cells.right; ++column) visit(grid_.cell(column, row));
    }
  }

  I2BOX cells_around(const PieceLine& line) const {
    const int across = static_cast<int>(line.at(line.first)), reach = line.width / 2 + 1 + kMaxPieceDistance;
    const tagRECT around = {line.first - kMaxPieceDistance, across - reach, line.last + kMaxPieceDistance,
                            across + reach};
    const bool is_row = line.axis == Axis::horizontal;
    return grid_.cells_of(to_box(is_row ? around : tagRECT{around.top, around.left, around.bottom, around.right}));
  }

  /// Finds out whether a group is a piece of a line, or crossed by it.
  void compare(LinePart& part, PieceLine& line) const {
    const I2BOX& box = part.box;
    const Axis across = cross_axis(line.axis);
    const int low = low_side(box, across), high = high_side(box, across), thickness = high - low;
    if (line.end - line.start - extent(box, line.axis) < min_excess_[static_cast<int>(line.axis)]) return;
    if (line.width > kMaxThinLine && thickness > min_thickness_) {
      const bool is_beside = line.end < low_side(box, line.axis) || line.start > high_side(box, line.axis);
      if (is_beside && line.axis == Axis::vertical) return;
      if (!is_beside && (thickness <= kMinThickLineShare * line.width || part.group->flags.has(GroupFlag::hole)))
        return;
    }

    LineBand band;
    band.near = {line.at(low_side(box, line.axis)) - line.width / 2.0,
                 line.at(high_side(box, line.axis)) - line.width / 2.0};
    band.far = {band.near[0] + line.width, band.near[1] + line.width};
    if (low - 1 > std::max(band.far[0], band.far[1]) || std::min(band.near[0], band.near[1]) > high + 1) return;

    if (thickness - kMaxPieceExcess <= band.far[1] - band.near[0]) {
      if (!lies_on_line(box, line, band)) return;
      part.state = PartState::line_part;
      part.was_attached = true;
      line.parts.push_back(&part);
    } else if (thickness > kMinCrossedHeight * line.width && is_crossed(box, line, band)) {
      part.state = PartState::crossed;
      part.crossed_ink.add_band(*part.group, line.axis, band);
    }
  }

  int dpi_;
  int page_height_;
  int min_thickness_;
  std::array<int, 2> min_excess_;  // for horizontal and for vertical lines
  LinePartGrid grid_;
  std::vector<PieceLine> lines_;
  std::vector<std::vector<PieceLine*>> lines_by_row_;     // horizontal ones, by rows of the grid
  std::vector<std::vector<PieceLine*>> lines_by_column_;  // vertical ones
  std::vector<LinePart> parts_;
  std::vector<PieceLine*> near_;
};

}  // namespace

void mark_line_part_clumps(POLY_REGN& region, const CPage& page) {
  const CImage* image = page.GetImage(kBilevelImage);
  if (pparse_noise_MarkLinePartClumps == 0 || !image) return;
  try {
    LinePartSearch search(page, *image);
    search.find_parts(region.groups);
    search.remove_parts(region.groups);
  } catch (const std::bad_alloc&) {
    _kRecSetError(kErrOutOfMemory, "touchline", __LINE__);
  }
}

}  // namespace tevk
