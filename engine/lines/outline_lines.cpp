#include "engine/lines/outline_lines.h"

#include "engine/model/outlines/clump.h"

namespace tevk {

void analyse_lines(TOUCHCHAR_WORK&, DLIST_ITERATOR<POLY_BASE>& outline, const LineSeparation&) { outline.next(); }
void append_clump_members(CLUMP& from, CLUMP& to) { to.members.splice_back(from.members); }

}  // namespace tevk
