/*
 * Enlarges the content box by one round of passes over the page's text and other regions. The main
 * text comes early because it sets the scores and sizes by which later passes judge other text,
 * and nearness is measured to the box as earlier passes left it. Passes only add to the box, which
 * lets the caller repeat rounds until it stays the same.
 */
#include "engine/blocking/noise/content_search.h"

#include <algorithm>
#include <cstdlib>

#include "engine/blocking/block_records.h"
#include "engine/blocking/letter_share.h"
#include "engine/blocking/noise/noise_regions.h"
#include "engine/blocking/region_shapes.h"
#include "engine/model/page_options.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kFullWidth = 2480;  // pixels, of a page whose text regions have scores to compare
constexpr int kHighScore = 500;   // of a text region, as `text_score` tells it
constexpr int kScoreOfSubstance = 32;

// In inches
constexpr double kLargeSide = 1.95;
constexpr double kBandWidth = 0.7;
constexpr double kBandHeight = 0.2;

// Sizes may lie half below the least and half above the largest size of the main text.
constexpr double kSizeTolerance = 0.5;

/// Whether a side is longer than a share of the measure.
bool exceeds(int side, double share, int measure) { return static_cast<float>(side) > dblmuldbl(share, measure); }

/// From a coordinate to a span; 0 inside.
int distance(int at, int low, int high) { return std::max({low - at, at - high, 0}); }

struct OutlineCounts {
  int all = 0;
  int with_mixed_edges = 0;
};
// Counts the outlines at any depth below the node; nodes of other kinds are passed over.
OutlineCounts count_outlines(const POLY_BASE& node) {
  OutlineCounts counts;
  for_subtree(node, [&counts](const POLY_BASE& inner) {
    if (inner.kind != POLYT_STEP) return;
    ++counts.all;
    counts.with_mixed_edges += inner.get_tag() == kMixedEdges;
  });
  return counts;
}

/// Whether a region is well filled with ink, or with outlines as large as shapes of a picture are. Specks leave most of
/// it white.
bool is_filled(const POLY_REGN& region) {
  constexpr double kLeastInk = 0.1, kLeastShapes = 0.5;
  constexpr int kLeastSide = 16;  // pixels, of a shape
  const auto area = [](const I2BOX& box) { return static_cast<double>(box.width()) * box.height(); };
  double shapes = 0;
  for (const POLY_BASE* child : region.children) {
    // Both sides must reach 16 pixels, so a crowd of specks can't add up to a picture.
    const bool is_shape = std::min(child->box.width(), child->box.height()) >= kLeastSide;
    if (child->kind == POLYT_STEP && is_shape) shapes += area(child->box);
  }
  // In a region of 200 by 100 pixels, shapes must cover more than 10000 or ink more than 2000. The
  // sign of the ink sum doesn't matter.
  return shapes > kLeastShapes * area(region.box) || std::abs(region.area_sum()) > kLeastInk * area(region.box);
}

/// One round over the page's regions.
class ContentSearch {
 public:
  ContentSearch(const BlockingPage& page, I2BOX& content)
      : page_(page),
        content_(content),
        width_(page.image.x_size()),
        height_(page.image.y_size()),
        resolution_(page.image.x_resolution()) {}

  void take_kept_regions() {
    if (!(page_.options & page_option::keep_zones)) return;
    for (const POLY_REGN* region : page_.other_regions) {
      if (region->region_type == IGNORE_REGN && region->test_flags(RegionFlag::keep)) content_ |= region->box;
    }
  }

  // Takes text in two steps, by a fixed score and then by comparison with the best region. On a
  // page narrower than kFullWidth any score above 0 passes the first step.
  void take_main_text() {
    const int high_score = width_ >= kFullWidth ? kHighScore : 0;
    int highest = 0;
    for (const POLY_REGN* region : page_.text_regions) {
      highest = std::max(highest, region->text_score);
      if (region->text_score > high_score || region->text_hint() == Hint::yes) take_main(*region);
    }
    half_score_ = highest / 2;
    // Regions that reach half the highest score have then passed the first step already. A highest
    // score of 1100 stops here with 550, while 800 goes on and takes regions from 400 up.
    if (half_score_ > kHighScore) return;
    for (const POLY_REGN* region : page_.text_regions) {
      if (region->text_score >= half_score_) take_main(*region);
    }
  }

  /// Headings, page numbers and the like.
  void take_single_lines() {
    constexpr double kLowestLine = 0.72, kSideMargin = 0.006;
    const double margin = dblmuldbl(kSideMargin, width_);
    for (const POLY_REGN* region : page_.text_regions) {
      const I2BOX& box = region->box;
      // If no main text was found, least_size_ is still 32767 and hardly any line is high enough.
      // The margin keeps out what touches the sides, about 15 pixels on a page 2480 wide.
      if (!exceeds(box.height(), kLowestLine, least_size_) || box.left <= margin || box.right >= width_ - margin)
        continue;
      if (is_single_line_region(*region, content_, resolution_)) content_ |= box;
    }
  }

