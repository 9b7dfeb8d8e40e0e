#pragma once
// What the groups of a region are taken for, before the map is looked at.
#include <cstdint>
#include <optional>

#include "engine/decomp/cell_map.h"

namespace tevk {

class CHAR_GROUP;
struct DecompositionRun;

/// `cell::text` to `cell::line`, by the group's shape and its place among its neighbours.
uint8_t group_class_by_shape(const DecompositionRun& run, const CHAR_GROUP& group);

/// Text or doubtful, by the letters of a textual PDF page, which the map holds; none when they lie in the middle of a
/// larger thing.
std::optional<uint8_t> group_class_by_pdf_letters(const CHAR_GROUP& group, const CellMap& letters);

}  // namespace tevk
