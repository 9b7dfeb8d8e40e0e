#pragma once
// Zones of a PDF page whose document tells its own structure.
#include <memory>

#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_BASE;
struct TAGZONE_STATE;

/// Sorts the page's letters and graphics by their tags. Null when the page has no tags, or when they don't agree with
/// what stands on the page.
std::shared_ptr<TAGZONE_STATE> project_tags_to_zones(const PIXELS& image);

/// Hangs regions for the tagged elements into the tree. To be called once.
void survey_tagged_zones(TAGZONE_STATE& state, DLIST<POLY_BASE>& tree);

/// Puts a zone round the items of each list.
void create_zones_from_tags(TAGZONE_STATE& state);

}  // namespace tevk
