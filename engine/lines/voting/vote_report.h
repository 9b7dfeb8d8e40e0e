#pragma once
// What the developer sees of the vote on a page's lines: files and views, where parameters ask for them.
#include <vector>

#include "engine/model/outlines/outline_node.h"
#include "host/page/page_line.h"

namespace tevk {

class CPage;

/// The lines of the page and of the tree, before the vote.
void report_found_lines(const CPage& page, const DLIST<POLY_BASE>& tree);
/// The lines of the page after the vote, also beside those that it had before.
void report_voted_lines(const CPage& page, const std::vector<RLINE>& before);

}  // namespace tevk
