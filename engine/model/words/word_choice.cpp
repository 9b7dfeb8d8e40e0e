/*
 * Makes the texts of readings, measures readings and keeps them in order. word_set_entries stores
 * the characters and word_rebuild_text derives both texts from them, dropping entries without a
 * result; the functions that read each entry's result depend on that. word_list_insert compares
 * texts to mark duplicates, so a word needs its text and its cls before it goes into a list.
 */
#include <algorithm>
#include <array>
#include <cstdio>

#include "engine/model/groups/char_result.h"
#include "engine/model/words/word.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

// Indexed by the value of WordKind, so the names must keep the order of that enum; the next table
// does the same for DictionaryClass.
constexpr std::array kKindNames = {"USER_DICT", "SYS_DICT", "LEXER",    "VITERBI",  "ALLCAPS",
                                   "COMPOUND",  "LEX-JUNK", "TOPALPHA", "TOPCHOICE"};
constexpr std::array kDictionaryNames = {"USER_DICT", "DOC_DICT", "POST-I",  "SYS_DICT", "INT_DICT",
                                         "COMPOUND",  "UNITNUM",  "PURENUM", "MIXED"};

constexpr std::size_t kLongestDump = 1000;

/// Spaces that weren't taken, rejects and marks of joined or split characters leave no trace in a text.
bool shows_in_text(const CHOICE& choice) {
  // The length is given because the second code is 0, at which a plain literal would end.
  constexpr std::u16string_view kHidden{u"\x1F\0\x0F\x0D\x02", 5};
  return choice.codes[0] >= u' ' || kHidden.find(choice.codes[0]) == kHidden.npos;
}

/// The space between two lines.
bool is_line_end(const CHAR_RESULT& result) {
  return result.first_group && result.first_group->flags.has(GroupFlag::line_end);
}

bool is_head(const WORD_CHOICE* word) { return word && word->flags.has(WordFlag::head); }

void append_ascii(std::u16string& text, std::string_view ascii) { text.append(ascii.begin(), ascii.end()); }

}  // namespace

bool word_set_entries(WORD_CHOICE& word, std::span<const WORD_ENTRY> entries) {
  // The copy is complete before the old entries go, so the span may view the word's own entries.
  word.entries = std::vector(entries.begin(), entries.end());
  return word_rebuild_text(word);
}

bool word_rebuild_text(WORD_CHOICE& word) {
  word.text.clear();
  word.display_text.clear();
  word.text.reserve(word.entries.size());
  bool whole = true;
  // Must be found out before the entries without a result are erased below.
  const bool displays_more = std::ranges::find(word.entries, nullptr, &WORD_ENTRY::result) != word.entries.end();
  for (const WORD_ENTRY& entry : word.entries) {
    if (shows_in_text(*entry.choice)) {
      if (displays_more) word.display_text += choice_codes(*entry.choice);
      if (entry.result) word.text += choice_codes(*entry.choice);
    }
    // The entry's own visible codes are already in the text here. A line end after "inter-" leaves
    // the word whole, one after "inter" does not.
    if (entry.result && is_line_end(*entry.result) && !word.text.ends_with(u'-')) whole = false;
  }
  // The display text holds the codes of the text and perhaps more, so equal length means that both
  // are the same.
  if (word.display_text.size() == word.text.size()) word.display_text.clear();
  // After this the display text can't be made again: a second rebuild finds no such entries and
  // leaves it empty.
  if (displays_more) std::erase_if(word.entries, [](const WORD_ENTRY& entry) { return !entry.result; });
  if (whole) {
    // A word broken without a hyphen gets this far with its entries and text, but its choices stay
    // unmarked.
    for (const WORD_ENTRY& entry : word.entries) entry.choice->flags.set(ChoiceFlag::in_word);
  }
  return whole;
}

std::u16string_view word_display_text(const WORD_CHOICE& word) {
  return word.display_text.empty() ? word.text : word.display_text;
}

int word_script_vote(const WORD_CHOICE& word) {
  int vote = 0;
  for (const WORD_ENTRY& entry : word.entries) {
    for (char16_t code : choice_codes(*entry.choice)) {
      if (ChrUIsAlpha(code)) vote += code < kFirstNonLatin ? -1 : 1;
    }
  }
  return vote;
}

