#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarIZebLaw.h"
#include "QarIZebRelationExp.h"
#include "QarIZebType.h"
#include "QarJournalCall.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarStatusOf.h"
#include "QarZebCheckLaw.h"
#include "QarZebParmServices.h"
#include "QarZebPlaceRelation.h"
#include "QarZebRelationFeat.h"
#include "QarosLaw.h"
#include "QarosRelationExt.h"

#include <algorithm>

// Laws as scripts see them.
class QarosLawExt : public QarosRelationExt, public virtual QarosLaw
{
    QAR_CLASS(QarosLawExt, QarosRelationExt, QarosLaw)
  public:
    // If the text already uses a parameter of that name and type, that one becomes a formal one.
    HRESULT CreateFormalParameter(BSTR name, BSTR typeName) override;
    HRESULT DeleteFormalParameter(BSTR name) override;

    // Once the law has formal parameters, the text has to be a function of one variable.
    QarZebParsedBody Read(const QarUnicodeString& text) const override;

  protected:
    QarListValQarBaseUnknown_var OwnParameters() const override;

  private:
    // Reads the text of the law again, since it may name the new formal parameter. False when the text keeps its former
    // meaning: it still can't be read, or was complete without that parameter.
    bool ReadTextFor(const QarIZebParm_var& formal);
};
QAR_EXTENSION(QarosLawExt, "ZebLaw");

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

QarIZebParm_var FindNamed(const Parameters& parameters, const QarUnicodeString& name)
{
    const auto nameOf = [](const QarIZebParm_var& each) { return each ? each->Name() : QarUnicodeString(); };
    const auto found = QarFindNamed(parameters, name, nameOf);
    return found == parameters.end() ? NULL_var : *found;
}
} // namespace

QarListValQarBaseUnknown_var QarosLawExt::OwnParameters() const
{
    Parameters own = QarFormalParametersOf(GetImpl(0));
    const Parameters formal = own;
    for (const QarIZebParm_var used : *Relation()->Parameters()) {
        const auto hidesIt = [&](const QarIZebParm_var& each) { return each && each->Name() == used->Name(); };
        if (std::ranges::none_of(formal, hidesIt)) own.Append(used);
    }
    return own;
}

QarZebParsedBody QarosLawExt::Read(const QarUnicodeString& text) const
{
    QarZebParsedBody read = QarosRelationExt::Read(text);
    const Parameters formal = QarFormalParametersOf(GetImpl(0));
    if (formal.Size()) QarZebCheckLaw(read, formal);
    return read;
}

bool QarosLawExt::ReadTextFor(const QarIZebParm_var& formal)
{
    const QarIZebRelationExp_var law = GetImpl(0);
    const QarZebParsedBody read = QarosRelationExt::Read(law->Body(QarZeb::False, DocumentRoot()));
    if (!read.term || (law->CanBeEvaluated() && !read.parameters.Locate(formal))) return false;
    auto* own = QarCast<QarZebRelationFeat>(law);
    own->Rework([&] { own->TakeText(read); });
    QarZebJoinUpdate(law);
    return true;
}

HRESULT QarosLawExt::CreateFormalParameter(BSTR name, BSTR typeName)
{
    return QarStatusOf([&] {
        const QarIZebLaw_var law = GetImpl(0);
        QarUnicodeString newName, type;
        if (!law || FAILED(newName.BuildFromBSTR(name)) || FAILED(type.BuildFromBSTR(typeName))) return E_FAIL;
        QarJournalCall call(QarosLaw::ClassName(), this, "CreateFormalParameter", newName, type);
        const QarIZebParm_var used = FindNamed(*Relation()->Parameters(), newName);
        if (used && used->Type() == QarParmDictionary::FindType(type) && !QarFormalParametersOf(law).Locate(used)) {
            law->AddFormalParameter(used);
            return call.End(S_OK);
        }
        const QarIZebParm_var made = QarZebParmServices::BasicParameterCreation(type, newName, "", GetImpl(0));
        if (!made) return E_FAIL;
        law->AddFormalParameter(made);
        // A text that doesn't know the name yet may lack others, too, which are made next. So its errors aren't told.
        bool isRead = false;
        {
            const QarErrorScope errors(used ? QarErrorScope::HandOn : QarErrorScope::Forget);
            isRead = ReadTextFor(made);
        }
        if (isRead) QarIZebRelationExp_var(law)->CheckMagnitude();
        return call.End(S_OK);
    });
}

HRESULT QarosLawExt::DeleteFormalParameter(BSTR name)
{
    return QarStatusOf([&] {
        const QarIZebLaw_var law = GetImpl(0);
        QarUnicodeString text;
        if (!law || FAILED(text.BuildFromBSTR(name))) return E_FAIL;
        const QarIZebParm_var parameter = FindNamed(QarFormalParametersOf(law), text);
        if (!parameter) return E_FAIL;
        QarJournalCall call(QarosLaw::ClassName(), this, "DeleteFormalParameter", text);
        law->RemoveFormalParameter(parameter);
        return call.End(S_OK);
    });
}
