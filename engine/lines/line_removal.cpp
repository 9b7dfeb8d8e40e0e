/*
 * Walks a tree of outlines and decides node by node whether to run the line analysis on it, go
 * down into its children or step over it. The walk holds a stack of list iterators, asks
 * `OutlineJudge` for a verdict and leaves the cutting to `analyse_lines`, which calls the walk
 * again for what it finds inside. Both share one `TOUCHCHAR_WORK`. In table form a second walk
 * then dissolves the marked outlines, which has to wait until the separation is over, and the tree
 * depth is worked out after that.
 */
#include "engine/lines/line_removal.h"

#include <cstdlib>
#include <vector>

#include "engine/decomp/groups/text_marking.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/lines/line_views.h"
#include "engine/lines/outline_lines.h"
#include "engine/lines/outline_shape_tests.h"
#include "engine/params/lines.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD flat_outline{3.0};  // width to height of what is analysed without a look at its holes
constinit INT_THRESHOLD tests_frames{1};

constexpr double kTableBarMeasure = -2.8;
constexpr double kManyStraightWindows = 10000;
constexpr int kTinySide = 10;  // pixels
// Compared with `<`, so an outline with four holes still qualifies and one with five doesn't.
constexpr std::size_t kFewHoles = 5;

// Straight black bars under the text of a PDF page.
constexpr int kThickestUnderline = 15;  // pixels
constexpr int kUnderlineAspect = 10;

enum class Verdict {
  analyse,
  analyse_as_underline,
  descend,  // what lies inside may hold lines
  pass_over,
};

class OutlineJudge {
 public:
  // `unused_lines` may be null; the test for touching crossing lines is then left out.
  OutlineJudge(const TOUCHCHAR_WORK& work, const LineSeparation& separation)
      : image_(*work.image), mode_(separation.mode), lines_(separation.unused_lines) {}

  Verdict judge(POLY_BASE& node) const {
    POLY_STEP* outline = as_chain(&node);
    if (!outline) return Verdict::descend;
    return outline->children.empty() ? judge_leaf(*outline) : judge_container(*outline);
  }

 private:
  int resolution() const { return image_.x_resolution(); }

  // Under `keep_characters` an outline of character size counts as done, whatever its measure
  // says.
  bool is_done(const POLY_STEP& outline) const {
    return outline.test_flag(Flags(NodeFlag::line_part) | NodeFlag::pattern | NodeFlag::drawn) ||
           outline.test_shape(ShapeFlag::lines_handled) ||
           (mode_.has(RemovalMode::keep_characters) && is_character_sized(outline, resolution()));
  }

  bool may_hold_lines(const POLY_STEP& outline) const {
    const double measure = line_measure(outline);
    // A measure of zero or more isn't enough by itself: an outline with negative compactness that
    // is also a strip of cells is refused.
    if (measure >= 0) return InkShape(outline).compactness() >= 0 || !is_cell_strip(outline, resolution());
    if (mode_.has(RemovalMode::all_outlines)) return true;
    if (measure > kFarFromLine && lines_ &&
        ends_touch_crossing_lines(outline, lines_->front(), touching_distance(resolution()))) {
      return true;
    }
    return outline.step_count > kManySteps && is_not_box_frame(outline);
  }

  bool is_surely_lines(const POLY_STEP& outline) const {
    // Strictly wider: with a ratio of 3.0, a box 100 high has to be more than 300 wide.
    return outline.box.width() > dblmuldbl(outline.box.height(), flat_outline) || !tests_frames ||
           mode_.has(RemovalMode::all_outlines) || mode_.has(RemovalMode::table_form) ||
           (outline.children.size() < kFewHoles && has_only_tiny_holes(outline));
  }

  Verdict judge_container(POLY_STEP& outline) const {
    // A container that is refused or done still has its children visited, unlike a leaf, which has
    // nothing below it.
    if (!may_hold_lines(outline) || is_done(outline)) return Verdict::descend;
    if (is_surely_lines(outline)) return Verdict::analyse;
    // Filled in by `is_thin_box_frame` and read by `holds_cells`, so the frame test has to come
    // first.
    int sides = 0;
    if (is_thin_box_frame(outline, &sides)) return Verdict::analyse;
    // The text test is the expensive doubt-breaker: it runs when nothing above has settled the
    // matter, and its result is read back from the `text_like` flag below. A flag that was set
    // earlier counts too, even when the test is skipped.
    if (!mode_.has(RemovalMode::no_text_tests) && !holds_cells(outline, image_, sides) &&
        (outline.get_tag() != kStraightEdges || outline.corner_score() <= kManyStraightWindows)) {
      mark_text_outlines(outline);
    }
    return outline.test_flag(NodeFlag::text_like) ? Verdict::pass_over : Verdict::analyse;
  }

