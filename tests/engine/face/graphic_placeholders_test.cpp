/*
 * Checks which gaps in a text zone take a letter for a picture. One class holds the page and
 * builds the region tree for each picture, so a case comes down to a box and the string expected
 * for it. A fresh object serves each case, since placing a letter changes the page.
 */
#include "engine/face/graphic_placeholders.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// A page with two lines of words in one zone, whose region holds a picture.
class PictureInText {
 public:
  PictureInText() {
    page_.load(CImage(1000, 1000, 1));
    add_zone(WT_FLOW);
    for (const int top : {100, 200}) {
      add_word("ab", {100, top, 160, top + 40});
      add_word("cd", {300, top, 360, top + 40});
      LETTER end = letter(kSpaceCode, {360, top, 360, top + 40});
      end.ends = LetterEnd::Line;
      page_.GetLetters().AddLetter(end);
    }
  }

  /// The letters once the picture has its place, '#' for it and '/' for line ends.
  std::string text_with(const I2BOX& picture) {
    auto* text = new POLY_REGN;
    text->region_type = TEXT_REGN;
    auto* graphic = new POLY_REGN;
    graphic->region_type = PICTURE_REGN;
    graphic->box = picture;
    // Links the picture back to the text region that holds it, to match the child list.
    graphic->parent = text;
    text->children.append_at_end(graphic);
    DLIST<POLY_BASE> tree;
    tree.append_at_end(text);
    place_graphic_letters(page_, tree, {});
    // Unlinks the region first, as the tree still exists when text is deleted.
    tree.remove(text);
    delete text;

    std::string result;
    for (const LETTER& letter : page_.GetLetters().GetText()) {
      // A line end carries kSpaceCode too, so it has to be recognised before the code is looked
      // at.
      result += letter.is_line_end() ? '/' : letter.code == kImageCode ? '#' : static_cast<char>(letter.code);
    }
    return result;
  }

 private:
  static LETTER letter(char16_t code, const tagRECT& rect) {
    LETTER letter;
    letter.code = code;
    // Letters store their box as a corner and a size in 16 bits, so the rectangle must not be
    // negative.
    letter.left = static_cast<uint16_t>(rect.left);
    letter.top = static_cast<uint16_t>(rect.top);
    letter.width = static_cast<uint16_t>(rect.width());
    letter.height = static_cast<uint16_t>(rect.height());
    return letter;
  }
  void add_zone(ZONETYPE type) {
    CZone zone;
    zone.type = type;
    zone.SetRect({50, 50, 900, 900});
    page_.InsertOCRZone(0, zone);
  }
  void add_word(std::string_view text, tagRECT rect) {
    CLetterCont& letters = page_.GetLetters();
    // Looks at the last letter so far: after a line end, or on an empty page, a new word starts
    // without a space.
    if (letters.size() > 0 && !letters.GetText().back().is_line_end()) letters.AddSpace(rect.left, 1, false);
    const int width = rect.width() / static_cast<int>(text.size());
    for (const char code : text) {
      rect.right = rect.left + width;
      letters.AddLetter(letter(static_cast<char16_t>(code), rect));
      // The next letter starts where this one stops, at 130 for the word from 100 to 160.
      rect.left = rect.right;
    }
  }

  CPage page_;
};

TEST(GraphicPlaceholders, StandBetweenTheWordsThatAPictureParts) {
  struct {
    I2BOX picture;
    std::string_view text;
  } const cases[] = {
      {{200, 95, 260, 145}, "ab # cd/ab cd/"}, {{400, 95, 460, 145}, "ab cd#/ab cd/"},
      {{60, 195, 90, 245}, "ab cd/#ab cd/"},   {{200, 95, 208, 145}, "ab cd/ab cd/"},  // too narrow
      {{200, 95, 260, 245}, "ab cd/ab cd/"},                                           // across two lines
      {{150, 95, 260, 145}, "ab cd/ab cd/"},                                           // over a letter
      {{200, 95, 260, 1000}, "ab cd/ab cd/"},                                          // beyond the zone
  };
  for (const auto& [picture, text] : cases) EXPECT_EQ(PictureInText().text_with(picture), text) << picture.left;
}

}  // namespace
}  // namespace tevk
