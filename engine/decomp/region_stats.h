#pragma once
// What lies below a node, in numbers.
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Sums over subtrees; areas in pixels.
struct SubtreeStats {
  int text_score = 0;      // of all text regions
  double text_height = 0;  // weighted by the scores
  unsigned line_kind_area = 0;
  unsigned text_ink_area = 0;
  unsigned line_art_area = 0;
  unsigned solid_area = 0;
  unsigned line_length = 0;

  SubtreeStats& operator+=(const SubtreeStats& other);
};
SubtreeStats child_type_stats(const POLY_BASE& node);

/// Ink area of the first outlines of all groups in the text regions below a node; positive for inverse text.
int text_group_area(const POLY_BASE& node);

/// Whether the subtree holds a region, or an outline that stands as a clump or belongs to a rule line.
bool subtree_has_nontext(const POLY_BASE& node);

/// Whether there is a region among the nodes or below them.
bool list_has_region(const DLIST<POLY_BASE>& nodes);

/// Makes graphic containers of all regions of the trees but the text regions with a higher score than that.
void retype_weak_text_regions(DLIST<POLY_BASE>& nodes, int weak_score);

}  // namespace tevk
