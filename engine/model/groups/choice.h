#pragma once
// Character choices: what a character image may stand for, and how well.
#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "engine/model/item_pool.h"
#include "host/base/flags.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class MANWIN;

/// Who proposed a choice.
enum class CHOICE_SOURCE : uint8_t {
  CSEL,
  PCC,
  SISITS,
  FWX,
  STPM,
  AMM,
  OLC,
  SYSTEM,
  WILDCARD,
  AMBI,
  GTRUTH,
  UNKNOWN,
  RCOMB,
  RCOMBA,
  PDF,
};

enum class ChoiceFlag : uint8_t {
  scored = 0x01,     // combined and scored: CLP and SLP count, and it sorts ahead of the classifiers' own
  chosen = 0x02,     // on the path that was taken
  rejected = 0x04,   // stored in tree files, like the two before
  duplicate = 0x08,  // an earlier choice of the list has the same codes
  verified = 0x10,
  in_word = 0x20,
  from_fwx = 0x40,
  misfit = 0x80,  // its characters don't fit the line rows of their group
};

// Codes of choices that are no letters.
constexpr char16_t kEmptyCode = 0;
constexpr char16_t kSplitCode = 2;    // the image holds more than one character
constexpr char16_t kJoinCode = 13;    // the image is a part of a character
constexpr char16_t kRejectCode = 15;  // no interpretation
constexpr char16_t kNoSpaceChoice = 31;
constexpr char16_t kSpaceChoice = 32;

constexpr int kMaxChoiceCodes = 15;
constexpr int8_t kNoScore = 127;
constexpr int8_t kUntaught = 125;         // of the adaptive matcher: the page hasn't shown it such a character
constexpr int8_t kRefusedDistance = 126;  // the source doesn't believe in the choice

/// One candidate interpretation of a character image. Choices of results are made with `choice_new`; others are plain
/// values.
class CHOICE : public SLIST_PTR {
 public:
  int8_t D = kNoScore;    // distance: lower is better
  int8_t CSA = kNoScore;  // score of the second combination stage
  int8_t AMA = kNoScore;  // score of the adaptive matcher
  int8_t R = kNoScore;    // rank among the choices of its source
  int16_t CLP = 0;        // score of a scored choice, in tenths: higher is better
  int16_t SLP = 0;
  int16_t t = 0;  // what the source wants to remember: a prototype's number, an internal code
  CHOICE_SOURCE source = CHOICE_SOURCE::CSEL;
  Flags<ChoiceFlag> flags;
  RetiredMark retired;
  uint8_t code_count = 0;
  std::array<char16_t, kMaxChoiceCodes> codes{};  // UTF-16 units of the page's text, zeros after the last
};

// Constructors. Distances are clamped to 8 bits, codes after the fifteenth are left out.
CHOICE choice_init_single(CHOICE_SOURCE source, int D, char16_t code, int t = 0);
CHOICE choice_init_codes(CHOICE_SOURCE source, int D, std::u16string_view codes, int t = 0);
/// A scored choice; CLP becomes a tenth of the score.
CHOICE choice_init_from_score(char16_t code, CHOICE_SOURCE source, int score, int t = 0);
/// The codes and the misfit mark of another choice with a new source and distance.
CHOICE choice_init_copy(CHOICE_SOURCE source, int D, const CHOICE& other, int t = 0);
CHOICE choice_init_copy_score(const CHOICE& other, CHOICE_SOURCE source, int score, int t = 0);

/// Puts a choice into the records of the page in work.
CHOICE* choice_new(const CHOICE& choice);
/// Takes a choice out of use. It must be in no list; who still points at it can go on reading it.
void choice_free(CHOICE* choice);

/// 0 past the last code.
constexpr char16_t choice_code_at(const CHOICE& choice, int i) {
  return i >= 0 && i < kMaxChoiceCodes ? choice.codes[i] : kEmptyCode;
}
constexpr std::u16string_view choice_codes(const CHOICE& choice) { return {choice.codes.data(), choice.code_count}; }
constexpr bool is_one_of(char16_t code, std::u16string_view codes) { return codes.find(code) != codes.npos; }
constexpr bool is_one_of(const CHOICE& choice, std::u16string_view codes) {
  return choice.code_count == 1 && is_one_of(choice.codes[0], codes);
}
constexpr bool is_scored(const CHOICE* choice) { return choice && choice->flags.has(ChoiceFlag::scored); }
void choice_set_codes(CHOICE& choice, std::u16string_view codes);
void choice_set_code(CHOICE& choice, char16_t code);
/// Same codes in the same order.
constexpr bool choice_equal(const CHOICE& a, const CHOICE& b) {
  // Most have but one, and differ in that.
  if (a.codes[0] != b.codes[0] || a.code_count != b.code_count) return false;
  return a.code_count < 2 || choice_codes(a) == choice_codes(b);
}
/// How many codes of the text the choice stands for: all of its own, or 0.
int choice_matches_codes(const CHOICE& choice, std::u16string_view text);

const char* choice_source_name(const CHOICE& choice);
std::u16string choice_text(const CHOICE& choice);
/// The text, or "[N]", "[S]", "[J]", "[R]" for a code that is no letter.
std::u16string choice_short_text(const CHOICE& choice);
/// A line for the debug log.
std::u16string choice_dump(const CHOICE& choice);

// Lists of choices: the scored ones by CLP, then the others by rank, distance and source.
void choice_list_insert(CHOICE* choice, SLIST<CHOICE>& list);
/// The same with the misfit mark in place of the rank.
void choice_list_insert_by_fit(CHOICE* choice, SLIST<CHOICE>& list);
void choice_list_mark_duplicates(SLIST<CHOICE>& list);
/// Restores the order of the scored choices after their scores changed.
void choice_list_reorder_scored(SLIST<CHOICE>& list);
/// Numbers the choices of a source by distance, and drops its 'I', 'l' and '1', or its '/'.
void choice_list_rank_source(SLIST<CHOICE>& list, CHAR_RESULT& result, CHOICE_SOURCE source);
void choice_list_rank_source_slash(SLIST<CHOICE>& list, CHAR_RESULT& result, CHOICE_SOURCE source);
/// The ranks of a source's choices, asked for in their order: equal distances share one. CSEL's and FWX's that misfit
/// the line rank below the others.
class SourceRanks {
 public:
  int8_t next(const CHOICE& choice);

 private:
  const CHOICE* previous_ = nullptr;
  int rank_ = -1;
};
/// Takes every choice out of the list and out of use.
void choice_list_clear(SLIST<CHOICE>& list);

/// Lets `draw` show each choice of a result in a debug window, which is brought up to date before each.
void choice_list_show(CHAR_RESULT& result, MANWIN& window, const std::function<void(MANWIN&, CHOICE&)>& draw);

/// The one reject choice that stands for "no choice"; it belongs to no list.
CHOICE* shared_reject_choice();
/// Copies the choices of one result to another, with what the result remembers of them.
void result_copy_choices_to(const CHAR_RESULT& from, CHAR_RESULT& to);

/// Decides between 'l', 'I', '1' and '/' by the slant of the font.
void group_resolve_tall_letters(int font_id, CHAR_GROUP& group, CHAR_RESULT& result, SLIST<CHOICE>& list);

}  // namespace tevk
