/*
 * Tells, character by character, whether a text can still be a word, a number or a run of letters,
 * and loads the word lists for that. DICT_MGR reads the lists of a set of languages, adds the
 * user's and the caller's words, and keeps the result for each set. A PFSM is a small value that
 * walks through such a list: take() moves it on or resets it, and hint() tries out which
 * characters may follow. It follows two readings at once, the whole word and a second half that
 * began at a seam. Machines point into the manager's lists, so they must not outlive them.
 */
#include "host/text/dictionary.h"

#include <algorithm>
#include <fstream>
#include <utility>

#include "host/base/mapped_file.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr std::u16string_view kOpeningMarks = u"\"'([{<“‘„‚«‹¿¡";
constexpr std::u16string_view kNumberSigns = u"+-$£€¥";
constexpr std::u16string_view kNumberSeparators = u".,:/-";
constexpr std::u16string_view kNumberEnds = u"%‰°";
constexpr std::u16string_view kEnglishLetters = u"abcdefghijklmnopqrstuvwxyz";

constexpr int kEnglish = 0, kFrench = 2, kCatalan = 11, kItalian = 13, kGreek = 15, kIrish = 40;
// When English is loaded, load() marks these words with kPostI, so that get_type() can tell them
// from other English words.
constexpr std::u16string_view kWordsAfterI[] = {
    u"am",        u"was",       u"have",     u"had",     u"do",        u"did",      u"will",      u"would",
    u"shall",     u"should",    u"can",      u"could",   u"may",       u"might",    u"must",      u"don't",
    u"didn't",    u"can't",     u"couldn't", u"won't",   u"wasn't",    u"haven't",  u"never",     u"always",
    u"also",      u"just",      u"only",     u"really",  u"think",     u"know",     u"want",      u"need",
    u"like",      u"love",      u"believe",  u"hope",    u"mean",      u"suppose",  u"wish",      u"understand",
    u"feel",      u"see",       u"hear",     u"say",     u"tell",      u"remember", u"thought",   u"knew",
    u"wanted",    u"needed",    u"felt",     u"saw",     u"heard",     u"said",     u"told",      u"went",
    u"came",      u"got",       u"get",      u"go",      u"took",      u"found",    u"made",      u"wouldn't",
    u"shouldn't", u"ain't",     u"cannot",   u"used",    u"were",      u"ask",      u"asked",     u"find",
    u"guess",     u"wonder",    u"put",      u"hate",    u"read",      u"still",    u"take",      u"met",
    u"wrote",     u"live",      u"gave",     u"call",    u"try",       u"tried",    u"not",       u"use",
    u"sent",      u"realize",   u"realized", u"owe",     u"make",      u"look",     u"looked",    u"bought",
    u"refuse",    u"give",      u"fear",     u"ever",    u"come",      u"woke",     u"turn",      u"speak",
    u"sit",       u"prefer",    u"learned",  u"forget",  u"forgot",    u"decided",  u"walk",      u"stopped",
    u"stood",     u"simply",    u"respect",  u"pray",    u"picked",    u"opened",   u"once",      u"keep",
    u"expect",    u"eat",       u"drive",    u"choose",  u"write",     u"turned",   u"spent",     u"sat",
    u"recommend", u"ran",       u"meant",    u"left",    u"imagine",   u"hold",     u"enjoy",     u"consider",
    u"trust",     u"swear",     u"suspect",  u"started", u"sometimes", u"predict",  u"ought",     u"often",
    u"miss",      u"mentioned", u"loved",    u"leave",   u"learn",     u"intend",   u"drink",     u"doubt",
    u"buy",       u"bet",       u"believed", u"began",   u"become",    u"became",   u"assume",    u"almost",
    u"actually",  u"well",      u"soon",     u"usually", u"probably",  u"recently", u"certainly", u"clearly",
    u"finally",   u"now",       u"then",     u"quickly", u"suddenly",  u"agree",    u"admit",     u"noticed",
    u"received",  u"worked",    u"lived",    u"kept",    u"lost",      u"sold",
};

bool contains(std::u16string_view codes, char16_t code) { return codes.find(code) != codes.npos; }

/// What may follow beside the letters of words, each once.
const std::u16string other_codes = [] {
  // The order here is the order in which hint() offers them.
  std::u16string codes;
  for (const std::u16string_view more : {std::u16string_view(u"0123456789-/%‰°+$£€¥"), closing_marks, kOpeningMarks})
    for (const char16_t code : more)
      if (!contains(codes, code)) codes += code;
  return codes;
}();

