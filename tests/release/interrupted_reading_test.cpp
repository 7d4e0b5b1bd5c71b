/*
 * Lets one allocation after another fail while a formula's text is being read, and checks that the
 * formula then shows either its old state or the finished new one. For each body and each use, an
 * undisturbed formula first supplies both texts to compare with. Then a fresh formula is made for
 * each allocation number, until the use ends before that number comes.
 */
#include "Allocations.h"
#include "ExpressionTree.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIZebEvaluator.h"
#include "QarIZebRelationFactory.h"
#include "QarSession.h"
#include "QarZebEngine.h"
#include "QarZebExpressionFeat.h"

#include <gtest/gtest.h>

#include <string>

using namespace Tree;

namespace
{
constexpr const char* declaration = "(x : #In #Real) : #Real";

using Formula = QarVar<QarZebExpressionFeat>;

Formula Make(const char* body)
{
    // Takes the first container of the session's first document, so a document has to be open.
    const QarIZebRelationFactory_var factory = QarSession::GetPtrSession()->Documents().front()->Containers().front();
    const QarIZebExpression_var made = factory->CreateFunctionalExpression("f", "", declaration, body);
    return QarCast<QarZebExpressionFeat>(made);
}

// What all parts of it say now.
std::string Shown(const Formula& formula)
{
    std::string shown = formula->Body().CastToCharPtr();
    shown += formula->Signature()->Show().CastToCharPtr();
    // An incomplete body such as "x +" ends here, with its text and signature alone.
    if (!formula->CanBeEvaluated()) return shown;
    // With x = 3 the body "x + 1" adds "4.000000" to the text.
    formula->Assign(0, Values().CreateReal("", 3));
    formula->Evaluate(nullptr);
    return shown + QarIZebExpressionTree_var(formula)->AccessTreeRoot()->Signature()->Show().CastToCharPtr() +
           std::to_string(formula->Result()->Value()->AsReal());
}

// Whatever is asked of a text first, and whichever allocation fails meanwhile.
constexpr void (*uses[])(const Formula&) = {
    [](const Formula& formula) { formula->Signature(); },
    [](const Formula& formula) { formula->CanBeEvaluated(); },
    [](const Formula& formula) { formula->Rename("f"); },
    [](const Formula& formula) { formula->SetBody(declaration, "2*x"); },
    [](const Formula& formula) { formula->SetBody(declaration, "2*"); },
    [](const Formula& formula) { formula->Replace(QarIZebExpression_var(Make("x - 7"))); },
};
} // namespace

TEST(InterruptedReading, IsDoneAgainByTheNextUse)
{
    QarZebEngine::Init(NULL_var);
    QarDocument* document = QarDocumentServices::New("QarPart");
    for (const char* body : {"x + 1", "x +"})
        for (const auto& use : uses) {
            const QarErrorScope errors(QarErrorScope::Forget);
            const Formula whole = Make(body);
            const std::string before = Shown(whole);
            use(whole);
            const std::string after = Shown(whole);
            bool hasFailed = true;
            for (int number = 1; hasFailed; ++number) {
                const Formula formula = Make(body);
                formula->Replace(QarIZebTerm_var()); // as after opening
                bool isDone = false;
                try {
                    // Ends with the try block, so that the comparison below has memory again.
                    const FailingAllocation failing(number);
                    use(formula);
                    // Has to be asked while `failing` lives: its destructor sets the number to 0,
                    // after which HasCome is true for any count. When the use throws, this line is
                    // skipped and the loop goes on.
                    hasFailed = FailingAllocation::HasCome();
                    isDone = true;
                } catch (const std::bad_alloc&) {
                }
                // A use may also get through in spite of the failed allocation, and then it must
                // have done its whole work.
                ASSERT_EQ(Shown(formula), isDone ? after : before) << body << ", allocation " << number;
            }
        }
    QarDocumentServices::Remove(document);
    QarZebEngine::End();
}
