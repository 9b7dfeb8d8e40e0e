#include "tools/cgtest/known_letters.h"

namespace tevk {

void plug_in_known_letters() {}

}  // namespace tevk
