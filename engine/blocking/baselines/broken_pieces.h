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
  bool group_stays = false;         // refuse rather than join the group to a wide piece
  CLASSIFIER_SLOT* slot = nullptr;  // reads what comes out; may be null
};
/// Joins two members, mostly the piece to the group; a group is joined to a piece that is wide enough for several
/// characters. Answers the one that is left, or null when nothing was joined.
CHAR_GROUP* line_absorb_piece(BK_LINE& line, const PieceJoin& join);

}  // namespace tevk