/// Without the mark that some editors put in front of UTF-8.
std::string read_own_words(const std::filesystem::path& path) {
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  // Opened at its end, so that tellg() gives the size for the buffer. A file that can't be opened
  // counts as empty.
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file) return {};
  std::string bytes(static_cast<std::size_t>(file.tellg()), '\0');
  file.seekg(0).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  if (bytes.starts_with(kMark)) bytes.erase(0, kMark.size());
  return bytes;
}

/// What stands before a vowel, without a space. Lists have few of them.
constexpr std::pair<int, std::string_view> kElisions[] = {
    {kFrench, "c'\nd'\nj'\njusqu'\nl'\nlorsqu'\nm'\nn'\npresqu'\npuisqu'\nqu'\nquelqu'\nquoiqu'\ns'\nt'\n"},
    {kCatalan, "d'\nl'\nm'\nn'\ns'\nt'\n"},
    {kItalian,
     "all'\nanch'\nbell'\nc'\ncom'\nd'\ndall'\ndell'\ndov'\nl'\nm'\nnell'\nquell'\nquest'\ns'\nsant'\nsull'\nt'\n"
     "tutt'\nun'\nv'\n"},
    {kIrish, "b'\nd'\nm'\n"},
};

/// Greek capitals have no accents.
std::string in_greek_capitals(std::string_view list) {
  std::string capitals;
  for (WordReader reader(list); reader.read();) {
    std::u16string word = utf16_from_utf8(reader.word());
    // The accent goes first, then the case: ή becomes η, then Η. Without these entries, capitals
    // written without accents would find no match, because Place::read() makes them small but
    // can't restore an accent.
    std::ranges::transform(word, word.begin(), [](char16_t letter) { return ChrUConv2Upper(U2I(letter).base); });
    (capitals += utf8_from_utf16(word)) += '\n';
  }
  return capitals;
}

// A cancelled call returns the words gathered so far, so the caller must ask is_cancelled() again
// before it keeps them.
WordList words_of(const std::filesystem::path& folder, const std::vector<int>& languages, bool (*is_cancelled)()) {
  WordList words;
  for (const int number : languages) {
    if (is_cancelled && is_cancelled()) break;
    // `text` looks into the mapped file, so `list` has to live until the words are added.
    const MappedFile list(folder / word_list_name(number));
    const std::string_view text(reinterpret_cast<const char*>(list.bytes().data()), list.bytes().size());
    // A language without a list gets no elisions either.
    if (text.empty()) continue;
    words.add(text, number, is_cancelled);
    for (const auto& [language, elisions] : kElisions)
      if (language == number) words.add(elisions, number, is_cancelled);
    if (number == kGreek) words.add(in_greek_capitals(text), number, is_cancelled);
  }
  return words;
}

}  // namespace

// Compares the case that was read with the one in the list. A word listed small may be written in
// any permitted case, a name needs a capital at least at its front, and an abbreviation must be
// capitals throughout.
bool PFSM::Place::ends_word(const WordList& words) const {
  switch (words.form(node)) {
    case WordForm::small:
      return true;
    case WordForm::capitalised:
      return letter_case != Case::small;
    case WordForm::capitals:
      return letter_case == Case::capitals;
    case WordForm::no_word:
      return false;
  }
  return false;
}

// Numbers and runs of letters may end after any character that isn't a joint. A word has to be
// complete in one of its two readings.
bool PFSM::word_ends() const {
  if (phase_ != Phase::inside) return false;
  return rule_ != Rule::words || place_.ends_word(*words_) || second_half_.ends_word(*words_);
}

/// Whether a word may end here and another one follow without a space, as in "l'amour".
bool PFSM::may_begin_half() const {
  // Only for Rule::words, since words_ is used without a test.
  return (phase_ == Phase::wrapped || words_->letter(place_.node) == u'\'') && place_.ends_word(*words_);
}

// `closed_` covers a mark that was read as part of the word but may just as well have ended it.
bool PFSM::at_end() const { return closed_ || word_ends(); }

bool PFSM::read(char16_t code) {
  switch (rule_) {
    case Rule::words:
      return read_word(code);
    case Rule::letters:
      return read_letters(code);
    case Rule::number:
      return read_number(code);
    case Rule::none:
      return false;
  }
  return false;
}

