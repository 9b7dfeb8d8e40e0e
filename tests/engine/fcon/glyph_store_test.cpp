/*
 * Checks that letters of the same look get the same template id. print draws letters in a row into
 * one image and records their boxes; templates lets setTemplIdx2CPS number the records and returns
 * the ids.
 */
#include "engine/fcon/glyph_store.h"

#include <gtest/gtest.h>

#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

/// Letters side by side, on other bits of their rows each.
class GlyphStore : public testing::Test {
 protected:
  void print(const char* font, char letter, int em = 42, int extra_width = 0) {
    Random random(1);
    auto printed = PrintFont(font).print(letter, {.em = 64 * em}, random);
    const PIXELS pixels(&printed->image);
    CPS_RECORD record;
    // The code is the same for an o or a W, so the ids must come from size and pixels.
    record.code = 'e';
    record.left = left_;
    record.top = 2;
    record.width = pixels.x_size() + extra_width;
    record.height = pixels.y_size();
    PIXELS(&image_).paste_in(pixels, left_, 2);
    stream_.records.push_back(record);
    left_ += record.width + 4;
  }
  std::vector<int> templates() {
    setTemplIdx2CPS(image_, stream_);
    std::vector<int> ids;
    for (const CPS_RECORD& record : stream_.records) ids.push_back(record.template_id);
    return ids;
  }

 private:
  CImage image_{2000, 300, 1};
  LETTER_STREAM stream_;
  int left_ = 1;
};

TEST_F(GlyphStore, KnowsLettersThatLookTheSame) {
  print(kSerif, 'e');
  print(kSans, 'e');
  print(kSerif, 'e', 42, 1);
  print(kSerif, 'o');
  print(kSerifBold, 'e');
  print(kSerif, 'e', 50);
  print(kSans, 'e');
  // Ids count up from 1 as new looks turn up. The third letter has a box one column too wide and
  // is still 1; the last is the sans serif of the second.
  EXPECT_EQ(templates(), (std::vector{1, 2, 1, 3, 4, 5, 2}));
}

TEST_F(GlyphStore, ComparesLettersOfSeveralWords) {
  print(kSans, 'W', 110);
  print(kSans, 'W', 110);
  print(kSans, 'W', 250);  // too large
  // 0 stands for no template.
  EXPECT_EQ(templates(), (std::vector{1, 1, 0}));
}

}  // namespace
}  // namespace tevk
