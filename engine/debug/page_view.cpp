/*
 * Gives the page hooks empty bodies, so calling them does nothing.
 */
#include "engine/debug/page_view.h"

namespace tevk {

void show_page(CPage*, const char*) {}
void set_show_page(CPage*) {}
void close_show_page() {}

}  // namespace tevk
