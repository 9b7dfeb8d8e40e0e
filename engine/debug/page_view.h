#pragma once
// Views and dumps of a whole page for the developer. While no debug folder is set and no dump is named, none of them
// does anything.
#include "host/base/list.h"

namespace tevk {

class CPage;
class PIXELS;
class POLY_BASE;

struct ZoneViewOptions {
  bool with_lines = false;  // rule lines and frames as well
};
/// Also writes the page's layout to the log.
void show_zones(CPage* page, const PIXELS& image, const char* caption, ZoneViewOptions options = {});
/// The regions of the tree by what may be found in them.
void show_user_zones(const PIXELS& image, const DLIST<POLY_BASE>& tree);
void show_image_with_zones(CPage* page);

/// Writes the zones and frames with their colours to a text file in the debug folder, and shows them.
void dump_zones_file(CPage* page);
/// Appends the page's layout to the files that `page_saveall` and `page_saveallruntest` name.
void save_page_layout_dump(CPage* page);

}  // namespace tevk
