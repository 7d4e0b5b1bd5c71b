#pragma once

// Attribute that keeps the versions of the algorithms by which a feature was made.
inline constexpr const char* const MaAlgorithmConfiguration = "MaAlgorithmConfiguration";
