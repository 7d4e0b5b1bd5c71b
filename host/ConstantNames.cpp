/*
 * Warns when a parameter has taken the name of a constant that relations use. TellOfTaken compares
 * the names taken now with those after the last command, and TellOf looks for relations that the
 * new parameter concerns. It first searches their text for the name, then reads the text again to
 * see whether it would mean other parameters, and at last leaves out those that can't use the
 * parameter.
 */
#include "ConstantNames.h"

#include "DocumentRelations.h"
#include "ParameterText.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarZebChildParameter.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParameterPath.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationNeighbours.h"
#include "QarosRelationExt.h"
#include "ValueAdvice.h"
#include "Warn.h"

#include <unordered_set>
#include <utility>

QarListValQarBaseUnknown_var ConstantNames::FindTaken() const
{
    QarListValQarBaseUnknown_var taken;
    for (const QarIZebParm_var constant : *QarZebMethodDictionary::GetMethodDictionary()->Constants()) {
        const QarUnicodeString name = constant->Name();
        // In most documents, the quick first test finds nothing.
        if (QarZebHasParameterBelow(root_, name) && QarZebFindByPath(root_, name)) taken.Append(constant);
    }
    return taken;
}

void ConstantNames::TellOfTaken()
{
    // The new list is stored before anything is told, so each name is reported once while it stays
    // taken. If it is given up and a later call sees that, taking it again is reported again.
    const QarListValQarBaseUnknown_var former = std::exchange(taken_, FindTaken());
    for (const QarIZebParm_var constant : taken_)
        if (!former.Locate(constant)) TellOf(constant);
}

// Whether its text, written again, would give the relation other parameters than it has.
static bool MeansOthersByNow(const QarIZebRelationExp_var& relation, const QarISpecObject_var& root)
{
    // The text is read only as a trial, so its errors must not reach the user. If it can't be read
    // there is no term, and the answer is false.
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarosRelation_var scripted = relation;
    const QarZebParsedBody text = QarCast<QarosRelationExt>(scripted)->Read(relation->Body(QarZeb::True, root));
    return text.term && !QarCast<QarZebRelationFeat>(relation)->HasText(text);
}

// Whether the relation has a part in computing the parameter. Then it can't read it.
static bool HasPartIn(const QarIZebRelation_var& relation, const QarIZebParm_var& parameter)
{
    using Drivers = QarZebRelationNeighbours::Drivers;

    // Goes backwards from the parameter to the relations that drive it, then to their drivers. A
    // relation is pushed only when it is new here, so the search also ends where relations drive
    // each other.
    std::unordered_set<const QarZebRelation*> known;
    std::vector<const QarZebRelation*> next;
    const auto add = [&](Drivers drivers) {
        while (const QarZebRelation* driver = drivers.Next())
            if (known.insert(driver).second) next.push_back(driver);
    };
    add(Drivers(parameter));
    while (!next.empty()) {
        const QarZebRelation* last = next.back();
        next.pop_back();
        add(Drivers(*last, true, false));
    }
    return known.contains(QarCast<QarZebRelation>(relation));
}

void ConstantNames::TellOf(const QarIZebParm_var& constant) const
{
    const QarUnicodeString name = constant->Name();
    const QarIZebParm_var parameter = QarZebFindByPath(root_, name);
    for (const QarISpecObject_var& feature : DocumentRelations(root_).All()) {
        const QarIZebRelationExp_var relation = DocumentRelations::WithText(feature);
        const QarIZebExpression_var text = relation ? relation->Expression() : NULL_var;
        // This search is only a cheap filter: it finds the name E inside Edge, too. Reading the
        // text again decides.
        const bool mayUseIt = text && text->Body().SearchSubString(name) >= 0;
        if (!mayUseIt || !MeansOthersByNow(relation, root_)) continue;
        // A relation that helps to compute the parameter would wait for itself if it read it.
        // Actions are excepted from this test, since they run only when asked to.
        if (!QarIJuxAction_var(relation) && HasPartIn(relation, parameter)) continue;
        const std::string howToRead = HowToReadAgain(relation, root_);
        Warn(InQuotes(feature->GetDisplayName()) + " goes on with the constant " +
             ShowParameter(constant).CastToCharPtr() +
             (howToRead.empty() ? "" : "; to use the parameter, write " + howToRead));
    }
}