bool word_is_lone_I_or_1(const WORD_CHOICE& word) {
  const std::u16string_view text = word.text;
  // The first test ensures at least one character, so the length minus 1 can't wrap. A bare "I"
  // passes, since nothing stands before it.
  return (text.ends_with(u'I') || text.ends_with(u'1')) &&
         std::ranges::all_of(text.substr(0, text.size() - 1), ChrUIsPunct);
}

bool word_has_choice(const WORD_CHOICE& word, const CHOICE* choice) {
  return std::ranges::find(word.entries, choice, &WORD_ENTRY::choice) != word.entries.end();
}

int word_min_clp(const WORD_CHOICE& word) {
  int least = 0;
  // CLP values of -3 and -12 give -120; starting from 0 keeps positive ones out.
  for (const WORD_ENTRY& entry : word.entries) least = std::min(least, entry.choice->CLP * 10);
  return least;
}

int word_min_result_value(const WORD_CHOICE& word) {
  int least = 0;
  for (const WORD_ENTRY& entry : word.entries) least = std::min(least, entry.result->context_cost);
  return least;
}

int word_compare_by_score(const WORD_CHOICE* a, const WORD_CHOICE* b) { return b->score - a->score; }

std::u16string word_choice_dump(const WORD_CHOICE& word) {
  std::array<char, 160> buffer;
  std::snprintf(buffer.data(), buffer.size(), "%s[%s] rank %d cls=%d, pri=%d, w=%d, =%d, n=%d",
                kKindNames[static_cast<int>(word.kind)], kDictionaryNames[static_cast<int>(word.dictionary_class)],
                word.rank, word.cls, word.pri, word.w, word.score, word.n);
  std::u16string dump;
  append_ascii(dump, buffer.data());
  for (const WORD_ENTRY& entry : word.entries) {
    // Tested before each entry, with room kept for the text that follows, so the last entry may
    // still pass the limit.
    if (dump.size() + word.text.size() > kLongestDump) break;
    if (entry.choice->codes[0] == kNoSpaceChoice) continue;
    dump += u'[';
    // Codes are joined in hexadecimal without a separator: 0x66 and 0x69 appear as [6669].
    for (char16_t code : choice_codes(*entry.choice)) {
      std::snprintf(buffer.data(), buffer.size(), "%x", code);
      append_ascii(dump, buffer.data());
    }
    dump += u']';
  }
  if (word.entries.empty() && word.text.empty()) {
    dump += u"   Info Deleted!!!";
  } else {
    dump += u":" + word.text;
  }
  if (!word.display_text.empty()) dump += u"[" + word.display_text + u"]";
  return dump + u"\n";
}

// Takes ownership of the word. Head words and the others form two separate stretches, and both the
// order and the duplicate marks are settled within the word's own stretch.
void word_list_insert(WORD_CHOICE* word, SLIST<WORD_CHOICE>& list) {
  SLIST_ITERATOR<WORD_CHOICE> place(list);
  WORD_CHOICE* at = place.begin();
  const bool as_head = is_head(word);
  if (!as_head) {
    while (is_head(at)) at = place.next();
  }
  bool seen = false;
  // Higher cls comes first and equals keep their order of arrival: -30 put into -10, -30, -50
  // lands just before -50.
  while (at && at->cls >= word->cls && is_head(at) == as_head) {
    if (word_text_equal(*at, *word)) {
      // The first word with this text loses the mark, later ones get it.
      at->flags.set(WordFlag::duplicate, seen);
      seen = true;
    }
    at = place.next();
  }
  word->flags.set(WordFlag::duplicate, seen);
  place.insert(word);
  // Words behind the new one now have an earlier equal, whatever their mark was.
  for (; at && is_head(at) == as_head; at = place.next()) {
    if (word_text_equal(*at, *word)) at->flags.set(WordFlag::duplicate);
  }
}

void word_list_clear(SLIST<WORD_CHOICE>& list) {
  while (WORD_CHOICE* word = list.pop_front()) delete word;
}

}  // namespace tevk
