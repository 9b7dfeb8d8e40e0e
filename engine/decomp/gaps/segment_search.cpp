/*
 * Finds the white gaps between the rows and columns of text in each region, and replaces a region
 * by the pieces that its gaps leave. A region's text is drawn as ink, once upright and once
 * mirrored, so that one search serves both directions; the two sets of gaps are then refined
 * against each other, marked, and taken out of the text areas. The working maps are shared by the
 * regions, which are therefore cut one at a time. Vertical text takes the same path on maps turned
 * by a quarter, and its regions, gaps and classes are turned back afterwards.
 */
#include "engine/decomp/gaps/segment_search.h"

#include <vector>

#include "engine/decomp/gaps/gap_bands.h"
#include "engine/decomp/gaps/gap_crossings.h"
#include "engine/decomp/gaps/gap_profiles.h"
#include "engine/decomp/gaps/gap_refinement.h"
#include "engine/decomp/gaps/gap_search.h"
#include "engine/decomp/maps/cell_words.h"
#include "engine/decomp/maps/map_regions.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

constexpr int kMinRegionSide = 3;    // cells
constexpr int kEndSearchPasses = 5;  // so often new gaps are looked for at loose ends
constexpr int kMaxPasses = 100;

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
  // The order by tops allows the early end: once a gap begins below this one's bottom, so do those
  // after it.
  for (CLUMP* other = place.next(); other && gap_top(*other) <= gap_bottom(gap);) {
    if (!gaps_overlap(gap, *other)) {
      other = place.next();
    } else if (gap.length < other->length) {
      // Of two equally long gaps the earlier one stays. Gaps that were dropped before the longer
      // one showed up stay dropped: with lengths 10, 8 and 12, all overlapping the first, only 12
      // is left.
      return true;
    } else {
      delete place.remove();
      other = *place;
    }
  }
  return false;
}

/// The list is ordered by the gaps' tops.
void drop_overlapping_gaps(DLIST<CLUMP>& gaps) {
  DLIST_ITERATOR<CLUMP> place(gaps);
  for (CLUMP* gap = place.begin(); gap;) {
    // The call deletes only gaps behind this one, so `place` still stands on a live element
    // afterwards.
    if (yields_to_later_gap(*gap, gaps)) {
      delete place.remove();
      gap = *place;
    } else {
      gap = place.next();
    }
  }
}

void clear_cells(const CellMap& map, const I2BOX& box) {
  for (int y = box.top; y < box.bottom; ++y) std::fill(map.row(y) + box.left, map.row(y) + box.right, 0);
}

