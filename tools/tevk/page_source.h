#pragma once
#include <functional>
#include <string>

#include "host/image/files.h"

namespace tevk {

/// Gives the pages of one file, counted from 0. A page that has an error may have an image, too: what is left of it.
using PageSource = std::function<LoadedImage(int number)>;

/// Opens an image or PDF file, or standard input for "-"; its first bytes tell which it is. What is wrong with the file
/// is told with its page 0.
PageSource open_pages(const std::string& path);

/// What messages call it.
std::string spoken_name(const std::string& path);

}  // namespace tevk
