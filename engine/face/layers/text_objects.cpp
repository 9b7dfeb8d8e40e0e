/*
 * Decides which ink of a page is text and draws that ink, together with rule lines, into a new
 * one-bit image. Both entry points trace the ink into a tree of outlines, take the lines apart,
 * set NodeFlag::clump on the nodes to keep and leave the drawing to draw_objects, so the flags in
 * the tree are the state that the steps share. Without letters, a first clump search and the
 * region decomposition decide, and thin drawings and solid areas are judged in between. With
 * letters, an outline is kept where letter boxes account for it.
 */
#include "engine/face/layers/text_objects.h"

#include <algorithm>
#include <vector>

#include "engine/colour/layers/rect_content.h"
#include "engine/colour/layers/selector.h"
#include "engine/colour/palette_views.h"
#include "engine/decomp/groups/group_marking.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/face/locate/decompose.h"
#include "engine/lines/line_removal.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/outlines/outline_distance_peak.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/params/colour.h"
#include "host/base/task.h"
#include "host/image/measures.h"
#include "host/image/morphology.h"
#include "host/image/scale.h"

namespace tevk {
namespace {

// A drawing's holes lose both marks at once, and an outline is tested for them together before it
// is judged as a drawing.
constexpr Flags<NodeFlag> kMarks = Flags(NodeFlag::clump) | NodeFlag::line_part;

void append(const DLIST<POLY_BASE>& nodes, std::vector<POLY_BASE*>& to) {
  for (POLY_BASE* node : nodes) to.push_back(node);
}

/// Visits a node and, where it answers true, what lies below it.
template <class Visit>
void descend(const DLIST<POLY_BASE>& nodes, Visit visit) {
  // A list of open nodes takes the place of recursion, so deep nesting doesn't use up the call
  // stack. The last sibling is visited first, so visitors can't rely on page order.
  std::vector<POLY_BASE*> open;
  append(nodes, open);
  while (!open.empty()) {
    POLY_BASE* node = open.back();
    open.pop_back();
    if (visit(*node)) append(node->children, open);
  }
}

// The tree starts with an outline of the whole page. Depths are set before the lines are
// separated, and DrawingJudge reads them later to refuse what is nested too deeply.
OwnedNodes trace_with_lines(CImage& ink) {
  OwnedNodes tree;
  make_page_outline(ink.x_size(), ink.y_size(), tree);
  trace_block_contours(PIXELS(&ink), tree, false);
  for (POLY_BASE* top : tree) {
    outline_tree_depth(*top);
    separate_touching_lines(PIXELS(&ink), top->children, {});
  }
  return tree;
}

/// Draws marked objects with all that they hold, then rule lines.
CImage draw_objects(const DLIST<POLY_BASE>& tree, const CImage& size) {
  // Size and resolution are all that is taken from the given image; its pixels aren't read.
  CImage text(size.x_size(), size.y_size(), 1, size.x_resolution(), size.y_resolution());
  descend(tree, [image = PIXELS(&text)](const POLY_BASE& node) {
    const POLY_STEP* chain = as_chain(&node);
    // Unmarked nodes and those that are no chains are looked through, since marked objects may lie
    // deeper. A marked one ends the descent, because what it holds belongs to the object just
    // drawn.
    if (!chain || !chain->test_flag(NodeFlag::clump)) return true;
    chain->render_filled(chain->box.left, chain->box.top, image);
    return false;
  });
  add_ink_of_lines(tree, text);
  return text;
}

/// A quarter of the page's size: where ink is left though it was thinned, and where holes are.
struct SolidAreas {
  explicit SolidAreas(const CImage& page) {
    // Without the lower bound a page 3 pixels wide would give 3 / 4 = 0 columns.
    const I2COORD size(std::max(page.x_size() / kScale, 1), std::max(page.y_size() / kScale, 1));
    // The two jobs read the same page but write different members, so they need no lock.
    run_parallel(2, [&](int job) {
      if (job == 0) {
        // A cell stays ink if its whole block of the page is ink. The three thinning passes then
        // take about three cells off each side, so what survives was some 7 cells, or 28 page
        // pixels, across.
        ink = GetImageArea(page, {}, size, StretchMode::lightest);
        for (int i = 0; i < 3; ++i) ImgErosion8(ink);
      } else {
        holes = GetImageArea(page, {}, size, StretchMode::darkest);
        dilate_three_times(holes);
        // Turns the background that is left into ones, so that reach_into can count ones in either
        // image.
        holes.InvertRect();
      }
    });
    if (!mrc_showsteps) return;
    show_image(ink, "After Erosion8");
    show_image(holes, "Holes after Dilatation8");
  }

  bool reach_into(const POLY_BASE& outline) const {
    constexpr int kShort = 24, kLong = 60;  // sides of smaller ones aren't looked at
    constexpr uint32_t kLeast = 2;
    const I2BOX& box = outline.box;
    // Both sides have to be large enough: a box of 30 by 60 is refused, one of 25 by 61 is looked
    // at.
    if (std::min(box.width(), box.height()) <= kShort || std::max(box.width(), box.height()) <= kLong) return false;
    const tagRECT area{box.left / kScale, box.top / kScale, box.right / kScale, box.bottom / kScale};
    // The sign of the area picks the image: positive means ink, otherwise a hole. Two cells in the
    // box, at a quarter of the page's scale, are enough.
    return ImageHistogram(outline.area > 0 ? ink : holes, area)[1] >= kLeast;
  }

