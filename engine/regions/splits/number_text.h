#pragma once
namespace tevk {

class POLY_REGN;

/// Whether a region holds little but numbers, as far as it was read.
bool reads_as_numbers(const POLY_REGN& region);

}  // namespace tevk
