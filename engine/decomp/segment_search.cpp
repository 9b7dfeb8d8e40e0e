/*
 * Cuts text regions apart along the empty gaps between their texts. For each region it draws the
 * text cells into an ink map, finds row gaps there and column gaps in a mirrored copy, refines
 * both, and paints them back to see which areas remain. A region that falls into two or more
 * pieces is replaced by them, and the pieces are searched again. Vertical text is handled by
 * turning regions and maps a quarter, searching, and turning the results back. The class map is
 * changed on the way: gap cells lose their text area bit.
 */
#include "engine/decomp/segment_search.h"

#include <vector>

#include "engine/decomp/gap_search.h"
#include "engine/decomp/map_regions.h"
#include "engine/model/region.h"

namespace tevk {
namespace {

constexpr int kMinRegionSide = 3;    // cells
constexpr int kEndSearchPasses = 5;  // so often new gaps are looked for at loose ends
constexpr int kMaxPasses = 100;
// Differs from the 0 and 1 that draw_text writes, so gaps and ink can't be confused.
constexpr uint8_t kGapMark = 0xFF;  // in the map of ink

int compare(double a, double b) { return a < b ? -1 : a > b; }

int compare_by_top(const CLUMP* a, const CLUMP* b) {
  const int order = compare(gap_top(*a), gap_top(*b));
  return order != 0 ? order : compare(a->end_a.x, b->end_a.x);
}

int compare_by_centre(const CLUMP* a, const CLUMP* b) {
  const int order = compare(gap_centre(*a), gap_centre(*b));
  return order != 0 ? order : compare(a->end_a.x, b->end_a.x);
}

/// Drops the gaps after this one that lie along it for half a length; true when a longer one shows up, which makes this
/// one superfluous.
bool yields_to_later_gap(CLUMP& gap, DLIST<CLUMP>& gaps) {
  DLIST_ITERATOR<CLUMP> place(gaps, &gap);
  // Ordered by tops, the list can't hold another touching gap once one starts below this gap's
  // bottom.
  for (CLUMP* other = place.next(); other && gap_top(*other) <= gap_bottom(gap);) {
    const float common = std::min(gap.end_b.x, other->end_b.x) - std::max(gap.end_a.x, other->end_a.x);
    // Both stay only if the common part is at most half of either. Lengths 40 and 20 with 10 in
    // common both stay; with 12 in common the shorter one goes. At equal lengths the later one
    // goes.
    if (common <= gap.length / 2 && common <= other->length / 2) {
      other = place.next();
    } else if (gap.length < other->length) {
      return true;
    } else {
      delete place.remove();
      // After a removal the iterator stands on the next gap, so it must not be advanced.
      other = *place;
    }
  }
  return false;
}

/// The list is ordered by the gaps' tops.
void drop_overlapping_gaps(DLIST<CLUMP>& gaps) {
  DLIST_ITERATOR<CLUMP> place(gaps);
  for (CLUMP* gap = place.begin(); gap;) {
    if (yields_to_later_gap(*gap, gaps)) {
      delete place.remove();
      gap = *place;
    } else {
      gap = place.next();
    }
  }
}

void mirror_map(const CellMap& to, const CellMap& map, const I2BOX& box) {
  // Rows and columns change places, so the target must be as wide as the source is high. A column
  // gap then looks like a row gap, and one search serves both.
  for (int y = box.top; y < box.bottom; ++y) {
    const uint8_t* cells = map.row(y);
    for (int x = box.left; x < box.right; ++x) to.row(x)[y] = cells[x];
  }
}

/// Searches one region after the other on the same maps.
class RegionSearch {
 public:
  explicit RegionSearch(const SegmentSearch& search)
      : search_(search),
        width_(search.classes.width()),
        height_(search.classes.height()),
        ink_(size()),
        mirrored_ink_(size()),
        mirrored_sizes_(size()),
        areas_(size()) {
    // The scores are mirrored once for the whole map, the ink anew for each region.
    mirror_map({mirrored_sizes_.data(), height_, width_}, search.scores, {0, 0, width_, height_});
  }

