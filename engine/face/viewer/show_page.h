#pragma once
// The developer's viewer: the engine stops at its stages, shows the page as it stands, and goes on when it is told to.
// While the parameter `tevk_show_page` is 0 or no debug folder is set, it does nothing.
#include <cstdint>

namespace tevk {

class CPage;
struct DISPLAY_OPTIONS;

/// Shows the page as it stands after a step, and waits while the developer looks at it.
void show_page(CPage* page, const char* caption);
/// The same for the line of text that is worked on; the numbers go to the control program.
void show_pattern_step(CPage* page, uint32_t first, uint32_t second);
/// The page that the viewer is to show from now on.
void set_show_page(CPage* page);
/// Ends the viewer.
void close_show_page();
/// What the developer wants to see.
const DISPLAY_OPTIONS& display_options();

}  // namespace tevk
