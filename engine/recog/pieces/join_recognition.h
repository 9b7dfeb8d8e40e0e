#pragma once
// Recognises neighbouring pieces as one character.
#include "engine/recog/pieces/piece_job.h"
#include "host/base/geometry.h"

namespace tevk {

class CHAR_RESULT;
struct LineRows;

/// Whether pieces with this box together are wider than any letter in a line with these rows.
bool is_wider_than_letters(const I2BOX& box, const LineRows& rows);

/// The result over both, with its choices; null when they can't be joined.
CHAR_RESULT* vp_join_recognize(CHAR_RESULT& left, CHAR_RESULT& right, const PieceJob& job);

struct JoinedPieces {
  int count = 0;                // results made
  CHAR_RESULT* cell = nullptr;  // that ends where the right piece ends
};
/// Joins a piece with the one before it, and with the last group of that one alone.
JoinedPieces vp_join_from_piece(CHAR_RESULT& right, CHAR_RESULT* left, const PieceJob& job);
/// The same with the piece behind it; answers how many results were made.
int vp_join_to_piece(CHAR_RESULT& left, CHAR_RESULT* right, const PieceJob& job);

}  // namespace tevk
