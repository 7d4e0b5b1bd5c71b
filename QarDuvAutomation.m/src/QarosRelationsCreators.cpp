/*
 * Makes formulas, programs, checks and laws from the texts that scripts pass. The creating methods
 * differ in the kind and in whether there is an output, and they meet in MakeFromText, which
 * converts the strings and parses the text. Make then has the factory build the relation and adds
 * it to the collection. A text that couldn't be read doesn't stop this: the relation is made all
 * the same, so that its text can be corrected later.
 */
#include "QarCheckNameIsFree.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarStatusOf.h"
#include "QarZebContext.h"
#include "QarZebDrivers.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebParseErrors.h"
#include "QarZebRelationFactory.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationJournal.h"
#include "QarosRelationsImpl.h"

#include <optional>

// The collection's operations that make relations from texts.

// Switches off a formula that has no text, since that couldn't be read. Else it would keep the corrected formula from
// computing the output.
static void SwitchOffMistyped(const QarIZebParm_var& output)
{
    const QarIZebRelationExp_var driver = QarZebDriverOf(*output);
    if (driver && !driver->Body(QarZeb::False, NULL_var).GetLengthInChar()) driver->Desactivate();
}

QarIZebRelationExp_var QarosRelationsImpl::Make(const QarZebParsedBody& text, const QarUnicodeString& name,
                                                const QarUnicodeString& comment)
{
    auto* factory = QarZebRelationFactory::Of(Factory());
    if (!factory) return NULL_var;
    const QarListValQarBaseUnknown_var& parameters = text.parameters;
    // Lists count from 1, so the index Size() is the last entry: number 3 of 3. For a formula that
    // is its output.
    const QarIZebParm_var last = parameters.Size() ? parameters[parameters.Size()] : NULL_var;
    // Has to come before the new formula is created, while the output is still driven by the
    // former one.
    if (text.term && text.kind.IsFormula()) SwitchOffMistyped(last);
    QarJournalCall call = QarZebCreationCall(this, text.kind, name, comment, last, text.text);
    std::optional<QarOneChange> untilItHasItsPlace; // a rule may read what stands there, and each run may act
    // Only a program that could be read can run, so nothing else is held back. The optional lets
    // the hold outlast this block and end at the reset below.
    if (text.term && text.kind.IsProgram()) untilItHasItsPlace.emplace();
    const QarIZebRelationExp_var made = factory->CreateRelation(name, comment, text);
    made->SetSynchronous(QarJuxServices::GetRelationSynchronizationSetting() != 0);
    QarTellIfNameIsTaken(name, Root());
    Append(made, QarISpecObject_var(made)->GetDisplayName()); // a free name, if none was given
    // Must come after Append, since the rule may run as soon as the hold ends.
    untilItHasItsPlace.reset();
    made->CheckMagnitude();
    QarCast<QarZebRelationFeat>(made)->TellOfLastValues();
    call.End(S_OK, made);
    return made;
}

// The text may name formal parameters, which are made later. So a name that nothing has is no mistake yet: whoever
// evaluates the law is told.
static QarZebParsedBody ReadLaw(QarZebMajordomeDocument& names, const QarUnicodeString& text)
{
    names.ExpectUnknownNames();
    QarErrorScope errors(QarErrorScope::HandOn);
    const QarZebParsedBody read(QarZebRelationKind::Of(QarZebContext::LawType), names, NULL_var, text);
    const bool lacksName = QarDuvErrorManager::Instance()->ErrorCount(QarZebNonExistingVariable::ClassName()) > 0;
    // One unknown name is enough to drop the errors of this parse. They have to be counted before
    // the scope is closed.
    if (lacksName) errors.Close(QarErrorScope::Forget);
    return read;
}

template <class Interface>
HRESULT QarosRelationsImpl::MakeFromText(const QarIZebType_var& kind, BSTR name, BSTR comment,
                                         const QarIZebParm_var& output, BSTR body, Interface*& made)
{
    return QarStatusOf(made, [&] {
        QarUnicodeString givenName, givenComment, text;
        if (!Factory() || FAILED(givenName.BuildFromBSTR(name)) || FAILED(givenComment.BuildFromBSTR(comment)) ||
            FAILED(text.BuildFromBSTR(body)))
            return E_FAIL;
        QarZebMajordomeDocument names(Root());
        const QarZebParsedBody read = kind == QarZebContext::LawType
                                          ? ReadLaw(names, text)
                                          : QarZebParsedBody(QarZebRelationKind::Of(kind), names, output, text);
        // Null comes either from Make, when there is no factory of the expected type, or from a
        // relation without the wanted interface. Both end in E_FAIL.
        made = QarGive(QarVar<Interface>(Make(read, givenName, givenComment)));
        return made ? S_OK : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::CreateFormula(BSTR name, BSTR comment, QarosParameter* output, BSTR body,
                                          QarosFormula*& formula)
{
    return QarStatusOf(formula, [&] {
        const QarIZebParm_var computed = output;
        // A formula can't do without an output, so a missing one is refused before the text is
        // parsed. The other kinds pass null for it.
        return computed ? MakeFromText(QarZebContext::RelationExpFctType, name, comment, computed, body, formula)
                        : E_FAIL;
    });
}

HRESULT QarosRelationsImpl::CreateProgram(BSTR name, BSTR comment, BSTR body, QarosProgram*& program)
{
    return MakeFromText(QarZebContext::RelationExpPgType, name, comment, NULL_var, body, program);
}

HRESULT QarosRelationsImpl::CreateCheck(BSTR name, BSTR comment, BSTR body, QarosCheck*& check)
{
    return MakeFromText(QarZebContext::RelationExpCtrType, name, comment, NULL_var, body, check);
}

HRESULT QarosRelationsImpl::CreateLaw(BSTR name, BSTR comment, BSTR body, QarosLaw*& law)
{
    return MakeFromText(QarZebContext::LawType, name, comment, NULL_var, body, law);
}
