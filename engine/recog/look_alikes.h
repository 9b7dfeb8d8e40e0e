#pragma once
// Strokes and marks that classifiers confuse, by what each of them proposes.
#include "engine/model/groups/char_result.h"

namespace tevk {

class POLY_REGN;

/// What a tall stroke may be; the bits are those of `result_analyse_overhangs`.
struct StrokeQuestion {
  int font_id = 0;
  bool allow_one = false;      // keeps '1' in any case
  bool by_votes_only = false;  // the shape isn't looked at
};
int stroke_class_mask(const CHAR_RESULT& result, const StrokeQuestion& question, const POLY_REGN& region);

enum PunctuationReading : uint8_t { kMayBeFullStop = 1, kMayBeComma = 2 };
/// A sum of PunctuationReading bits.
int punct_class_mask(const CHAR_RESULT& result);

/// Which sources read '1', 'I' and 'l', and how high they rank them: a key for the model's trees of lone 'I' and '1'.
int tall_letter_votes_key(const CHAR_RESULT& result);

/// Marks the choices that may not stay beside the first one of their source.
void refresh_source_votes(CHAR_RESULT& result);

}  // namespace tevk
