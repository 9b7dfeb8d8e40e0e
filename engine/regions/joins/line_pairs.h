#pragma once
namespace tevk {

class POLY_REGN;
struct BlockingPage;

struct LinePairing {
  bool is_lenient = false;      // there are no columns side by side
  bool is_single_line = false;  // a heading, a page number or the like
  bool has_rules = false;       // which the eye follows over wide gaps
};
/// Whether the lines of a region go on in those of another one beside it.
bool lines_go_on(POLY_REGN& region, POLY_REGN& partner, const LinePairing& how, const BlockingPage& page);

}  // namespace tevk
