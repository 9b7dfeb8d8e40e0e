#pragma once
// Words that no dictionary has, but would if letters that touch were others.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Takes the dictionaries' word in the regions' chosen paths where a single doubtful place stands in its way, and no
/// other word fits. Names, codes and rare words without such a place stay as they are printed.
void correct_misread_words(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
