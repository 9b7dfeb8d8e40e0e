// What programs ask of one bilevel image.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <span>
#include <vector>

#include "engine/face/exports.h"

namespace tevk {
namespace {

/// A rule of 600 pixels, and a ring of the size of a letter below it.
CImage ruled_image() {
  CImage image(1000, 400, 1);
  image.SetRect(tagRECT{100, 100, 700, 103});
  image.SetRect(tagRECT{200, 140, 230, 180});
  // Hollows the box out and leaves walls 6 pixels thick, so that it looks like a letter and not
  // like a rule.
  image.ClearRect(tagRECT{206, 146, 224, 174});
  return image;
}
constexpr tagRECT kRing{200, 140, 230, 180};

bool same_pixels(const CImage& a, const CImage& b) { return std::ranges::equal(a.data(), b.data()); }

struct FoundLines {
  // Takes the lines out of the image it is given, unless the mode says otherwise, so callers pass
  // a copy if they need the original.
  explicit FoundLines(CImage& image, const tagRECT* area = nullptr, uint32_t mode = 0) {
    RLINE* lines = nullptr;
    int32_t count = -1;
    error = VornaLineRemoval(&image, area, &lines, &count, mode, 0, nullptr, 0);
    // The array passes to the caller, who has to free it, so the lines are copied out first.
    all.assign(lines, lines + count);
    std::free(lines);
  }
  RECERR error;
  std::vector<RLINE> all;
};

TEST(VornaLineRemoval, TakesRulesOutAndTellsWhereTheyWere) {
  CImage letters(1000, 400, 1);
  // The expected image is the ring alone, at its old place.
  letters.CopyRect({200, 140}, ruled_image(), kRing);
  const tagRECT part{50, 50, 950, 390};
  // Lines are told in pixels of the whole image with either area: the rule starts near 100 even if
  // the area starts at 50.
  for (const tagRECT* area : {static_cast<const tagRECT*>(nullptr), &part}) {
    CImage image = ruled_image();
    const FoundLines lines(image, area);
    ASSERT_EQ(lines.all.size(), 1U);
    const RLINE line = lines.all[0];
    EXPECT_NEAR(line.x1, 100, 2);
    EXPECT_NEAR(line.x2, 700, 2);
    // The rule covers rows 100 to 102, and 101 is its middle.
    EXPECT_NEAR(line.y1, 101, 2);
    EXPECT_TRUE(line.is_horizontal());
    EXPECT_EQ(Colour{line.colour}, kDefaultColour);
    EXPECT_TRUE(same_pixels(image, letters));
  }
  CImage unruled = letters;
  EXPECT_TRUE(FoundLines(unruled).all.empty());
  EXPECT_TRUE(same_pixels(unruled, letters));
}

CImage ruled_table(int rows) {
  CImage form(1200, 300 + 200 * rows, 1);
  // Draws one rule more than there are rows, 200 pixels apart, and below it four upright ones 300
  // apart.
  for (int i = 0; i <= rows; ++i) form.SetRect(tagRECT{100, 100 + 200 * i, 1004, 104 + 200 * i});
  for (int i = 0; i < 4; ++i) form.SetRect(tagRECT{100 + 300 * i, 100, 104 + 300 * i, 104 + 200 * rows});
  return form;
}

TEST(VornaLineRemoval, LeavesNothingWhereLinesCross) {
  CImage form = ruled_table(3);
  ASSERT_FALSE(FoundLines(form).all.empty());
  // Rules and crossings must go without a speck left, so a blank sheet of the same size, 300 + 200
  // * 3 = 900 high, is the measure.
  EXPECT_TRUE(same_pixels(form, CImage(1200, 900, 1)));
}

TEST(VornaLineRemoval, TakesTheNamedRuleOutOfATable) {
  const CImage table = ruled_table(14);
  CImage form = table;
  const FoundLines lines(form);
  // 15 rules across for 14 rows, and 4 upright ones.
  ASSERT_EQ(lines.all.size(), 19U);
  for (const RLINE& line : lines.all) {
    // Starts from the full table each time, so that a change can come from this one line alone.
    CImage image = table;
    EXPECT_EQ(VornaLineRemoval(&image, nullptr, nullptr, nullptr, 0, 0, &line, 1), 0);
    EXPECT_FALSE(same_pixels(image, table)) << line.x1 << ' ' << line.y1;
  }
}

TEST(VornaLineRemoval, OnlyLooksWhenAskedTo) {
  constexpr uint32_t kOnlyFind = 0x10;
  CImage image = ruled_image();
  EXPECT_EQ(FoundLines(image, nullptr, kOnlyFind).all.size(), 1U);
  EXPECT_TRUE(same_pixels(image, ruled_image()));
  // Images with more than one bit per pixel are refused.
  CImage colours(100, 100, 24);
  EXPECT_EQ(FoundLines(colours).error, kErrWrongDepth);
}

TEST(VornaSegmentation, HandsOutClumpsUntilItIsStopped) {
  struct Caller {
    int most;
    std::vector<tagRECT> boxes{};
  };
  const auto take = [](const tagRECT* box, void*, void*, int32_t, void* context) -> int32_t {
    Caller& caller = *static_cast<Caller*>(context);
    caller.boxes.push_back(*box);
    // A result other than 0 asks for the next box. With most at 1, the first box already gives 1 <
    // 1, which is 0 and stops the search.
    return static_cast<int>(caller.boxes.size()) < caller.most;
  };
  CImage image(1000, 400, 1);
  for (int i = 0; i < 10; ++i) image.SetRect(tagRECT{200 + 40 * i, 140, 225 + 40 * i, 180});
  const tagRECT area{50, 50, 900, 350};
  Caller all{100}, one{1};
  EXPECT_EQ(VornaSegmentation(&image, &area, take, &all), 0);
  ASSERT_EQ(all.boxes.size(), 10U);
  // The first box starts at (200, 140) on the image and the area at (50, 50), which leaves (150,
  // 90).
  EXPECT_EQ(all.boxes[0], (tagRECT{150, 90, 175, 130})) << "boxes lie on the area";
  EXPECT_EQ(VornaSegmentation(&image, nullptr, take, &one), 0);
  EXPECT_EQ(one.boxes.size(), 1U);
}

TEST(RemoveIncompleteObjects, ClearsWhatTheBorderCuts) {
  CImage image(120, 120, 1);
  // The first blob touches the left border at 10 and goes. The second starts one pixel further in
  // and stays, as does the third, which lies right of the border at 90.
  const tagRECT rect{10, 10, 90, 90}, cut{10, 20, 18, 28}, whole{11, 40, 19, 48}, outside{95, 20, 103, 28};
  for (const tagRECT& blob : {cut, whole, outside}) image.SetRect(blob);
  CImage expected(120, 120, 1);
  for (const tagRECT& blob : {whole, outside}) expected.SetRect(blob);
  EXPECT_EQ(RemoveIncompleteObjects(&image, &rect, 0), 0);
  EXPECT_TRUE(same_pixels(image, expected));

  // Reaches one pixel past the image, which is 120 wide.
  const tagRECT beyond{10, 10, 121, 90};
  EXPECT_NE(RemoveIncompleteObjects(&image, &beyond, 0), 0);
  CImage grey(120, 120, 8);
  EXPECT_EQ(RemoveIncompleteObjects(&grey, &rect, 0), kErrWrongDepth);
}

}  // namespace
}  // namespace tevk
