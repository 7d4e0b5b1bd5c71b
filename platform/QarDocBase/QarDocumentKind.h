#pragma once

#include <algorithm>
#include <iterator>
#include <string_view>

// What a document of that type always has: its root container, and the root feature in it.
struct QarDocumentKind {
    const char* type;
    const char* container;
    const char* root;

    // Null for an unknown type.
    static const QarDocumentKind* Find(std::string_view type);
};

inline constexpr QarDocumentKind QarDocumentKinds[] = {
    {"QarPart", "QarPrtCont", "MechanicalPart"},
    {"QarProduct", "QarProdCont", "AssemblyProduct"},
    {"QarDrawing", "QarFeatCont", "DrwDrawing"},
    {"QarAnalysis", "QarFeatCont", "AnalysisManager"},
};

inline const QarDocumentKind* QarDocumentKind::Find(std::string_view type)
{
    const auto* found = std::ranges::find_if(QarDocumentKinds, [&](const auto& kind) { return type == kind.type; });
    return found == std::end(QarDocumentKinds) ? nullptr : found;
}
