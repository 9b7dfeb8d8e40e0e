/*
 * Wraps the engine's functions for hosts. A call takes the engine's turn, turns its handle into a
 * page or context, runs its body and answers with an error code or number. The helpers stack up:
 * `change_page` and `ask_context` go through `ask_page`, which goes through `guarded`, while
 * functions that answer numbers use `guarded_number`. All calls share the turn and the count of
 * open calls, by which work asked for by a callback is told from work that a host starts. Output
 * pointers are mostly cleared first, so that a failure leaves them null.
 */
#include "engine/face/exports.h"

#include <algorithm>
#include <cstdlib>
#include <source_location>

#include "engine/chop/cut_path.h"
#include "engine/colour/layers/background_consolidation.h"
#include "engine/colour/layers/memory_layers.h"
#include "engine/colour/layers/page_layers.h"
#include "engine/colour/palette_consolidation.h"
#include "engine/face/finish/post_process.h"
#include "engine/face/font_attributes_run.h"
#include "engine/face/images/image_clumps.h"
#include "engine/face/images/zone_render.h"
#include "engine/face/layers/split_page.h"
#include "engine/face/locate/locate_zones.h"
#include "engine/face/page_queries.h"
#include "engine/face/read/lost_points.h"
#include "engine/face/read/marked_noise.h"
#include "engine/face/read/recognize_page.h"
#include "engine/face/read/second_look.h"
#include "engine/face/read/side_reading.h"
#include "engine/face/session_scope.h"
#include "engine/face/viewer/pattern_view.h"
#include "engine/face/viewer/show_page.h"
#include "engine/lines/page/tree_lines.h"
#include "engine/lines/rule_removal.h"
#include "engine/lines/voting/vote_lines.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/outlines/polygon_rects.h"
#include "engine/recog/classifier_set.h"
#include "engine/run/run_state.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/text/dictionary.h"

// Here hosts enter the engine: handles are checked, calls wait for their turn, and nothing is thrown any further.
namespace tevk {
namespace {

constexpr char source[] = "vornafaceB";

using Location = std::source_location;

/// The calls that are under way: one, and those that its callbacks make. For whoever has the turn.
int open_calls = 0;

// Holds the turn for as long as it lives. The mutex is recursive, so a callback can enter again on
// the same thread, while other threads wait. The count goes up after the turn is taken and down
// before it is released, so it is only touched by the thread that has the turn.
class Call {
 public:
  Call() : turn_(take_turn()) { ++open_calls; }
  ~Call() { --open_calls; }
  Call(const Call&) = delete;
  Call& operator=(const Call&) = delete;

