// Images of single characters.
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/page_tracing.h"

namespace tevk {
namespace {

PIXELS blank_image(const CHAR_RESULT& result, const Margins& margins) {
  PIXELS image;
  image.allocate(result.box.width() + margins.left + margins.right, result.box.height() + margins.top + margins.bottom,
                 1);
  return image;
}

/// Draws the traced group, or else the run, each outline at the place that `place` gives it.
template <class Place, class Draw>
void draw_outlines(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const PIXELS& image, Place place,
                   Draw draw) {
  auto draw_group = [&](const CHAR_GROUP& group) {
    for (const POLY_STEP* outline : group.outlines) {
      const I2COORD at = place(outline->box);
      (outline->*draw)(at.x, at.y, image);
    }
  };
  if (result.traced_group) {
    draw_group(*result.traced_group);
  } else {
    for (const CHAR_GROUP* group : result_groups(result, groups)) draw_group(*group);
  }
}

}  // namespace

void result_attach_image(CHAR_RESULT& result, const PIXELS& bitmap, I2COORD offset) {
  result_release_image(result);
  result.bitmap = std::make_unique<PIXELS>(bitmap);
  result.traced_group = group_from_image(bitmap, offset, result.first_group);
  result.box = result.traced_group->box;
}

PIXELS result_render(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Margins& margins) {
  PIXELS image = blank_image(result, margins);
  if (!result.traced_group && result.bitmap) {
    image.paste_in(*result.bitmap, margins.left, margins.top);
    return image;
  }
  const I2BOX& box = result.box;
  auto place = [&](const I2BOX& outline) {
    return I2COORD(outline.left - box.left + margins.left, outline.top - box.top + margins.top);
  };
  draw_outlines(result, groups, image, place, &POLY_STEP::render_filled);
  return image;
}

PIXELS result_render_rotated(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Margins& margins) {
  PIXELS image = blank_image(result, margins);
  if (!result.traced_group && result.bitmap) return image;
  const I2BOX& box = result.box;
  auto place = [&](const I2BOX& outline) {
    return I2COORD(box.right - outline.right + margins.left, box.bottom - outline.bottom + margins.top);
  };
  draw_outlines(result, groups, image, place, &POLY_STEP::render_filled_rotated);
  return image;
}

}  // namespace tevk
