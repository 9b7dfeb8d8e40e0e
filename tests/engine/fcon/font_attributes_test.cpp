#include "engine/fcon/font_attributes.h"

#include <gtest/gtest.h>

#include "engine/params/fcon.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

struct Family {
  std::string name;  // of its files
  LetterStyle face;
};
const Family kSerifs{"liberation/LiberationSerif-", LetterStyle::Serif};
const Family kSans{"liberation/LiberationSans-", LetterStyle::SansSerif};

constexpr int kEm = 42;  // ten points

/// A page as recognition leaves it, but for the looks of its letters.
class SetPage {
 public:
  explicit SetPage(int lines) : image_(std::make_unique<CImage>(2400, 100 + 60 * lines, 1)) {}

  void set(const Face& face, std::u32string_view word) {
    for (const char32_t character : word) {
      const I2BOX ink = face.ink_box(character).value();
      LETTER letter;
      letter.code = static_cast<char16_t>(character);
      letter.set_box({left_ + ink.left, baseline_ + ink.top, left_ + ink.right, baseline_ + ink.bottom});
      letter.set_origin(15);
      letters().AddLetter(letter);
      left_ = face.draw(*image_, left_, baseline_, {&character, 1});
    }
    letters().GetText().back().ends.set(LetterEnd::Word);
    left_ += kEm / 3;
    letters().AddSpace(left_, 1, false);
  }
  void end_line() {
    letters().AddLineEnd();
    left_ = 50;
    baseline_ += 60;
  }

  /// What the letters look like. White on black, the page and its zone are turned over.
  std::span<const LETTER> find_attributes(bool white_on_black = false) {
    CZone zone;
    zone.SetRect({10, 10, image_->x_size() - 10, image_->y_size() - 10});
    zone.Zflags.set(ZoneFlag::Inverse, white_on_black);
    if (white_on_black) image_->InvertRect(zone.bounding_rect());
    page_.InsertOCRZone(0, zone);
    const CImage before = *image_;
    page_.Attach(kOcrImage, std::move(image_));
    EXPECT_EQ(pcon1(page_), 0);
    EXPECT_TRUE(std::ranges::equal(page_.GetImage(kOcrImage)->data(), before.data()));
    return letters().GetText();
  }
  CLetterCont& letters() { return page_.GetLetters(); }

 private:
  CPage page_;
  std::unique_ptr<CImage> image_;
  int left_ = 50;
  int baseline_ = 80;
};

class FontAttributes : public testing::Test {
 protected:
  FontAttributes() { fcon_attrib_flag = 181; }
  ~FontAttributes() override { fcon_attrib_flag = 21; }
};

const std::vector<std::u32string_view> kWords{U"The",   U"Ferry", U"from",    U"Hull",  U"reaches", U"Bergen",
                                              U"next",  U"Day",   U"with",    U"bread", U"Books",   U"and",
                                              U"fresh", U"Milk",  U"harbour", U"quite", U"empty",   U"Park"};

/// Lines of ten words.
SetPage plain_page(const Face& face, int lines) {
  SetPage page(lines);
  for (int line = 0; line < lines; ++line) {
    for (std::size_t i = 0; i < 10; ++i) page.set(face, kWords[(line * 7 + i) % kWords.size()]);
    page.end_line();
  }
  return page;
}

TEST_F(FontAttributes, TellFacesAndSizes) {
  for (const Family& family : {kSerifs, kSans}) {
    for (const bool white_on_black : {false, true}) {
      const Face regular(kFontFolder + family.name + "Regular.ttf", kEm);
      SetPage page = plain_page(regular, 20);
      const int capital = regular.ink_box(U'H')->height();
      for (const LETTER& letter : page.find_attributes(white_on_black)) {
        EXPECT_TRUE(letter.style.has(family.face)) << letter.style.word();
        EXPECT_NEAR(letter.font_size, capital, 1);
        EXPECT_EQ(letter.style.has(LetterStyle::Inverse), white_on_black);
      }
    }
  }
}

TEST_F(FontAttributes, ReachTheEndOfLongPages) {
  SetPage page = plain_page(Face(kFontFolder + kSans.name + "Regular.ttf", kEm), 220);
  ASSERT_GT(page.letters().size(), 12000);
  const std::span<const LETTER> letters = page.find_attributes();
  const auto has_face = [](const LETTER& letter) { return letter.style.has(LetterStyle::SansSerif); };
  EXPECT_EQ(std::ranges::count_if(letters, has_face), std::ssize(letters));
}

TEST_F(FontAttributes, LeaveLettersAlone) {
  const Face face(kFontFolder + kSans.name + "Regular.ttf", kEm);
  SetPage locked = plain_page(face, 3);
  for (LETTER& letter : locked.letters().GetText()) letter.style_lock = 1;
  SetPage in_other_script = plain_page(face, 3);
  in_other_script.letters().GetText()[0].code = u'א';
  for (SetPage* page : {&locked, &in_other_script}) {
    for (const LETTER& letter : page->find_attributes()) EXPECT_FALSE(letter.style.any());
  }
}

}  // namespace
}  // namespace tevk
