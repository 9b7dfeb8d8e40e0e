/*
 * Sorts the text regions of a page into aligned blocks, minor things and the rest, and breaks each
 * group into the pieces that columns are looked for in. Boxes of overlapped text are noted first,
 * from the full list. Aligned blocks are then taken out by the evenness of their edges, next the
 * minor regions by their size and surroundings, and what stays behind is the third group. In the
 * end all three are joined again in the page's list.
 */
#include "engine/regions/columns/column_sources.h"

#include <algorithm>
#include <cstdlib>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/column_pieces.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// A region is listed once, however many others overlap it. It counts as too small only if it has
// at most four lines and is also no wider than the resolution. Such small regions, and the
// children of tables, still count as the other one that overlaps.
std::vector<I2BOX> find_overlapped_text(const ISLIST<POLY_REGN>& regions, int resolution) {
  std::vector<I2BOX> boxes;
  for (const POLY_REGN* region : regions) {
    const POLY_REGN* parent = as_region(region->parent);
    if (parent && parent->region_type == TABLE_REGN) continue;
    if (region->text_lines.size() <= 4 && region->box.width() <= resolution) continue;
    for (const POLY_REGN* other : regions) {
      if (other == region || !other->box.overlaps(region->box)) continue;
      boxes.push_back(region->box);
      break;
    }
  }
  std::ranges::stable_sort(boxes, {}, &I2BOX::bottom);
  return boxes;
}

// Weighs regions by their lines: nine lines of 10 in one and a single line of 30 in another give
// 12. Without lines the result is 0.
double mean_x_height(const ISLIST<POLY_REGN>& regions) {
  double sum = 0;
  std::size_t count = 0;
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* line : region->text_lines) sum += line_size(*bk_line_of(*line)).x_height;
    count += region->text_lines.size();
  }
  return count > 0 ? sum / static_cast<double>(count) : 0;
}

/// One side of a block of text. Coordinates of the right side count negative, so that smaller ones lie further out.
class BlockSide {
 public:
  enum Which { left = 1, right = -1 };

  // Needs at least one line, since the sum is divided by their count.
  BlockSide(const DLIST<TEXT_LINE>& lines, Which side, int tolerance)
      : side_(side), count_(static_cast<int>(lines.size())) {
    int sum = 0;
    for (const TEXT_LINE* line : lines) sum += edge(*line);
    mean_ = sum / count_;

    const TextLineFlag off_margin = side == left ? TextLineFlag::off_left_margin : TextLineFlag::off_right_margin;
    int margin = 0;
    for (TEXT_LINE* line : lines) {
      // Only lines that stop too far inside leave the margin. With a mean right side of 1000 and a
      // tolerance of 20, a line ending at 970 is off, as -970 > -980, while one ending at 1050
      // counts as aligned.
      const bool is_aligned = edge(*line) <= mean_ + tolerance;
      line->flags.set(off_margin, !is_aligned);
      if (!is_aligned) continue;
      margin += edge(*line);
      ++aligned_;
    }
    // Averaged anew from the aligned lines alone, so that indented ones don't shift the margin
    // that deviations are measured from.
    if (aligned_ > 0) margin /= aligned_;
    for (const TEXT_LINE* line : lines) {
      if (!line->flags.has(off_margin)) deviation_ += std::abs(margin - edge(*line));
    }
  }

  // Multiplying by the side turns the sign back, so that both means are page coordinates and can
  // be averaged to a centre.
  int mean() const { return side_ * mean_; }
  /// Whether every `part`-th line or more leaves the margin, or the others keep to it badly.
  bool is_ragged(int part) const { return aligned_ * 6 <= deviation_ || count_ <= part * (count_ - aligned_); }

 private:
  int edge(const TEXT_LINE& line) const { return side_ == left ? line.box.left : -line.box.right; }

  Which side_;
  int count_;
  int mean_ = 0;
  int aligned_ = 0;
  int deviation_ = 0;
};

// One even edge is enough, or lines centred in the block: raggedness rules it out only when both
// sides are ragged and the lines' centres lie 6 pixels or more off the middle on average.
bool is_aligned_block(const POLY_REGN& region, int resolution, int least_width) {
  const DLIST<TEXT_LINE>& lines = region.text_lines;
  const int width = region.box.width();
  if (lines.size() < 6 || width <= least_width || region.box.height() <= 0.66 * resolution) return false;

  // Building the two sides also marks the lines that leave each margin, even in a block that is
  // turned down below.
  const BlockSide left(lines, BlockSide::left, resolution / 15);
  const BlockSide right(lines, BlockSide::right, resolution / 15);
  const int centre = (left.mean() + right.mean()) / 2;
  int widths = 0, off_centre = 0;
  for (const TEXT_LINE* line : lines) {
    widths += line->box.width();
    off_centre += std::abs(centre - line->box.centre().x);
  }
  const auto count = static_cast<int>(lines.size());
  // Holds when lines fill two thirds of the width or less on average: in a block 900 wide, a mean
  // of 600 is still short.
  const bool are_short = 1.5 * widths / count <= width;
  return !are_short && !(left.is_ragged(4) && right.is_ragged(3) && count * 6 <= off_centre);
}

