#pragma once
// Gaps between neighbouring characters, and their widths, as the combination model expects them.
#include "engine/model/groups/char_result.h"
#include "host/base/list.h"

namespace tevk {

/// The gap less what is usual between the two characters at their size, in units of its usual spread. `letters_only`
/// answers 0 for other pairs.
struct PairGap {
  float gap = 0;  // pixels
  float x_height = 0;
  bool italic = false;
  bool letters_only = false;
  // A figure in a place of known width: its own shape tells nothing.
  bool left_has_place = false;
  bool right_has_place = false;
};
float pair_gap_score_letters(const CHOICE& left, const CHOICE& right, const PairGap& pair);

/// How wide a character is in a font, or what the model concludes from the widths of others; 0 when neither tells.
float font_fit_score(const CHOICE& choice, int font_id);

/// A result with the reading that it is measured for.
struct ReadCharacter {
  const CHAR_RESULT& result;
  const CHOICE& choice;
};
/// Distances from centre to centre.
struct CentreOffset {
  float strokes = 0;  // a '1' counts by its stroke
  float boxes = 0;
};
CentreOffset pair_centre_offset(const ReadCharacter& left, const ReadCharacter& right, const DLIST<CHAR_GROUP>& groups);

/// The gaps of a sign between two digits, from the places of `digit_width` that these take.
struct SignGaps {
  float before = 0;
  float behind = 0;
};
SignGaps gaps_around_sign(const ReadCharacter& left, const CHAR_RESULT& sign, const ReadCharacter& right,
                          float digit_width, const DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
