/*
 * Plugs the shape rules in as a classifier: the result's image is loaded as a glyph, the rules
 * find a code for it, and the code becomes one or more choices. A single ShapeContext, made on
 * opening and freed on closing, serves all calls, so they mustn't overlap.
 */
#include "engine/sisits/sisits_source.h"

#include <memory>

#include "engine/model/codes/choice_codes.h"
#include "engine/model/codes/internal_codes.h"
#include "engine/model/groups/char_result.h"
#include "engine/sisits/glyph_loader.h"
#include "engine/sisits/passes.h"

namespace tevk {
namespace {

/// What rules work on, while the classifier is open.
std::unique_ptr<ShapeContext>& open_shape() {
  static std::unique_ptr<ShapeContext> shape;
  return shape;
}

CHOICE_SOURCE sisits_open(const ClassifierSetup&) {
  if (!open_shape()) open_shape() = std::make_unique<ShapeContext>();
  return CHOICE_SOURCE::SISITS;
}

void sisits_close() { open_shape().reset(); }

void sisits_classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  // Without an open context the list of choices stays as it was.
  if (!open_shape()) return;
  ShapeContext& shape = *open_shape();
  if (!sisits_glyph_from_pixels(*input.image, shape.source_glyph)) return;
  const GlyphOrigin origin{.cut_piece = input.result.flags.has(ResultFlag::cut_piece),
                           .joined = input.result.flags.has(ResultFlag::span)};
  const int code = sisits_recognise_glyph(shape, origin);
  // Code 0 adds no choice; the slot then enters a reject itself.
  if (code == 0) return;
  constexpr int kAccepted = 16;
  constexpr int kDoubtful = 126;
  const bool is_character = code != kJoinCode && code != kRejectCode;
  internal_code_to_choices(choices, code, is_character ? kAccepted : kDoubtful, CHOICE_SOURCE::SISITS);
  for (const char mark : marks_like_stroke(shape, code))
    internal_code_to_choices(choices, mark, kAccepted, CHOICE_SOURCE::SISITS);
}

}  // namespace

// With no function for scoring, a run with an expected choice finds nothing here.
ClassifierPlugin sisits_plugin() { return {.open = sisits_open, .classify = sisits_classify, .close = sisits_close}; }

}  // namespace tevk
