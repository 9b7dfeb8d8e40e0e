/*
 * Runs a classifier that proposes given codes and checks what classify_with_slot() makes of them.
 * A test fills `proposals`, gets a slot from slot_of() and runs it on one result of a line. The
 * function corrects look-alikes by where the box stands on the line, by accents and dots in the
 * outlines and by the enabled languages. Then it ranks the choices among those already there. What
 * fits nothing is rejected, which shows as [R].
 */
#include "engine/slots/slot_run.h"

#include <gtest/gtest.h>

#include "engine/model/codes/page_languages.h"
#include "engine/slots/classifier_slot.h"
#include "host/page/page.h"
#include "host/text/languages.h"
#include "tests/engine/model/groups/set_line.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

struct Proposal {
  char16_t code;
  int D;
};
// The callbacks of the slot capture nothing and read this and `asked` when they are called, so
// both must be set before the slot runs.
std::vector<Proposal> proposals;  // of the classifier under test
CHOICE_SOURCE asked = CSEL;

/// A classifier that proposes what it is told to.
CLASSIFIER_SLOT slot_of(CHOICE_SOURCE source) {
  // This scan follows the current page, so tests that need another language call
  // set_current_page() before they make the slot.
  scan_enabled_languages();  // English alone
  asked = source;
  CLASSIFIER_SLOT slot;
  slot.status = source;
  slot.plugin.open = [](const ClassifierSetup&) { return asked; };
  slot.plugin.classify = [](const ClassifierInput& input, SLIST<CHOICE>& choices) {
    // The plugin must be given an image cut to the very box of the result.
    EXPECT_EQ(input.image->size(), I2COORD(input.result.box.width(), input.result.box.height()));
    for (const auto [code, D] : proposals) choices.append_at_end(choice_new(choice_init_single(asked, D, code)));
  };
  return slot;
}

/// The choices as "code source D R" for each.
std::u16string told(const CHAR_RESULT& result) {
  std::u16string text;
  for (const CHOICE* choice : result.choices) {
    const std::string numbers =
        choice_source_name(*choice) + std::to_string(choice->D) + "/" + std::to_string(choice->R);
    text += choice_short_text(*choice) + u' ' + std::u16string(numbers.begin(), numbers.end()) + u", ";
  }
  return text;
}

/// A result on a line whose rows are 80 (top), 86 (mean), 100 (base) and 106.
class OnLine : public ReadLine {
 public:
  // Result and group get the same box in place of that of the 'x', and the choices are cleared so
  // that only proposals count.
  explicit OnLine(const I2BOX& box) : ReadLine(u"x") {
    result(0).box = group(0).box = box;
    result_clear_choices(result(0));
  }
  // Returns how many choices this run put in or renewed, not how many are in the list afterwards.
  int run(CHOICE_SOURCE source, const std::vector<Proposal>& what) {
    proposals = what;
    CLASSIFIER_SLOT slot = slot_of(source);
    return classify_with_slot(slot, {.result = &result(0), .groups = &groups, .choices = &result(0).choices});
  }
  std::u16string read_as(CHOICE_SOURCE source, std::u16string_view codes) {
    std::vector<Proposal> what;
    // All get the same distance, so any change of order comes from how well they fit the line.
    for (char16_t code : codes) what.push_back({code, 3});
    run(source, what);
    std::u16string text;
    for (const CHOICE* choice : result(0).choices) text += choice_short_text(*choice);
    return text;
  }
};

TEST(SlotRun, CorrectsLookAlikesByTheirPlaceOnTheLine) {
  // The boxes tell the case. From 86 to 100 an 'o' fills the rows of x and stays small, from 80 it
  // is a capital. A 'P' from 86 to 106 goes below the base line, so it is a 'p'. The two sources
  // differ: an 'l' as low as an 'x' is kept from CSEL and rejected from FWX.
  const struct {
    std::u16string_view proposed, read;
    int top, bottom;
    CHOICE_SOURCE source = CSEL;
  } cases[] = {
      {u"o", u"o", 86, 100},        {u"o", u"O", 80, 100},
      {u"oö", u"öo", 80, 100},  // the accent tells as much as the size
      {u"O0", u"O0", 80, 100},      {u"o", u"°", 80, 87},
      {u"s", u"S", 78, 98},  // a capital that floats over the base line
      {u"P", u"p", 86, 106},        {u"y", u"Y", 80, 100},
      {u",", u"'", 80, 86},         {u"'", u",", 97, 104},
      {u"-", u"-", 92, 94},         {u"-", u"_", 102, 104},
      {u"-", u"[R]", 88, 98},       {u"l", u"l", 90, 100},
      {u"l", u"[R]", 90, 100, FWX}, {u"\"", u"[R]", 86, 100},
      {u"“", u"“", 80, 86},         {u"ł", u"[R]", 80, 100},     // not in English
      {u"ł", u"ł", 80, 100, FWX},   {u"lI1", u"1", 78, 90},      // the number of a note
      {u".", u".", 94, 100},        {u".", u"-", 90, 94},        // a short hyphen
      {u"в", u"В", 80, 100, FWX},   {u"Д", u"д", 80, 100, FWX},  // the italic one has no feet
      {u"д", u"Д", 80, 104, FWX},   {u"Р", u"р", 86, 106, FWX},
  };
  for (const auto& [proposed, read, top, bottom, source] : cases) {
    EXPECT_EQ(OnLine({0, top, 10, bottom}).read_as(source, proposed), read) << "top " << top << " bottom " << bottom;
  }
}

