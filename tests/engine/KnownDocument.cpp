/*
 * Wraps one part document and makes parameters, relations and scripts in it. Most relations take
 * the same path: the candidates are collected from the document, a factory from its first
 * container reads the text against them, and Place appends the result below the root of the
 * literals. Since the candidates are collected anew in each call, whatever a text names has to be
 * in the document before. Expectations that fail in here mark the test as failed but let it go on.
 */
#include "KnownDocument.h"

#include "QarDocumentServices.h"
#include "QarIAlias.h"
#include "QarIJuxVBScript.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIZebExpression.h"
#include "QarIZebFunction.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarStartUps.h"
#include "QarZebParmServices.h"
#include "QarZebParseException.h"
#include "QarZebRelation.h"
#include "QarZebTermFactory.h"
#include "TestFolder.h"

KnownDocument::KnownDocument() : document_(QarDocumentServices::New("QarPart")) { document_->EnableUndo(1); }
KnownDocument::~KnownDocument() { QarDocumentServices::Remove(document_); }

// Closing comes first, so the file may be the one this document was saved to. Parameters and
// relations fetched earlier belong to the closed document and have to be looked up again, for
// instance with Find. Undo is enabled anew because it was set on the former document.
void KnownDocument::Reopen(const QarUnicodeString& file)
{
    QarDocumentServices::Remove(document_);
    document_ = QarDocumentServices::Open(file);
    document_->EnableUndo(1);
}

void KnownDocument::SaveAndReopen()
{
    // Has to live until Reopen has read the file.
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("known.part");
    QarDocumentServices::SaveAs(document_, file);
    Reopen(file);
}

// Looks only at the level directly below the root, which is where Place and AddReal put things.
// The copy changes the type of the list to the one that the factory's methods take.
QarListValQarBaseUnknown_var KnownDocument::Children(const char* interfaceName)
{
    QarListValQarISpecObject_var features;
    document_->GetLiteralsRoot()->GetDirectChildren(interfaceName, features);
    QarListValQarBaseUnknown_var children;
    for (const QarISpecObject_var& feature : features) children.Append(feature);
    return children;
}

// The factory's relations become part of the document only here.
QarIZebRelation_var KnownDocument::Place(const QarIZebRelation_var& relation)
{
    document_->GetLiteralsRoot()->Append(relation);
    return relation;
}

QarIZebParm_var KnownDocument::AddReal(const char* name, double value)
{
    const QarIZebParm_var real = QarIZebParmFactory_var(document_->Containers().front())->CreateReal(name, value);
    document_->GetLiteralsRoot()->Append(real);
    return real;
}

QarIZebRelation_var KnownDocument::AddFormula(const QarIZebParm_var& output, const char* body)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(
        factory->CreateFormula("", "", "", output, &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}

// Does by hand what CreateFormula does in one call for the ordinary type: declares a type based on
// that of formulas, makes a feature of it, then gives it output and text.
QarIZebRelation_var KnownDocument::AddFormula(const char* lateType, const QarIZebParm_var& output, const char* body)
{
    const QarISpecObject_var feature =
        QarStartUps::Declare(lateType, "RelationExpFct")->Instanciate("", document_->Containers().front());
    const QarIZebRelationExp_var formula = Place(feature);
    QarIParmRestore_var(feature)->Restore();
    // The output isn't part of the text, so it is added on its own, before Modify reads the body.
    formula->Add(output, QarIZebArg::Out);
    QarListValQarBaseUnknown_var candidates = Parameters();
    EXPECT_TRUE(formula->Modify(&candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
    // Comes last, when output and text are both there.
    formula->Activate();
    return formula;
}

QarListValQarBaseUnknown_var KnownDocument::Candidates(const QarListValQarBaseUnknown_var& objects)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    QarListValQarISpecObject_var named;
    // Scripts are searched at all depths, since AddScript puts them into a set of macros and not
    // directly below the root.
    document_->GetLiteralsRoot()->GetAllChildren(QarIJuxVBScript::ClassName(), named);
    for (const QarBaseUnknown_var& object : objects) named.Append(object);
    for (const QarISpecObject_var& object : named) {
        QarIZebParm_var reference;
        // Scripts and objects aren't parameters, so each is represented by a reference that is
        // one.
        QarZebRelation::ParameterFromSpec(object, reference);
        candidates.Append(reference);
    }
    return candidates;
}

QarIZebRelation_var KnownDocument::AddRule(const char* body, const QarListValQarBaseUnknown_var& objects)
{
    QarListValQarBaseUnknown_var candidates = Candidates(objects);
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(factory->CreateProgram("", "", "", &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddAction(const char* arguments, const char* body,
                                             const QarListValQarBaseUnknown_var& objects)
{
    QarIZebSignature_var signature;
    // "x : #In Length" becomes "(x : #In Length) : #Void": callers write neither the parentheses
    // nor the result type.
    const QarUnicodeString declaration = QarUnicodeString("(") + arguments + ") : #Void";
    // The parser hands over an error object, which is released here. Whether it succeeded is
    // judged by the signature, which is null after a failure.
    const std::unique_ptr<const QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseSignature("action", declaration, signature));
    EXPECT_TRUE(signature) << arguments;
    QarListValQarBaseUnknown_var candidates = Candidates(objects);
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    const QarIZebRelationExp_var action =
        factory->CreateAction("", "", "", signature, &candidates, body, document_->GetLiteralsRoot(), QarZeb::True);
    // An action whose text couldn't be read is still made, but with an empty body, so this is
    // where a mistake in the text shows.
    EXPECT_TRUE(action->Expression()->Body().GetLengthInChar()) << "can't be read: " << body;
    return Place(action);
}

QarIZebRelation_var KnownDocument::AddCheck(const char* body)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(factory->CreateCheck("", "", "", &candidates, body, document_->GetLiteralsRoot(), QarZeb::True));
}

QarIZebRelation_var KnownDocument::AddConstraint(const char* body, double precision)
{
    QarListValQarBaseUnknown_var candidates = Parameters();
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    return Place(factory->CreateOptimizationConstraint("", "", precision, 0, &candidates, body,
                                                       document_->GetLiteralsRoot(), QarZeb::True));
}

// The closing line of the procedure is added here, so the statements must come without it. The
// alias is the name that rules use.
QarISpecObject_var KnownDocument::AddScript(const char* name, const char* arguments, const char* statements)
{
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    const QarISpecObject_var script = factory->CreateJuxMacro(arguments, QarUnicodeString(statements) + "\nEnd Sub");
    QarIAlias_var(script)->SetAlias(name);
    QarZebParmServices::AddToCurrentMacrosSet(script, document_->GetLiteralsRoot());
    return script;
}
