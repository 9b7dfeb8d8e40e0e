/*
 * Paints synthetic scans and checks which ink and paper colours their words end up with. A test
 * paints grounds, adds zones and words, then calls `find_colours` and reads the colours back by
 * letter index. Grounds have to come before words, because a word takes its paper from the picture
 * and flips the bits that it finds. The cases differ in who knows the ground: the zone, a table
 * cell, the pixels alone, or, for ink, the letters of a PDF.
 */
#include "engine/colour/text/foreground_colours.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "engine/colour/colour_distance.h"
#include "host/base/settings.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr Colour kRed = make_colour(200, 20, 20), kGreen = make_colour(20, 120, 60), kBlue = make_colour(20, 60, 120);
constexpr Colour kGrey = make_colour(100, 100, 100), kPale = make_colour(220, 235, 250);
constexpr Colour kScannedPaper = make_colour(244, 242, 238);

/// A grainy scan on which words are strokes with blurred edges.
class ScannedPage {
 public:
  ScannedPage() {
    // Both images must be attached before the first fill, which writes into the colour one.
    page_.Attach(kColourImage, std::make_unique<CImage>(600, 400, 24));
    page_.Attach(kBilevelImage, std::make_unique<CImage>(600, 400, 1));
    fill({0, 0, 600, 400}, kScannedPaper);
  }

  void fill(const tagRECT& rect, Colour colour) {
    for (int y = rect.top; y < rect.bottom; ++y) {
      for (int x = rect.left; x < rect.right; ++x) set_pixel(x, y, colour);
    }
  }
  /// Dark grounds are ink on the bilevel image.
  void fill_dark(const tagRECT& rect, Colour colour) {
    fill(rect, colour);
    page_.GetImage(kBilevelImage)->SetRect(rect);
  }

  int add_zone(const tagRECT& rect, Colour colour = kUndefinedColour, bool is_inverse = false) {
    CZone zone;
    zone.SetRect(rect);
    zone.colour = colour;
    if (is_inverse) zone.Zflags.set(ZoneFlag::Inverse);
    page_.InsertOCRZone(page_.OCRZoneCount(), zone);
    return page_.OCRZoneCount() - 1;
  }

  /// Answers the index of the word's letter, with a space behind it.
  int add_word(int zone, int x, int y, Colour ink, int cell = 0, bool is_soft = true) {
    constexpr int kWidth = 60, kHeight = 24, kStroke = 6;
    CImage& bits = *page_.GetImage(kBilevelImage);
    // Five strokes fit, at offsets 0, 12, 24, 36 and 48, with gaps as wide as the strokes.
    for (int left = x; left + kStroke <= x + kWidth; left += 2 * kStroke) {
      // The pixel 3 columns left of the word must be bare ground, so x has to be at least 3.
      const Colour paper = page_.GetImage(kColourImage)->GetPixel(x - 3, y);
      // Inverting serves both grounds: strokes become ink on light paper and holes in a dark
      // ground, which is already ink.
      bits.InvertRect(tagRECT{left, y, left + kStroke, y + kHeight});
      for (int column = 0; column < kStroke; ++column) {
        // The two outer columns of a stroke are half paper, which leaves four of six in pure ink.
        const bool is_edge = is_soft && (column == 0 || column + 1 == kStroke);
        fill({left + column, y, left + column + 1, y + kHeight}, is_edge ? mixed(ink, paper) : ink);
      }
    }
    LETTER letter;
    letter.set_box({x, y, x + kWidth, y + kHeight});
    letter.zone = static_cast<uint16_t>(zone);
    letter.code = u'm';
    letter.cell = cell;
    letter.ends = LetterEnd::Word;
    page_.GetLetters().AddLetter(letter);
    page_.GetLetters().AddSpace(x + kWidth + 10, 1, false);
    // The word's letter is followed by its space, so it is the last but one, and the space has the
    // next index.
    return page_.GetLetters().size() - 2;
  }

  CPage& page() { return page_; }

  void find_colours() {
    // The image for reading is copied from the bilevel one, so it has to be made after the last
    // word is drawn.
    page_.Attach(kOcrImage, std::make_unique<CImage>(*page_.GetImage(kBilevelImage)));
    foreground_colours_entry(page_, nullptr, false);
  }
  Colour ink(int letter) { return page_.GetLetters().FGColour(page_.GetLetters().GetText()[letter]); }
  Colour paper(int letter) { return page_.GetLetters().BGColour(page_.GetLetters().GetText()[letter]); }

