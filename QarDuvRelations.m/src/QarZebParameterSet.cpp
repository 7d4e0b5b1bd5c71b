#include "QarZebParameterSet.h"

#include "QarDocument.h"
#include "QarIExternalParmRestore.h"
#include "QarIRedrawEvent.h"
#include "QarJuxServices.h"
#include "QarMetaClass.h"
#include "QarSpecObjServices.h"
#include "QarZebRecordChange.h"
#include "QarZebReportFailure.h"

#include <algorithm>
#include <memory>

namespace
{
// A set that lies directly below one of these belongs to the document as a whole.
int MayBeLocalSet(const QarBaseUnknown_var& object)
{
    static constexpr const char* wholes[] = {"MechanicalPart", "AssemblyProduct",     "AnalysisManager",
                                             "DrwDrawing",     "PhysicalActivity",    "QarFcaDescription",
                                             "QarYibDialog",   "QarJuxSetsCollection"};
    const QarISpecObject_var set = QarIZebParameterSet_var(object);
    if (!set) return 0;
    if (QarZebParmServices::IsExternalParameterSet(set)) return 1;
    const QarISpecObject_var father = set->GetFather();
    const QarMetaClass* kind = father ? father->GetMetaObject() : nullptr;
    return kind && std::ranges::none_of(wholes, [&](const char* whole) { return kind->IsAKindOf(whole); });
}

// The root whose update waits for the set: that of a product. Null in other documents.
QarISpecObject_var RootOfProduct(const QarISpecObject_var& set)
{
    const QarDocument* document = QarZebParmServices::GetDocument(set);
    const bool isProduct = document && QarUnicodeString(document->IsA()) == "QarProduct";
    return isProduct ? QarJuxServices::GetLocalLiteralsRoot(set, NULL_var) : QarIParmPublisher_var();
}
} // namespace

QAR_EXTENSION(QarZebParameterSet, "ParameterSet");
QAR_CONDITION(QarZebParameterSet, QarIZebLocalSet, &MayBeLocalSet);

QarListValQarBaseUnknown_var* QarZebParameterSet::ListParameters()
{
    auto* parameters = new QarListValQarBaseUnknown_var;
    QarZebMigrateServices::GetAllChildren(this, IID_QarIZebParm, *parameters);
    return parameters;
}

void QarZebParameterSet::Append(const QarISpecObject_var& child)
{
    if (!child) return;
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, "Ajout dans parameterset");
    QarZebDescendants::Append(child);
}

void QarZebParameterSet::RemoveChild(const QarISpecObject_var& child)
{
    if (!GetPosition(child)) return;
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, "Suppression dans parameterset");
    QarZebDescendants::RemoveChild(child);
}

void QarZebParameterSet::Restore()
{
    const QarISpecObject_var set = GetSpecObject();
    if (!QarZebParmServices::IsExternalParameterSet(set)) return;
    const std::unique_ptr<const QarListValQarBaseUnknown_var> parameters(ListParameters());
    for (const QarIExternalParmRestore_var parameter : *parameters) {
        if (!parameter) continue;
        try {
            parameter->Restore();
        } catch (...) {
            QarZebReportFailure(parameter); // the others follow nevertheless
        }
        QarJuxServices::Update(parameter);
    }
    if (const QarISpecObject_var root = RootOfProduct(set)) {
        QarSpecAddINUpdateExternal(root, set, 0);
        QarJuxServices::Update(set);
    }
}

void QarZebParameterSet::LetGo(int closing)
{
    const QarISpecObject_var set = GetSpecObject();
    if (!closing) {
        if (const QarIRedrawEvent_var node = set) node->RedrawRemoval();
        QarZebRecordChange(set, QarZebChangeKind::Deletion, "Suppression parameterset");
    }
    QarSpecRemoveINExternal(RootOfProduct(set), set);
    QarZebDescendants::LetGo(closing);
}
