// Measures how long each classifier takes for the groups of text lines, and how many it rejects.
#include <cstdio>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/blocking/block_records.h"
#include "engine/csel/csel_source.h"
#include "engine/face/engine_context.h"
#include "engine/face/locate/decompose.h"
#include "engine/face/locate/page_blocking.h"
#include "engine/fwx/fwx_source.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "engine/slots/classifier_slot.h"
#include "engine/slots/slot_run.h"
#include "host/page/page.h"

namespace {

using namespace tevk;

// Finds the text lines of a page with the engine's own steps, then gives their groups one by one
// to two classifiers and prints the median time and the number of rejects. measure prepares the
// page once, and both classifiers go over the same lines. Each pass fills a Measured of its own,
// with one time per letter, so the size of times is also the number of letters.
struct Measured {
  std::vector<double> times;  // of a letter, in microseconds
  int rejects = 0;
};

void read_line(DLIST<CHAR_GROUP>& members, CLASSIFIER_SLOT& slot, Measured& measured) {
  for (CHAR_GROUP* group : members) {
    // A group without outlines has no shape to classify and counts neither as a letter nor as a
    // reject.
    if (group->outlines.empty()) continue;
    // The result spans this group alone, up to the next one, and is made before the clock starts.
    CHAR_RESULT* result = result_init_span(group, members.next_of(group), group->box, 1, 0);
    const SlotRun run{.result = result, .groups = &members, .choices = &result->choices};
    measured.times.push_back(1000 * milliseconds([&] { classify_with_slot(slot, run); }));
    // Only the first choice decides: a reject code further down is not counted.
    measured.rejects += result->choices.front()->codes[0] == kRejectCode;
  }
}

void measure_classifier(const char* name, const ClassifierPlugin& plugin, const PIXELS& image,
                        const ISLIST<POLY_REGN>& text_regions) {
  constexpr uint32_t kEnglish[] = {0};
  CLASSIFIER_SLOT slot;
  slot.plugin = plugin;
  slot.status = plugin.open({.resolution = image.x_resolution(), .languages = kEnglish, .new_page = true});
  // A classifier that cannot be opened is reported and left out; the other is still measured.
  if (slot.status == CHOICE_SOURCE::UNKNOWN) {
    std::printf("  %s: no data\n", name);
    return;
  }
  Measured measured;
  for (POLY_REGN* region : text_regions)
    for (TEXT_LINE* line : region->text_lines) read_line(bk_line_of(*line)->members, slot, measured);
  // There is no median without a letter, so such a page gets no line for this classifier.
  if (measured.times.empty()) return;
  std::printf("  %s: %.1f us for each of %zu letters, %d rejected\n", name, median(measured.times),
              measured.times.size(), measured.rejects);
}

void measure(const char* path, CImage& scan) {
  CPage page;
  page.load(std::move(scan));
  PPARSE_CONTEXT context(page, kAutomaticDescriptor, 0, {});
  const PageInWork in_work(context.records);
  DecompositionInput input;
  input.image = &context.image;
  // Decomposition sorts the page into regions, and blocking then works on them. Both must be done
  // before the classifiers, which walk the text regions line by line and ask for the blocking
  // record of each line.
  decomp_image_entry(input, {context.tree, context.text_regions, context.other_regions});
  BlockingPage blocking = blocking_page(context, context.image);
  block_page(blocking);

  std::puts(path);
  measure_classifier("table classifier", csel_plugin(), context.image, context.text_regions);
  measure_classifier("cell classifier", fwx_plugin(), context.image, context.text_regions);
}

}  // namespace

int main(int count, char** paths) { return for_each_page(count, paths, measure); }
