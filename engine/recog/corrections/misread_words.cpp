#include "engine/recog/corrections/misread_words.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/model/codes/page_languages.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_costs.h"
#include "engine/recog/corrections/misplaced_letters.h"
#include "engine/recog/language_setup.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/words/ambiguity_search.h"
#include "host/text/characters.h"
#include "host/text/dictionary.h"

namespace tevk {
namespace {

/// Shorter names are too often like words, unless letters are misread that fell apart, or hardly can be what they seem.
constexpr int kFewestLetters = 6;
constexpr int kFewestOfWrong = 4;
/// Words that score more are hardly ever misread.
constexpr int kGoodScore = -3748;
/// What must speak against the characters of a place, and those it was cut from, when its strokes may be shared out
/// otherwise; and against each of its characters when it must hold others.
constexpr int kDoubt = -7500;
constexpr int kStrongDoubt = -40000;
/// The same for characters that are wrong in six of seven cases, whether they touch others or not.
constexpr int kDisbelief = -70000;

struct Misreading {
  std::u16string_view read;
  std::u16string_view printed;
};
/// Beside those that any text has: letters that touch lose their ends and arms to each other.
constexpr Misreading kTouching[] = {
    {u"T", u"rr"}, {u"n", u"rr"}, {u"ml", u"rm"}, {u"mi", u"rm"}, {u"ni", u"m"}, {u"in", u"m"}, {u"nl", u"m"},
    {u"n1", u"m"}, {u"vv", u"w"}, {u"fi", u"li"}, {u"fl", u"tl"}, {u"i", u"r"},  {u"l", u"r"},  {u"I", u"T"},
    {u"I", u"L"},  {u"a", u"e"},  {u"e", u"o"},   {u"c", u"o"},   {u"o", u"c"},  {u"t", u"l"},
};
constexpr std::u16string_view kDirt{u"\0", 1};
/// What has run together into one letter, or parts a word.
constexpr Misreading kRunTogether[] = {
    {u"n", u"ri"}, {u"n", u"rt"}, {u"h", u"li"}, {u"d", u"il"}, {u"d", u"el"}, {u"m", u"in"},
    {u"m", u"ni"}, {u"m", u"ru"}, {u"w", u"rv"}, {u"U", u"ti"}, {u"m", u"nt"}, {u".", kDirt},
};
/// What has fallen apart. Nobody prints such a row of letters.
constexpr Misreading kFallenApart[] = {
    {u"ЬI", u"Ы"}, {u"ЬТ", u"Ы"}, {u"III", u"Ш"}, {u"ILI", u"Ш"}, {u"LII", u"Ш"}, {u"ЭК", u"Ж"}, {u"ИС", u"Ж"},
};
constexpr std::size_t kLongestMisreading = 3;

/// How much wider than usual a letter is that was taken for two, in percent; and in a word that dictionaries have.
constexpr int kMuchWider = 10, kFarWider = 15;

/// Another reading of a word's entries from `first` up to `end`.
struct Correction {
  std::size_t first;
  std::size_t end;
  std::u16string printed;
  CHOICE* choice;  // null when no classifier sees it
};

std::u16string text_of(const std::vector<WORD_ENTRY>& entries, std::size_t first, std::size_t end) {
  std::u16string text;
  for (std::size_t i = first; i < end; ++i) text += choice_codes(*entries[i].choice);
  return text;
}

/// Until they are corrected, letters of other scripts are mixed with Latin ones, and small ones with capitals.
char16_t in_dictionary(char16_t code) {
  return special_language_enabled() ? ChrUConv2Lower(ChrPageModify2Language(code, special_language_code())) : code;
}

/// Looks for words that differ from a reading in one place.
class CorrectionSearch {
 public:
  /// Only places that pass the test are looked at.
  CorrectionSearch(const WORD_CHOICE& reading, std::span<const Misreading> misreadings,
                   std::function<bool(const Correction&)> test)
      : entries_(reading.entries), misreadings_(misreadings), test_(std::move(test)) {}

  /// None when there are several words.
  std::optional<Correction> run() {
    PFSM machine = dict_mgr().get_dict_machine();
    for (std::size_t i = 0; i < entries_.size() && machine.is_set(); ++i) {
      try_choices(i, machine);
      try_misreadings(i, machine);
      machine = behind(machine, choice_codes(*entries_[i].choice));
    }
    return is_unique_ ? std::move(found_) : std::nullopt;
  }

