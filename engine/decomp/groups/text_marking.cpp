/*
 * Weighs thin ink against solid ink over an outline tree and flags the outlines whose balance is
 * positive. The walk lists its visits from the root inwards, so an outline stands behind the one
 * it counts for. Scores are then passed back from the end of the list, which settles inner
 * outlines before those around them without recursion.
 */
#include "engine/decomp/groups/text_marking.h"

#include <cstdlib>
#include <vector>

#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD text_compactness{8};
DOUBLE_THRESHOLD perimeter_by_child{8.0};
INT_THRESHOLD most_thin_steps{5000};
DOUBLE_THRESHOLD widest_stroke{20.0};
INT_THRESHOLD weight_with_holes{3};

bool is_thin_or_ragged(const POLY_BASE& node) {
  if (node.test_flag(NodeFlag::line_part)) return true;
  // A node with 10 children needs a perimeter above 80. This comes before the shape is measured.
  if (!(node.perimeter() > perimeter_by_child * static_cast<double>(node.children.size()))) return false;
  const InkShape shape(node);
  return shape.compactness() > text_compactness &&
         (node.step_count < most_thin_steps || shape.stroke_width() < widest_stroke);
}

}  // namespace

int64_t mark_text_outlines(POLY_BASE& root) {
  constexpr std::size_t kNone = SIZE_MAX;
  struct Visit {
    POLY_BASE* node;
    std::size_t above;  // the visit whose score this one's counts in
    int64_t score;
    bool is_thin;
  };
  std::vector<Visit> visits;
  const auto settle = [&](const Visit& visit) {
    visit.node->set_flag(NodeFlag::text_like, visit.is_thin && visit.score > 0);
    if (visit.above != kNone) visits[visit.above].score += visit.score;
  };
  const auto enter = [&](POLY_BASE& node, std::size_t above) {
    Visit visit{&node, above, 0, is_thin_or_ragged(node)};
    if (visit.is_thin) {
      visit.score = std::abs(node.area_with_holes());
    } else {
      // Widened before the factor, so the product is worked out in 64 bits.
      visit.score = -std::abs(int64_t{node.area}) * (node.depth == 1 ? weight_with_holes : 1);
    }
    // Most outlines hold nothing that could change their score.
    if (node.children.empty() && !visits.empty()) return settle(visit);
    visits.push_back(visit);
  };
  enter(root, kNone);
  for (std::size_t i = 0; i < visits.size(); ++i) {
    POLY_BASE& node = *visits[i].node;
    if (visits[i].is_thin) {
      // Holes get no visit and no flag of their own. A thin outline of 300 with a solid one of 120
      // in a hole ends at 180 and is marked.
      for (POLY_BASE* hole : node.children) {
        for (POLY_BASE* inner : hole->children) enter(*inner, i);
      }
    } else if (node.depth != 1) {
      // Nothing inside a solid outline counts for it: each child starts a balance of its own.
      for (POLY_BASE* child : node.children) enter(*child, kNone);
    }
  }
  for (std::size_t i = visits.size(); i-- > 0;) settle(visits[i]);
  return visits.front().score;
}

}  // namespace tevk