 private:
  static Colour mixed(Colour a, Colour b) {
    const RGB8 x = rgb_of(a), y = rgb_of(b);
    return make_colour((x.red + y.red) / 2, (x.green + y.green) / 2, (x.blue + y.blue) / 2);
  }
  void set_pixel(int x, int y, Colour colour) {
    uint8_t* rgb = page_.GetImage(kColourImage)->row(y) + 3 * x;
    // The grain runs from -2 to 2 and is the same for the three channels, so it changes brightness
    // but hardly the hue.
    const int grain = (7 * x + 13 * y) % 5 - 2;
    for (int i = 0; i < 3; ++i) {
      // The lowest byte of the colour is written first, and clamping keeps white from wrapping
      // round to black.
      rgb[i] = static_cast<uint8_t>(std::clamp<int>(static_cast<int>(colour >> 8 * i & 0xFF) + grain, 0, 255));
    }
  }

  CPage page_;
};

bool look_alike(Colour a, Colour b) {
  // An undefined colour is like nothing, not even another undefined one. By the squared redmean
  // formula an even shift of 18 steps still passes, at about 9 * 18 * 18 = 2916.
  return is_defined(a) && is_defined(b) && redmean_distance(rgb_of(a), rgb_of(b)) < 3000;
}

class ForegroundColours : public testing::Test {
 protected:
  // A member, so that the setting holds from before the test body until the fixture goes.
  const SettingsOverride kept_{{"Kernel.Img.RetainColor", "1"}};
};

TEST_F(ForegroundColours, WordsGetTheirInk) {
  ScannedPage scan;
  const int zone = scan.add_zone({0, 0, 600, 400});
  const int black = scan.add_word(zone, 20, 20, make_colour(30, 28, 25));
  const int red = scan.add_word(zone, 120, 20, kRed);
  const int same_red = scan.add_word(zone, 220, 20, make_colour(206, 26, 14));
  const int grey = scan.add_word(zone, 320, 20, kGrey);
  const int green = scan.add_word(zone, 420, 20, kGreen);
  scan.find_colours();
  EXPECT_EQ(scan.ink(black), kUndefinedColour) << "black goes without saying";
  EXPECT_TRUE(look_alike(scan.ink(red), kRed)) << std::hex << scan.ink(red);
  // The reds were drawn a few steps apart but must come out exactly equal, as one ink of the page.
  EXPECT_EQ(scan.ink(same_red), scan.ink(red));
  EXPECT_TRUE(look_alike(scan.ink(grey), kGrey)) << std::hex << scan.ink(grey);
  EXPECT_TRUE(look_alike(scan.ink(green), kGreen)) << std::hex << scan.ink(green);
  EXPECT_EQ(scan.ink(green + 1), scan.ink(green)) << "what follows the last word takes its colour";
}

TEST_F(ForegroundColours, SharpStrokesHoldNoPaper) {
  ScannedPage scan;
  const int blue = scan.add_word(scan.add_zone({0, 0, 600, 400}), 20, 20, kBlue, 0, false);
  scan.find_colours();
  // The limit is tight on purpose: one part of paper in twenty would shift the channels by about
  // 11, 9 and 6 steps, some 680 by the squared redmean formula.
  EXPECT_LT(redmean_distance(rgb_of(scan.ink(blue)), rgb_of(kBlue)), 100) << std::hex << scan.ink(blue);
}

TEST_F(ForegroundColours, LightWordsKeepTheirGround) {
  ScannedPage scan;
  scan.fill_dark({0, 0, 600, 100}, kBlue);
  scan.fill({0, 200, 600, 300}, kPale);
  const int dark = scan.add_zone({0, 0, 600, 100}, kBlue, true);
  const int pale = scan.add_zone({0, 200, 600, 300}, kPale);
  const int white = scan.add_word(dark, 20, 40, kWhite);
  const int black = scan.add_word(pale, 20, 240, make_colour(20, 20, 20));
  scan.find_colours();
  EXPECT_TRUE(look_alike(scan.ink(white), kWhite)) << std::hex << scan.ink(white);
  // Equal to the last bit, because the ground is the zone's colour and not a mean of grainy
  // pixels.
  EXPECT_EQ(scan.paper(white), kBlue);
  // On a coloured zone black is stated outright, while on plain paper it is left undefined.
  EXPECT_EQ(scan.ink(black), kBlack);
  EXPECT_EQ(scan.paper(black), kPale);
  EXPECT_EQ(scan.page().OCRZone(pale).colour, kPale);
}

