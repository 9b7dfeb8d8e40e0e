/*
 * Takes a page from its images to its finished zones. pparse_locate_zones saves debug images and
 * opens a context, run_pass looks for tags and chooses the classifier slot, and ZonePass::run does
 * the steps in order. Colours are parsed in a task beside the main path and joined early just
 * where the blocking needs them, otherwise after it. The steps share the context, whose tree and
 * region lists are filled by the blocking and read when zones are made.
 */
#include "engine/face/locate/zone_pass.h"

#include <future>
#include <optional>
#include <vector>

#include "engine/colour/areas/coloured_boxes.h"
#include "engine/colour/areas/region_colours.h"
#include "engine/debug/channel.h"
#include "engine/debug/dump_name.h"
#include "engine/debug/page_view.h"
#include "engine/face/locate/context_run.h"
#include "engine/face/locate/decomp_blocking_stage.h"
#include "engine/face/locate/page_tags.h"
#include "engine/face/locate/turned/side_text.h"
#include "engine/face/locate/user_zones.h"
#include "engine/face/locate/zone_attributes.h"
#include "engine/face/locate/zone_conversion.h"
#include "engine/face/page_classifier.h"
#include "engine/face/viewer/show_page.h"
#include "engine/lines/page/field_teeth.h"
#include "engine/model/page_options.h"
#include "engine/params/pipeline.h"
#include "engine/params/zones.h"
#include "engine/pdf/tags/tag_survey.h"
#include "engine/run/run_state.h"
#include "engine/zones/table_zone_colours.h"
#include "engine/zones/titles.h"
#include "engine/zones/zone_coordinates.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/base/task.h"
#include "host/image/files.h"
#include "host/page/searched_lines.h"

namespace tevk {
namespace {

void save_named(const ARRAY_THRESHOLD& path, const CImage* image) {
  if (!path.empty() && image) save_image(*image, path.text());
}

/// White where the map is set, a pixel for each cell.
CImage image_of_cells(const CellMap& cells) {
  CImage image(cells.width(), cells.height(), 8);
  for (int y = 0; y < cells.height(); ++y) {
    for (int x = 0; x < cells.width(); ++x) image.row(y)[x] = cells.at(x, y) ? 255 : 0;
  }
  return image;
}

constexpr char source[] = "pparseface";
constexpr StepLog log_step{LogModule::engine, "vornafaceB"};

/// Nothing when it fails: then the page has no colours.
std::optional<ColourRegions> parse_colours(const ReducedColours& colours) {
  // Failures end here, inside the task, so that the page goes on without colours instead of
  // failing when the task is joined.
  try {
    log_step("color_decomp_image...\n");
    ColourRegions regions = color_decomp_image(colours);
    log_step("ok color_decomp_image\n");
    return regions;
  } catch (...) {
    code_of_exception(source, __LINE__);
    log_step("ColorParse: GPFAULT\n");
    return {};
  }
}

/// The steps from the page's images to its zones.
class ZonePass {
 public:
  explicit ZonePass(PPARSE_CONTEXT& context)
      : context_(context), page_(context.page), keep_zones_(context.options & page_option::keep_zones) {}

  RECERR run();

 private:
  bool is_tagged() const { return context_.tagged_zones != nullptr; }
  bool has_option(uint32_t bit) const { return context_.options & bit; }
  /// A developer wants to see no more than these.
  static bool ends_with_regions() { return cpparse_onlycpparse == 2; }

  void tidy_kept_zones();
  void start_colour_parse();
  void choose_progress_base();
  void save_input() const;
  void clear_field_teeth();
  void settle_filling_method();
  void add_title_zones();
  void take_side_text();
  void join_colour_parse();
  void add_zone_regions();
  RECERR find_blocks();
  void empty_context();
  void colour_blocks();
  RECERR make_zones();

