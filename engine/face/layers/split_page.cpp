/*
 * Splits a colour page, or a rectangle of it, into a background layer and layers above it that a
 * bilevel selector masks. get_mrc_layers_new checks the request, copies ink, zones and letters of
 * the part into a page of its own, and locates zones there if the selector needs them. split then
 * makes the selector, the background and the foreground in that order, since each is an input of
 * the next. Settings choose between the methods at each stage. Cancellation travels as a
 * RunCancelled exception and becomes an error code at the entry.
 */
#include "engine/face/layers/split_page.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/colour/layers/background_consolidation.h"
#include "engine/colour/layers/create_layer.h"
#include "engine/colour/layers/layer_sizes.h"
#include "engine/colour/layers/light_text.h"
#include "engine/colour/layers/page_layers.h"
#include "engine/colour/layers/selector.h"
#include "engine/colour/layers/solid_layers.h"
#include "engine/colour/palette_views.h"
#include "engine/debug/dump_name.h"
#include "engine/face/layers/text_objects.h"
#include "engine/face/locate/locate_zones.h"
#include "engine/params/colour.h"
#include "engine/params/decomp.h"
#include "engine/run/run_state.h"
#include "engine/run/stopwatch.h"
#include "host/base/host_settings.h"
#include "host/image/depth.h"
#include "host/image/gauss.h"
#include "host/image/ink/binarise.h"
#include "host/image/morphology.h"
#include "host/image/scale.h"
#include "host/image/shapes/runs.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// Notes how many milliseconds a step takes.
template <class Step>
auto timed(INT_THRESHOLD& milliseconds, Step step) {
  // The time is stored only when the step returns; one that throws leaves the old value.
  const Stopwatch watch;
  auto result = step();
  milliseconds = watch.milliseconds();
  return result;
}

/// For a page that has only its colours.
void add_ink(CPage& page) {
  // Palette colours are converted first, so the filter and the binarisation get a full-colour copy
  // and the page's own colours stay as they are.
  const auto find_ink = [&page] {
    CImage colours = page.GetColours()->IsPalette() ? to_colour(*page.GetColours()) : *page.GetColours();
    mrc_filter_2x2(colours);
    save_step(imf_MRC_savelayers, colours, "mrcFilter2x2");
    return binarise(colours);
  };
  if (!page.GetImage(kBilevelImage)) {
    page.Attach(kBilevelImage, std::make_unique<CImage>(timed(_Bw_generation_time, find_ink)));
  }
  // A separate copy, so that changes to the image for reading don't reach the bilevel one.
  page.Attach(kOcrImage, std::make_unique<CImage>(*page.GetImage(kBilevelImage)));
}

tagRECT moved(const tagRECT& rect, int dx, int dy) {
  return {rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy};
}

tagRECT whole(const CImage& image) { return {0, 0, image.x_size(), image.y_size()}; }

LayerBox to_layer_box(const tagRECT& rect) {
  return {double(rect.left), double(rect.top), double(rect.right), double(rect.bottom)};
}

/// Gives `part` the ink, the zones and the letters that lie in a rectangle of the page.
void copy_part(const CPage& page, const tagRECT& area, CPage& part) {
  part.SetPathName(page.GetPathName());
  for (const int index : {kBilevelImage, kOcrImage}) {
    part.Attach(index, std::make_unique<CImage>(GetImageArea(*page.GetImage(index), area)));
  }
  const CImage& ink = *part.GetImage(kOcrImage);
  // Every zone is added, even one that clipping leaves with nothing, so zones keep their numbers
  // in the part.
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    CZone zone;
    zone.type = page.OCRZone(i).type;
    zone.Zflags = page.OCRZone(i).Zflags;
    for (const tagRECT& rect : page.OCRZone(i).rects()) zone.AddRect(ink.clip(moved(rect, -area.left, -area.top)));
    part.InsertOCRZone(part.OCRZoneCount(), zone);
  }
  for (LETTER letter : page.GetLetters().GetText()) {
    const tagRECT box = moved(to_rect(letter.box()), -area.left, -area.top);
    // Unlike zones, letters aren't clipped: one that sticks out of the part by a single pixel is
    // left out.
    if (ink.clip(box) != box) continue;
    letter.set_box(box);
    part.GetLetters().AddLetter(letter);
  }
}

