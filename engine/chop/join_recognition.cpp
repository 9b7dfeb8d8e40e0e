/*
 * Nothing gets joined: the answers are a null cell, empty pieces and 0, and the arguments stay
 * untouched.
 */
#include "engine/chop/join_recognition.h"

namespace tevk {

CHAR_RESULT* vp_join_recognize(CHAR_RESULT&, CHAR_RESULT&, const PieceJob&) { return nullptr; }
JoinedPieces vp_join_from_piece(CHAR_RESULT&, CHAR_RESULT*, const PieceJob&) { return {}; }
int vp_join_to_piece(CHAR_RESULT&, CHAR_RESULT*, const PieceJob&) { return 0; }

}  // namespace tevk
