/*
 * Builds choice values, writes their codes and renders them as text. The builders return plain
 * values; choice_new puts one into the page's records. Unscored choices carry a clamped distance,
 * while scored ones pass through make_scored and carry CLP in tenths. Codes are written by
 * choice_set_codes or choice_set_code, which leave zeros after the last one, so readers may look
 * at codes[0] without asking for the count.
 */
#include "engine/model/groups/choice.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "engine/model/page_records.h"

namespace tevk {
namespace {

// Indexed by the numeric value of CHOICE_SOURCE, so the names must keep the order of the
// enumerators, and a new source needs its name at the same position.
constexpr std::array kSourceNames = {"CSEL",     "PCC",  "SISITS", "FWX",     "STPM",  "AMM",    "OLC", "SYSTEM",
                                     "WILDCARD", "AMBI", "GTRUTH", "UNKNOWN", "RCOMB", "RCOMBA", "PDF"};

struct CodeName {
  char16_t code;
  std::u16string_view long_name;
  std::u16string_view short_name;
};
constexpr std::array kCodeNames = {
    CodeName{kEmptyCode, u"<NULL>", u"[N]"},
    CodeName{kSplitCode, u"<Split>", u"[S]"},
    CodeName{kJoinCode, u"<Join?>", u"[J]"},
    CodeName{kRejectCode, u"<Reject>", u"[R]"},
};

const CodeName* special_name(char16_t code) {
  auto name = std::ranges::find(kCodeNames, code, &CodeName::code);
  return name == kCodeNames.end() ? nullptr : &*name;
}

// A distance of 300 becomes 127, which is also kNoScore.
int8_t clamp_distance(int D) { return static_cast<int8_t>(std::clamp(D, -128, 127)); }
// The division cuts off the last digit: a score of 987 is kept as 98, and the dump shows it as
// 980.
int16_t tenth_of_score(int score) { return static_cast<int16_t>(std::clamp(score / 10, -32768, 32767)); }

CHOICE make_scored(CHOICE choice, CHOICE_SOURCE source, int score, int t) {
  choice.source = source;
  choice.flags.set(ChoiceFlag::scored);
  choice.CLP = tenth_of_score(score);
  choice.t = static_cast<int16_t>(t);
  return choice;
}

template <class... Values>
void append(std::u16string& text, const char* format, Values... values) {
  // snprintf returns the length that the text needs, not what it wrote, so a piece must stay below
  // 32 characters or the copy would run past the buffer.
  std::array<char, 32> buffer;
  int length = std::snprintf(buffer.data(), buffer.size(), format, values...);
  text.append(buffer.begin(), buffer.begin() + length);
}

}  // namespace

CHOICE choice_init_single(CHOICE_SOURCE source, int D, char16_t code, int t) {
  return choice_init_codes(source, D, {&code, 1}, t);
}

CHOICE choice_init_codes(CHOICE_SOURCE source, int D, std::u16string_view codes, int t) {
  CHOICE choice;
  choice.source = source;
  choice.D = clamp_distance(D);
  choice.t = static_cast<int16_t>(t);
  choice_set_codes(choice, codes);
  return choice;
}

CHOICE choice_init_from_score(char16_t code, CHOICE_SOURCE source, int score, int t) {
  CHOICE choice;
  choice_set_code(choice, code);
  return make_scored(choice, source, score, t);
}

// Of the flags only misfit is taken over; a scored or duplicate mark would be wrong for a choice
// with a new source that stands in no list yet. The other's `t` isn't copied either.
CHOICE choice_init_copy(CHOICE_SOURCE source, int D, const CHOICE& other, int t) {
  CHOICE choice = choice_init_codes(source, D, choice_codes(other), t);
  choice.flags = other.flags & ChoiceFlag::misfit;
  return choice;
}

CHOICE choice_init_copy_score(const CHOICE& other, CHOICE_SOURCE source, int score, int t) {
  return make_scored(choice_init_copy(source, kNoScore, other), source, score, t);
}

CHOICE* choice_new(const CHOICE& choice) { return page_records().choices.make(choice); }
void choice_free(CHOICE* choice) { page_records().choices.retire(choice); }

void choice_set_codes(CHOICE& choice, std::u16string_view codes) {
  codes = codes.substr(0, kMaxChoiceCodes);
  choice.code_count = static_cast<uint8_t>(codes.size());
  // Built aside and zero-filled, so that `codes` may be a view of this same choice and a shorter
  // text leaves no old codes behind.
  std::array<char16_t, kMaxChoiceCodes> own{};
  std::ranges::copy(codes, own.begin());
  choice.codes = own;
}

void choice_set_code(CHOICE& choice, char16_t code) {
  choice.code_count = 1;
  choice.codes = {code};
}

// The text may go on after the match: a choice "rn" gives 2 for "rna", but 0 for "r".
int choice_matches_codes(const CHOICE& choice, std::u16string_view text) {
  return text.starts_with(choice_codes(choice)) ? choice.code_count : 0;
}

const char* choice_source_name(const CHOICE& choice) { return kSourceNames[static_cast<std::size_t>(choice.source)]; }

std::u16string choice_text(const CHOICE& choice) { return std::u16string(choice_codes(choice)); }

std::u16string choice_short_text(const CHOICE& choice) {
  // A choice without codes has 0 in codes[0] and so reads "[N]".
  if (choice.code_count < 2) {
    if (const CodeName* name = special_name(choice.codes[0])) return std::u16string(name->short_name);
  }
  return choice_text(choice);
}

// An 'a' from CSEL with distance 12 and rank 0, without other scores, gives "a[61] D=12 R=0
// C=CSEL" and a line end.
std::u16string choice_dump(const CHOICE& choice) {
  std::u16string text;
  for (char16_t code : choice_codes(choice)) {
    if (const CodeName* name = special_name(code)) {
      text += name->long_name;
    } else {
      text += code;
    }
  }
  text += u'[';
  const char* separator = "";
  for (char16_t code : choice_codes(choice)) {
    append(text, "%s%x", separator, static_cast<unsigned>(code));
    separator = ",";
  }
  text += u']';
  if (choice.flags.has(ChoiceFlag::duplicate)) text += u" Dup";
  if (choice.flags.has(ChoiceFlag::rejected)) text += u" Rej";
  if (choice.flags.has(ChoiceFlag::scored)) {
    append(text, " CLP=%d SLP=%d", choice.CLP * 10, choice.SLP * 10);
  } else {
    append(text, " D=%d R=%d", choice.D, choice.R);
    if (choice.CSA != kNoScore) append(text, " CSA=%d", choice.CSA);
    if (choice.AMA != kNoScore) append(text, " AMA=%d", choice.AMA);
  }
  if (choice.t != 0) append(text, " t=%d", choice.t);
  append(text, " C=%s\n", choice_source_name(choice));
  return text;
}

}  // namespace tevk
