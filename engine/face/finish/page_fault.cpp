/*
 * Names the first break it meets: the letters' zone numbers must exist, never fall, and not belong
 * to a picture.
 */
#include "engine/face/finish/page_fault.h"

#include "host/page/page.h"

namespace tevk {

std::string page_fault(CPage& page) {
  int zone = 0;
  for (const LETTER& letter : page.GetLetters().GetText()) {
    // Comes first, as the number serves as an index below.
    if (letter.zone >= page.OCRZoneCount()) return "a letter's zone is gone";
    if (letter.zone < zone) return "letters don't follow their zones";
    if (page.OCRZone(letter.zone).type == WT_GRAPHIC) return "a picture has letters";
    zone = letter.zone;
  }
  return {};
}

}  // namespace tevk
