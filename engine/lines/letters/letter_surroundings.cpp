/*
 * Describes the surroundings of a letter: the mean size of its neighbours, the area of its zone
 * that it lies in, and whether that zone is a table.
 */
#include "engine/lines/letters/letter_surroundings.h"

#include "host/page/page.h"

namespace tevk {

LetterSize mean_letter_size(std::span<const LETTER> letters, int index) {
  constexpr int kNeighbours = 5;  // on each side
  const LETTER& letter = letters[index];
  // The letter itself counts even if it is a space, so the divisor is at least 1. A space 40 wide
  // between two letters of 10 gives 60 / 3 = 20.
  int width = letter.width, height = letter.height, count = 1;
  for (int step : {1, -1}) {
    for (int away = 1; away <= kNeighbours; ++away) {
      const int place = index + step * away;
      if (place < 0 || place >= static_cast<int>(letters.size())) break;
      const LETTER& neighbour = letters[place];
      if (neighbour.zone != letter.zone) break;
      // Skipped spaces still use up one of the five places on their side.
      if (neighbour.is_space()) continue;
      width += neighbour.width;
      height += neighbour.height;
      ++count;
    }
  }
  return {width / count, height / count};
}

tagRECT area_of_letter(const CPage& page, const LETTER& letter) {
  // A zone number beyond the page's zones yields the whole image.
  if (letter.zone >= page.OCRZoneCount()) {
    const CImage& image = *page.GetImage(kOcrImage);
    return {0, 0, image.x_size(), image.y_size()};
  }
  const CZone& zone = page.OCRZone(letter.zone);
  const auto part = zone.PntInZone(letter.left + letter.width / 2, letter.top + letter.height / 2);
  // A centre outside the zone's rectangles falls back to the bounding rectangle.
  return part ? zone.rects()[*part] : zone.bounding_rect();
}

bool is_in_table_zone(const CPage& page, const LETTER& letter) {
  return letter.zone < page.OCRZoneCount() && page.OCRZone(letter.zone).type == WT_TABLE;
}

}  // namespace tevk
