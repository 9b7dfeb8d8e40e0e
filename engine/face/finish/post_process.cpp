/*
 * Takes a page that was read through a fixed chain of finishing steps that work on the same page
 * in place. post_process_page runs the chain through one PostProcess object, then frees the
 * engine's data unless a setting keeps it. Lines are voted first, then tables parsed, letters
 * sorted, frames and rule lines added, and zones simplified and adjusted before the dumps. Steps
 * that need outlines or regions take them from the parse context; a page without one skips them or
 * gets empty lists. Line voting and table parsing can end the chain with an error, while answers
 * of later steps only reach the log.
 */
#include "engine/face/finish/post_process.h"

#include <stdexcept>
#include <string>
#include <type_traits>

#include "engine/colour/text/foreground_colours.h"
#include "engine/debug/layout_dump.h"
#include "engine/debug/page_view.h"
#include "engine/face/engine_context.h"
#include "engine/face/finish/graphic_placeholders.h"
#include "engine/face/finish/original_frames.h"
#include "engine/face/finish/page_fault.h"
#include "engine/face/viewer/show_page.h"
#include "engine/lines/letters/find_leaders.h"
#include "engine/lines/voting/vote_lines.h"
#include "engine/params/pipeline.h"
#include "engine/pdf/tags/tag_zones.h"
#include "engine/tables/find_tables.h"
#include "engine/zones/bullets/bullets.h"
#include "engine/zones/content/page_consolidation.h"
#include "engine/zones/frames/frames.h"
#include "engine/zones/frames/rule_line_zones.h"
#include "engine/zones/graphics/zone_simplification.h"
#include "engine/zones/inner_lines.h"
#include "engine/zones/zone_coordinates.h"
#include "host/base/file_bytes.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/page/check_letters.h"
#include "host/page/letter_order.h"
#include "host/page/page_layout.h"

namespace tevk {
namespace {

constexpr char source[] = "Vorna";

/// Whoever has text searched, but no tables. Where a caller marked all zones, neither is.
bool excludes_tables(uint32_t descriptor) {
  // The kSureText bit alone makes this false, whatever the two searches say.
  return text_search(descriptor) != kNotSearched && table_search(descriptor) != kSearched && !(descriptor & kSureText);
}

// Holds the page by reference and the context by plain pointer, so it owns neither and must not
// outlive them. post_process_page keeps it to one expression, which ends before the engine's data
// is freed.
class PostProcess {
 public:
  // Members are initialised in the order of their declaration, and wants_tables_ reads context_
  // and descriptor_, so those two must stay declared before it. Either descriptor is enough to
  // rule tables out.
  PostProcess(CPage& page, bool without_forms)
      : page_(page),
        context_(page.GetEngineContext()),
        descriptor_(page_layout_flags(page)),
        wants_tables_(!excludes_tables(descriptor_) && !(context_ && excludes_tables(context_->descriptor))),
        without_forms_(without_forms) {
    // Must come after wants_tables_ is set, because that still reads the descriptor the context
    // held before.
    if (context_) context_->descriptor = descriptor_;
  }

  /// Each step works on what those before it left.
  RECERR run() {
    // A nonzero code skips everything below, the dumps included, and post_process_page then
    // returns without freeing the engine's data.
    if (RECERR error = vote_lines()) return error;
    if (RECERR error = parse_tables()) return error;
    sort_letters();
    add_frames_and_lines();
    mark_leaders_and_bullets();
    mark_ends_and_colours();
    finish_zones();
    show_results();
    // Runs with or without a context. Where there is one, mark_ends_and_colours has called it
    // already, before finish_zones worked on the zones.
    logged("SetMakeUpEOFFlags...\n", "Ok(%d) SetMakeUpEOFFlags\n", [this] { SetMakeUpEOFFlags(page_); });
    show_page(&page_, "Final");
    return 0;
  }

 private:
  RECERR vote_lines();
  RECERR parse_tables();
  void sort_letters();
  void add_frames_and_lines();
  void mark_leaders_and_bullets();
  void mark_ends_and_colours();
  void finish_zones();
  void show_results();

  /// Runs a step between two lines of the log; the second may tell its answer.
  template <class Step>
  RECERR logged(const char* before, const char* after, Step step) {
    log_text(LogModule::engine, 6, source, __LINE__, "%s", before);
    RECERR answer = 0;
    // A void result can't be assigned to the answer, so the branch is picked at compile time, and
    // the log gets 0 for such a step.
    if constexpr (std::is_void_v<std::invoke_result_t<Step>>) {
      step();
    } else {
      answer = step();
    }
    log_text(LogModule::engine, 6, source, __LINE__, after, answer);
#ifndef NDEBUG
    // Checked after each logged step, so the exception names the step that broke the page. A page
    // that was faulty at construction is exempt, or its first step would be blamed.
    if (const std::string fault = page_fault(page_); !fault.empty() && was_sound_) {
      throw std::logic_error(std::string(before) + " leaves a broken page: " + fault);
    }
#endif
    return answer;
  }

  // An empty path means that the dump is switched off, so calls can stand between the steps
  // without a test of their own.
  void save_text(const ARRAY_THRESHOLD& path) const {
    if (!path.empty()) page_.GetLetters().WriteText(path.text());
  }
  void save_zones(const ARRAY_THRESHOLD& path) const {
    if (!path.empty()) write_text(path.text(), dump_page_layout(page_, ""));
  }

