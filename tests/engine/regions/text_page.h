/*
 * Builds a page in memory with text, other regions and rules already measured, so a stage can be
 * tested without finding them in an image first. Text goes from line boxes to letters, outlines
 * and blocking records; other regions get a single outline. Regions hang in a tree that owns them
 * and are also entered in the page's lists, which the stages work on. Static helpers add rules,
 * give letters a reading and count them.
 */
#pragma once
// Pages of measured text lines, as blocking leaves them to the region stages.
#include <memory>
#include <string_view>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "host/image/image.h"
#include "tests/engine/decomp/region_trees.h"

namespace tevk {

/// Letter size at 300 dpi: letters are 30 pixels high, in lines 40 pixels apart.
constexpr int kLetterHeight = 30;
// With the gap of 5 a letter takes 25 pixels, so a width of 25 * n - 5 holds exactly n whole
// letters: 895 gives 36.
constexpr int kLetterWidth = 20;
constexpr int kPitch = 40;

// Owns the image, the tree and the lists that `page` is built from, so it must outlive all use of
// the regions it returns.
class TextPage {
 public:
  TextPage() {
    root.set_box({0, 0, image_.x_size(), image_.y_size()});
    tree_.append_at_end(&root);
  }
  // The lists of text and other regions aren't deleted here, because their regions are freed
  // through the tree.
  ~TextPage() {
    delete_poly_list(margins_);
    delete_poly_list(tree_);
    free_text_size_list(text_sizes_);
  }

  /// Each line is filled with letters of its height.
  POLY_REGN& add_text(const std::vector<I2BOX>& lines, POLY_BASE* parent = nullptr) {
    // Starts empty and grows to the union of the lines, so the region's box fits its text exactly.
    I2BOX box;
    for (const I2BOX& line : lines) box |= line;
    POLY_REGN& region = add_region(parent ? *parent : root, TEXT_REGN, box);
    auto figures = std::make_unique<BK_REGN>();
    // Based on the standard letter height even where the lines are taller or lower; the smallest
    // height comes to 30 / 5 = 6.
    figures->size_hint = kLetterHeight;
    figures->min_height = kLetterHeight / 5;
    figures->skew = 0;
    region.blocking_record = std::move(figures);
    for (const I2BOX& line : lines) add_line(region, line);
    // Taken from the first line, so `lines` must not be empty.
    region.x_height = region.text_lines.front()->x_height;
    // Needs both the blocking record and the lines, so it comes after them.
    measure_line_spacing(blocking_of(region), region);
    page.text_regions.append_at_end(&region);
    return region;
  }

  /// Even lines below each other.
  POLY_REGN& add_paragraph(I2COORD corner, int width, int line_count, int pitch = kPitch) {
    std::vector<I2BOX> lines;
    for (int i = 0; i < line_count; ++i) {
      const int top = corner.y + i * pitch;
      lines.push_back({corner.x, top, corner.x + width, top + kLetterHeight});
    }
    return add_text(lines);
  }

