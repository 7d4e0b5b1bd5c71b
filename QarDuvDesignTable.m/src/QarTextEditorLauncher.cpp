/*
 * Starts the chosen text editor, or notepad.exe when the variable isn't set, with the file's path
 * as its one argument.
 */
#include "QarTextEditorLauncher.h"

#include "QarEnvironment.h"

#include <string>

int QarTextEditorLauncher::Launch(const QarUnicodeString& path)
{
    const char* chosen = QarGetEnv("QarTextEditorDT");
    std::string editor = chosen ? chosen : "notepad.exe", file = path.CastToCharPtr();
    char* const arguments[] = {editor.data(), file.data(), nullptr};
    int unused = 0;
    return QarStartProcess(editor.c_str(), arguments, 1, nullptr, unused) == -1 ? -10 : 0;
}
