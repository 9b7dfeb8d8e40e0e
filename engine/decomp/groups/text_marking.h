#pragma once
#include <cstdint>

namespace tevk {

class POLY_BASE;

/// Marks outlines whose thin or ragged ink outweighs the solid ink in their holes, as text does. Answers that balance.
int64_t mark_text_outlines(POLY_BASE& node);

}  // namespace tevk
