#pragma once

#include "QarCommand.h"

// Publishes the events of one sheet, and looks at its file now and then.
class QarSheetCommand : public QarCommand
{
    QAR_CLASS(QarSheetCommand, QarCommand)
};
