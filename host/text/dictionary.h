#pragma once
// Dictionaries as machines that read a text code by code: which codes can follow, and whether a word is complete.
#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <vector>

#include "host/text/languages.h"

namespace tevk {

/// Which word list or rule a text follows. 0..124 are the languages' dictionaries, by language number.
enum PFSM_BASE_TYPE : int {
  kNoMachine = -1,
  kNumberPart = 125,
  kMixed = 126,
  kUserDictionary = 128,
  kDocumentDictionary = 129,
  kJoiner = 131,
};

class DICT_MGR;

/// A place in a machine, after some text was read. Copies are cheap; a machine lives until DICT_MGR is changed.
class PFSM {
 public:
  PFSM() = default;

  /// False when no word starts with the text read so far, or there is no dictionary at all.
  bool is_set() const { return rule_ != Rule::none; }
  /// The text read so far is complete.
  bool at_end() const;
  /// The place after one more code; not set when no word goes on so.
  PFSM advance(char16_t code) const;
  bool would_accept(char16_t code) const { return advance(code).is_set(); }
  /// All codes that can follow.
  void hint(std::vector<char16_t>& codes) const;

  PFSM_BASE_TYPE get_type() const;

 private:
  friend class DICT_MGR;
  enum class Rule : uint8_t { none, words, letters, number };
  enum class Case : uint8_t { start, as_listed, first_capital, all_capitals };

  const DICT_MGR* manager_ = nullptr;
  uint32_t node_ = 0;
  Rule rule_ = Rule::none;
  Case case_ = Case::start;
  uint8_t language_ = 0;
};

/// The dictionaries of the languages in use: one word list a language, `<code>.words`, one UTF-8 word a line.
class DICT_MGR {
 public:
  DICT_MGR();
  ~DICT_MGR();

  /// Where the word lists lie; without it, or without a list for a language, there is simply no dictionary.
  void set_folder(std::filesystem::path folder);
  void set_langs(std::span<const int> languages);
  /// Loads what `set_langs` named.
  void init_all();
  /// Narrows to one language, or back to all of them with a negative number.
  void init_lang(int language);
  void clear();
  /// Some dictionary is loaded.
  bool active() const;

  PFSM get_dict_machine() const;
  /// Any word of letters, with apostrophes and hyphens inside.
  PFSM get_alpha_machine() const;
  /// Digits with their separators and signs.
  PFSM get_number_machine() const;

 private:
  friend class PFSM;
  struct Data;
  std::unique_ptr<Data> data_;
};

/// The one that the engine uses.
DICT_MGR& dict_mgr();

}  // namespace tevk
