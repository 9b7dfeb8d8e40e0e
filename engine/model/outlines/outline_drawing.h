#pragma once
// Outlines in debug windows. Without a window nothing happens.
namespace tevk {

class MANWIN;
class POLY_BASE;
class POLY_VECT;

/// Draws one node: a chain filled with no colour or as a path, a vector outline as a path. Pens are colour numbers.
void draw_poly(const POLY_BASE& node, MANWIN* window, int pen);
/// Vector outlines only.
void draw_poly_vect(const POLY_VECT& outline, MANWIN* window, int pen);
/// The node and all below it; `pen_step` is added to the pen with each level.
void draw_poly_subtree(const POLY_BASE& node, MANWIN* window, int pen, int pen_step = 0);

}  // namespace tevk
