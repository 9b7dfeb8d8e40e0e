/*
 * Measures a glyph and its companion glyph_t, both of which must be set, and points the context's
 * four sides at their profiles. Top and bottom are glyph_t's left and right.
 */
#include "engine/sisits/glyph_transforms.h"
#include "engine/sisits/shape_context.h"
#include "engine/sisits/side_profile.h"

namespace tevk {

void sisits_feature_setup(ShapeContext& shape) {
  shape.height = shape.glyph->height;
  shape.width = shape.glyph->width;
  glyph_features_build(*shape.glyph);
  glyph_features_build(*shape.glyph_t);
  glyph_ink_stats(*shape.glyph);
  shape.left = &shape.glyph->left_profile;
  shape.right = &shape.glyph->right_profile;
  shape.top = &shape.glyph_t->left_profile;
  shape.bottom = &shape.glyph_t->right_profile;
}

}  // namespace tevk
