/*
 * Teaches a small network to read lines of strokes in two stages and checks that the second one
 * helps. The first stage sees single columns with their letters, the second whole lines with
 * nothing but their text. Both readings are measured on freshly drawn lines. A separate test
 * checks what JPEG loss does to grain and edges.
 */
#include "tools/models/soft/strip_learning.h"

#include <gtest/gtest.h>

#include <cmath>
#include <optional>

#include "engine/soft/strip_reading.h"
#include "tools/models/numbers/random.h"
#include "tools/models/soft/jpeg_detail.h"

namespace tevk {
namespace {

constexpr int kXHeight = 8, kBase = 20;

std::u16string random_text(Random& random) {
  std::u16string text;
  for (int length = random.between(2, 8); length > 0; --length) text += random.between(0, 1) ? u'a' : u'b';
  return text;
}

/// Letters 'a' and 'b' that are a stroke each, short or tall, as close to each other as chance has it.
struct Strokes {
  // The text is drawn before the distances, and the page has 12 columns for each letter, the
  // widest step, so that the last stroke still fits.
  explicit Strokes(Random& random) : text(random_text(random)) {
    CImage page(30 + 12 * static_cast<int>(text.size()), 30, 8);
    page.InvertRect();
    int left = 15;
    for (const char16_t letter : text) {
      // A 'b' covers rows 6 to 19, an 'a' rows 12 to 19; only their height tells them apart.
      for (int y = kBase - (letter == u'b' ? 14 : kXHeight); y < kBase; ++y) std::fill_n(page.row(y) + left, 2, 0);
      middles.push_back(left + 1);
      left += random.between(5, 12);
    }
    strip.emplace(page, StripPlace{5, left + 5.0, kBase - kXHeight, kBase});
  }

  std::u16string text;
  std::vector<int> middles;
  std::optional<LineStrip> strip;
};

// A line counts only if all its letters are right. Words are joined without spaces, so it doesn't
// matter where the reading splits them.
int percent_read(const StripNetwork& network, Random& random) {
  int right = 0;
  for (int i = 0; i < 100; ++i) {
    const Strokes strokes(random);
    std::u16string read;
    for (const StripWord& word : read_strip(*strokes.strip, network))
      for (const StripLetter& letter : word.letters) read += letter.code;
    right += read == strokes.text;
  }
  return right;
}

TEST(StripLearning, TextsTeachWhatColumnsLeftOpen) {
  constexpr int kHiddenUnits[] = {32};
  Random random(1);
  std::vector<StripColumn> columns;
  std::vector<StripText> texts;
  for (int i = 0; i < 10000; ++i) {
    const Strokes strokes(random);
    texts.push_back(strip_text(*strokes.strip, strokes.text));
    for (std::size_t k = 0; k < strokes.middles.size(); ++k) {
      // Middles are columns of the page and have to be turned into those of the strip.
      const int middle = static_cast<int>(std::lround(strokes.strip->column_at(strokes.middles[k])));
      columns.push_back(strip_column(*strokes.strip, middle, strokes.text[k]));
      columns.push_back(strip_column(*strokes.strip, middle + 3, kBetweenLetters));
    }
  }
  StripNetwork network = learn_columns(columns, kHiddenUnits);
  const int at_first = percent_read(network, random);
  learn_texts(network, texts);
  EXPECT_GE(percent_read(network, random), at_first + 30);
}

TEST(JpegDetail, LosesFineGrainAndKeepsStrokes) {
  CImage grey(16, 16, 8);
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) grey.row(y)[x] = static_cast<uint8_t>((x < 4 ? 40 : 200) + (x + y) % 2 * 6);
  lose_jpeg_detail(grey, 50);
  EXPECT_NEAR(grey.row(3)[1], 43, 12);
  EXPECT_NEAR(grey.row(3)[6], 203, 12);
  // Before, these two were 206 and 200. They lie in the second block of eight columns, away from
  // the edge at column 4, so only grain is lost there.
  EXPECT_EQ(grey.row(3)[12], grey.row(3)[13]);
}

}  // namespace
}  // namespace tevk