// Writes only the mirrored box; the target must be as high as the source is wide, since column x
// becomes row x.
void mirror_map(const CellMap& to, const CellMap& map, const I2BOX& box) {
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
        ink_(search.classes.width(), search.classes.height()),
        marks_(search.classes.width(), search.classes.height()),
        mirrored_ink_(search.classes.height(), search.classes.width()),
        mirrored_sizes_(search.classes.height(), search.classes.width()) {
    // The sizes are mirrored once for all regions, as cutting changes only the classes; the ink is
    // drawn anew for each region.
    mirror_map(mirrored_sizes_.map(), search.scores, {0, 0, search.scores.width(), search.scores.height()});
  }

  /// Appends the region's gaps, and answers the areas of text that they leave, by their place in the region.
  DLIST<POLY_REGN> cut(const POLY_REGN& region, DLIST<CLUMP>& gaps) {
    const I2BOX box = cells_of(region);
    // No pieces means that the caller keeps the region as it is.
    if (box.width() < kMinRegionSide || box.height() < kMinRegionSide) return {};
    draw_text(region, box);
    GapField rows{ClumpKind::row, ink_.map(), search_.scores, box, ink_sums_};
    GapField columns{ClumpKind::column, mirrored_ink_.map(), mirrored_sizes_.map(), mirrored(box), mirrored_sums_};

    find_all_gaps(rows);
    if (!search_.rows_only) find_all_gaps(columns);
    // A split makes new gap ends, which have to be refined in turn, so both steps repeat until
    // nothing is split. The limit ends the loop even if splits go on.
    for (int pass = 0; pass < kMaxPasses; ++pass) {
      refine_gaps(rows, columns, pass < kEndSearchPasses);
      if (!split_gaps_at_crossings(rows, columns)) break;
    }

    clear_cells(marks_.map(), box);
    mark_gaps(rows);
    if (!search_.rows_only) mark_gaps(columns);
    // Only now may the columns' ends be swapped into upright coordinates: the marking above still
    // expects them as the mirrored field has them.
    for (CLUMP* gap : columns.gaps) {
      std::swap(gap->end_a.x, gap->end_a.y);
      std::swap(gap->end_b.x, gap->end_b.y);
    }
    // The gaps must leave the fields' lists, which delete what they still hold at the end of this
    // method.
    gaps.splice_back(rows.gaps);
    gaps.splice_back(columns.gaps);
    return remaining_areas(region, box);
  }

 private:
  // Right and bottom are exclusive and rounded down, so a cell that is only partly covered there
  // is left out. A region beside the map gets a width or height of zero or less, which the
  // smallest side then rejects.
  I2BOX cells_of(const POLY_REGN& region) const {
    const I2BOX& box = region.box;
    return {std::max(0, box.left / kCellSize), std::max(0, box.top / kCellSize),
            std::min(search_.classes.width(), box.right / kCellSize),
            std::min(search_.classes.height(), box.bottom / kCellSize)};
  }

  /// Calls `visit(y, first, end)` for the cells that the region covers.
  template <class Visit>
  static void for_region_cells(const POLY_REGN& region, const I2BOX& box, Visit visit) {
    POLY_SCAN scan(region, true);
    for (int y = box.top; y < box.bottom; ++y) {
      // One scan line just below the upper edge of a row of cells decides for the whole row. The
      // spans come as pairs of start and end.
      const std::span<const int16_t> spans = scan.row_spans(y * kCellSize + 1);
      for (std::size_t i = 0; i < spans.size(); i += 2) {
        visit(y, std::max<int>(spans[i] / kCellSize, box.left), std::min<int>(spans[i + 1] / kCellSize, box.right));
      }
    }
  }

  void draw_text(const POLY_REGN& region, const I2BOX& box) {
    const CellMap ink = ink_.map();
    clear_cells(ink, box);
    for_region_cells(region, box, [&](int y, int first, int end) {
      convert_cells(search_.classes.row(y) + first, ink.row(y) + first, end - first,
                    [](uint64_t classes) { return cells_with(classes, cell::text | cell::doubtful); });
    });
    // The mirrored map and both sums are derived from the finished ink, so they have to follow the
    // drawing.
    mirror_map(mirrored_ink_.map(), ink, box);
    ink_sums_.add_up(ink, box);
    mirrored_sums_.add_up(mirrored_ink_.map(), mirrored(box));
  }

  static void find_all_gaps(GapField& field) {
    find_gaps({field, field.box}, field.box, field.gaps);
    // Dropping needs the order by tops, the field promises the order by centres, and the two can
    // differ: a gap from 10 to 18 has its centre at 14 and comes after one from 11 to 13 with its
    // centre at 12.
    field.gaps.sort(compare_by_top);
    drop_overlapping_gaps(field.gaps);
    field.gaps.sort(compare_by_centre);
  }

  void mark_gaps(const GapField& field) {
    const CellMap marks = marks_.map();
    for (const CLUMP* gap : field.gaps) {
      const GapBand band = white_band(field, *gap);
      // The band includes its last row, the box doesn't. A column gap with band 4 to 6 and ends 10
      // and 30 becomes, once mirrored, columns 4 to 6 and rows 10 to 29.
      I2BOX cells(static_cast<int>(gap->end_a.x), band.first, static_cast<int>(gap->end_b.x), band.last + 1);
      if (field.kind == ClumpKind::column) cells = mirrored(cells);
      for (int y = cells.top; y < cells.bottom; ++y) {
        std::fill(marks.row(y) + cells.left, marks.row(y) + cells.right, 1);
      }
    }
  }

  /// Takes the gaps' cells out of the text areas, and makes regions of what is left of the areas.
  DLIST<POLY_REGN> remaining_areas(const POLY_REGN& region, const I2BOX& box) {
    const CellMap ink = ink_.map(), marks = marks_.map();
    MapBuffer areas(box.width(), box.height());
    for_region_cells(region, box, [&](int y, int first, int end) {
      uint8_t* classes = search_.classes.row(y);
      for (int x = first; x < end; ++x) {
        // A gap may hold a little ink, and those cells keep their text area. The bit is cleared in
        // the caller's class map, not just in the copy that the pieces are made from.
        if (marks.row(y)[x] != 0 && ink.row(y)[x] == 0) classes[x] &= static_cast<uint8_t>(~cell::text_area);
        areas.map().row(y - box.top)[x - box.left] = classes[x];
      }
    });
    DLIST<POLY_REGN> regions;
    regions_from_map(areas.map(), MapLevels::outer, regions);
    return regions;
  }

  const SegmentSearch& search_;
  MapBuffer ink_;    // 1 for text of the region
  MapBuffer marks_;  // 1 where a gap lies
  MapBuffer mirrored_ink_;
  MapBuffer mirrored_sizes_;
  InkSums ink_sums_;
  InkSums mirrored_sums_;
};

