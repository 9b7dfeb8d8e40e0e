#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// The percents of a page's recognition that a pass takes.
struct PassPercents {
  int start;
  int span;
};
/// Works on one region after the other, each in its language, and tells how far it has come by the groups that are
/// done. A cancelled run throws `RunCancelled`.
void pass_over_regions(const ISLIST<POLY_REGN>& regions, PassPercents percents, void (*work)(POLY_REGN&));

}  // namespace tevk
