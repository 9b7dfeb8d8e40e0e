#pragma once
// Text that runs up or down the page.
#include <vector>

#include "engine/model/outlines/outline_node.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Keeps such text apart while the upright text is blocked, and then blocks it on a page turned by a quarter.
class TurnedText {
 public:
  /// Takes its regions off the page and leaves obstacles in their places.
  explicit TurnedText(BlockingPage& page);

  /// Puts them back with lines and outlines. Baselines and the rows of letters stay those of the turned page.
  void block();

 private:
  std::vector<POLY_REGN*> put_back();

  BlockingPage& page_;
  OwnedNodes regions_;
};

}  // namespace tevk
