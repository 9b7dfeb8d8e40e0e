#include "engine/fwx/fwx_engine.h"

#include <array>

#include "engine/fwx/files/charset_table.h"
#include "engine/fwx/files/model_files.h"
#include "engine/fwx/files/model_sections.h"

namespace tevk {
namespace {

constexpr int kCoarsePage = 3;
constexpr int kLeastFineResolution = 230;  // dots per inch

using Parameters = std::array<int32_t, 72>;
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

int fwx_init() {
  if (fwx_state().initialised) return kFwxRefused;
  static int sessions = 0;
  fwx_state() = {.initialised = true, .session = ++sessions};
  run_parameters = kDefaults;
  return 0;
}

int fwx_set_parameters(std::span<const FWX_PARAMETER> parameters) {
  for (const auto& [id, value] : parameters) {
    if (id == 0) continue;
    if (!is_parameter(id)) return kFwxUnknownParameter;
    if (fwx_state().recognising && id == kFwxDetail) return kFwxRefused;
    run_parameters[id] = value;
  }
  return 0;
}

int fwx_get_run_parameter(uint32_t id) { return is_parameter(id) ? run_parameters[id] : +kFwxNoValue; }

int fwx_begin_recognition(int resolution) {
  if (resolution < kLeastFineResolution) run_parameters[kFwxDetail] = kCoarsePage;
  if (!fwx_state().recognising) fwx_fit_to_language();
  fwx_state().recognising = true;
  return 0;
}

void fwx_unload_all() {
  fwx_state().recognising = false;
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
