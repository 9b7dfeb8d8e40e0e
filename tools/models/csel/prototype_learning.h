#pragma once
// Learns a language's prototypes from letters.
#include <span>
#include <vector>

#include "tools/models/csel/learned_classes.h"
#include "tools/models/csel/shape_index.h"

namespace tevk {

struct LearntPrototype {
  Shape shape{};  // in whole steps
  int shape_class = 0;
  int nearest_foreign = 0;  // distance to the nearest letter of another class
};

/// Class by class, in their order.
std::vector<LearntPrototype> learn_prototypes(std::span<const ClassedShape> letters,
                                              std::span<const LearnedClass> classes);

}  // namespace tevk
