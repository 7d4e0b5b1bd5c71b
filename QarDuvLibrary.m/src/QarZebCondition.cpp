/*
 * Compiles a condition about a candidate x and keeps up to 16 checks for later use. The
 * constructor takes a check for the same candidates, text and parser version out of ready, or
 * compiles one; the destructor deletes its layers and puts it back. While in use, a check belongs
 * to one QarZebCondition alone. If the text is refused, check_ stays null and error_ gets the
 * first error listed.
 */
#include "QarZebCondition.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIZebExpression.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebEngine.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <vector>

namespace
{
struct Ready {
    QarIType_var candidates;
    QarUnicodeString text;
    int version;
    QarIZebEvaluator_var check;
};

// The last used one at the end. Never destroyed, as the types that it holds.
std::vector<Ready>& ready = *new std::vector<Ready>;
} // namespace

QarZebCondition::QarZebCondition(const QarIType_var& candidates, const QarUnicodeString& text)
    : candidates_(candidates), text_(text), version_(QarJuxParserVersion)
{
    if (nesting_.IsEndless()) {
        error_ = QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EndlessSearch");
        return;
    }
    const auto found = std::ranges::find_if(ready, [&](const Ready& kept) {
        return kept.candidates == candidates_ && kept.version == version_ && kept.text == text_;
    });
    if (found == ready.end()) {
        Compile();
        return;
    }
    check_ = found->check;
    ready.erase(found);
}

QarZebCondition::~QarZebCondition()
{
    constexpr std::size_t few = 16;

    // There is nothing to keep after a refused text or an endless search.
    if (!check_) return;
    check_->DeleteLayers();
    // The front is the check unused for longest, because each use moves a check to the end.
    if (ready.size() == few) ready.erase(ready.begin());
    ready.push_back({candidates_, text_, version_, check_});
}

// Drops only the checks at rest. One in use has been taken out of ready and is added again when
// its condition is destroyed.
void QarZebCondition::ForgetAll() { ready.clear(); }

void QarZebCondition::Compile()
{
    const QarUnicodeString name = QarIZebType_var(candidates_)->Name();
    QarUnicodeString quoted;
    // A name that can't stand in the declaration as it is goes in as the quoted form that this
    // call fills in.
    const bool isPlain = QarZebValueServices::ValidPathname(name, quoted);
    const QarUnicodeString declaration = "(x : #In " + (isPlain ? name : quoted) + ") : VoidType\n";
    // Has to be opened before the constraint is created and to last until its errors have been
    // read below.
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebRelationFactory_var factory = QarParmDictionary::GetVolatileFactory();
    const QarIZebExpression_var check = factory->CreateConstraint("", "", declaration, text_);
    const QarIZebEvaluator_var evaluator = check;
    QarIZebMKSUnit_var unit;
    if (check->CanBeEvaluated() && evaluator->CheckMagnitude(unit, nullptr)) check_ = evaluator;
    const auto refused = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
    if (!refused.empty()) error_ = refused.front()->ToString();
}
