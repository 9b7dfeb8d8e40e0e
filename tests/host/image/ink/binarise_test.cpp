/*
 * Paints pages from the formula in is_print(), turns them to black and white with binarise() and
 * counts the pixels that differ from what the formula foretells. The pages vary in paper, ink,
 * colour and printed dots, and their grain comes from fixed seeds, so that each run sees the same
 * pixels. Blank, tiny, empty and one-bit images follow at the end.
 */
#include "host/image/ink/binarise.h"

#include <gtest/gtest.h>

#include <bit>
#include <functional>
#include <random>

#include "host/image/shapes/runs.h"
#include "tests/host/image/drawn_image.h"

namespace tevk {
namespace {

constexpr int kWidth = 640;
constexpr int kHeight = 480;

/// Something like print: lines of upright strokes with bars between some of them.
bool is_print(int x, int y) {
  if (x < 60 || x >= kWidth - 60 || y < 60 || y >= kHeight - 60 || y % 40 >= 22) return false;
  const int letter = x / 14;
  // A letter takes 14 columns, 4 of them its stem, and every sixth place is a gap between words.
  // Bars of 3 rows recur every 18 rows and shift by 5 from one letter to the next.
  return letter % 6 != 0 && (x % 14 < 4 || (x % 14 < 10 && (y % 40 + letter * 5) % 18 < 3));
}

bool in_box(int x, int y) { return x >= 200 && x < 440 && y >= 40 && y < 440; }

/// How many pixels differ from `expected`, in percent of the print.
double difference(const CImage& ink, const std::function<bool(int, int)>& expected) {
  int wrong = 0, print = 0;
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      print += is_print(x, y);
      wrong += (ink.GetPixel(x, y) != 0) != expected(x, y);
    }
  }
  // Measured against the print and not the page, a limit of 1 allows one wrong pixel for a hundred
  // of ink.
  return 100.0 * wrong / print;
}

TEST(BinariseTest, PrintIsFoundOnAnyPaper) {
  using Shade = std::function<int(int, int)>;
  const auto fixed = [](int value) { return [=](int, int) { return value; }; };
  const auto box = [](int inside, int outside) {
    return [=](int x, int y) { return in_box(x, y) ? inside : outside; };
  };
  // No single threshold serves all of these: a ground of 100 is paper under print of 20, a ground
  // of 150 is ink around print of 250, and the ink of the faint page, at 200, is lighter than both
  // grounds.
  const struct {
    const char* what;
    Shade paper, ink;
    bool light_in_box = false;
  } cases[] = {
      {"clean", fixed(250), fixed(20)},
      {"shadow", [](int x, int) { return 240 - x / 4; }, [](int x, int) { return 40 - x / 20; }},
      {"grey print", fixed(250), fixed(160)},
      {"faint page", fixed(240), fixed(200)},
      {"tinted box", box(190, 250), fixed(30)},
      {"dark box", box(100, 250), fixed(20)},
      {"light print in a dark box", box(60, 250), box(245, 20), true},
      {"light print in a tinted box", box(150, 250), box(250, 20), true},
      {"grey print beside a dark box", box(20, 250), box(200, 140), true},
      {"stain", [](int x, int y) { return x + y > 500 ? 215 : 245; }, fixed(30)},
  };
  for (const auto& c : cases) {
    CImage page(kWidth, kHeight, 8);
    // Starting anew for each case gives all of them the same grain.
    std::mt19937 random(1);
    std::normal_distribution<double> grain(0, 3);
    for (int y = 0; y < kHeight; ++y) {
      for (int x = 0; x < kWidth; ++x) {
        const double light = (is_print(x, y) ? c.ink(x, y) : c.paper(x, y)) + grain(random);
        page.row(y)[x] = static_cast<uint8_t>(std::clamp(light, 0.0, 255.0));
      }
    }
    // Where print is light the sides swap: the ground of the box is expected as ink and its
    // letters as paper.
    const auto expected = [&](int x, int y) { return is_print(x, y) != (c.light_in_box && in_box(x, y)); };
    EXPECT_LT(difference(binarise(page), expected), 1) << c.what;
  }
}

TEST(BinariseTest, ColouredPrintCountsAsInk) {
  // The last colour, an orange, has the same red as the paper, 255, and differs only in green and
  // blue.
  for (const auto& [red, green, blue] : {std::tuple{220, 70, 60}, {60, 110, 230}, {255, 150, 30}}) {
    CImage page(kWidth, kHeight, 24);
    page.SetRect();
    for (int y = 0; y < kHeight; ++y) {
      for (int x = 0; x < kWidth; ++x) {
        if (!is_print(x, y)) continue;
        uint8_t* rgb = page.row(y) + 3 * x;
        rgb[0] = static_cast<uint8_t>(red), rgb[1] = static_cast<uint8_t>(green), rgb[2] = static_cast<uint8_t>(blue);
      }
    }
    EXPECT_LT(difference(binarise(page), is_print), 1) << red << ' ' << green << ' ' << blue;
  }
}

