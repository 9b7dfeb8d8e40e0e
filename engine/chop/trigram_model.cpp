/*
 * Scores each triple of characters as 0 and reports the model as loaded.
 */
#include "engine/chop/trigram_model.h"

namespace tevk {

int trigram_score(char16_t, char16_t, char16_t, int, TrigramMode) { return 0; }
bool load_vtdata() { return true; }

}  // namespace tevk
