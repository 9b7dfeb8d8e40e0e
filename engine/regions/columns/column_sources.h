#pragma once
// Where the columns of a page are looked for: its text regions by what they may tell.
#include <vector>

#include "engine/regions/columns/column.h"

namespace tevk {

struct BlockingPage;

struct ColumnSources {
  std::vector<ColumnPieces> aligned;  // of each block with even edges
  ColumnPieces minor;                 // of headings, captions and the like
  ColumnPieces others;
  std::vector<I2BOX> overlapped_text;  // boxes of text that other text overlaps, by their bottom sides
};

/// Notes on the lines whether they keep to the margins of their block. The regions change their order: minor ones and
/// then aligned blocks go to the end.
ColumnSources classify_regions_for_columns(BlockingPage& page);

}  // namespace tevk
