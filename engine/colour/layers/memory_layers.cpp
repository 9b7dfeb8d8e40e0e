#include "engine/colour/layers/memory_layers.h"

namespace tevk {

void delete_mrc_mem_layers(MRC_MEM_LAYER_LIST* list) {
  if (!list) return;
  for (int i = 0; i < list->count; ++i) delete[] list->layers[i].data;
  delete[] list->layers;
  delete list;
}

RECERR load_mrc_mem_layers(const MRC_MEM_LAYER_LIST& list, CPage**) { return list.count < 1 ? 0 : kErrEngine; }

}  // namespace tevk
