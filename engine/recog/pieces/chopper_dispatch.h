#pragma once
#include "engine/recog/pieces/piece_job.h"

namespace tevk {

class CHAR_RESULT;

/// Whether a cell isn't read, or likely wrong.
bool hardly_reads(const CHAR_RESULT& cell);

/// Cuts a cell with the first chopper that finds a place, recognises both pieces, and goes on with pieces wider than
/// `min_width` that stay unrecognised. Answers how many cuts were made.
int dispatch_chopper(CHAR_RESULT& cell, const PieceJob& job, int min_width);

}  // namespace tevk
