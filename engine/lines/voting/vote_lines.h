#pragma once
#include "host/base/errors.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_BASE;
class POLY_REGN;

/// Gives the page the rule lines of the outline tree and the frames of the regions. When it fails the page keeps the
/// lines it had. Without a palette lines have the colours of the page's colour image.
RECERR VoteLines(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& other_regions,
                 const Palette* palette);

}  // namespace tevk
