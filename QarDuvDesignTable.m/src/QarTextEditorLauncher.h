#pragma once

#include "QarUnicodeString.h"

class QarTextEditorLauncher
{
  public:
    // Opens a file in the editor that the environment variable "QarTextEditorDT" names, and doesn't wait for its end.
    // 0, or -10 when the editor can't be started.
    static int Launch(const QarUnicodeString& path);
};