  /// Appends the region's gaps, and answers the areas of text that they leave, by their place in the region.
  DLIST<POLY_REGN> cut(const POLY_REGN& region, DLIST<CLUMP>& gaps) {
    const I2BOX box = cells_of(region);
    // Also catches boxes that clamping to the map has left empty. No pieces means that the region
    // stays.
    if (box.width() < kMinRegionSide || box.height() < kMinRegionSide) return {};
    const CellMap ink(ink_.data(), width_, height_), mirrored_ink(mirrored_ink_.data(), height_, width_);
    GapField rows{ClumpKind::row, ink, search_.scores, box};
    GapField columns{ClumpKind::column, mirrored_ink, {mirrored_sizes_.data(), height_, width_}, mirrored(box)};
    draw_text(region, box, ink);
    // Must follow the drawing and come before the search, as the column field reads this copy.
    mirror_map(mirrored_ink, ink, box);

    find_all_gaps(rows);
    if (!search_.rows_only) find_all_gaps(columns);
    // Splitting at crossings makes new gaps that need refining in turn, so this goes on until
    // nothing is split or the passes run out.
    for (int pass = 0; pass < kMaxPasses; ++pass) {
      refine_gaps(rows, columns, pass < kEndSearchPasses);
      if (!split_gaps_at_crossings(rows, columns)) break;
    }

    paint_gaps(rows, ink);
    if (!search_.rows_only) paint_gaps(columns, ink);
    // Column gaps are still in mirrored coordinates up to here, and paint_gaps relies on that;
    // only now do they get their real x and y.
    for (CLUMP* gap : columns.gaps) {
      std::swap(gap->end_a.x, gap->end_a.y);
      std::swap(gap->end_b.x, gap->end_b.y);
    }
    gaps.splice_back(rows.gaps);
    gaps.splice_back(columns.gaps);
    return remaining_areas(region, box, ink);
  }

 private:
  std::size_t size() const { return static_cast<std::size_t>(width_) * height_; }

  I2BOX cells_of(const POLY_REGN& region) const {
    const I2BOX& box = region.box;
    return {std::max(0, box.left / kCellSize), std::max(0, box.top / kCellSize),
            std::min(width_, box.right / kCellSize), std::min(height_, box.bottom / kCellSize)};
  }

  /// Calls `visit(y, first, end)` for the cells that the region covers.
  template <class Visit>
  static void for_region_cells(const POLY_REGN& region, const I2BOX& box, Visit visit) {
    POLY_SCAN scan(region, true);
    for (int y = box.top; y < box.bottom; ++y) {
      // One pixel row near the top of a cell row decides for the whole row. The spans come as
      // pairs of start and end.
      const std::span<const int16_t> spans = scan.row_spans(y * kCellSize + 1);
      for (std::size_t i = 0; i < spans.size(); i += 2) {
        visit(y, std::max<int>(spans[i] / kCellSize, box.left), std::min<int>(spans[i + 1] / kCellSize, box.right));
      }
    }
  }

  void draw_text(const POLY_REGN& region, const I2BOX& box, const CellMap& ink) const {
    // The map still holds the previous region's ink. Cells of the box outside the region stay 0,
    // so text of its neighbours doesn't count.
    for (int y = box.top; y < box.bottom; ++y) std::fill(ink.row(y) + box.left, ink.row(y) + box.right, 0);
    for_region_cells(region, box, [&](int y, int first, int end) {
      const uint8_t* classes = search_.classes.row(y);
      for (int x = first; x < end; ++x) ink.row(y)[x] = (classes[x] & (cell::text | cell::doubtful)) != 0;
    });
  }

  static void find_all_gaps(GapField& field) {
    find_gaps({field, field.box}, field.box, field.gaps);
    // Dropping overlaps needs the order by tops; the gaps go on ordered by their centres.
    field.gaps.sort(compare_by_top);
    drop_overlapping_gaps(field.gaps);
    field.gaps.sort(compare_by_centre);
  }

  static void paint_gaps(const GapField& field, const CellMap& ink) {
    for (const CLUMP* gap : field.gaps) {
      // Sides are rounded to whole cells: a gap from 4.6 to 9.4 covers the rows 5 to 8.
      I2BOX cells(static_cast<int>(gap->end_a.x), std::max<int>(static_cast<int>(gap_top(*gap) + 0.5f), field.box.top),
                  static_cast<int>(gap->end_b.x),
                  std::min<int>(static_cast<int>(gap_bottom(*gap) + 0.5f), field.box.bottom));
      if (field.kind == ClumpKind::column) cells = mirrored(cells);
      for (int y = cells.top; y < cells.bottom; ++y) {
        // Only empty cells are marked. Ink inside a gap's rectangle stays ink and keeps its text
        // area bit.
        std::replace(ink.row(y) + cells.left, ink.row(y) + cells.right, uint8_t{0}, kGapMark);
      }
    }
  }

  /// Takes the gaps' cells out of the text areas, and makes regions of what is left of the areas.
  DLIST<POLY_REGN> remaining_areas(const POLY_REGN& region, const I2BOX& box, const CellMap& ink) {
    // This map starts at the region's own corner, so the pieces come out relative to it and
    // search_regions has to move them.
    const CellMap areas(areas_.data(), box.width(), box.height());
    std::ranges::fill(areas.cells(), 0);
    for_region_cells(region, box, [&](int y, int first, int end) {
      uint8_t* classes = search_.classes.row(y);
      for (int x = first; x < end; ++x) {
        // Written to the map that the search was given, so the change outlasts the cut.
        if (ink.row(y)[x] == kGapMark) classes[x] &= static_cast<uint8_t>(~cell::text_area);
        areas.row(y - box.top)[x - box.left] = classes[x];
      }
    });
    DLIST<POLY_REGN> regions;
    regions_from_map(areas, MapLevels::outer, regions);
    return regions;
  }

