#pragma once
namespace tevk {

struct TAGZONE_STATE;

/// Puts a zone round the items of each list.
void create_zones_from_tags(TAGZONE_STATE& state);

}  // namespace tevk
