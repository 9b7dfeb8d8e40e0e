#include "engine/recog/words/word_junk.h"

#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "engine/recog/recog_context.h"
#include "engine/recog/words/word_keys.h"

namespace tevk {
namespace {

constexpr char16_t kBullet = u'\u2022';
constexpr int kBulletScore = -100;
constexpr int kLeastTextScore = -49320;  // one word in four

INT_THRESHOLD junk_line_exempt{1};
DOUBLE_THRESHOLD junk_min_measure{0.0};

/// Labels that stand about in a drawing or a form look odd, and are text all the same.
bool is_exempt(const POLY_REGN& region) { return junk_line_exempt && region.alignment == Alignment::irregular; }

int text_score(const POLY_REGN& region, int position) {
  const std::u16string_view text = region.word_positions[position].choice->text;
  if (text.size() == 1 && text[0] == kBullet) return kBulletScore;
  return dimtree_lookup(recog_context().model.word_trees[kJunkTree], 0, word_junk_key(region, position).number);
}

}  // namespace

void rate_word_entry_junk(POLY_REGN& region, int position, float noise) {
  const auto& [word, reading] = region.word_positions[position];
  reading->w = text_score(region, position);
  const bool is_suspect = reading->w < kLeastTextScore && teeout_discard_junk && !word->flags.has(ArcFlag::fixed);
  word->flags.set(ArcFlag::junk, is_suspect && !is_exempt(region) && noise > junk_min_measure);
}

}  // namespace tevk
