// Only the shared library takes this file in: programs that hold the engine themselves plug in what they want.
#include "tools/cgtest/ground_truth_run.h"
#include "tools/cgtest/known_letter_plugins.h"
#include "tools/cgtest/truth_view.h"

namespace tevk {
namespace {

struct PlugIns {
  PlugIns() {
    plug_in_ground_truth_run();
    plug_in_known_letters();
    plug_in_truth_view();
  }
};
const PlugIns plug_ins;

}  // namespace
}  // namespace tevk
