/*
 * Appending changes neither segment, and closing one answers a null outline.
 */
#include "engine/chop/chain_closing.h"

#include "engine/model/chain_outline.h"

namespace tevk {

void append_segment(OUTLINE_SEGMENT&, OUTLINE_SEGMENT&) {}
std::unique_ptr<POLY_STEP> close_segment(OUTLINE_SEGMENT&) { return nullptr; }

}  // namespace tevk
