/*
 * Small drawings whose results can be worked out by hand check the basic image operations: growing
 * and shrinking ink, runs, connected parts, turning, scaling, smoothing and histograms. Many go
 * from strings to an image with drawn_image and back with drawing_of, where # is ink and . is
 * paper. Runs are also checked on a larger random page, against GetPixel.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>

#include "host/image/depth.h"
#include "host/image/gauss.h"
#include "host/image/measures.h"
#include "host/image/morphology.h"
#include "host/image/rotate.h"
#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/runs.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

using Drawing = std::vector<std::string>;

// Fills rows with runs of 1 to 70 pixels that start 41 to 80 apart, so neighbours may touch or
// overlap and some cross several bytes. The seed is fixed, so each call with the same size gives
// the same image.
CImage random_ink(int width, int height) {
  std::mt19937 random(7);
  CImage image(width, height, 1);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; x += 1 + random() % 40) {
      image.SetRect(tagRECT{x, y, x + 1 + static_cast<int>(random() % 70), y + 1});
      x += 40;
    }
  }
  return image;
}

TEST(MorphologyTest, InkGrowsAndShrinksOverSidesOrCorners) {
  // Ink at the edge of the image isn't worn away from outside: (0, 0) survives both kinds of
  // shrinking. The single pixel at the lower right shows the difference in growth, for only
  // ImgDilatation8 reaches (5, 2).
  const Drawing before = {"####...", "####...", "###....", "......#"};
  const struct {
    void (*change)(CImage&);
    Drawing after;
  } cases[] = {
      {ImgDilatation4, {"#####..", "#####..", "####..#", "###..##"}},
      {ImgDilatation8, {"#####..", "#####..", "#######", "####.##"}},
      {ImgErosion4, {"###....", "###....", ".......", "......."}},
      {ImgErosion8, {"###....", "##.....", ".......", "......."}},
  };
  for (const auto& c : cases) {
    CImage image = drawn_image(before);
    c.change(image);
    EXPECT_EQ(drawing_of(image), c.after);
  }
}

TEST(MorphologyTest, WordsOfARowHangTogether) {
  CImage image(70, 1, 1);
  image.SetRect(tagRECT{31, 0, 33, 1});
  ImgDilatation4(image);
  EXPECT_EQ(drawing_of(image)[0], std::string(30, '.') + "####" + std::string(36, '.'));
  // The rows above and below don't exist and must count as ink, or the only row would vanish.
  ImgErosion8(image);
  EXPECT_EQ(drawing_of(image)[0], std::string(31, '.') + "##" + std::string(37, '.'));
}

TEST(MorphologyTest, NarrowInkAndPaperBecomeTheOther) {
  const CImage image = drawn_image({"##.#...", "##.#.##", "...#.##", "##.####"});
  // Ink must be 2 pixels wide both ways to stay, so the pair at the lower left, just one row high,
  // goes.
  EXPECT_EQ(drawing_of(without_narrow_ink(image, 2)), (Drawing{"##.....", "##...##", ".....##", ".....##"}));
  EXPECT_EQ(drawing_of(without_narrow_paper(image, 2)), (Drawing{"####...", "#######", "#######", "#######"}));
  // A square of 2 has no middle pixel, so its lower right one stands for it: columns 0 and 1 of
  // rows 0 and 1 give (1, 1).
  EXPECT_EQ(drawing_of(middles_of_ink(image, 2)), (Drawing{".......", ".#.....", "......#", "......#"}));
}

TEST(RunsTest, RunsOfRowsAndColumnsMatchThePixels) {
  CImage image = random_ink(300, 20);
  const PIXELS view(&image);
  const tagRECT area{33, 2, 290, 18};
  const VertRuns columns(image, area);
  Drawing by_rows(20, std::string(300, '.')), by_columns = by_rows, expected = by_rows;
  for (int y = area.top; y < area.bottom; ++y) {
    // GetRuns stops when the array is full; runs that start 41 or more apart can't fill 63 places
    // in 257 columns.
    PixelRun runs[63];
    const int count = GetRuns(view, y, area.left, area.right, runs);
    for (int i = 0; i < count; ++i) by_rows[y].replace(runs[i].start, runs[i].length(), runs[i].length(), '#');
    for (int x = area.left; x < area.right; ++x) expected[y][x] = image.GetPixel(x, y) ? '#' : '.';
  }
  for (int x = 0; x < 300; ++x) {
    for (const PixelRun& run : columns.column(x)) {
      for (int y = run.start; y < run.end; ++y) by_columns[y][x] = '#';
    }
  }
  EXPECT_EQ(by_rows, expected);
  EXPECT_EQ(by_columns, expected);
}

TEST(RunsTest, AFullListEndsTheSearch) {
  CImage image = drawn_image({"#.#.#"});
  PixelRun runs[2];
  // The range is cut to the 5 columns of the row, and of its three runs just two fit.
  EXPECT_EQ(GetRuns(PIXELS(&image), 0, -5, 99, runs), 2);
  EXPECT_EQ(runs[1], (PixelRun{2, 3}));
  EXPECT_EQ(GetRuns(PIXELS(&image), 1, 0, 5, runs), 0);
}

TEST(InkPartsTest, PartsHangTogetherOverCornersAndComeInOrder) {
  const CImage image = drawn_image({
      "..#...#.",
      ".#.#.##.",
      "#...#...",
      "........",
      "##...###",
  });
  const std::vector<InkPart> parts = find_ink_parts(image);
  ASSERT_EQ(parts.size(), 3u);
  EXPECT_EQ(parts[0].box, (tagRECT{0, 0, 7, 3}));
  EXPECT_EQ(parts[0].pixels, 8);
  EXPECT_EQ(parts[1].box, (tagRECT{0, 4, 2, 5}));
  EXPECT_EQ(parts[2].pixels, 3);
}

TEST(InkPartsTest, PartsAreKeptWholeWhereTheyHoldMarks) {
  const CImage image = drawn_image({"##..#.##", ".#..#..#", "....#..."});
  // Only (4, 2) falls on ink. The other three marks lie on paper beside ink, which isn't enough to
  // keep a part.
  const CImage marks = drawn_image({"..#.....", ".....#..", "....#..#"});
  EXPECT_EQ(drawing_of(parts_with_marks(image, marks)), (Drawing{"....#...", "....#...", "....#..."}));
  EXPECT_EQ(drawing_of(parts_with_marks(image, image)), drawing_of(image));
  const std::vector<InkPart> marked = find_marked_parts(image, marks);
  ASSERT_EQ(marked.size(), 1u);
  EXPECT_EQ(marked[0].box, (tagRECT{4, 0, 5, 3}));
}

TEST(InkPartsTest, HolesArePartsOfThePaper) {
  const std::vector<InkPart> parts = find_paper_parts(drawn_image({"#####", "#.#.#", "#####"}));
  ASSERT_EQ(parts.size(), 2u);
  EXPECT_EQ(parts[1].box, (tagRECT{3, 1, 4, 2}));
}

TEST(RotateTest, QuarterTurnsGoClockwise) {
  const CImage image = drawn_image({"#..", "##."});
  EXPECT_EQ(drawing_of(rotated(image, 1)), (Drawing{"##", "#.", ".."}));
  EXPECT_EQ(drawing_of(rotated(image, 2)), (Drawing{".##", "..#"}));
  EXPECT_EQ(drawing_of(rotated(image, 3)), (Drawing{"..", ".#", "##"}));
  for (int turns = 1; turns < 4; ++turns) {
    const CImage turned = rotated(image, turns);
    EXPECT_TRUE(std::ranges::equal(rotated(to_grey(image), turns).data(), to_grey(turned).data())) << turns;
    EXPECT_TRUE(std::ranges::equal(rotated(to_colour(image), turns).data(), to_colour(turned).data())) << turns;
  }
}

TEST(ScaleTest, ShrunkInkFollowsTheMode) {
  const CImage image = drawn_image({"##.#....", "##......"});
  const I2COORD size(4, 1);
  EXPECT_EQ(drawing_of(GetImageArea(image, {}, size, StretchMode::darkest)), Drawing{"##.."});
  EXPECT_EQ(drawing_of(GetImageArea(image, {}, size, StretchMode::lightest)), Drawing{"#..."});
  // Each target pixel covers 2 by 2 of the source; the second has one black pixel in four, so 255
  // * 3 / 4 = 191.
  const CImage grey = GetImageArea(image, {}, size, StretchMode::area_mean);
  EXPECT_EQ(std::vector<uint8_t>(grey.data().begin(), grey.data().end()), (std::vector<uint8_t>{0, 191, 255, 255}));
  EXPECT_EQ(grey.x_resolution(), 150);
  // The rectangle is cut to columns 1 to 7 of the first row, #.#...., and each pixel is doubled
  // both ways.
  EXPECT_EQ(drawing_of(GetImageArea(image, tagRECT{1, 0, 99, 1}, I2COORD(14, 2))), Drawing(2, "##..##........"));
}

TEST(ScaleTest, HalvedInkKeepsWhatIsHalfBlack) {
  const std::string white(60, '.');
  const CImage image = drawn_image({"##.#...#" + white + "#", "...#..#." + white + "#", "#" + white + "........"});
  const CImage half = halved(image);
  // Two black pixels in four are enough. The third row has no partner, so its first pixel counts
  // as one in two and stays.
  EXPECT_EQ(drawing_of(half), (Drawing{"##.#" + white.substr(30) + "#", "#" + white.substr(30) + "...."}));
  EXPECT_EQ(half.x_resolution(), 150);
}

TEST(ScaleTest, EnlargedImagesKeepTheirPlaceAndShades) {
  CImage image(4, 3, 8, 75, 75);
  image.SetRect(tagRECT{0, 0, 2, 3});
  const CImage larger = enlarged(image, 2.5);
  EXPECT_EQ(larger.x_size(), 10);
  EXPECT_EQ(larger.y_size(), 8);
  EXPECT_EQ(larger.y_resolution(), 188);
  EXPECT_EQ(larger.GetPixel(1, 6), 0xFFu);
  EXPECT_EQ(larger.GetPixel(8, 6), 0u);
  // Rows are added to match the finer columns: 3 * 204 / 98 is about 6.
  EXPECT_EQ(with_square_pixels(CImage(4, 3, 1, 204, 98)).y_size(), 6);
  EXPECT_EQ(with_square_pixels(CImage(4, 3, 1, 200, 200)).y_size(), 3);
  EXPECT_EQ(with_square_pixels(CImage(4, 3, 1, 2400, 100)).y_size(), 3) << "no machine does that";
}

TEST(GaussTest, APixelSpreadsEvenlyAndKeepsItsWeight) {
  CImage image(9, 9, 8);
  image.row(4)[4] = 250;
  const CImage smooth = Gauss(image, 5, 1);
  EXPECT_EQ(smooth.GetPixel(3, 4), smooth.GetPixel(4, 5));
  EXPECT_GT(smooth.GetPixel(4, 4), smooth.GetPixel(3, 4));
  EXPECT_EQ(smooth.GetPixel(1, 4), 0u);
  // Rounding by up to half in each of the 25 pixels could shift the sum by 12.5.
  EXPECT_NEAR(std::accumulate(smooth.data().begin(), smooth.data().end(), 0), 250, 13);
}

TEST(MeasuresTest, HistogramCountsWhatLiesInTheRectangle) {
  const auto ink = ImageHistogram(drawn_image({"#.#.", "####"}), tagRECT{1, 0, 9, 1});
  EXPECT_EQ(ink[0], 2u);
  EXPECT_EQ(ink[1], 1u);
  CImage grey(3, 1, 8);
  grey.row(0)[1] = 200;
  EXPECT_EQ(ImageHistogram(grey)[200], 1u);
  EXPECT_EQ(ImageHistogram(grey)[0], 2u);
}

}  // namespace
}  // namespace tevk
