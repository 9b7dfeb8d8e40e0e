#pragma once
// What a developer may watch of cut outlines, while switched on.
namespace tevk {

class OUTLINE_SEGMENT;
class POLY_STEP;

/// A closed outline that is dropped because it doesn't turn round exactly once.
void show_invalid_outline(const POLY_STEP& outline);
void show_closed_outline(const POLY_STEP& outline);
void show_joined_chain(const OUTLINE_SEGMENT& body);

}  // namespace tevk
