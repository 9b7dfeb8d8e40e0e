#pragma once
#include "host/base/list.h"

namespace tevk {

class CLASSIFIER_SLOT;
class POLY_REGN;
struct BlockingPage;

/// Whether the page's text runs from top to bottom. The regions get the lines of the upright layout.
bool auto_orient(BlockingPage& page);

/// Whether the letters of upright lines rather tell that the page lies on its side: a classifier that reads them turned
/// is surer of them, or they don't stand as such letters do.
bool confirm_orientation(CLASSIFIER_SLOT& slot, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
