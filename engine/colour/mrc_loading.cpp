/*
 * Answers 0 for a list without files, otherwise kErrEngine; `page` stays unwritten.
 */
#include "engine/colour/mrc_layers.h"

namespace tevk {

RECERR load_mrc_mem_layers(const MRC_MEM_LAYER_LIST& list, CPage**) { return list.count < 1 ? 0 : kErrEngine; }

}  // namespace tevk
