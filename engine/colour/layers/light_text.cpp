#include "engine/colour/layers/light_text.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_ink.h"
#include "engine/model/outlines/page_tracing.h"
#include "engine/run/run_state.h"
#include "host/image/measures.h"
#include "host/image/morphology.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

// Parts of an inch.
constexpr int kThickestStroke = 20;  // grounds are thicker, at least in places
constexpr int kSmallestMark = 100;
/// A thick dark letter has two holes at most.
constexpr std::size_t kHolesOfLetter = 2;

/// Share of the ink around light letters that is thick.
constexpr double kLeastGround = 0.3;

constexpr int kMargin = 1;  // pixels around what is drawn, so that ink shrinks from all sides

/// An image of what lies around an outline.
class Surroundings {
 public:
  explicit Surroundings(const I2BOX& box) : box_(box) {}

  /// Draws outlines without what they hold, or with it.
  template <class Nodes>
  CImage draw(const Nodes& nodes, bool filled) const {
    CImage ink(box_.width() + 2 * kMargin, box_.height() + 2 * kMargin, 1);
    for (const POLY_BASE* node : nodes) {
      draw_edges(*node, ink);
      if (filled) continue;
      for (const POLY_BASE* inside : node->children) draw_edges(*inside, ink);
    }
    fill_between_edges(ink);
    return ink;
  }
  CImage cut_from(const CImage& page) const {
    CImage part(box_.width() + 2 * kMargin, box_.height() + 2 * kMargin, 1);
    part.CopyRect({kMargin, kMargin}, page, to_rect(box_));
    return part;
  }
  void put_back(const CImage& part, CImage& page) const {
    page.CopyRect(box_.top_left(), part, {kMargin, kMargin, kMargin + box_.width(), kMargin + box_.height()});
  }

 private:
  void draw_edges(const POLY_BASE& node, CImage& ink) const {
    const I2COORD place = node.box.top_left() - box_.top_left();
    as_chain(&node)->render_xor(place.x + kMargin, place.y + kMargin, PIXELS(&ink));
  }

  I2BOX box_;
};

void grow(CImage& ink, int pixels) {
  for (int i = 0; i < pixels; ++i) ImgDilatation8(ink);
}

uint32_t ink_pixels(const CImage& image) { return ImageHistogram(image)[1]; }

/// The holes of an outline that may be light letters; none when they are too few.
std::vector<const POLY_BASE*> light_letters(const POLY_BASE& ground, int resolution) {
  std::vector<const POLY_BASE*> letters;
  const int longest = std::max(ground.box.width(), ground.box.height());
  if (ground.children.size() <= kHolesOfLetter || longest + 2 * kMargin > kMaxImageSide) return letters;
  for (const POLY_BASE* hole : ground.children) {
    if (std::max(hole->box.width(), hole->box.height()) < resolution / kSmallestMark) continue;
    if (InkShape(*hole).stroke_width() <= resolution / kThickestStroke) letters.push_back(hole);
  }
  if (letters.size() <= kHolesOfLetter) letters.clear();
  return letters;
}

void turn_over(const POLY_BASE& ground, const std::vector<const POLY_BASE*>& letters, CImage& page) {
  const Surroundings part(ground.box);
  const CImage around = part.draw(std::array{&ground}, false);
  // Words whose letters run together are thick in a few places only.
  const int reach = std::max(page.x_resolution() / kThickestStroke / 2, 1);
  CImage dropped = around;
  for (int i = 0; i < reach && !IsImgEmpty(dropped); ++i) ImgErosion8(dropped);
  if (IsImgEmpty(dropped)) return;
  grow(dropped, reach);
  if (ink_pixels(dropped) < kLeastGround * ink_pixels(around)) return;

  const CImage text = part.draw(letters, false), filled = part.draw(letters, true);
  CImage ink = part.cut_from(page);
  // What goes on from the ground as a rule stays.
  for (std::size_t i = 0; i < ink.data().size(); ++i) dropped.data()[i] |= filled.data()[i];
  grow(dropped, reach);
  for (std::size_t i = 0; i < ink.data().size(); ++i) {
    const int gone = (dropped.data()[i] & around.data()[i]) | filled.data()[i];
    ink.data()[i] = static_cast<uint8_t>((ink.data()[i] & ~gone) | text.data()[i]);
  }
  part.put_back(ink, page);
}

}  // namespace

CImage with_light_text(CImage ink, std::span<const tagRECT> areas) {
  OwnedNodes tree = make_text_page(ink.x_size(), ink.y_size());
  trace_block_contours(PIXELS(&ink), tree, false);
  end_if_cancelled();
  for (const POLY_BASE* top : tree) {
    for_subtree(*top, [&](const POLY_BASE& node) {
      if (node.kind != POLYT_STEP || node.test_flag(NodeFlag::hole)) return;
      const std::vector<const POLY_BASE*> letters = light_letters(node, ink.x_resolution());
      const auto is_near = [&node](const tagRECT& area) { return to_box(area).overlaps(node.box); };
      if (letters.empty() || std::ranges::none_of(areas, is_near)) return;
      end_if_cancelled();
      turn_over(node, letters, ink);
    });
  }
  return ink;
}

}  // namespace tevk
