#pragma once
#include <span>

#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
struct JudgedOutline;

/// Marks as clumps those containers that stand in a row or column of clumps of their size, as a large O between other
/// letters does. The containers are nodes of the list.
void flag_aligned_clumps(const DLIST<POLY_BASE>& nodes, std::span<const JudgedOutline> containers, int resolution);

}  // namespace tevk
