/*
 * Lays a grid of cells over an area, one more each way than fit whole, and answers 1 when filled,
 * leaving the lists of groups alone.
 */
#include "engine/blocking/line_finder.h"

namespace tevk {

LINE_FINDER::LINE_FINDER(const I2BOX& area, int dpi, SKEW_LINE_SET* set)
    : box(area),
      resolution(dpi),
      columns(area.width() / kFinderCell + 1),
      rows(area.height() / kFinderCell + 1),
      cells(static_cast<std::size_t>(columns) * rows),
      line_set(set) {}
LINE_FINDER::~LINE_FINDER() = default;

int LINE_FINDER::fill(DLIST<CHAR_GROUP>&) { return 1; }
void LINE_FINDER::output(DLIST<CHAR_GROUP>&) {}

}  // namespace tevk