// A character that doesn't fit resets the whole machine, so the text before it is forgotten.
void PFSM::take(char16_t code) {
  const bool goes_on = ChrUIsAlNum(code) ? take_letter(code) : code == u'\n' ? take_line_end() : take_sign(code);
  if (!goes_on) *this = {};
}

/// Or digit.
bool PFSM::take_letter(char16_t letter) {
  // A letter after a doubtful mark settles that the mark was part of the word.
  closed_ = false;
  return phase_ != Phase::after && read(letter);
}

// Tries the meanings of a sign in turn: a joint after a word or a break within it, a part of the
// word, a closing mark, an opening mark.
bool PFSM::take_sign(char16_t code) {
  // Has to be worked out first, because the steps below change the state that at_end() looks at.
  const bool closes =
      at_end() && (code_kind(code) == kClosingMarks || (rule_ == Rule::number && contains(kNumberEnds, code)));
  if (rule_ == Rule::words && phase_ == Phase::inside && code_kind(code) == kJoints) {
    // Both halves of a compound are words, whether the compound is listed or not. A line may break any word.
    const bool ends = word_ends();
    // A hyphen that the list itself has at this place is no break; it is left to read() below.
    const bool may_break = code == u'-' && words_->child(place_.node, code) == WordList::kRoot;
    if (ends || may_break) {
      // If only the second half is a complete word, it becomes the main reading, as
      // may_begin_half() looks at place_ after the line end.
      if (ends && !place_.ends_word(*words_)) place_ = second_half_;
      second_half_ = {};
      phase_ = ends ? Phase::joined : Phase::broken;
      closed_ = false;
      return true;
    }
  }
  if (phase_ != Phase::after) {
    // read() changes the place and the phase even when it fails, so the state is saved for the
    // attempts that follow.
    const PFSM before = *this;
    closed_ = closes;
    if (read(code)) return true;
    *this = before;
  }
  if (closes) {
    closed_ = true;
    phase_ = Phase::after;
    return true;
  }
  // Opening marks leave the state as it is, so several may stand in a row.
  return phase_ == Phase::before && contains(kOpeningMarks, code);
}

/// Capitals stand at the front of a word or all through it.
bool PFSM::Place::read_case(char16_t code) {
  if (ChrUIsUpper(code)) {
    if (letter_case == Case::small || letter_case == Case::capitalised) return false;
    // After one capital both ways are open: "Pa" becomes capitalised and "PA" capitals, and from
    // then on "PaR" and "PAr" fail. Characters without case pass and change nothing.
    letter_case = letter_case == Case::unknown ? Case::one_capital : Case::capitals;
  } else if (ChrUIsLower(code)) {
    if (letter_case == Case::capitals) return false;
    letter_case = letter_case == Case::unknown || letter_case == Case::small ? Case::small : Case::capitalised;
  }
  return true;
}

/// A word goes on in the next line when a hyphen stands at the end of the last one.
bool PFSM::take_line_end() {
  // After anything but a joint a line end doesn't fit and resets the machine, so line ends between
  // words must not be fed to it.
  if (phase_ != Phase::joined && phase_ != Phase::broken) return false;
  if (rule_ == Rule::words) phase_ = Phase::wrapped;
  return true;
}

bool PFSM::Place::read(char16_t code, const WordList& words) {
  // The list is searched in small letters and with the plain apostrophe, while read_case() sees
  // the character as written. The root doubles as the answer for no such child.
  node = words.child(node, code == u'’' ? u'\'' : ChrUConv2Lower(code));
  return node != WordList::kRoot && read_case(code);
}

// Moves both readings on by one character. In "l'amour" the whole reading stops at the a unless
// the list goes on that way; the second half, begun after "l'", then takes its place. Each half
// has its own letter case, so "l'Amour" fits too.
bool PFSM::read_word(char16_t code) {
  // In the middle of a word, a hyphen may be followed by a line end only.
  if (phase_ == Phase::broken) return false;
  // Asked before place_ moves on, since it depends on where the first half ended.
  const bool has_second_half = second_half_.is_begun() || may_begin_half();
  // After a compound's hyphen the next word begins at the root. After a line end place_ stays,
  // because the word may go on there.
  if (phase_ == Phase::joined) place_ = {};
  const bool goes_on = place_.read(code, *words_);
  if (!has_second_half || !second_half_.read(code, *words_)) second_half_ = {};
  if (!goes_on) place_ = std::exchange(second_half_, {});
  phase_ = Phase::inside;
  return place_.node != WordList::kRoot;
}

