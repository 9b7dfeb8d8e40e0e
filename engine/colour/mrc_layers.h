#pragma once
// Layers of mixed raster content: a background, and images or single colours laid over it through masks. Hosts get
// these lists as they lie in memory.
#include <cstdint>

#include "host/base/errors.h"
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {

/// Coordinates are page pixels.
struct MRC_LAYER {
  CImage* image = nullptr;  // owned; null for a layer of one colour
  double left = 0;
  double top = 0;
  double right = 0;
  double bottom = 0;
  CImage* mask = nullptr;  // owned; null for the background
  Colour colour = kUndefinedColour;
  uint32_t masked = 0;
};
static_assert(sizeof(MRC_LAYER) == 56);

struct MRC_LAYER_LIST {
  MRC_LAYER* layers = nullptr;  // owned; the background first
  int32_t count = 0;
  int32_t reserved = 0;
};
static_assert(sizeof(MRC_LAYER_LIST) == 16);

/// An image file in memory and where it belongs, in the pixels of its layer.
struct MRC_MEM_LAYER {
  uint8_t* data = nullptr;  // owned
  uint32_t size = 0;
  tagRECT rect;
  uint32_t reserved = 0;
};
static_assert(sizeof(MRC_MEM_LAYER) == 32);

/// A page as files in memory: its bilevel image, then patches of colour.
struct MRC_MEM_LAYER_LIST {
  MRC_MEM_LAYER* layers = nullptr;  // owned
  int32_t count = 0;
  int32_t page_x_resolution = 0;
  int32_t page_y_resolution = 0;
  int32_t layer_x_resolution = 0;
  int32_t layer_y_resolution = 0;
  uint16_t bits_per_pixel = 0;
  uint16_t reserved = 0;
};
static_assert(sizeof(MRC_MEM_LAYER_LIST) == 32);

void delete_mrc_layers(MRC_LAYER_LIST* list);
void delete_mrc_mem_layers(MRC_MEM_LAYER_LIST* list);

/// Takes the object with a page's layers from the page.
void delete_mrc_info(MrcClass* info);

/// Makes a page of the files.
RECERR load_mrc_mem_layers(const MRC_MEM_LAYER_LIST& list, CPage** page);

/// Splits a page, or a part of it, into layers. `request` tells which.
RECERR get_mrc_layers_new(CPage& page, uint16_t request, const tagRECT* area, MRC_LAYER_LIST** list);

}  // namespace tevk
