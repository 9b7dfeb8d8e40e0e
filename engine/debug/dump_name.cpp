/*
 * Builds file names for saved page images from a template and saves under them.
 */
#include "engine/debug/dump_name.h"

#include <filesystem>

#include "host/image/files.h"
#include "host/page/page.h"

namespace tevk {

// For /scans/p1.tif the template *_a.png gives p1_a.png without the folder, as only a star right
// before a slash or backslash brings that in.
std::string expand_file_name_template(std::string_view pattern, std::string_view image_path) {
  const std::filesystem::path image(image_path);
  // Without the dot, a star and slash would lead a bare file name to the root folder.
  const std::string folder = image.has_parent_path() ? image.parent_path().string() : ".";
  std::string name;
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    const bool is_folder = i + 1 < pattern.size() && (pattern[i + 1] == '/' || pattern[i + 1] == '\\');
    if (pattern[i] == '*') {
      name += is_folder ? folder : image.stem().string();
    } else {
      name += pattern[i];
    }
  }
  return name;
}

void save_by_template(std::string_view pattern, const CImage& image, const CPage& page) {
  if (pattern.empty()) return;
  const std::string& path = page.GetPathName();
  const std::string file = expand_file_name_template(pattern, path.empty() ? "scanned" : path);
  std::error_code ignored;
  // An answer that isn't empty has the file removed; the error code keeps a failed removal from
  // throwing.
  if (!save_image(image, file).empty()) std::filesystem::remove(file, ignored);
}

}  // namespace tevk
