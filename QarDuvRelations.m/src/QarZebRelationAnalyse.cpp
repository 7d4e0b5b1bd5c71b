/*
 * Lists the objects behind a relation's inputs, outputs or both that offer a given interface, and
 * on request goes on through the objects that can be analysed themselves. Analyse picks the sides
 * and ListBehind does the collecting. The flag isUnderWay_ ends the recursion when a chain leads
 * back to a relation still at work.
 */
#include "QarZebRelationAnalyse.h"

#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarUILevelManager.h"
#include "QarZebContext.h"
#include "QarZebRelation.h"
#include "QarZebSetting.h"

QAR_EXTENSION(QarZebRelationAnalyse, "RelationExp", "EquivalentDimensions");

namespace
{
bool IsValue(const QarIZebParm_var& parameter)
{
    const QarIZebType_var type = parameter->Type();
    return type && (type->IsaKindOf(QarZebContext::AtomType) || type->IsaKindOf(QarParmDictionary::ListType));
}
} // namespace

void QarZebRelationAnalyse::Analyse(const char* interfaceName, QarListValQarBaseUnknown_var& result, unsigned mode,
                                    unsigned char recursive)
{
    const QarIZebRelation_var relation = GetImpl(0);
    if (!relation || isUnderWay_ || !QarUILevelManager::ZEB_HYBRIDBODY()) return;
    if (mode == Inputs || mode == All)
        ListBehind(relation->InParameters(), interfaceName, result, Inputs, recursive != 0);
    if (mode == Outputs || mode == All)
        ListBehind(relation->OutParameters(), interfaceName, result, Outputs, recursive != 0);
}

void QarZebRelationAnalyse::ListBehind(const QarListValQarBaseUnknown_var* parameters, const char* interfaceName,
                                       QarListValQarBaseUnknown_var& result, Mode mode, bool isRecursive)
{
    if (!parameters) return;
    const QarZebSetting underWay(isUnderWay_, true);
    for (const QarIZebParm_var parameter : *parameters) {
        QarBaseUnknown_var object;
        // Plain values and lists have no object of interest behind them.
        if (!parameter || IsValue(parameter)) continue;
        QarZebRelation::UnderlyingSpec(parameter, object);
        // An object without the interface also ends its branch: nothing behind it is looked at.
        if (!object || !object->FindInterface(IID(interfaceName))) continue;
        result.Append(object);
        // The mode is handed on, so a search through inputs stays with inputs. Nearer objects come
        // before those behind them, and one reached twice is listed twice.
        if (const QarIRelationAnalyse_var next = object; next && isRecursive)
            next->Analyse(interfaceName, result, mode, 1);
    }
}
