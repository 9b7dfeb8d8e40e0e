#pragma once
// Inside of pdf_reader.h: the structure that a tagged document tells of itself.
#include <map>
#include <span>
#include <tuple>
#include <vector>

#include "host/pdf/page_contents.h"

struct fz_context;
struct pdf_document;
struct pdf_obj;

namespace tevk {

/// Elements and the stretches of the pages that belong to them, in reading order. Documents of the usual size are known
/// whole; what lies beyond a million elements or stretches isn't told.
class DocumentStructure {
 public:
  /// Empty for a document without tags. What a damaged one tells up to its fault counts.
  void read(fz_context* context, pdf_document* document);

  std::span<const StructureElement> elements() const { return elements_; }
  /// Of a stretch by the number that its stream gives it; null when no element claims it. Pages and streams are known
  /// by the numbers of their objects; 0 is the page's own stream.
  const ContentMark* contents(int page, int stream, int number) const;
  /// Of a note or form field.
  ContentMark object(int number) const;

 private:
  /// What the walk hands down from element to element.
  struct Place {
    int element = kNoElement;
    int page = 0;
    int depth = 0;
  };
  void walk(pdf_obj* node, Place place);
  void add_element(pdf_obj* node, Place place);
  void add_contents(int page, int stream, int number, int element);
  ElementKind kind_of(pdf_obj* type) const;
  void read_attributes(pdf_obj* attributes, StructureElement& element) const;

  fz_context* context_ = nullptr;
  pdf_obj* roles_ = nullptr;  // from the document's own names of types to those that readers know
  std::vector<StructureElement> elements_;
  std::map<std::tuple<int, int, int>, ContentMark> contents_;  // by page, stream and number
  std::map<int, ContentMark> objects_;
  int places_ = 0;
};

}  // namespace tevk
