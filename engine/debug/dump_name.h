#pragma once
#include <string>
#include <string_view>

namespace tevk {

class CImage;
class CPage;

/// The path that a template gives for a page image: '*' stands for the image's name without its extension, and a '*'
/// before a slash for its folder.
std::string expand_file_name_template(std::string_view pattern, std::string_view image_path);

/// Saves an image of a page under that path. An empty template asks for nothing.
void save_by_template(std::string_view pattern, const CImage& image, const CPage& page);

}  // namespace tevk
