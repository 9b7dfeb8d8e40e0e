#pragma once
// Dictionaries as machines that read a text code by code: what can follow, and whether the text is complete.
// They read a word as it stands on a page, with the quotes, brackets and full stops around it.
#include <array>
#include <cstdint>
#include <filesystem>
#include <future>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "host/text/languages.h"
#include "host/text/word_list.h"

namespace tevk {

/// What a text follows: 0 to 124 are the dictionaries of the languages, by number.
enum PFSM_BASE_TYPE : int {
  kNoDictionary = -1,
  kNumberPart = 125,
  kMixedPart = 126,     // letters and digits in one
  kPostI = 127,         // an English word that often follows "I"
  kUserWord = 128,      // of the program's user
  kDocumentWord = 129,  // of the document that is read
  kJoint = 131,         // a hyphen or slash between two words
  // Of a number, which has one of them at most
  kUnitBefore = 136,
  kUnitBehind = 137,
};
constexpr bool is_unit(PFSM_BASE_TYPE type) { return type == kUnitBefore || type == kUnitBehind; }

/// A place in a machine, after some text was read. Copies are cheap, and good for as long as the DICT_MGR lives and
/// keeps its folder.
class PFSM {
 public:
  /// A machine that reads nothing.
  PFSM() = default;

  /// False when no word starts with the text read so far, or there is no dictionary at all.
  bool is_set() const { return rule_ != Rule::none; }
  /// The text read so far is complete.
  bool at_end() const;
  /// Reads one more code; not set any more when no word goes on so. A line end is '\n': words go on behind a hyphen.
  void take(char16_t code);
  /// The place after one more code.
  PFSM advance(char16_t code) const {
    PFSM next = *this;
    next.take(code);
    return next;
  }
  bool would_accept(char16_t code) const { return advance(code).is_set(); }
  /// Codes of other kinds can't follow; some of these may not either.
  uint32_t next_kinds() const;
  /// The codes that can follow; of the many letters that may follow anywhere, those of English. Hyphens that a line end
  /// would have to explain are left out.
  std::u16string hint() const;

  PFSM_BASE_TYPE get_type() const;

 private:
  friend class DICT_MGR;
  enum class Rule : uint8_t { none, words, letters, number };
  enum class Phase : uint8_t {
    before,
    inside,
    joined,   // behind a hyphen or slash, where another word begins
    broken,   // behind a hyphen that only a line end explains
    wrapped,  // at the start of the next line: the word goes on, or another one begins
    after,
  };
  enum class Case : uint8_t { unknown, small, one_capital, capitalised, capitals };

  PFSM(Rule rule, const WordList* words) : words_(words), rule_(rule) {}
  bool take_letter(char16_t letter);
  bool take_sign(char16_t code);
  bool take_line_end();
  bool read(char16_t code);
  bool read_word(char16_t code);
  bool read_letters(char16_t code);
  bool read_number(char16_t code);
  bool word_ends() const;
  bool may_begin_half() const;

  struct Place {
    bool read_case(char16_t code);
    bool read(char16_t code, const WordList& words);
    bool ends_word(const WordList& words) const;
    bool is_begun() const { return node != WordList::kRoot; }

    WordList::Node node = WordList::kRoot;
    Case letter_case = Case::unknown;
  };

  const WordList* words_ = nullptr;
  Place place_;
  Place second_half_;  // the same letters as a word that begins behind the line end or an apostrophe, if there is one
  Rule rule_ = Rule::none;
  Phase phase_ = Phase::before;
  bool closed_ = false;  // the last code may have been a mark behind a complete word
};

/// `<code>.words`: a language's word list, one UTF-8 word a line, packed or not.
std::string word_list_name(int language);

/// The dictionaries of the languages in use.
class DICT_MGR {
 public:
  /// Where the word lists lie. A language without a list simply has no dictionary.
  void set_folder(std::filesystem::path folder);
  /// A word list of the user (kUserWord) or the document (kDocumentWord), for text of any language; no path for none.
  /// It is read again when it changes. False when there is no file that can be read.
  bool set_own_words(PFSM_BASE_TYPE kind, std::filesystem::path file);
  /// Words that a classifier brings along for a language: UTF-8, one a line.
  void setup_fwx_pfsm(int language, std::string words);
  /// Begins to load the lists of languages that will be in use, on a thread of its own: `set_langs` waits for it.
  void load_ahead(const std::vector<int>& languages);
  /// Waits for that thread: a process that parts from this one hasn't got it.
  void finish_loading() const;
  /// When it is cancelled while it loads their lists, no dictionary is in use.
  void set_langs(std::span<const int> languages, bool (*is_cancelled)() = nullptr);
  /// Narrows to one of the languages; a negative number brings all of them back.
  void init_lang(int language);
  void clear();
  /// Some dictionary is in use.
  bool active() const { return words_ != nullptr; }

  PFSM get_dict_machine() const;
  /// Any word of letters.
  PFSM get_alpha_machine() const { return {PFSM::Rule::letters, nullptr}; }
  PFSM get_number_machine() const { return {PFSM::Rule::number, nullptr}; }

 private:
  struct OwnWords {
    PFSM_BASE_TYPE kind;
    std::filesystem::path file{};
    std::filesystem::file_time_type time{};
  };
  const WordList* load(const std::vector<int>& languages, bool (*is_cancelled)() = nullptr);

  std::filesystem::path folder_;
  std::array<OwnWords, 2> own_words_{OwnWords{kUserWord}, OwnWords{kDocumentWord}};
  std::map<int, std::string> fwx_words_;
  std::vector<int> languages_;
  std::map<std::vector<int>, WordList> loaded_;  // kept from page to page
  std::vector<int> languages_ahead_;
  std::future<WordList> loaded_ahead_;  // without own words
  const WordList* words_ = nullptr;
};

/// The one that the engine uses.
DICT_MGR& dict_mgr();

}  // namespace tevk
