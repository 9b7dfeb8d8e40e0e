/*
 * Writes tab-separated weight figures of fonts to the log, for a whole list or for the words in
 * the debug focus box. Both entry points do nothing unless `fontmgr_debug_bold` is set, and both
 * print through `log_weight`. They read the fonts and regions without changing them.
 */
#include "engine/recog/fonts/font_log.h"

#include "engine/debug/channel.h"
#include "engine/model/regions/region.h"
#include "engine/params/recog.h"
#include "host/base/log.h"

namespace tevk {
namespace {

template <class... Values>
void log(const char* format, Values... values) {
  log_text(LogModule::core, 6, "fonts", __LINE__, format, values...);
}

void log_weight(const FONT_RECORD& font) {
  const FONT_CLASS_STATS* first = font_class(font, 0);
  // A font without a record for class 0 logs an empty block instead of being skipped.
  const StatBlock ink = first ? first->area : StatBlock{};
  log("%d\t\t\t%f\t%d\t%f\t%d\t%f\t%d\t%f\t%d\n", font.rel_boldness, font.stroke_width.mean, font.stroke_width.count,
      font.filledness.mean, font.filledness.count, ink.mean, ink.count, font.heights[kCapHeight].mean, font.sans_count);
}

// Numbers count from 1 along the list: 3 takes two steps from the front. Zero, or a number past
// the end, gives null. The parent is returned because a merged font's figures are kept there.
const FONT_RECORD* font_of_word(uint32_t number, const DLIST<FONT_RECORD>& fonts) {
  if (fonts.empty()) return fonttab_get(page_fonts(), static_cast<int>(number));
  FONT_RECORD* font = fonts.front();
  for (uint32_t i = 1; font && i < number; ++i) font = fonts.next_of(font);
  return font && number > 0 ? font->parent : nullptr;
}

}  // namespace

void dump_font_list(const char* title, const DLIST<FONT_RECORD>& fonts) {
  if (!fontmgr_debug_bold) return;
  log("%s", title);
  log("%s", "rel_boldness\tstroke_width\tstroke_count\tfilledness\tfd_cnt\tboldness\tbd_cnt\tsize\tno_serif\n");
  for (const FONT_RECORD* font : fonts) log_weight(*font);
}

void trace_debug_word_font(const ISLIST<POLY_REGN>& regions, const DLIST<FONT_RECORD>& fonts) {
  if (!fontmgr_debug_bold) return;
  for (const POLY_REGN* region : regions) {
    for (const WORD_GRAPH_NODE* word : region->graph_nodes) {
      // The box test comes first, so words outside the focus cost no walk along the font list.
      if (!debug_focus_box.contains(word->box)) continue;
      log("fontindex: %d\n", static_cast<int>(word->font));
      if (const FONT_RECORD* font = font_of_word(word->font, fonts)) log_weight(*font);
    }
  }
}

}  // namespace tevk
