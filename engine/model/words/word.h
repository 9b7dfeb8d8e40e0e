#pragma once
// Word candidates: the arcs of a region's word graph, and the readings of each.
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/model/groups/group_run.h"
#include "engine/model/words/word_graph.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/base/recycled.h"
#include "host/page/colour_word.h"

namespace tevk {

class PIXELS;
class POLY_REGN;

/// One character of a word. The records belong to the page.
struct WORD_ENTRY {
  CHAR_RESULT* result = nullptr;  // null for a character that has no image of its own
  CHOICE* choice = nullptr;
  friend bool operator==(const WORD_ENTRY&, const WORD_ENTRY&) = default;
};
/// Its first code; 0 without a choice.
inline char16_t code_of(const WORD_ENTRY& entry) { return entry.choice ? entry.choice->codes[0] : kEmptyCode; }

/// How a reading was found.
enum class WordKind : uint8_t {
  user_dictionary,
  system_dictionary,
  lexer,
  viterbi,
  all_capitals,
  compound,
  lexer_junk,
  top_alpha,
  top_choice,
};

/// What vouches for a reading.
enum class DictionaryClass : uint8_t {
  user,
  document,
  post_i,
  system,
  internal,
  compound,
  number_with_unit,
  pure_number,
  mixed,
};

enum class WordFlag : uint32_t {
  duplicate = 0x1,   // an earlier word of the list has the same text
  head = 0x2,        // stands before all others
  unrivalled = 0x4,  // the shapes of its characters allow no second reading
};

/// One reading of a word.
class WORD_CHOICE : public SLIST_PTR, public Recycled<WORD_CHOICE> {
 public:
  WordKind kind = WordKind::top_choice;
  DictionaryClass dictionary_class = DictionaryClass::mixed;
  Flags<WordFlag> flags;
  int32_t language = -2;  // -2: none
  int32_t rank = 1;       // among the readings of the search that found it
  int32_t cls = 0;        // cost of the characters; lists are ordered by it, best first
  int32_t pri = 0;        // score of the word itself
  int32_t w = 0;          // how likely it is text and not dirt, in the scale of costs
  int32_t n = 0;          // how far a dictionary search had to leave the best characters
  int32_t score = 0;      // both together

  std::vector<WORD_ENTRY> entries;
  std::u16string text;          // of the entries that have a result
  std::u16string display_text;  // of all entries, when that is more
};

/// Takes the entries over and makes the texts. Entries without a result only count for the display text.
/// False when a line ends inside the word without a hyphen.
bool word_set_entries(WORD_CHOICE& word, std::span<const WORD_ENTRY> entries);
bool word_rebuild_text(WORD_CHOICE& word);
std::u16string_view word_display_text(const WORD_CHOICE& word);
/// Below 0 when Latin letters prevail, above 0 for other scripts.
int word_script_vote(const WORD_CHOICE& word);
/// Nothing but punctuation before a final 'I' or '1'.
bool word_is_lone_I_or_1(const WORD_CHOICE& word);
bool word_has_choice(const WORD_CHOICE& word, const CHOICE* choice);
/// The smallest score of the word's choices, at most 0.
int word_min_clp(const WORD_CHOICE& word);
/// The smallest context cost of its results, at most 0.
int word_min_result_value(const WORD_CHOICE& word);
/// Orders words by score, the highest first.
int word_compare_by_score(const WORD_CHOICE* a, const WORD_CHOICE* b);
inline bool word_text_equal(const WORD_CHOICE& a, const WORD_CHOICE& b) { return a.text == b.text; }
/// A line for the debug log.
std::u16string word_choice_dump(const WORD_CHOICE& word);

/// Lists own their words: head words first, then by cls.
void word_list_insert(WORD_CHOICE* word, SLIST<WORD_CHOICE>& list);
void word_list_clear(SLIST<WORD_CHOICE>& list);

enum class ArcFlag : uint16_t {
  reference = 1 << 0,  // carries the reference text
  done = 1 << 1,
  ambiguities_searched = 1 << 2,
  rerank = 1 << 3,
  fixed = 1 << 4,  // not to be recognised: its word stands on single-group results
  junk = 1 << 5,
  italic = 1 << 6,
  after_lone_i = 1 << 7,
  numeric = 1 << 8,
  compared = 1 << 9,
  small_capitals = 1 << 10,
};

/// One candidate word: the groups from the start node's first up to, not including, the last node's end group.
class WORD_ARC : public SLIST_PTR {
 public:
  WORD_ARC() = default;
  WORD_ARC(const WORD_ARC&) = delete;
  WORD_ARC& operator=(const WORD_ARC&) = delete;
  ~WORD_ARC();

