#pragma once
// A page of 1000 x 1000 pixels at 300 dpi that tests put rectangles, lines and letters on.
#include <string_view>
#include <vector>

#include "host/page/page.h"

namespace tevk {

class DrawnPage : public CPage {
 public:
  DrawnPage() {
    load(CImage(1000, 1000, 1));
    SetPageDescriptor(kAutomaticDescriptor);
  }

  void add_zone(ZONETYPE type, const std::vector<tagRECT>& rects) {
    CZone zone;
    zone.type = type;
    zone.SetRects(rects);
    InsertOCRZone(OCRZoneCount(), zone);
  }
  void add_zone(const tagRECT& rect) { add_zone(WT_FLOW, {rect}); }

  /// Letters of 20 x 30 pixels side by side in the last zone. Then the line ends.
  void add_line(int left, int top, std::u16string_view text) {
    for (char16_t code : text) {
      add_letter(code, {left, top, left + 20, top + 30});
      left += 20;
    }
    GetLetters().AddLineEnd();
  }
  LETTER& add_letter(char16_t code, const tagRECT& rect) {
    LETTER letter;
    letter.code = code;
    letter.set_box(rect);
    letter.zone = static_cast<uint16_t>(OCRZoneCount() - 1);
    letter.font_size = 40;
    GetLetters().AddLetter(letter);
    return GetLetters().GetText().back();
  }

  std::vector<tagRECT> rects_of(int zone) const {
    const auto rects = OCRZone(zone).rects();
    return {rects.begin(), rects.end()};
  }
};

inline RLINE line_between(int x1, int y1, int x2, int y2, int width = 3) {
  RLINE line;
  line.x1 = x1, line.y1 = y1, line.x2 = x2, line.y2 = y2;
  line.width = static_cast<uint16_t>(width);
  line.style = PageLineStyle::Simple;
  line.colour = kBlack;
  line.flags = y2 - y1 > x2 - x1 ? PageLineFlag::Vertical : PageLineFlag::Horizontal;
  return line;
}

}  // namespace tevk
