/*
 * Keeps the texts of a script as attributes of a document object and lets relations call it with
 * arguments. A call passes the checks in the const Run, then RunWith converts the arguments,
 * chooses this object or a copy, hands over to the inherited Run and shows a new error as a
 * warning. The inherited Run gets the texts through the getters overridden here, so it sees the
 * attributes as they are at that moment. Changes to the texts, and the deletion, are told to the
 * readers and recorded.
 */
#include "QarError.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebFunction.h"
#include "QarIZebRelation.h"
#include "QarIZebSignature.h"
#include "QarJuxScriptServices.h"
#include "QarJuxVBScript.h"
#include "QarMsgCatalog.h"
#include "QarSpecLifeCycleObjectExt.h"
#include "QarZebExprServices.h"
#include "QarZebFeature.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebRunningText.h"
#include "QarZebScriptScreen.h"
#include "QarZebSourceText.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

// A script that a document keeps. Texts call it as a function, with parameters and values as arguments.
class QarJuxVBScriptFeature : public QarJuxVBScript,
                              public QarSpecLifeCycleObjectExt,
                              public QarZebFeature,
                              public virtual QarIZebFunction
{
    QAR_CLASS(QarJuxVBScriptFeature, QarJuxVBScript, QarIJuxVBScript, QarIZebFunction, QarIZebFeature, LifeCycleObject)
  public:
    static constexpr const char* QarGroup = QarSpecLifeCycleObjectExt::QarGroup;

    using QarJuxVBScript::Run;

    HRESULT GetScriptText(QarUnicodeString& text) override { return Get(QARZEB_SPECKEY_scriptText, text); }
    HRESULT SetScriptText(const QarUnicodeString& text) override;
    HRESULT GetEntryPoint(QarUnicodeString& name) override { return Get(QARZEB_SPECKEY_entryPoint, name); }
    HRESULT SetEntryPoint(const QarUnicodeString& name) override;
    HRESULT GetArgumentsString(QarUnicodeString& arguments) override;
    HRESULT SetArgumentsString(const QarUnicodeString& arguments) override;

    // There is no signature to check a call against beforehand; ReadArguments compares the
    // arguments with the declared ones at each call.
    QarIZebSignature_var GetDescription() override { return NULL_var; }
    QarZeb::Boolean IsRunnable() override { return QarZeb::True; }
    void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
             const QarZebEvalContext* context) const override;

    void LetGo(int closing) override;

  private:
    // Null once it is deleted.
    QarISpecObject_var Feature() const { return GetImpl(0); }
    HRESULT Get(const QarISpecAttrKey_var& key, QarUnicodeString& text) const;
    HRESULT Set(const QarISpecAttrKey_var& key, const QarUnicodeString& text, const char* label) const;

    void RunWith(const QarListValQarBaseUnknown_var& parameters, const QarZebEvalContext* context);
    // The arguments of a call. Nothing when they don't fit the declared ones, which the user is told.
    std::optional<std::vector<any>> ReadArguments(const QarListValQarBaseUnknown_var& parameters,
                                                  const QarUnicodeString& caller);
    // With the same texts.
    QarVar<QarJuxVBScript> Copy();
};
QAR_EXTENSION(QarJuxVBScriptFeature, "juxVBScript");

// Texts

HRESULT QarJuxVBScriptFeature::Get(const QarISpecAttrKey_var& key, QarUnicodeString& text) const
{
    // Null after the deletion, so a getter then fails and leaves the caller's text untouched.
    const QarISpecAttrAccess_var attributes = Feature();
    if (!attributes) return E_FAIL;
    text = attributes->GetString(key);
    return S_OK;
}

HRESULT QarJuxVBScriptFeature::Set(const QarISpecAttrKey_var& key, const QarUnicodeString& text,
                                   const char* label) const
{
    const QarISpecAttrAccess_var attributes = Feature();
    if (!attributes) return E_FAIL;
    // Stored before the readers are told, so that one that asks for the text at once gets the new
    // one.
    attributes->SetString(key, text);
    QarZebTellReaders(Feature(), QarZebNews::Text);
    QarZebRecordChange(Feature(), QarZebChangeKind::Change, label);
    return S_OK;
}

HRESULT QarJuxVBScriptFeature::SetScriptText(const QarUnicodeString& text)
{
    return Set(QARZEB_SPECKEY_scriptText, text, "VBScript text modified");
}

HRESULT QarJuxVBScriptFeature::SetEntryPoint(const QarUnicodeString& name)
{
    return Set(QARZEB_SPECKEY_entryPoint, name, "VBScript entrypoint modified");
}

HRESULT QarJuxVBScriptFeature::GetArgumentsString(QarUnicodeString& arguments)
{
    return Get(QARZEB_SPECKEY_scriptArguments, arguments);
}

HRESULT QarJuxVBScriptFeature::SetArgumentsString(const QarUnicodeString& arguments)
{
    // This comes first and doesn't depend on Set: the values are dropped even when the feature is
    // gone and Set fails.
    SetArguments({}); // the values were made for the former arguments
    return Set(QARZEB_SPECKEY_scriptArguments, arguments, "VBScript argumentsString modified");
}

// Calls

