#include "engine/recog/corrections/misplaced_letters.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"
#include "engine/recog/words/ambiguity_search.h"
#include "host/text/characters.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

/// Small letters that stay, for each one that is misplaced, and at least where strokes or rings are: codes have fewer.
constexpr int kFewestForEach = 2, kFewestAroundStrokes = 3;

/// What a stroke or ring between small letters may be.
std::u16string_view small_letters_like(char16_t code) {
  if (code == u'1' || code == u'I') return u"il";
  return code == u'0' ? u"o" : u"";
}

/// Whether a capital differs from its small letter, which is as high as an "x", in nothing but size.
bool has_small_twin(char16_t code) { return std::u16string_view(u"COSUVWXZ").find(code) != std::u16string_view::npos; }

class MisplacedLetters {
 public:
  explicit MisplacedLetters(const WORD_CHOICE& reading) : entries_(reading.entries) {
    for (std::size_t i = 0; i < entries_.size(); ++i) options_.push_back(options_of(i));
  }

  /// The only word that the dictionaries have; empty if there is none.
  std::u16string find_word() const {
    const int fewest = std::max(kFewestForEach * misplaced_, has_strokes_ ? kFewestAroundStrokes : 0);
    if (misplaced_ == 0 || staying_ < fewest) return {};
    std::vector<std::pair<PFSM, std::u16string>> beginnings{{dict_mgr().get_dict_machine(), u""}};
    for (const std::u16string& options : options_) {
      std::vector<std::pair<PFSM, std::u16string>> longer;
      for (const auto& [machine, text] : beginnings) {
        for (const char16_t code : options) {
          if (const PFSM next = machine.advance(code); next.is_set()) longer.emplace_back(next, text + code);
        }
      }
      beginnings = std::move(longer);
    }
    std::erase_if(beginnings, [](const auto& word) { return !word.first.at_end(); });
    return beginnings.size() == 1 ? beginnings.front().second : u"";
  }

 private:
  char16_t code(std::size_t i) const { return entries_[i].choice->codes[0]; }

  std::u16string options_of(std::size_t i) {
    const char16_t own = code(i);
    const std::u16string_view like = small_letters_like(own);
    const bool may_be_name = own == u'I' && ChrUIsUpper(code(0));  // such as "MacIntosh"
    if (!like.empty() && !may_be_name && is_between_small_letters(i)) {
      ++misplaced_;
      has_strokes_ = true;
      return std::u16string(like);
    }
    if (has_small_twin(own) && i > 0 && ChrUIsLower(options_.back()[0]) && is_small(i)) {
      ++misplaced_;
      return {ChrUConv2Lower(own)};
    }
    staying_ += ChrUIsLower(own);
    return {own};
  }

  bool is_between_small_letters(std::size_t i) const {
    if (i == 0 || !ChrUIsLower(options_.back()[0])) return false;
    do ++i;
    while (i < entries_.size() && !small_letters_like(code(i)).empty());
    return i < entries_.size() && ChrUIsLower(code(i));
  }

  /// Whether it is hardly higher than the word's small letters without ascenders and descenders.
  bool is_small(std::size_t i) const {
    constexpr std::u16string_view kLow = u"acemnorsuvwxz";
    constexpr int kMostPercent = 115;
    int highest = 0;
    for (const WORD_ENTRY& entry : entries_) {
      if (kLow.find(entry.choice->codes[0]) != kLow.npos) highest = std::max(highest, entry.result->box.height());
    }
    return 100 * entries_[i].result->box.height() <= kMostPercent * highest;
  }

  const std::vector<WORD_ENTRY>& entries_;
  std::vector<std::u16string> options_;  // for each character
  int misplaced_ = 0;
  int staying_ = 0;           // small letters
  bool has_strokes_ = false;  // or rings
};

}  // namespace

bool correct_misplaced_letters(WORD_CHOICE& reading) {
  const auto is_plain = [](const WORD_ENTRY& entry) {
    return entry.result && entry.choice && choice_codes(*entry.choice).size() == 1;
  };
  if (!std::ranges::all_of(reading.entries, is_plain)) return false;
  const std::u16string word = MisplacedLetters(reading).find_word();
  if (word.empty()) return false;
  std::vector<WORD_ENTRY> entries = reading.entries;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (entries[i].choice->codes[0] != word[i])
      entries[i].choice = add_unseen_choice(*entries[i].result, {&word[i], 1});
  }
  word_set_entries(reading, entries);
  reading.kind = WordKind::system_dictionary;
  reading.dictionary_class = DictionaryClass::system;
  return true;
}

}  // namespace tevk
