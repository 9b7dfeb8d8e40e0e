#include "engine/recog/fonts/font_log.h"

#include "engine/params/recog.h"
#include "host/base/log.h"

namespace tevk {

void dump_font_list(const char* title, const DLIST<FONT_RECORD>& fonts) {
  if (!fontmgr_debug_bold) return;
  const auto log = [](const char* format, auto... values) {
    log_text(LogModule::core, 6, "fonts", __LINE__, format, values...);
  };
  log("%s", title);
  log("%s", "rel_boldness\tstroke_width\tstroke_count\tfilledness\tfd_cnt\tboldness\tbd_cnt\tsize\tno_serif\n");
  for (const FONT_RECORD* font : fonts) {
    const FONT_CLASS_STATS* first = font_class(*font, 0);
    const StatBlock ink = first ? first->area : StatBlock{};
    log("%d\t\t\t%f\t%d\t%f\t%d\t%f\t%d\t%f\t%d\n", font->rel_boldness, font->stroke_width.mean,
        font->stroke_width.count, font->filledness.mean, font->filledness.count, ink.mean, ink.count,
        font->heights[kCapHeight].mean, font->sans_count);
  }
}

}  // namespace tevk
