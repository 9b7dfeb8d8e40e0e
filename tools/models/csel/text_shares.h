#pragma once
#include <cstdint>

namespace tevk {

/// How many of 100,000 characters of running text are this one, roughly. It decides how well a character is learnt, and
/// for which one a doubtful glyph is taken.
int text_share(uint16_t engine_code);

}  // namespace tevk
