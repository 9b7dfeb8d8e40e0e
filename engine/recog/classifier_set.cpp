/*
 * Keeps the one set of classifier slots of the process and passes each request to the plugin in
 * the right slot. A slot is registered with its name, channel and plugin, opened with a setup,
 * asked through `classifier_set_ask` while it is on, and closed at shutdown. Changes of page,
 * languages or resolution go through the same opening call, with only the fields that matter
 * filled in. The slot for PDF is registered and shut down by itself and is left out when the
 * lasting slots are reopened.
 */
#include "engine/recog/classifier_set.h"

#include <algorithm>

#include "engine/model/codes/page_languages.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "host/text/languages.h"

namespace tevk {
namespace {

using enum CHOICE_SOURCE;

struct SlotPlan {
  CHOICE_SOURCE source;
  const char* name;
  ChannelId channel;
  // Null for a source without debug flags of its own, whose slot is then skipped when flags are
  // set.
  const INT_THRESHOLD* debug_flags = nullptr;
};
// In the order in which they are opened for a page.
constexpr SlotPlan kSlotPlans[] = {
    {CSEL, "csel", ChannelId::csel, &csel_debug_flags}, {PDF, "pdf", ChannelId::pdf},
    {PCC, "pcc", ChannelId::pcc, &pcc_debug_flags},     {FWX, "fwx", ChannelId::fwx, &fwx_debug_flags},
    {AMM, "amm", ChannelId::amm, &amm_debug_flags},     {SISITS, "sisits", ChannelId::sisits, &sisits_debug_flags},
    {STPM, "stpm", ChannelId::stpm, &stpm_debug_flags}, {GTRUTH, "pclass", ChannelId::pclass, &pclass_debug_flags},
};

/// The slots that live from page to page.
std::span<CLASSIFIER_SLOT> lasting_slots() {
  // This relies on PDF being numbered after GTRUTH; a source numbered between them would fall out
  // of the span.
  constexpr int kCount = static_cast<int>(GTRUTH) + 1;
  return std::span(class_mgr().slots).first<kCount>();
}

bool open_slot(CLASSIFIER_SLOT& slot, const ClassifierSetup& setup) {
  // A slot without a plugin keeps its old status and counts as a failure below.
  if (slot.loaded()) slot.status = slot.plugin.open(setup);
  return slot.loaded() && slot.status != UNKNOWN;
}

/// CSEL has no codes for the letters that Serbian and Macedonian have besides the Russian ones.
bool is_used(CHOICE_SOURCE source) {
  if (source == CSEL) return !ChrLanguagesHave(u'њ', enabled_languages());
  return source != PCC || vorna_uses_pcc;
}

void register_slot(const SlotPlan& plan, ClassifierSetup setup) {
  CLASSIFIER_SLOT& slot = class_mgr()[plan.source];
  slot.name = plan.name;
  slot.channel = &debug_channel(plan.channel);
  // A source that isn't used gets an empty plugin, which also removes one from an earlier
  // registration.
  slot.plugin = is_used(plan.source) ? class_mgr().plugin(plan.source) : ClassifierPlugin{};
  // `setup` is a copy, so the caller's stays as it was.
  setup.new_page = true;
  open_slot(slot, setup);
}

int register_source(CHOICE_SOURCE source, const ClassifierSetup& setup) {
  // Each source passed in must have an entry in the table, since the end of the table would be
  // dereferenced otherwise.
  register_slot(*std::ranges::find(kSlotPlans, source, &SlotPlan::source), setup);
  return static_cast<int>(source);
}

void shut_down(CLASSIFIER_SLOT& slot) {
  if (slot.loaded() && slot.plugin.close) slot.plugin.close();
  // Emptying the plugin keeps a second shutdown from closing it again.
  slot.plugin = {};
}

bool may_be(const CHAR_RESULT& result, char16_t code) {
  for (const CHOICE* choice : result.choices) {
    if (choice->codes[0] == code) return true;
  }
  return false;
}

}  // namespace

CLASSIFIER_SET& class_mgr() {
  static CLASSIFIER_SET set;
  return set;
}

int classifier_set_register_primary(const ClassifierSetup& setup) {
  // FWX also takes over when CSEL can't be used for the enabled languages.
  const bool fwx_first = special_language_enabled() && pparse_fwx_nonlatin;
  return register_source(is_used(CSEL) && !fwx_first ? CSEL : FWX, setup);
}

int classifier_set_register_pdf(const ClassifierSetup& setup, std::span<const LETTER> letters) {
  ClassifierSetup with_letters = setup;
  with_letters.letters = letters;
  return register_source(PDF, with_letters);
}

void classifier_set_register_all(const ClassifierSetup& setup) {
  for (const SlotPlan& plan : kSlotPlans) register_slot(plan, setup);
  // Set even if some slot failed to open; each slot has its own status for that.
  class_mgr().ready = true;
}

void classifier_set_reopen_all(std::span<const uint32_t> languages) {
  for (CLASSIFIER_SLOT& slot : lasting_slots()) open_slot(slot, {.languages = languages, .new_page = true});
}
void classifier_set_set_languages(std::span<const uint32_t> languages) {
  // Unlike a reopening, this doesn't announce a new page.
  for (CLASSIFIER_SLOT& slot : lasting_slots()) open_slot(slot, {.languages = languages});
}

void classifier_set_set_resolution(int resolution) {
  for (CLASSIFIER_SLOT& slot : lasting_slots()) slot_set_resolution(slot, resolution);
  // Thresholds that have changed since then take effect here too.
  classifier_set_set_debug_flags();
}
void classifier_set_set_debug_flags(uint32_t common) {
  for (const SlotPlan& plan : kSlotPlans) {
    // The flags are replaced, not added to, so a common flag from an earlier call falls away
    // unless it is passed again.
    if (plan.debug_flags) class_mgr()[plan.source].flags = static_cast<uint32_t>(int32_t{*plan.debug_flags}) | common;
  }
}
bool slot_set_resolution(CLASSIFIER_SLOT& slot, int resolution) { return open_slot(slot, {.resolution = resolution}); }
bool slot_set_extra(CLASSIFIER_SLOT& slot, const void* extra) { return open_slot(slot, {.extra = extra}); }

CLASSIFIER_SLOT* classifier_set_slot(std::optional<int> index) {
  // PDF has to be the last source for this bound to hold.
  if (!index || *index < 0 || *index > static_cast<int>(PDF)) return nullptr;
  CLASSIFIER_SLOT& slot = class_mgr().slots[*index];
  return slot.loaded() ? &slot : nullptr;
}

bool classifier_set_takes_threads() {
  // Slots that are off don't matter, so a set with none on takes threads.
  return std::ranges::none_of(class_mgr().slots,
                              [](const CLASSIFIER_SLOT& slot) { return slot.is_on() && !slot.plugin.takes_threads; });
}

void classifier_set_close_amm() {
  const CLASSIFIER_SLOT& slot = class_mgr()[AMM];
  // The plugin stays in its slot, unlike at a shutdown, so the slot can be opened again without
  // registering it.
  if (slot.is_on() && slot.plugin.close) slot.plugin.close();
}
void classifier_set_shutdown() {
  for (CLASSIFIER_SLOT& slot : lasting_slots()) shut_down(slot);
  class_mgr().ready = false;
}
void classifier_set_shutdown_pdf() { shut_down(class_mgr()[PDF]); }

SlotRun classifier_set_run(CHAR_RESULT& result, int font_id, POLY_REGN& region) {
  // The run only points into the result and the region, so both must outlive it.
  return {.result = &result, .font_id = font_id, .groups = &region.groups, .choices = &result.choices};
}
void classifier_set_ask(CHOICE_SOURCE source, const SlotRun& run) {
  CLASSIFIER_SLOT& slot = class_mgr()[source];
  // A slot that is off is skipped silently and the result simply gets no vote from it.
  if (slot.is_on()) classify_with_slot(slot, run);
}

void classifier_set_set_code_list(std::span<const LETTER> letters) {
  known_letters_load(class_mgr().known_letters, letters);
}

void adaptive_slots_learn(const ClassifierInput& input, const CHOICE& choice) {
  const CHAR_RESULT& result = input.result;
  // An 'l' isn't learned while any choice begins with 'ł', as a wrong sample would blur the two
  // for later readings.
  if (choice.codes[0] == u'l' && may_be(result, u'ł')) return;

  PIXELS image;
  ClassifierInput with_image = input;
  // The image is a local that is still empty here and gets filled in the loop. The pointer is
  // valid during this call only.
  with_image.image = &image;
  // Only a single group has one list of outlines that covers the whole result.
  with_image.outlines = result.group_count == 1 ? &result.first_group->outlines : nullptr;
  for (CHOICE_SOURCE source : {STPM, AMM}) {
    const CLASSIFIER_SLOT& slot = class_mgr()[source];
    if (!slot.is_on() || !slot.plugin.learn) continue;
    slot.tell_flags(result.box);
    // The image is cut out when the first slot wants to learn, and the second slot uses the same
    // one.
    if (image.is_empty()) image = page_records().cell_images.image_of(result, input.groups);
    slot.plugin.learn(with_image, choice);
  }
}

void adaptive_slots_update_groups() {
  for (CHOICE_SOURCE source : {STPM, AMM}) {
    const CLASSIFIER_SLOT& slot = class_mgr()[source];
    if (slot.is_on() && slot.plugin.update_groups) slot.plugin.update_groups();
  }
}

}  // namespace tevk
