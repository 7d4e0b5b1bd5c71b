#pragma once

#include "QarIDocId.h"

class QarDocument;

// Names a file by its path.
class QarFileId : public virtual QarIDocId
{
    QAR_CLASS(QarFileId, QarBaseUnknown, QarIDocId)
  public:
    explicit QarFileId(const QarUnicodeString& path) : path_(path) {}

    QarBaseUnknown_var GetEnvironment() override;
    QarUnicodeString GetPath() override { return path_; }

    // The absolute path with "/" and without links.
    static QarUnicodeString RealPath(QarUnicodeString path);
    // The path or, when no file is there, that of the file of the same name beside the document.
    static QarUnicodeString Locate(const QarUnicodeString& path, QarIDocId* document)
    {
        return document ? Locate(path, document->GetPath()) : path;
    }
    static QarUnicodeString Locate(const QarUnicodeString& path, const QarUnicodeString& document);
    // As the document's texts and scripts mean the path: from its own folder, wherever the program was started. One
    // without a file has the folder where that was. What isn't there is located as above.
    static QarUnicodeString SeenFrom(const QarDocument* document, const QarUnicodeString& path);

  private:
    QarUnicodeString path_;
};
