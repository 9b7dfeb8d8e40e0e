#include "engine/recog/preclassify.h"

#include <algorithm>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"
#include "engine/recog/region_language.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"

namespace tevk {
namespace {

struct Pass {
  BlobPass classifier;
  int start;  // percent
  int span;
};

void classify_group(const CHAR_GROUP& group, BlobPass classifier, POLY_REGN& region) {
  CHAR_RESULT* result = group.starting_results.front();
  if (group.space_kind != BreakKind::none || !result) return;
  if (classifier == BlobPass::csel) {
    result_clear_choices(*result);
  } else if (group.flags.has(GroupFlag::row_repeat)) {
    return;  // a leader's dot needs no second opinion
  }
  classify_blob_with_set(*result, region, classifier);
}

void preclassify_pass(const Pass& pass, const ISLIST<POLY_REGN>& regions, std::size_t total) {
  std::size_t done = 0;
  for (POLY_REGN* region : regions) {
    use_region_language(*region);
    for (const CHAR_GROUP* group : region->groups) {
      end_if_cancelled();
      classify_group(*group, pass.classifier, *region);
      const int percent = pass.start + static_cast<int>(pass.span * ++done / total);
      if (percent > progress()) report_progress(percent);
    }
  }
}

}  // namespace

void preclassify_groups(const ISLIST<POLY_REGN>& regions) {
  std::size_t total = 0;
  for (const POLY_REGN* region : regions) total += region->groups.size();
  total = std::max<std::size_t>(total, 1);

  preclassify_pass({BlobPass::csel, 0, 9}, regions, total);
  announce_step(3, "CSEL", "PCC");
  preclassify_pass({BlobPass::pcc, 9, 9}, regions, total);
  announce_step(3, "PCC", "FWX");
  preclassify_pass({BlobPass::fwx, 18, 2}, regions, total);
}

}  // namespace tevk
