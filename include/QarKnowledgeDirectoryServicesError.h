#pragma once

#include "QarDuvError.h"

// The site's knowledge folders can't be found.
class QarKnowledgeDirectoryServicesError : public QarDuvError
{
    QAR_ERROR(QarKnowledgeDirectoryServicesError, QarDuvError)
  public:
    QarKnowledgeDirectoryServicesError() : QarDuvError(" ", NULL_var, QarJUXErrorSeverity::Silent, "", " ") {}
    using QarDuvError::QarDuvError;
};
