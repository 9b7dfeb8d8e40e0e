/*
 * Holds the engine's state and run parameters and takes it from start to shutdown. fwx_init opens
 * a session with default values; parameters, language sets and contexts can then be set.
 * fwx_begin_recognition fits the loaded models to the language, and from then on loading is
 * refused until fwx_unload_all. fwx_shutdown also clears the state, so that fwx_init can run
 * again.
 */
#include "engine/fwx/fwx_engine.h"

#include <array>
#include <limits>

#include "engine/fwx/files/charset_table.h"
#include "engine/fwx/files/model_files.h"
#include "engine/fwx/files/model_sections.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kCoarsePage = 3;
constexpr int kLeastFineResolution = 230;  // dots per inch

using Parameters = std::array<int32_t, 72>;
// Guards the index into Parameters: the highest id, 71, is the last of 72 entries. 0 and 44 to 63
// are refused.
constexpr bool is_parameter(uint32_t id) { return (id >= 1 && id <= 43) || (id >= 64 && id <= 71); }

constexpr Parameters kDefaults = [] {
  Parameters parameters{};
  constexpr FWX_PARAMETER kValues[] = {{1, 5},     {2, 72},   {3, 1},    {4, 1},       {5, 32}, {7, 55},
                                       {8, 109},   {11, 999}, {13, 999}, {15, -30000}, {16, 2}, {17, 1},
                                       {18, 1},    {22, 1},   {23, 1},   {25, 102},    {26, 1}, {33, 100},
                                       {34, 1000}, {35, 1},   {40, 1},   {69, 6},      {70, 1}};
  for (const auto& [id, value] : kValues) parameters[id] = value;
  return parameters;
}();

Parameters run_parameters = kDefaults;

}  // namespace

FWX_STATE& fwx_state() {
  static FWX_STATE state;
  return state;
}

int fwx_init(std::span<const FWX_PARAMETER> parameters) {
  if (fwx_state().initialised) return kFwxRefused;
  // Indexed by parameter id. Given values replace these, id 0 is passed over, and 7 and above are
  // unknown.
  std::array<int32_t, 7> start{0, 157286400, 51200, 60000, 3200, 1, 0};
  for (const auto& [id, value] : parameters) {
    if (id >= start.size()) return kFwxUnknownParameter;
    if (id != 0) start[id] = value;
  }
  const int32_t memory = start[kFwxMemory] == -1 ? std::numeric_limits<int32_t>::max() : start[kFwxMemory];
  // The step has to stay below the memory: with 1000, a step of 999 passes and 1000 is refused.
  // The state is still untouched here.
  if (memory < 1 || start[kFwxMemoryStep] < 0 || start[kFwxMemoryStep] >= memory) return kFwxBadMemorySize;
  // Outlives fwx_shutdown, so the next session gets 2.
  static int sessions = 0;
  fwx_state() = {.initialised = true, .caller = start[kFwxCaller], .session = ++sessions};
  fwx_state().language_sets[0] = {0};
  // Takes number 1, so the first fwx_define_context after this answers 2.
  fwx_state().contexts = {{.flag = 1}};
  run_parameters = kDefaults;
  return 0;
}

int fwx_set_parameters(std::span<const FWX_PARAMETER> parameters) {
  for (const auto& [id, value] : parameters) {
    if (id == 0) continue;
    if (!is_parameter(id)) return kFwxUnknownParameter;
    if (fwx_state().recognising && id == kFwxDetail) return kFwxRefused;
    // Values are set one by one, so those before a refused entry stay in force.
    run_parameters[id] = value;
  }
  return 0;
}

int fwx_get_run_parameter(uint32_t id) { return is_parameter(id) ? run_parameters[id] : +kFwxNoValue; }

int fwx_get_state_word(uint32_t id) {
  const FWX_STATE& state = fwx_state();
  switch (id) {
    case kFwxStateBits:
      // Initialised with shapes but no charset table gives 1 + 2048 = 2049; recognition adds 64.
      return state.initialised | state.recognising << 6 | (fwx_code_page() != 0) << 11 | !fwx_charsets().empty() << 25;
    case kFwxIsReady:
      return state.initialised;
    case kFwxStateCaller:
      return state.caller;
    case kFwxStateCodePage:
      return fwx_code_page();
    case kFwxStateWords:
      return !state.settles_strokes;
    default:
      const bool is_unused = (id >= 2 && id <= 6) || id == 14 || id == 18 || id == 31;
      return is_unused ? 0 : kFwxNoValue;
  }
}

uint32_t fwx_define_language_set(std::span<const uint32_t> languages) {
  FWX_STATE& state = fwx_state();
  // Several languages get a new number, a single one goes by its own and none by 0: {7} answers 7.
  const uint32_t id = languages.size() > 1 ? ++state.last_language_set : languages.empty() ? 0 : languages[0];
  state.language_sets[id].assign(languages.begin(), languages.end());
  return id;
}

int fwx_define_context(std::span<const FWX_CONTEXT_PART> parts, uint32_t flag) {
  FWX_CONTEXT context{.flag = flag};
  for (const FWX_CONTEXT_PART& part : parts) {
    if (part.kind < 1 || part.kind > 4) return kFwxUnknownParameter;
    if (part.kind == 4) {
      context.language_set = part.value;
    } else {
      context.lists.push_back(part);
    }
  }
  // Reached only when each part has a known kind, so a refusal adds nothing.
  fwx_state().contexts.push_back(std::move(context));
  return static_cast<int>(fwx_state().contexts.size());
}

int fwx_begin_recognition(int resolution) {
  // Written directly, since fwx_set_parameters refuses this parameter during recognition. 200 dots
  // per inch set it to 3, 230 leave it as it is.
  if (resolution < kLeastFineResolution) run_parameters[kFwxDetail] = kCoarsePage;
  // Needed only on the first call: while recognising is set, no other file can be loaded.
  if (!fwx_state().recognising) fwx_fit_to_language();
  fwx_state().recognising = true;
  return 0;
}

void fwx_unload_all() {
  // Has to go first, or fwx_unload_shapes would refuse and free nothing.
  fwx_state().recognising = false;
  fwx_state().language_sets.clear();
  fwx_state().contexts.clear();
  fwx_unload_shapes();
  fwx_unload_charset_table();
}

int fwx_shutdown() {
  if (!fwx_state().initialised) return kFwxRefused;
  fwx_unload_all();
  fwx_state() = {};
  return 0;
}

}  // namespace tevk