TEST(BinariseTest, LettersStandOutFromAGroundOfTheSameLight) {
  CImage page(kWidth, kHeight, 24);
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      // With the usual weights for red, green and blue both colours come to a grey of about 100,
      // so letters and ground can be told apart only by colour.
      const auto [red, green, blue] = is_print(x, y) ? std::tuple{200, 60, 60} : std::tuple{40, 140, 40};
      uint8_t* rgb = page.row(y) + 3 * x;
      rgb[0] = static_cast<uint8_t>(red), rgb[1] = static_cast<uint8_t>(green), rgb[2] = static_cast<uint8_t>(blue);
    }
  }
  EXPECT_LT(difference(binarise(page), is_print), 1);
}

CImage print_on_dots(int distance) {
  CImage page(kWidth, kHeight, 8);
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      // A chessboard with squares of `distance` pixels, in the box alone. Its mean of 195 is paper
      // beside ink of 20, though single squares are as dark as 140.
      const bool dot = in_box(x, y) && (x / distance + y / distance) % 2;
      page.row(y)[x] = static_cast<uint8_t>(is_print(x, y) ? 20 : dot ? 140 : 250);
    }
  }
  return page;
}

TEST(BinariseTest, DotsOfAPrintedGroundAreNoInk) {
  for (int distance : {2, 3, 4}) {
    // Strokes lose a little of their edges.
    EXPECT_LT(difference(binarise(print_on_dots(distance)), is_print), 20) << distance;
  }
}

TEST(BinariseTest, LettersBesideDotsStaySharp) {
  constexpr int kPartlyDotted = 16;  // pixels
  const CImage ink = binarise(print_on_dots(3));
  int wrong = 0;
  for (int y = 0; y < kHeight; ++y) {
    // The box ends at 440. From 456 on not one pixel may differ, so smoothing the dots must not
    // reach further.
    for (int x = 440 + kPartlyDotted; x < kWidth; ++x) wrong += (ink.GetPixel(x, y) != 0) != is_print(x, y);
  }
  EXPECT_EQ(wrong, 0);
}

TEST(BinariseTest, DottedBarHasNoStripes) {
  // Its tone lies where ink begins, so what is left of the dots would show.
  CImage page(kWidth, kHeight, 8);
  for (int y = 0; y < kHeight; ++y) {
    for (int x = 0; x < kWidth; ++x) {
      const bool in_bar = y >= 200 && y < 264 && x >= 60 && x < 580;
      // The factor 7 / 11 makes squares of one or two pixels in turn, a pitch that does not fit
      // the pixel grid.
      const bool dot = (x * 7 / 11 + y * 7 / 11) % 2;
      page.row(y)[x] = (in_bar ? dot : is_print(x, y)) ? 0 : 255;
    }
  }
  const CImage ink = binarise(page);
  int changes = 0;
  for (int y = 216; y < 248; ++y) {
    // Only the inside of the bar counts, 16 rows and about 36 columns from its ends. A row may be
    // all ink or all paper, but may not change between neighbours.
    for (int x = 96; x < 544; ++x) changes += ink.GetPixel(x, y) != ink.GetPixel(x + 1, y);
  }
  EXPECT_EQ(changes, 0);
}

TEST(BinariseTest, PaperWithoutPrintStaysEmpty) {
  CImage page(kWidth, kHeight, 8);
  std::mt19937 random(1);
  // Paper of 225 to 244 has darker and lighter pixels, but none of them may pass for ink.
  for (uint8_t& pixel : page.data()) pixel = static_cast<uint8_t>(225 + random() % 20);
  EXPECT_TRUE(IsImgEmpty(binarise(page)));
}

TEST(BinariseTest, SmallAndBilevelImagesAreTakenToo) {
  CImage small(5, 2, 8);
  // The image is smaller than a letter, and its ten pixels must be enough to part 90 from 200.
  for (int x = 0; x < 5; ++x) small.row(0)[x] = small.row(1)[x] = x < 2 ? 90 : 200;
  EXPECT_EQ(drawing_of(binarise(small)), std::vector<std::string>(2, "##..."));
  const CImage ink = drawn_image({"#.#"});
  EXPECT_EQ(drawing_of(binarise(ink)), std::vector<std::string>{"#.#"});
  EXPECT_TRUE(binarise(CImage()).is_empty());
}

}  // namespace
}  // namespace tevk