  /// What lies nearer to the content than to the edges of the page, and what is surely meant or large.
  void take_graphics() {
    // Gathered apart and added at the end, so that each region is measured against the same box
    // and their order doesn't matter.
    I2BOX graphics;
    for (const POLY_REGN* region : page_.other_regions) {
      if (lies_at_content(*region) || region->graphic_hint() == Hint::yes || region->table_hint() == Hint::yes ||
          is_large(region->box)) {
        graphics |= region->box;
      }
    }
    content_ |= graphics;
  }

  void take_text_in_columns() {
    for (const POLY_REGN* region : page_.text_regions) {
      const I2BOX& box = region->box;
      const int size = blocking_of(*region).size_hint, score = region->text_score;
      if (box.h_overlap(content_) <= 0 || score < 0 || size < dblmuldbl(1 - kSizeTolerance, least_size_)) continue;
      // The gap above the content may be up to twice the region's distance from the top of the
      // page, the one below only as large as its distance from the bottom. For the side where the
      // region doesn't lie, the gap is negative and passes.
      const bool is_near = content_.top - box.bottom < 2 * box.top && box.top - content_.bottom < height_ - box.bottom;
      const bool is_prominent = size >= dblmuldbl(1 + kSizeTolerance, least_size_) && score >= kScoreOfSubstance;
      // The height is checked here because the next line divides by it.
      if ((!is_near && !is_prominent) || box.height() <= 0) continue;
      // Long, flat regions need a better score: one of 600 by 100 pixels must score above 5.
      if (score > std::max(box.width() / box.height() - 1, 0)) take(*region);
    }
  }

  void take_text_in_rows() {
    constexpr int kScoreAnywhere = 100;
    // Rises with the main text's score up to 32: a half score of 250 asks for 16, and 500 or more
    // for 32.
    const int least_score = std::min(half_score_, kHighScore) * kScoreOfSubstance / kHighScore;
    for (const POLY_REGN* region : page_.text_regions) {
      const I2BOX& box = region->box;
      const int size = blocking_of(*region).size_hint, score = region->text_score;
      // Text that shares no rows with the content must score above 100 to be considered at all.
      if (box.v_overlap(content_) <= 0 && score <= kScoreAnywhere) continue;
      const bool is_near = content_.left - box.right < box.left && box.left - content_.right < width_ - box.right;
      if (!is_near || score < least_score) continue;
      // With main text of sizes 20 to 40, sizes from 10 to 60 pass.
      const bool has_usual_size =
          size >= dblmuldbl(1 - kSizeTolerance, least_size_) && size <= dblmuldbl(1 + kSizeTolerance, largest_size_);
      if (has_usual_size) take(*region);
    }
  }

  /// Banners, but not those in the corner of the page.
  void take_wide_graphics() {
    for (const POLY_REGN* region : page_.other_regions) {
      const I2BOX& box = region->box;
      if (!is_band(box)) continue;
      const int above_or_below = std::min<int>(box.top, height_ - box.bottom);
      const int beside = std::min<int>(box.left, width_ - box.right);
      // A band counts as in the corner if it is no further from the side than it is high and ends
      // within that half of the page.
      if (beside <= box.height() && beside + box.width() <= width_ / 2) continue;
      // The limit is 0.7 of the least band height, or 42 pixels at 300 per inch.
      if (above_or_below > dblmuldbl(kBandWidth, dblmuldbl(kBandHeight, resolution_))) content_ |= box;
    }
  }

  /// Areas of many ragged outlines, and whatever isn't made of specks.
  void take_photos() {
    // A bar can only enter by being a filled graphic; the count of ragged outlines is for large
    // regions alone.
    constexpr double kLeastSide = 0.5, kLeastShare = 0.6;
    constexpr int kFewOutlines = 10;
    for (const POLY_REGN* region : page_.other_regions) {
      const I2BOX& box = region->box;
      const bool is_large =
          exceeds(box.width(), kLeastSide, resolution_) && exceeds(box.height(), kLeastSide, resolution_);
      if (content_.contains(box) || (!is_large && !is_bar(box))) continue;
      if (region->is_graphic() && is_filled(*region)) content_ |= box;
      if (!is_large) continue;
      const OutlineCounts counts = count_outlines(*region);
      // Both limits apply: of 30 outlines at least 19 must have mixed edges, and 10 are too few
      // whatever their share.
      if (counts.with_mixed_edges > kFewOutlines && exceeds(counts.with_mixed_edges, kLeastShare, counts.all)) {
        content_ |= box;
      }
    }
  }

