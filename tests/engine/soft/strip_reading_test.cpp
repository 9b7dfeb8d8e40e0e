/*
 * Checks how the columns seen by a network are joined into letters, with a tiny network whose
 * weights are set by hand. drawn_strokes() paints low strokes for 'a' and tall ones for 'b', and
 * reading() returns the letters found. The tests cover what makes joining hard: letters wider than
 * a column, the same letter twice and one that looks like two. The last one saves the network,
 * loads it and damages the file.
 */
#include "engine/soft/strip_reading.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace tevk {
namespace {

constexpr int kXHeight = 8, kBase = 20;

/// Sees an 'a' where the middle column has ink in the rows of x, and a 'b' where it has some above them too.
StripNetwork simple_network() {
  // The inputs run down one column after the other, so a row is simply added to this.
  const int middle = LineStrip::kWindow / 2 * LineStrip::kRows;
  constexpr int kAboveX = 3, kInX = 10;  // rows
  StripNetwork network{.codes = {kBetweenLetters, u'a', u'b'}, .layers = {}};
  std::vector<float> weights((LineStrip::kWindowSize + 1) * 3);
  const auto weigh = [&](int input, std::array<float, 3> of_input) {
    std::ranges::copy(of_input, weights.begin() + input * 3);
  };
  // With ink counted as 1, a low stroke gives 10, 40 and 20, so 'a' wins. Ink above adds -30 and
  // 30, which makes 10, 10 and 50, a 'b'. Without ink the constant 10 leaves the place between
  // letters.
  weigh(middle + kInX, {0, 40, 20});
  weigh(middle + kAboveX, {0, -30, 30});
  weigh(LineStrip::kWindowSize, {10, 0, 0});
  network.layers.push_back(StripLayer::rounded(3, weights));
  return network;
}

/// Black strokes on white paper, a tall one for each 'b'.
CImage drawn_strokes(std::u16string_view text) {
  CImage page(20 + 12 * static_cast<int>(text.size()), 30, 8);
  page.InvertRect();
  for (std::size_t i = 0; i < text.size(); ++i) {
    // The strokes begin 12 apart. A 'b' rises 14 rows above the base line and an 'a' 8, so only
    // the 'b' has ink above the rows of x.
    const int left = 15 + 12 * static_cast<int>(i), top = kBase - (text[i] == u'b' ? 14 : kXHeight);
    for (int y = top; y < kBase; ++y) std::fill_n(page.row(y) + left, 2, 0);
  }
  return page;
}

std::u16string reading(const CImage& page, const StripNetwork& network) {
  const LineStrip strip(page, {5, page.x_size() - 5.0, kBase - kXHeight, kBase});
  std::u16string text;
  for (const StripWord& word : read_strip(strip, network))
    for (const StripLetter& letter : word.letters) text += letter.code;
  return text;
}

TEST(StripReading, SpellsLettersOfSeveralColumnsOnce) {
  // The double 'b' must stay two letters, though neighbouring columns that see the same stroke are
  // joined.
  EXPECT_EQ(reading(drawn_strokes(u"abba"), simple_network()), u"abba");
}

TEST(StripReading, SpellsAllOfALetterThatComesAgainAndDarker) {
  CImage page = drawn_strokes(u"aaa");
  constexpr int kFirst = 15;
  // The first 'a' is grey and the others are black, so the later ones score higher. They must not
  // push the first one out.
  constexpr uint8_t kPale = 180;
  for (int y = kBase - kXHeight; y < kBase; ++y) std::fill_n(page.row(y) + kFirst, 2, kPale);
  EXPECT_EQ(reading(page, simple_network()), u"aaa");
}

TEST(StripReading, SpellsALetterOnceThatLooksLikeTwo) {
  CImage page = drawn_strokes(u"aba");
  constexpr int kSecond = 27;  // Its left half is as low as an 'a'.
  for (int y = 0; y < kBase - kXHeight; ++y) page.row(y)[kSecond] = 255;
  // Whether the middle one is read as 'a' or 'b' is left open. It must only not become two.
  EXPECT_EQ(reading(page, simple_network()).size(), 3);
}

TEST(StripNetwork, ComesBackFromItsFileUnlessThatIsDamaged) {
  const std::string path = testing::TempDir() + "strip_network";
  ASSERT_TRUE(save_strip_network(simple_network(), path));
  EXPECT_EQ(reading(drawn_strokes(u"ba"), load_strip_network(path)), u"ba");
  // One missing byte at the end must make the whole file count as damaged, and the network then
  // has no layers, just as when there is no file.
  std::filesystem::resize_file(path, std::filesystem::file_size(path) - 1);
  EXPECT_TRUE(load_strip_network(path).layers.empty());
  std::filesystem::remove(path);
  EXPECT_TRUE(load_strip_network(path).layers.empty());
}

}  // namespace
}  // namespace tevk
