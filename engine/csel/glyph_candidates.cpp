/*
 * Makes the answer for a glyph from its work record. csel_build_candidates rewrites the record's
 * candidates in place: it translates their codes for the content, adds the look-alikes of 'l',
 * puts back what doesn't fit the line, sorts, prunes and copies the rest into the list, perhaps
 * with kJoinCode at the end. Pruning takes the first candidate for the best, so it has to follow
 * the sort. csel_add_case_alikes widens a finished list, and size_deviation measures lean on its
 * own.
 */
#include "engine/csel/glyph_candidates.h"

#include <algorithm>
#include <string_view>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/choice.h"

namespace tevk {
namespace {

constexpr int kRejectDistance = 255;

/// The tables hold 'l', 'I' and '1' as one.
void cand_expand_alts(std::vector<CSEL_CANDIDATE>& candidates, const CSEL_ENGINE_STATE& state) {
  // Comes before the search for 'l', which must see the codes as this content reads them.
  for (CSEL_CANDIDATE& candidate : candidates) candidate.code = state.classes().code_in(state.content, candidate.code);
  const auto l = std::ranges::find(candidates, 'l', &CSEL_CANDIDATE::code);
  if (l == candidates.end()) return;
  // Copied first, as an insertion may move the vector's elements and leave `l` dangling. The
  // look-alikes get the same band and stand right behind 'l', an order that the stable sort keeps.
  const int band = l->band;
  const auto I = candidates.insert(l + 1, {'I', band});
  if (state.content == CselContent::general) candidates.insert(I + 1, {'1', band});
}

/// Puts characters back that stand elsewhere on a line.
void cand_penalise_accent_class(std::vector<CSEL_CANDIDATE>& candidates, const GlyphSample& glyph) {
  const GlyphLineFit place = csel_line_fit(glyph);
  if (!place.top) return;
  // A band of 40 becomes 120, and 90 stops at 255. A band of 0 stays 0, so a sure candidate isn't
  // put back.
  for (CSEL_CANDIDATE& candidate : candidates)
    if (!code_fits_lines(candidate.code, place)) candidate.band = std::min(3 * candidate.band, 255);
}

/// Keeps those that are hardly farther than the best one, and the next after them.
void cand_prune(std::vector<CSEL_CANDIDATE>& candidates, bool node_accepted) {
  // A best band of 10 gives 10 * 15 / 10 + 6 = 21. When a node was accepted, its classes stay
  // together up to the reject distance. There must be at least one candidate.
  const int limit = node_accepted ? kRejectDistance : candidates[0].band * 15 / 10 + 6;
  const auto is_far = [&](const CSEL_CANDIDATE& candidate) { return candidate.band >= limit; };
  auto last = std::find_if(candidates.begin() + 1, candidates.end(), is_far);
  if (last == candidates.end()) return;
  // Keeps the first far one too, so that a best candidate far ahead of the others still has an
  // alternative.
  ++last;
  // The bar of an 'e' is lost easily.
  const auto e = std::ranges::find(last, candidates.end(), 'e', &CSEL_CANDIDATE::code);
  // With a limit of 21, an 'e' below 34 is kept behind a best 'c', though nearer candidates
  // between them are dropped.
  const bool keeps_e = candidates[0].code == 'c' && e != candidates.end() && e->band < limit + 13;
  if (keeps_e) *last++ = *e;
  candidates.erase(last, candidates.end());
}

/// Whether the glyph's shape makes it likely that it is a part of a character.
bool should_add_join_marker(const CSEL_LIST& list, const CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  if (work.glyph.strict) return false;
  if (work.may_be_joined) return true;
  const int aspect = work.aspect_percent;
  // The list must hold its first entry by now.
  const int distance = list.entries[0].distance;
  // Less than 39 high for 100 wide is too flat for most single characters, whatever the distance.
  if (aspect < 39 || (distance > 50 && aspect < 180)) return true;

  const bool is_short = work.glyph.height < state.x_height;
  if (aspect > (is_short ? 80 : 180)) return false;
  const int wider = work.glyph.width - state.wide_letter_width;
  if (wider > (is_short ? 2 : 5) && (distance > 5 || wider > 10)) return true;
  // The flatter the glyph, the smaller the distance that is enough. At an aspect of 60, a short
  // one needs more than 45 - 27 = 18; at 100, a tall one needs more than 28 - 11 = 17.
  return distance > (is_short ? aspect * 3 / 4 - 27 : aspect * 2 / 7 - 11);
}

void add_entry(CSEL_LIST& list, uint16_t code, int distance) {
  // Doesn't check for room: the callers see to it that fewer than ten entries are in the list.
  list.entries[list.count++] = {code, static_cast<uint8_t>(std::min(distance, 255))};
}

// Holds in one direction only: 'o' brings 'O' and '0', but 'O' brings just '0'.
struct SameShape {
  char16_t character;
  std::u16string_view others;
};
constexpr SameShape kSameShapes[] = {
    {u'-', u"_"}, {u'0', u"O"}, {u'O', u"0"}, {u'o', u"O0"}, {u'1', u"Il"}, {u'I', u"1l"}, {u'l', u"1I"}, {u'<', u"‹"},
    {u'>', u"›"}, {u'c', u"C"}, {u'j', u"J"}, {u'm', u"M"},  {u'p', u"P"},  {u's', u"S"},  {u'u', u"U"},  {u'v', u"V"},
    {u'w', u"W"}, {u'x', u"X"}, {u'y', u"Y"}, {u'z', u"Z"},  {u'i', u"¡"},  {u'ø', u"Ø"},  {u'ö', u"Ö"},  {u'ç', u"Ç"},
    {u'î', u"Î"}, {u'ï', u"Ï"}, {u'ô', u"Ô"}, {u'ú', u"Ú"},  {u'û', u"Û"},  {u'ü', u"Ü"},
};

/// The lean of a letter: what is usual for it, and the unit to measure by.
struct LeanNorm {
  int offset, divisor;
};
constexpr LeanNorm kDigitNorms[] = {{1159, 1996}, {1087, 3720}, {1684, 2100}, {1055, 2508}, {621, 1769},
                                    {627, 2527},  {354, 1270},  {2292, 1595}, {957, 1944},  {602, 1433}};
constexpr LeanNorm kCapitalNorms[] = {{228, 1104}, {543, 1802},  {974, 1481},  {809, 1509},  {834, 2139},  {2124, 1532},
                                      {-48, 1323}, {656, 1378},  {1423, 3517}, {2952, 1542}, {118, 1383},  {-792, 1703},
                                      {269, 1231}, {-460, 1616}, {669, 790},   {2577, 1606}, {-270, 1047}, {408, 1924},
                                      {26, 1754},  {741, 1464},  {610, 1437},  {332, 1046},  {177, 769},   {148, 1124},
                                      {341, 1124}, {2119, 1594}};
constexpr LeanNorm kSmallNorms[] = {{753, 1358},  {-847, 1525},  {1339, 1944}, {2255, 1739}, {1443, 1948}, {2500, 1938},
                                    {1128, 1585}, {-1523, 1188}, {1543, 3548}, {1936, 2591}, {-595, 1371}, {1726, 4733},
                                    {-167, 425},  {0, 1021},     {791, 1309},  {2339, 1641}, {-631, 1691}, {2262, 1003},
                                    {-21, 1330},  {902, 3954},   {-114, 1022}, {337, 1141},  {183, 625},   {506, 1736},
                                    {1756, 1207}, {1547, 1499}};
// lean_norm finds a row by the letter's distance from 'A' or 'a', so a missing row would shift the
// letters after it.
static_assert(std::size(kCapitalNorms) == 26 && std::size(kSmallNorms) == 26);

LeanNorm lean_norm(uint16_t code) {
  if (code >= '0' && code <= '9') return kDigitNorms[code - '0'];
  if (code >= 'A' && code <= 'Z') return kCapitalNorms[code - 'A'];
  if (code >= 'a' && code <= 'z') return kSmallNorms[code - 'a'];
  // So large an offset that other codes come out far below 0 for each class from 0 to 15.
  return {10000, 1000};
}

}  // namespace

CSEL_LIST csel_build_candidates(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  CSEL_LIST list;
  std::vector<CSEL_CANDIDATE>& candidates = work.candidates;
  // A decision replaces whatever candidates were gathered, and its band of 0 makes it the best.
  if (work.decision) candidates.assign(1, {work.decision, 0});
  if (candidates.empty()) {
    add_entry(list, kRejectCode, kRejectDistance);
  } else {
    cand_expand_alts(candidates, state);
    // Only a strict glyph is known to fit its line, and a lone candidate has none to fall behind.
    if (work.glyph.strict && candidates.size() > 1) cand_penalise_accent_class(candidates, work.glyph);
    if (candidates.size() > 1) std::ranges::stable_sort(candidates, {}, &CSEL_CANDIDATE::band);
    cand_prune(candidates, work.node_accepted);
    for (const CSEL_CANDIDATE& candidate : candidates)
      if (list.count < static_cast<int>(list.entries.size())) add_entry(list, candidate.code, candidate.band);
    if (should_add_join_marker(list, work, state)) {
      // In a full list the last entry gives way to the join code, which ranks one step behind the
      // entry before it.
      list.count = std::min<int>(list.count, list.entries.size() - 1);
      add_entry(list, kJoinCode, list.entries[list.count - 1].distance + 1);
    }
  }
  return list;
}

void csel_add_case_alikes(CSEL_LIST& list) {
  constexpr int kMost = 9;
  // Taken before the loop, so that added codes don't bring in look-alikes of their own. They go to
  // the end with the distance of their model, so the list may no longer be in order of distance.
  const int count = list.count;
  for (int i = 0; i < count; ++i) {
    const CSEL_ENTRY entry = list.entries[i];
    const std::u16string_view text = engine_code_text(entry.code);
    const auto shape = std::ranges::find(kSameShapes, text[0], &SameShape::character);
    if (text.size() > 1 || shape == std::end(kSameShapes)) continue;
    for (const char16_t other : shape->others) {
      const uint16_t code = engine_code_of(other);
      const auto listed = std::span(list.entries).first(list.count);
      if (list.count < kMost && std::ranges::find(listed, code, &CSEL_ENTRY::code) == listed.end())
        list.entries[list.count++] = {code, entry.distance};
    }
  }
}

int size_deviation(int discriminant_class, uint16_t code) {
  const auto [offset, divisor] = lean_norm(code);
  // In 256ths of the letter's unit. For 'a', class 8 gives (4096 - 753 - 2856) * 256 / 1358 = 91,
  // and class 7 gives -4, so its usual lean lies near class 7.
  return (discriminant_class * 512 - offset - 2856) * 256 / divisor;
}

}  // namespace tevk
