#pragma once

// Late type of products. Optional: without products no object is a kind of it.
inline constexpr const char* const QarAssemblyProduct = "AssemblyProduct";
