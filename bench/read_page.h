#pragma once
// Reading a page as hosts do.
#include "engine/face/exports.h"
#include "host/page/letter.h"
#include "host/page/page.h"

/// False when the page has no zones, or can't be read.
inline bool read_page(tevk::CPage& page, tevk::CLetterCont& letters) {
  return tevk::LocateVornaZones(&page, tevk::kAutomaticDescriptor, 0, nullptr, nullptr) == 0 &&
         tevk::VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr) == 0;
}
