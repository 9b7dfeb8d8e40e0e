/*
 * Checks how DecompPdf groups the letters of a PDF page into zones. Each case gives lines of
 * letters and drawn rules; zones_of puts them on a page, runs the grouping and writes the bounding
 * boxes as text for comparison. The order of the zones counts as much as their edges, since the
 * boxes are joined in the order in which the page holds them.
 */
#include "host/page/pdf_zones.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/page/page.h"

namespace tevk {
namespace {

struct TestLine {
  int left, baseline, letters;
  int capital = 20;
};

/// Letters are 10 pixels wide and stand 12 apart. Answers the boxes of the zones that they give.
std::string zones_of(const std::vector<TestLine>& lines, const std::vector<RLINE>& rules) {
  CPage page;
  page.load(CImage(1500, 900, 1));
  auto info = std::make_unique<PdfPageInfo>();
  info->textual = true;
  for (const TestLine& line : lines) {
    for (int i = 0; i < line.letters; ++i) {
      LETTER letter;
      letter.code = u'n';
      letter.font_size = static_cast<uint16_t>(line.capital);
      letter.baseline = static_cast<uint16_t>(line.baseline);
      const int left = line.left + 12 * i;
      // The box stands on the baseline, so baseline 120 with capital 20 gives 100 to 120. Forty
      // letters from 100 end at 100 + 12 * 39 + 10 = 578.
      letter.set_box({left, line.baseline - line.capital, left + 10, line.baseline});
      info->letters.AddLetter(letter);
    }
  }
  // Letters and rules have to be on the page before DecompPdf runs, as it gets nothing but the
  // page.
  page.SetPdfInfo(std::move(info));
  page.SetLines(rules);
  DecompPdf(page);
  std::string zones;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const tagRECT box = page.OCRZone(i).bounding_rect();
    zones += std::to_string(box.left) + "," + std::to_string(box.top) + "-" + std::to_string(box.right) + "," +
             std::to_string(box.bottom) + " ";
  }
  return zones;
}

// In a paragraph, baselines 120 and 155 leave a gap of 15 and stay together; baselines 120 and 175
// leave 35 and part. In the last case the gap is 20, with the rule at y 130 inside it.
TEST(PdfZones, AreWhatIsSetTogether) {
  RLINE rule;
  rule.x1 = 100;
  rule.x2 = 300;
  rule.y1 = rule.y2 = 130;
  rule.flags = PageLineFlag::Horizontal;
  const struct {
    const char* what;
    std::vector<TestLine> lines;
    std::vector<RLINE> rules;
    const char* zones;
  } cases[] = {
      {"lines of a paragraph", {{100, 120, 40}, {100, 155, 40}, {100, 190, 10}}, {}, "100,100-578,190 "},
      {"columns that are drawn one after the other",
       {{100, 120, 30}, {100, 155, 30}, {500, 120, 30}, {500, 155, 30}},
       {},
       "100,100-458,155 500,100-858,155 "},
      {"what the file draws in one line, however far apart", {{100, 120, 5}, {700, 120, 5}}, {}, "100,100-758,120 "},
      {"a heading", {{100, 130, 20, 30}, {100, 165, 40}}, {}, "100,100-338,130 100,145-578,165 "},
      {"code, whose lines are set in", {{100, 120, 10}, {150, 155, 10}, {100, 190, 1}}, {}, "100,100-268,190 "},
      {"a paragraph below a gap", {{100, 120, 40}, {100, 175, 40}}, {}, "100,100-578,120 100,155-578,175 "},
      {"a formula, whose pieces have several sizes",
       {{100, 120, 40}, {250, 155, 5}, {315, 140, 2, 10}, {315, 165, 2, 10}, {100, 195, 40}},
       {},
       "100,100-578,195 "},
      {"notes below a rule", {{100, 120, 40}, {100, 160, 40}}, {rule}, "100,100-578,120 100,140-578,160 "},
  };
  for (const auto& c : cases) EXPECT_EQ(zones_of(c.lines, c.rules), c.zones) << c.what;
}

}  // namespace
}  // namespace tevk
