/*
 * Answers no to each question about joining pieces; absorbing a piece hands back the join's group
 * and leaves line, group and piece as they were.
 */
#include "engine/blocking/broken_pieces.h"

namespace tevk {

bool groups_may_join(const CHAR_GROUP&, const CHAR_GROUP&, int, int) { return false; }
bool piece_overlaps(const CHAR_GROUP&, const CHAR_GROUP&) { return false; }
bool piece_may_join_line(const BK_LINE&, const CHAR_GROUP&, const CHAR_GROUP&, int) { return false; }
bool piece_touches(const BK_LINE&, const CHAR_GROUP&, const CHAR_GROUP&, int) { return false; }
CHAR_GROUP* line_absorb_piece(BK_LINE&, const PieceJoin& join) { return join.group; }

}  // namespace tevk