/// In the regions whose text runs in the given direction.
void search_regions(const SegmentSearch& search, TextDirection direction, DLIST<POLY_REGN>& regions,
                    DLIST<CLUMP>& gaps) {
  if (regions.empty()) return;
  const bool is_vertical = direction == TextDirection::vertical;
  RegionSearch region_search(search);
  DLIST_ITERATOR<POLY_REGN> place(regions);
  for (POLY_REGN* region = place.begin(); region && !run_is_cancelled();) {
    DLIST<POLY_REGN> pieces;
    if (region->test_flags(RegionFlag::vertical_text) == is_vertical) pieces = region_search.cut(*region, gaps);
    // A single piece doesn't replace its region, but the gaps found and the cleared bits remain.
    if (pieces.size() < 2) {
      while (POLY_REGN* piece = pieces.pop_front()) delete piece;
      region = place.next();
      continue;
    }
    for (POLY_REGN* piece : pieces) {
      piece->translate(region->box.top_left());
      // Without the flag a piece would be passed over when regions are picked by direction, and
      // wouldn't be turned back with the others.
      if (is_vertical) piece->set_flags(RegionFlag::vertical_text, true);
    }
    place.splice_after(pieces);
    delete place.remove();
    // Goes on with the first of the pieces, so that they are searched for further gaps themselves.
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
  if (!turn_vertical_regions(Turn::Left, I2COORD(width, height) * kCellSize)) return;

  MapBuffer classes(height, width), scores(height, width);
  const SegmentSearch turned{classes.map(), scores.map(), search.rows_only};
  rotate_map_quarter(turned.classes, search.classes);
  rotate_map_quarter(turned.scores, search.scores);

  // A list of its own keeps the gaps that the caller already had from being turned with the new
  // ones.
  GapList found;
  search_regions(turned, TextDirection::vertical, regions, found);
  // Turning back takes the size of the turned map, in cells for gaps but in page units for
  // regions: a map of 100 by 60 cells was turned into one of 60 by 100.
  for (CLUMP* gap : found) gap->rotate_right({height, width});
  gaps.splice_back(found);
  turn_vertical_regions(Turn::Right, I2COORD(height, width) * kCellSize);
  unrotate_map_quarter(search.classes, turned.classes);
}

void rotate_map_quarter(const CellMap& turned, const CellMap& map) {
  for (int y = 0; y < map.height(); ++y) {
    const uint8_t* cells = map.row(y);
    // The rightmost column becomes the top row: at a width of 4, the cell at x 3, y 0 goes to row
    // 0, column 0, and the one at x 0, y 2 to row 3, column 2.
    for (int x = 0; x < map.width(); ++x) turned.row(map.width() - 1 - x)[y] = cells[x];
  }
}

void unrotate_map_quarter(const CellMap& map, const CellMap& turned) {
  for (int y = 0; y < map.height(); ++y) {
    uint8_t* cells = map.row(y);
    for (int x = 0; x < map.width(); ++x) cells[x] = turned.row(map.width() - 1 - x)[y];
  }
}

}  // namespace tevk