 private:
  static PFSM behind(PFSM machine, std::u16string_view codes) {
    for (const char16_t code : codes) {
      if (code != kEmptyCode && code != kNoSpaceChoice) machine = machine.advance(in_dictionary(code));
    }
    return machine;
  }

  void try_choices(std::size_t i, const PFSM& machine) {
    const auto& [result, own_choice] = entries_[i];
    for (CHOICE* choice : result->choices) {
      if (!choice->flags.has(ChoiceFlag::scored)) return;
      const std::u16string_view codes = choice_codes(*choice);
      if (!choice->flags.has(ChoiceFlag::duplicate) && !choice_equal(*choice, *own_choice) &&
          std::ranges::all_of(codes, ChrUIsAlpha)) {
        try_correction({i, i + 1, std::u16string(codes), choice}, machine);
      }
    }
  }

  void try_misreadings(std::size_t i, const PFSM& machine) {
    std::u16string read;
    for (std::size_t end = i; end < entries_.size();) {
      read += choice_codes(*entries_[end++].choice);
      if (read.size() > kLongestMisreading) return;
      for (const std::u16string& printed : usual_originals(read)) try_correction({i, end, printed, nullptr}, machine);
      for (const Misreading& misreading : misreadings_) {
        if (misreading.read == read) try_correction({i, end, std::u16string(misreading.printed), nullptr}, machine);
      }
    }
  }

  void try_correction(Correction correction, const PFSM& before) {
    PFSM machine = behind(before, correction.printed);
    for (std::size_t i = correction.end; i < entries_.size() && machine.is_set(); ++i) {
      machine = behind(machine, choice_codes(*entries_[i].choice));
    }
    if (!machine.is_set() || !machine.at_end() || !test_(correction)) return;
    const std::u16string text = text_of(entries_, 0, correction.first) + correction.printed +
                                text_of(entries_, correction.end, entries_.size());
    if (!found_) {
      text_ = text;
      found_ = std::move(correction);
    } else if (text != text_) {
      is_unique_ = false;
    }
  }

