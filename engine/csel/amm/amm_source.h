#pragma once
// The adaptive matcher: it learns the characters of a page from the words that are surely right.
#include "engine/slots/classifier_slot.h"

namespace tevk {

ClassifierPlugin amm_plugin();

}  // namespace tevk