  PPARSE_CONTEXT& context_;
  CPage& page_;
  bool keep_zones_;
  // It looks at nothing that is changed meanwhile; letting go of it joins it.
  std::future<std::optional<ColourRegions>> colour_task_;
  // Empty until the task is joined, and afterwards too if the parse didn't run or failed.
  std::optional<ColourRegions> colours_;
  // Waits here from take_side_text until make_zones adds it to the page.
  std::vector<CZone> side_text_;
};

// Cuts the kept zones to the working image and deletes those of which nothing is left. It counts
// down, since a deletion moves the zones behind it.
void ZonePass::tidy_kept_zones() {
  for (int i = page_.OCRZoneCount() - 1; i >= 0; --i) {
    const std::span<const tagRECT> rects = page_.OCRZone(i).rects();
    // The rectangles are copied before the call, as the span looks into the very zone that is
    // changed.
    page_.SetOCRZoneLayout(i, clipped_to(context_.working_image, {rects.begin(), rects.end()}));
    if (page_.OCRZone(i).shape().IsEmpty()) page_.DeleteOCRZone(i);
  }
}

void ZonePass::start_colour_parse() {
  if (retain_colour != 1 || (context_.descriptor & kNoColourParse) || has_option(page_option::no_colours)) return;
  // Done before the fork, as it reads the page. The task then owns the reduced image and needs
  // nothing that later steps change.
  ReducedColours colours = reduce_colours(page_);
  // Without a task the future stays invalid, which join_colour_parse takes as no colours.
  if (colours.image.is_empty()) return;
  colour_task_ = fork_task([colours = std::move(colours)] { return parse_colours(colours); });
}

/// Form zones were searched before: their share of the progress is done.
void ZonePass::choose_progress_base() {
  // Has to be settled before the first report of progress. A descriptor that wants no zones of
  // blocks counts like a form zone on the page.
  bool has_forms = context_.descriptor & kNoBlockZones;
  for (int i = 0; i < page_.OCRZoneCount(); ++i) has_forms = has_forms || page_.OCRZone(i).type == WT_FORM;
  if (has_forms) context_.progress_base = sts_formDecompProgressMaxPercent;
}

void ZonePass::save_input() const { save_by_template(_save_pparseinputtiff.text(), context_.working_image, page_); }

/// Before outlines are traced: nobody reads the teeth then.
void ZonePass::clear_field_teeth() {
  if (!(sts_DecompTableFlags & kTablesByPageLines)) return;
  const CImage& ink = *page_.GetImage(kBilevelImage);
  find_page_lines(page_, {0, 0, ink.x_size(), ink.y_size()});
  match_searched_lines(page_, ink, context_.working_image);
  match_searched_lines(page_, ink, *page_.GetImage(kOcrImage));
}

void ZonePass::settle_filling_method() {
  const bool is_asked = detect_filling_method && !page_.isTextualPdf() && !has_option(page_option::no_filling_method) &&
                        !page_.GetPageFlag(PageFlag::SkipDotTypeDetection);
  if (is_asked) page_.SetDetectedFM(page_.is_dotted() ? FillingMethod::DotMatrix : FillingMethod::Normal);
  // Read back from the page, so that a method set there earlier holds when no detection is asked
  // for.
  context_.filling_method = page_.GetDetectedFM();
}

void ZonePass::add_title_zones() {
  const CImage& image = context_.working_image;
  // With a resolution of 300 both sides need more than 600 pixels; exactly 600 is too small.
  const bool is_large = image.x_size() > 2 * image.x_resolution() && image.y_size() > 2 * image.y_resolution();
  const bool only_in_zones = text_search(context_.descriptor) == kNotSearched;
  // Titles that may lie in zones alone have no place to be looked for when the user drew none.
  if (!title_on || !is_large || is_tagged() || keep_zones_ || has_option(page_option::no_titles) ||
      has_option(page_option::rotated_text) || (only_in_zones && page_.UserZoneCount() == 0)) {
    return;
  }
  insert_title_zones(page_, only_in_zones ? TitlePlace::in_zones : TitlePlace::anywhere, detect_titles(page_));
}

void ZonePass::take_side_text() {
  const bool is_wanted = find_rotated_text && !has_option(page_option::no_rotated_blocks) && !keep_zones_ &&
                         text_search(context_.descriptor) != kNotSearched;
  const bool is_searched = is_wanted && !has_option(page_option::rotated_text);  // which finds it among the regions
  // Where a file or a caller tells what is text, labels are told as well.
  if (is_searched && !is_tagged() && !page_.isTextualPdf() && page_.UserZoneCount() == 0) {
    // The namespace is needed, as the method's own name hides the function.
    side_text_ = tevk::take_side_text(context_.working_image);
  }
}

void ZonePass::join_colour_parse() {
  // Invalid when no task was started or when it was joined before, as get() uses the future up. So
  // run() and colour_blocks can both call this, and the second call does nothing.
  if (!colour_task_.valid()) return;
  std::optional<ColourRegions> found = colour_task_.get();
  if (!found) return;
  // Copied before the next line moves the rest away.
  context_.palette = found->palette;
  colours_.emplace(std::move(*found));
}

// Needs an empty tree, as it begins with the page's root. Outlines from the letters of a PDF need
// the colours, so for such pages the task must be joined by now.
void ZonePass::add_zone_regions() {
  log_step("AddUserAndGridZones...\n");
  AddUserAndGridZones(page_, context_.tree, context_.descriptor, keep_zones_);
  if (colours_ && page_.isTextualPdf()) new_outlines_from_pdf_letters(page_, context_.tree, *colours_);
  if (is_tagged()) {
    survey_tagged_zones(*context_.tagged_zones, context_.tree);
    // The front of the tree is the page's root. Its hints were set from the descriptor a moment
    // ago; on a tagged page they give way to a no for text and tables.
    POLY_REGN& root = *as_region(context_.tree.front());
    root.set_text_hint(Hint::no);
    root.set_table_hint(Hint::no);
  }
  if (zconv_debug_displayUserZones || ends_with_regions()) show_user_zones(context_.image, context_.tree);
  show_page(&page_, "UserZones & color regions");
}

// Makes the context ready for another try. The region lists just link to nodes that the tree
// holds, so they are emptied without freeing and before the tree goes; the other way round they
// would point to freed regions.
void ZonePass::empty_context() {
  for (DLIST<SEGMENT_LINE>& lines : context_.unused_lines) free_segment_line_list(lines);
  context_.text_regions.shallow_clear();
  context_.other_regions.shallow_clear();
  delete_poly_list(context_.margins);
  delete_poly_list(context_.tree);
  free_text_size_list(context_.text_sizes);
}

RECERR ZonePass::find_blocks() {
  // Stays empty unless run() joined the colours early, as colours_ has no value before that.
  CellMap separators;
  if (colours_ && !colours_->edge_map.empty()) {
    const CImage& image = context_.working_image;
    // The width and height must be those by which the edge map was laid out, since its bare data
    // says nothing about rows.
    separators = CellMap(colours_->edge_map.data(), image.x_size() / kCellSize + 2, image.y_size() / kCellSize + 2);
    if (!_save_noisemap.empty()) save_image(image_of_cells(separators), _save_noisemap.text());
  }
  // A copy of the page's zones alone. AddUserAndGridZones inserts and deletes zones, so a second
  // try that began with its results would add some twice.
  const CZoneContainer zones_before = page_;
  for (;;) {
    add_zone_regions();
    const StageAnswer answer = decompose_and_block(context_, separators);
    // An error ends the loop even when another run is asked for.
    if (answer.error || !answer.run_again) return answer.error;
    empty_context();
    // Assigns the zones and leaves the rest of the page as it is.
    static_cast<CZoneContainer&>(page_) = zones_before;
    if (is_tagged()) find_page_tags(context_);  // what was found lies in the tree that is gone
  }
}

void ZonePass::colour_blocks() {
  // The last place to wait for the task. When it was joined earlier this does nothing.
  join_colour_parse();
  if (!colours_) return;
  log_step("set_tablezone_colors...\n");
  set_tablezone_colors(page_, colours_->outlines, colours_->palette);
  log_step("ok set_tablezone_colors\n");
  log_step("combine_parser_outlines...\n");
  combine_parser_outlines(context_.tree, context_.other_regions, *colours_, page_.isTextualPdf());
  log_step("ok combine_parser_outlines\n");
  show_page(&page_, "Combined outlines");
}

RECERR ZonePass::make_zones() {
  log_step("ZConv...\n");
  // A null palette makes the zones' colours shades of grey.
  const RECERR result = convert_blocks_to_zones(page_, {.text_regions = context_.text_regions,
                                                        .other_regions = context_.other_regions,
                                                        .palette = context_.palette ? &*context_.palette : nullptr,
                                                        .descriptor = context_.descriptor,
                                                        .options = context_.options,
                                                        .text_in_tables = (context_.descriptor & kSureText) != 0});
  // After the conversion, which sorts the page's zones: so these stay at the end.
  for (const CZone& zone : side_text_) page_.InsertOCRZone(page_.OCRZoneCount(), zone);
  log_step("ok ZConv...\n");
  show_page(&page_, "Zones");
  return result;
}

// A step that returns something other than 0 ends the pass, and that value is the answer.
RECERR ZonePass::run() {
  if (keep_zones_) tidy_kept_zones();
  start_colour_parse();
  const bool only_graphics =
      graphic_search(context_.descriptor) == kSureContent && table_search(context_.descriptor) != kSureContent;
  // start_colour_parse has already looked at the caller's descriptor; the steps from here on see
  // the narrowed one.
  if (only_graphics) context_.descriptor = make_descriptor(kNotSearched, kNotSearched, kSureContent);
  choose_progress_base();
  if (RECERR stop = context_.report_percent(0)) return stop;

  save_input();
  clear_field_teeth();
  if (RECERR stop = context_.report_percent(25)) return stop;
  settle_filling_method();
  add_title_zones();
  take_side_text();
  // These two cases use colours during the blocking: a PDF with text for its outlines, the edge
  // map for the separators. Otherwise the task runs on beside the blocking.
  if (page_.isTextualPdf() || cpparse_createedgemap) join_colour_parse();
  if (run_is_cancelled()) return kErrCoreStopped;

  if (ends_with_regions()) {
    add_zone_regions();
    return 0;
  }
  if (RECERR error = find_blocks()) return error;
  // Between the two by need: it changes the tree that find_blocks fills, and its join supplies the
  // palette that make_zones passes on.
  colour_blocks();
  if (RECERR error = make_zones()) return error;
  if (RECERR stop = context_.report_percent(100)) return stop;
  // Not before make_zones, which reaches the regions of kept zones through these links.
  if (keep_zones_) page_.ForgetRegions();
  // A cancel during the last steps is still reported, even though the zones are made.
  return run_is_cancelled() ? kErrCoreStopped : 0;
}

RECERR run_pass(PPARSE_CONTEXT& context) {
  CPage& page = context.page;
  // Before the pass, whose steps ask the context for tagged zones to decide what they search.
  find_page_tags(context);
  choose_page_classifier_slot(context);
  const RECERR result = ZonePass(context).run();
  if (zconv_debug_displayAllZones) show_zones(&page, context.image, "The Zones After Pparse");
  return result;
}

}  // namespace

RECERR pparse_locate_zones(CPage& page, uint32_t descriptor, uint32_t options, ProgressListener progress) {
  log_text(LogModule::engine, 6, source, __LINE__, "LocateVornaZones...\n");
  _page_slope = page.GetActSlope();
  set_image_name(page.GetPathName().c_str());
  // Whoever asks for this image has it brought to the size of the others.
  if (!_save_preprocessedimg.empty()) save_named(_save_preprocessedimg, page.GetImage(kColourImage));
  const CImage* image = page.GetImage(kBilevelImage);
  save_named(save_bwimage, image);
  save_named(cpparse_savecolorimage, page.GetColours());
  focus_debug_channels(page);
  const RECERR result = run_with_new_context(page, {descriptor, options, progress}, run_pass);
  log_text(LogModule::engine, 6, source, __LINE__, "end LocateVornaZones: %i\n", result);
  return result;
}

}  // namespace tevk
