#include "engine/face/locate/page_blocking.h"

#include "engine/blocking/noise/content_box.h"
#include "engine/face/engine_context.h"
#include "engine/face/locate/blocking_driver.h"
#include "engine/face/locate/turned/turned_text.h"
#include "engine/model/outlines/node_colour.h"
#include "engine/model/outlines/outline_node.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/log.h"

namespace tevk {
namespace {

/// Text lines go without colours. From here on outlines are cut and dropped, while the rule lines that were found in
/// them stay: these forget them.
void clear_colours(DLIST<POLY_BASE>& tree) {
  for (POLY_BASE* top : tree) {
    for_subtree(*top, [](POLY_BASE& node) {
      node.set_color(kNoColour);
      if (POLY_REGN* region = as_region(&node)) {
        for (CLUMP* rule : region->rule_lines) rule->members.shallow_clear();
      }
    });
  }
}

void announce_start() {
  constexpr uint32_t kReady = 1;  // the viewer may change what blocking starts with
  set_debug_flag_bits(kReady, 0);
  notify_stage_change(1, "Blocking ready", "AllBlocking\nMake Lines\nFilter Clumps", StageStop::tt);
  set_debug_flag_bits(0, kReady);
}

void run_steps(BlockingPage& page) {
  clear_colours(page.tree);
  announce_start();
  TurnedText turned_text(page);
  run_blocking(page);
  if (run_is_cancelled()) return;
  make_polygons(page);
  turned_text.block();
  if (run_is_cancelled()) return;
  mark_regions_outside_content(page);
  collect_noise_regions(page);
}

}  // namespace

BlockingPage blocking_page(PPARSE_CONTEXT& context, const PIXELS& image) {
  return {.image = image,
          .tree = context.tree,
          .text_regions = context.text_regions,
          .other_regions = context.other_regions,
          .text_sizes = context.text_sizes,
          .margins = context.margins,
          .textual_pdf = context.page.isTextualPdf()};
}

void block_page(BlockingPage& page) {
  log_text(LogModule::engine, 6, "ccblock", __LINE__, "Starting the blocking module.");
  try {
    run_steps(page);
  } catch (const RunCancelled&) {
    // Whoever wants the blocks looks at `run_is_cancelled` first.
  }
}

}  // namespace tevk
