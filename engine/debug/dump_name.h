#pragma once
#include <string>
#include <string_view>

namespace tevk {

/// The path that a template gives for a page image: '*' stands for the image's name without its extension, and a '*'
/// before a slash for its folder.
std::string expand_file_name_template(std::string_view pattern, std::string_view image_path);

}  // namespace tevk