  static constexpr int kScale = 4;
  CImage ink;
  CImage holes;
};

/// Marks a thin drawing as none of the text, with what its holes hold.
void mark_drawing(POLY_BASE& outline) {
  // Works two levels at a time: ink gets the line mark, its holes lose both marks, and the ink
  // within those holes is queued to be treated the same way.
  std::vector<POLY_BASE*> open{&outline};
  while (!open.empty()) {
    POLY_BASE* node = open.back();
    open.pop_back();
    node->set_flag(NodeFlag::clump, false);
    node->set_flag(NodeFlag::line_part, true);
    for (POLY_BASE* hole : node->children) {
      hole->set_flag(kMarks, false);
      append(hole->children, open);
    }
  }
}

/// Tells thin drawings, as signatures are, from text.
class DrawingJudge {
 public:
  // The pixels of a square inch, 90000 at 300 dots per inch. The product is formed in 64 bits
  // because box areas are compared with multiples of it.
  explicit DrawingJudge(int resolution) : inch_(int64_t{1} * resolution * resolution) {}

  bool is_drawing(const POLY_BASE& node) {
    constexpr int kDeepest = 3, kThickest = 25;
    constexpr std::size_t kMostHoles = 25;
    constexpr double kWidestStroke = 8;
    const POLY_STEP& outline = *as_chain(&node);
    if (outline.test_flag(kMarks | NodeFlag::hole) || outline.depth > kDeepest) return false;
    if (InkShape(outline).stroke_width() >= kWidestStroke) return false;
    const double thinness = outline_node_compactness_at(outline, kSmallestHole);
    const int64_t area = int64_t{1} * outline.box.width() * outline.box.height();
    // A box below three square inches needs half the thinness asked of a larger one. At 300 dots
    // per inch the limits are 270000 and 540000 pixels, and nothing from 540000 up passes.
    const bool is_thin = (thinness > mrc_signaturelininess / 2 && area < 6 * inch_) ||
                         (thinness > mrc_signaturelininess / 4 && area < 3 * inch_);
    return is_thin && stands_alone(outline) && outline_distance_peak(outline, buffer_) < kThickest &&
           outline.children.size() < kMostHoles;
  }

 private:
  static constexpr int kSmallestHole = 25;

  /// Not in the hole of something ragged.
  bool stands_alone(const POLY_BASE& outline) {
    constexpr double kRagged = -4;
    // Siblings share a parent, so its measure is kept until the parent changes. An outline without
    // a parent matches the initial null and counts as standing alone.
    if (outline.parent != parent_) {
      parent_ = outline.parent;
      const bool is_ink = as_chain(parent_) && !parent_->test_flag(NodeFlag::line_part);
      is_alone_ = !is_ink || outline_node_compactness_at(*parent_, kSmallestHole) < kRagged;
    }
    return is_alone_;
  }

