#include "engine/csel/character_codes.h"

namespace tevk {

bool code_in_language(uint16_t, int, CselContent) { return false; }
std::vector<uint16_t> similar_chars_of(uint16_t) { return {}; }
std::vector<uint16_t> similar_chars_in_set(uint16_t, int, CselContent) { return {}; }
uint8_t accent_classes_of_similars(uint16_t, int, CselContent) { return 0; }
uint16_t compose_accent(uint16_t, uint16_t) { return 0; }
std::span<const uint16_t> language_accents(int) { return {}; }
bool is_accent_mark(uint16_t, int) { return false; }

}  // namespace tevk
