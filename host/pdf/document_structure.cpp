/*
 * Flattens the tag tree of a PDF into a list of elements, and into two maps that tell which
 * element claims a stretch of contents or an object. read() starts walk() at the root's children;
 * walk() tells stretches, objects and elements apart, and add_element() calls it again for the
 * children of an element. Place goes down by value, so what a node sets holds for its descendants
 * and not for its siblings. One counter numbers stretches and objects alike, in the order of the
 * walk. The lookups find nothing until read() has run.
 */
#include "host/pdf/document_structure.h"

#include <mupdf/fitz.h>
#include <mupdf/pdf.h>

#include <algorithm>
#include <string_view>
#include <utility>

namespace tevk {
namespace {

// Holds for elements_, contents_ and objects_ separately.
constexpr std::size_t kMost = 1'000'000;

struct TypeName {
  std::string_view name;
  ElementKind kind;
};
// Standard types that aren't listed, such as P and H1, come out of kind_of() as text.
constexpr TypeName kTypes[] = {
    {"Document", ElementKind::group},
    {"DocumentFragment", ElementKind::group},
    {"Div", ElementKind::group},
    {"TOC", ElementKind::group},
    {"Index", ElementKind::group},
    {"Part", ElementKind::section},
    {"Art", ElementKind::section},
    {"Sect", ElementKind::section},
    {"Aside", ElementKind::section},
    {"Span", ElementKind::part_of_line},
    {"Quote", ElementKind::part_of_line},
    {"Link", ElementKind::part_of_line},
    {"Lbl", ElementKind::part_of_line},
    {"Reference", ElementKind::part_of_line},
    {"LBody", ElementKind::part_of_line},
    {"BibEntry", ElementKind::part_of_line},
    {"Code", ElementKind::part_of_line},
    {"Annot", ElementKind::part_of_line},
    {"Em", ElementKind::part_of_line},
    {"Strong", ElementKind::part_of_line},
    {"Sub", ElementKind::part_of_line},
    {"Ruby", ElementKind::part_of_line},
    {"RB", ElementKind::part_of_line},
    {"RT", ElementKind::part_of_line},
    {"RP", ElementKind::part_of_line},
    {"Warichu", ElementKind::part_of_line},
    {"WT", ElementKind::part_of_line},
    {"WP", ElementKind::part_of_line},
    {"Form", ElementKind::part_of_line},
    {"NonStruct", ElementKind::part_of_line},
    {"Private", ElementKind::part_of_line},
    {"Formula", ElementKind::formula},
    {"Caption", ElementKind::caption},
    {"Figure", ElementKind::figure},
    {"L", ElementKind::list},
    {"LI", ElementKind::list_item},
    {"Table", ElementKind::table},
    {"TD", ElementKind::table_cell},
    {"TH", ElementKind::table_cell},
};

// A direct object has no number and gives 0, which as a stream means the page's own.
int own_number(fz_context* context, pdf_obj* object) {
  return pdf_is_indirect(context, object) ? pdf_to_num(context, object) : 0;
}

}  // namespace

void DocumentStructure::read(fz_context* context, pdf_document* document) {
  context_ = context;
  fz_try(context) {
    pdf_obj* const catalog = pdf_dict_get(context, pdf_trailer(context, document), PDF_NAME(Root));
    pdf_obj* const root = pdf_dict_gets(context, catalog, "StructTreeRoot");
    // Borrowed from the document and used by kind_of() during the walk.
    roles_ = pdf_dict_gets(context, root, "RoleMap");
    walk(pdf_dict_get(context, root, PDF_NAME(K)), {});
  }
  // What the walk has stored before an error stays.
  fz_catch(context) {}
}

const ContentMark* DocumentStructure::contents(int page, int stream, int number) const {
  auto found = contents_.find({page, stream, number});
  // Some writers don't tell that the stretch stands in a stream of its own.
  if (found == contents_.end()) found = contents_.find({page, 0, number});
  return found == contents_.end() ? nullptr : &found->second;
}

ContentMark DocumentStructure::object(int number) const {
  const auto found = objects_.find(number);
  return found == objects_.end() ? ContentMark() : found->second;
}

void DocumentStructure::walk(pdf_obj* node, Place place) {
  constexpr int kDeepest = 200;
  // Arrays count as levels too. The limit bounds the recursion, and so the use of the stack.
  if (++place.depth > kDeepest) return;
  if (pdf_is_array(context_, node)) {
    for (int i = 0, count = pdf_array_len(context_, node); i < count; ++i)
      walk(pdf_array_get(context_, node, i), place);
    return;
  }
  // A bare number is a stretch in the page's own stream, on the page last told by a node above.
  if (pdf_is_int(context_, node)) return add_contents(place.page, 0, pdf_to_int(context_, node), place.element);
  if (!pdf_is_dict(context_, node)) return;

  if (pdf_obj* const page = pdf_dict_gets(context_, node, "Pg")) place.page = own_number(context_, page);
  if (pdf_obj* const number = pdf_dict_get(context_, node, PDF_NAME(MCID))) {
    const int stream = own_number(context_, pdf_dict_gets(context_, node, "Stm"));
    return add_contents(place.page, stream, pdf_to_int(context_, number), place.element);
  }
  if (pdf_obj* const object = pdf_dict_gets(context_, node, "Obj")) {
    if (place.element == kNoElement || objects_.size() >= kMost) return;
    // A second claim on the same object replaces the first; add_contents() does likewise.
    objects_[own_number(context_, object)] = {place.element, places_++};
    return;
  }
  add_element(node, place);
}

void DocumentStructure::add_element(pdf_obj* node, Place place) {
  pdf_obj* const type = pdf_dict_get(context_, node, PDF_NAME(S));
  // A damaged tree may lead back to a node above.
  if (!type || elements_.size() >= kMost || pdf_mark_obj(context_, node)) return;
  StructureElement element{.kind = kind_of(type), .parent = place.element};
  read_attributes(pdf_dict_gets(context_, node, "A"), element);
  const int index = static_cast<int>(elements_.size());
  element.first_of_row = index;
  if (place.element != kNoElement) {
    // last_child still holds the sibling before this one. If Span 5, Link 6 and Strong 7 follow
    // each other, all three get 5 as first_of_row; a paragraph between them would start a new row.
    const int before = std::exchange(elements_[place.element].last_child, index);
    const bool goes_on = element.kind == ElementKind::part_of_line && before != kNoElement &&
                         elements_[before].kind == ElementKind::part_of_line;
    if (goes_on) element.first_of_row = elements_[before].first_of_row;
  }
  place.element = index;
  // Stored before its children are walked, so a parent has a lower index than they have. Their
  // additions may move the vector, hence indexes and no references.
  elements_.push_back(element);
  walk(pdf_dict_get(context_, node, PDF_NAME(K)), place);
  // Only nodes on the way down stay marked.
  pdf_unmark_obj(context_, node);
}

void DocumentStructure::add_contents(int page, int stream, int number, int element) {
  // A stretch directly under the root belongs to no element and takes no place.
  if (element == kNoElement || contents_.size() >= kMost) return;
  contents_[{page, stream, number}] = {element, places_++};
}

ElementKind DocumentStructure::kind_of(pdf_obj* type) const {
  constexpr int kMostRoles = 8;  // one after another
  // Follows the role map from name to name: "MyCaption" mapped to "Caption" takes one step, and
  // the next turn finds no role and stops. The count ends a map that runs in a circle.
  for (int i = 0; i < kMostRoles && roles_; ++i) {
    pdf_obj* const role = pdf_dict_get(context_, roles_, type);
    if (!role || pdf_objcmp(context_, role, type) == 0) break;
    type = role;
  }
  const std::string_view name = pdf_to_name(context_, type);
  const auto* const known = std::ranges::find(kTypes, name, &TypeName::name);
  return known == std::end(kTypes) ? ElementKind::text : known->kind;
}

void DocumentStructure::read_attributes(pdf_obj* attributes, StructureElement& element) const {
  if (pdf_is_array(context_, attributes)) {
    for (int i = 0, count = pdf_array_len(context_, attributes); i < count; ++i) {
      pdf_obj* const one = pdf_array_get(context_, attributes, i);
      // The array may also hold revision numbers, which are skipped. Where two entries tell the
      // same attribute, the later one holds.
      if (pdf_is_dict(context_, one)) read_attributes(one, element);
    }
    return;
  }
  if (pdf_obj* const box = pdf_dict_gets(context_, attributes, "BBox")) {
    const fz_rect rect = pdf_to_rect(context_, box);
    // In the document's coordinates; PageContents::placed() takes it to the page.
    element.box = {rect.x0, rect.y0, rect.x1, rect.y1};
  }
  pdf_obj* const decoration = pdf_dict_gets(context_, attributes, "TextDecorationType");
  if (decoration) element.is_underlined = std::string_view(pdf_to_name(context_, decoration)) == "Underline";
}

}  // namespace tevk
