/*
 * Reuses earlier results through two kinds of memory in the engine state. The quick table has an
 * entry for each of the 4096 patterns of dark parts, and a lookup there also compares size and
 * zone masks before it decides or proposes. The lists of recent prototypes hold the latest in
 * front: a hit moves there, and the last one falls off when a list is full. Searching the lists
 * needs `work.steps`, which must be set up before. Stores do nothing unless `csel_quick_cache` is
 * set.
 */
#include "engine/csel/recent_glyphs.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <numeric>
#include <string_view>

#include "engine/model/groups/choice.h"
#include "engine/params/recog.h"

namespace tevk {
namespace {

constexpr int kKeyBits = 12;

using ZoneMask = std::bitset<kZoneCount>;

template <class Test>
ZoneMask zones_that(const GlyphZones& zones, Test test) {
  ZoneMask mask;
  for (int i = 0; i < kZoneCount; ++i) mask[i] = test(zones[i]);
  return mask;
}
ZoneMask dark_zones(const GlyphZones& zones) {
  return zones_that(zones, [](int zone) { return zone >= 25; });
}
ZoneMask clear_zones(const GlyphZones& zones) {
  return zones_that(zones, [](int zone) { return zone < 10 || zone >= 40; });
}

/// Differing zones must be doubtful in both.
bool csel_quick_masks_match(const GlyphZones& zones, const CSEL_QUICK_ENTRY& entry) {
  // Dark starts at 25, and 10 to 39 is doubtful. Zones of 20 and 30 differ but are doubtful in
  // both, which passes; 5 against 30 fails, as 5 is clear.
  return ((dark_zones(zones) ^ entry.dark) & (clear_zones(zones) | entry.clear)).none();
}

/// Too plain a shape to be known by it.
bool csel_quick_special(uint16_t code) {
  return code < 128 && std::string_view("()*,-./I[]il").find(static_cast<char>(code)) != std::string_view::npos;
}

/// The first that the test accepts is the latest from now on; null for none.
template <class Test>
const CSEL_RECENT* find_again(std::vector<CSEL_RECENT>& recent, Test test) {
  const auto found = std::ranges::find_if(recent, test);
  if (found == recent.end()) return nullptr;
  // Moves the one found to the front and keeps the order of the others. The pointer holds only
  // until the list changes again.
  std::rotate(recent.begin(), found, found + 1);
  return recent.data();
}

void put_first(std::vector<CSEL_RECENT>& recent, std::size_t most, const CSEL_RECENT& latest) {
  recent.insert(recent.begin(), latest);
  if (recent.size() > most) recent.pop_back();
}

}  // namespace

uint16_t csel_quick_key(const GlyphZones& zones) {
  uint16_t key = 0;
  for (int row = 0; row < kZoneRows; row += 2) {
    const auto ink = [&](int first, int columns) {
      const auto upper = zones.begin() + row * kZoneColumns + first, lower = upper + kZoneColumns;
      return std::accumulate(upper, upper + columns, 0) + std::accumulate(lower, lower + columns, 0);
    };
    // Each limit is an average of 30 a zone: four zones in the outer parts, two in the middle. If
    // only the outer parts of rows 2 and 3 are dark, that gives 5, shifted by 3 to 40.
    const int dark = (ink(0, 2) >= 120) | (ink(2, 1) >= 60) << 1 | (ink(3, 2) >= 120) << 2;
    key |= static_cast<uint16_t>(dark << row / 2 * 3);
  }
  return key;
}

bool csel_quick_lookup(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state) {
  if (state.quick_entries.empty()) return false;
  const GlyphZones& zones = work.features.zones;
  const CSEL_QUICK_ENTRY& entry = state.quick_entries[csel_quick_key(zones)];
  if (!entry.valid) return false;
  // Set before the tests below, so that a failed lookup still leaves the class as a hint.
  work.quick_class = entry.code_class;
  const uint16_t code = state.classes().codes[entry.code_class];
  // Whole division: 12 at scale 1, 2 at scale 5, and 0 above 12, where sizes must be equal.
  const int tolerance = 12 / state.scale;
  const bool same_size =
      std::abs(work.glyph.height - entry.height) <= tolerance && std::abs(work.glyph.width - entry.width) <= tolerance;
  if (!same_size || entry.conflict || !entry.single || csel_quick_special(code) ||
      !csel_quick_masks_match(zones, entry))
    return false;
  work.stage = entry.band == 0 ? CselStage::quick_cache : CselStage::quick_candidate;
  if (entry.band == 0) {
    work.decision = code;
  } else {
    work.candidates.assign(1, {code, entry.band});
  }
  work.may_be_joined = entry.may_be_joined;
  return true;
}

void csel_quick_store(const CSEL_WORK_RECORD& work, const CSEL_LIST& answer, CSEL_ENGINE_STATE& state) {
  constexpr int kMostDoubtful = 3;
  if (!csel_quick_cache) return;
  state.quick_entries.resize(1 << kKeyBits);
  const GlyphZones& zones = work.features.zones;
  CSEL_QUICK_ENTRY& entry = state.quick_entries[csel_quick_key(zones)];
  const CselClasses& classes = state.classes();
  const uint8_t code_class = classes.class_of(answer.entries[0].code);
  const int band = answer.entries[0].distance;
  const bool is_english = state.language == 0 || state.language == 3;
  if (code_class == kNoClass || (!is_english && !entry.valid && band > kMostDoubtful)) return;
  if (entry.valid) {
    const bool is_special = csel_quick_special(classes.codes[code_class]);
    if (band > entry.band || (is_special && !csel_quick_special(classes.codes[entry.code_class]))) return;
    // Another class that comes at least as near marks the entry: the first class stays, but
    // lookups no longer decide by it. The mark is carried over below when the entry is renewed.
    entry.conflict |= code_class != entry.code_class;
    if (code_class != entry.code_class) return;
  }
  // The join code stands last and isn't a rival: two entries, one of them the join, still count as
  // single. The answer must hold at least one entry here.
  const bool joined = answer.entries[answer.count - 1].code == kJoinCode;
  entry = {.clear = clear_zones(zones),
           .dark = dark_zones(zones),
           .height = work.glyph.height,
           .width = work.glyph.width,
           .band = band,
           .code_class = code_class,
           .valid = true,
           .conflict = entry.conflict,
           .single = answer.count - joined == 1,
           .may_be_joined = joined};
}

void csel_recent_find_zone(CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  if (state.recent.empty()) return;
  const uint16_t key = csel_quick_key(work.features.zones);
  const CSEL_RECENT* const found = find_again(state.recent, [&](const CSEL_RECENT& recent) {
    const auto [least, greatest] = state.classes().aspects[state.classes().class_of(recent.code)];
    // The keys may differ in one part of the twelve. The cheap tests stand first, so that fewer
    // prototypes are measured.
    return std::popcount(static_cast<uint16_t>(key ^ recent.quick_key)) <= 1 && work.aspect_percent >= least &&
           work.aspect_percent <= greatest && csel_proto_within(work.steps, recent.prototype, recent.threshold);
  });
  if (!found) return;
  work.decision = found->code;
  work.stage = CselStage::recent_in_zone;
}

void csel_recent_store(const CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  // A glyph that was decided from the list has another stage, so its prototype isn't stored twice.
  if (!csel_quick_cache || work.stage != CselStage::prototype) return;
  const CselClasses& classes = state.classes();
  const auto prototypes = classes.prototypes.prototypes(classes.class_of(work.decision));
  std::vector<int16_t> thresholds;
  // These are the bounds of a sure match in the table: a negated threshold of -640 and an
  // adjustment of 128 give 512, or 8 squares.
  for (const CSEL_LIMITS& limits : classes.prototypes.limits(classes.class_of(work.decision)))
    thresholds.push_back(static_cast<int16_t>(-(limits.adjustment + limits.negated_threshold)));
  const CSEL_PROTOTYPE* const matched = csel_proto_first_match(work.steps, prototypes, thresholds);
  // The bounds are rounded after the adjustment here but before it in the table, so a glyph at the
  // very edge may match none.
  if (!matched) return;
  const int16_t threshold = thresholds[matched - prototypes.data()];
  put_first(state.recent, 90, {work.decision, threshold, *matched, csel_quick_key(work.features.zones)});
}

uint16_t csel_recent_find(const CSEL_WORK_RECORD& work, CSEL_ENGINE_STATE& state) {
  const CSEL_RECENT* const found = find_again(state.recent_capitals, [&](const CSEL_RECENT& recent) {
    return csel_proto_within(work.steps, recent.prototype, recent.threshold);
  });
  return found ? found->code : kNoCode;
}

void csel_recent_store_capital(const CSEL_WORK_RECORD& work, uint16_t code, const CSEL_PROTOTYPE& matched,
                               int16_t threshold, CSEL_ENGINE_STATE& state) {
  if (!csel_quick_cache) return;
  put_first(state.recent_capitals, 10, {code, threshold, matched, csel_quick_key(work.features.zones)});
}

}  // namespace tevk
