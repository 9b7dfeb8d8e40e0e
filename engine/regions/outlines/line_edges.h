#pragma once
namespace tevk {

class POLY_REGN;

/// Gives runs of lines a common left and a common right edge, as far as their outer limits allow.
void align_line_edges(POLY_REGN& region);

}  // namespace tevk
