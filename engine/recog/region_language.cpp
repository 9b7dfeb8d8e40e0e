#include "engine/recog/region_language.h"

#include "engine/model/codes/page_languages.h"
#include "engine/model/regions/region.h"
#include "engine/recog/language_setup.h"

namespace tevk {

void use_region_language(POLY_REGN& region) {
  const std::span<const uint32_t> enabled = enabled_languages();
  if (region.language == kLanguageUnset && enabled.size() == 1) region.language = static_cast<int32_t>(enabled.front());
  set_recognition_language(region.language);
}

}  // namespace tevk