  I2BOX box;
  SLIST<WORD_CHOICE> words;  // owned, best first
  WORD_STATE state;
  uint32_t ticks = 0;  // time spent on it
  int32_t dictionary_count = 0;
  uint64_t fingerprint = 0;           // after the last search for its readings
  int32_t font = 0;                   // a font id, 0 for none
  WORD_GRAPH_NODE* start = nullptr;   // where the arc is owned
  WORD_GRAPH_NODE* last = nullptr;    // the last node it spans
  WORD_GRAPH_NODE* target = nullptr;  // the node after it, which lists the arc as incoming
  Colour colour = kUndefinedColour;   // for drawing
  uint8_t span = 1;                   // nodes, at most 127
  Flags<ArcFlag> flags;
};

/// The groups that the arc spans, spaces between its nodes included.
GroupRun word_groups(const WORD_ARC& arc, const POLY_REGN& region);
/// Whether it stands in a line whose letters are evenly spaced.
bool has_fixed_pitch(const WORD_ARC& arc);
void wordgraph_arc_list_clear(SLIST<WORD_ARC>& arcs);
/// Moves the arc to the incoming arcs of another node, or of none.
void wordgraph_arc_set_target(WORD_ARC& arc, WORD_GRAPH_NODE* target);
/// The largest stamp of the nodes from the arc's start up to its target.
int wordgraph_arc_max_node_stamp(const WORD_ARC& arc, const DLIST<WORD_GRAPH_NODE>& nodes);
void wordgraph_arc_set_node_stamp(const WORD_ARC& arc, int stamp, const DLIST<WORD_GRAPH_NODE>& nodes);

/// Marks the results that the best reading consists of, and no others in the arc, as the reference.
void wordgraph_arc_mark_best_results(const WORD_ARC& arc, const POLY_REGN& region);
/// A 1-bit image of the word's ink, behind a margin on the left and at the top.
PIXELS wordgraph_arc_render(const WORD_ARC& arc, const POLY_REGN& region, I2COORD margin = {});

struct WordStyleCounts {
  int serif = 0;
  int sans = 0;
  int other = 0;
};
WordStyleCounts word_style_counts(const WORD_ARC* arc, const POLY_REGN& region);
/// Where slanted letters of a reading meet upright ones.
struct SlantSplit {
  int letters = 0;  // before the place; 0 when there is none
  int left_vote = 0;
  int right_vote = 0;
};
SlantSplit word_best_slant_split(const WORD_CHOICE& word, const POLY_REGN& region);
/// Above 0 for an italic word, below 0 for an upright one.
int word_italic_vote(const WORD_ARC& arc, const POLY_REGN& region, bool recompute_slant);
/// Sum over the single-group results from one group up to another.
int result_path_perimeter(const CHAR_GROUP* from, const CHAR_GROUP* to);

/// Makes the arcs that reach from one real space to the next.
void regions_walk_words(const ISLIST<POLY_REGN>& regions);
/// Marks the words taken, their results and choices. Words reach over breaks weaker than `level` (1..3).
void regions_mark_words(int level, const ISLIST<POLY_REGN>& regions);
void words_mark_italic(const ISLIST<POLY_REGN>& regions);
void words_mark_numeric(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
