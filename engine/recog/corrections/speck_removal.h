#pragma once
#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;

/// Takes out whatever is clearly smaller than the dots of the text, by its sides and not by its area.
inline INT_THRESHOLD goes_by_dot_size{0};

/// Takes the specks out of the groups that were recognised once, and classifies these groups again. Regions that held
/// nothing else go from the list and the tree.
void post_blocking_noise_pass(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree);

}  // namespace tevk
