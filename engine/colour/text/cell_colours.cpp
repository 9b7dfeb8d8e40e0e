/*
 * Finds a ground colour for each table cell and stores it in the zone. With colours, a cell is
 * measured inside its sides, like cells are united over the whole table, and then cells are evened
 * out along their rows. With only black and white, a cell is dark or light by its ink. Both ways
 * go through for_tables, which settles the zone's colour first, and through cell_colour, which
 * decides whether a cell needs a colour of its own. The lists of cells keep the order of the
 * table, as results are written back by index.
 */
#include "engine/colour/text/cell_colours.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "engine/colour/colour_mean.h"
#include "engine/colour/text/run_clusters.h"
#include "engine/colour/text/run_colour.h"
#include "engine/params/colour.h"
#include "host/image/debug_window.h"
#include "host/page/slant.h"

namespace tevk {
namespace {

/// The area of a cell without its sides, as it lies on the page.
tagRECT inner_box(const CZone& zone, const CELL_INFO& cell) {
  constexpr int kBlur = 2;
  const auto side = [&cell](Side i) {
    // Half of the side's width, rounded up, and two pixels more are left out, so that the side
    // doesn't tint the measured ground: a width of 5 takes off 3 + 2 = 5 pixels, a cell edge
    // without a side 2.
    return kBlur + (cell.side_styles[i] == SideStyle::None ? 0 : (cell.side_widths[i] + 1) / 2);
  };
  const tagRECT& rect = cell.rect;
  return cell_on_page(
      zone, {rect.left + side(kLeft), rect.top + side(kTop), rect.right - side(kRight), rect.bottom - side(kBottom)});
}

/// Cells whose colours lie close together get one: the nearest first.
void cluster_cell_colours(std::span<FG_RUN> cells) {
  // Cells that share a colour, which is the mean over the members. The pointers lead into the
  // caller's cells, which must stay in place until the colours are written back.
  struct CELL_CLUSTER {
    std::vector<FG_RUN*> members;
    RGB8 colour;
    int weight() const { return static_cast<int>(members.size()); }
  };
  std::vector<CELL_CLUSTER> clusters;
  for (FG_RUN& cell : cells) clusters.push_back({{&cell}, cell.ink});

  const auto unite_one = [&](std::size_t a, int radius) {
    CELL_CLUSTER& cluster = clusters[a];
    // Only later clusters are candidates, so an erased one never lies before `a`, and the loop
    // over the indices stays valid. The last cluster has no candidates and answers false.
    const auto others = std::span(clusters).subspan(a + 1);
    const auto distance = [&](const CELL_CLUSTER& other) { return rgb_sq_distance(cluster.colour, other.colour); };
    const auto nearest = std::ranges::min_element(others, {}, distance);
    if (nearest == others.end()) return false;
    // The first member decides for its cluster: one with plain ink accepts only exactly the same
    // colour, others a likeness that grows with the radius.
    const bool belongs_there =
        cluster.members.front()->has_plain_ink
            ? distance(*nearest) == 0
            : may_be_one_print(cluster.colour, nearest->colour, 3 * radius * radius, kCellTolerance);
    if (!belongs_there) return false;
    ColourMean mean;
    for (const CELL_CLUSTER& each : {std::cref(cluster), std::cref(*nearest)}) mean.add(each.colour, each.weight());
    // Colour and members have to be taken over before the erasing, which ends the use of
    // `nearest`.
    cluster.colour = mean.truncated();
    cluster.members.insert(cluster.members.end(), nearest->members.begin(), nearest->members.end());
    clusters.erase(clusters.begin() + (&*nearest - clusters.data()));
    return true;
  };
  // Small radii come first, so that close colours unite before means drift. The limit handed on
  // goes from 3 * 5 * 5 = 75 up to 2700.
  for (int radius = 5; radius <= 30; radius += 5) {
    // A united cluster has a new mean that may now be near another one, so the pass is repeated
    // until nothing changes. Each change removes a cluster, so this ends.
    for (bool has_changed = true; has_changed;) {
      has_changed = false;
      for (std::size_t a = 0; a < clusters.size(); ++a) has_changed |= unite_one(a, radius);
    }
  }
  for (const CELL_CLUSTER& cluster : clusters) {
    for (FG_RUN* cell : cluster.members) cell->ink = cluster.colour;
  }
}

using CellRow = std::vector<FG_RUN*>;

// Cells that only touch don't share rows: one that ends at 40 and one that starts at 40 are apart.
bool share_rows(const FG_RUN& a, const FG_RUN& b) { return a.box.top < b.box.bottom && b.box.top < a.box.bottom; }

/// The rows of a table, each from left to right. A cell beside many others ends its row: they are several.
std::vector<CellRow> find_rows(std::span<FG_RUN> cells) {
  constexpr std::size_t kMostBeside = 4;
  std::vector<CellRow> right_of(cells.size());
  std::vector<bool> has_left(cells.size());
  for (std::size_t left = 0; left < cells.size(); ++left) {
    for (std::size_t right = 0; right < cells.size(); ++right) {
      // Neighbours must meet exactly: the right side of one has the same coordinate as the left
      // side of the other.
      if (cells[left].box.right != cells[right].box.left || !share_rows(cells[left], cells[right])) continue;
      right_of[left].push_back(&cells[right]);
      has_left[right] = true;
    }
  }
  std::vector<CellRow> rows;
  for (std::size_t first = 0; first < cells.size(); ++first) {
    // A row starts at a cell with nothing to its left; one without neighbours on either side makes
    // no row.
    if (has_left[first] || right_of[first].empty()) continue;
    CellRow row, open{&cells[first]};
    while (!open.empty()) {
      FG_RUN* cell = open.back();
      open.pop_back();
      if (std::ranges::find(row, cell) != row.end()) continue;
      row.push_back(cell);
      const CellRow& beside = right_of[cell - cells.data()];
      if (beside.size() > kMostBeside) continue;
      // Pushed in reverse, so that the first neighbour is taken from the stack first. Each has to
      // share rows with the first cell; otherwise a tall cell in between would bring in cells from
      // the rows below. A cell may belong to several rows.
      std::copy_if(beside.rbegin(), beside.rend(), std::back_inserter(open),
                   [&](const FG_RUN* next) { return share_rows(*next, cells[first]); });
    }
    rows.push_back(std::move(row));
  }
  return rows;
}

/// Cells that differ a little from their neighbours in a row take their colour.
void smooth_rows(std::span<FG_RUN> cells) {
  constexpr int kFarthest = 2000, kSame = 1000;
  for (const CellRow& row : find_rows(cells)) {
    for (std::size_t i = 0; i + 1 < row.size(); ++i) {
      // References, so a change counts at once for the next pair: a chain of slightly different
      // cells takes the colour of its first cell as long as each is near to that.
      RGB8 &a = row[i]->ink, &b = row[i + 1]->ink;
      const int apart = redmean_distance(a, b);
      if (apart == 0 || apart > kFarthest) continue;
      const FG_RUN* next = i + 2 < row.size() ? row[i + 2] : nullptr;
      // Below 1000 the right cell gives way. From 1000 to 2000 it does so only when the cell after
      // it, or at the end of the row the one before the pair, has the left colour: A, B, A becomes
      // A, A, A.
      if (apart < kSame || (next ? next->ink == a : i > 0 && row[i - 1]->ink == a)) {
        b = a;
      } else if (next && i == 0 && next->ink == b) {
        a = b;
      }
    }
  }
}

Colour cell_colour(RGB8 measured, Colour zone_colour, bool is_textual_pdf) {
  const RGB8 colour = is_white_ground(measured) ? rgb_of(kWhite) : snap_grey_extreme(measured, is_textual_pdf);
  // A white cell in a white table stays undefined, as the table's colour already says it. In a
  // table without a colour, white is written out.
  return colour.word() == kWhite && zone_colour == kWhite ? kUndefinedColour : colour.word();
}

/// Calls `colour(zone index, its colour)` for each table. Only white tables keep a colour of their own.
void for_tables(CPage& page, const std::function<void(int, Colour)>& colour_cells) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).type != WT_TABLE || !page.OCRZone(i).table) continue;
    if (page.OCRZone(i).colour != kWhite) page.SetOCRZoneColor(i, kUndefinedColour);
    // The colour is read again here, so that the cells are judged by what the zone has after the
    // reset.
    colour_cells(i, page.OCRZone(i).colour);
  }
}

