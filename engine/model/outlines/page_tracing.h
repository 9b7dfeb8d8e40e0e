#pragma once
// From page images to outline trees.
#include "engine/model/outlines/outline_node.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CImage;
class PIXELS;
class POLY_REGN;

/// The root of a page of that size, a region with the page's rectangle. It takes over the nodes of the list, which then
/// holds only the root.
POLY_REGN& make_page_outline(int width, int height, DLIST<POLY_BASE>& nodes);
/// A region with the box's rectangle, appended to the list.
POLY_REGN& make_region_outline(const I2BOX& box, DLIST<POLY_BASE>& list);

/// A page with one region for all of it, which holds nothing but text.
OwnedNodes make_text_page(int width, int height);

/// Traces what lies inside the blocks and hangs it under them: the ink of a 1-bit image, or under the first block the
/// areas of equal value of an 8-bit image. Regions among the blocks that hold no text, table or graphic are left out.
/// `use_zone_mask` keeps to the page's user zones; an 8-bit image gets the value 254 outside of them.
void trace_block_contours(const PIXELS& image, DLIST<POLY_BASE>& blocks, bool use_zone_mask);

/// Traces the paper inside each node as if it were ink, and hangs it there: after a change to a 1-bit image that its
/// outlines don't know of. Nodes of less than three pixels stay as they are.
void retrace_holes_inverted(const CImage& image, DLIST<POLY_BASE>& nodes);

/// A group with the outlines of an image whose top left corner lies at `offset` on the page. It has the attributes of
/// `model` when one is given. The outlines stand in no tree: who frees the group deletes them.
CHAR_GROUP* group_from_image(const PIXELS& image, I2COORD offset, const CHAR_GROUP* model);

}  // namespace tevk
