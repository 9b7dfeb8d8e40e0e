#pragma once
#include <array>
#include <span>
#include <vector>

#include "tools/models/fwx/cell_samples.h"

namespace tevk {

/// A prototype while it learns.
struct LearningTemplate {
  /// Makes the pixels black that are at least half black.
  void settle();

  FWX_TEMPLATE bits;
  std::array<float, kTemplatePixels> ink{};  // 0..1
  uint16_t character_class = 0;
  int size_class = 0;
  float threshold = 40;  // distances count in relation to it
  int balance = 0;       // letters that it reads right, less those that it reads wrong
};

/// The centres of groups of like letters, about `count` for all classes together, the more for a class the more letters
/// it has.
std::vector<LearningTemplate> cluster_templates(std::span<const CellSample> samples, int count);

}  // namespace tevk