  CPage& page_;
  PPARSE_CONTEXT* context_;  // null on a page that wasn't located
  uint32_t descriptor_;
  bool wants_tables_;
  bool without_forms_;
#ifndef NDEBUG
  const bool was_sound_ = page_fault(page_).empty();  // a host may delete zones and leave their letters
#endif
};

RECERR PostProcess::vote_lines() {
  if (!context_) return 0;
  // Borrowed from the context, and null where that has no palette.
  const Palette* palette = context_->palette ? &*context_->palette : nullptr;
  if (RECERR error = VoteLines(page_, context_->tree, context_->other_regions, palette)) {
    return _kRecSetError(error, source, __LINE__);
  }
  return 0;
}

RECERR PostProcess::parse_tables() {
  if (find_checkboxes && !page_.isTextualPdf()) {
    logged("ImgFormPostProcessCheckboxInfo...\n", "OK(%d) ImgFormPostProcessCheckboxInfo...\n",
           [this] { write_check_boxes(page_); });
  }
  if (context_) {
    // Parsing runs even when tables aren't wanted; the second argument tells it so.
    const auto parse = [this] { return TableParse(page_, !wants_tables_); };
    if (RECERR error = logged("TableParse...", "OK TableParse.\n", parse)) {
      return _kRecSetError(error, source, __LINE__);
    }
    save_text(_save_txtA);
  }
  // Needs no context. The bit is tested separately because excludes_tables is false when it is
  // set, so wants_tables_ can still be true.
  if (!(descriptor_ & kSureText) && detect_nongridded_tables && wants_tables_) {
    const RECERR error = logged("FindNonGriddedTables...\n", "OK(%d) FindNonGriddedTables...\n",
                                [this] { return FindNonGriddedTables(page_); });
    if (error) return _kRecSetError(error, source, __LINE__);
  }
  // Cells aren't looked for in these.
  if (context_ && context_->tagged_zones) create_zones_from_tags(*context_->tagged_zones);
  return 0;
}

void PostProcess::sort_letters() {
  logged("SortLettersByCells...\n", "OK(%d) SortLettersByCells...\n", [this] { SortLettersByCells(page_); });
  if (context_ && page_.isTextualPdf()) {
    place_graphic_letters(page_, context_->tree, context_->other_regions);
  }
  save_zones(_save_aftertablebinzone);
  save_text(_save_txtN);
}

void PostProcess::add_frames_and_lines() {
  // Frames need the context's regions; the rule lines and the consolidation below do without and
  // run on every page.
  if (context_) {
    const Palette* palette = context_->palette ? &*context_->palette : nullptr;
    logged("add_frames...\n", "Ok add_frames\n", [&] { add_frames(page_, context_->other_regions, palette); });
    logged("MergeOriginalFrames...\n", "Ok MergeOriginalFrames\n", [this] { MergeOriginalFrames(page_); });
    MergeOriginalLines(page_, descriptor_);
  }
  logged("add_rulelines...\n", "Ok add_rulelines\n", [this] { add_rulelines(page_); });
  // Follows add_rulelines so that it also sees what that step added.
  logged("remove_line_zones_from_frame_boundaries\n", "OK remove_line_zones_from_frame_boundaries\n",
         [this] { remove_line_zones_from_frame_boundaries(page_); });
  logged("ConsolidatePage...\n", "OK ConsolidatePage:%i",
         [this] { return ConsolidatePage(page_, page_.GetPageDescriptor()); });
  save_text(_save_txtC);
}

void PostProcess::mark_leaders_and_bullets() {
  // Stand in for the context's tree and regions on a page that has none, so that both steps can
  // run there too.
  const DLIST<POLY_BASE> no_tree;
  const ISLIST<POLY_REGN> no_regions;
  logged("FindLeaders...\n", "OK(%d) FindLeaders\n",
         [&] { FindLeaders(page_, context_ ? context_->tree : no_tree, without_forms_); });
  save_text(_save_txtL);
  if (zconv_debug_bullets) {
    logged("signbullets...\n", "OK(%d) signbullets\n",
           [&] { return signbullets(page_, context_ ? context_->text_regions : no_regions); });
  }
  save_text(_save_txtS);
  save_text(_save_txtU);
}

void PostProcess::mark_ends_and_colours() {
  if (!context_) return;
  SetMakeUpEOFFlags(page_);
  logged("Foreground_text_color...\n", "Ok(%d) Foreground_text_color\n",
         [this] { foreground_colours_entry(page_, context_->palette_image.get(), without_forms_); });
}

void PostProcess::finish_zones() {
  logged("SimplifyZones...\n", "OK(%d) SimplifyZones\n", [this] { SimplifyZones(page_); });
  // Uses the flags read at construction, so a later change to the page's flags doesn't show here.
  logged("Adjust Zone Coord...\n", "OK Adjust Zone Coord:%i", [this] { return AdjustZoneCoords(page_, descriptor_); });
  remove_inner_lines(page_);
}

void PostProcess::show_results() {
  save_zones(_save_postprocbinzone);
  if (zconv_debug_displayAllZones) {
    show_zones(&page_, PIXELS(page_.GetImage(kBilevelImage)), "Zones before converting to Dasku");
  }
  show_page(&page_, "Zones, frames, rule-lines");
  if (cpparse_debuglikeqk) {
    dump_zones_file(&page_);
    show_image_with_zones(&page_);
  }
  save_page_layout_dump(&page_);
}

}  // namespace

RECERR post_process_page(CPage& page, bool without_forms) {
  // A page without the image for reading counts as done: the answer is 0, and its engine data
  // stays.
  if (!page.GetImage(kOcrImage)) return 0;
  if (RECERR error = PostProcess(page, without_forms).run()) return error;
  if (!zconv_donotdeletevornadata) free_engine_data(page);
  return 0;
}

}  // namespace tevk
