#pragma once

#include "QarIJuxVBScript.h"
#include "QarISpecObject.h"
#include "QarNameForms.h"

// The scripts of a document as the user writes them. They lie in its macro set.
class DocumentScripts
{
  public:
    explicit DocumentScripts(const QarISpecObject_var& root) : root_(root) {}

    // Null when there is none.
    QarIJuxVBScript_var Find(const QarUnicodeString& name, QarNameForm form = QarNameForm::Any) const;

    // Refuses a text with a mistake. Nothing is made or changed by one.
    static void Check(const QarUnicodeString& arguments, const QarUnicodeString& statements);
    void Add(const QarUnicodeString& name, const QarUnicodeString& arguments, const QarUnicodeString& statements) const;
    static void Modify(const QarIJuxVBScript_var& script, const QarUnicodeString& statements);

    static QarUnicodeString ArgumentsOf(const QarIJuxVBScript_var& script);
    // "NAME(ARGUMENTS): STATEMENTS".
    static QarUnicodeString Show(const QarIJuxVBScript_var& script);

  private:
    const QarISpecObject_var root_;
};
