#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarZebNameIndex.h"

#include <vector>

// How a text shows the parameters that it names, and which one a name means when the text is read again.
//
// A parameter of the document gets a reference if a reader would take its name for another parameter: beside "?Width",
// "Width" is another one. None leads to other documents, so that several parameters of these may be shown alike.
class QarZebShownNames
{
  public:
    // An argument of the text.
    struct Argument {
        QarIZebParm_var parameter; // null when it is out of reach, and for an argument of an action
        QarUnicodeString name;     // as texts write it, which others may have, too
        bool isOfLaw = false;      // stands for the variable or the result, and hides others in the text of the law
        bool isReference = false;
    };

    QarZebShownNames() = default;
    // References begin at the publisher. The arguments that an action declares hide parameters, also if its text
    // doesn't name them yet.
    QarZebShownNames(std::vector<Argument> arguments, const QarListValQarUnicodeString& declared,
                     const QarIParmPublisher_var& publisher);

    // In the order of the arguments.
    QarListValQarUnicodeString All() const;
    // What the name, written without back quotes, may mean.
    std::vector<Argument> Find(const QarUnicodeString& name, QarNameForm form) const;
    // Whether any are shown alike, or like a declared argument.
    bool HasAlike() const { return !alike_.empty(); }
    // Gives each of these parameters a name of its own, with which the text can be read, but isn't shown.
    void TellAllApart();
    // Tells the user of a text that may mean several by the name, and how to tell them apart.
    void RefuseAlike(const QarUnicodeString& name, int line) const;

  private:
    void CompareNames();

    std::vector<Argument> arguments_;
    QarListValQarUnicodeString declared_;
    std::vector<int> alike_; // the places of those that have the name of something else
    QarZebNameIndex names_;  // without back quotes; empty for references
};