  int64_t inch_;
  const POLY_BASE* parent_ = nullptr;  // whose holes were measured last
  bool is_alone_ = true;
  std::vector<uint8_t> buffer_;
};

// A clump that reaches into a solid area loses its mark. Other outlines are tested as drawings,
// and the descent goes on below those that are none. Below a clump or a drawing nothing more is
// judged.
void judge_objects(const DLIST<POLY_BASE>& tree, const CImage& ink) {
  const SolidAreas solid(ink);
  DrawingJudge judge(ink.x_resolution());
  descend(tree, [&](POLY_BASE& node) {
    if (node.kind != POLYT_STEP) return true;
    if (node.test_flag(NodeFlag::clump)) {
      if (solid.reach_into(node)) node.set_flag(NodeFlag::clump, false);
      return false;
    }
    if (!judge.is_drawing(node)) return true;
    mark_drawing(node);
    return false;
  });
}

/// Text inside of a picture is part of it.
void retype_text_in_graphics(const ISLIST<POLY_REGN>& texts, int resolution) {
  // One and a third inches, 400 pixels at 300 dots per inch. A text region that reaches this in
  // either direction keeps its type.
  const int limit = 4 * resolution / 3;
  for (POLY_REGN* text : texts) {
    if (text->box.width() >= limit || text->box.height() >= limit) continue;
    // Climbs outward past regions of other types; the nearest graphic or noise region gives the
    // text its type.
    for (const POLY_REGN* around = enclosing_region(*text); around; around = enclosing_region(*around)) {
      if (!around->is_graphic() && around->region_type != NOISE_REGN) continue;
      text->region_type = around->region_type;
      break;
    }
  }
}

/// Marks the objects of text regions, and no others.
void mark_text(const DLIST<POLY_BASE>& tree, int smallest) {
  descend(tree, [smallest](POLY_BASE& node) {
    if (node.kind != POLYT_STEP) return true;
    const POLY_REGN* region = enclosing_region(node);
    // Holes have a negative area, hence the absolute value. What isn't larger than the limit loses
    // its mark and ends the descent.
    const bool is_large = std::abs(node.area) > smallest;
    node.set_flag(NodeFlag::clump, is_large && region && region->region_type == TEXT_REGN);
    return is_large;
  });
}

/// Whether the letters of a page account for an outline.
bool is_explained(const POLY_BASE& outline, const KNOWN_LETTERS& letters, int resolution) {
  constexpr int kMargin = 2;  // pixels
  const auto grown = [](I2BOX box) {
    box.outset(kMargin, kMargin);
    return box;
  };
  const std::vector<const LETTER*> near = letters.overlapping(outline.box);
  I2BOX box = outline.box;
  for (std::size_t i = 0; i < near.size(); ++i) {
    const I2BOX letter = near[i]->box();
    if (grown(letter).contains(box)) return true;
    box = grown(box);
    if (box.contains(letter)) {
      // An outline that holds a letter is accepted if it isn't much taller. With a letter 40
      // pixels high, a box of 79 passes; at 300 dots per inch so does one below 150, whatever the
      // letter.
      if (box.height() < 2 * letter.height() || box.height() < resolution / 2) return true;
      int64_t covered = 0;
      for (std::size_t k = i; k < near.size() && near[k]->box().overlaps(box); ++k) covered += near[k]->box().area();
      // A tall box needs enough of its area under letters. If they cover 20000 of 80000 pixels,
      // that is 25 percent, and the rate has to be below 25.
      if (100 * covered > outline_letter_area_rate * box.area()) return true;
    }
    std::size_t last = i;  // of those side by side that overlap the letter
    while (last + 1 < near.size() && near[last + 1]->box().overlaps(letter)) ++last;
    I2BOX joined = letter;
    joined |= near[last]->box();
    // Serves an outline that spans letters whose boxes overlap. With letters from 0 to 20 and 18
    // to 40, an outline from 1 to 39 fits neither alone but lies within the joined box, grown to
    // -2 to 42.
    if (grown(joined).contains(outline.box)) return true;
  }
  return false;
}

/// Leaders are spaces, but have ink.
std::vector<LETTER> with_leaders(std::span<const LETTER> letters) {
  std::vector<LETTER> result(letters.begin(), letters.end());
  for (LETTER& letter : result) {
    // A visible character replaces the blank so that the leader can count as a letter. Which one
    // doesn't matter to is_explained, as it compares nothing but boxes.
    if (letter.is_leader() && letter.leader != LeaderKind::Dashed && letter.space_count > 0) letter.code = u'1';
  }
  return result;
}

}  // namespace

CImage selector_from_text_objects(const CImage& page) {
  constexpr int kFine = 220;  // dots for each inch
  CImage ink = page;
  if (mrc_erozdilwithoutnoise) {
    // Dilation before erosion closes small gaps in the ink; the other order would wipe out thin
    // strokes.
    ImgDilatation8(ink);
    ImgErosion8(ink);
  }
  OwnedNodes tree = trace_with_lines(ink);
  const PIXELS pixels(&ink);
  find_clumps_in_outline_tree(nullptr, tree, pixels, kRaggedClumps | page_option::rotated_text);
  judge_objects(tree, ink);
  // The shape flags of the first pass are reset throughout the tree before the decomposition gets
  // it.
  for (POLY_BASE* top : tree) {
    for_subtree(*top, [](POLY_BASE& node) { node.set_shape_flags({}); });
  }
  ISLIST<POLY_REGN> texts, others;
  // With tree_given the decomposition neither traces the image, separates lines nor searches for
  // clumps again; it builds regions from this tree.
  decomp_image_entry({.image = &pixels, .hint_scale = 1, .force_sure_text = true, .tree_given = true},
                     {tree, texts, others});
  retype_text_in_graphics(texts, ink.x_resolution());
  show_binarized_background(others, ink, page);
  // Drops the lists but not the regions, which mark_text still reaches from the nodes of the tree.
  texts.shallow_clear();
  others.shallow_clear();
  // At 200 dots per inch an area of 2 is enough to count, at 300 it takes more than 2.
  mark_text(tree, ink.x_resolution() < kFine ? 1 : 2);
  return draw_objects(tree, page);
}

CImage selector_from_letters(const CImage& page, std::span<const LETTER> letters) {
  CImage ink = page;
  const OwnedNodes tree = trace_with_lines(ink);
  const std::vector<LETTER> all = with_leaders(letters);
  KNOWN_LETTERS known;
  known_letters_load(known, all);
  descend(tree, [&](POLY_BASE& node) {
    if (node.kind != POLYT_STEP || node.test_flag(NodeFlag::line_part)) return true;
    // Without known letters no outline is text, and rule lines are all that can be drawn. An
    // outline that isn't explained is searched further down, as letters may lie within it.
    const bool is_text = !known.is_empty() && is_explained(node, known, ink.x_resolution());
    node.set_flag(NodeFlag::clump, is_text);
    return !is_text;
  });
  return draw_objects(tree, page);
}

}  // namespace tevk
