#pragma once
// Pages of printed words whose looks are to be found.
#include <gtest/gtest.h>

#include "engine/fcon/font_attributes.h"
#include "tools/typeset/face.h"

namespace tevk {

struct Family {
  std::string name;  // of its files
  LetterStyle face;
};
inline const Family kSerifFamily{"liberation/LiberationSerif-", LetterStyle::Serif};
inline const Family kSansFamily{"liberation/LiberationSans-", LetterStyle::SansSerif};

inline const std::vector<std::u32string_view> kPlainWords{
    U"The",   U"Ferry", U"from", U"Hull",  U"reaches", U"Bergen",  U"next",  U"Day",   U"with",
    U"bread", U"Books", U"and",  U"fresh", U"Milk",    U"harbour", U"quite", U"empty", U"Park"};

constexpr int kEm = 42;  // ten points

/// A page as recognition leaves it, but for the looks of its letters.
class SetPage {
 public:
  explicit SetPage(int lines, int resolution = 300)
      : image_(std::make_unique<CImage>(8 * resolution, (lines + 2) * resolution / 5, 1, resolution, resolution)),
        baseline_(80 * resolution / 300) {}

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
    left_ += face.pixels() / 3;
    letters().AddSpace(left_, 1, false);
  }
  void end_line() {
    letters().AddLineEnd();
    left_ = 50;
    baseline_ += image_->x_resolution() / 5;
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
  int baseline_;
};

}  // namespace tevk
