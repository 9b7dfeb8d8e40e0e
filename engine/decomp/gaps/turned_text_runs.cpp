/*
 * Follows horizontal text on the map as it is and vertical text on a copy turned to the left.
 * Vertical text is moved out of the map before the first pass and merged back after the second, so
 * neither pass meets the other's text. The gaps are turned along and back again, and the returned
 * cuts are ignored because tracking has already changed the maps.
 */
#include "engine/decomp/gaps/turned_text_runs.h"

#include "engine/decomp/gaps/segment_search.h"
#include "engine/decomp/gaps/text_runs.h"
#include "engine/model/outlines/clump.h"

namespace tevk {
namespace {

/// Calls `visit` with each cell of a map and its place in the turned one.
template <class Visit>
void for_turned_cells(const CellMap& map, const CellMap& turned, Visit visit) {
  for (int y = 0; y < map.height(); ++y) {
    uint8_t* row = map.row(y);
    for (int x = 0; x < map.width(); ++x) visit(row[x], turned.row(map.width() - 1 - x)[y]);
  }
}

void take_vertical_text(const CellMap& classes, const CellMap& turned) {
  for_turned_cells(classes, turned, [](uint8_t& cell, uint8_t& turned_cell) {
    if ((cell & cell::vertical) == 0) return;
    turned_cell = cell & kTextRunBits;
    // The vertical bit stays behind and marks where the text came from until it is put back.
    cell &= static_cast<uint8_t>(~kTextRunBits);
  });
}

void put_back_vertical_text(const CellMap& classes, const CellMap& turned) {
  for_turned_cells(classes, turned, [](uint8_t& cell, uint8_t turned_cell) {
    if ((cell & cell::vertical) == 0 && turned_cell == 0) return;
    cell |= turned_cell;
    // Where tracking cut the text away, the cell has nothing left to be vertical.
    if ((cell & kTextRunBits) == 0) cell &= static_cast<uint8_t>(~cell::vertical);
  });
}

}  // namespace

void track_all_text_runs(const CellMap& classes, const CellMap& scores, DLIST<CLUMP>& gaps, bool has_vertical_text) {
  if (!has_vertical_text) {
    track_text_runs(classes, scores, gaps);
    return;
  }

  // Turned to the left.
  MapBuffer turned_classes(classes.height(), classes.width()), turned_scores(scores.height(), scores.width());
  take_vertical_text(classes, turned_classes.map());
  track_text_runs(classes, scores, gaps);

  const I2COORD size(classes.width(), classes.height());
  rotate_map_quarter(turned_scores.map(), scores);
  for (CLUMP* gap : gaps) gap->rotate(Turn::Left, size);
  track_text_runs(turned_classes.map(), turned_scores.map(), gaps);
  for (CLUMP* gap : gaps) gap->rotate(Turn::Right, I2COORD(size.y, size.x));
  put_back_vertical_text(classes, turned_classes.map());
}

}  // namespace tevk
