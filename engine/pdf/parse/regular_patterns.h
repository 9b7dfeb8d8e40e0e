#pragma once
// Outlines that make up a regular pattern: nobody looks for rule lines among them.
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;

/// Marks bars that stand in a row, as those of a hatched area or a bar code do.
void group_aligned_children(DLIST<POLY_BASE>& tree);
/// Marks large outlines that are filled with specks, and the specks in them.
void reduce_large_outlines(DLIST<POLY_BASE>& tree, const PIXELS& image);

}  // namespace tevk
