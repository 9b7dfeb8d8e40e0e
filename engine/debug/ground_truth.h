#pragma once
// Where a program that measures accuracy gets hold of the engine's results.
#include <memory>
#include <string>
#include <vector>

#include "host/base/list.h"

namespace tevk {

class MANWIN;
class POLY_BASE;
class POLY_REGN;
struct DISPLAY_OPTIONS;

using GroundTruthRun = void (*)(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& text_regions);
/// Called for each page that was read while the parameter `arg_t` names the true text or `teeout_cheats` is set; null
/// for nobody.
void set_ground_truth_run(GroundTruthRun run);
void run_ground_truth_test(DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>& text_regions);

/// What was read beside the true text, for a viewer. `view` is one of `Comparison`.
class TruthView {
 public:
  struct ErrorKind {
    std::string name;
    int errors;
  };

  virtual ~TruthView() = default;
  virtual std::vector<ErrorKind> error_kinds(uint32_t view) = 0;
  /// Whether errors of a kind are shown, and counted among those that can be gone to.
  virtual void show_kind(uint32_t view, std::size_t kind, bool is_shown) = 0;
  virtual int count_errors(uint32_t view) = 0;
  /// Goes to one of them, from 0 on, and tells its kind.
  virtual std::string show_error(uint32_t view, int number, MANWIN& window) = 0;
  /// Marks all errors, or draws the regions of a truth that is a saved page.
  virtual void draw(const DISPLAY_OPTIONS& options, MANWIN& window) = 0;
};
/// Compares the regions with the text that the parameter `arg_p` names, or else `arg_t`; null when it can't be read.
using OpenTruthView = std::unique_ptr<TruthView> (*)(const ISLIST<POLY_REGN>& text_regions);
void set_truth_view(OpenTruthView open);
std::unique_ptr<TruthView> open_truth_view(const ISLIST<POLY_REGN>& text_regions);

}  // namespace tevk
