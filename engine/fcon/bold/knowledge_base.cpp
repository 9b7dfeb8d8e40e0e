#include "engine/fcon/bold/bold.h"

namespace tevk {

void CBold::testLetterByKnowledgeBase(FCON_LETTER&) {}

}  // namespace tevk
