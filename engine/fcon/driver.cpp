#include "engine/fcon/driver.h"

namespace tevk {

void fconForLETTER(CPage&, const LETTER_STREAM&, Flags<FontAttribute>) {}

}  // namespace tevk