/// The same part of the colours, which may have another size than the ink.
CImage colours_of_part(const CImage& colours, const CImage& ink, const tagRECT& area) {
  // Multiplies in 64 bits before dividing, so large sizes don't overflow, and rounds down.
  const auto scaled = [](int place, int to, int from) { return static_cast<int>(int64_t{place} * to / from); };
  const int width = colours.x_size(), height = colours.y_size();
  // Each side is at least one pixel. With ink 2000 wide and colours 1000 wide, the columns 500 to
  // 501 both scale to 250, and the right edge is raised to 251.
  const tagRECT part{scaled(area.left, width, ink.x_size()), scaled(area.top, height, ink.y_size()),
                     std::max(scaled(area.right, width, ink.x_size()), scaled(area.left, width, ink.x_size()) + 1),
                     std::max(scaled(area.bottom, height, ink.y_size()), scaled(area.top, height, ink.y_size()) + 1)};
  return GetImageArea(colours, part);
}

/// The number that the first set one of three bits stands for.
int reduction(uint16_t request, uint16_t first_bit) {
  // The shift binds before the mask. The first bit gives 2, the next 3 and the third 4; the lowest
  // set bit wins, and with none the answer is 1, no reduction.
  for (int i = 0; i < 3; ++i) {
    if (request & first_bit << i) return i + 2;
  }
  return 1;
}

/// Pixels near the ink are mixed with it.
CImage with_blurred_edges(CImage selector, int scan_resolution) {
  // Setting 2 dilates three times and 1 once, whatever the resolution. With 0 it depends on the
  // scan: at 200 it dilates once if the subsampling settings fit, at 300 not at all.
  constexpr int kCoarse = 220;
  const bool is_coarse = scan_resolution < kCoarse && sts_nMRCSubSampleSelLayer == 1 && sts_nMRCSubSampleBGLayer <= 2;
  const int wanted = sts_bMRCEnableUseBGDilatation;
  if (wanted == 2) dilate_three_times(selector);
  if (wanted == 1 || (wanted == 0 && is_coarse)) ImgDilatation8(selector);
  return selector;
}

CImage reduced_selector(const CImage& ink, int resolution) {
  // The selector is only ever made smaller; at an equal or higher resolution it comes back
  // unchanged.
  if (resolution >= ink.x_resolution()) return ink;
  constexpr int kHalf = 128;
  // Averaging turns the bits into shades, and the cut at half makes them bilevel again.
  return ImageCutThreshold(GetImageArea(ink, {}, size_at_resolution(ink, resolution), StretchMode::area_mean), kHalf);
}

/// Makes the background simpler where the settings ask for it.
CImage tidied(CImage background) {
  // Smoothing comes before flattening, and either can be off. A radius of 1 gives the filter the
  // arguments 5 and 2.
  if (sts_bMRCEnableBgConsolidationGauss)
    background = Gauss(background, 2 * gauss_radius + 3, gauss_radius + 1, gauss_div);
  const int flattening = sts_nMRCEnableBgConsolidation;
  if (flattening == 0) return background;
  return consolidate_background(background, static_cast<Flattening>(flattening), cpparse_colorconsmax1step);
}

/// Whether layers of one colour each take the place of the foreground.
bool wants_solid_layers() {
  // Values 0 and 2 keep the ordinary foreground. With 0, make_foreground looks for colour objects
  // instead, so the two ways never meet in one run.
  return sts_bMRCEnableMultiSelectorLayer != 0 && mrc_fg_new_layer != 0 && mrc_fg_new_layer != 2;
}