 private:
  std::unique_lock<std::recursive_mutex> turn_;
};

// The default location is evaluated where the function is called. Helpers built on this one
// therefore take a location themselves and pass it on, so that a report names the line of the
// exported function and not that of the helper.
template <class Body>
RECERR guarded(Body&& body, Location at = Location::current()) {
  const Call call;
  return run_guarded(source, static_cast<int>(at.line()), std::forward<Body>(body));
}

/// For functions that answer a number: `otherwise` when something is thrown.
template <class Body>
int32_t guarded_number(int32_t otherwise, Body&& body, Location at = Location::current()) {
  const Call call;
  try {
    return body();
  } catch (...) {
    // Only the handling of the exception is wanted here; its code is dropped because the caller
    // expects a number.
    code_of_exception(source, static_cast<int>(at.line()));
    return otherwise;
  }
}

/// What a caller must hand over: without it the call ends, and says so.
template <class Argument>
Argument& needed(Argument* argument) {
  if (!argument) s_halt(0, "an argument is null that is needed");
  return *argument;
}

/// The engine knows one page at a time: a callback that began another one would spoil the page that it was called for.
void refuse_in_callbacks() {
  // The count includes the call that asks, so 1 means a host's own call and 2 or more means one
  // made from a callback.
  if (open_calls > 1) s_halt(0, "a callback can't change pages or end recognition while the engine works");
}

/// Forgets that an earlier run was cancelled. What callbacks call belongs to the run that called them.
void begin_run() {
  if (open_calls == 1) clear_cancel();
}

/// Asks something about the page that a handle stands for.
template <class Body>
RECERR ask_page(const void* handle, Body&& body, Location at = Location::current()) {
  return guarded(
      [&]() -> RECERR {
        CPage* page = CPage::CheckHandle(handle);
        return page ? body(*page) : kErrInvalidPage;
      },
      at);
}

/// The same of the engine's data.
template <class Body>
RECERR ask_context(const void* handle, Body&& body, Location at = Location::current()) {
  return ask_page(
      handle,
      [&](CPage& page) {
        PPARSE_CONTEXT* context = page.GetEngineContext();
        return context ? body(*context) : kErrEngine;
      },
      at);
}

/// Runs a step on the page that a handle stands for.
template <class Body>
RECERR change_page(const void* handle, Body&& body, Location at = Location::current()) {
  // The refusal comes before the current page is set, so a callback's attempt leaves the outer
  // call's page current.
  return ask_page(
      handle,
      [&](CPage& page) {
        refuse_in_callbacks();
        set_current_page(&page);
        return body(page);
      },
      at);
}

/// Hands an array to a host that releases it with free().
template <class Record>
void hand_over(const std::vector<Record>& records, Record** out) {
  // Asks for at least one byte, because malloc(0) may return null, which would pass for a lack of
  // memory. An empty list thus gives a pointer that isn't null and must still be released.
  std::size_t bytes = records.size() * sizeof(Record);
  *out = static_cast<Record*>(std::malloc(std::max<std::size_t>(bytes, 1)));
  if (!*out) throw std::bad_alloc();
  std::ranges::copy(records, *out);
}

std::optional<tagRECT> optional_rect(const tagRECT* rect) { return rect ? std::optional(*rect) : std::nullopt; }

}  // namespace

// Everything that lives as long as the process is made when it is first used.
RECERR InitVorna() { return 0; }
RECERR QuitVorna() { return 0; }
RECERR InitRecognition() { return 0; }

// Fonts, classifiers, dictionaries and engine state are shared by all pages, so they can't be
// dropped from a callback while the outer call still works with them.
RECERR ShutdownRecognition() {
  return guarded([] {
    refuse_in_callbacks();
    constexpr StepLog log_step{LogModule::engine, source};
    log_step("class_mgr.shutdown...\n");
    fonttab_clear(page_fonts());
    classifier_set_shutdown();
    log_step("dict_mgr.clear...\n");
    dict_mgr().clear();
    release_engine_state();
  });
}

// Takes no turn on purpose: the call to be cancelled holds it, and waiting for it would delay the
// cancel until that run was over.
RECERR CancelProcess() {
  cancel_run();
  return 0;
}

RECERR LocateVornaZones(CPage* handle, uint32_t descriptor, uint32_t options, ProgressCallback progress,
                        void* context) {
  return change_page(handle, [&](CPage& page) {
    // Happens only once the turn is held, so a call that is still waiting can't wipe out a cancel
    // meant for the run before it.
    begin_run();
    return locate_zones(page, descriptor, options, {progress, context});
  });
}

// Reads the page, looks again, and then tidies the letters in place before side text is read. An
// error in either of the first two steps ends the call at once, and letters already added stay in
// the host's container.
RECERR VornaRecognize(CPage* handle, ProgressCallback progress, void* context, const CLetterCont* known_letters,
                      CLetterCont* letters, void*) {
  return change_page(handle, [&](CPage& page) {
    begin_run();
    // A host that wants no letters may pass null; the steps then write to this container, which
    // goes when the call ends.
    CLetterCont nowhere;
    CLetterCont& text = letters ? *letters : nowhere;
    // The host's container may already hold letters, of earlier pages for instance. With 120 in
    // it, this is 120, and the later steps are given that number to tell the new letters from the
    // old.
    const int read_before = text.size();
    if (RECERR error = recognize_page(page, known_letters, text, {progress, context})) return error;
    if (RECERR error = look_again(page, known_letters, text, read_before, {progress, context})) return error;
    if (postprocess_noisy) drop_marked_noise(text, read_before);
    restore_points(text, read_before);
    return read_side_text(page, text, read_before, {progress, context});
  });
}

RECERR VornaPostProcess(int32_t session, CPage* handle, uint8_t without_forms, uint32_t) {
  return change_page(handle, [&](CPage& page) {
    // Must outlive the post-processing, so it is a named local and not a temporary.
    SessionScope scope(session);
    return post_process_page(page, without_forms != 0);
  });
}

// Goes through `change_page` so that a callback can't free the context that the outer call is
// using. The page itself and its zones remain.
RECERR FreeVornaData(CPage* handle, uint8_t) {
  return change_page(handle, [](CPage& page) {
    free_engine_data(page);
    return 0;
  });
}

RECERR VornaPCON1(int32_t session, CPage* handle) {
  const RECERR result = change_page(handle, [&](CPage& page) { return run_pcon(session, page); });
  // This function reports a bad handle with a different code from the other exports, so the common
  // one is translated; other results pass unchanged.
  return result == kErrInvalidPage ? kErrNoPage : result;
}

RECERR GetMargins(CPage* handle, tagRECT* area) {
  return ask_context(handle, [&](PPARSE_CONTEXT& context) {
    const std::optional<tagRECT> margins = page_margins(context);
    // The area is only demanded when there are margins to write. Without them the answer is an
    // error and the area stays as it was.
    if (margins) needed(area) = *margins;
    return margins ? 0 : kErrEngine;
  });
}

RECERR GetFrames(CPage* handle, int32_t (*frame)(CELL_INFO*, void*), void* context) {
  return ask_context(handle, [&](PPARSE_CONTEXT& data) {
    // The callback is checked per frame, so null is accepted for a page without frames. What the
    // callback answers is ignored, and it is called for each frame.
    for (CELL_INFO& found : page_frames(data)) needed(frame)(&found, context);
    return 0;
  });
}

// Answers -1 for a bad handle, for a zone without a line count and for anything thrown, so a host
// can't tell these apart.
int32_t GetLineNumber(CPage* handle, int32_t zone) {
  return guarded_number(-1, [&] {
    const CPage* page = CPage::CheckHandle(handle);
    return page ? zone_line_count(*page, zone).value_or(-1) : -1;
  });
}

RECERR ParseTable(CPage* handle) { return change_page(handle, parse_table); }

RECERR RenderOCRImage(CPage* handle, uint8_t only_drop_regions) {
  return change_page(handle, [&](CPage& page) { return render_zones_image(page, only_drop_regions != 0); });
}

RECERR VoteLines(CPage* handle, const DLIST<POLY_BASE>* tree, const ISLIST<POLY_REGN>* other_regions,
                 const Palette* palette) {
  // Nothing to vote on counts as success, and is answered before the handle is even checked.
  if (!tree || !other_regions) return 0;
  // The page reference and the dereferenced lists select the engine's overload, not this function
  // again.
  return change_page(handle, [&](CPage& page) { return VoteLines(page, *tree, *other_regions, palette); });
}

int32_t CreateHorLineRects(CPage* handle, tagRECT** rects) {
  return guarded_number(0, [&] {
    // Cleared first, so that a bad handle or a page without engine data leaves null beside the
    // count of 0.
    needed(rects) = nullptr;
    const CPage* page = CPage::CheckHandle(handle);
    if (!page || !page->GetEngineContext()) return 0;
    const std::vector<tagRECT> found = collect_hor_line_rects(page->GetEngineContext()->tree);
    // The array comes from malloc and is released with free(). If no lines are found the count is
    // 0 but the pointer isn't null, and it still has to be released.
    hand_over(found, rects);
    return static_cast<int32_t>(found.size());
  });
}

RECERR VornaLineRemoval(CImage* image, const tagRECT* area, RLINE** found, int32_t* found_count, uint32_t mode,
                        int32_t min_size, const RLINE* lines, int32_t line_count) {
  // Both outputs are optional and are reset before anything can fail, so a host may look at them
  // whatever the result.
  if (found) *found = nullptr;
  if (found_count) *found_count = 0;
  return guarded([&] {
    // No page is involved, so this may be called from a callback; in that case `begin_run` leaves
    // the outer run's cancel state alone.
    begin_run();
    // Null lines or a negative count give an empty span, which means that no lines are known
    // beforehand.
    const std::span<const RLINE> known(lines, lines ? std::max(line_count, 0) : 0);
    const RemovedRules removed = line_removal(needed(image), {optional_rect(area), mode, min_size, known});
    if (found_count) *found_count = static_cast<int32_t>(removed.lines.size());
    // Unlike the count, the array is handed over only if it has entries, so here no lines means a
    // null pointer. The lines are delivered even when the removal reports an error.
    if (found && !removed.lines.empty()) hand_over(removed.lines, found);
    return removed.error;
  });
}

int32_t Poly2Shapet(const POLY_VECT* outline, tagRECT** rects) {
  return guarded_number(0, [&] {
    needed(rects) = nullptr;
    const std::vector<tagRECT> cover = polygon_to_rects(needed(outline));
    // An empty cover leaves the pointer null with a count of 0. Otherwise the array comes from
    // new[] and needs delete[], not free() as the arrays of `hand_over` do.
    if (cover.empty()) return 0;
    *rects = new tagRECT[cover.size()];
    std::ranges::copy(cover, *rects);
    return static_cast<int32_t>(cover.size());
  });
}

RECERR VornaSegmentation(CImage* image, const tagRECT* area,
                         int32_t (*clump)(const tagRECT*, void*, void*, int32_t, void*), void* context) {
  return guarded([&] {
    begin_run();
    return segment_image_clumps(needed(image), optional_rect(area), [&](const tagRECT& box, bool vertical) {
      // The host's number becomes a bool: 0 is false, everything else true. The two pointers in
      // the middle are always null, and the direction arrives as 0 or 1.
      return needed(clump)(&box, nullptr, nullptr, vertical, context) != 0;
    });
  });
}

RECERR RemoveIncompleteObjects(CImage* image, const tagRECT* rect, uint32_t largest_hole) {
  return guarded([&] {
    begin_run();
    // The rectangle is required here, whereas segmentation takes null for an area that isn't
    // given.
    return remove_incomplete_objects(needed(image), needed(rect), largest_hole);
  });
}

// Answers 1 when a path is found and -1 when there is none or something is thrown. Only in the
// first case is `cut` written, and it needs room for four numbers: a start of (12, 0) and a
// direction of (1, 3) give 12, 0, 1, 3.
int32_t vorna_vp_one(VP_BITMAP* bitmap, uint32_t characters, uint8_t mode, int32_t* cut) {
  return guarded_number(-1, [&] {
    const std::optional<CutPath> found = find_cut_path(needed(bitmap), characters, CutPathMode{mode});
    if (!found) return -1;
    const int32_t values[] = {found->start.x, found->start.y, found->direction.x, found->direction.y};
    std::ranges::copy(values, &needed(cut));
    return 1;
  });
}

int32_t ColorConsImage(PIXELS* source_image, int32_t mode, PIXELS* result, RGB8* palette, int32_t merge_limit,
                       uint32_t** counts) {
  return guarded_number(0, [&] {
    needed(counts) = nullptr;
    RgbPalette colours;
    // The palette is both input and output: the host's array must have as many entries as
    // `RgbPalette`. The work is done on a copy, so a failure in the consolidation leaves the
    // host's palette as it was.
    std::copy_n(&needed(palette), colours.size(), colours.begin());
    const ConsolidatedColours left = color_cons_image(needed(source_image), mode, needed(result), colours, merge_limit);
    std::ranges::copy(colours, palette);
    *counts = new uint32_t[left.pixels.size()];
    // One count per entry of `left.pixels`, in an array from new[] that the host has to release
    // with delete[].
    std::ranges::copy(left.pixels, *counts);
    return left.count;
  });
}

int32_t ColorConsPalette(objcolor* colours, int32_t count, RGB8* palette, int32_t merge_limit) {
  return guarded_number(0, [&] {
    RgbPalette entries;
    std::copy_n(&needed(palette), entries.size(), entries.begin());
    // Works in place on the host's colours; null or a negative count stands for none.
    const std::span<objcolor> known(colours, colours ? std::max(count, 0) : 0);
    const int left = color_cons_palette(known, entries, merge_limit);
    std::ranges::copy(entries, palette);
    return left;
  });
}

RECERR ConsolidateBG(CPage* handle, int32_t method, CImage* background, int32_t merge_limit, CImage** result) {
  if (result) *result = nullptr;
  // The handle is only checked: the page isn't used or made current, so a callback may call this
  // too.
  return ask_page(handle, [&](CPage&) {
    CImage*& made = needed(result);
    // `made` refers to the host's pointer, which is assigned only after the image is complete. If
    // the consolidation throws, it stays null; otherwise the host owns the image.
    made = new CImage(consolidate_background(needed(background), static_cast<Flattening>(method), merge_limit));
    return 0;
  });
}

RECERR GetMrcLayersNew(CPage* handle, uint16_t request, const tagRECT* area, MRC_LAYER_LIST** layers) {
  if (layers) *layers = nullptr;
  return change_page(handle, [&](CPage& page) {
    begin_run();
    // Taking the address of the checked reference gives the same pointer back, but ends the call
    // if it is null.
    return get_mrc_layers_new(page, request, area, &needed(layers));
  });
}

RECERR DeleteMrcLayers(MRC_LAYER_LIST* layers) {
  delete_mrc_layers(layers);
  return 0;
}

// No page is handed out as files: whoever asks learns so, and the page remembers that it was asked.
RECERR GetMrcMemLayers(CPage* handle, MRC_MEM_LAYER_LIST** layers) {
  if (layers) *layers = nullptr;
  return ask_page(handle, [](CPage& page) {
    // Made once per page; later requests find the object there and only get the error again.
    if (!page.GetMrcObject()) page.SetMrcObject(std::make_shared<MrcClass>(page));
    return kErrEngine;
  });
}

RECERR LoadMrcMemLayers(const MRC_MEM_LAYER_LIST* layers, CPage** page) {
  return guarded([&] {
    if (needed(layers).count > 0) needed(layers->layers), needed(page) = nullptr;
    std::unique_ptr<CPage> made;
    const RECERR error = load_mrc_mem_layers(*layers, made);
    // Until this point `made` owns the page and frees it if loading throws. A page that was made
    // is handed over whatever the error code says, so the host must release it even then.
    if (made) *page = made.release();
    return error;
  });
}

RECERR DeleteMrcInfo(MrcClass* info) {
  // The page holds the object by a shared pointer, so it is let go there and not deleted.
  // Afterwards `info` may point to nothing.
  if (info) info->page().SetMrcObject(nullptr);
  return 0;
}

RECERR DeleteMrcMemLayers(MRC_MEM_LAYER_LIST* layers) {
  delete_mrc_mem_layers(layers);
  return 0;
}

// Without a page that lives, the viewer shows the one that it knows.
void show_page_impl(const char* caption, CPage* page, void*, int32_t) {
  // The function returns nothing, so an error caught by `guarded` doesn't reach the host.
  guarded([&] { show_page(CPage::CheckHandle(page), caption ? caption : ""); });
}
void show_page_close() { guarded(close_show_page); }
void show_pav_impl(CPage* page, void*, void*) {
  guarded([&] { show_pattern_step(CPage::CheckHandle(page), 0, 0); });
}

// Without controls none of the outputs is touched, so a host should set them beforehand. When
// there are controls, all four pointers are required, even for a count of 0.
void GetPAVCtrls(uint16_t* values, int32_t count, uint32_t* a, uint32_t* b, uint32_t* c) {
  guarded([&] {
    const std::optional<PatternViewControls> controls = pattern_view_controls();
    if (!controls) return;
    // At most three values exist: a count of 5 copies 3, and a count of -1 copies none.
    std::copy_n(controls->values.begin(), std::clamp(count, 0, 3), &needed(values));
    needed(a) = controls->options[0];
    needed(b) = controls->options[1];
    needed(c) = controls->options[2];
  });
}

void DrawPAVUI(const PAV_STATE* state) {
  guarded([&] { draw_pattern_view(needed(state)); });
}

}  // namespace tevk
