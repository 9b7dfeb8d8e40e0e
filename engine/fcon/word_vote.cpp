#include "engine/fcon/bold.h"

namespace tevk {

void CBold::voteWords() {}

}  // namespace tevk
