#include "engine/fwx/template_search.h"

namespace tevk {

FWX_BITMAP fwx_bitmap_crop(const FWX_BITMAP& bitmap) { return bitmap; }
FWX_BITMAP fwx_bitmap_scale(const FWX_BITMAP&, int width, int height) { return {width, height}; }

}  // namespace tevk
