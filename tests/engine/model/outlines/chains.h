/*
 * Converts between strings of compass letters and chain outlines, so that tests can write shapes
 * as paths and compare them as text. A letter's place in "ENWS" is its step code, from 0 for E to
 * 3 for S.
 */
#pragma once
// Chain outlines for tests, written as compass directions.
#include <memory>
#include <string>
#include <string_view>

#include "engine/model/outlines/chain_outline.h"

namespace tevk {

inline std::vector<uint8_t> codes_from(std::string_view path) {
  std::vector<uint8_t> codes;
  // Other letters are not caught: find would return npos, which the cast turns into 255.
  for (char way : path) codes.push_back(static_cast<uint8_t>(std::string_view("ENWS").find(way)));
  return codes;
}

inline std::string path_of(const POLY_STEP& outline) {
  std::string path;
  // Reads the stored steps, which can be fewer than those given, since opposite neighbours cancel.
  for (ChainStep step : outline.steps()) path += "ENWS"[step.code];
  return path;
}

inline std::unique_ptr<POLY_STEP> make_chain(I2COORD start, std::string_view path) {
  auto outline = std::make_unique<POLY_STEP>();
  outline->set_chain(start, codes_from(path));
  return outline;
}

/// An outer border: down, right, up, left.
inline std::unique_ptr<POLY_STEP> make_rectangle(const I2BOX& box) {
  std::string path = std::string(box.height(), 'S') + std::string(box.width(), 'E') + std::string(box.height(), 'N') +
                     std::string(box.width(), 'W');
  return make_chain(box.top_left(), path);
}

}  // namespace tevk
