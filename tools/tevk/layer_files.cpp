#include "tools/tevk/layer_files.h"

#include <filesystem>
#include <fstream>
#include <memory>

#include "engine/colour/layers/mrc_layers.h"
#include "engine/face/exports.h"
#include "host/image/files.h"

namespace tevk {
namespace {

constexpr const char* kSource = "layers";

struct DeleteLayers {
  void operator()(MRC_LAYER_LIST* layers) const { DeleteMrcLayers(layers); }
};

std::filesystem::path next_folder(const std::filesystem::path& folder) {
  static int pages = 0;
  return ++pages == 1 ? folder : folder / std::to_string(pages);
}

/// COLOUR as RRGGBB.
std::string told_colour(const MRC_LAYER& layer) {
  constexpr const char* kDigits = "0123456789ABCDEF";
  std::string text;
  for (const int shift : {4, 0, 12, 8, 20, 16}) text += kDigits[layer.image ? 0 : layer.colour >> shift & 15];
  return text;
}

}  // namespace

RECERR write_layers(CPage& page, const std::string& folder) {
  constexpr uint16_t kAllLayers = 7;
  MRC_LAYER_LIST* made = nullptr;
  if (RECERR error = GetMrcLayersNew(&page, kAllLayers, nullptr, &made)) return error;
  const std::unique_ptr<MRC_LAYER_LIST, DeleteLayers> layers(made);

  const std::filesystem::path target = next_folder(folder);
  std::error_code error;
  std::filesystem::create_directories(target, error);
  std::ofstream list(target / "layers.txt");
  const CImage& image = *page.GetImage(kOcrImage);
  list << image.x_size() << ' ' << image.y_size() << '\n';
  std::string failure;
  const auto write = [&](const CImage* picture, const std::string& name) -> std::string {
    if (!picture) return "-";
    if (failure.empty()) failure = save_image(*picture, target / name);
    return name;
  };
  for (int i = 0; i < layers->count; ++i) {
    const MRC_LAYER& layer = layers->layers[i];
    const std::string number = std::to_string(i);
    list << layer.left << ' ' << layer.top << ' ' << layer.right << ' ' << layer.bottom << ' ' << told_colour(layer)
         << ' ' << write(layer.image, "image-" + number + ".png") << ' ' << write(layer.mask, "mask-" + number + ".tif")
         << '\n';
  }
  if (!list.flush() && failure.empty()) failure = "can't write " + (target / "layers.txt").string();
  return failure.empty() ? 0 : _kRecSetError(kErrCannotOpenFile, kSource, __LINE__, failure);
}

}  // namespace tevk
