#pragma once

#include "QarIZebArg.h"
#include "QarIZebParm.h"

#include <functional>
#include <vector>

class QarZebRelationFeat;
struct QarZebParsedBody;

// The text of a relation and its parameters apart, so that each can be read and written without the other. The text
// calls the parameters by their places: a1 is the first one, a2 the second one.
class QarZebNumberedText
{
  public:
    struct Argument {
        QarIZebParm_var parameter; // or the publication that shows it
        QarIZebArg::Mode mode;
    };
    using Arguments = std::vector<Argument>;

    explicit QarZebNumberedText(QarZebRelationFeat& relation) : relation_(relation) {}

    // Those of the text, and at last what a formula computes. One that is out of reach is left out.
    Arguments GetArguments() const;
    // The arguments take the places of the present ones in the text. If the text doesn't use them as their modes say,
    // the relation waits for the next text, which finds them in this order.
    void SetArguments(const Arguments& arguments);
    QarUnicodeString GetBody() const;
    // False, and nothing has changed, when the text doesn't parse; the error manager has heard why.
    bool SetBody(const QarUnicodeString& text);
    // The arguments that were set last don't fit the present text.
    bool IsAwaited() const { return AreGiven() && !fits_; }

  private:
    // Holds as long as the relation's parameters stay.
    bool AreGiven() const;
    bool Fits(const QarZebParsedBody& text, const Arguments& arguments) const;
    QarZebParsedBody Parse(const QarUnicodeString& text, const Arguments& arguments) const;
    void Rework(const std::function<void()>& change);

    QarZebRelationFeat& relation_;
    // What was set last, and the text at that time.
    Arguments arguments_;
    QarUnicodeString body_;
    bool fits_ = false;
    unsigned readings_ = 0; // of the parameters; 0: nothing was set
};
