#pragma once

class QarDocument;

// What the texts of a document may do that may be somebody else's: start scripts, and read and write files. Until its
// user allows it they do nothing of that, and he is told.
class DocumentPermission
{
  public:
    explicit DocumentPermission(QarDocument& document) : document_(document) {}

    // Also of texts that could start scripts, though none has tried yet.
    void TellAtOpening() const;
    // As errors: the last command hasn't done all that it should.
    static void TellOfRefusals();

    // Until the document closes, or undo leads back behind it. Makes up for what was refused.
    void Allow() const;
    void Refuse() const;

  private:
    QarDocument& document_;
};