  void take_solid_graphics() {
    constexpr double kSolid = 0.6;
    for (const POLY_REGN* region : page_.other_regions) {
      const I2BOX& box = region->box;
      if (!region->is_graphic() || !is_band(box) || !exceeds(box.width(), kLargeSide, resolution_) ||
          !exceeds(box.width(), kHalfPage, width_)) {
        continue;
      }
      const int margin = std::min({int{box.left}, int{box.top}, width_ - box.right, height_ - box.bottom});
      const int box_area = box.width() * box.height(), ink = region->area_sum();
      // More than 60% ink is enough anywhere. Half is enough only away from the edges of the page,
      // by more than 20 pixels at 300 per inch.
      if (exceeds(ink, kSolid, box_area) || (margin > resolution_ / 15 && ink > box_area / 2)) content_ |= box;
    }
  }

  void take_letters() {
    constexpr int kFewLetters = 5;
    for (const POLY_REGN* region : page_.text_regions) {
      // Regions already inside can't enlarge the box, so their letters needn't be examined.
      if (content_.contains(region->box)) continue;
      if (region_mostly_alnum(*region, kFewLetters, page_.options != 0)) content_ |= region->box;
    }
  }

 private:
  static constexpr double kHalfPage = 0.5;

  /// With the table or box that the region stands in.
  void take(const POLY_REGN& region) {
    content_ |= region.box;
    // Climbs past regions of other types and stops at the nearest table or box, so outer ones
    // around that aren't added.
    for (const POLY_BASE* above = region.parent; above; above = above->parent) {
      const POLY_REGN* outer = as_region(above);
      if (!outer || (outer->region_type != CONT_TABLE_REGN && outer->region_type != BOX_REGN)) continue;
      content_ |= outer->box;
      break;
    }
  }
  // Only main text sets the range of sizes; text taken by later passes leaves it unchanged.
  void take_main(const POLY_REGN& region) {
    take(region);
    const int size = blocking_of(region).size_hint;
    least_size_ = std::min(least_size_, size);
    largest_size_ = std::max(largest_size_, size);
  }

  bool lies_at_content(const POLY_REGN& region) const {
    if (region.region_type == NOISE_REGN && !region.test_flags(RegionFlag::keep)) return false;
    const I2BOX& box = region.box;
    const I2COORD centre = box.centre();
    const int dx = distance(centre.x, content_.left, content_.right);
    const int dy = distance(centre.y, content_.top, content_.bottom);
    // For a region off a corner of the content, the smaller distance counts: 30 across and 80 down
    // give 30. When one is 0 the other counts, so 0 and 80 give 80.
    const int to_content = dx != 0 && dy != 0 ? std::min(dx, dy) : std::max(dx, dy);
    return to_content <= std::min({int{box.left}, int{box.top}, width_ - box.right, height_ - box.bottom});
  }
  bool is_large(const I2BOX& box) const {
    return (exceeds(box.height(), kLargeSide, resolution_) && exceeds(box.width(), kLargeSide, resolution_)) ||
           (exceeds(box.height(), kHalfPage, height_) && exceeds(box.width(), kHalfPage, width_));
  }
  /// A thick bar, upright or level, that isn't the dark edge of a scan.
  bool is_bar(const I2BOX& box) const {
    // In inches; at 300 pixels per inch a bar is more than 60 thick, more than 150 long and more
    // than 60 from each edge of the page.
    constexpr double kThickness = 0.2, kLength = 0.5, kFromEdge = 0.2;
    const auto [shorter, longer] = std::minmax({box.width(), box.height()});
    const int margin = std::min({int{box.left}, int{box.top}, width_ - box.right, height_ - box.bottom});
    return exceeds(shorter, kThickness, resolution_) && exceeds(longer, kLength, resolution_) &&
           exceeds(margin, kFromEdge, resolution_);
  }
  // At 300 pixels per inch, more than 210 wide and 60 high.
  bool is_band(const I2BOX& box) const {
    return exceeds(box.width(), kBandWidth, resolution_) && exceeds(box.height(), kBandHeight, resolution_);
  }

  const BlockingPage& page_;
  I2BOX& content_;
  const int width_;
  const int height_;
  const int resolution_;

  int half_score_ = 0;  // half the highest score of a text region
  // Typical heights of the members of the page's main text
  int least_size_ = 32767;
  // Until main text is taken, this 0 and the 32767 above form an empty range, so take_text_in_rows
  // finds no usual size.
  int largest_size_ = 0;
};

}  // namespace

void grow_content_box(const BlockingPage& page, I2BOX& content) {
  // Made anew for each round, so scores and sizes are worked out again and only the box carries
  // over.
  ContentSearch search(page, content);
  search.take_kept_regions();
  search.take_main_text();
  search.take_single_lines();
  search.take_graphics();
  search.take_text_in_columns();
  search.take_text_in_rows();
  search.take_wide_graphics();
  search.take_photos();
  search.take_solid_graphics();
  search.take_letters();
}

}  // namespace tevk