TEST(SlotRun, MeasuresAccentedLettersWithoutTheirAccents) {
  for (std::u16string_view pair : {u"öÖ", u"óÓ", u"çÇ", u"jJ"}) {
    SetLine line(liberation("Serif-Regular"), std::u16string(pair));
    for (int i = 0; i < 2; ++i) {
      CHAR_RESULT& result = line.result(i);
      result_clear_choices(result);
      // The other case is proposed each time: for 'ö' the classifier says 'Ö', which must be set
      // right by the height of the letter without its dots.
      proposals = {{pair[1 - i], 0}};
      CLASSIFIER_SLOT slot = slot_of(CSEL);
      classify_with_slot(slot, {.result = &result, .groups = &line.groups, .choices = &result.choices});
      EXPECT_EQ(choice_text(*result.choices.front()), pair.substr(i, 1));
    }
  }
}

TEST(SlotRun, KnowsAnOgonekByWhereTheLetterEnds) {
  CPage page;
  page.GetEnabledLanguages().set(find_language("Lithuanian")->number);
  SetLine line(liberation("Serif-Regular"), u"aąuųEĘ");
  // The pass without the language comes last, and so takes the pointer to the local page back
  // before the page is gone.
  for (const bool is_lithuanian : {true, false}) {
    set_current_page(is_lithuanian ? &page : nullptr);
    std::u16string text;
    for (int i = 0; i < 6; ++i) {
      CHAR_RESULT& result = line.result(i);
      result_clear_choices(result);
      // The plain letter is proposed for both of each pair, so only the outline can tell that
      // there is an ogonek.
      proposals = {{u"aauuEE"[i], 0}};
      CLASSIFIER_SLOT slot = slot_of(FWX);
      classify_with_slot(slot, {.result = &result, .groups = &line.groups, .choices = &result.choices});
      text += choice_short_text(*result.choices.front());
    }
    EXPECT_EQ(text, is_lithuanian ? u"aąuųEĘ" : u"aauuEE");
  }
}

TEST(SlotRun, KnowsAnIByItsDotAndTheTurkishOnesByTheirHeight) {
  const auto read_as = [](SetLine& line, int i, char16_t code, CHOICE_SOURCE source) {
    CHAR_RESULT& result = line.result(i);
    result_clear_choices(result);
    proposals = {{code, 0}};
    CLASSIFIER_SLOT slot = slot_of(source);
    classify_with_slot(slot, {.result = &result, .groups = &line.groups, .choices = &result.choices});
    return choice_short_text(*result.choices.front());
  };
  SetLine line(liberation("Serif-Regular"), u"itılI1İ");
  // The dot turns a proposed 't' into an 'i', while a real 't' is left as it is.
  EXPECT_EQ(read_as(line, 0, u't', CSEL), u"i");
  EXPECT_EQ(read_as(line, 1, u't', CSEL), u"t");

  CPage page;
  page.GetEnabledLanguages().set(find_language("Turkish")->number);
  for (const bool is_turkish : {true, false}) {
    set_current_page(is_turkish ? &page : nullptr);
    for (const CHOICE_SOURCE source : {CSEL, FWX}) {
      // Outside Turkish a dotless i is just an 'l' that is too low, which CSEL keeps and FWX
      // rejects.
      const std::u16string_view otherwise = source == CSEL ? u"l" : u"[R]";
      EXPECT_EQ(read_as(line, 2, u'l', source), is_turkish ? u"ı" : otherwise);
      EXPECT_EQ(read_as(line, 3, u'l', source), u"l");
      EXPECT_EQ(read_as(line, 4, u'I', source), u"I");
      EXPECT_EQ(read_as(line, 5, u'1', source), u"1");
      EXPECT_EQ(read_as(line, 6, u'I', source), is_turkish ? u"İ" : u"I");
    }
  }
}

