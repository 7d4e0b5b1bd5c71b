#include "QarMacroFunctions.h"

void LaunchMacroEv(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {}
void LaunchMacroFromDocEv(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {}
void ShowEv(QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {}
HRESULT RunMacro(const QarUnicodeString&, const QarUnicodeString&, QarDocument*) { return E_NOTIMPL; }
