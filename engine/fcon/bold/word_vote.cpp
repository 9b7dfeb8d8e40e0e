#include "engine/fcon/bold/bold.h"

namespace tevk {

void CBold::voteWords() {}

}  // namespace tevk
