#include "engine/sisits/shape_measures.h"

namespace tevk {

GlyphPoint glyph_edge_walk(const SISITS_GLYPH&, GlyphPoint from, EdgeWalk) { return from; }
GlyphPoint glyph_edge_scan(const SISITS_GLYPH&, GlyphPoint from, EdgeScan, Numbers<kMaxGlyphRows>*) { return from; }

}  // namespace tevk
