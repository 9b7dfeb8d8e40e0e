/*
 * Fills the slots of the shared classifier set, which are indexed by choice source, with the
 * plugin that each source's own function returns. Slots of sources not named here are left alone.
 */
#include "engine/face/classifier_plugins.h"

#include "engine/csel/amm/amm_source.h"
#include "engine/csel/csel_source.h"
#include "engine/csel/templates/template_slot.h"
#include "engine/fwx/fwx_source.h"
#include "engine/recog/classifier_set.h"
#include "engine/sisits/sisits_source.h"

namespace tevk {

void plug_in_classifiers() {
  using enum CHOICE_SOURCE;
  CLASSIFIER_SET& set = class_mgr();
  set.plugin(CSEL) = csel_plugin();
  set.plugin(PCC) = pcc_plugin();
  set.plugin(SISITS) = sisits_plugin();
  set.plugin(FWX) = fwx_plugin();
  set.plugin(STPM) = stpm_plugin();
  set.plugin(AMM) = amm_plugin();
  set.plugin(PDF) = pdf_plugin();
}

}  // namespace tevk
