#pragma once

class QarDocument;

// Whether the texts of a document, which may be somebody else's, can start scripts, and read and write files. Until the
// user allows it they can't, and he is told.
class DocumentPermission
{
  public:
    explicit DocumentPermission(QarDocument& document) : document_(document) {}

    // Also of texts that could start scripts, though none has tried yet.
    void TellAtOpening() const;
    // As errors: the last command hasn't done all that it should.
    static void TellOfRefusals();

    // Holds until the document closes, or an undo takes back what was done before. Makes up for what was refused.
    void Allow() const;
    void Refuse() const;

  private:
    QarDocument& document_;
};
