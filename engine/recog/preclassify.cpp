#include "engine/recog/preclassify.h"

#include <algorithm>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"
#include "engine/recog/classifier_set.h"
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

/// Null where the classifier has nothing to read.
CHAR_RESULT* cell_to_read(const CHAR_GROUP& group, BlobPass classifier) {
  if (group.space_kind != BreakKind::none) return nullptr;
  // A leader's dot needs no second opinion.
  if (classifier != BlobPass::csel && group.flags.has(GroupFlag::row_repeat)) return nullptr;
  return group.starting_results.front();
}

void classify_group(const CHAR_GROUP& group, BlobPass classifier, POLY_REGN& region) {
  CHAR_RESULT* const cell = cell_to_read(group, classifier);
  if (!cell) return;
  if (classifier == BlobPass::csel) result_clear_choices(*cell);
  classify_blob_with_set(*cell, region, classifier);
}

/// FWX takes most of the time.
void look_ahead_with_fwx(const ISLIST<POLY_REGN>& regions) {
  std::vector<SlotRun> runs;
  for (POLY_REGN* region : regions) {
    for (const CHAR_GROUP* group : region->groups) {
      CHAR_RESULT* const cell = cell_to_read(*group, BlobPass::fwx);
      const bool is_hopeless = cell && cell->current_choice && cell->current_choice->codes[0] == kRejectCode;
      if (cell && !is_hopeless) runs.push_back(classifier_set_run(*cell, 0, *region));
    }
  }
  look_ahead_with_slot(class_mgr()[CHOICE_SOURCE::FWX], runs);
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
  look_ahead_with_fwx(regions);
  preclassify_pass({BlobPass::fwx, 18, 2}, regions, total);
}

}  // namespace tevk
