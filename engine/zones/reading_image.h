#pragma once
#include <source_location>

#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// The image that letters, lines and frames lie on. A step that doesn't get one records that and leaves the page alone.
inline const CImage* reading_image(const CPage& page, const char* source = "vornafaceC",
                                   std::source_location at = std::source_location::current()) {
  const CImage* image = page.GetImage(kOcrImage);
  if (!image) _kRecSetError(kErrNoImage, source, static_cast<int>(at.line()));
  return image;
}

}  // namespace tevk
