#pragma once
// From which gap on two characters belong to different words.
#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_result.h"
#include "engine/recog/spacing/digit_spacing.h"

namespace tevk {

class POLY_REGN;
class WORD_ARC;

struct SpacedCharacter {
  const CHAR_RESULT& result;
  const CHOICE& choice;
  const WORD_ARC& word;
};

struct SpaceThreshold {
  float gap = 0;         // pixels; 0 when no font tells
  float correction = 0;  // to add to a measured gap: what the shapes of the two characters take from it
  SampleSummary word_gap;
  SampleSummary letter_gap;
};
/// `digit_width` is that of figures set to one width, 0 for none; `outer_gap` a letter gap that was measured close by,
/// 0 for none.
SpaceThreshold pair_space_threshold(const SpacedCharacter& left, const SpacedCharacter& right, const POLY_REGN& region,
                                    float digit_width = 0, float outer_gap = 0);

}  // namespace tevk
