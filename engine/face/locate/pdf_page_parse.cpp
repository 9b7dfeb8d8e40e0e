/*
 * Locates zones on a PDF page in one run: tags are tried first, then the colour image is reduced
 * to a palette image, decomposed into regions, blocked, and converted to zones. The steps hand
 * their results on through the context, which lives as long as the run. Cancellation arrives as an
 * exception, as a polled state or as a nonzero progress answer, and each ends the run early.
 */
#include "engine/face/locate/pdf_page_parse.h"

#include <algorithm>
#include <array>
#include <memory>
#include <utility>

#include "engine/face/locate/context_run.h"
#include "engine/face/locate/decomp_blocking_stage.h"
#include "engine/face/locate/decompose.h"
#include "engine/face/locate/page_blocking.h"
#include "engine/face/locate/page_tags.h"
#include "engine/face/locate/zone_conversion.h"
#include "engine/face/page_classifier.h"
#include "engine/params/pipeline.h"
#include "engine/pdf/parse/drawn_letters.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/host_settings.h"
#include "host/image/debug_window.h"
#include "host/image/palette.h"

namespace tevk {
namespace {

/// Grey values as a palette, whose last two entries stay free: they stand for no colour.
CImage with_grey_palette(CImage grey) {
  // Scaling 256 greys to 0..253 makes some share an index, and the palette entry keeps the last of
  // them: 127 and 128 both become 126, which then stands for 128, while 255 becomes 253.
  constexpr int kLightest = 253;
  std::array<uint8_t, 256> indices;
  Palette palette{};
  for (int value = 0; value < 256; ++value) {
    indices[value] = static_cast<uint8_t>(value * kLightest / 255);
    std::fill_n(palette.begin() + 3 * indices[value], 3, static_cast<uint8_t>(value));
  }
  for (uint8_t& pixel : grey.data()) pixel = indices[pixel];
  grey.SetPalette(palette);
  return grey;
}

/// The colour image with at most 256 colours, and without its letters.
PIXELS palette_view(PPARSE_CONTEXT& context) {
  CPage& page = context.page;
  CImage colours = *page.GetImage(kColourImage);
  if (page.isTextualPdf()) paint_over_letters(colours, *page.GetPdfInfo());
  // Eight bits without a palette are taken as grey values. An image with a plain palette passes
  // unchanged unless retain_colour is set; the rest are transformed.
  if (colours.bits_per_pixel() == 8 && !colours.palette()) {
    colours = with_grey_palette(std::move(colours));
  } else if (colours.bits_per_pixel() != 8 || retain_colour != 0 || !has_plain_palette(colours)) {
    colours = ImgTransformPalette(colours, end_if_cancelled);
  }
  // The palette has to be copied before the next line moves the image away.
  context.palette = *colours.palette();
  context.palette_image = std::make_unique<CImage>(std::move(colours));
  context.palette_image->SetParentPage(&page);
  // Made from a pointer to the image, which is why the context owns that image rather than this
  // method.
  return PIXELS(context.palette_image.get());
}

void show_lines(const SegmentLines& lines) {
  const auto window = open_debug_image_window("crossing lines");
  if (!window) return;
  window->pen_color(pen::red);
  for (const DLIST<SEGMENT_LINE>& direction : lines) {
    for (const SEGMENT_LINE* line : direction) {
      window->move(line->start.x, line->start.y);
      window->draw(line->end.x, line->end.y);
    }
  }
  window->update();
}

void decompose(PPARSE_CONTEXT& context, const PIXELS& image) {
  DecompositionInput input;
  input.image = &image;
  input.slot = context_classifier_slot(context);
  input.unused_lines = &context.unused_lines;
  input.colour_path = true;
  // The regions land in the context's own lists, where block picks them up.
  decomp_image_entry(input, {context.tree, context.text_regions, context.other_regions});
  if (pparse_PDF_displaycrossinglines) show_lines(context.unused_lines);
}

void block(PPARSE_CONTEXT& context, const PIXELS& image) {
  BlockingPage page = blocking_page(context, image);
  page.pdf_parse = true;
  block_page(page);
}

RECERR parse(PPARSE_CONTEXT& context) {
  CPage& page = context.page;
  page.DeleteLines();
  // Not a failure to locate_by_road: it sees this code together with the Tagged flag and runs the
  // zone pass instead. Asked before the images are checked, so a tagged page needs none of them
  // here.
  if (find_page_tags(context)) return kErrTaggedPdf;
  if (!page.GetImage(kOriginalImage) || !page.GetImage(kColourImage)) return kErrEngine;
  if (RECERR stop = context.report_percent(0)) return stop;

  choose_page_classifier_slot(context);
  const PIXELS image = palette_view(context);
  if (RECERR stop = context.report_percent(30)) return stop;
  set_debug_image(&image);
  if (pparse_PDF_displaypageimage) {
    if (const auto window = open_debug_image_window("page_image")) window->update();
  }
  decompose(context, image);
  if (run_is_cancelled()) return kErrCoreStopped;
  if (RECERR stop = context.report_percent(70)) return stop;

  block(context, image);
  // block_page swallows the cancelling exception, so without this question half-made blocks would
  // be turned into zones.
  if (run_is_cancelled()) return kErrCoreStopped;
  const Palette* palette = context.palette ? &*context.palette : nullptr;
  const PageBlocks blocks{context.text_regions, context.other_regions, palette, kAutomaticDescriptor};
  if (RECERR error = convert_blocks_to_zones(page, blocks)) return error;
  // Reached only when the conversion succeeded; after an error the page's frames stay.
  page.DeleteFrames();
  page.DeleteLines();
  ask_for_restart();
  return context.report_percent(100);
}

}  // namespace

RECERR pparse_page(CPage& page, ProgressListener progress) {
  return run_with_new_context(page, {.progress = progress}, [](PPARSE_CONTEXT& context) -> RECERR {
    try {
      return parse(context);
    } catch (const RunCancelled&) {
      // Gives a thrown cancellation the same code as one that parse notices by itself.
      return kErrCoreStopped;
    }
  });
}

}  // namespace tevk
