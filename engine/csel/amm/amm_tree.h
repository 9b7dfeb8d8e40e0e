#pragma once
namespace tevk {

/// Puts what was learnt in an order that searches go faster in.
void amm_build_tree();

}  // namespace tevk
