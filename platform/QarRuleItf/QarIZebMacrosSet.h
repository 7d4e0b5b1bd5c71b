#pragma once

#include "QarIJuxVBScript.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"

// A mark without operations: this is the set that holds the scripts of a document.
class QarIZebMacrosSet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebMacrosSet)
};

// The scripts of the document that has this root, oldest first. None for null.
inline QarListValQarISpecObject_var QarScriptsBelow(const QarIParmPublisher_var& root)
{
    QarListValQarISpecObject_var sets, scripts;
    if (root) root->GetDirectChildren(QarIZebMacrosSet::ClassName(), sets);
    for (const QarIParmPublisher_var set : sets) set->GetDirectChildren(QarIJuxVBScript::ClassName(), scripts);
    return scripts;
}
