/*
 * Loads pages from image files and writes images as PNG or TIFF. Loading looks at the first bytes,
 * not at the file's ending, to choose a decoder; what the decoder throws as a FileFault becomes
 * the error sentence of the LoadedImage. Saving goes by the ending of the path and reports errors
 * as text too. The decoders call back into `require_page_size` before they take memory for pixels.
 */
#include "host/image/files.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>
#include <new>

#include "host/base/file_bytes.h"
#include "host/base/log.h"
#include "host/image/formats/decoders.h"
#include "host/image/formats/png_encoder.h"
#include "host/image/leptonica.h"

namespace tevk {
namespace {

// With 20,000,000 pixels of more than 1 bit, a file must have at least 2000 bytes, or it counts as
// damaged.
constexpr std::size_t kMostPixelsPerByte = 10000;

enum class FileKind { unknown, png, jpeg, tiff, other };

FileKind kind_of(std::span<const uint8_t> file) {
  std::array<uint8_t, 16> head{};
  // Leptonica isn't told how long the buffer is, so a short file is copied into one of fixed size,
  // with zeros behind it.
  std::copy_n(file.begin(), std::min(file.size(), head.size()), head.begin());
  silence_leptonica();
  int format = IFF_UNKNOWN;
  if (findFileFormatBuffer(head.data(), &format) != 0) return FileKind::unknown;
  switch (format) {
    case IFF_PNG:
      return FileKind::png;
    case IFF_JFIF_JPEG:
      return FileKind::jpeg;
    case IFF_UNKNOWN:
    case IFF_PS:
    case IFF_LPDF:
    case IFF_SPIX:
    case IFF_JP2:  // damaged ones crash the decoder
      return FileKind::unknown;
    default:
      return L_FORMAT_IS_TIFF(format) ? FileKind::tiff : FileKind::other;
  }
}

// `pages` is set before a fault about the page is thrown, so that the caller can still tell how
// many there are. Only TIFF files can have more than one here.
DecodedPage decode(std::span<const uint8_t> file, int page, int& pages) {
  const FileKind kind = kind_of(file);
  if (kind == FileKind::tiff) return decode_tiff(file, page, pages);
  pages = 1;
  if (kind == FileKind::unknown) throw FileFault("is not an image of a known kind");
  if (page > 0) throw FileFault("has only 1 page");
  if (kind == FileKind::png) return decode_png(file);
  if (kind == FileKind::jpeg) return decode_jpeg(file);
  return decode_other(file);
}

using File = std::unique_ptr<FILE, int (*)(FILE*)>;

struct FreeEncoded {
  void operator()(uint8_t* data) const { lept_free(data); }
};

/// Empty when it fails.
std::string encode_tiff(const CImage& image) {
  const PixPointer pix = to_pix(image);
  uint8_t* encoded = nullptr;
  std::size_t size = 0;
  const int packing = image.bits_per_pixel() == 1 ? IFF_TIFF_G4 : IFF_TIFF_ZIP;
  const bool failed = pixWriteMemTiff(&encoded, &size, pix.get(), packing) != 0;
  // Takes ownership before the result is looked at, so that the buffer is freed after a failure as
  // well. The string is a copy.
  const std::unique_ptr<uint8_t, FreeEncoded> owner(encoded);
  return failed ? std::string() : std::string(encoded, encoded + size);
}

std::string write_image(const CImage& image, const std::filesystem::path& path) {
  const std::string name = path.string();
  const std::string ending = path.extension().string();
  const bool is_png = ending == ".png";
  // Endings are compared as they are written: ".PNG" is refused.
  if (!is_png && !ending.empty() && ending != ".tif" && ending != ".tiff")
    return name + " should end in .png, .tif or .tiff";
  if (image.is_empty()) return name + " can't be written: the image is empty";
  // Encoding comes before the file is opened, since "wb" empties an existing file: an image that
  // can't be encoded leaves the old one as it was.
  const std::string encoded = is_png ? encode_png(image) : encode_tiff(image);
  if (encoded.empty()) return name + " can't be written: the image can't be encoded";
  File file(std::fopen(path.c_str(), "wb"), std::fclose);
  // Buffered bytes may reach the disk only on closing, so the result of `fclose` counts as well.
  // `release` keeps the pointer from closing the file a second time.
  if (!file || std::fwrite(encoded.data(), 1, encoded.size(), file.get()) != encoded.size() ||
      std::fclose(file.release()) != 0) {
    return name + " can't be written: " + std::strerror(errno);
  }
  return {};
}

}  // namespace

void require_page_size(int64_t width, int64_t height, int bits_per_pixel, std::size_t file_size) {
  // The sides are checked before they are multiplied, which keeps the product small and positive.
  if (width > 0 && height > 0 && width <= kMaxImageSide && height <= kMaxImageSide) {
    // White fax pages take next to nothing, but little memory too.
    if (bits_per_pixel > 1 && static_cast<std::size_t>(width * height) / kMostPixelsPerByte > file_size) {
      throw damaged_file();
    }
    return;
  }
  throw FileFault("measures " + std::to_string(width) + " x " + std::to_string(height) + " pixels; a page has 1 to " +
                  std::to_string(kMaxImageSide) + " a side");
}

bool is_image(std::span<const uint8_t> beginning) { return kind_of(beginning) != FileKind::unknown; }

LoadedImage load_image(std::span<const uint8_t> file, const std::string& name, int page) {
  LoadedImage loaded;
  // Page 1 of a file with 3 is called "page 2 of" the name. A page beyond the end isn't one of
  // several, so the fault then follows the name alone.
  const auto fail = [&](const std::string& what) {
    const bool is_one_of_several = loaded.pages > 1 && page < loaded.pages;
    loaded.error = (is_one_of_several ? "page " + std::to_string(page + 1) + " of " + name : name) + " " + what;
  };
  try {
    DecodedPage decoded = decode(file, page, loaded.pages);
    loaded.image = std::move(decoded.image);
    loaded.size = decoded.size;
  } catch (const FileFault& fault) {
    fail(fault.what());
  } catch (const std::bad_alloc&) {
    fail("needs more memory than there is");
  }
  return loaded;
}

LoadedImage load_image(const std::filesystem::path& path, int page) {
  const FileBytes file = read_bytes(path, is_image);
  if (!file.error.empty()) return {{}, {}, 0, path.string() + " " + file.error};
  return load_image(file.bytes, path.string(), page);
}

std::string save_image(const CImage& image, const std::filesystem::path& path) {
  const std::string error = write_image(image, path);
  if (!error.empty()) log_text(LogModule::engine, 1, "files", __LINE__, "%s", error.c_str());
  return error;
}

}  // namespace tevk
