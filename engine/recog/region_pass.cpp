#include "engine/recog/region_pass.h"

#include "engine/model/regions/region.h"
#include "engine/recog/region_language.h"
#include "engine/run/run_state.h"

namespace tevk {

void pass_over_regions(const ISLIST<POLY_REGN>& regions, PassPercents percents, void (*work)(POLY_REGN&)) {
  std::size_t total = 0, done = 0;
  for (const POLY_REGN* region : regions) total += region->groups.size();
  for (POLY_REGN* region : regions) {
    end_if_cancelled();
    use_region_language(*region);
    work(*region);
    done += region->groups.size();
    const int reached = total > 0 ? static_cast<int>(percents.span * done / total) : percents.span;
    report_progress(percents.start + reached);
  }
  end_if_cancelled();
}

}  // namespace tevk
