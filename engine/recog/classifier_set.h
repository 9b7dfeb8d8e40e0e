#pragma once
// The classifiers of the engine, each in the slot that has the number of its source.
#include <array>
#include <optional>
#include <span>

#include "engine/model/groups/known_letters.h"
#include "engine/slots/classifier_slot.h"
#include "engine/slots/slot_run.h"

namespace tevk {

class POLY_REGN;
struct LETTER;

class CLASSIFIER_SET {
 public:
  static constexpr int kSlotCount = 16;

  CLASSIFIER_SLOT& operator[](CHOICE_SOURCE source) { return slots[static_cast<std::size_t>(source)]; }
  /// What there is to register. Programs that know the letters of a page can enter a classifier as GTRUTH.
  ClassifierPlugin& plugin(CHOICE_SOURCE source) { return plugins_[static_cast<std::size_t>(source)]; }

  std::array<CLASSIFIER_SLOT, kSlotCount> slots;
  KNOWN_LETTERS known_letters;  // of the page; they can stand in for FWX
  bool ready = false;           // all classifiers are registered for the page

 private:
  std::array<ClassifierPlugin, kSlotCount> plugins_;
};

/// The one set of the process.
CLASSIFIER_SET& class_mgr();

// These answer the slot that zone location and the choppers ask: mostly that of CSEL, FWX for some scripts.
int classifier_set_register_primary(const ClassifierSetup& setup);
/// For a page that brings its letters along.
int classifier_set_register_pdf(const ClassifierSetup& setup, std::span<const LETTER> letters);
void classifier_set_register_all(const ClassifierSetup& setup);
/// Tells all classifiers that a new page begins, and its languages.
void classifier_set_reopen_all(std::span<const uint32_t> languages);
void classifier_set_set_languages(std::span<const uint32_t> languages);
/// Also tells them their debug flags.
void classifier_set_set_resolution(int resolution);
/// Sets the classifiers' debug flags, with `common` in all of them.
void classifier_set_set_debug_flags(uint32_t common = 0);
// These tell one classifier a thing, and leave all else as it is. False when it can't work.
bool slot_set_resolution(CLASSIFIER_SLOT& slot, int resolution);
bool slot_set_extra(CLASSIFIER_SLOT& slot, const void* extra);
/// Null for no classifier, or one that isn't loaded.
CLASSIFIER_SLOT* classifier_set_slot(std::optional<int> index);
/// Whether several threads may ask all that are on.
bool classifier_set_takes_threads();
void classifier_set_close_amm();
void classifier_set_shutdown();
void classifier_set_shutdown_pdf();

/// What a classifier is shown of a result in its region.
SlotRun classifier_set_run(CHAR_RESULT& result, int font_id, POLY_REGN& region);
/// Lets a classifier take part, if it is on.
void classifier_set_ask(CHOICE_SOURCE source, const SlotRun& run);

/// Takes over the letters that are known of the page; none clears them.
void classifier_set_set_code_list(std::span<const LETTER> letters);

/// Teaches the classifiers that adapt to the page.
void adaptive_slots_learn(const ClassifierInput& input, const CHOICE& choice);
void adaptive_slots_update_groups();

}  // namespace tevk