  Verdict judge_leaf(const POLY_STEP& outline) const {
    const bool table_form = mode_.has(RemovalMode::table_form);
    const I2BOX& box = outline.box;
    // Both sides must be tiny: 10 by 10 is passed over, while 11 by 3 goes on to the tests below.
    if (table_form && box.width() <= kTinySide && box.height() <= kTinySide) return Verdict::pass_over;
    const double measure = line_measure(outline);
    Verdict verdict = Verdict::pass_over;
    if (measure >= 0 || mode_.has(RemovalMode::all_outlines)) {
      verdict = Verdict::analyse;
    } else if (table_form && measure > kTableBarMeasure && outline.step_count > kManySteps &&
               is_not_box_frame(outline)) {
      verdict = Verdict::analyse;
    } else if (table_form && is_underline(outline)) {
      verdict = Verdict::analyse_as_underline;
    }
    // `is_done` overrules whichever verdict was reached, and isn't asked when the leaf is passed
    // over anyway.
    return verdict == Verdict::pass_over || is_done(outline) ? Verdict::pass_over : verdict;
  }

  bool is_underline(const POLY_STEP& outline) const {
    const int width = outline.box.width();
    const int height = outline.box.height();
    // The area must fill the box exactly: a bar 60 wide and 3 high needs an area of 180, and a
    // single notch rules it out. At height 3 the width has to be above 30.
    return height < kThickestUnderline && width > kUnderlineAspect * height && outline.get_tag() == kStraightEdges &&
           std::abs(outline.area) == width * height && is_pdf_text_underline(outline.box, image_.get_cpage());
  }

  const PIXELS& image_;
  Flags<RemovalMode> mode_;
  const SegmentLines* lines_;
};

/// Deletes marked nodes; what they hold takes their place.
void dissolve_marked_outlines(DLIST<POLY_BASE>& nodes) {
  // Iterators from the outermost list to the current one. A node is handled when the list of its
  // children has run out, so children are dissolved before their parent.
  std::vector<DLIST_ITERATOR<POLY_BASE>> open;
  auto enter = [&open](DLIST<POLY_BASE>& list) { open.emplace_back(list).begin(); };
  enter(nodes);
  while (!open.empty()) {
    if (POLY_BASE* node = *open.back()) {
      enter(node->children);
      continue;
    }
    open.pop_back();
    if (open.empty()) return;
    DLIST_ITERATOR<POLY_BASE>& at = open.back();
    POLY_BASE* node = *at;
    if (!node->test_shape(kDissolved) && !node->test_flag(NodeFlag::colour_hole) &&
        !node->test_flag(NodeFlag::masked_out)) {
      at.next();
      continue;
    }
    // The parent pointers are changed while the children can still be reached through the node.
    // They then go in before the iterator, which has already dealt with them, and no `next()`
    // follows because the removal itself moves on.
    for (POLY_BASE* child : node->children) child->parent = node->parent;
    at.splice_before(node->children);
    delete_poly(at.remove());
  }
}

}  // namespace

void separate_touching_lines(const PIXELS& image, DLIST<POLY_BASE>& nodes, const LineSeparation& separation) {
  TOUCHCHAR_WORK work(image);
  separate_lines_in_list(work, nodes, separation);
  if (separation.mode.has(RemovalMode::table_form)) dissolve_marked_outlines(nodes);
  // The separation may have emptied the list, so the parent is reached through the first node only
  // if there is one.
  if (!nodes.empty() && nodes.front()->parent) outline_tree_depth(*nodes.front()->parent);
  show_separated_lines(image, nodes);
}

void separate_lines_in_list(TOUCHCHAR_WORK& work, DLIST<POLY_BASE>& nodes, const LineSeparation& separation) {
  const OutlineJudge judge(work, separation);
  // Lists on the way down, each at the node that holds the next one.
  std::vector<DLIST_ITERATOR<POLY_BASE>> open;
  open.emplace_back(nodes).begin();
  // On cancellation the walk stops where it is; what was already replaced stays replaced.
  while (!run_is_cancelled()) {
    // Fetched anew in each round, since adding to `open` can move the iterators in memory.
    DLIST_ITERATOR<POLY_BASE>& at = open.back();
    POLY_BASE* node = *at;
    if (!node) {
      open.pop_back();
      if (open.empty()) return;
      // The outer iterator still stands on the node whose children have just been finished;
      // without this step that node would be judged again.
      open.back().next();
      continue;
    }
    switch (judge.judge(*node)) {
      case Verdict::analyse:
        // No `next()` here: the analysis moves the iterator on, whether it replaces the outline or
        // leaves it.
        analyse_lines(work, at, separation);
        break;
      case Verdict::analyse_as_underline: {
        // A copy, so that `pdf_underline` holds for this one outline and not for its neighbours.
        LineSeparation whole = separation;
        whole.mode.set(RemovalMode::pdf_underline);
        analyse_lines(work, at, whole);
        break;
      }
      case Verdict::descend:
        open.emplace_back(node->children).begin();
        break;
      case Verdict::pass_over:
        at.next();
        break;
    }
  }
}

}  // namespace tevk
