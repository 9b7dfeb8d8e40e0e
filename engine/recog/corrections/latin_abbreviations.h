#pragma once
#include "engine/model/regions/region.h"

namespace tevk {

/// "IP" and the like stay Latin among Greek and Cyrillic words, as in "IP-адрес".
void correct_latin_abbreviations(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
