/*
 * Has the engine split a page into selector, foreground and background layers, then saves their
 * pictures beside a list that names them. The list begins with the width and height of the image,
 * and a line for each layer follows with its box, colour and file names. Failures to write are
 * gathered into one message, which is returned as an error at the end.
 */
#include "tools/tevk/layer_files.h"

#include <filesystem>
#include <fstream>
#include <memory>

#include "engine/colour/layers/mrc_layers.h"
#include "engine/face/exports.h"
#include "host/image/files.h"
#include "tools/tevk/colour_text.h"

namespace tevk {
namespace {

constexpr const char* kSource = "layers";
constexpr uint16_t kAllLayers = layer_request::selector | layer_request::foreground | layer_request::background;

struct DeleteLayers {
  void operator()(MRC_LAYER_LIST* layers) const { DeleteMrcLayers(layers); }
};

// The count lasts as long as the process, so this must be called once a page: a second call for
// the same page would skip a number.
std::filesystem::path next_folder(const std::filesystem::path& folder) {
  static int pages = 0;
  return ++pages == 1 ? folder : folder / std::to_string(pages);
}

}  // namespace

RECERR write_layers(CPage& page, const std::string& folder) {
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
    // Only the first failure is kept; after it no more pictures are saved, though the list still
    // names them.
    if (failure.empty()) failure = save_image(*picture, target / name);
    return name;
  };
  for (int i = 0; i < layers->count; ++i) {
    const MRC_LAYER& layer = layers->layers[i];
    const std::string number = std::to_string(i);
    list << layer.left << ' ' << layer.top << ' ' << layer.right << ' ' << layer.bottom << ' '
         << colour_text(layer.image ? kBlack : layer.colour) << ' ' << write(layer.image, "image-" + number + ".png")
         << ' ' << write(layer.mask, "mask-" + number + ".tif") << '\n';
  }
  // A folder that couldn't be made shows here at the latest, as the list in it didn't open either.
  if (!list.flush() && failure.empty()) failure = "can't write " + (target / "layers.txt").string();
  return failure.empty() ? 0 : _kRecSetError(kErrCannotOpenFile, kSource, __LINE__, failure);
}

}  // namespace tevk
