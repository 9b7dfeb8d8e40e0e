#pragma once
#include "engine/sisits/glyph_types.h"

namespace tevk {

/// What the rules work on: a glyph from all four sides, with room for changed copies. The font attributes have one of
/// their own.
struct ShapeContext {
  ShapeContext() = default;
  ShapeContext(const ShapeContext&) = delete;
  ShapeContext& operator=(const ShapeContext&) = delete;

  int height = 0;
  int width = 0;
  SISITS_GLYPH* glyph = nullptr;
  SISITS_GLYPH* glyph_t = nullptr;  // transposed: its rows are the glyph's columns

  const SIDE_PROFILE* left = nullptr;  // of `glyph`
  const SIDE_PROFILE* right = nullptr;
  const SIDE_PROFILE* top = nullptr;  // of `glyph_t`
  const SIDE_PROFILE* bottom = nullptr;

  // Before it was eroded or mended
  SISITS_GLYPH source_glyph;
  SISITS_GLYPH source_glyph_t;

  // For rules to use as they like; transforms may use the third one
  SISITS_GLYPH scratch_glyph;
  SISITS_GLYPH scratch_glyph2;
  SISITS_GLYPH scratch_glyph3;
  CROSSING_PROFILE scratch_crossings;

  // What rules find out beside the character
  static constexpr int kNoSlant = -90;
  int rule_slant = kNoSlant;  // degrees
  int rule_variant = 0;       // 0, or 1 with serifs, 2 without, 4 of an italic form
  int rule_extra = 0;         // measures that some letters of a font are told apart by
};

/// Measures both glyphs and points the four sides at their profiles.
void sisits_feature_setup(ShapeContext& shape);

}  // namespace tevk
