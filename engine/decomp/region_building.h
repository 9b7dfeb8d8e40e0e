#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct DecompositionRun;

/// Turns the outlines of the trees that enclose character groups into regions, with text and non-text regions below
/// them. The regions take the outlines' places.
/// With a list for them, regions only get their groups and empty maps.
void build_regions(const DecompositionRun& run, DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>* collected = nullptr);

}  // namespace tevk