void show_cell_colours(const CPage& page) {
  if (!foreground_display_cellcolors) return;
  const CImage& image = *page.GetImage(kBilevelImage);
  const auto window = MANWIN::create_window("Cell colors", {0, 0, image.x_size() + 1.0f, image.y_size() + 1.0f});
  if (!window) return;
  window->pen_color(pen::gold);
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (!zone.table) continue;
    for (std::size_t cell = 0; cell < zone.table->cells.size(); ++cell) {
      const CELL_INFO& info = zone.table->cells[cell];
      // Cells without a colour are filled with a strong pink, to tell them from white ones.
      const RGB8 colour = rgb_of(is_defined(info.colour) ? info.colour : make_colour(255, 25, 255));
      const tagRECT box = cell_on_page(zone, info.rect);
      window->brush_color({colour.red, colour.green, colour.blue});
      window->rectangle(box);
      window->text(static_cast<float>(box.left), static_cast<float>(box.top + 20), std::to_string(cell));
    }
  }
  window->update();
}

}  // namespace

void table_cell_colours(CForeground& page) {
  // The boxes of image letters are added before any cell is measured, because measure_cell gets
  // them along with `page`.
  for (const LETTER& letter : page.page.GetLetters().GetText()) {
    if (letter.code == kImageCode) page.image_letters.push_back(to_rect(letter.box()));
  }
  for_tables(page.page, [&page](int index, Colour zone_colour) {
    const CZone& zone = page.page.OCRZone(index);
    std::vector<FG_RUN> cells;
    for (const CELL_INFO& cell : zone.table->cells) {
      const PAPER_COLOUR ground = measure_cell(page, inner_box(zone, cell));
      // The box keeps the coordinates of the table, which is enough for comparing cells with each
      // other; only the measuring needs page coordinates.
      cells.push_back({.box = cell.rect, .ink = ground.colour, .has_plain_ink = ground.is_plain});
    }
    // Colours are united over the whole table first, so that smooth_rows can look for neighbours
    // with exactly equal colours.
    cluster_cell_colours(cells);
    consolidate_cells(cells, zone_colour, page.is_scan);
    smooth_rows(cells);
    for (std::size_t i = 0; i < cells.size(); ++i) {
      page.page.SetOCRZoneCellColor(index, static_cast<int>(i),
                                    cell_colour(cells[i].ink, zone_colour, page.page.isTextualPdf()));
    }
  });
  show_cell_colours(page.page);
}

