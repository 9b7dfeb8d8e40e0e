#pragma once
#include <optional>

#include "engine/fcon/records.h"

namespace tevk {

/// What two fonts are compared for: beside each other in lines, anywhere on the page, or one of a few letters with a
/// font that they may belong to.
enum class FontComparison { neighbours, page, few_letters };
/// 0 when they can't be one font, else the more the closer they are.
int font_likeness(const FONT_GROUP& a, const FONT_GROUP& b, FontComparison comparison);
/// How far their heights are apart on the average; none when they have none in common.
std::optional<int> height_distance(const FONT_GROUP& a, const FONT_GROUP& b);

/// One font of two.
FONT_GROUP merged_font(const FONT_GROUP& a, const FONT_GROUP& b);

}  // namespace tevk
