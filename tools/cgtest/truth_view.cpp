/*
 * Compares the page in the viewer with its reference and answers the viewer's questions about the
 * differences. Opening loads the reference, builds a second page from the regions and runs the
 * comparison once; later calls read or draw what the session found. View numbers below
 * Comparison::order are no comparisons, so each method sorts them out before it turns the number
 * into a DiffMode.
 */
#include "tools/cgtest/truth_view.h"

#include "engine/debug/display_modes.h"
#include "engine/debug/ground_truth.h"
#include "engine/face/viewer/region_drawing.h"
#include "host/base/host_parameters.h"
#include "host/image/debug_window.h"
#include "tools/cgtest/diff_session.h"
#include "tools/cgtest/result_page.h"

namespace tevk {
namespace {

class PageComparison : public TruthView {
 public:
  /// Words that pass for noise stay out on both sides: looking at a page mustn't change its text.
  bool open(const std::string& path, const ISLIST<POLY_REGN>& regions) {
    if (path.empty() || !load_ground_truth(reference_, path, NoiseWords::skipped)) return false;
    test_page_from_regions(result_, regions, NoiseWords::skipped);
    session_.run_timed_diff(reference_, result_);
    // Made-up boxes don't match the places on the real page, so such a reference gets its own
    // window. Otherwise the pointer stays null, and the session is given null.
    if (reference_.laid_out) {
      reference_window_ =
          MANWIN::create_window("Ground Truth Diffs", {0, 0, reference_.width + 1.0F, reference_.height + 1.0F});
    }
    return true;
  }

  std::vector<ErrorKind> error_kinds(uint32_t view) override {
    std::vector<ErrorKind> kinds;
    if (view < Comparison::order) return kinds;
    const ERR_COUNT& errors = comparison(view);
    for (std::size_t i = 0; i < errors.names().size(); ++i) kinds.push_back({errors.names()[i], errors.values()[i]});
    return kinds;
  }
  void show_kind(uint32_t view, std::size_t kind, bool is_shown) override {
    // The kind comes from the viewer and is checked against the list before it is used as an
    // index.
    if (view >= Comparison::order && kind < comparison(view).enabled().size())
      comparison(view).enabled()[kind] = is_shown;
  }
  int count_errors(uint32_t view) override {
    return view < Comparison::order ? 0 : comparison(view).count_shown_errors();
  }
  std::string show_error(uint32_t view, int number, MANWIN& window) override {
    return view < Comparison::order ? "" : comparison(view).show_error(number, window, reference_window_.get());
  }
  void draw(const DISPLAY_OPTIONS& options, MANWIN& window) override {
    if (options.comparison >= Comparison::order)
      return session_.draw(static_cast<DiffMode>(options.comparison), window, reference_window_.get());
    if (options.comparison != Comparison::reference) return;
    View view{options, window};
    // The tree has nodes just for a reference read from a saved page; for other kinds no regions
    // are drawn.
    for (const POLY_BASE* node : reference_.saved_tree) draw_region(view, *node, nullptr);
    draw_legend(view);
    window.update();
  }

 private:
  // Call it with a view from Comparison::order on; the cast checks nothing.
  ERR_COUNT& comparison(uint32_t view) { return session_.comparison(static_cast<DiffMode>(view)); }

  // Declared before the session, so they are destroyed after it.
  TEST_PAGE reference_, result_;
  DIFF_SESSION session_;
  std::unique_ptr<MANWIN> reference_window_;  // null where both stand on one page
};

std::unique_ptr<TruthView> open(const ISLIST<POLY_REGN>& regions) {
  auto view = std::make_unique<PageComparison>();
  // arg_p goes before arg_t. An empty path, or a reference that can't be read, gives no view at
  // all.
  if (!view->open(arg_p.empty() ? arg_t.text() : arg_p.text(), regions)) return nullptr;
  return view;
}

}  // namespace

// Hands over the function alone; the reference is loaded when that is called.
void plug_in_truth_view() { set_truth_view(open); }

}  // namespace tevk
