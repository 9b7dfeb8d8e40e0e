#pragma once
// Writes what the table classifier knows of a language.
#include <filesystem>
#include <span>

#include "tools/models/csel/learned_classes.h"
#include "tools/models/csel/letter_samples.h"
#include "tools/models/csel/prototype_learning.h"

namespace tevk {

/// How near a glyph must come to each prototype.
void write_prototype_file(const std::filesystem::path& path, std::span<const LearntPrototype> prototypes,
                          std::span<const LearnedClass> classes);

/// A letter of a class, as an index.
struct ClassedSample {
  const LetterSample* sample;
  int shape_class;
};
/// Which codes the zones of a glyph allow.
void write_candidate_file(const std::filesystem::path& path, std::span<const ClassedSample> letters,
                          std::span<const LearnedClass> classes);
/// Which classes are tried for a glyph, by its place and its aspect.
void write_selection_file(const std::filesystem::path& path, std::span<const ClassedSample> letters,
                          std::span<const LearnedClass> classes);

}  // namespace tevk
