#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct DecompositionRun;

/// Turns the outlines of the trees that enclose character groups into regions, with text and non-text regions below
/// them. The regions take the outlines' places.
void build_regions(const DecompositionRun& run, DLIST<POLY_BASE>& tree);

}  // namespace tevk
