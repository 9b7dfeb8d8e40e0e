#pragma once
// Files of outline trees with all that the stages found out about them, and with the page's fonts: work can go on from
// there in a later run.
#include <string>

#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/flags.h"
#include "host/base/list.h"

namespace tevk {

/// Writes regions with what lies in them, but for noise regions; chains only of text regions. A filter leaves out the
/// results that have none of its flags, save those of spaces. Words get their groups counted anew. False when the file
/// isn't complete.
bool save_outline_tree(const std::string& path, const DLIST<POLY_BASE>& tree, Flags<ResultFlag> filter = {});

/// Appends the nodes of a file and takes over its fonts. False for a damaged file; then nothing has changed.
bool load_outline_tree(const std::string& path, DLIST<POLY_BASE>& tree);

}  // namespace tevk
