#pragma once
#include "engine/pdf/tags/tag_records.h"

namespace tevk {

/// Gives the pictures of the tags the regions that hold them, and takes out what other regions and pictures cover.
void place_graphics(TAGZONE_STATE& state);
/// Cuts pictures along containers, and lists and tables out of them.
void clip_graphics(TAGZONE_STATE& state);
/// Takes a shape with a margin out of a picture, which goes when nothing is left.
void subtract_from_graphic(TZ_GRAPHIC& graphic, const TRGV_Shape& shape);
/// Drops slivers and small steps of the outlines, and makes pictures of their own of pieces that lie apart.
void clean_graphics(TAGZONE_STATE& state);

/// Rectangles that lie together, in their order: each piece is one without holes.
std::vector<TRGV_Shape> merged_pieces(std::vector<tagRECT> rects);

}  // namespace tevk