// Holds references only, so the colours and the page must live until split returns.
struct SplitTask {
  const CImage& colours;
  const CPage& page;  // its ink and its zones
  int scan_resolution;
  uint16_t request;

  bool wants(uint16_t layer) const { return (request & layer) != 0; }
  // The size follows from the selector, the scan resolution and the layer's own reduction bits in
  // the request.
  I2COORD layer_size(ColourLayer layer, const CImage& selector) const {
    const uint16_t first_bit =
        layer == ColourLayer::foreground ? layer_request::foreground_reduction : layer_request::background_reduction;
    return size_at_resolution(
        selector, layer_resolution(layer, selector.x_resolution(), scan_resolution, reduction(request, first_bit)));
  }
};

enum class SelectorSource { letters, zones, text_objects };

// Letters come first if their setting is on and the page has some, then text objects, and zones
// are what remains. get_mrc_layers_new asks the same question to learn whether zones must be
// located, so both must go through this function.
SelectorSource selector_source(const CPage& page) {
  constexpr int kZoneMethod = 2;
  if (sts_bMRCEnableSelectorfromLetter && !page.GetLetters().empty()) return SelectorSource::letters;
  const bool wants_objects = sts_bMRCEnableNewSelectorCreate && mrc_selector_new_THR < kZoneMethod;
  return wants_objects ? SelectorSource::text_objects : SelectorSource::zones;
}

CImage make_selector(const CPage& page) {
  const SelectorSource source = selector_source(page);
  // Zones work from the page itself; the other two sources get ink to which light text was added
  // over the whole image.
  if (source == SelectorSource::zones) return selector_from_zones(page);
  const CImage& all = *page.GetImage(kOcrImage);
  const tagRECT area = whole(all);
  const CImage ink = with_light_text(all, {&area, 1});
  return source == SelectorSource::letters ? selector_from_letters(ink, page.GetLetters().GetText())
                                           : selector_from_text_objects(ink);
}

CImage make_background(const SplitTask& task, const CImage& selector) {
  const I2COORD size = task.layer_size(ColourLayer::background, selector);
  CImage covered = with_blurred_edges(selector, task.scan_resolution);
  const bool is_plain = sts_bMRCEnableNewBGCreate && mrc_bg_new_THR != 2 && mrc_bg_new_THR != 3;
  if (!is_plain) return create_background(task.colours, covered, size);
  // create_plain_layer takes a mask of the pixels that belong to its layer. The foreground passes
  // the selector as it is, so the background passes the inverse. create_background above gets the
  // covered pixels instead.
  covered.InvertRect();
  return create_plain_layer(task.colours, covered, size);
}

CImage make_foreground(const SplitTask& task, const CImage& selector, const CImage& background) {
  const I2COORD size = task.layer_size(ColourLayer::foreground, selector);
  const bool is_plain = sts_bMRCEnableNewFGCreate && mrc_fg_new_THR < 2;
  // The plain way doesn't use the background at all.
  if (is_plain) return create_plain_layer(task.colours, selector, size);
  ColourObjects plain;
  if (sts_bMRCEnableMultiSelectorLayer != 0 && mrc_fg_new_layer == 0) {
    // The search gets a copy as its mask, so the selector used below stays as it was. Without a
    // search the list of objects is empty.
    CImage mask = selector;
    plain = find_colour_objects(mask, task.colours);
  }
  return create_foreground(task.colours, selector, background, size, plain.objects);
}