TEST(SlotRun, KnowsACapitalByTheRingThatTouchesIt) {
  CPage page;
  page.GetEnabledLanguages().set(find_language("Swedish")->number);
  for (const bool is_swedish : {true, false}) {
    set_current_page(is_swedish ? &page : nullptr);
    SetLine line(Face(kFontFolder + "dejavu/DejaVuSans.ttf", 80), u"ÅA");
    for (const int i : {0, 1}) {
      CHAR_RESULT& result = line.result(i);
      // The ring must be one outline with the letter, or this would test the plain case of a
      // separate accent.
      ASSERT_EQ(result.first_group->outlines.size(), 1u);
      result_clear_choices(result);
      proposals = {{u'A', 0}};
      CLASSIFIER_SLOT slot = slot_of(CSEL);
      classify_with_slot(slot, {.result = &result, .groups = &line.groups, .choices = &result.choices});
      EXPECT_EQ(choice_short_text(*result.choices.front()), i == 0 && is_swedish ? u"Å" : u"A");
    }
  }
}

TEST(SlotRun, TellsRaisedFiguresFromRaisedLetters) {
  struct Case {
    int top_of_last;  // of three raised characters
    std::u16string_view proposed, read;
  };
  // Only the first two characters are classified, the third is there for its height. If all begin
  // at 78, the 'l' is taken for a 1. If the last begins lower, at 81, the 'l' stays. The 'o'
  // becomes a 0 either way.
  for (const Case& c : {Case{78, u"lo", u"10"}, Case{81, u"lo", u"l0"}}) {
    ReadLine line(u"xxx");
    for (int i = 0; i < 3; ++i)
      line.result(i).box = line.group(i).box = {10 * i, i < 2 ? 78 : c.top_of_last, 10 * i + 8, 90};
    std::u16string read;
    for (int i = 0; i < 2; ++i) {
      result_clear_choices(line.result(i));
      proposals = {{c.proposed[i], 0}};
      CLASSIFIER_SLOT slot = slot_of(CSEL);
      classify_with_slot(slot, {.result = &line.result(i), .groups = &line.groups, .choices = &line.result(i).choices});
      read += choice_short_text(*line.result(i).choices.front());
    }
    EXPECT_EQ(read, c.read);
  }
}

TEST(SlotRun, RanksChoicesAmongThoseOfOthers) {
  OnLine letter({0, 80, 10, 100});
  // What doesn't fit the line comes after the rest.
  EXPECT_EQ(letter.run(CSEL, {{u'n', 1}, {u'B', 4}, {u'8', 4}, {u'H', 9}}), 4);
  // B and 8 have the same distance and share rank 0. The 'n' is nearest, but a box of capital
  // height doesn't suit it, so it goes behind H.
  EXPECT_EQ(told(letter.result(0)), u"B CSEL4/0, 8 CSEL4/0, H CSEL9/1, n CSEL1/2, ");
  EXPECT_EQ(letter.run(FWX, {{u'8', 0}}), 1);
  // Ranks count within each source: the new 8 has rank 0, and so do B and 8 of CSEL.
  EXPECT_EQ(told(letter.result(0)), u"8 FWX0/0, B CSEL4/0, 8 CSEL4/0, H CSEL9/1, n CSEL1/2, ");

  // A second run keeps the records of the first, for others point at them.
  const CHOICE* before = letter.result(0).choices.next_of(letter.result(0).choices.front());
  EXPECT_EQ(letter.run(CSEL, {{u'E', 2}, {u'B', 6}}), 2);
  // B is proposed again and gets its new distance. The 8, H and n of CSEL are not, so they drop to
  // 126 behind the new ones, with n still last.
  EXPECT_EQ(told(letter.result(0)), u"8 FWX0/0, E CSEL2/0, B CSEL6/1, 8 CSEL126/2, H CSEL126/2, n CSEL126/3, ");
  // This is the record of B from before, changed in place.
  EXPECT_EQ(before->D, 6);
}

TEST(SlotRun, RejectsWhatNobodyCanRead) {
  OnLine letter({0, 80, 10, 100});
  EXPECT_EQ(letter.run(FWX, {}), 1);
  EXPECT_EQ(told(letter.result(0)), u"[R] FWX126/127, ");
  OnLine picture({0, 80, 1300, 100});
  EXPECT_EQ(picture.run(CSEL, {{u'a', 0}}), 1);
  EXPECT_EQ(told(picture.result(0)), u"[R] CSEL126/127, ");
}

TEST(SlotRun, LeavesResultsAloneWhenSwitchedOff) {
  OnLine letter({0, 80, 10, 100});
  INT_THRESHOLD off(CDM_DISABLE);
  const DEBUG_CHANNEL channel{"test", off};
  CLASSIFIER_SLOT slot = slot_of(CSEL);
  slot.channel = &channel;
  // The threshold of the channel switches the slot off. It answers 0 and doesn't even add a
  // rejection.
  EXPECT_EQ(classify_with_slot(
                slot, {.result = &letter.result(0), .groups = &letter.groups, .choices = &letter.result(0).choices}),
            0);
  EXPECT_TRUE(letter.result(0).choices.empty());
}

}  // namespace
}  // namespace tevk