  const std::vector<WORD_ENTRY>& entries_;
  std::span<const Misreading> misreadings_;
  std::function<bool(const Correction&)> test_;
  std::optional<Correction> found_;
  std::u16string text_;  // of the word found
  bool is_unique_ = true;
};

bool is_read_by_letters(const WORD_CHOICE& reading) {
  return std::ranges::count_if(reading.text, ChrUIsAlpha) >= kFewestOfWrong &&
         std::ranges::all_of(reading.entries,
                             [](const WORD_ENTRY& entry) { return entry.result && !entry.result->choices.empty(); });
}

bool may_be_misread(const WORD_CHOICE& reading) {
  return reading.kind > WordKind::system_dictionary && reading.pri < kGoodScore;
}

/// How wide the word's font prints letters that touch; 0 when the page hasn't shown them all.
float printed_width(std::u16string_view text, const WORD_ARC& word) {
  float sum = 0;
  for (const char16_t code : text) {
    const CHOICE letter = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, code);
    const ClassWidth usual = fonttab_word_class_width(page_fonts(), letter, word);
    if (usual.width == 0) return 0;
    sum += usual.width;
  }
  return sum;
}

/// Whether a letter is too wide for what it was taken for, and as wide as two.
bool is_wide_as_two(const Correction& place, const WORD_CHOICE& reading, const WORD_ARC& word) {
  const WORD_ENTRY& entry = reading.entries[place.first];
  const std::u16string_view read = choice_codes(*entry.choice);
  if (place.end != place.first + 1 || read.size() != 1 || place.printed.size() != 2) return false;
  const auto width = static_cast<float>(entry.result->box.width());
  const float usual = printed_width(read, word), of_two = printed_width(place.printed, word);
  const int least = reading.kind > WordKind::system_dictionary ? kMuchWider : kFarWider;
  return usual > 0 && of_two > 0 && 100 * width >= (100 + static_cast<float>(least)) * usual &&
         std::abs(width - of_two) < width - usual;
}

/// Whether a full stop stands between small letters of a long word.
bool may_be_dirt(const Correction& place, const WORD_CHOICE& reading) {
  const auto is_small = [&](std::size_t i) { return ChrUIsLower(reading.entries[i].choice->codes[0]); };
  return place.printed == kDirt && reading.kind > WordKind::system_dictionary && place.first > 0 &&
         place.end < reading.entries.size() && is_small(place.first - 1) && is_small(place.end) &&
         std::ranges::count_if(reading.text, ChrUIsAlpha) >= kFewestLetters;
}

bool has_fallen_apart(const Correction& place) { return place.end > place.first + 1 && !place.choice; }

/// Whether both look the same where letters touch. The stem behind an 'o' takes its side.
bool has_same_strokes(std::u16string_view read, std::u16string_view printed) {
  constexpr std::u16string_view kBareStrokes = u"Iil1";
  if (read.size() == 1 && printed.size() == 1) return read == u"c" && printed == u"o";
  return read.find_first_not_of(kBareStrokes) != read.npos;
}

/// Whether the characters of the place touch others, and are read badly.
bool is_doubtful(const Correction& place, const WORD_CHOICE& reading) {
  const std::vector<WORD_ENTRY>& entries = reading.entries;
  const auto cost_of = [&](std::size_t i) {
    return choice_word_cost(*entries[i].result->choices.front(), *entries[i].result);
  };
  const auto is_cut_off = [&](std::size_t i) {  // from the one before it
    return i > 0 && i < entries.size() && entries[i].result->first_group->split_marks.has(SplitMark::left_cut);
  };
  int cost = 0;
  bool is_cut = false;
  for (std::size_t i = place.first; i < place.end; ++i) cost += cost_of(i);
  for (std::size_t i = place.first; i <= place.end; ++i) is_cut = is_cut || is_cut_off(i);
  const auto count = static_cast<int>(place.end - place.first);
  if (cost < kDisbelief * count) return true;
  const std::u16string read = text_of(entries, place.first, place.end);
  const bool is_alike = has_same_strokes(read, place.printed);
  const bool fell_apart = is_alike && read.size() > place.printed.size();
  if (!is_cut || (!fell_apart && std::ranges::count_if(reading.text, ChrUIsAlpha) < kFewestLetters)) return false;
  if (!is_alike) return cost < kStrongDoubt * count;
  if (is_cut_off(place.first)) cost += cost_of(place.first - 1);
  if (is_cut_off(place.end)) cost += cost_of(place.end);
  return cost < kDoubt;
}

void correct(WORD_CHOICE& reading, const Correction& correction, POLY_REGN& region) {
  CHAR_RESULT* result = reading.entries[correction.first].result;
  CHAR_GROUP* const end = reading.entries[correction.end - 1].result->end_group;
  if (result->end_group != end) {
    CHAR_GROUP* const first = result->first_group;
    result = result_over(*first, end);
    if (!result) result = result_make_span(first, end, region.groups, false);
    if (!result) return;
  }
  CHOICE* const choice = correction.choice ? correction.choice : add_unseen_choice(*result, correction.printed);
  std::vector<WORD_ENTRY> entries = reading.entries;
  const auto place = entries.begin() + static_cast<std::ptrdiff_t>(correction.first);
  *place = {result, choice};
  entries.erase(place + 1, entries.begin() + static_cast<std::ptrdiff_t>(correction.end));
  word_set_entries(reading, entries);
  reading.kind = WordKind::system_dictionary;
  reading.dictionary_class = DictionaryClass::system;
}

void correct_words_of(POLY_REGN& region) {
  for (const auto& [word, reading] : region.word_positions) {
    if (word->flags.has(ArcFlag::fixed)) continue;
    if (reading->kind > WordKind::system_dictionary && correct_misplaced_letters(*reading)) continue;
    if (!is_read_by_letters(*reading)) continue;
    const auto is_plain = [&](const Correction& place) {
      return may_be_dirt(place, *reading) || is_wide_as_two(place, *reading, *word);
    };
    std::optional<Correction> correction;
    if (reading->kind > WordKind::system_dictionary && language_group_flags() & kCyrillicLanguages)
      correction = CorrectionSearch(*reading, kFallenApart, has_fallen_apart).run();
    if (!correction) correction = CorrectionSearch(*reading, kRunTogether, is_plain).run();
    if (!correction && may_be_misread(*reading)) {
      correction = CorrectionSearch(*reading, kTouching, [](const Correction&) { return true; }).run();
      if (correction && !is_doubtful(*correction, *reading)) continue;
    }
    if (correction) correct(*reading, *correction, region);
  }
}

}  // namespace

void correct_misread_words(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    set_recognition_language(region->language);
    if (dict_mgr().active()) correct_words_of(*region);
  }
}

}  // namespace tevk
