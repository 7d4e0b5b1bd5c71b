#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebArg.h"
#include "QarIZebParm.h"
#include "QarZebNameIndex.h"

#include <vector>

// What a text names that isn't a parameter, as it writes that.
struct QarZebOwnNames {
    QarListValQarUnicodeString variables, // also arguments that get their values with each call
        constants;
};

// How a text shows the parameters that it names, and which one a name means when the text is read again.
//
// A parameter of the document gets a reference if a reader would take its name for something else: beside "?Width",
// "Width" is another parameter or a variable. None leads to other documents, so that several parameters of these may be
// shown alike.
class QarZebShownNames
{
  public:
    // An argument of the text.
    struct Argument {
        QarIZebParm_var parameter;              // null when it is out of reach, and for an argument of an action
        QarUnicodeString name;                  // as texts write it, which others may have, too
        QarIZebArg::Mode mode = QarIZebArg::In; // whether the text sets it
        bool isOfLaw = false; // stands for the variable or the result, and hides others in the text of the law
        bool isReference = false;
    };

    QarZebShownNames() = default;
    // References begin at the publisher. The text's own names hide parameters, also if it only declares them.
    QarZebShownNames(std::vector<Argument> arguments, const QarZebOwnNames& own,
                     const QarIParmPublisher_var& publisher);

    // In the order of the arguments.
    QarListValQarUnicodeString All() const;
    // Empty for a parameter that is shown by its name.
    QarUnicodeString ReferenceTo(const QarIZebParm_var& parameter) const;
    // Whether the text sets the parameter.
    bool IsSet(const QarIZebParm_var& parameter) const;
    // What the name, written without back quotes, may mean.
    std::vector<Argument> Find(const QarUnicodeString& name, QarNameForm form) const;
    // Whether any are shown alike, or the text has variables, whose names parameters may have got since.
    bool MayMislead() const { return !alike_.empty() || own_.variables.Size(); }
    // Gives parameters that are shown like something else names of their own, with which the text can be read, but
    // isn't shown. Its variables keep theirs.
    void TellAllApart();
    // Whether the name, written without back quotes, is that of a variable since then.
    bool IsOfVariable(const QarUnicodeString& name) const;
    // Tells the user of a text that may mean several by the name, and how to tell them apart.
    void RefuseAlike(const QarUnicodeString& name, int line) const;

  private:
    void CompareNames();

    std::vector<Argument> arguments_;
    QarZebOwnNames own_;
    bool areToldApart_ = false;
    std::vector<int> referred_; // the places of those that have references
    std::vector<int> alike_;    // of those that have the name of something else
    QarZebNameIndex names_;     // without back quotes; empty for references
};
