/*
 * Checks the machines that read words letter by letter, and the lists behind them. The fixture
 * writes small word files into a folder and points a DICT_MGR to it; a test picks languages by
 * number, gets a PFSM and advances it over a text. The files are read no sooner than languages are
 * set or loaded ahead, so a test can still write its own after SetUp. The WordListTest cases walk
 * the nodes of a WordList directly.
 */
#include "host/text/dictionary.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "host/text/utf8.h"

namespace tevk {
namespace {

/// A folder with an English and a German word list.
class Dictionary : public testing::Test {
 protected:
  void SetUp() override {
    std::filesystem::create_directories(folder_);
    std::ofstream(folder_ / "en.words") << "house\nParis\ndog\ndog's\nUSA\nwell\nknown\n\ndon't\n";
    std::ofstream(folder_ / "de.words") << "Haus\r\nschön\r\n";
    manager_.set_folder(folder_);
  }
  void TearDown() override { std::filesystem::remove_all(folder_); }

  // The machine is a copy, so one start serves many texts. A machine in a dead end can still be
  // advanced, and the text then counts as not read.
  static bool reads(PFSM machine, std::u16string_view text) {
    for (const char16_t code : text) machine = machine.advance(code);
    return machine.at_end();
  }
  PFSM english() {
    manager_.set_langs(std::array{0});
    return manager_.get_dict_machine();
  }

