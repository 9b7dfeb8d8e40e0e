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

/// Whether the user told what the zone holds.
bool zone_bound_to_fixed_user_zone(const CPage& page, int zone);
/// How far the parts of two zones that are nearest to each other are apart.
int zone_min_edge_distance(const CPage& page, const ZONE_CHECK_ENTRY& a, const ZONE_CHECK_ENTRY& b);
/// Gives the colour image what the original one shows of a zone.
void copy_zone_to_image2(const CPage& page, int zone);

}  // namespace tevk