  /// Tells what the letters were read as, line by line.
  static void read_as(const POLY_REGN& region, std::u16string_view letters) {
    // Takes one UTF-16 unit for each letter, running on from line to line without separators. The
    // string must be at least as long as letter_count(), since front() on an empty view is
    // undefined.
    for (const TEXT_LINE* line : region.text_lines) {
      for (CHAR_GROUP* letter : bk_line_of(*line)->members) {
        CHAR_RESULT* result = result_init_span(letter, nullptr, letter->box, 1, 0);
        letter->starting_results.append_at_end(result);
        choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 0, letters.front())), result->choices);
        letters.remove_prefix(1);
      }
    }
  }

  // The outline fills the whole box, so a new region of this kind starts with one child.
  POLY_REGN& add_other(REGION_TYPE type, const I2BOX& box, POLY_BASE* parent = nullptr) {
    POLY_REGN& region = add_region(parent ? *parent : root, type, box);
    add_outline(region, box);
    page.other_regions.append_at_end(&region);
    return region;
  }

  // The ends lie on the box's top edge for a flat rule and on its left edge for a tall one; a
  // square counts as flat. A box of {310, 130, 900, 132} gives ends at (310, 130) and (900, 130).
  // The kind is the caller's choice and isn't checked against the shape.
  static CLUMP& add_rule(POLY_REGN& region, ClumpKind kind, const I2BOX& box) {
    CLUMP* rule = new CLUMP;
    rule->kind = kind;
    rule->box = box;
    rule->end_a = box.top_left();
    rule->end_b = F4COORD(box.right, box.top);
    if (box.height() > box.width()) rule->end_b = F4COORD(box.left, box.bottom);
    region.rule_lines.append_at_end(rule);
    return *rule;
  }

  // Counts the groups in the lines' blocking records, not outlines, so tests can hold it against
  // the number of children.
  static std::size_t letter_count(const POLY_REGN& region) {
    std::size_t count = 0;
    for (const TEXT_LINE* line : region.text_lines) count += bk_line_of(*line)->members.size();
    return count;
  }

  /// How many lines each text region has.
  std::vector<int> line_counts() const {
    std::vector<int> counts;
    for (const POLY_REGN* region : page.text_regions) counts.push_back(static_cast<int>(region->text_lines.size()));
    return counts;
  }

 private:
  static void add_line(POLY_REGN& region, const I2BOX& box) {
    constexpr int kGap = 5;
    TEXT_LINE* line = new TEXT_LINE;
    line->box = box;
    line->region = &region;
    // Whole-number division comes first: a height of 30 gives 20, and 50 gives 33.
    line->x_height = static_cast<float>(box.height() * 2 / 3);
    baseline_curve_set_line(line->baseline, 1000, 0, box.bottom);
    auto figures = std::make_unique<BK_LINE>(line);
    for (int left = box.left; left < box.right; left += kLetterWidth + kGap) {
      const int right = std::min<int>(left + kLetterWidth, box.right);
      // The outline becomes a child of the region and the letter is made from it, which ties every
      // letter to one outline.
      CHAR_GROUP* letter = group_init_from_outline(&add_outline(region, {left, box.top, right, box.bottom}));
      letter->align_score = 1;
      letter->band_top = box.top;
      letter->band_bottom = box.bottom;
      figures->members.append_at_end(letter);
      // Sums letters without their gaps: a line of 195 pixels has 8 letters and a sum of 160.
      figures->width_sum += right - left;
    }
    figures->member_count = static_cast<int>(figures->members.size());
    figures->left = box.left;
    figures->right = box.right;
    figures->mean_height = figures->height_estimate = box.height();
    figures->slope = 0;
    figures->top = figures->top_line = box.top;
    figures->bottom = figures->baseline = box.bottom;
    // Belongs to this line, not to the page's own list of sizes, which starts empty. The descender
    // is cut to a whole number, 30 / 4 = 7.
    TEXT_SIZE* size = new TEXT_SIZE;
    size->x_height = line->x_height;
    size->cap_height = box.height();
    size->descender = box.height() / 4;
    figures->line_sizes.append_at_end(size);
    // Hands the record over, so everything that goes through `figures` has to be done by now.
    line->blocking_record = std::move(figures);
    region.text_lines.append_at_end(line);
  }

  // 8.5 by 11 inches at 300 dpi. Declared before `image_`, which is built on its address.
  CImage pixels_{2550, 3300, 1};
  PIXELS image_{&pixels_};
  DLIST<POLY_BASE> tree_;
  ISLIST<POLY_REGN> texts_;
  ISLIST<POLY_REGN> others_;
  DLIST<TEXT_SIZE> text_sizes_;
  DLIST<POLY_BASE> margins_;

 public:
  // Allocated here and freed through the tree, which the constructor puts it into.
  POLY_REGN& root = *new POLY_REGN;  // of the tree
  // Declared last, since it is built from the image and lists above.
  BlockingPage page{.image = image_,
                    .tree = tree_,
                    .text_regions = texts_,
                    .other_regions = others_,
                    .text_sizes = text_sizes_,
                    .margins = margins_};
};

}  // namespace tevk