// A joint starts the letter case anew, so that "Anne-Marie" passes. Two joints in a row fail, as
// the second doesn't come from inside.
bool PFSM::read_letters(char16_t code) {
  const bool joins = phase_ == Phase::inside && (code == u'\'' || code == u'’' || code == u'-');
  phase_ = joins ? Phase::joined : Phase::inside;
  if (joins) place_ = {};
  return joins || (ChrUIsAlpha(code) && place_.read_case(code));
}

// Signs in front leave the phase alone, so they may be repeated. A separator needs a digit before
// it, and the number can't end until another digit follows: "1,000" passes, "1,,0" fails.
bool PFSM::read_number(char16_t code) {
  if (phase_ == Phase::before && contains(kNumberSigns, code)) return true;
  const bool joins = phase_ == Phase::inside && contains(kNumberSeparators, code);
  phase_ = joins ? Phase::joined : Phase::inside;
  return joins || ChrUIsDigit(code);
}

// A quick mask of the kinds that may follow. It is a coarse filter: hint() still tries each
// character of these kinds.
uint32_t PFSM::next_kinds() const {
  uint32_t kinds = kNoCharacters;
  if (phase_ == Phase::before) kinds |= kJoints | kClosingMarks | kOtherSigns;
  if (at_end()) kinds |= kJoints | kClosingMarks;
  // After a closing mark no letter or digit can follow, but a number may still get a sign such as
  // %.
  if (phase_ == Phase::after) return rule_ == Rule::number ? kinds | kOtherSigns : kinds;
  switch (rule_) {
    case Rule::words:
      // The word may go on or a new one may begin, so no kind is ruled out.
      if (phase_ == Phase::wrapped) return ~0U;
      if (phase_ == Phase::inside) kinds |= kJoints;
      kinds |= words_->next_kinds(phase_ == Phase::joined ? WordList::kRoot : place_.node);
      if (second_half_.is_begun() || may_begin_half()) kinds |= words_->next_kinds(second_half_.node);
      break;
    case Rule::letters:
      kinds |= kLatinLetters | kOtherLetters;
      break;
    case Rule::number:
      kinds |= kDigits | kOtherSigns;
      break;
    case Rule::none:
      break;
  }
  return kinds;
}

// Collects candidates from both readings, adds their capitals and the other signs, then keeps
// those that a copy of the machine accepts.
std::u16string PFSM::hint() const {
  std::u16string letters;
  if (rule_ == Rule::words) {
    words_->add_next_letters(place_.node, letters);
    if (second_half_.is_begun() || may_begin_half()) words_->add_next_letters(second_half_.node, letters);
  }
  if (rule_ == Rule::letters) letters = kEnglishLetters;
  std::u16string codes = letters;
  // Goes through `letters` while `codes` grows, since appending to a string that is being walked
  // through would invalidate the iteration.
  for (const char16_t letter : letters)
    if (const char16_t capital = ChrUConv2Upper(letter); capital != letter) codes += capital;
  for (const char16_t code : other_codes)
    if (!contains(letters, code)) codes += code;
  // The mask is worked out once for the whole pass and spares most of the trial steps.
  std::erase_if(codes, [this, kinds = next_kinds()](char16_t code) {
    if (!(code_kind(code) & kinds)) return true;
    const PFSM next = advance(code);
    // A hyphen that merely breaks a word would fit almost anywhere and tells nothing, so it is
    // left out.
    return !next.is_set() || next.phase_ == Phase::broken;
  });
  return codes;
}

PFSM_BASE_TYPE PFSM::get_type() const {
  if (rule_ == Rule::number) return kNumberPart;
  if (rule_ != Rule::words) return kNoDictionary;
  if (phase_ == Phase::joined) return kJoint;
  // The whole word decides the language, unless only the second half is complete.
  const bool is_second_half = second_half_.ends_word(*words_) && !place_.ends_word(*words_);
  return PFSM_BASE_TYPE{words_->language((is_second_half ? second_half_ : place_).node)};
}

// A new folder makes all lists void, so the languages must be set again before there is a
// dictionary. Replacing the future may wait for a load that is still running.
void DICT_MGR::set_folder(std::filesystem::path folder) {
  if (folder == folder_) return;
  folder_ = std::move(folder);
  loaded_.clear();
  loaded_ahead_ = {};
  words_ = nullptr;
}

