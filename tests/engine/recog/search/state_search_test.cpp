/*
 * Searches the readings of a word's characters for texts that the dictionary vouches for, and
 * checks which are found, in what order and in which class. The suite writes a few short word
 * lists to a temporary folder and loads them into the shared dictionary manager once for all its
 * tests, so the expected texts depend on those lists. ReadWord builds the groups with ranked
 * choices; search() leaves its finds in words_ and their number in solutions_ for further checks.
 * The last test parses transitions alone and needs no dictionary.
 */
#include "engine/recog/search/state_search.h"

#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>

#include "engine/debug/channel.h"
#include "engine/recog/search/piece_transitions.h"
#include "host/base/log.h"
#include "host/text/dictionary.h"
#include "tests/engine/recog/search/read_word.h"

namespace tevk {
namespace {

class WordSearch : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    folder() = testing::TempDir() + "search";
    std::filesystem::create_directories(folder());
    std::ofstream(folder() / "en.words") << "cat\ncot\nboat\nhouse\nhave\n";
    std::ofstream(folder() / "user") << "x-ray\n";
    std::ofstream(folder() / "document") << "tab\n";
    dict_mgr().set_folder(folder());
    dict_mgr().set_own_words(kUserWord, folder() / "user");
    dict_mgr().set_own_words(kDocumentWord, folder() / "document");
    dict_mgr().set_langs(std::array{0});
  }
  static void TearDownTestSuite() {
    dict_mgr().clear();
    // The manager outlives the suite, so it has to forget these two files before they are deleted.
    for (const PFSM_BASE_TYPE kind : {kUserWord, kDocumentWord}) dict_mgr().set_own_words(kind, {});
    std::filesystem::remove_all(folder());
  }
  ~WordSearch() override { word_list_clear(words_); }

  // A local static, because the suite's set-up and tear-down are static and have no object to keep
  // the path in.
  static std::filesystem::path& folder() {
    static std::filesystem::path path;
    return path;
  }
  std::vector<std::u16string> search(ReadWord& word, const StateSearch& settings = {}) {
    // Without this, words of an earlier search in the same test would be returned again.
    word_list_clear(words_);
    solutions_ = run_state_search(word.span(), settings, words_);
    std::vector<std::u16string> texts;
    for (const WORD_CHOICE* found : words_) texts.push_back(found->text);
    return texts;
  }
  using Texts = std::vector<std::u16string>;

  SLIST<WORD_CHOICE> words_;
  int solutions_ = 0;
};

TEST_F(WordSearch, FindsWordsThatTheCharactersMayRead) {
  ReadWord word{u"ce", u"oa", u"lt"};
  // Each second choice costs 81920 more. "cot" needs one, the 't', and "cat" two, the 'a' and the
  // 't', so "cot" comes first. The other six combinations, such as "col" or "eat", are in no list.
  EXPECT_EQ(search(word), (Texts{u"cot", u"cat"}));
  EXPECT_EQ(words_.front()->dictionary_class, DictionaryClass::system);
  EXPECT_EQ(words_.front()->language, 0);
  EXPECT_EQ(solutions_, 2);

  ReadWord nonsense{u"x", u"o", u"t"};
  EXPECT_EQ(search(nonsense), Texts());
}

TEST_F(WordSearch, ReadsJoinedGroupsOnce) {
  ReadWord word{u"c", u"c", u"i", u"t"};
  // The join takes groups 1 and 2, the second 'c' and the 'i', so four groups make a word of three
  // entries.
  ReadWord::add_choice(word.join(1, 3), u"a");
  EXPECT_EQ(search(word), Texts{u"cat"});
  EXPECT_EQ(words_.front()->entries.size(), 3);
}

TEST_F(WordSearch, TellsWhatVouchesForAWord) {
  struct Case {
    std::initializer_list<std::u16string_view> letters;
    DictionaryClass expected;
  };
  // "198" needs no list, and "have" gets a class of its own although it is listed with the
  // system's words. The full stop behind "cat" does no harm. "x-ray" is listed with its hyphen,
  // while "cat-boat" is put together from two listed words.
  for (const Case& c :
       {Case{{u"1", u"9", u"8"}, DictionaryClass::pure_number}, Case{{u"h", u"a", u"v", u"e"}, DictionaryClass::post_i},
        Case{{u"c", u"a", u"t", u"."}, DictionaryClass::system},
        Case{{u"x", u"-", u"r", u"a", u"y"}, DictionaryClass::user},
        Case{{u"t", u"a", u"b"}, DictionaryClass::document},
        Case{{u"c", u"a", u"t", u"-", u"b", u"o", u"a", u"t"}, DictionaryClass::compound}}) {
    ReadWord word(c.letters);
    ASSERT_EQ(search(word).size(), 1);
    EXPECT_EQ(words_.front()->dictionary_class, c.expected) << testing::PrintToString(words_.front()->text);
  }
}

