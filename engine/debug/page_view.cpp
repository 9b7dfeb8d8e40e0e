#include "engine/debug/page_view.h"

namespace tevk {

void show_page(CPage*, const char*) {}
void set_show_page(CPage*) {}
void close_show_page() {}
void show_zones(CPage*, const PIXELS&, const char*, ZoneViewOptions) {}
void show_image_with_zones(CPage*) {}
void dump_zones_file(CPage*) {}
void save_page_layout_dump(CPage*) {}

}  // namespace tevk
