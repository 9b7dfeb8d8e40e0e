// Only the shared library takes this file in: programs that hold the engine themselves plug in what they want.
#include "tools/cgtest/ground_truth_run.h"
#include "tools/cgtest/known_letter_plugins.h"

namespace tevk {
namespace {

struct PlugIns {
  PlugIns() {
    plug_in_ground_truth_run();
    plug_in_known_letters();
  }
};
const PlugIns plug_ins;

}  // namespace
}  // namespace tevk