void QarJuxVBScriptFeature::Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&,
                                const QarZebEvalContext* context) const
{
    const QarISpecObject_var feature = Feature();
    const QarIZebRelation_var caller = context ? context->Relation() : NULL_var;
    // A script that is already running may be called again only by a relation, for which RunWith
    // makes a copy. Other such calls end here without a message, as do those without an argument
    // list or after the deletion.
    if (!arguments || !feature || (IsRunning() && !caller)) return;
    // Has to be asked before running is set up below, because from then on this script counts as a
    // running text itself. Permission is needed only when another text is making the call.
    const bool isCalled = QarZebRunningText::Innermost();
    if (isCalled && !QarZebMayRunScript(feature)) return;
    const QarZebRunningText running(*feature, QarZebRunningText::Call);
    // The interface wants a const Run, but a run stores arguments, the running state and the error
    // in this object.
    const_cast<QarJuxVBScriptFeature*>(this)->RunWith(*arguments, context);
}

void QarJuxVBScriptFeature::RunWith(const QarListValQarBaseUnknown_var& parameters, const QarZebEvalContext* context)
{
    // Taken before the run, because the script may delete its own feature. Feature() would then be
    // null when the warning needs the name.
    const QarUnicodeString name = Feature()->GetDisplayName();
    const QarIZebRelation_var caller = context ? context->Relation() : NULL_var;
    std::optional<std::vector<any>> arguments = ReadArguments(parameters, caller ? caller->Name() : QarUnicodeString());
    if (!arguments) return;
    // If the script runs already, it has changed what the calling relation follows. A copy runs for that one.
    const QarVar<QarJuxVBScript> script = IsRunning() ? Copy() : QarVar<QarJuxVBScript>(this);
    std::vector<int> awaited;
    // Positions for the script count from 0, those in the list from 1. If only the second of three
    // parameters qualifies, awaited holds just 1.
    for (int i = 0; i < parameters.Size(); ++i)
        if (QarZebOwnVariableWith(parameters[i + 1], context)) awaited.push_back(i);
    if (!arguments->empty()) script->SetArguments(*std::move(arguments), std::move(awaited));
    // Holding the former error also keeps its address in use, so a new error can't be taken for it
    // in the comparison below.
    const QarIJuxVBScriptError_var former = script->LastError();
    script->Run(1);
    const QarIJuxVBScriptError_var error = script->LastError();
    // The same error as before means that this run set none, for instance because it was refused
    // at its start.
    if (!error || error == former) return;
    error->ShowWarning(name);
    // The user has seen the error by now, so it isn't left behind for later code to find.
    QarError::QarCleanLastError();
}

// The copy is a plain QarJuxVBScript: its setters fill fields, so no attribute changes and no
// reader is told. It has its own running state and program name, so its run is neither refused nor
// loaded over the program that is still running.
QarVar<QarJuxVBScript> QarJuxVBScriptFeature::Copy()
{
    QarUnicodeString text, subroutine, arguments;
    GetScriptText(text);
    GetEntryPoint(subroutine);
    GetArgumentsString(arguments);
    const QarVar<QarJuxVBScript> copy = QarMake<QarJuxVBScript>();
    copy->SetScriptText(text);
    copy->SetEntryPoint(subroutine);
    copy->SetArgumentsString(arguments);
    return copy;
}

std::optional<std::vector<any>> QarJuxVBScriptFeature::ReadArguments(const QarListValQarBaseUnknown_var& parameters,
                                                                     const QarUnicodeString& caller)
{
    const QarUnicodeString name = Feature()->GetDisplayName();
    // Queues the message under the caller's name and yields nothing, which makes RunWith give up
    // the call. The heading has the same key with Hd added: WrongArgNb goes with WrongArgNbHd.
    const auto refuse = [&](const QarUnicodeString& key, std::initializer_list<QarUnicodeString> details) {
        constexpr const char* catalog = "QarDTEvaluators";
        QarZebValueServices::AddDelayedMessage(NULL_var, caller, QarGetNlsString(catalog, key, details),
                                               QarGetNlsString(catalog, key + "Hd"), "E", 0, "", 0, 0);
        return std::nullopt;
    };

    QarUnicodeString declared;
    QarListValQarUnicodeString names;
    GetArgumentsString(declared);
    ExtractArguments(declared, names);
    // Three parameters for two declared names are refused with 3, 2 and the name of the script.
    // Past this point both counts are equal.
    if (parameters.Size() != names.Size())
        return refuse("WrongArgNb", {QarNumberText(parameters.Size()), QarNumberText(names.Size()), name});

    std::vector<any> values;
    // The first parameter that can't be converted ends the reading, so a script never starts with
    // only some of its arguments.
    for (const QarIZebParm_var parameter : parameters) {
        std::optional<any> value = QarArgumentForScript(parameter);
        if (!value) {
            // Only for the message: the object's name is left empty when the parameter holds none.
            const QarISpecObject_var object = QarZebExprServices::ObjectIn(parameter);
            return refuse("BadArgument", {name, object ? object->GetDisplayName() : QarUnicodeString()});
        }
        values.push_back(*std::move(value));
    }
    return values;
}

// Deletion

void QarJuxVBScriptFeature::LetGo(int closing)
{
    // Only a real deletion is shown and recorded. When closing is set, the base class does its
    // work alone.
    if (const QarISpecObject_var feature = Feature(); feature && !closing) {
        if (const QarIRedrawEvent_var node = feature) {
            QarRedraw(node);
            node->RedrawChildren();
            node->RedrawRemoval();
        }
        // The father and the feature are still needed here, so the base class must let go of the
        // object last.
        QarZebTellReaders(feature->GetFather());
        QarZebRecordChange(feature, QarZebChangeKind::Deletion, "VBScript deleted");
    }
    QarSpecLifeCycleObjectExt::LetGo(closing);
}
