#pragma once
// The letters that were learnt of a page, those that were met last first.
#include <optional>
#include <span>

#include "engine/csel/templates/page_template.h"

namespace tevk {

/// Gives it the next number if none is told. Those of the page that weren't met for longest make room.
STPM_TEMPLATE& stpm_store_template(STPM_TEMPLATE made, int number = 0);
void stpm_remove_template(const STPM_TEMPLATE& stored);
void stpm_clear_templates();
int stpm_template_count();

// Null when there is none.
/// The first one that the letter matches; it counts the match.
STPM_TEMPLATE* stpm_find_match(const STPM_TEMPLATE& letter);
STPM_TEMPLATE* stpm_find_by_number(int number);
struct ClosestTemplate {
  const STPM_TEMPLATE* found = nullptr;
  int score = 0;  // pixels that differ; below 0 when the letter is the thinner one
};
ClosestTemplate stpm_closest_template(const STPM_TEMPLATE& letter);

// Numbers run from 1 to 32767, and again.
int stpm_next_number();
int stpm_current_number();
/// Numbers all anew, from the first on; answers the last number.
int stpm_renumber();

/// Those that matched less than twice.
void stpm_purge_rare();
void stpm_purge_transient();
void stpm_purge_permanent();
void stpm_mark_all();

inline std::span<uint8_t> stpm_extra_area(STPM_TEMPLATE& stored) { return stored.extra_area; }
/// Of a permanent one.
std::optional<std::span<uint8_t>> stpm_extra_area_by_number(int number);
/// Of all that is stored.
uint32_t stpm_checksum();
inline void stpm_dump_template(const STPM_TEMPLATE& stored, int parts) { stored.dump(parts); }

}  // namespace tevk
