#pragma once
#include "engine/model/outlines/outline_node.h"

namespace tevk {

/// For developers, when `cpparse_writeoutlinetree` asks for it: write the nodes of a list, with all below them, into a
/// text file in the debug folder. The second leaves out what isn't a region.
void dump_outlines(const char* name, const DLIST<POLY_BASE>& nodes);
void dump_regions(const char* name, const DLIST<POLY_BASE>& nodes);

}  // namespace tevk
