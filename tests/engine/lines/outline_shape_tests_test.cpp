/*
 * Checks is_pdf_text_underline against one letter that covers columns 200 to 220 and ends at row
 * 130. A bar 6 rows below it underlines it, one 40 rows below or one that begins at 210 does not.
 */
#include "engine/lines/outline_shape_tests.h"

#include <gtest/gtest.h>

#include "host/page/page.h"

namespace tevk {
namespace {

TEST(OutlineShapeTests, AThinBarRightBelowALetterOfAPdfPageUnderlinesIt) {
  CPage page;
  page.SetPdfInfo(std::make_unique<PdfPageInfo>());
  page.GetPdfInfo()->textual = true;
  LETTER letter;
  letter.left = 200, letter.top = 100, letter.width = 20, letter.height = 30;
  page.GetPdfLetters()->AddLetter(letter);
  EXPECT_TRUE(is_pdf_text_underline({150, 136, 400, 138}, &page));
  EXPECT_FALSE(is_pdf_text_underline({150, 170, 400, 172}, &page)) << "further away than the letter is high";
  EXPECT_FALSE(is_pdf_text_underline({210, 136, 400, 138}, &page)) << "it begins below the letter";
}

}  // namespace
}  // namespace tevk
