/*
 * Offers characters of a word's first reading to the adaptive classifiers as examples for the font
 * at the word's start. Where the dictionary vouches for that reading and for another one too, only
 * characters on which both agree are taken. If switched on, common letter groups are then learned
 * as single shapes, for which neighbouring results are joined where no result spans them yet. A
 * word without readings teaches nothing.
 */
#include "engine/recog/words/word_learning.h"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/classifier_set.h"
#include "engine/recog/pieces/join_recognition.h"

namespace tevk {
namespace {

INT_THRESHOLD paws_learn_pairs{0};

/// Letters that often touch.
constexpr std::array<std::u16string_view, 33> kTouchingLetters = {
    u"ll", u"li", u"iliv", u"cl", u"fi", u"fl", u"ff", u"ft", u"ffi", u"ffl", u"nn",
    u"ra", u"rb", u"rc",   u"rd", u"re", u"rf", u"rg", u"rh", u"ri",  u"rl",  u"rm",
    u"rn", u"ro", u"rp",   u"rs", u"rt", u"ru", u"rv", u"rw", u"rx",  u"ry",  u"rz",
};

/// Found as it stands in a dictionary.
bool is_sure(const WORD_CHOICE& reading) {
  return reading.kind == WordKind::system_dictionary && reading.dictionary_class < DictionaryClass::compound;
}

/// Another reading that has to agree with the first one; the same when there is none.
const WORD_CHOICE& witness_of(const WORD_CHOICE& first, const SLIST<WORD_CHOICE>& readings) {
  // An unsure reading is its own witness, so the comparison in learn_characters holds nothing back
  // and only the checks on the text do.
  if (!is_sure(first)) return first;
  for (const WORD_CHOICE* other : readings) {
    if (other != &first && is_sure(*other)) return *other;
  }
  return first;
}

class WordLesson {
 public:
  WordLesson(WORD_ARC& word, POLY_REGN& region)
      : word_(word), region_(region), font_id_(static_cast<int>(word.start->font)) {}

  void learn_characters(const WORD_CHOICE& reading) const {
    std::span<const WORD_ENTRY> witnesses = witness_of(reading, word_.words).entries;
    for (const WORD_ENTRY& entry : reading.entries) {
      if (!entry.result || !entry.choice) continue;
      // The search goes on behind the last match. With results A B C against A X C, A leaves X C,
      // the missing B leaves that rest as it is, and C is still found.
      const auto witness = std::ranges::find(witnesses, entry.result, &WORD_ENTRY::result);
      if (witness == witnesses.end()) continue;
      witnesses = witnesses.subspan(witness - witnesses.begin() + 1);
      const std::u16string_view text = choice_codes(*entry.choice);
      // An "i" and an "l" are easily taken for each other, so only a sure reading may teach them.
      const bool is_doubtful = !is_sure(reading) && (text == u"i" || text == u"l");
      if (witness->choice != entry.choice || text.starts_with(kNoSpaceChoice) || is_doubtful) continue;
      learn(*entry.result, *entry.choice);
    }
  }

  void learn_touching_pairs(const WORD_CHOICE& reading) const {
    const int stamp = wordgraph_arc_max_node_stamp(word_, region_.graph_nodes) + 1;
    int joins = 0;
    for (std::size_t i = 0; i < reading.entries.size(); ++i) {
      const std::span<const WORD_ENTRY> rest = std::span(reading.entries).subspan(i);
      for (std::u16string_view letters : kTouchingLetters) {
        const std::size_t count = entries_that_spell(letters, rest);
        // A single entry that reads as the whole group leaves nothing to join. Groups may overlap:
        // entries f, f, i are tried as "ff" and "ffi" from the first place and as "fi" from the
        // second.
        if (count >= 2) joins += learn_touching_pair(rest.first(count), letters, stamp);
      }
    }
    if (joins > 0) wordgraph_arc_set_node_stamp(word_, stamp, region_.graph_nodes);
  }

 private:
  void learn(CHAR_RESULT& result, const CHOICE& choice) const {
    adaptive_slots_learn({result, region_.groups, font_id_}, choice);
  }

  /// How many of the entries make up the text; 0 when they don't.
  static std::size_t entries_that_spell(std::u16string_view text, std::span<const WORD_ENTRY> entries) {
    std::size_t count = 0;
    while (!text.empty()) {
      if (count == entries.size() || !entries[count].result || !entries[count].choice) return 0;
      const int matched = choice_matches_codes(*entries[count++].choice, text);
      if (matched == 0) return 0;
      text.remove_prefix(matched);
    }
    return count;
  }

  /// Learns how the letters look as one character; answers how many joins that took.
  int learn_touching_pair(std::span<const WORD_ENTRY> entries, std::u16string_view letters, int stamp) const {
    CHAR_RESULT* joined = entries[0].result;
    std::size_t next = 1;
    // Starts from the longest result that exists already. If one covers the first two of three
    // entries, end = 3 finds nothing, end = 2 sets next to 2, and the loop below joins just the
    // third.
    for (std::size_t end = entries.size(); end > 1 && next == 1; --end) {
      for (CHAR_RESULT* longer : entries[0].result->first_group->starting_results) {
        if (longer->group_count < 2 || longer->end_group != entries[end - 1].result->end_group) continue;
        joined = longer;
        next = end;
      }
    }
    int joins = 0;
    for (; next < entries.size(); ++next, ++joins) {
      joined = vp_join_recognize(*joined, *entries[next].result, {region_, font_id_, stamp});
      // An unfinished join teaches nothing, but the joins made so far still count, so that the
      // caller stamps the nodes.
      if (!joined) return joins;
    }
    learn(*joined, choice_init_codes(CHOICE_SOURCE::SYSTEM, 0, letters));
    return joins;
  }

  WORD_ARC& word_;
  POLY_REGN& region_;
  const int font_id_;
};

}  // namespace

void learn_from_word(WORD_ARC& word, POLY_REGN& region) {
  const WORD_CHOICE* reading = word.words.front();
  if (!reading) return;
  const WordLesson lesson(word, region);
  lesson.learn_characters(*reading);
  if (paws_learn_pairs) lesson.learn_touching_pairs(*reading);
}

}  // namespace tevk
