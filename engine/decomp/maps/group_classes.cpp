/*
 * Sorts character groups into text, doubtful, speck, picture or line before anything is painted.
 * The way by shape first settles sure repeats and long rules, then splits the rest by edge kind
 * and outline metric, and asks the page hints, if there are any, whether the group lies on text.
 * Each branch weighs alignment against thresholds from the strictest to the loosest, so the order
 * of the tests is part of the result. The way by PDF letters looks at nothing but the letter cells
 * under the group's box, and may give no answer.
 */
#include "engine/decomp/maps/group_classes.h"

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/limits.h"
#include "engine/decomp/maps/map_counts.h"
#include "engine/decomp/maps/pdf_letter_cells.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kLineElongation = 4.0;
constexpr double kHintedText = 0.5;  // outline_map_score above which a group lies on text

constexpr int kLowTextHeight = 80;  // pixels
constexpr double kWideText = 2.0;   // width to height
constexpr double kRaggedPicture = 12.0;
constexpr int kLeastAligned = 2;         // a group that fits its neighbours so well stands in a row of text
constexpr int kLeastTextAlignment = -8;  // a large or ragged group that fits its neighbours worse is a picture

constexpr int kSmallPdfGroup = 5;         // cells
constexpr double kPdfLetterShare = 0.15;  // of the cells: a group with less is doubtful

// Takes the first outline to stand for the whole group, so the group needs at least one. `first`
// is a reference into the group, which has to outlive the traits.
struct GroupTraits {
  explicit GroupTraits(const CHAR_GROUP& group)
      : first(*group.outlines.front()),
        width(group.box.width()),
        height(group.box.height()),
        band_height(group.band_height()),
        alignment(group.align_score),
        shape(group.shape_class) {}

  bool is_small() const { return height < kSmallOutline; }
  bool has_even_edges() const { return shape == kMixedEdges || shape == kStraightEdges; }

  const POLY_STEP& first;
  int width;
  int height;
  int band_height;  // 0 without a text line
  int alignment;
  int shape;
};

bool is_long(int width, int height) { return width > dblmuldbl(kLineElongation, height); }

// On a text hint the alignment decides first, and size only from 8 up. Elsewhere good alignment or
// a low, wide box is enough: at alignment 0, a group 60 high and 121 wide is text, but one 120
// wide is doubtful. Below -8 it is a picture, unless a given tree and a metric above 12 leave it
// doubtful.
uint8_t class_of_mixed_edges(const GroupTraits& group, double metric, bool on_text_hint, bool tree_given) {
  if (on_text_hint) {
    if (group.alignment < 8) return cell::speck;
    return group.is_small() ? cell::doubtful : cell::text;
  }
  if (group.alignment >= kLeastAligned) return cell::text;
  if (group.height < kLowTextHeight && group.width > dblmuldbl(kWideText, group.height)) return cell::text;
  if (group.alignment >= kLeastTextAlignment || (tree_given && metric > kRaggedPicture)) return cell::doubtful;
  return cell::picture;
}

uint8_t class_of_straight_edges(const GroupTraits& group, const PIXELS& page) {
  const bool is_aligned = group.alignment >= kLeastAligned && !is_long(group.width, group.height);
  if (is_aligned || group.first.test_flag(NodeFlag::line_with_text)) return cell::text;
  return is_drawing(group.first, page) ? cell::picture : cell::line;
}

// Size lowers the alignment that even edges need. At 5 such a group is text when large and a speck
// when small; with uneven edges, even 12 gives no more than doubtful.
uint8_t class_on_text_hint(const GroupTraits& group) {
  const bool is_large = group.has_even_edges() && !group.is_small();
  if (group.has_even_edges() && (group.alignment >= 12 || (group.alignment >= 4 && is_large))) return cell::text;
  return group.alignment >= 8 || (group.alignment >= 6 && is_large) ? cell::doubtful : cell::speck;
}