TEST_F(WordSearch, ReadsWordsOverLineEnds) {
  ReadWord word{u"h", u"oc", u"-", u"\x1F", u"nu", u"s", u"ce"};
  // Turns the fourth group into a line end, whose own reading doesn't show in the text found.
  word.group(3)->space_kind = BreakKind::thin;
  word.group(3)->flags.set(GroupFlag::line_end);
  // The hyphen stays in the text, yet the word is looked up without it, as "house".
  EXPECT_EQ(search(word), Texts{u"ho-use"});
  EXPECT_EQ(words_.front()->dictionary_class, DictionaryClass::system);
}

TEST_F(WordSearch, LogsItsStepsWhereTheChannelShowsThem) {
  std::string log;
  const LogSink before = set_log_sink([&log](const LogEntry& entry) { log += entry.text; });
  ReadWord word{u"ce", u"oa", u"lt"};
  search(word);
  EXPECT_EQ(log, "");
  const DEBUG_CHANNEL& channel = debug_channel(ChannelId::dictionary);
  channel.control = CDM_DISPLAY;
  // The word reaches only to x 34 and y 20, so this box takes in all of it.
  debug_focus_box = {0, 0, 100, 100};
  search(word, {.transitions = usual_transitions()});
  // Box, channel and sink are shared with other tests and are put back; the sink also refers to
  // the local string, which ends with this test.
  debug_focus_box = {};
  channel.control = CDM_ENABLED;
  set_log_sink(before);
  // "col" begins no listed word, so 'l' is rejected behind "co", while 't' completes "cot".
  for (const auto* step : {"\n|| @ 0", "\n  |ca| @ ", "deferred 1:0 |c| @ ", "rejected |co|l", "solution |cot| @ "})
    EXPECT_NE(log.find(step), log.npos) << step << " in\n" << log;
}

TEST_F(WordSearch, KeepsToLookAlikesWhenAsked) {
  ReadWord word{u"lI1", u"ou", u"tf"};
  // Neither text is in the lists; the alphabetic setting lets them through. 'I' may stand for 'l',
  // but 'u' isn't taken for 'o', nor 'f' for 't'.
  EXPECT_EQ(search(word, {.alphabetic = true, .look_alikes_only = true}), (Texts{u"lot", u"Iot"}));
  EXPECT_GT(search(word, {.alphabetic = true}).size(), 2);
}

TEST_F(WordSearch, DropsDirtOnlyWhenGuessing) {
  ReadWord word{u"c", u"a", u"'", u"t"};
  word.group(2)->starting_results.front()->perimeter = 15;
  // Without transitions every group has to be read, and "ca't" is in no list.
  EXPECT_EQ(search(word), Texts());
  EXPECT_EQ(search(word, {.transitions = usual_transitions()}), Texts{u"cat"});
  // At 15 the mark was small enough to be left out, at 41 it no longer is.
  word.group(2)->starting_results.front()->perimeter = 41;
  EXPECT_EQ(search(word, {.transitions = usual_transitions()}), Texts());
}

TEST(PieceTransitions, AreReadSignBySign) {
  const auto read = [](std::string_view text) {
    std::vector<std::pair<int, int>> pairs;
    for (const auto& [pieces, characters] : parse_transition_set(text)) pairs.emplace_back(pieces, characters);
    return pairs;
  };
  using Pairs = std::vector<std::pair<int, int>>;
  EXPECT_EQ(read("1>0 2>1"), (Pairs{{1, 0}, {2, 1}}));
  // The second space ends an empty number. That makes 1, 0, 0, 1 and 1, paired as (1, 0) and (0,
  // 1), and the odd 1 at the end yields nothing.
  EXPECT_EQ(read("1>0  1>1"), (Pairs{{1, 0}, {0, 1}}));
  EXPECT_EQ(read("12>3"), (Pairs{{12, 3}}));
  EXPECT_EQ(read(""), Pairs());
}

}  // namespace
}  // namespace tevk
