#pragma once
// Layers of mixed raster content: a background, and images or single colours laid over it through masks. Programs get
// these lists as they lie in memory.
#include <cstdint>

#include "host/base/geometry.h"
#include "host/image/image.h"
#include "host/page/colour_word.h"

namespace tevk {

/// What a program may ask for.
namespace layer_request {
constexpr uint16_t selector = 0x1;  // comes with the foreground in any case
constexpr uint16_t foreground = 0x2;
constexpr uint16_t background = 0x4;
constexpr uint16_t foreground_reduction = 0x8;  // this and the next two bits: 2, 3 or 4 times coarser than the mask
constexpr uint16_t background_reduction = 0x40;
}  // namespace layer_request

/// Coordinates are page pixels.
struct MRC_LAYER {
  CImage* image = nullptr;  // owned; null for a layer of one colour
  double left = 0;
  double top = 0;
  double right = 0;
  double bottom = 0;
  CImage* mask = nullptr;  // owned; null for the background
  Colour colour = 0;       // kUndefinedColour for a layer with an image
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

struct MRC_MEM_LAYER_LIST {
  MRC_MEM_LAYER* layers = nullptr;  // owned; the page's bilevel image first
  int32_t count = 0;
  int32_t page_x_resolution = 0;
  int32_t page_y_resolution = 0;
  int32_t layer_x_resolution = 0;
  int32_t layer_y_resolution = 0;
  uint16_t bits_per_pixel = 0;  // of the page's colour image
  uint16_t reserved = 0;
};
static_assert(sizeof(MRC_MEM_LAYER_LIST) == 32);

}  // namespace tevk
