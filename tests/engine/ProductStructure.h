#pragma once

#include "QarApplication.h"
#include "QarDocument.h"
#include "QarIJuxInteractiveEnvironment.h"

// A product structure as relations meet it, which is open in the user's window: a document whose features answer as
// products and publications. While there is one, relations store links to what it publishes.
class ProductStructure
{
  public:
    explicit ProductStructure(const char* name);
    ProductStructure(const ProductStructure&) = delete;
    ~ProductStructure();

    QarDocument& Get() const { return *document_; }
    QarISpecObject_var Root() const;
    QarISpecObject_var AddProduct(const QarISpecObject_var& father, const char* name);
    QarISpecObject_var Publish(const QarISpecObject_var& product, const char* name, const QarBaseUnknown_var& shown);

    // A product or a publication gets another name, or a publication goes. Those that use it are told.
    static void Rename(const QarISpecObject_var& object, const char* name);
    static void Delete(const QarISpecObject_var& publication);
    // Those that use a publication are told when it gets its former name back, or goes.
    bool Undo();

    // Closes it and opens the file.
    void Reopen(const QarUnicodeString& file);
    QarISpecObject_var Find(const char* name) const;

  private:
    class Window;
    static void TellName(const QarISpecObject_var& object);

    QarDocument* document_;
    QarVar<Window> window_;
};
