#pragma once
// What a developer may watch of cut outlines. The switches stand in the .cpp file: they have no names to set them by.
#include "host/base/list.h"

namespace tevk {

class MANWIN;
class OUTLINE_SEGMENT;
class POLY_STEP;

/// A closed outline that is dropped because it doesn't turn round exactly once.
void show_invalid_outline(const POLY_STEP& outline);
void show_closed_outline(const POLY_STEP& outline);
void show_joined_chain(const OUTLINE_SEGMENT& body);

/// The steps of each piece, with a cross at both ends.
void draw_pieces(const SLIST<OUTLINE_SEGMENT>& pieces, MANWIN& window);

}  // namespace tevk
