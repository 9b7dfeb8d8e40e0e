#pragma once
// Views and dumps of a whole page for the developer. While the parameter `tevk_show_page` is 0 and no dump is named,
// none of them does anything.
namespace tevk {

class CPage;
class PIXELS;

/// Shows the page as it stands after a step, and waits while the developer looks at it.
void show_page(CPage* page, const char* caption);
/// The page that the viewer is to show from now on.
void set_show_page(CPage* page);
/// Ends the viewer.
void close_show_page();

struct ZoneViewOptions {
  bool with_lines = false;  // rule lines and frames as well
};
void show_zones(CPage* page, const PIXELS& image, const char* caption, ZoneViewOptions options = {});
void show_image_with_zones(CPage* page);

/// Writes the zones and frames to a text file.
void dump_zones_file(CPage* page);
/// Appends the page's layout to the files that `page_saveall` and `page_saveallruntest` name.
void save_page_layout_dump(CPage* page);

}  // namespace tevk
