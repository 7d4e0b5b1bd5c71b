/*
 * Resolves names among arguments handed over by SetSignature, and then among local variables and
 * constants. SetSignature has to come before the lookups. It fills names_ and arguments_ in step,
 * so that place n in the one is entry n + 1 in the other.
 */
#include "QarZebMajordomeArg.h"

#include "QarZebSpelling.h"

QarIZebFvar_var QarZebMajordomeArg::FindParameter(const QarUnicodeString& name, int position, int decoded)
{
    QarUnicodeString key = name;
    if (!decoded) DecodeParameterName(name, position, key);
    return FindInForms(key, [&] {
        const int place = names_.Find(key, Form());
        return place < 0 ? FindLocalParameter(key, position, 1) : QarIZebFvar_var(arguments_[place + 1]);
    });
}

void QarZebMajordomeArg::SetSignature(const QarIZebSignature_var& signature, QarListValQarBaseUnknown_var* variables)
{
    signature->SetInformation(information_);
    // Without a list only the information is passed on.
    if (!variables) return;
    for (const QarIZebFvar_var argument : *variables) {
        arguments_.Append(argument);
        names_.Add(argument->Name());
    }
}

void QarZebMajordomeArg::CompareNames(QarZebSpelling& spelling)
{
    for (const QarUnicodeString& name : names_.Keys()) spelling.Compare(name);
    QarZebMajordome::CompareNames(spelling);
}
