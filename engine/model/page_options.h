#pragma once
#include <cstdint>

/// Bits of the option word that a host gives to zone location; the stages after it get the same word.
namespace tevk::page_option {

constexpr uint32_t keep_zones = 0x1;       // the page's own zones are tidied and stay
constexpr uint32_t rotated_text = 0x1E;    // any of these: vertical text is looked for
constexpr uint32_t no_classifier = 0x100;  // outlines are judged by their shape alone
constexpr uint32_t no_titles = 0x200;
constexpr uint32_t no_colours = 0x400;
constexpr uint32_t no_filling_method = 0x800;   // dot-matrix print isn't looked for
constexpr uint32_t no_rotated_blocks = 0x1000;  // blocks of vertical text stay graphics
constexpr uint32_t no_progress = 0x4000;

}  // namespace tevk::page_option
