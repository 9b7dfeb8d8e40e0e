/*
 * Looks for the code of a glyph by deciding it as it is and then in changed copies, stopping at
 * the first outcome other than 0. sisits_recognise_glyph calls decide_in_its_size, which chooses
 * between the doubled and the real size and runs decide_with_passes for each size it tries.
 * Doubling and smoothing overwrite shape.source_glyph and put it back afterwards; Passes leaves it
 * alone and points shape.glyph and shape.glyph_t at copies of its own. The features are set up
 * again after a change, before sisits_decide looks at the shape.
 */
#include "engine/sisits/passes.h"

#include "engine/sisits/decision.h"
#include "engine/sisits/glyph_transforms.h"
#include "engine/sisits/rule_notation.h"
#include "engine/sisits/rule_table.h"
#include "engine/sisits/side_profile.h"

namespace tevk {
namespace {

/// Changes a copy of the glyph and decides that.
class Passes {
 public:
  // The references are bound to the glyphs that the pointers name on entry, before the pointers
  // are turned to the copies. The destructor turns them back, so the shape has to outlive this
  // object.
  explicit Passes(ShapeContext& shape) : shape_(shape), glyph_(*shape.glyph), glyph_t_(*shape.glyph_t) {
    shape.glyph = &work_;
    shape.glyph_t = &work_t_;
  }
  // The shape points into this very object; a copy would hold work glyphs that the shape doesn't
  // look at.
  Passes(const Passes&) = delete;
  Passes& operator=(const Passes&) = delete;
  ~Passes() {
    shape_.glyph = &glyph_;
    shape_.glyph_t = &glyph_t_;
  }

  bool is_dense() const { return glyph_.ink_percent >= 56 && glyph_.width >= 8; }

  int thinned() {
    glyph_erode(work_, glyph_);
    if (!is_worth_it(work_)) return 0;
    glyph_transpose(work_t_, work_);
    sisits_feature_setup(shape_);
    mark(GlyphPass::eroded);
    const int outcome = sisits_decide(shape_);
    return outcome != 0 ? outcome : close_notches();
  }

  int without_spurs() {
    take_copies();
    const bool at_sides = cut_spurs(work_, work_t_);
    if (at_sides) {
      if (!is_worth_it(work_)) return 0;
      // cut_spurs has just written work_t_ anew by transposing, so its side profiles are built
      // before the next cut works on it.
      side_profiles_build(work_t_);
    }
    const bool at_ends = cut_spurs(work_t_, work_);
    // Each cut renews the other view, so whichever of them found something, both views agree from
    // here on and checking one is enough.
    if (!(at_sides || at_ends) || !is_worth_it(work_t_)) return 0;
    mark(GlyphPass::spurs_cut);
    sisits_feature_setup(shape_);
    const int outcome = sisits_decide(shape_);
    return outcome != 0 ? outcome : close_notches();
  }

  int without_notches() {
    take_copies();
    constexpr int kNearlyBlack = 86;
    return work_.ink_percent < kNearlyBlack ? close_notches() : 0;
  }

  int thickened() {
    if (glyph_dilate(work_, glyph_) == 0) return 0;
    glyph_transpose(work_t_, work_);
    sisits_feature_setup(shape_);
    mark(GlyphPass::dilated);
    return sisits_decide(shape_);
  }

 private:
  static bool is_worth_it(const SISITS_GLYPH& glyph) {
    // 2 x 2 is refused; 2 x 3 is the smallest that passes.
    return glyph.height >= 2 && glyph.width >= 2 && glyph.height + glyph.width > 4;
  }

  void take_copies() {
    work_ = glyph_;
    work_t_ = glyph_t_;
  }

  void mark(GlyphPass pass) {
    work_.pass_flags.set(pass);
    work_t_.pass_flags.set(pass);
  }

  /// On both sides; whether there were any. The other view is renewed.
  static bool cut_spurs(SISITS_GLYPH& glyph, SISITS_GLYPH& transposed) {
    const bool right = glyph_cut_spurs(glyph, true);
    const bool left = glyph_cut_spurs(glyph, false);
    if (!right && !left) return false;
    glyph_trim(glyph, glyph);
    glyph_transpose(transposed, glyph);
    return true;
  }

  int close_notches() {
    bool any = false;
    // `|=` evaluates its right side even when `any` is already true, so a find on one side doesn't
    // keep the others from being worked on.
    for (const GlyphSide side : {GlyphSide::left, GlyphSide::right}) any |= side_profile_bumps(work_, side, false);
    for (const GlyphSide side : {GlyphSide::left, GlyphSide::right}) any |= side_profile_bumps(work_t_, side, true);
    if (!any) return 0;
    // Left and right were worked on in work_, top and bottom in work_t_. Both are joined in work_
    // and transposed back, which writes work_t_ anew: its flags are read first, and only the two
    // notch flags are set again.
    const Flags<GlyphPass> marks = work_t_.pass_flags;
    glyph_transpose_or(work_, work_t_);
    glyph_transpose(work_t_, work_);
    work_t_.pass_flags.set(marks & (Flags(GlyphPass::left_notch_filled) | GlyphPass::right_notch_filled));
    sisits_feature_setup(shape_);
    mark(GlyphPass::notches_filled);
    return sisits_decide(shape_);
  }

