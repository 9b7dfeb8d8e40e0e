#pragma once
// Layers on their way to the program that asked for them.
#include <optional>
#include <vector>

#include "engine/colour/layers/mrc_layers.h"

namespace tevk {

class CPage;

/// Masks needn't be as fine as the page: their sides may lie between its pixels.
struct LayerBox {
  double left = 0, top = 0, right = 0, bottom = 0;
};

/// One with neither image nor mask keeps a place free.
struct PageLayer {
  LayerBox box;
  std::optional<CImage> image{};
  std::optional<CImage> mask{};
  Colour colour = kBlack;  // without an image
};
MRC_LAYER_LIST* hand_over_layers(std::vector<PageLayer> layers);
void delete_mrc_layers(MRC_LAYER_LIST* list);

/// Stands on a page that was asked for its layers as files.
class MrcClass {
 public:
  explicit MrcClass(CPage& page) : page_(page) {}
  CPage& page() const { return page_; }

 private:
  CPage& page_;
};

}  // namespace tevk
