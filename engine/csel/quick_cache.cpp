/*
 * Remembers the outcome of a search among the classes in a table of 4096 slots, which the whole
 * program shares. A lookup hashes the glyph's zone steps to a slot and compares the whole
 * question; on a miss it leaves the question there, and `csel_quick_store` later adds the answer.
 * So a store must follow the lookup of the same glyph, with no other lookup in between.
 */
#include "engine/csel/quick_cache.h"

#include <algorithm>
#include <bit>

namespace tevk {
namespace {

/// All that the search among the classes looks at: glyphs that agree in it get the same answer.
struct SearchQuestion {
  GlyphZones zone_steps{};
  uint8_t aspect = 0;
  bool strict = false;
  GlyphPlace place;
  int aspect_percent = 0;
  int code_count = 0;
  decltype(CSEL_FEATURES::codes) codes{};
  ClassSet untried;

  bool operator==(const SearchQuestion&) const = default;
};

struct QuickEntry {
  int period = 0;  // when it was stored; 0 for never
  SearchQuestion question;
  uint16_t decision = kNoCode;
  bool may_be_joined = false;
  std::vector<CSEL_CANDIDATE> candidates;
};

constexpr int kKeyBits = 12;
std::array<QuickEntry, 1 << kKeyBits> quick_entries;
// Starts at 1, as untouched entries have period 0 and mustn't count.
int current_period = 1;  // from one reset to the next; older entries don't count

SearchQuestion question_of(const CSEL_WORK_RECORD& work) {
  SearchQuestion question{.aspect = work.features.aspect,
                          .strict = work.glyph.strict,
                          .place = work.place,
                          .aspect_percent = work.aspect_percent,
                          .code_count = work.features.code_count,
                          .codes = work.features.codes,
                          .untried = work.untried};
  std::ranges::transform(work.features.zones, question.zone_steps.begin(), csel_zone_step);
  return question;
}

uint16_t csel_quick_key(const GlyphZones& zone_steps) {
  uint64_t key = 0;
  for (const uint64_t word : std::bit_cast<std::array<uint64_t, kZoneCount / 8>>(zone_steps))
    key = (std::rotl(key, 5) ^ word) * 0x9E3779B97F4A7C15;
  return static_cast<uint16_t>(key >> (64 - kKeyBits));
}

}  // namespace

void csel_quick_reset() { ++current_period; }

bool csel_quick_lookup(CSEL_WORK_RECORD& work) {
  const SearchQuestion question = question_of(work);
  work.quick_key = csel_quick_key(question.zone_steps);
  QuickEntry& entry = quick_entries[work.quick_key];
  // Different shapes may share a key, so the question decides, not the key.
  if (entry.period == current_period && entry.question == question) {
    // A search that ended without a decision is an answer too, and its candidates are handed back.
    work.stage = entry.decision ? CselStage::quick_cache : CselStage::quick_candidate;
    work.decision = entry.decision;
    work.candidates = entry.candidates;
    work.may_be_joined = entry.may_be_joined;
    return true;
  }
  // The old answer doesn't belong to the new question: 0 keeps it from being found until a store
  // completes the entry.
  entry.period = 0;
  entry.question = question;
  return false;
}

void csel_quick_store(const CSEL_WORK_RECORD& work) {
  QuickEntry& entry = quick_entries[work.quick_key];
  entry.period = current_period;
  entry.decision = work.decision;
  entry.candidates = work.candidates;
  entry.may_be_joined = work.may_be_joined;
}

}  // namespace tevk