/// A cancelled run throws `RunCancelled`.
std::vector<PageLayer> split(const SplitTask& task) {
  // The box is that of the copied part, so layers are placed relative to the part's corner and not
  // the page's.
  const tagRECT page_area = whole(*task.page.GetImage(kOcrImage));
  const LayerBox page_box = to_layer_box(page_area);
  save_by_template(_save_MRCBW.text(), *task.page.GetImage(kBilevelImage), task.page);
  CImage selector = timed(_Selector_generation_time, [&task] { return make_selector(task.page); });
  end_if_cancelled();
  // Done before any layer is made, because layer sizes and masks are derived from the reduced
  // selector.
  selector = reduced_selector(selector, selector_resolution(selector.x_resolution(), task.scan_resolution));
  save_by_template(_save_selector.text(), selector, task.page);
  end_if_cancelled();
  // A request for neither layer still makes and saves the selector, then returns an empty list.
  if (!task.wants(layer_request::foreground | layer_request::background)) return {};
  std::vector<PageLayer> above;
  if (task.wants(layer_request::foreground) && wants_solid_layers()) {
    above = make_solid_layers(selector, task.colours, task.page);
    end_if_cancelled();
  }
  // Made even when only the foreground is wanted, since make_foreground takes it as input.
  const CImage background = make_background(task, selector);
  end_if_cancelled();
  // A selector without ink gives no foreground, so the result may hold the background alone.
  if (task.wants(layer_request::foreground) && !wants_solid_layers() && !IsImgEmpty(selector)) {
    above.push_back({page_box, make_foreground(task, selector, background), selector});
    end_if_cancelled();
  }
  // The first place always belongs to the background. If it wasn't asked for, an empty layer stays
  // there, and the others still start at index 1. Tidying touches only this output; the foreground
  // was made from the untidied background.
  std::vector<PageLayer> layers(1);
  if (task.wants(layer_request::background)) layers[0] = {page_box, tidied(background), {}};
  std::ranges::move(above, std::back_inserter(layers));
  return layers;
}

}  // namespace

RECERR get_mrc_layers_new(const CPage& page, uint16_t request, const tagRECT* area, MRC_LAYER_LIST** list) {
  const CImage* colours = page.GetColours();
  const CImage* ink = page.GetImage(kOcrImage);
  if (sts_bMRCEnableSelectorFastBin && colours && !ink) {
    // The caller's page is const, so ink is added to a copy. add_ink attaches the image that was
    // lacking, so the second call can't come here again.
    CPage complete(page);
    add_ink(complete);
    return get_mrc_layers_new(complete, request, area, list);
  }
  if (!ink || !page.GetImage(kBilevelImage)) return kErrNoImage;
  if (!colours || colours->bits_per_pixel() == 1) {
    return _kRecSetError(kErrOneBitColourImage, "mrc", __LINE__, "it is black and white, and has no layers");
  }
  const tagRECT all = whole(*ink);
  const tagRECT part = area ? *area : all;
  // A rectangle that clipping would change reaches beyond the ink and is refused.
  if (part.is_empty() || ink->clip(part) != part) return kErrZoneLayout;

  std::optional<CImage> changed;
  // The cut comes before the palette conversion, so only the part is converted.
  if (part != all) changed = colours_of_part(*colours, *ink, part);
  if (colours->IsPalette()) changed = to_colour(changed ? *changed : *colours);
  if (changed) colours = &*changed;
  // A strip one pixel wide or high isn't split; its colours become the single layer, without a
  // selector.
  if (part.width() == 1 || part.height() == 1) {
    *list = hand_over_layers({{to_layer_box({0, 0, part.width(), part.height()}), *colours, {}}});
    return 0;
  }
  CPage copy;
  copy_part(page, part, copy);
  // Asks about the copy, because letters may lie outside the part: a page with letters can still
  // need zones here.
  if (page.OCRZoneCount() == 0 && selector_source(copy) == SelectorSource::zones) {
    if (RECERR error = locate_zones(copy, kAutomaticDescriptor, 0, {})) return error;
  }
  try {
    *list = hand_over_layers(split({*colours, copy, scanned_resolution(page), request}));
  } catch (const RunCancelled&) {
    // The caller's list is left untouched in this case, as split throws before anything is
    // assigned.
    return kErrCoreStopped;
  }
  return 0;
}

}  // namespace tevk
