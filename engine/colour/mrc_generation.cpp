/*
 * Answers each request for layers with kErrEngine and leaves `list` unwritten.
 */
#include "engine/colour/mrc_layers.h"

namespace tevk {

void delete_mrc_info(MrcClass*) {}
RECERR get_mrc_layers_new(CPage&, uint16_t, const tagRECT*, MRC_LAYER_LIST**) { return kErrEngine; }

}  // namespace tevk
