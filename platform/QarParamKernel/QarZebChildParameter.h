#pragma once

#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarNameForms.h"

// Children of a publisher by the name that the user sees, found without a search through a large document.

// The first child of that name that answers the interface. Null when there is none.
QarISpecObject_var QarZebFindChild(const QarIParmPublisher_var& publisher, const QarUnicodeString& name, const IID& id,
                                   QarNameForm form = QarNameForm::Any);
// A parameter of that name: a child, or one of the parameter set that lies directly below the publisher.
QarIZebParm_var QarZebFindChildParameter(const QarIParmPublisher_var& publisher, const QarUnicodeString& name);
// Whether a parameter at any depth has that name.
bool QarZebHasParameterBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name);
// A knowledge object at any depth that isn't a parameter: a relation, a set, a sheet. Null when there is none.
QarISpecObject_var QarZebFindKnowledgeObjectBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name,
                                                  QarNameForm form = QarNameForm::Any);
// All at any depth that have that name, in any form, and answer the interface; in no order.
QarListValQarISpecObject_var QarZebFindAllBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name,
                                                const IID& id);
// Whether the feature is the other one, or lies at any depth below it.
bool QarZebLiesBelow(QarISpecObject_var feature, const QarISpecObject_var& top);
