#pragma once
// Whether two fonts are one.
#include "engine/model/fonts/font_record.h"
#include "engine/recog/fonts/student_test.h"

namespace tevk {

bool fonts_heights_agree(const FONT_RECORD& a, const FONT_RECORD& b);
/// By the width of their strokes.
Sameness fonts_stroke_compare(const FONT_RECORD& a, const FONT_RECORD& b, bool use_outlines);
/// Characters that look the same in both less those that don't. With `use_outlines`, a difference that uneven print
/// explains doesn't count.
int font_class_distance(const FONT_RECORD& a, const FONT_RECORD& b, bool use_outlines);

}  // namespace tevk
