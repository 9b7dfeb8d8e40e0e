#pragma once
namespace tevk {

/// Lets the viewer show what differs from the true text.
void plug_in_truth_view();

}  // namespace tevk
