/*
 * Judges a doubtful zone by its own shape first and then by its surroundings. A narrow column with
 * few letters or a large area settles the matter early; otherwise eight areas around the zone are
 * judged from the page's other zones and vote with their weights. A tie falls to text if the zone
 * has letters. The zone itself is not changed.
 */
#include "engine/zones/content/zone_neighbourhood.h"

#include <algorithm>
#include <array>

#include "engine/model/regions/rect_area.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr double kLargeArea = 0.125;  // square inches from which on a doubtful zone is a picture
constexpr int kFewLetters = 20;       // of a narrow column that may be a line

/// An area beside a zone, and how much it tells.
struct Neighbour {
  tagRECT rect;
  int weight;
};

/// Eight areas around a zone, one and a half times as large. None lies beyond the page's edges.
std::array<Neighbour, 8> neighbours_of(const tagRECT& box, const CImage& image) {
  // Halving comes first, so a box 101 wide gets a margin of 150, not 151.
  const int dx = 3 * (box.width() / 2), dy = 3 * (box.height() / 2);
  const int left = std::max(box.left - dx, 0), top = std::max(box.top - dy, 0);
  const int right = std::min(box.right + dx, image.x_size()), bottom = std::min(box.bottom + dy, image.y_size());
  std::array<Neighbour, 8> neighbours{{{{left, top, box.left, box.top}, 1},
                                       {{box.left, top, box.right, box.top}, 2},
                                       {{box.right, top, right, box.top}, 1},
                                       {{box.right, box.top, right, box.bottom}, 2},
                                       {{box.right, box.bottom, right, bottom}, 1},
                                       {{box.left, box.bottom, box.right, bottom}, 2},
                                       {{left, box.bottom, box.left, bottom}, 1},
                                       {{left, box.top, box.left, box.bottom}, 2}}};
  for (auto& [rect, weight] : neighbours) {
    // Where the margin ends at the page's edge, the three areas on that side lose their vote. A
    // box with left 120 and width 100 would need a margin of 150 but has 120, so its left column
    // weighs 0.
    const bool is_cut = (top == 0 && rect.bottom == box.top) || (left == 0 && rect.right == box.left) ||
                        (right == image.x_size() && rect.left == box.right) ||
                        (bottom == image.y_size() && rect.top == box.bottom);
    if (is_cut) weight = 0;
  }
  return neighbours;
}

/// What fills an area: text, graphics, or nothing (noise).
ZoneContent content_of_rect(const tagRECT& rect, const ZONE_CHECK& zones, const CPage& page) {
  const int64_t size = rect.area();
  int64_t text = 0, graphic = 0;
  for (const ZONE_CHECK_ENTRY& other : zones) {
    const bool is_text = other.content == ZoneContent::text;
    if ((!is_text && other.content != ZoneContent::graphic) || other.box == rect) continue;
    // A zone counts with its whole area plus that of the rectangle, however little they overlap,
    // so one hit is enough to pass the test for noise.
    if (!rect_array_hit(rect, page.OCRZone(other.zone).rects())) continue;
    (is_text ? text : graphic) += other.area + size;
  }
  if (text + graphic < size / 2 || text + graphic == 0) return ZoneContent::noise;
  // Text has to outweigh graphics by more than two to one: 4000 against 2000 still means graphic.
  return text > 2 * graphic ? ZoneContent::text : ZoneContent::graphic;
}

}  // namespace

ZoneContent zone_neighbourhood_verdict(const ZONE_CHECK_ENTRY& entry, const ZONE_CHECK& zones, const CPage& page) {
  const CImage& image = *page.GetImage(kOcrImage);
  const bool is_textual = page.isTextualPdf();
  const int width = entry.box.width(), height = entry.box.height();
  const auto letters = std::ranges::count_if(entry.letters, [](const LETTER& letter) { return !letter.is_space(); });
  if (height > 10 * width && letters < kFewLetters) return ZoneContent::noise;
  // Each side is divided by its own resolution: 150 by 75 pixels at 300 dpi give 0.125, which is
  // not yet large.
  const double area = static_cast<double>(width) / image.x_resolution() * height / image.y_resolution();
  if (!is_textual && area > kLargeArea) return ZoneContent::graphic;

  int text = 0, graphic = 0, nothing = 0;
  for (const auto& [rect, weight] : neighbours_of(entry.box, image)) {
    const ZoneContent content = content_of_rect(rect, zones, page);
    (content == ZoneContent::text ? text : content == ZoneContent::graphic ? graphic : nothing) += weight;
  }
  // In a textual PDF empty surroundings do not speak against text, so from here on noise is left
  // for zones without letters.
  if (is_textual) nothing = 0;
  if (graphic > nothing && graphic > text) return ZoneContent::graphic;
  return (nothing > text && nothing > graphic) || letters == 0 ? ZoneContent::noise : ZoneContent::text;
}

}  // namespace tevk