/// Whether a region is a heading, a caption or another small thing among the text.
class MinorTest {
 public:
  MinorTest(const ISLIST<POLY_REGN>& regions, int resolution, double mean_x_height)
      : regions_(regions), resolution_(resolution), mean_x_height_(mean_x_height) {}

  bool operator()(const POLY_REGN& region) const {
    const int width = region.box.width(), height = region.box.height();
    if (is_line_apart(region) || (region.text_lines.size() < 3 && height > width) || juts_into_text(region))
      return true;
    if (height < resolution_ / 2 && width < resolution_) return true;
    return height < 2 * resolution_ && lies_in_larger_text(region);
  }

 private:
  template <class Test>
  bool any_other(const POLY_REGN& region, Test test) const {
    for (const POLY_REGN* other : regions_) {
      if (other != &region && test(other->box)) return true;
    }
    return false;
  }

  bool is_line_apart(const POLY_REGN& region) const {
    if (region.text_lines.size() != 1) return false;
    if (line_size(*bk_line_of(*region.text_lines.front())).x_height > 4 * mean_x_height_) return true;
    const int reach = static_cast<int>(0.2 * region.box.height());
    I2BOX around = region.box;
    around.outset(-reach, reach);
    return !any_other(region, [&around](const I2BOX& other) { return other.overlaps(around); });
  }

  // At a resolution of 300, the other region must be over 600 high and 450 wide, and share more
  // than 9 pixels but less than 80% of this one's width.
  bool juts_into_text(const POLY_REGN& region) const {
    if (region.text_lines.size() >= 5) return false;
    return any_other(region, [&](const I2BOX& other) {
      const int common_width = other.h_overlap(region.box);
      return other.overlaps(region.box) && other.height() > 2 * resolution_ && other.width() > 1.5 * resolution_ &&
             common_width > 0.03 * resolution_ && common_width < 0.8 * region.box.width();
    });
  }

  /// In the middle of one large region, or in two of them.
  bool lies_in_larger_text(const POLY_REGN& region) const {
    const I2BOX& box = region.box;
    // Kept across the calls of the test, so that a second large region that overlaps settles it
    // even if neither has the box in its middle.
    int overlaps = 0;
    return any_other(region, [&](const I2BOX& other) {
      if (std::min(other.width(), other.height()) <= 1.5 * resolution_) return false;
      const bool is_centred = other.contains(box) && other.width() > 2.5 * box.width() &&
                              approximately_equal_int(box.left - other.left, other.right - box.right, 1.5);
      overlaps += other.overlaps(box);
      return is_centred || overlaps > 1;
    });
  }

  // Refers to the page's own list, so blocks taken out before the test runs no longer count as
  // surroundings.
  const ISLIST<POLY_REGN>& regions_;
  int resolution_;
  double mean_x_height_;
};

/// Moves the regions that pass the test to a list of their own. The test sees what is left.
template <class Test>
ISLIST<POLY_REGN> take_regions(ISLIST<POLY_REGN>& regions, Test test) {
  ISLIST<POLY_REGN> taken;
  take_matching(regions, test, [&taken](POLY_REGN* region) { taken.append_at_end(region); });
  return taken;
}

}  // namespace

ColumnSources classify_regions_for_columns(BlockingPage& page) {
  const int resolution = page.image.x_resolution();
  ISLIST<POLY_REGN>& regions = page.text_regions;
  const bool finds_turned_text = page.options & page_option::rotated_text;
  const int least_width = finds_turned_text ? resolution * 5 / 6 : resolution;
  const MinorTest is_minor(regions, resolution, mean_x_height(regions));

  ColumnSources sources;
  // Has to come before regions are taken out, or text that overlaps an aligned block would be
  // missed.
  sources.overlapped_text = find_overlapped_text(regions, resolution);
  ISLIST<POLY_REGN> aligned =
      take_regions(regions, [&](const POLY_REGN& region) { return is_aligned_block(region, resolution, least_width); });
  ISLIST<POLY_REGN> minor = take_regions(regions, is_minor);

  // Each aligned block gets a set of pieces of its own, while the minor regions share one and the
  // others another.
  for (const POLY_REGN* region : aligned) {
    make_column_pieces(*region, resolution, page.skew, sources.aligned.emplace_back());
  }
  for (const POLY_REGN* region : minor) make_column_pieces(*region, resolution, page.skew, sources.minor);
  for (const POLY_REGN* region : regions) make_column_pieces(*region, resolution, page.skew, sources.others);
  // The lists may be joined only now, since the loop above takes whatever is in the page's list
  // for the third group.
  regions.splice_back(minor);
  regions.splice_back(aligned);
  return sources;
}

}  // namespace tevk
