#pragma once
#include <string_view>

#include "engine/sisits/shape_context.h"

namespace tevk {

/// What the glyph was made of, beside a group as it was found.
struct GlyphOrigin {
  bool cut_piece = false;  // of a group
  bool joined = false;     // from several groups
};

/// Decides the source glyph; when no rule accepts it, a thinned, a cleaned, a mended and a thickened copy, and at last
/// one with smooth edges. A small glyph is first looked at in twice its size. Answers a code of internal_codes.h; 0 for
/// none.
int sisits_recognise_glyph(ShapeContext& shape, GlyphOrigin origin);

/// What else a glyph may be that was taken for a plain stroke: only its place in the line tells a short bar from a
/// comma or an apostrophe, and a long one from a letter. ASCII.
std::string_view marks_like_stroke(const ShapeContext& shape, int code);

}  // namespace tevk
