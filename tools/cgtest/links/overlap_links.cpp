#include "tools/cgtest/links/overlap_links.h"

#include <algorithm>

#include "host/base/box_grid.h"

namespace tevk {
namespace {

ItemGrid<DIFF_SPAN> grid_of(SpanList& spans) {
  std::vector<DIFF_SPAN*> items;
  for (DIFF_SPAN& span : spans) items.push_back(&span);
  return {items, [](const DIFF_SPAN& span) { return span.box; }};
}

/// Leaves a span only the link to one other, and takes it out of the links of the rest.
void keep_only_link(DIFF_SPAN& span, const DIFF_SPAN& partner) {
  for (const DIFF_LINK& link : span.links) {
    if (link.other == &partner) continue;
    std::erase_if(link.other->links, [&span](const DIFF_LINK& back) { return back.other == &span; });
  }
  std::erase_if(span.links, [&partner](const DIFF_LINK& link) { return link.other != &partner; });
}

/// The linked span with the same box, unless another one would be left without a link.
DIFF_SPAN* find_twin(const DIFF_SPAN& span) {
  DIFF_SPAN* twin = nullptr;
  for (const DIFF_LINK& link : span.links) {
    if (link.other->box == span.box) {
      twin = link.other;
    } else if (link.other->links.size() <= 1) {
      return nullptr;
    }
  }
  return twin;
}

void pair_identical_boxes(SpanList& spans) {
  for (DIFF_SPAN& span : spans) {
    DIFF_SPAN* twin = span.links.size() > 1 ? find_twin(span) : nullptr;
    if (!twin) continue;
    keep_only_link(span, *twin);
    keep_only_link(*twin, span);
  }
}

}  // namespace

void link_by_overlap(PAGE_PAIR& pair, const std::function<bool(const DIFF_SPAN&, const DIFF_SPAN&)>& accepts) {
  const auto link_side = [&accepts](SpanList& spans, SpanList& others) {
    const ItemGrid<DIFF_SPAN> grid = grid_of(others);
    for (DIFF_SPAN& span : spans) {
      for (DIFF_SPAN* other : grid.overlapping(span.box)) {
        if (accepts(span, *other)) span.links.push_back({&span, other, span.range, other->range});
      }
    }
  };
  link_side(pair.reference_spans, pair.result_spans);
  link_side(pair.result_spans, pair.reference_spans);
  pair_identical_boxes(pair.reference_spans);
  pair_identical_boxes(pair.result_spans);
}

}  // namespace tevk
