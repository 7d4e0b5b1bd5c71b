#pragma once

#include "ForeignHead.h"
#include "QarISpecObject.h"
#include "QarZebParsedBody.h"

// The types that the arguments of a text need by their use, where its author hasn't chosen them, as languages without
// units let him. An argument of type Real would take 5 for 5m, without a word.
class ArgumentTypes
{
  public:
    struct Argument {
        QarUnicodeString name, type;
        const char* direction = "#InOut "; // "#In " where the text leaves it as it is
        bool isKnown = false;              // the type
    };

    ArgumentTypes(const std::vector<ForeignHead::Argument>& arguments, const QarUnicodeString& body,
                  const QarISpecObject_var& root);

    const std::vector<Argument>& Arguments() const { return arguments_; }
    // "by : #In Length, …"
    QarUnicodeString Signature() const;
    // The body as it is understood with these arguments. Throws Refused where it isn't.
    QarZebParsedBody Body() const;

  private:
    std::optional<QarZebParsedBody> Read() const;
    bool Fits();
    void FindTruths();
    bool FindTypes(std::size_t first, const std::vector<QarUnicodeString>& types);
    void FindMeant();
    void FindDirections();

    const QarISpecObject_var root_;
    QarUnicodeString body_;
    std::vector<Argument> arguments_;
    int readings_ = 0;
};
