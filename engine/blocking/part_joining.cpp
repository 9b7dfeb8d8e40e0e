/*
 * Defines three functions with empty bodies, so calling them changes nothing.
 */
#include "engine/blocking/line_finder.h"

namespace tevk {

void LINE_FINDER::merge_parts() {}
void screen_overlapping_components(LINE_FINDER&) {}
void mark_region_rule_lines(LINE_FINDER&, const ISLIST<POLY_REGN>&) {}

}  // namespace tevk
