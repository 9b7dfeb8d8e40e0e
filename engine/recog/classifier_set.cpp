#include "engine/recog/classifier_set.h"

namespace tevk {

CLASSIFIER_SET& class_mgr() {
  static CLASSIFIER_SET set;
  return set;
}

int classifier_set_register_primary(const ClassifierSetup&) { return static_cast<int>(CHOICE_SOURCE::CSEL); }
int classifier_set_register_pdf(const ClassifierSetup&, std::span<const LETTER>) {
  return static_cast<int>(CHOICE_SOURCE::PDF);
}
void classifier_set_register_all(const ClassifierSetup&) {}
void classifier_set_reopen_all() {}
void classifier_set_set_languages(std::span<const uint32_t>) {}
CLASSIFIER_SLOT* classifier_set_slot(std::optional<int>) { return nullptr; }
void classifier_set_close_amm() {}
void classifier_set_shutdown() {}
void classifier_set_shutdown_pdf() {}
void classifier_set_set_code_list(std::span<const LETTER>) {}
void adaptive_slots_learn(const ClassifierInput&, const CHOICE&) {}
void adaptive_slots_update_groups() {}

}  // namespace tevk
