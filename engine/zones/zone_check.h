#pragma once
// What reading told about the zones of a page, and which of them are no text after all.
#include <cstdint>
#include <vector>

#include "host/base/geometry.h"
#include "host/page/letter.h"

namespace tevk {

class CPage;

enum class ZoneContent { text, table, graphic, noise, other };

struct ZONE_CHECK_ENTRY {
  int zone = 0;  // its place on the page
  ZoneContent content = ZoneContent::other;
  bool is_protected = false;  // stays as it is
  bool was_changed = false;   // the page's zone is to follow `content`
  tagRECT box;
  int64_t area = 0;
  std::vector<LETTER> letters;  // with spaces and line ends

  void change_to(ZoneContent to) {
    content = to;
    was_changed = true;
  }
};

using ZONE_CHECK = std::vector<ZONE_CHECK_ENTRY>;

ZONE_CHECK zone_check_gather(CPage& page);

enum class TextVerdict {
  keep,
  examine,  // what stands around it decides
  noise,
  graphic,
};
/// Judges a text zone by its letters.
TextVerdict text_zone_verdict(const ZONE_CHECK_ENTRY& entry, const CPage& page);
/// Judges a doubtful text zone by what stands around it: text, graphic or noise.
ZoneContent zone_neighbourhood_verdict(const ZONE_CHECK_ENTRY& entry, const ZONE_CHECK& zones, const CPage& page);
/// Makes graphics of the labels inside and around the drawings of a PDF page.
void pdf_text_zone_retype(ZONE_CHECK& zones, const CPage& page);

}  // namespace tevk