// `kind` must be one that own_words_ has an entry for. A file that can't be read counts as none
// and drops the former one as well.
bool DICT_MGR::set_own_words(PFSM_BASE_TYPE kind, std::filesystem::path file) {
  OwnWords& words = *std::ranges::find(own_words_, kind, &OwnWords::kind);
  std::error_code error;
  const bool is_usable = file.empty() || (std::filesystem::is_regular_file(file, error) && std::ifstream(file));
  if (!is_usable) file.clear();
  // With the time of the last change, the same path is loaded again after an edit.
  const auto time = file.empty() ? std::filesystem::file_time_type() : std::filesystem::last_write_time(file, error);
  if (file != words.file || time != words.time) {
    words.file = std::move(file);
    words.time = time;
    // The list loaded ahead may stay, because load() adds the own words to it later.
    loaded_.clear();
    words_ = nullptr;
  }
  return is_usable;
}

void DICT_MGR::setup_fwx_pfsm(int language, std::string words) {
  std::string& known = fwx_words_[language];
  if (known == words) return;
  known = std::move(words);
  loaded_.clear();
  // Unlike the other setters this one loads again at once, for the languages set last.
  words_ = languages_.empty() ? nullptr : load(languages_);
}

std::string word_list_name(int language) {
  const LanguageInfo* info = ChrGetLanguageInfo(language);
  return info ? std::string(info->code) + ".words" : "";
}

// Does nothing while an earlier result waits to be fetched. std::async copies the folder and the
// languages, so the task shares no data with the manager.
void DICT_MGR::load_ahead(const std::vector<int>& languages) {
  if (loaded_ahead_.valid() || loaded_.contains(languages)) return;
  languages_ahead_ = languages;
  loaded_ahead_ = std::async(words_of, folder_, languages, nullptr);
}

// Only waits; the result stays in the future until load() takes it.
void DICT_MGR::finish_loading() const {
  if (loaded_ahead_.valid()) loaded_ahead_.wait();
}

const WordList* DICT_MGR::load(const std::vector<int>& languages, bool (*is_cancelled)()) {
  if (folder_.empty()) return nullptr;
  auto entry = loaded_.find(languages);
  if (entry == loaded_.end()) {
    // The order of the languages counts, here as in the key of loaded_: the same ones in another
    // order are loaded anew.
    const bool is_ahead = loaded_ahead_.valid() && languages == languages_ahead_;
    // get() empties the future, which lets load_ahead() start another load.
    WordList words = is_ahead ? loaded_ahead_.get() : words_of(folder_, languages, is_cancelled);
    for (const OwnWords& own : own_words_)
      if (!own.file.empty()) words.add(read_own_words(own.file), own.kind, is_cancelled);
    for (const auto& [language, brought] : fwx_words_)
      if (std::ranges::find(languages, language) != languages.end()) words.add(brought, language, is_cancelled);
    // Leaves before the list is stored, or an incomplete one would be taken for the full one next
    // time.
    if (is_cancelled && is_cancelled()) return nullptr;
    // Comes after all words are added, so that the mark is set on the finished list.
    if (std::ranges::find(languages, kEnglish) != languages.end()) {
      for (const std::u16string_view word : kWordsAfterI) words.set_language(word, kPostI);
    }
    entry = loaded_.emplace(languages, std::move(words)).first;
  }
  // An empty list is kept too, so that missing files aren't looked for each time, but callers get
  // null for it.
  return entry->second.is_empty() ? nullptr : &entry->second;
}

void DICT_MGR::set_langs(std::span<const int> languages, bool (*is_cancelled)()) {
  languages_.assign(languages.begin(), languages.end());
  words_ = load(languages_, is_cancelled);
}

// Changes the list in use but not languages_, so that a negative number leads back to the full
// set.
void DICT_MGR::init_lang(int language) { words_ = load(language < 0 ? languages_ : std::vector{language}); }

// The loaded lists stay, which makes setting the same languages again quick.
void DICT_MGR::clear() {
  languages_.clear();
  words_ = nullptr;
}

// Without words the machine has no rule and accepts nothing that a word is made of.
PFSM DICT_MGR::get_dict_machine() const { return words_ ? PFSM(PFSM::Rule::words, words_) : PFSM(); }

DICT_MGR& dict_mgr() {
  static DICT_MGR manager;
  return manager;
}

}  // namespace tevk
