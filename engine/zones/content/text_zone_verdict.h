#pragma once
#include "engine/zones/content/zone_check.h"

namespace tevk {

enum class TextVerdict {
  keep,
  examine,  // what stands around it decides
  noise,
  graphic,
};
/// Judges a text zone by its letters.
TextVerdict text_zone_verdict(const ZONE_CHECK_ENTRY& entry, const CPage& page);

}  // namespace tevk
