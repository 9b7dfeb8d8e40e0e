#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// The dots of a leader are a finished word as they are.
void finish_leader_words(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
