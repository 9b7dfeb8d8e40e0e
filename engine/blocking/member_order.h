#pragma once
// Orders of the members of text lines, and their place across the slant that letters may have.
#include "host/base/geometry.h"

namespace tevk {

class CHAR_GROUP;
struct COMPONENT_INFO;

/// By left, right, bottom and top.
int compare_groups(const CHAR_GROUP* a, const CHAR_GROUP* b);
/// The same for their groups; pieces of one group by their left sides.
int compare_infos(const COMPONENT_INFO* a, const COMPONENT_INFO* b);

// Across a slant of one column in four rows, so that an accent stands above its letter in italics too.
int compare_group_ptrs(const CHAR_GROUP* a, const CHAR_GROUP* b);
int compare_info_groups(const COMPONENT_INFO* a, const COMPONENT_INFO* b);
/// In quarters of a pixel, as the next.
int group_skewed_overlap(const CHAR_GROUP& a, const CHAR_GROUP& b);
int group_skewed_width(const CHAR_GROUP& group);

}  // namespace tevk
