#pragma once

#include "DocumentNames.h"

// The actions and scripts of a document, as the user writes the commands that make and run them. Throws Refused.
class DocumentPrograms
{
  public:
    explicit DocumentPrograms(const QarISpecObject_var& root)
        : root_(root), relations_(root), scripts_(root), names_(root)
    {
    }

    // An action or script. Null when there is none.
    QarISpecObject_var Find(const QarUnicodeString& name) const;

    void AddAction(const QarUnicodeString& text) const;
    void AddScript(const QarUnicodeString& text) const;
    // "NAME(VALUES)", or a file.
    void Run(const QarUnicodeString& text) const;

  private:
    // "NAME(ARGUMENTS) = TEXT" in its parts. Other texts are refused, and so is a name that is taken.
    struct Program {
        QarUnicodeString name, arguments, text;
    };
    void AddOwnAction(const QarUnicodeString& text) const;
    Program ReadProgram(const QarUnicodeString& text, const char* usage) const;
    void RunFile(const QarUnicodeString& file) const;
    // The parameter that a program gets for this text: one of the document, or one that only holds the value.
    QarIZebParm_var GetArgument(const QarUnicodeString& text) const;

    const QarISpecObject_var root_;
    const DocumentRelations relations_;
    const DocumentScripts scripts_;
    const DocumentNames names_;
};
