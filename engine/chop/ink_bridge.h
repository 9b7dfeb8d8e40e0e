#pragma once
// Cuts across the thinnest ink between the paper above and below touching characters.
#include <optional>
#include <vector>

#include "engine/chop/cut_window.h"

namespace tevk {

/// How far the paper reaches down from above and up from below, by column. Row 0 is the one above the window.
struct PaperProfiles {
  std::vector<int> top;
  std::vector<int> bottom;
};

/// Looks for bridges in one window, whose profiles it measures once.
class InkBridges {
 public:
  explicit InkBridges(const CutWindow& window) : window_(window) {}

  // Both look for bridges whose squared length is below `limit`.

  /// The thinnest bridge near the middle of the first character that is expected.
  std::optional<CutPath> find_thinnest(int characters, int limit);
  /// The bridge that is reached from where the first character should end, as long as bridges get thinner.
  std::optional<CutPath> follow_thinner(int characters, int limit);

 private:
  /// Null when the ink has a gap, or the window is too narrow.
  const PaperProfiles* profiles();
  /// Whether a cut leaves two pieces.
  bool parts_ink(const CutPath& cut);

  struct JudgedCut {
    CutPath cut;
    bool parts_ink;
  };

  const CutWindow& window_;
  bool is_measured_ = false;
  std::optional<PaperProfiles> profiles_;
  std::vector<JudgedCut> judged_;
};

}  // namespace tevk