  ShapeContext& shape_;
  SISITS_GLYPH& glyph_;
  SISITS_GLYPH& glyph_t_;
  SISITS_GLYPH work_;
  SISITS_GLYPH work_t_;
};

int decide_with_passes(ShapeContext& shape, GlyphOrigin origin) {
  // Passes binds to whatever these pointers name, so they must lead to the source glyphs before it
  // is built.
  shape.glyph = &shape.source_glyph;
  shape.glyph_t = &shape.source_glyph_t;
  glyph_transpose(shape.source_glyph_t, shape.source_glyph);
  sisits_feature_setup(shape);
  if (const int outcome = sisits_decide(shape)) return outcome;

  // Each pass starts from the source glyph again, not from what the pass before it left in the
  // copies.
  Passes passes(shape);
  int outcome = passes.is_dense() ? passes.thinned() : 0;
  if (outcome == 0) outcome = passes.without_spurs();
  if (outcome == 0) outcome = passes.without_notches();
  if (outcome == 0 && origin.cut_piece) outcome = passes.thinned();
  if (outcome == 0 && origin.joined) outcome = passes.thickened();
  return outcome;
}

/// In few rows a step of one pixel looks like a slope.
bool is_small(const SISITS_GLYPH& glyph) {
  constexpr int kFewRows = 24;
  // Twice the width must still fit into kMaxGlyphRows, since columns become rows in the transposed
  // view.
  return glyph.height < kFewRows && glyph.width <= kMaxGlyphRows / 2;
}

bool is_mark(int code) {
  constexpr int kMarkRule = 88;
  // A class is judged by its first rule alone, a single character by whether the mark rule lists
  // it.
  if (code >= kFirstShapeClass) return shape_class(code).rules.first() == kMarkRule;
  return rule_entry(kMarkRule).characters.find(static_cast<char>(code)) != std::string_view::npos;
}

constexpr int kLowestLetter = 16;  // rows; capitals of small print have more

/// A small one first in twice its size; there a thin letter may look like a mark.
int decide_in_its_size(ShapeContext& shape, GlyphOrigin origin) {
  if (!is_small(shape.source_glyph)) return decide_with_passes(shape, origin);
  const SISITS_GLYPH small = shape.source_glyph;
  const int doubled = glyph_double(shape.source_glyph, small) > 0 ? decide_with_passes(shape, origin) : 0;
  // Put back before any return, and before the second look, which needs the real size.
  shape.source_glyph = small;
  // With 14 rows a mark found in the doubled glyph is answered at once; with 20 rows it is checked
  // in the real size first.
  if (doubled != 0 && (small.height < kLowestLetter || !is_mark(doubled))) return doubled;
  const int outcome = decide_with_passes(shape, origin);
  // The real size overrules a doubled mark only with something that is no mark itself.
  return doubled != 0 && (outcome == 0 || is_mark(outcome)) ? doubled : outcome;
}

}  // namespace

int sisits_recognise_glyph(ShapeContext& shape, GlyphOrigin origin) {
  const int plain = decide_in_its_size(shape, origin);
  // Most trial cuts and joins are no letters: they aren't worth a second look.
  if (plain != 0 || origin.cut_piece || origin.joined) return plain;
  const SISITS_GLYPH rough = shape.source_glyph;
  const int outcome = glyph_smooth(shape.source_glyph, rough) > 0 ? decide_in_its_size(shape, origin) : 0;
  shape.source_glyph = rough;
  // Marks have little that could be rough: what looks like one now was a letter.
  return is_mark(outcome) ? 0 : outcome;
}

std::string_view marks_like_stroke(const ShapeContext& shape, int code) {
  SISITS_GLYPH glyph = shape.source_glyph;
  glyph_ink_stats(glyph);
  constexpr int kPlainBar = 75;  // percent of ink; serifs leave more white
  const bool is_plain = code == any_of("lI1/") || (code == any_of("lI1") && glyph.ink_percent >= kPlainBar);
  if (!is_plain) return {};
  if (rows_in_print(glyph) < kLowestLetter) return ",'";
  // A bar of 40 rows and 4 columns passes, as 40 > 32; with 5 columns it doesn't, as 40 is not
  // more than 40.
  return glyph.height > 8 * glyph.width ? "|" : "";
}

}  // namespace tevk
