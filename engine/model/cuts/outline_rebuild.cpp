#include "engine/model/cuts/outline_rebuild.h"

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

void rebuild_outlines_from_segments(SLIST<OUTLINE_SEGMENT>&, SLIST<OUTLINE_SEGMENT>&, const RebuiltOutlines&,
                                    DLIST<POLY_BASE>&) {}
std::unique_ptr<POLY_STEP> join_segment_lists(SLIST<OUTLINE_SEGMENT>&, SLIST<OUTLINE_SEGMENT>&) { return nullptr; }

}  // namespace tevk
