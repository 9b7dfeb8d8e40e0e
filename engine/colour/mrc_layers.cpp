/*
 * Frees layer lists with the images, masks and file bytes that they own; a null list is ignored,
 * and so are null images and masks.
 */
#include "engine/colour/mrc_layers.h"

namespace tevk {

void delete_mrc_layers(MRC_LAYER_LIST* list) {
  if (!list) return;
  for (int i = 0; i < list->count; ++i) {
    delete list->layers[i].image;
    delete list->layers[i].mask;
  }
  delete[] list->layers;
  delete list;
}

void delete_mrc_mem_layers(MRC_MEM_LAYER_LIST* list) {
  if (!list) return;
  for (int i = 0; i < list->count; ++i) delete[] list->layers[i].data;
  delete[] list->layers;
  delete list;
}

}  // namespace tevk
