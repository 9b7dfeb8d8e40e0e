#pragma once
namespace tevk {

class CPage;

/// Zones that have no colour lose their mark, those of a page in one colour take it, and what lies on a colour is
/// marked.
void mark_coloured_zones(CPage& page);
/// Zones on white lose their colour.
void clear_white_zones(CPage& page);
/// For pages that keep no colours.
void clear_zone_colours(CPage& page);

}  // namespace tevk