  const SegmentSearch& search_;
  int width_;
  int height_;
  std::vector<uint8_t> ink_;
  std::vector<uint8_t> mirrored_ink_;
  std::vector<uint8_t> mirrored_sizes_;
  std::vector<uint8_t> areas_;
};

/// In the regions whose text runs in the given direction.
void search_regions(const SegmentSearch& search, TextDirection direction, DLIST<POLY_REGN>& regions,
                    DLIST<CLUMP>& gaps) {
  if (regions.empty()) return;
  const bool is_vertical = direction == TextDirection::vertical;
  RegionSearch region_search(search);
  DLIST_ITERATOR<POLY_REGN> place(regions);
  for (POLY_REGN* region = place.begin(); region;) {
    DLIST<POLY_REGN> pieces;
    if (region->test_flags(RegionFlag::vertical_text) == is_vertical) pieces = region_search.cut(*region, gaps);
    // The region itself stays when it isn't divided, but its gaps have already joined the list.
    if (pieces.size() < 2) {
      while (POLY_REGN* piece = pieces.pop_front()) delete piece;
      region = place.next();
      continue;
    }
    for (POLY_REGN* piece : pieces) {
      piece->translate(region->box.top_left());
      // Without the flag the pieces would be passed over when their turn comes, and wouldn't be
      // turned back with the page.
      if (is_vertical) piece->set_flags(RegionFlag::vertical_text, true);
    }
    // The pieces go in behind the region before it is deleted, so the iterator then stands on the
    // first piece, and each piece is cut again until it yields fewer than two.
    place.splice_after(pieces);
    delete place.remove();
    region = *place;
  }
}

}  // namespace

void find_region_segments(const SegmentSearch& search, DLIST<POLY_REGN>& regions, DLIST<CLUMP>& gaps) {
  search_regions(search, TextDirection::horizontal, regions, gaps);
}

void find_rotated_region_segments(const SegmentSearch& search, DLIST<POLY_REGN>& regions, DLIST<CLUMP>& gaps) {
  auto turn_vertical_regions = [&regions](Turn turn, I2COORD page) {
    bool has_turned = false;
    for (POLY_REGN* region : regions) {
      if (!region->test_flags(RegionFlag::vertical_text)) continue;
      region->rotate(turn, page, true);
      has_turned = true;
    }
    return has_turned;
  };
  const int width = search.classes.width(), height = search.classes.height();
  // Without vertical regions nothing has been turned, and the maps needn't be copied.
  if (!turn_vertical_regions(Turn::Left, I2COORD(width, height) * kCellSize)) return;

  std::vector<uint8_t> classes(search.classes.cells().size()), scores(classes.size());
  const SegmentSearch turned{{classes.data(), height, width}, {scores.data(), height, width}, search.rows_only};
  rotate_map_quarter(turned.classes, search.classes);
  rotate_map_quarter(turned.scores, search.scores);

  // Kept apart from the caller's gaps, which have page coordinates already and must not be turned.
  GapList found;
  search_regions(turned, TextDirection::vertical, regions, found);
  for (CLUMP* gap : found) gap->rotate_right({height, width});
  gaps.splice_back(found);
  // The page is now as wide as it was high, hence the swapped size.
  turn_vertical_regions(Turn::Right, I2COORD(height, width) * kCellSize);
  // Brings back the text area bits that the search cleared in the turned copy.
  unrotate_map_quarter(search.classes, turned.classes);
}

void rotate_map_quarter(const CellMap& turned, const CellMap& map) {
  for (int y = 0; y < map.height(); ++y) {
    const uint8_t* cells = map.row(y);
    // The right column becomes the top row. In a map 10 wide and 6 high, the cell at x 2, y 3 goes
    // to row 7, column 3.
    for (int x = 0; x < map.width(); ++x) turned.row(map.width() - 1 - x)[y] = cells[x];
  }
}

void unrotate_map_quarter(const CellMap& map, const CellMap& turned) {
  for (int y = 0; y < map.height(); ++y) {
    uint8_t* cells = map.row(y);
    // Reads the place that rotate_map_quarter wrote to, so the two undo each other exactly.
    for (int x = 0; x < map.width(); ++x) cells[x] = turned.row(map.width() - 1 - x)[y];
  }
}

}  // namespace tevk
