#pragma once
#include "engine/pdf/tags/tag_records.h"

namespace tevk {

/// Makes paragraphs of the letters of each tagged text, region by region, and parts them where a column ends or room
/// was left.
void make_paragboxes(TAGZONE_STATE& state);
/// Takes the lines of paragraphs, and the room between them, out of the pictures.
void carve_text_from_graphics(TAGZONE_STATE& state);
/// What no paragraph may cover: regions with contents of their own, lists and tables.
void collect_blockers(TAGZONE_STATE& state);
/// Parts the paragraphs that something else cuts into pieces.
void fix_blocked_paragboxes(TAGZONE_STATE& state);

/// A further paragraph of the same text.
TZ_PARAGBOX& add_part_of(TAGZONE_STATE& state, const TZ_PARAGBOX& box);

}  // namespace tevk
