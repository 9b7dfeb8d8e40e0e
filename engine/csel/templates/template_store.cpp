/*
 * Keeps the templates in one list ordered by last use: storing and matching put a template at the
 * front, and room is made from the back. List nodes keep their place in memory, so a pointer or
 * reference to a template holds while others come, go or move, until that one itself is removed.
 * Numbers come from a running counter that clearing and renumbering start anew. Lookups by number
 * and the search for the closest template leave the order as it is.
 */
#include "engine/csel/templates/template_store.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <list>
#include <numeric>

namespace tevk {
namespace {

std::list<STPM_TEMPLATE> templates;
int last_number = 0;

constexpr int kMostNumbers = 32767;
// 32766 gives 32767, and 32767 gives 1, so 0 is never handed out.
int number_after(int number) { return number % kMostNumbers + 1; }

/// The first one stays.
void make_room() {
  constexpr std::size_t kMostBytes = 307200;
  std::size_t bytes = 0;
  for (const STPM_TEMPLATE& stored : templates) bytes += stored.byte_count();
  // Walks from the back and needs at least one template. erase answers the element behind the
  // erased one, so the next step back reaches the one before it. Permanent templates and the first
  // are passed over, so the total may stay above the limit.
  for (auto next = templates.end(); bytes > kMostBytes && --next != templates.begin();) {
    if (next->kind == TemplateKind::permanent) continue;
    bytes -= next->byte_count();
    next = templates.erase(next);
  }
}

}  // namespace

STPM_TEMPLATE& stpm_store_template(STPM_TEMPLATE made, int number) {
  // A number told by the caller leaves the counter as it is.
  made.number = static_cast<uint16_t>(number < 1 ? stpm_next_number() : number);
  templates.push_front(std::move(made));
  make_room();
  return templates.front();
}

void stpm_remove_template(const STPM_TEMPLATE& stored) {
  templates.remove_if([&](const STPM_TEMPLATE& other) { return &other == &stored; });
}

void stpm_clear_templates() {
  templates.clear();
  last_number = 0;
}

int stpm_template_count() { return static_cast<int>(templates.size()); }

STPM_TEMPLATE* stpm_find_match(const STPM_TEMPLATE& letter) {
  const auto found = std::ranges::find_if(templates, [&](const STPM_TEMPLATE& known) { return letter.matches(known); });
  if (found == templates.end()) return nullptr;
  // Stops at 65535, as a wrap to 0 would let stpm_purge_rare drop a much used template.
  if (found->use_count < std::numeric_limits<uint16_t>::max()) ++found->use_count;
  templates.splice(templates.begin(), templates, found);
  return &templates.front();
}

STPM_TEMPLATE* stpm_find_by_number(int number) {
  const auto found = std::ranges::find(templates, number, &STPM_TEMPLATE::number);
  return number < 1 || found == templates.end() ? nullptr : &*found;
}

ClosestTemplate stpm_closest_template(const STPM_TEMPLATE& letter) {
  ClosestTemplate closest;
  for (const STPM_TEMPLATE& known : templates) {
    if (!letter.has_size_of(known)) continue;
    const int stray = letter.stray_pixels(known), missing = letter.missing_pixels(known);
    const int known_stray = known.stray_pixels(letter), known_missing = known.missing_pixels(letter);
    int score;
    // The letter lies within what known may cover, and known has all that the letter's kind must
    // have, so the letter is the thinner one. With 2 missing and 3 known_stray the score is -5.
    if (stray == 0 && known_missing == 0) {
      score = -(missing + known_stray);
    } else if (missing == 0 && known_stray == 0) {
      score = stray + known_missing;
    } else {
      continue;
    }
    // On a tie the one nearer the front stays.
    if (!closest.found || std::abs(score) < std::abs(closest.score)) closest = {&known, score};
  }
  return closest;
}

int stpm_next_number() { return last_number = number_after(last_number); }
int stpm_current_number() { return last_number; }

int stpm_renumber() {
  last_number = 0;
  for (STPM_TEMPLATE& stored : templates) stored.number = static_cast<uint16_t>(stpm_next_number());
  return last_number;
}

void stpm_purge_rare() {
  templates.remove_if([](const STPM_TEMPLATE& stored) { return stored.use_count < 2; });
}
void stpm_purge_transient() {
  templates.remove_if([](const STPM_TEMPLATE& stored) { return stored.kind != TemplateKind::permanent; });
}
void stpm_purge_permanent() {
  templates.remove_if([](const STPM_TEMPLATE& stored) { return stored.kind == TemplateKind::permanent; });
}
void stpm_mark_all() {
  for (STPM_TEMPLATE& stored : templates) stored.marked = true;
}

std::optional<std::span<uint8_t>> stpm_extra_area_by_number(int number) {
  STPM_TEMPLATE* const stored = stpm_find_by_number(number);
  if (!stored || stored->kind != TemplateKind::permanent) return {};
  return stpm_extra_area(*stored);
}

uint32_t stpm_checksum() {
  return std::accumulate(templates.begin(), templates.end(), 0U,
                         [](uint32_t sum, const STPM_TEMPLATE& stored) { return sum + stored.checksum(); });
}

}  // namespace tevk
