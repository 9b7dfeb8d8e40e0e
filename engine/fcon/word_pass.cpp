#include "engine/fcon/words.h"

namespace tevk {

void build_fcon_words(FCON_STATE&) {}

}  // namespace tevk
