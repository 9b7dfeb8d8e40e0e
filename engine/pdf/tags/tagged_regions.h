#pragma once
#include "engine/pdf/tags/tag_records.h"

namespace tevk {

/// Numbers paragraphs, lists and tables from 1 on, in the order of the document.
void number_tagged_zones(TAGZONE_STATE& state);

// What hangs regions into the outline tree. Containers come first: the others may lie in them.
void make_container_regions(TAGZONE_STATE& state);
/// Gives lists and tables the free room around them; then each item of a list becomes a region, and each table one.
void make_item_regions(TAGZONE_STATE& state);
void make_graphic_regions(TAGZONE_STATE& state);
void make_paragbox_regions(TAGZONE_STATE& state);

}  // namespace tevk
