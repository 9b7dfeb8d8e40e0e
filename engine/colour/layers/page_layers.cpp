/*
 * Turns layers held by value into the raw list that a program gets, and frees such a list with all
 * it owns.
 */
#include "engine/colour/layers/page_layers.h"

#include <memory>
#include <utility>

namespace tevk {

MRC_LAYER_LIST* hand_over_layers(std::vector<PageLayer> layers) {
  const auto delete_list = [](MRC_LAYER_LIST* list) { delete_mrc_layers(list); };
  // Frees what is already filled in if a later allocation throws.
  std::unique_ptr<MRC_LAYER_LIST, decltype(delete_list)> list(new MRC_LAYER_LIST, delete_list);
  list->layers = new MRC_LAYER[layers.size()];
  for (PageLayer& layer : layers) {
    // The count grows before the images are made, so that clean-up reaches this record too, whose
    // pointers start as null.
    MRC_LAYER& record = list->layers[list->count++];
    if (layer.image) record.image = new CImage(std::move(*layer.image));
    if (layer.mask) record.mask = new CImage(std::move(*layer.mask));
    record.left = layer.box.left;
    record.top = layer.box.top;
    record.right = layer.box.right;
    record.bottom = layer.box.bottom;
    record.colour = record.image ? kUndefinedColour : layer.colour;
    record.masked = record.mask != nullptr;
  }
  return list.release();
}

void delete_mrc_layers(MRC_LAYER_LIST* list) {
  if (!list) return;
  for (int i = 0; i < list->count; ++i) {
    delete list->layers[i].image;
    delete list->layers[i].mask;
  }
  delete[] list->layers;
  delete list;
}

}  // namespace tevk
