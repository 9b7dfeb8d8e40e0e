/*
 * Lists the paths of font files, put together from tables of families and their styles. A path is
 * the common folder, the family's name, one style and the ending, joined without anything between
 * them. Nothing here looks whether a file exists, so that is left to whoever opens it.
 */
#include "tools/models/printing/text_fonts.h"

#include <span>
#include <string_view>

namespace tevk {
namespace {

/// Files of one family that differ in their style.
struct Family {
  // A path below `kFontFolders` up to where the style begins. It may be a mere folder, when the
  // styles hold the rest of the path.
  std::string_view name;
  std::string_view styles;  // separated by spaces
  std::string_view ending;
};

// Needs the slash at its end, as names are appended directly.
constexpr std::string_view kFontFolders = "/usr/share/";
constexpr std::string_view kStyles = "Regular Italic Bold BoldItalic";
constexpr std::string_view kObliqueStyles = "Regular Oblique Bold BoldOblique";

// Files are listed in the order of this table. A family with another ending or another beginning
// of its path needs a row of its own, and the same name may stand in several rows.
constexpr Family families[] = {
    {"fonts/truetype/liberation/LiberationSerif-", kStyles, ".ttf"},
    {"fonts/truetype/liberation/LiberationSans-", kStyles, ".ttf"},
    {"fonts/truetype/liberation/LiberationSansNarrow-", kStyles, ".ttf"},
    {"fonts/truetype/liberation/LiberationMono-", kStyles, ".ttf"},
    {"fonts/truetype/dejavu/DejaVu", "Serif Serif-Bold Sans Sans-Bold SansMono", ".ttf"},
    {"fonts/opentype/urw-base35/NimbusRoman-", kStyles, ".otf"},
    {"fonts/opentype/urw-base35/NimbusSans-", kStyles, ".otf"},
    {"fonts/opentype/urw-base35/NimbusSansNarrow-", kObliqueStyles, ".otf"},
    {"fonts/opentype/urw-base35/NimbusMonoPS-", kStyles, ".otf"},
    {"fonts/opentype/urw-base35/P052-", "Roman Italic Bold BoldItalic", ".otf"},
    {"fonts/opentype/urw-base35/C059-", "Roman Italic Bold BdIta", ".otf"},
    {"fonts/opentype/urw-base35/URWBookman-", "Light LightItalic Demi DemiItalic", ".otf"},
    {"fonts/opentype/urw-base35/URWGothic-", "Book BookOblique Demi DemiOblique", ".otf"},
    {"fonts/opentype/ebgaramond/EBGaramond12-", "Regular Italic Bold", ".otf"},
    {"fonts/opentype/linux-libertine/LinLibertine_", "R RI RB", ".otf"},
    {"fonts/opentype/linux-libertine/LinBiolinum_", "R RB", ".otf"},
    {"fonts/truetype/freefont/Free", "Serif SerifItalic SerifBold Sans SansBold Mono", ".ttf"},
    {"fonts/truetype/fonts-oldstandard/OldStandard-", "Regular Italic Bold", ".ttf"},
    {"texmf/fonts/opentype/public/lm/lm", "roman10-regular roman10-italic roman10-bold roman8-regular", ".otf"},
    {"texmf/fonts/opentype/public/lm/lm", "sans10-regular mono10-regular", ".otf"},
    {"fonts/truetype/crosextra/Carlito-", "Regular Italic Bold", ".ttf"},
    {"fonts/truetype/crosextra/Caladea-", "Regular Italic Bold", ".ttf"},
    {"fonts/truetype/gentium-basic/Gen", "BasR BasI BasB BkBasR", ".ttf"},
    {"fonts/truetype/charis/CharisSIL-", "Regular Italic Bold", ".ttf"},
    {"fonts/truetype/open-sans/OpenSans-", "Regular Italic Bold Light", ".ttf"},
    {"fonts/truetype/lato/Lato-", "Regular Italic Bold Light", ".ttf"},
    {"fonts/truetype/roboto/unhinted/RobotoTTF/Roboto-", "Regular Italic Bold Light", ".ttf"},
    {"fonts/opentype/roboto/slab/RobotoSlab-", "Regular Bold Light", ".otf"},
    {"fonts/truetype/paratype/PT", "S55F S56F S75F S76F N57F F55F F56F F75F", ".ttf"},
    {"fonts/truetype/andika/Andika-", "Regular Italic Bold", ".ttf"},
    {"fonts/truetype/clear-sans/ClearSans-", "Regular Italic Bold Light", ".ttf"},
    {"fonts/truetype/karla/Karla-", "Regular Light", ".otf"},
    {"fonts/truetype/tuffy/tuffy_", "regular italic bold", ".ttf"},
    {"fonts/truetype/tiresias/tiresias_", "infofont infofont_italic", ".ttf"},
    {"fonts/opentype/cantarell/Cantarell-", "Regular Bold Light", ".otf"},
    {"fonts/opentype/", "quattrocento/Quattrocento-Regular arapey/Arapey-Regular", ".otf"},
    // Figures with ascenders and descenders
    {"fonts/truetype/lindenhill/LindenHill", " -Italic", ".otf"},
    {"fonts/opentype/", "fonts-prociono/Prociono junction/Junction", ".otf"},
};

// Kept apart because `text_fonts` must not list them. The space that begins a list of styles
// stands for an empty first one: " Italic Bold" yields GFSDidot.otf before GFSDidotItalic.otf.
constexpr Family more_scripts[] = {
    {"fonts/truetype/cmu/cmun", "rm ti bx ss sx tt", ".ttf"},
    {"fonts/opentype/didot/GFSDidot", " Italic Bold", ".otf"},
};

// Appends to `files` and leaves what is there, so that several tables can go into one list.
void add_files(std::span<const Family> families, std::vector<std::string>& files) {
  for (const Family& family : families)
    for (std::string_view rest = family.styles; !rest.empty();) {
      // Without another space, `find` gives `npos` and the style is all that is left.
      const std::string_view style = rest.substr(0, rest.find(' '));
      files.push_back(std::string(kFontFolders).append(family.name).append(style).append(family.ending));
      // The style goes together with the space after it, but the last one has none, and removing
      // more than there is would be undefined. Of "Regular Italic", 8 characters go first, then 6
      // rather than 7.
      rest.remove_prefix(std::min(rest.size(), style.size() + 1));
    }
}

}  // namespace

std::vector<std::string> text_fonts() {
  std::vector<std::string> files;
  add_files(families, files);
  return files;
}

std::vector<std::string> fonts_of_all_scripts() {
  // The fonts of `text_fonts` come first and keep their places in the list; the others follow.
  std::vector<std::string> files = text_fonts();
  add_files(more_scripts, files);
  return files;
}

}  // namespace tevk