  const std::filesystem::path folder_ = testing::TempDir() + "words";
  DICT_MGR manager_;
};

// A word may have a capital first or be all in capitals, but capitals of the list can't become
// small: paris and Usa are refused. Opening marks go before a word, closing ones after it, and a
// hyphen or slash needs a whole word on both sides.
TEST_F(Dictionary, ReadsWordsAsTheyStandOnAPage) {
  for (const auto* text : {u"house", u"House", u"HOUSE", u"Paris", u"PARIS", u"USA", u"don't", u"don’t", u"dog's",
                           u"house,", u"(house)", u"'dog'", u"“Dog.”", u"well-known", u"dog/house"})
    EXPECT_TRUE(reads(english(), text)) << testing::PrintToString(std::u16string(text));
  for (const auto* text : {u"", u"hous", u"houses", u"hOuse", u"HOuse", u"paris", u"Usa", u",house", u"house(",
                           u"well-", u"well-knowx", u"(", u"ho,use"})
    EXPECT_FALSE(reads(english(), text)) << testing::PrintToString(std::u16string(text));
}

// A hyphen at the end of a line either vanishes, as between ho and use, or joins two whole words,
// as between in and house. It takes both the hyphen and the line break, and the next line has to
// go on in the same case.
TEST_F(Dictionary, ReadsWordsThatGoOnInTheNextLine) {
  std::ofstream(folder_ / "en.words") << "in\ninhabit\nhouse\nlong\nlongtime\nterm\nrun\nUSA\n";
  for (const auto* text : {u"ho-\nuse", u"HO-\nUSE", u"(inha-\nbit).", u"in-\nhouse", u"long-\nterm", u"long-\ntime",
                           u"long-\nterm-\nrun"})
    EXPECT_TRUE(reads(english(), text)) << testing::PrintToString(std::u16string(text));
  for (const auto* text : {u"ho-use", u"ho\nuse", u"house\n", u"ho-\nUSE", u"ho-\n-use", u"hou-\nhouse", u"ho-"})
    EXPECT_FALSE(reads(english(), text)) << testing::PrintToString(std::u16string(text));
  EXPECT_TRUE(reads(manager_.get_alpha_machine(), u"xyz-\nzy"));
}

// l', qu' and d' may stand before a word, but un' may not, although un is a word. aujourd'hui has
// its apostrophe from the list.
TEST_F(Dictionary, ReadsWordsBehindAnApostropheOfTheirLanguage) {
  std::ofstream(folder_ / "fr.words") << "a\naujourd'hui\nun\nécole\n";
  manager_.set_langs(std::array{2});
  const PFSM french = manager_.get_dict_machine();
  for (const auto* text : {u"l'école", u"L'École", u"L’ÉCOLE", u"qu'un", u"d'aujourd'hui"})
    EXPECT_TRUE(reads(french, text)) << testing::PrintToString(std::u16string(text));
  for (const auto* text : {u"x'école", u"un'école", u"l'écol"})
    EXPECT_FALSE(reads(french, text)) << testing::PrintToString(std::u16string(text));
}

// Words all in capitals drop the accent, and the final sigma shares its capital with the other
// one. Otherwise both the accent and the final sigma are needed.
TEST_F(Dictionary, ReadsGreekCapitalsWithoutTheirAccents) {
  std::ofstream(folder_ / "el.words") << "νόμος\nΠάρος\n";
  manager_.set_langs(std::array{15});
  const PFSM machine = manager_.get_dict_machine();
  for (const auto* text : {u"νόμος", u"ΝΟΜΟΣ", u"Πάρος", u"ΠΑΡΟΣ"}) EXPECT_TRUE(reads(machine, text));
  for (const auto* text : {u"νομος", u"νομοσ", u"Παρος"}) EXPECT_FALSE(reads(machine, text));
}

TEST_F(Dictionary, TellsTheLanguageOfAWord) {
  manager_.set_langs(std::array{0, 1});
  PFSM machine = manager_.get_dict_machine();
  for (const char16_t code : std::u16string_view(u"schön")) machine = machine.advance(code);
  EXPECT_TRUE(machine.at_end());
  EXPECT_EQ(machine.get_type(), 1);

  manager_.init_lang(0);
  EXPECT_FALSE(reads(manager_.get_dict_machine(), u"schön"));
  // -2 brings German back without another set_langs.
  manager_.init_lang(-2);
  EXPECT_TRUE(reads(manager_.get_dict_machine(), u"schön"));
}

// A word in several lists belongs to the language first, then to the user, then to the document:
// house gives 0 and Zorn kUserWord. Behind a joint the last word decides.
TEST_F(Dictionary, TellsWhoseWordsThereAre) {
  std::ofstream(folder_ / "user") << "Zorn\nx-ray\nhouse\n";
  std::ofstream(folder_ / "document") << "Zorn\nKiril\n";
  EXPECT_TRUE(manager_.set_own_words(kUserWord, folder_ / "user"));
  EXPECT_TRUE(manager_.set_own_words(kDocumentWord, folder_ / "document"));
  const std::pair<std::u16string_view, int> cases[] = {{u"house", 0},         {u"Zorn", kUserWord},
                                                       {u"x-ray", kUserWord}, {u"Kiril", kDocumentWord},
                                                       {u"house-", kJoint},   {u"house-\nKiril", kDocumentWord}};
  for (const auto& [text, type] : cases) {
    PFSM machine = english();
    for (const char16_t code : text) machine = machine.advance(code);
    EXPECT_EQ(machine.get_type(), type) << testing::PrintToString(std::u16string(text));
  }
}

TEST_F(Dictionary, HasTheWordsOfTheUserInEachLanguage) {
  const std::filesystem::path file = folder_ / "user";
  std::ofstream(file) << "Zorn\nhouse\n";
  EXPECT_TRUE(manager_.set_own_words(kUserWord, file));
  // Language 2 has no file in the folder, so its machine has the user's words alone.
  for (const int language : {0, 1, 2}) {
    manager_.set_langs(std::array{language});
    PFSM machine = manager_.get_dict_machine();
    for (const char16_t code : std::u16string_view(u"Zorn")) machine = machine.advance(code);
    EXPECT_TRUE(machine.at_end());
    EXPECT_EQ(machine.get_type(), kUserWord);
  }
  EXPECT_TRUE(reads(english(), u"dog") && reads(english(), u"house"));

  std::ofstream(file) << "Zirn\n";
  // The later time shows the change even if both writes fall into one tick of the file system's
  // clock.
  std::filesystem::last_write_time(file, std::filesystem::last_write_time(file) + std::chrono::seconds(2));
  manager_.set_own_words(kUserWord, file);
  EXPECT_TRUE(reads(english(), u"Zirn") && !reads(english(), u"Zorn"));
  // A path that can't be read takes the user's earlier words away and leaves those of the
  // language.
  for (const std::filesystem::path& wrong : {folder_ / "none", folder_}) {
    EXPECT_FALSE(manager_.set_own_words(kUserWord, wrong));
    EXPECT_TRUE(!reads(english(), u"Zirn") && reads(english(), u"dog"));
  }
}

TEST_F(Dictionary, LeavesOutWhatIsNoWordInAListOfTheUser) {
  const std::filesystem::path file = folder_ / "user";
  // The literal is split because a hex escape takes in as many hex digits as follow, and the a of
  // autre is one. A lone byte 92 is not valid UTF-8.
  constexpr char kMark[] = "\xEF\xBB\xBF", kNotUtf8[] =
                                               "l\x92un\nl\x92une\nl\x92"
                                               "autre\n";
  // The emoji take two UTF-16 units each. The last line has no line break and still counts.
  std::ofstream(file) << kMark << "Zorn\n" << kNotUtf8 << "😀a\n😁\nzirn\nélan";
  EXPECT_TRUE(manager_.set_own_words(kUserWord, file));
  for (const auto* word : {u"Zorn", u"zirn", u"élan"}) EXPECT_TRUE(reads(english(), word));
}

// A second call replaces the words of the first, and a machine got afterwards shows it without
// another set_langs.
TEST_F(Dictionary, TakesWordsThatAClassifierBrings) {
  ASSERT_FALSE(reads(english(), u"zirn"));
  manager_.setup_fwx_pfsm(0, "zirn\n");
  EXPECT_TRUE(reads(manager_.get_dict_machine(), u"zirn"));
  manager_.setup_fwx_pfsm(0, "");
  EXPECT_FALSE(reads(manager_.get_dict_machine(), u"zirn"));
}

// dog and don't go on after Do, so the hint is g and n; it is sorted because its order is not part
// of the check. N is refused since a small letter has already followed the capital.
TEST_F(Dictionary, HintsAtWhatCanFollow) {
  PFSM machine = english().advance(u'D').advance(u'o');
  std::u16string hint = machine.hint();
  std::ranges::sort(hint);
  EXPECT_EQ(hint, u"gn");
  EXPECT_TRUE(machine.would_accept(u'n'));
  EXPECT_FALSE(machine.would_accept(u'N'));
}

// next_kinds may promise too much but not too little: the kind of a code that would be accepted
// has to be among them, so codes of other kinds can be skipped untried.
TEST_F(Dictionary, NoCodeFollowsWhoseKindIsNotAmongTheNext) {
  for (const PFSM& start : {english(), manager_.get_alpha_machine(), manager_.get_number_machine()}) {
    for (const std::u16string_view text :
         {u"", u"(", u"d", u"dog", u"dog'", u"dog.", u"dog-", u"ho-", u"ho-\n", u"DOG/", u"12", u"12.", u"12%", u"-"}) {
      PFSM machine = start;
      for (const char16_t code : text) machine = machine.advance(code);
      if (!machine.is_set()) continue;
      for (char16_t code = 1; code < 0x2200; ++code) {
        if (!machine.would_accept(code)) continue;
        EXPECT_TRUE(machine.next_kinds() & code_kind(code))
            << testing::PrintToString(std::u16string(text)) << int{code};
      }
    }
  }
}

TEST_F(Dictionary, WithoutAWordListThereIsNoMachine) {
  manager_.set_langs(std::array{2});
  EXPECT_FALSE(manager_.active());
  EXPECT_FALSE(manager_.get_dict_machine().is_set());
  // Advancing an unset machine is allowed and gives an unset one.
  EXPECT_FALSE(manager_.get_dict_machine().advance(u'a').is_set());
  EXPECT_TRUE(english().is_set());
  manager_.clear();
  EXPECT_FALSE(manager_.get_dict_machine().is_set());
}

// A cancelled load must not be remembered as done: the second call names the same languages and
// has to load them.
TEST_F(Dictionary, IsLoadedAnewWhenThatWasCancelled) {
  manager_.set_langs(std::array{0, 1}, [] { return true; });
  EXPECT_FALSE(manager_.active());
  manager_.set_langs(std::array{0, 1}, [] { return false; });
  EXPECT_TRUE(reads(manager_.get_dict_machine(), u"house"));
}

// Words loaded ahead are not in use until set_langs chooses their language. After a change of
// folder they no longer count, so German is not found.
TEST_F(Dictionary, MayBeLoadedAhead) {
  manager_.load_ahead({0, 1});
  EXPECT_TRUE(reads(english(), u"house"));
  EXPECT_FALSE(reads(english(), u"Haus"));
  manager_.set_langs(std::array{0, 1});
  for (const auto* text : {u"house", u"Haus"}) EXPECT_TRUE(reads(manager_.get_dict_machine(), text));

  manager_.load_ahead({1});
  manager_.set_folder(folder_ / "none");
  manager_.set_langs(std::array{1});
  EXPECT_FALSE(manager_.active());
}

TEST_F(Dictionary, NumbersAndLettersNeedNoList) {
  // The DICT_MGR is gone at the end of this statement, so the machine has to work without it.
  const PFSM number = DICT_MGR().get_number_machine();
  for (const auto* text : {u"7", u"1,234.50", u"$3.99", u"-5%", u"(12)", u"10:30.", u"1/2"})
    EXPECT_TRUE(reads(number, text)) << testing::PrintToString(std::u16string(text));
  for (const auto* text : {u"", u"-", u"1..2", u"7a", u"5%5"})
    EXPECT_FALSE(reads(number, text)) << testing::PrintToString(std::u16string(text));

  const PFSM letters = DICT_MGR().get_alpha_machine();
  for (const auto* text : {u"xyzzy", u"Xyzzy.", u"O'Neil", u"Jean-Luc"})
    EXPECT_TRUE(reads(letters, text)) << testing::PrintToString(std::u16string(text));
  for (const auto* text : {u"xYz", u"x1", u"x-"})
    EXPECT_FALSE(reads(letters, text)) << testing::PrintToString(std::u16string(text));
}

// Letters are looked up small, and the form tells how the word was written. birth comes after
// birthdays and is its beginning; birthday can be walked but is no word. The first line also ends
// in a carriage return, the last line in nothing.
TEST(WordListTest, FormsOfWordsAreKeptHoweverLongAndInWhateverOrder) {
  WordList words;
  words.add("zebra\r\nbirthdays\nMississippi\nuniversalX\nNATO\n\u00c9lys\u00e9e\nbirth\nend", 0);
  struct Case {
    std::u16string_view word;
    WordForm form;
  };
  for (const auto& [word, form] : {Case{u"zebra", WordForm::small},
                                   {u"birthdays", WordForm::small},
                                   {u"birth", WordForm::small},
                                   {u"birthday", WordForm::no_word},
                                   {u"mississippi", WordForm::capitalised},
                                   {u"universalx", WordForm::capitals},
                                   {u"nato", WordForm::capitals},
                                   {u"\u00e9lys\u00e9e", WordForm::capitalised},
                                   {u"end", WordForm::small}}) {
    WordList::Node node = WordList::kRoot;
    for (const char16_t letter : word) {
      node = words.child(node, letter);
      // kRoot stands for a child that does not exist.
      ASSERT_NE(node, WordList::kRoot) << word.size();
    }
    EXPECT_EQ(words.form(node), form) << word.size();
  }
}

// The second list comes in two orders, so the result must not rest on sorted input. Its Birth
// changes neither the small form nor the language 4 of birth.
TEST(WordListTest, OfSeveralListsTheFirstOneKeepsAWordThatTheyShare) {
  for (const char* second : {"Birth\nend\nzoo", "zoo\nend\nBirth"}) {
    WordList words;
    words.add("apple\nbirth\nend", 4);
    words.add(second, 7);
    for (const auto& [word, language] : {std::pair(u"apple", 4), {u"birth", 4}, {u"end", 4}, {u"zoo", 7}}) {
      WordList::Node node = WordList::kRoot;
      for (const char16_t letter : std::u16string_view(word)) node = words.child(node, letter);
      EXPECT_EQ(words.form(node), WordForm::small);
      EXPECT_EQ(words.language(node), language);
    }
  }
}

TEST(WordListTest, JoinedListsHoldTheWordsOfBothAndNoOthers) {
  // All strings of up to four of these; the last two are of one kind.
  const std::vector<std::string> letters = {"-", "a", "b", "\u00e8", "\u00e9"};
  std::vector<std::string> strings = letters;
  // Each turn adds five strings to the end, for a total of 5 + 25 + 125 + 625 = 780.
  for (std::size_t i = 0; strings.size() < 780; ++i)
    for (const std::string& letter : letters) strings.push_back(strings[i] + letter);
  std::ranges::sort(strings);

  // The remainders 3, 4 and 5 each come from two of eleven numbers; 5 and 6, for example, leave 3.
  // So no string is in two lists, and five of eleven are in none.
  const auto is_listed = [](std::size_t i, std::size_t list) { return i * i % 11 == list + 3; };
  WordList words;
  for (std::size_t list = 0; list < 3; ++list) {
    std::string lines;
    for (std::size_t i = 0; i < strings.size(); ++i)
      if (is_listed(i, list)) lines += strings[i] + '\n';
    words.add(lines, static_cast<int>(list));
  }
  for (std::size_t i = 0; i < strings.size(); ++i) {
    WordList::Node node = WordList::kRoot;
    for (const char16_t letter : utf16_from_utf8(strings[i])) {
      node = words.child(node, letter);
      // Going on from kRoot would start a new word in the middle of the string.
      if (node == WordList::kRoot) break;
    }
    const bool is_word = node != WordList::kRoot && words.form(node) == WordForm::small;
    EXPECT_EQ(is_word, is_listed(i, 0) || is_listed(i, 1) || is_listed(i, 2)) << strings[i];
  }
}

}  // namespace
}  // namespace tevk
