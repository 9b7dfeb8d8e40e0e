#pragma once
#include "engine/pdf/tags/tag_records.h"

namespace tevk {

/// Lets lists and tables grow into the free room around them.
class ItemGrowth {
 public:
  explicit ItemGrowth(const TAGZONE_STATE& state);
  void grow(TZ_ITEMS& items) const;

 private:
  TRGV_Shape free_area(const TZ_ITEMS& items) const;

  const TAGZONE_STATE& state_;
  TRGV_Shape obstacles_;
};

}  // namespace tevk
