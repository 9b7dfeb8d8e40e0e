/*
 * Recognises a letter by its likeness to one already read, as a classifier plugin on top of the
 * template store. learn stores a letter with its code unless the store has a match, and classify
 * offers the code of the match as a choice. Both look up a template made from the image, and
 * either lookup counts as a use of what it finds. The store is emptied at close, and at open only
 * for a new page.
 */
#include "engine/csel/templates/template_slot.h"

#include <algorithm>

#include "engine/csel/templates/template_store.h"
#include "engine/model/groups/char_result.h"
#include "host/base/log.h"

namespace tevk {
namespace {

/// For the log: letters that were taught, and those that were known or not when they were asked for.
struct {
  int learnt = 0, found = 0, missed = 0;
  int templates = 0;  // after each round, added up
} counts;

uint32_t debug_flags = 0;  // the parts of a new template to print

bool is_readable(const PIXELS* image) {
  constexpr int kMostColumns = 191, kMostRows = 127;
  return image && !image->is_empty() && image->x_size() <= kMostColumns && image->y_size() <= kMostRows;
}

CHOICE_SOURCE open(const ClassifierSetup& setup) {
  if (setup.new_page) stpm_clear_templates();
  return CHOICE_SOURCE::STPM;
}

void learn(const ClassifierInput& input, const CHOICE& choice) {
  // Counts unreadable and already known letters too.
  ++counts.learnt;
  if (!is_readable(input.image)) return;
  STPM_TEMPLATE made(*input.image);
  if (stpm_find_match(made)) return;
  made.code = choice_code_at(choice, 0);
  made.top = static_cast<uint16_t>(input.result.box.top);
  made.left = static_cast<uint16_t>(input.result.box.left);
  const STPM_TEMPLATE& stored = stpm_store_template(std::move(made));
  constexpr uint32_t kAllParts = 15;
  if (debug_flags & kAllParts) stpm_dump_template(stored, static_cast<int>(debug_flags & kAllParts));
}

void classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  constexpr int kLeastSide = 3, kFarthest = 63;
  // The least side holds only here; learn also takes letters that are narrower.
  if (!is_readable(input.image) || std::min(input.image->x_size(), input.image->y_size()) < kLeastSide) return;
  const STPM_TEMPLATE* known = stpm_find_match(STPM_TEMPLATE(*input.image));
  ++(known ? counts.found : counts.missed);
  if (!known) return;
  // The match just made is already counted, so this is at least 1; 70 uses give 63.
  const int distance = std::min<int>(known->use_count, kFarthest);
  choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::STPM, distance, known->code)), choices);
}

void close() {
  constexpr int kTemplate = 68;
  // The trace goes by the number of stored templates, so it has to come before the clearing.
  for (int i = 0; i < stpm_template_count(); ++i) global_log.trace_point(kTemplate);
  global_log.logger("stpm: %d letters learnt, %d found, %d not; %d templates in all rounds\n", counts.learnt,
                    counts.found, counts.missed, counts.templates);
  counts = {};
  stpm_clear_templates();
}

}  // namespace

ClassifierPlugin stpm_plugin() {
  return {.open = open,
          .set_flags = [](uint32_t flags) { debug_flags = flags; },
          .update_groups = [] { counts.templates += stpm_template_count(); },
          .learn = learn,
          .classify = classify,
          .close = close};
}

}  // namespace tevk