TEST_F(ForegroundColours, LightWordsTellWhatTheyStandOnWhereTheirZoneDoesnt) {
  ScannedPage scan;
  // Only the left half is dark and the zone has no colour, so the ground must be found around the
  // word itself and can only be alike, not equal.
  scan.fill_dark({0, 0, 300, 100}, kBlue);
  const int zone = scan.add_zone({0, 0, 600, 400});
  const int white = scan.add_word(zone, 20, 40, kWhite);
  scan.add_word(zone, 320, 40, make_colour(20, 20, 20));
  scan.find_colours();
  EXPECT_TRUE(look_alike(scan.ink(white), kWhite)) << std::hex << scan.ink(white);
  EXPECT_TRUE(look_alike(scan.paper(white), kBlue)) << std::hex << scan.paper(white);
}

TEST_F(ForegroundColours, LettersOfAPdfHaveTheColourThatTheFileTells) {
  ScannedPage drawn;
  const int zone = drawn.add_zone({0, 0, 600, 400});
  // The word is drawn in the colour of the paper, so the pixels can't give the red that is
  // expected.
  const int red = drawn.add_word(zone, 20, 20, kScannedPaper);  // painted over
  drawn.page().GetLetters().AddFGColour(red, kRed);
  const int black = drawn.add_word(zone, 120, 20, kScannedPaper);
  drawn.page().SetPdfInfo(std::make_unique<PdfPageInfo>());
  drawn.page().GetPdfInfo()->textual = true;
  drawn.find_colours();
  EXPECT_EQ(drawn.ink(red), kRed);
  EXPECT_EQ(drawn.ink(black), kUndefinedColour);
}

TEST_F(ForegroundColours, TableCellsTakeTheirGround) {
  ScannedPage scan;
  scan.fill_dark({0, 0, 600, 100}, kBlue);
  scan.fill({0, 100, 600, 200}, kPale);
  const int zone = scan.add_zone({0, 0, 600, 300});
  scan.page().SetOCRZoneType(zone, WT_TABLE);
  CTable table;
  // Cells are numbered row by row: 0 and 1 lie on blue, 2 and 3 on the pale ground, 4 and 5 on
  // bare paper.
  for (const int top : {0, 100, 200}) {
    for (const int left : {0, 300}) {
      CELL_INFO cell;
      cell.rect = {left, top, left + 300, top + 100};
      table.cells.push_back(cell);
    }
  }
  scan.page().SetOCRZoneTable(zone, table);
  const int heading = scan.add_word(zone, 20, 40, kWhite, 0);
  const int amount = scan.add_word(zone, 20, 140, kRed, 2);
  scan.find_colours();
  const std::vector<CELL_INFO>& cells = scan.page().OCRZone(zone).table->cells;
  const Colour expected[] = {kBlue, kBlue, kPale, kPale};
  // Cells 1 and 3 hold no word and still get the colour of their ground.
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(look_alike(cells[i].colour, expected[i])) << i << std::hex << cells[i].colour;
  for (int i = 4; i < 6; ++i) EXPECT_FALSE(cells[i].colour < kWhite) << i;
  EXPECT_TRUE(look_alike(scan.ink(heading), kWhite));
  EXPECT_EQ(scan.paper(heading), cells[0].colour);
  EXPECT_TRUE(look_alike(scan.ink(amount), kRed));
  EXPECT_EQ(scan.paper(amount), cells[2].colour);
}

// This test stands outside the fixture and so runs without its setting. The zone even loses the
// colour that it was given.
TEST(ForegroundColoursOff, NothingIsColoured) {
  ScannedPage scan;
  const int zone = scan.add_zone({0, 0, 600, 400}, kPale);
  const int red = scan.add_word(zone, 20, 20, kRed);
  scan.find_colours();
  EXPECT_EQ(scan.ink(red), kUndefinedColour);
  EXPECT_FALSE(is_defined(scan.page().OCRZone(zone).colour));
}

}  // namespace
}  // namespace tevk
