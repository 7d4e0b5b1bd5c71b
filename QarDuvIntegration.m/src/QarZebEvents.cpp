#include "QarZebExprServices.h"
#include "QarZebPackageFunctions.h"

void QarZebAddEvents()
{
    const struct {
        const char* name;
        QarListValQarUnicodeString arguments, types;
    } events[] = {
        {"Instantiation", {"feature"}, {"Feature"}},
        {"Update", {"MechanicalFeature"}, {"Feature"}},
        {"FileContentModification", {"DesignTable"}, {"DesignTableType"}},
        {"DragAndDrop",
         {"DroppedFeature", "Target", "X", "Y", "Z"},
         {"Feature", "Feature", "Length", "Length", "Length"}},
    };
    for (const auto& [name, arguments, types] : events) QarZebExprServices::CreateEventW(name, arguments, types);
}
