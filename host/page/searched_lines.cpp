/*
 * Cuts the area out of the page's bilevel image, searches it once for horizontal and once for
 * vertical lines, and appends what it finds to the page.
 */
#include "host/page/searched_lines.h"

#include "host/image/scale.h"
#include "host/image/shapes/line_search.h"

namespace tevk {

void find_page_lines(CPage& page, const tagRECT& area) {
  const CImage* const image = page.GetImage(kBilevelImage);
  const tagRECT searched = image ? image->clip(area) : tagRECT();
  if (searched.is_empty()) return;
  const CImage ink = GetImageArea(*image, searched);
  for (const bool vertical : {false, true}) {
    const int resolution = vertical ? ink.y_resolution() : ink.x_resolution();
    // At a resolution of 300 a line is at least 75 pixels long and at most 15 wide.
    const LineSearch rules = {.vertical = vertical, .least_length = resolution / 4, .most_width = resolution / 20};
    for (const RECLINE& found : ImgSearchLine(ink, rules)) {
      RLINE line;
      // Found lines are measured from the cut-out's corner, so its place is added back.
      line.x1 = found.x1 + searched.left, line.x2 = found.x2 + searched.left;
      line.y1 = found.y1 + searched.top, line.y2 = found.y2 + searched.top;
      line.width = static_cast<uint16_t>(found.width + 1);
      line.style = PageLineStyle::Simple;
      line.colour = kBlack;
      line.flags = vertical ? PageLineFlag::Vertical : PageLineFlag::Horizontal;
      page.AppendLine(line);
    }
  }
}

}  // namespace tevk
