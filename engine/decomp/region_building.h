#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct DecompositionRun;

/// Turns the outlines of a subtree that enclose character groups into regions with text and non-text below them.
/// Answers the node, or the region that takes its place; the caller exchanges them. With a `collect` list the new
/// regions are only gathered there, without their maps.
POLY_BASE* build_regions(const DecompositionRun& run, POLY_BASE* node, ISLIST<POLY_REGN>* collect = nullptr);

}  // namespace tevk
