#pragma once
// How a font sets its figures: whether a wide gap between two of them is a space, and whether a sign among them takes
// as much room as a figure.
#include "engine/model/fonts/font_record.h"
#include "engine/recog/fonts/font_word.h"
#include "engine/recog/spacing/pair_gaps.h"

namespace tevk {

CentreOffset digit_distance(const FontLetter& left, const FontLetter& right, const POLY_REGN& region);
/// Notes a wide gap, or votes on whether the font's digits keep to places of one width.
void vote_digit_gap(FONT_RECORD& font, const FontLetter& left, const FontLetter& right, float gap,
                    const POLY_REGN& region);
/// Votes on signs between digits that begin in the word.
void vote_digit_punct_spacing(FONT_RECORD& font, const FONT_WORD& word);

}  // namespace tevk
