#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Legal documents part their columns by a line of ")". Taken for noise one by one, they are words when there are many
/// alike, one below the other.
void check_legal_parentheses(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
