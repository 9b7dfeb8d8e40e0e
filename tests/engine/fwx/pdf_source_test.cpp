/*
 * Feeds the PDF plugin three letters of 10 by 10 pixels and asks what lies in various boxes.
 * Letters are handed over on opening, outlast a new page and are gone after closing.
 */
#include <gtest/gtest.h>

#include "engine/fwx/fwx_source.h"
#include "engine/model/groups/char_result.h"
#include "host/page/letter.h"

namespace tevk {
namespace {

LETTER letter_at(int left, char16_t code) {
  LETTER letter;
  letter.left = static_cast<uint16_t>(left);
  letter.top = 10;
  letter.width = letter.height = 10;
  letter.code = code;
  return letter;
}

TEST(PdfSource, AnswersWithTheLetterThatLiesInTheBox) {
  const std::vector<LETTER> letters = {letter_at(10, u'a'), letter_at(20, u'b'), letter_at(40, 9)};
  const ClassifierPlugin plugin = pdf_plugin();
  EXPECT_EQ(plugin.open({.letters = letters}), CHOICE_SOURCE::PDF);
  EXPECT_EQ(plugin.open({.new_page = true}), CHOICE_SOURCE::PDF) << "keeps the letters";
  const auto answer = [&](int left, int right) {
    CHAR_RESULT result;
    result.box = {left, 10, right, 20};
    SLIST<CHOICE> choices;
    plugin.classify_outlines({result, {}}, choices);
    // There is a choice even when no letter fits: it holds the reject code.
    const char16_t code = choices.front()->codes[0];
    choice_list_clear(choices);
    return code;
  };
  // The box shares 6 columns with a and 4 with b. The next one shares 5 with a and 8 with b.
  EXPECT_EQ(answer(14, 24), u'a');
  EXPECT_EQ(answer(15, 28), u'b');
  EXPECT_EQ(answer(5, 15), kRejectCode) << "half a letter";
  EXPECT_EQ(answer(40, 50), kRejectCode) << "a control code";
  plugin.close();
  EXPECT_EQ(answer(10, 20), kRejectCode);
}

}  // namespace
}  // namespace tevk
