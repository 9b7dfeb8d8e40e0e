/*
 * Keeps what the tags yield in the context and sets two opposite page flags from it, so that a
 * null result is recorded too.
 */
#include "engine/face/locate/page_tags.h"

#include "engine/face/engine_context.h"
#include "engine/pdf/tags/tag_projection.h"

namespace tevk {

bool find_page_tags(PPARSE_CONTEXT& context) {
  context.tagged_zones = project_tags_to_zones(context.image);
  const bool is_tagged = context.tagged_zones != nullptr;
  context.page.SetPreprocFlags(PreprocFlag::Tagged, is_tagged);
  context.page.SetPreprocFlags(PreprocFlag::NotTagged, !is_tagged);
  return is_tagged;
}

}  // namespace tevk
