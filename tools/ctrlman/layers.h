#pragma once
// What the viewer can show, and what a developer is told of it.
#include <cstdint>
#include <span>
#include <string_view>

#include "engine/debug/display_modes.h"
#include "engine/debug/display_options.h"

namespace tevk {

/// What can be shown, each by one or more switches.
struct Layer {
  const char* name;
  const char* shows;
  void (*set)(DISPLAY_OPTIONS&, uint8_t on);
};
/// Null for a name that no layer has.
const Layer* find_layer(std::string_view name);

/// What a layer can be coloured by, or have written beside its parts.
struct ModeChoice {
  std::string_view command;
  std::string_view layer;
  uint32_t DISPLAY_OPTIONS::*field;
  std::span<const DisplayMode> modes;
};
/// What `command` can change of a layer; null for nothing.
const ModeChoice* find_mode_choice(std::string_view command, std::string_view layer);

void print_help();
void print_modes(std::string_view command);
void print_comparisons();

}  // namespace tevk
