/*
 * Aligns two stretches of text by dynamic programming and scores how alike they are. CharAligner
 * walks the result from left to right, looks up in a CodeIndex the reference positions that each
 * character may stand for, and appends a step to the best chain that can lead there. Steps name
 * their predecessor by index, so the winning chain is read backwards at the end and then reversed.
 * The loose and the strict alignment share all of this and differ in which matches they try and
 * which gaps they accept. Line ranking uses the loose one.
 */
#include "tools/cgtest/links/char_chain.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "host/text/characters.h"

namespace tevk {
namespace {

/// How results mostly differ from what was there.
struct Confusion {
  std::u16string_view result;
  std::u16string_view reference;
};
// A pair works in one direction only: U read for ll is listed, but ll read for U is not.
constexpr Confusion kConfusions[] = {
    {u"U", u"ll"}, {u"U", u"li"}, {u"U", u"il"}, {u"a", u"o"},   {u"b", u"h"},   {u"c", u"e"},  {u"cl", u"d"},
    {u"d", u"cl"}, {u"e", u"c"},  {u"f", u"t"},  {u"iii", u"m"}, {u"ii", u"n"},  {u"ii", u"u"}, {u"i", u"l"},
    {u"li", u"h"}, {u"m", u"rn"}, {u"1", u"I"},  {u"l", u"1"},   {u"nn", u"rm"}, {u"o,", u"a"}, {u"rn", u"m"},
    {u"r", u"T"},  {u"m", u"ra"}, {u"I", u"l"},  {u"I", u"1"},   {u"1", u"l"},   {u"l", u"I"},
};

// These stay below kEqualCharacter, so that an exact match wins over a likely mistake for the same
// character.
constexpr int kOtherCase = 8;
constexpr int kSameBar = 8;
constexpr int kSeveralCharacters = 6;
constexpr int kOneCharacter = 2;

constexpr int weight_of(const Confusion& confusion) {
  constexpr std::u16string_view kBars = u"Il1";
  if (confusion.result.size() > 1 || confusion.reference.size() > 1) return kSeveralCharacters;
  const bool are_bars =
      kBars.find(confusion.result[0]) != kBars.npos && kBars.find(confusion.reference[0]) != kBars.npos;
  return are_bars ? kSameBar : kOneCharacter;
}

bool has_text(const TEST_PAGE& page, int at, int end, std::u16string_view text) {
  if (end - at < static_cast<int>(text.size())) return false;
  return std::ranges::equal(text, std::span(page.chars).subspan(at, text.size()), {}, {}, &TEST_CHAR::code);
}

/// A character of the reference that one of the result may stand for.
struct CharMatch {
  CharRange reference;
  CharRange result;
  int weight;
};

/// Finds the characters of a stretch by their codes.
class CodeIndex {
 public:
  CodeIndex(const TEST_PAGE& page, CharRange range) : page_(page), next_(range.length()), start_(range.start) {
    heads_.fill(kNone);
    // Filling from the back puts the lowest position at the head of each list, which gives
    // for_code its ascending order.
    for (int i = range.end - 1; i >= range.start; --i) {
      int& head = heads_[page.chars[i].code % heads_.size()];
      next_[i - start_] = head;
      head = i;
    }
  }

  /// In the order of the text.
  template <class Visit>
  void for_code(char16_t code, Visit visit) const {
    // Different codes can share a list: A (65) and a (97) both give 1 modulo 32, hence the
    // comparison.
    for (int i = heads_[code % heads_.size()]; i != kNone; i = next_[i - start_])
      if (page_.chars[i].code == code) visit(i);
  }

 private:
  static constexpr int kNone = -1;
  const TEST_PAGE& page_;
  std::array<int, 32> heads_;
  std::vector<int> next_;
  int start_;
};

// Good for one alignment only, as reached_ and steps_ keep what a run has put there.
class CharAligner {
 public:
  CharAligner(const PAGE_PAIR& pages, CharRange reference, CharRange result)
      : reference_page_(*pages.reference),
        result_page_(*pages.result),
        reference_(reference),
        result_(result),
        codes_(reference_page_, reference),
        reached_(reference.length(), kNone) {}

  CHAR_CHAIN align() {
    for (int read = result_.start; read < result_.end; ++read)
      for_alike(read, [&](const CharMatch& match) { extend(match, best_before(match)); });
    return best_chain();
  }

  CHAR_CHAIN align_strictly() {
    for (int read = result_.start; read < result_.end; ++read)
      for_same(read, [&](const CharMatch& match) { extend(match, best_directly_before(match)); });
    return best_chain();
  }

 private:
  static constexpr int kNone = -1;

  // `wanted` is a character of the reference, `read` one of the result.

  /// The end of a chain of matches.
  struct Step {
    CharMatch match;
    int score;
    int previous;  // kNone at the start of a chain
    bool is_last = true;
  };
  struct Start {
    int step = kNone;
    int score = 0;
  };

  template <class Visit>
  void for_same(int read, Visit visit) const {
    codes_.for_code(result_page_.chars[read].code, [&](int wanted) {
      visit({{wanted, wanted + 1}, {read, read + 1}, kEqualCharacter});
    });
  }

