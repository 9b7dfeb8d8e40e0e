#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;

/// Takes the specks out of the groups that were recognised once, and classifies these groups again. Regions that held
/// nothing else go from the list and the tree.
void post_blocking_noise_pass(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree);

}  // namespace tevk
