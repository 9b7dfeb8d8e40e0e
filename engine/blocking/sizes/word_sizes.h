#pragma once
#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

class POLY_REGN;
struct TEXT_SIZE;

/// Where the size of a word comes from: 3, one of the sizes around it; 1, that of its line, moved to its heights; 0 and
/// 2, its own heights, where 0 heeds only letters that are known for sure.
inline INT_THRESHOLD word_size_mode{3};

/// Measures the letter heights once more, word by word, now that the letters are known.
void reestimate_region_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes);

}  // namespace tevk