  template <class Visit>
  void for_alike(int read, Visit visit) const {
    for_same(read, visit);
    const char16_t code = result_page_.chars[read].code;
    const char16_t other_case = ChrUIsUpper(code) ? ChrUConv2Lower(code) : ChrUConv2Upper(code);
    // Characters without another case are left out here, or an equal one would be visited a second
    // time at a lower weight.
    if (ChrUIsAlpha(code) && other_case != code)
      codes_.for_code(other_case, [&](int wanted) { visit({{wanted, wanted + 1}, {read, read + 1}, kOtherCase}); });
    for (const Confusion& confusion : kConfusions) {
      const auto& [read_text, wanted_text] = confusion;
      if (!has_text(result_page_, read, result_.end, read_text)) continue;
      codes_.for_code(wanted_text[0], [&](int wanted) {
        if (!has_text(reference_page_, wanted, reference_.end, wanted_text)) return;
        visit({{wanted, wanted + static_cast<int>(wanted_text.size())},
               {read, read + static_cast<int>(read_text.size())},
               weight_of(confusion)});
      });
    }
  }

  // The pointer is good until extend appends to steps_, which may move them all.
  const Step* step_at(int wanted) const {
    const int step = reached_[wanted - reference_.start];
    return step == kNone ? nullptr : &steps_[step];
  }
  /// How many characters of the result lie between the one that the step is at and another.
  static int gap_before(int read, const Step& step) { return read - (step.match.result.start + 1); }
  /// Steps overlap none of those before them, so that it is enough to look at the last one.
  static bool overlap(const CharMatch& a, const CharMatch& b) {
    return a.reference.overlaps(b.reference) || a.result.overlaps(b.result);
  }

  /// What is left out on either side costs its length.
  Start best_before(const CharMatch& match) const {
    // With -1 a chain whose gaps use up its whole score still qualifies; below zero the match
    // begins a chain of its own.
    Start best{.score = -1};
    const int read = match.result.start;
    for (int wanted = match.reference.start - 1; wanted >= reference_.start; --wanted) {
      const Step* step = step_at(wanted);
      if (!step) continue;
      // The larger gap counts, not the sum: for cxt read where the reference has cat, the t finds
      // c with 10 points, one character left out on both sides, and goes on from 9 to reach 19.
      const int score = step->score - std::max(gap_before(read, *step), match.reference.start - 1 - wanted);
      if (score > best.score && !overlap(step->match, match)) best = {reached_[wanted - reference_.start], score};
      if (step->match.result.start == read - 1) break;
    }
    return best.step == kNone ? Start() : best;
  }

  /// Only text that nobody could read may be left out, and only in the reference.
  Start best_directly_before(const CharMatch& match) const {
    Start best{.score = -1};
    // Goes back past the character right before only while it meets unknown text: for abc against
    // a reference ab~c, the c finds b with 20 points, pays 1 for the ~ and reaches 29.
    for (int wanted = match.reference.start - 1; wanted >= reference_.start; --wanted) {
      const Step* step = step_at(wanted);
      const int score = step ? step->score - (match.reference.start - 1 - wanted) : 0;
      if (step && score > best.score && gap_before(match.result.start, *step) == 0)
        best = {reached_[wanted - reference_.start], score};
      if (reference_page_.chars[wanted].code != kUnknownText) break;
    }
    return best.step == kNone ? Start() : best;
  }

  /// Of the chains that reach a character of the reference, the one stays from which most can follow.
  void extend(const CharMatch& match, Start start) {
    const int score = start.score + match.weight;
    const Step* rival = step_at(match.reference.start);
    // The rival pays for the distance that it lies behind: with 20 points at result position 3, it
    // yields to a match at position 7 only if that has more than 17.
    if (rival && score <= rival->score - gap_before(match.result.start, *rival)) return;
    if (start.step != kNone) steps_[start.step].is_last = false;
    reached_[match.reference.start - reference_.start] = static_cast<int>(steps_.size());
    steps_.push_back({match, score, start.step});
  }

  CHAR_CHAIN best_chain() const {
    CHAR_CHAIN chain;
    int best = kNone;
    // Ties go to the chain whose last step begins earliest in the reference. Chains displaced from
    // reached_ are not considered unless a later step continues them.
    for (const int step : reached_) {
      if (step == kNone || !steps_[step].is_last || steps_[step].score <= chain.score) continue;
      best = step;
      chain.score = steps_[step].score;
    }
    for (; best != kNone; best = steps_[best].previous) {
      const Step& step = steps_[best];
      // The weight is the running score up to this link, not that of the single match, so the last
      // link carries the score of the chain.
      chain.links.push_back(
          {.owner_range = step.match.reference, .other_range = step.match.result, .weight = step.score});
    }
    std::ranges::reverse(chain.links);
    return chain;
  }

  const TEST_PAGE& reference_page_;
  const TEST_PAGE& result_page_;
  const CharRange reference_;
  const CharRange result_;
  const CodeIndex codes_;
  std::vector<int> reached_;  // by character of the reference: the step that begins with it
  std::vector<Step> steps_;
};

}  // namespace

CHAR_CHAIN align_chars(const PAGE_PAIR& pages, CharRange reference, CharRange result) {
  return CharAligner(pages, reference, result).align();
}

CHAR_CHAIN align_chars_strict(const PAGE_PAIR& pages, CharRange reference, CharRange result) {
  return CharAligner(pages, reference, result).align_strictly();
}

void rank_line_candidates(const PAGE_PAIR& pages, DIFF_SPAN& reference_line, SpanList& result_lines) {
  const int length = reference_line.range.length();
  // An equal line would score 10 * length. For 20 characters, a score of 20 or less is ignored,
  // all lines from 60 up are kept, and below that only the best one.
  const int limit = 3 * length;
  for (DIFF_SPAN& line : result_lines) {
    if (line.state != MatchState::unmatched) continue;
    const int score = align_chars(pages, reference_line.range, line.range).score;
    const auto& ranked = reference_line.links;
    if (score > length && (score >= limit || ranked.empty() || score > ranked.back().weight))
      span_insert_link_ranked(reference_line, {&reference_line, &line, reference_line.range, line.range, score}, limit);
  }
}

}  // namespace tevk
