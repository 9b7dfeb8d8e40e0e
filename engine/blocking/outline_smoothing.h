#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Smooths the outlines of regions whose groups are ragged.
void region_component_census(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
