#pragma once

#include "QarISpecObject.h"

class QarSpecObject;

// Relations hear of a feature that they read only when it is deleted. So whoever changes anything else that texts can
// read of it calls this: the relations that have the feature among their inputs follow, but for the one that makes the
// change. It is also called for a new value of one of its parameters, and for a child that comes or goes. Nothing for
// null.
void QarZebTellReaders(const QarISpecObject_var& feature);
void QarZebTellReaders(const QarSpecObject* feature);
// The same for a text that others call, and that does something else from now on. Only this concerns those that do no
// more than call it.
void QarZebTellCallers(const QarISpecObject_var& feature);
// The same for changes that they leave to the next update.
void QarZebMarkReaders(const QarISpecObject_var& feature);
void QarZebMarkReaders(const QarSpecObject* feature);

// What the engine hands over when it loads. Until then all is left to the next update.
void QarZebSetReadersHook(void (*follow)(const QarSpecObject& changed, bool isForCallers));