void table_cells_in_black_and_white(CPage& page, const CImage& ink) {
  const bool is_inverted = page.GetPreprocFlags().has(PreprocFlag::Inverted);
  for_tables(page, [&](int index, Colour zone_colour) {
    const CZone& zone = page.OCRZone(index);
    for (std::size_t i = 0; i < zone.table->cells.size(); ++i) {
      // On an inverted page ink and paper have changed places, so a box that is dark in `ink`
      // counts as white there.
      const bool is_dark = is_dark_box(ink, inner_box(zone, zone.table->cells[i])) != is_inverted;
      page.SetOCRZoneCellColor(index, static_cast<int>(i),
                               cell_colour(rgb_of(is_dark ? kBlack : kWhite), zone_colour, page.isTextualPdf()));
    }
  });
}

// Null when the letter lies outside of a table or its cell number is out of range. `letter.zone`
// must be the index of an OCR zone. The pointer leads into the page's table and lasts only as long
// as its cells.
const CELL_INFO* cell_of(const CPage& page, const LETTER& letter) {
  const CZone& zone = page.OCRZone(letter.zone);
  const bool has_cell = zone.type == WT_TABLE && zone.table && letter.cell >= 0 &&
                        letter.cell < static_cast<int>(zone.table->cells.size());
  return has_cell ? &zone.table->cells[letter.cell] : nullptr;
}

bool reads_inverse(const CPage& page, const CImage& ink, const LETTER& letter) {
  const CZone& zone = page.OCRZone(letter.zone);
  const CELL_INFO* cell = cell_of(page, letter);
  // Within a table the letter's own cell decides, as a heading may be dark while the rest is
  // light; elsewhere the flag of the zone does.
  return cell ? is_dark_box(ink, inner_box(zone, *cell)) : zone.Zflags.has(ZoneFlag::Inverse);
}

}  // namespace tevk