// The black block is tested first, so good alignment can't make it text. An uneven shape with
// alignment 0 or less is a speck, except that one with few steps on a text line may be a dot and
// goes on to doubtful.
uint8_t class_of_solid_shape(const GroupTraits& group, bool in_row_repeat, const PIXELS& page) {
  if (is_black_block(group.first, page.x_resolution())) return cell::picture;
  if (group.has_even_edges() && (group.alignment >= kLeastAligned || in_row_repeat)) return cell::text;
  if (group.shape == kStraightEdges && group.alignment < kLeastTextAlignment && is_drawing(group.first, page)) {
    return cell::picture;
  }
  const bool is_no_dot = group.first.step_count >= kLargeOutlineSteps || group.band_height == 0;
  if (group.alignment <= 0 && group.shape == kUnevenEdges && is_no_dot) return cell::speck;
  return group.alignment >= -100 ? cell::doubtful : cell::picture;
}

}  // namespace

uint8_t group_class_by_shape(const DecompositionRun& run, const CHAR_GROUP& clump) {
  if (clump.flags.has(GroupFlag::sure_row_repeat)) return cell::text;
  // The figures of a column repeat as well, but stand in rows of text.
  if (clump.flags.has(GroupFlag::sure_column_repeat) && clump.align_score < kLeastAligned) return cell::line;

  const GroupTraits group(clump);
  // A rule has to be long against its text line as well as against its own height, or a dash in
  // large type would count as one. At 500 wide and 10 high, a line height of 40 makes it a rule,
  // while 150 sends it on to the later tests.
  if (group.shape == kStraightEdges && group.band_height > 0 && is_long(group.width, group.height) &&
      is_long(group.width, group.band_height) && child_outline_count(clump) == 0) {
    return is_black_block(group.first, run.image->x_resolution()) ? cell::picture : cell::line;
  }
  const double metric = outline_metric_base(clump);
  // Straight edges that aren't solid are settled without the hints; these matter just to mixed and
  // solid shapes.
  const bool is_solid = metric < 0 || group.shape == kUnevenEdges;
  if (!is_solid && group.shape != kMixedEdges) return class_of_straight_edges(group, *run.image);

  const bool on_text_hint = run.hints && outline_map_score(group.first, *run.hints, run.hint_scale) > kHintedText;
  if (!is_solid) return class_of_mixed_edges(group, metric, on_text_hint, run.tree_given);
  return on_text_hint ? class_on_text_hint(group)
                      : class_of_solid_shape(group, clump.flags.has(GroupFlag::row_repeat), *run.image);
}

std::optional<uint8_t> group_class_by_pdf_letters(const CHAR_GROUP& group, const CellMap& letters) {
  CellSpan columns = covered_cells(group.box.left, group.box.right);
  // The scan below leaves out the last column, so a group of two columns is widened by one to have
  // both of them scanned. The box is used without an origin: it has to count from the corner of
  // the letter map.
  if (columns.end - columns.first == 2) ++columns.end;
  const CellSpan rows = covered_cells(group.box.top, group.box.bottom);
  const int left = std::max(columns.first, 0), right = std::min(columns.end, letters.width() - 1) - 1;
  const int top = std::max(rows.first, 0), bottom = std::min(rows.end, letters.height() - 1) - 1;
  auto is_letter = [&](int column, int row) { return letters.at(column, row) == kPdfLetterCell; };
  if (is_letter(left, top) || is_letter(right, bottom)) return cell::text;

  int count = 0;
  bool on_border = false;
  for (int row = top; row < bottom; ++row) {
    for (int column = left; column < right; ++column) {
      if (!is_letter(column, row)) continue;
      ++count;
      on_border |= row == top || column == left;
    }
  }
  const int width = right - left, height = bottom - top, area = width * height;
  if (width < kSmallPdfGroup && height < kSmallPdfGroup && count > 1) return cell::text;
  // With letters in the top row or left column, they must fill more than half: of 80 scanned
  // cells, 41 letters give text and 40 doubtful. With none there, 11 letters are still doubtful,
  // while 13 leave the class open.
  if (on_border) return 2 * count > area ? cell::text : cell::doubtful;
  if (count < kPdfLetterShare * area) return cell::doubtful;
  return {};
}

}  // namespace tevk
