#pragma once
#include <memory>

namespace tevk {

class PIXELS;
struct TAGZONE_STATE;

/// Sorts the letters and graphics of a PDF page by the tags of its document. Null when the page has none, or when they
/// don't agree with what stands on the page.
std::shared_ptr<TAGZONE_STATE> project_tags_to_zones(const PIXELS& image);

}  // namespace tevk
