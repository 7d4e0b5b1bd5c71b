#pragma once

#include "QarKnowledgeInterfaces.h"

// The panel that lists the objects of loaded documents which can start scripts, and lets the user decide.
class QarIJuxScriptSecurityManagerUI : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxScriptSecurityManagerUI)

    virtual void OpenPanel(QarListValQarBaseUnknown_var* records) = 0;
};
