#pragma once
#include <vector>

#include "engine/tables/text_pieces.h"

namespace tevk {

/// Joins the text of zones whose rows go on in each other, as columns of a table do. Running text is left out.
std::vector<std::vector<TextPiece>> side_by_side(const std::vector<std::vector<TextPiece>>& zones);

I2BOX box_of(const std::vector<TextPiece>& pieces);

}  // namespace tevk
