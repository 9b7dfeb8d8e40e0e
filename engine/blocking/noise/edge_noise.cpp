// Noise at the edges: of a scan that was straightened, and of boxes and tables.
#include "engine/blocking/noise/edge_noise.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/blocking/noise/noise_regions.h"
#include "engine/blocking/region_lines.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// The area that the scanner saw. On the images of a page that was straightened, its edges lie aslant.
class ScannedArea {
 public:
  ScannedArea(const PIXELS& image, const CPage& page) : size_(image.size()), page_(page) {}

  bool contains(I2COORD point) const {
    if (point.x < 0 || point.x > size_.x || point.y < 0 || point.y > size_.y) return false;
    const I2COORD scan = page_.GetOriginalSize();
    const F4COORD origin = page_.TransPre2Or(point);
    return origin.x >= 0 && origin.x <= scan.x - 1 && origin.y >= 0 && origin.y <= scan.y - 1;
  }
  bool contains(const I2BOX& box) const {
    const std::array corners{box.top_left(), I2COORD(box.right, box.top), I2COORD(box.left, box.bottom),
                             box.bottom_right()};
    return std::ranges::all_of(corners, [this](I2COORD corner) { return contains(corner); });
  }
  bool contains(const POLY_REGN& region) const {
    for (const VectorEdge edge : region.edges()) {
      if (!contains(I2COORD(edge.x, edge.y))) return false;
    }
    return true;
  }

 private:
  I2COORD size_;
  const CPage& page_;
};

/// A run of lines, from `first` up to `end`.
struct LineRange {
  int first = 0;
  int end = 0;
  int size() const { return end - first; }
};

/// The longest run of lines that the scanner saw whole.
LineRange longest_scanned_run(const DLIST<TEXT_LINE>& lines, const ScannedArea& scan) {
  LineRange longest, run;
  for (const TEXT_LINE* line : lines) {
    ++run.end;
    if (!scan.contains(line->box)) run.first = run.end;
    if (run.size() > longest.size()) longest = run;
  }
  return longest;
}

void keep_lines(POLY_REGN& region, LineRange kept) {
  DLIST<TEXT_LINE>& lines = region.text_lines;
  const auto line = [&lines](int i) { return DLIST_ITERATOR<TEXT_LINE>(lines)[i + 1]; };
  if (kept.end < static_cast<int>(lines.size())) remove_line_range(region, line(kept.end), lines.back());
  if (kept.first > 0) remove_line_range(region, lines.front(), line(kept.first - 1));
}

/// Takes the lines at the edge of the scan from a text region. Answers whether the whole region is noise.
bool trim_to_scan(POLY_REGN& region, const ScannedArea& scan) {
  constexpr int kHighScore = 2000;
  const int count = static_cast<int>(region.text_lines.size());
  const LineRange kept = longest_scanned_run(region.text_lines, scan);
  if (kept.size() == count) return false;
  if (10 * kept.size() <= 8 * count) return region.text_score < kHighScore;
  keep_lines(region, kept);
  return false;
}

/// Whether a region is a speck at the inner edge of a box, in none of the bands across its middle.
class EdgeSpeck {
 public:
  EdgeSpeck(const I2BOX& box, const PIXELS& image)
      : box_(box), x_resolution_(image.x_resolution()), y_resolution_(image.y_resolution()) {}

  bool operator()(const I2BOX& speck) const {
    if (speck.width() >= x_resolution_ / 5 || speck.height() >= y_resolution_ / 5) return false;
    if (speck.h_overlap(box_) <= 0 || speck.v_overlap(box_) <= 0) return false;
    const int x_margin = x_resolution_ / 8, y_margin = y_resolution_ / 8;
    const bool in_rows = speck.top >= box_.top + y_margin && speck.bottom <= box_.bottom - y_margin;
    const bool in_columns = speck.left >= box_.left + x_margin && speck.right <= box_.right - x_margin;
    return !in_rows && !in_columns;
  }

 private:
  const I2BOX& box_;
  int x_resolution_;
  int y_resolution_;
};

void clean_box_edges(const POLY_REGN& box, BlockingPage& page) {
  const EdgeSpeck is_speck(box.box, page.image);
  drop_text_regions(page,
                    [&](const POLY_REGN& region) { return region.text_hint() != Hint::yes && is_speck(region.box); });
  for (POLY_REGN* region : page.other_regions) {
    if (region->is_graphic() && region->graphic_hint() != Hint::yes && is_speck(region->box)) make_noise(*region);
  }
}

}  // namespace

void remove_edge_noise(BlockingPage& page) {
  const CPage* host_page = page.image.get_cpage();
  if (!host_page) return;
  const PageTransform& transform = host_page->GetTransformMatrix();
  // A page that was turned as it was loaded has plain paper beside the scan.
  if (!host_page->is_straightened_by_caller() || (transform.dx == 0 && transform.dy == 0)) return;

  const ScannedArea scan(page.image, *host_page);
  for (POLY_REGN* region : page.other_regions) {
    if (region->is_graphic() && region->graphic_hint() != Hint::yes && !scan.contains(*region)) make_noise(*region);
  }
  const int largest_area = page.image.x_size() * page.image.y_size() / 9;
  drop_text_regions(page, [&](POLY_REGN& region) {
    if (region.region_type != TEXT_REGN || region.text_hint() == Hint::yes) return false;
    return std::abs(region.area) <= largest_area && trim_to_scan(region, scan);
  });
}

void clean_box_table_regions(BlockingPage& page) {
  for (POLY_BASE* top : page.tree) {
    for_subtree(*top, [&page](const POLY_BASE& node) {
      const POLY_REGN* region = as_region(&node);
      if (!region || !region->test_flag(NodeFlag::framed)) return;
      if (region->region_type == BOX_REGN || region->region_type == TABLE_REGN) clean_box_edges(*region, page);
    });
  }
}

}  // namespace tevk
