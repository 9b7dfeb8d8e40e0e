/*
 * Builds a page from a bilevel image file and the patches of colour that lie on it. Which
 * resolutions are given decides what comes out: a lone colour image, a bilevel page, or the ink
 * with its patches laid over it. Patches are decoded, scaled to page pixels and collected first,
 * then pasted together, so that their ink comes from one canvas. The caller's page is replaced
 * only as the last step of a path that succeeds; after an error it is what it was before.
 */
#include "engine/colour/layers/memory_layers.h"

#include <algorithm>
#include <span>
#include <vector>

#include "engine/colour/palette_views.h"
#include "engine/params/colour.h"
#include "host/image/depth.h"
#include "host/image/files.h"
#include "host/image/ink/binarise.h"
#include "host/image/scale.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Edges of patches turn into paper beside it.
constexpr uint8_t kLightGrey = 0xEB;

// The image already has the size of `place` and the depth of the page's colour image, so that
// paste can copy it as it is.
struct Patch {
  CImage image;
  tagRECT place;  // on the page
};

/// Leaves the image empty, with an error, when the file can't be read.
RECERR load(const MRC_MEM_LAYER& layer, CImage& image) {
  LoadedImage loaded = load_image(std::span(layer.data, layer.size), "the layer");
  if (!loaded) return _kRecSetError(kErrCannotOpenFile, "mrc", __LINE__, loaded.error);
  image = std::move(loaded.image);
  return 0;
}

// Any depth but 8 gives colour; the loader lets only 8 and 24 come this far.
CImage in_depth(const CImage& image, int bits_per_pixel) {
  return bits_per_pixel == 8 ? to_grey(image) : to_colour(image);
}

// Multiplies in 64 bits before dividing, then cuts to the page: with a layer at 100 and a page at
// 300, a side at 100 comes to 300, or to 250 on a page that ends there. The layer resolutions
// divide, so they must not be zero.
tagRECT place_on_page(const tagRECT& rect, const MRC_MEM_LAYER_LIST& list, const CImage& page) {
  const auto scaled = [](int place, int to, int from, int end) {
    return static_cast<int>(std::clamp<int64_t>(int64_t{place} * to / from, 0, end));
  };
  return {scaled(rect.left, list.page_x_resolution, list.layer_x_resolution, page.x_size()),
          scaled(rect.top, list.page_y_resolution, list.layer_y_resolution, page.y_size()),
          scaled(rect.right, list.page_x_resolution, list.layer_x_resolution, page.x_size()),
          scaled(rect.bottom, list.page_y_resolution, list.layer_y_resolution, page.y_size())};
}

std::unique_ptr<CImage> owned(CImage image) { return std::make_unique<CImage>(std::move(image)); }

// The first image is a copy and the second takes the original, so the order of the two lines
// matters.
void attach_ink(CPage& page, CImage ink) {
  page.Attach(kOcrImage, owned(ink));
  page.Attach(kBilevelImage, owned(std::move(ink)));
}

/// Lays the patches on both images of the page.
void paste(const std::vector<Patch>& patches, CImage& colours, CImage& ink) {
  // Holds the patches alone on an even ground, so that the text of the page has no part in how
  // they are binarised.
  CImage canvas(colours.x_size(), colours.y_size(), colours.bits_per_pixel(), colours.x_resolution(),
                colours.y_resolution());
  std::ranges::fill(canvas.data(), kLightGrey);
  for (const auto& [image, place] : patches) {
    // Where patches overlap, the later one wins in both images.
    for (CImage* target : {&colours, &canvas}) {
      target->CopyRect({place.left, place.top}, image, {0, 0, image.x_size(), image.y_size()});
    }
  }
  const CImage patch_ink = binarise(canvas);
  // Only the places of the patches are taken over; elsewhere the ink stays as it was loaded.
  for (const Patch& patch : patches) ink.CopyRect({patch.place.left, patch.place.top}, patch_ink, patch.place);
}

}  // namespace

void delete_mrc_mem_layers(MRC_MEM_LAYER_LIST* list) {
  if (!list) return;
  for (int i = 0; i < list->count; ++i) delete[] list->layers[i].data;
  delete[] list->layers;
  delete list;
}

RECERR load_mrc_mem_layers(const MRC_MEM_LAYER_LIST& list, std::unique_ptr<CPage>& page) {
  // An empty list is no error, and `page` stays untouched.
  if (list.count < 1) return 0;
  const bool has_patches = list.count > 1;
  const bool has_page_scale = list.page_x_resolution > 0 && list.page_y_resolution > 0;
  const bool has_layer_scale = list.layer_x_resolution > 0 && list.layer_y_resolution > 0;
  // Patches are placed by the ratio of both resolutions, so neither may be missing.
  if (has_patches && !(has_page_scale && has_layer_scale)) return kErrEngine;

  CImage ink;
  if (RECERR error = load(list.layers[0], ink)) return error;
  save_step(mrc_memsavelayer, ink, "layer0");
  auto made = std::make_unique<CPage>();
  if (!has_patches && list.page_x_resolution == 0 && list.page_y_resolution == 0) {
    made->Attach(kColourImage, owned(std::move(ink)));
    page = std::move(made);
    return 0;
  }
  // From here on the first layer serves as ink, which has one bit per pixel.
  if (ink.bits_per_pixel() != 1) return kErrWrongDepth;
  if (!has_patches && list.layer_x_resolution == 0 && list.layer_y_resolution == 0) {
    made->Attach(kColourImage, owned(ink));
    attach_ink(*made, std::move(ink));
    page = std::move(made);
    return 0;
  }
  if (list.bits_per_pixel != 8 && list.bits_per_pixel != 24) return kErrWrongDepth;
  // The colour image starts as the bilevel page, so its text shows wherever no patch covers it.
  CImage colours = in_depth(ink, list.bits_per_pixel);
  std::vector<Patch> patches;
  for (const MRC_MEM_LAYER& layer : std::span(list.layers, list.count).subspan(1)) {
    CImage image;
    if (RECERR error = load(layer, image)) return error;
    const tagRECT place = place_on_page(layer.rect, list, colours);
    // Scaling down can leave nothing of a thin patch: from 300 to 100, sides at 10 and 11 both
    // come to 3.
    if (place.is_empty()) continue;
    image = GetImageArea(image, {}, I2COORD(place.width(), place.height()), StretchMode::area_mean);
    save_step(mrc_memsavelayer, image, "layer" + std::to_string(patches.size() + 1));
    patches.push_back({in_depth(image, list.bits_per_pixel), place});
  }
  if (!patches.empty()) paste(patches, colours, ink);
  made->Attach(kColourImage, owned(std::move(colours)));
  attach_ink(*made, std::move(ink));
  page = std::move(made);
  return 0;
}

}  // namespace tevk
