/*
 * Turns colour changes in an indexed image into a coarse map of cells. colour_edge_image marks the
 * pixels first; the clearing functions then wipe marks along known outlines in that same image,
 * which has an effect only before render_edge_map reads it. That last step samples the marks into
 * EdgeCells, empties the zones, drops long straight lines and hands the bytes over.
 */
#include "engine/colour/areas/edge_map.h"

#include <algorithm>
#include <cstdlib>

#include "engine/colour/palette_views.h"
#include "engine/decomp/cell_map.h"
#include "engine/params/pipeline.h"
#include "host/image/shapes/line_search.h"

namespace tevk {
namespace {

constexpr uint8_t kMarked = 125;

/// The cells of a page, with room around.
struct EdgeCells {
  // A page 100 pixels wide gets 12 whole cells and 2 spare ones. Filling starts at cell 0, so the
  // spare ones lie at the right and the bottom.
  explicit EdgeCells(I2COORD page_size)
      : columns(page_size.x / kCellSize + 2),
        rows(page_size.y / kCellSize + 2),
        cells(std::size_t{1} * columns * rows) {}

  void clear(const tagRECT& area) {
    for (int y = std::max(area.top, 0); y < std::min(area.bottom, rows); ++y) {
      for (int x = std::max(area.left, 0); x < std::min(area.right, columns); ++x) cells[y * columns + x] = 0;
    }
  }
  /// Rules and frames are found by other means.
  void clear_long_lines(int shortest) {
    CImage marks(columns, rows, 1);
    for (int y = 0; y < rows; ++y) {
      for (int x = 0; x < columns; ++x) {
        if (cells[y * columns + x] != 0) marks.row(y)[x / 8] |= 0x80 >> x % 8;
      }
    }
    // Both searches read the same marks, since found lines are cleared in the cells alone; a
    // vertical line thus can't break a horizontal one that it crosses.
    for (const bool vertical : {true, false}) {
      const LineSearch search{.vertical = vertical, .least_length = shortest, .most_width = shortest};
      for (const RECLINE& line : ImgSearchLine(marks, search)) {
        const int before = line.width / 2, behind = line.width - before + 1;
        clear(vertical ? tagRECT{line.x1 - before, line.y1, line.x1 + behind, line.y2 + 1}
                       : tagRECT{line.x1, line.y1 - before, line.x2 + 1, line.y1 + behind});
      }
    }
  }

  int columns;
  int rows;
  std::vector<uint8_t> cells;
};

void save_edges(const EdgeCells& map, const std::string& name) {
  RgbPalette colours{};  // black, but for what isn't marked
  colours[255] = rgb_of(kWhite);
  save_inverted_buffer(cpparse_saveedgeimage, map.cells, map.columns, colours, name);
}

}  // namespace

CImage colour_edge_image(const CImage& indexed) {
  CImage edges(indexed.x_size(), indexed.y_size(), 8, indexed.x_resolution(), indexed.y_resolution());
  for (int y = 1; y + 1 < indexed.y_size(); ++y) {
    for (int x = 1; x + 1 < indexed.x_size(); ++x) {
      const uint8_t colour = indexed.row(y)[x];
      bool differs = false;
      for (int beside = y - 1; beside <= y + 1; ++beside) {
        const uint8_t* pixels = indexed.row(beside) + x;
        differs = differs || pixels[-1] != colour || pixels[0] != colour || pixels[1] != colour;
      }
      if (differs) edges.row(y)[x] = kMarked;
    }
  }
  return edges;
}

void clear_edges_along_outline(const POLY_VECT& outline, CImage& edges) {
  for (const VectorEdge edge : outline.edges()) {
    // At least 1, to keep the divisions below from failing on an edge of no length. For dx = 6 and
    // dy = -2 there are 6 steps, and i = 3 lies at (3, -1) from the start.
    const int steps = std::max({std::abs(edge.dx), std::abs(edge.dy), 1});
    for (int i = 0; i <= steps; ++i) {
      // The outline runs between the pixels that it parts.
      const int x = edge.x + edge.dx * i / steps, y = edge.y + edge.dy * i / steps;
      edges.ClearRect(tagRECT{x - 1, y - 1, x + 1, y + 1});
    }
  }
}

void clear_edges_along_rect_regions(const DLIST<POLY_BASE>& areas, CImage& edges) {
  for (const POLY_BASE* area : areas) {
    clear_edges_along_rect_regions(area->children, edges);
    if (area->test_shape(ShapeFlag::rectangular)) {
      clear_edges_along_outline(static_cast<const POLY_VECT&>(*area), edges);
    }
  }
}

std::vector<uint8_t> render_edge_map(const CImage& edges, I2COORD page_size, std::span<const tagRECT> zones) {
  EdgeCells map(page_size);
  const int columns = map.columns - 2, rows = map.rows - 2;
  for (int y = 0; y < rows; ++y) {
    // One pixel speaks for each cell: with 200 pixels for 100 columns, cell 3 reads pixel 6.
    const uint8_t* row = edges.row(y * edges.y_size() / rows);
    for (int x = 0; x < columns; ++x) {
      if (row[x * edges.x_size() / columns] == kMarked) map.cells[y * map.columns + x] = cell::picture;
    }
  }
  save_edges(map, "maps1");
  for (const tagRECT& zone : zones) {
    const CellSpan across = covered_cells(zone.left, zone.right), down = covered_cells(zone.top, zone.bottom);
    map.clear({across.first, down.first, across.end, down.end});
  }
  constexpr int kInches = 5;  // a fifth of one is a long line
  // The resolution of the cell map, divided by 5: at 75 pixels to the inch, 600 pixels and 300
  // columns it is 37, which gives 7 cells.
  map.clear_long_lines(std::max(1, edges.x_resolution() * columns / edges.x_size() / kInches));
  save_edges(map, "maps_ohne");
  return std::move(map.cells);
}

}  // namespace tevk
