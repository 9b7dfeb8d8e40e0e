#pragma once
// Tests and steps for joining the pieces of broken characters in a line.
#include "engine/blocking/block_records.h"

namespace tevk {

class CLASSIFIER_SLOT;

/// False when one lies clearly above the other, or an accent doesn't stand over a part of the other.
bool groups_may_join(const CHAR_GROUP& a, const CHAR_GROUP& b, int max_gap, int max_overlap);
bool piece_overlaps(const CHAR_GROUP& group, const CHAR_GROUP& piece);
/// Whether a piece belongs to the group by its place against the line's baseline.
bool piece_may_join_line(const BK_LINE& line, const CHAR_GROUP& group, const CHAR_GROUP& piece, int tolerance);
bool piece_touches(const BK_LINE& line, const CHAR_GROUP& group, const CHAR_GROUP& piece, int tolerance);

struct PieceJoin {
  CHAR_GROUP* group;
  CHAR_GROUP* piece;
  bool keep_piece = false;  // the piece absorbs the group
  CLASSIFIER_SLOT* slot = nullptr;
};
/// Joins both; answers the one that is left.
CHAR_GROUP* line_absorb_piece(BK_LINE& line, const PieceJoin& join);

}  // namespace tevk
