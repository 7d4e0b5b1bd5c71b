#pragma once

#include "CommandLine.h"
#include "QarDocument.h"

// A document with one object of each kind, by which texts can show what objects do. objects.cases tells what there is.
class ObjectDocument
{
  public:
    ObjectDocument();
    ObjectDocument(const ObjectDocument&) = delete;
    ~ObjectDocument();

    QarDocument& Get() const { return *document_; }
    // Lets the text name what lies in the document.
    void Offer(CommandLine& line) const;

  private:
    QarIZebParm_var Add(const char* parameter) const;
    QarISpecObject_var Make(const char* lateType) const;
    void AddTable() const;
    void AddDimensions() const;
    void AddScript() const;

    QarDocument* const document_;
    const QarIParmPublisher_var root_;
};
