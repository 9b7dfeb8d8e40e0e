#pragma once
// What the viewer can colour things by and write beside them, in the developer's words.
#include <cstdint>
#include <span>
#include <string_view>

namespace tevk {

struct DisplayMode {
  uint32_t number;  // in the options
  std::string_view name;
};

constexpr DisplayMode kGroupColourModes[] = {
    {0, "line"},        {1, "holes"},     {2, "distance"}, {3, "neighbours"}, {4, "alignment"},
    {5, "compactness"}, {6, "shape"},     {7, "repeats"},  {8, "band"},       {9, "turns"},
    {10, "pitch"},      {11, "vertical"}, {12, "ragged"},  {13, "class"},     {14, "script"},
};
constexpr DisplayMode kGroupLabelModes[] = {
    {0, "none"},        {1, "number"}, {2, "code"}, {3, "distance"}, {4, "neighbours"}, {5, "alignment"},
    {6, "compactness"}, {7, "shape"},  {9, "band"}, {11, "ragged"},  {12, "class"},
};
constexpr DisplayMode kRegionColourModes[] = {
    {0, "vertical"}, {1, "fixed"}, {2, "pitch"},   {3, "pagepitch"},
    {4, "cells"},    {5, "dots"},  {6, "inverse"}, {7, "alignment"},
};
constexpr DisplayMode kRegionLabelModes[] = {
    {0, "order"},     {1, "pitch"},       {2, "width"},    {3, "upright"},   {4, "lines"},    {5, "xheight"},
    {6, "joins"},     {7, "splits"},      {8, "noise"},    {9, "thickness"}, {10, "dotarea"}, {11, "noisearea"},
    {12, "dotsize"},  {13, "fixed"},      {16, "size"},    {17, "minsize"},  {18, "spacing"}, {20, "minpitch"},
    {21, "maxpitch"}, {22, "fixedpitch"}, {23, "members"}, {24, "cells"},    {25, "gaps"},    {28, "fixedgood"},
    {29, "cutgood"},  {30, "pitchscore"},
};
constexpr DisplayMode kWordColourModes[] = {
    {0, "own"}, {1, "font"}, {2, "italic"}, {3, "weight"}, {4, "serifs"}, {5, "class"}, {6, "time"}, {7, "scores"},
};
constexpr DisplayMode kResultColourModes[] = {
    {0, "none"}, {1, "holes"}, {2, "distance"}, {3, "cuts"}, {4, "pitch"}, {5, "depth"}, {6, "spaces"},
};
constexpr DisplayMode kResultLabelModes[] = {{0, "none"}, {1, "distance"}, {2, "text"}, {3, "number"}, {6, "flags"}};
constexpr DisplayMode kLetterColourModes[] = {
    {0, "unknown"},      {1, "italic"},     {2, "bold"},          {3, "sans"},      {4, "serifs"},
    {5, "proportional"}, {6, "underlined"}, {7, "superscript"},   {8, "subscript"}, {9, "doubt"},
    {10, "origin"},      {11, "lineend"},   {12, "paragraphend"}, {13, "wordend"},  {14, "zoneend"},
};

/// Empty for a number that no mode has.
constexpr std::string_view mode_name(std::span<const DisplayMode> modes, uint32_t number) {
  for (const DisplayMode& mode : modes) {
    if (mode.number == number) return mode.name;
  }
  return {};
}

}  // namespace tevk
