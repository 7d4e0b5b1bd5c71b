#pragma once

#include "QarIDocId.h"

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

  private:
    QarUnicodeString path_;
};
