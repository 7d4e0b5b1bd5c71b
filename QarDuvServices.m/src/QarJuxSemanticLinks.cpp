#include "QarIZebKnowledgeMorlanLink.h"
#include "QarJuxServices.h"

QarIZebParm_var QarJuxServices::getParmFromSemanticLink(const QarBaseUnknown_var& object,
                                                        const QarIZebKnowledgeMorlanLinkListener_var& listener)
{
    if (const QarIZebParm_var parameter = object) return parameter;
    const QarIZebKnowledgeMorlanLink_var link = object;
    if (!link) return NULL_var;
    QarBaseUnknown_var found;
    if (SUCCEEDED(link->GetParameter(found, 0))) return found;
    if (FAILED(link->GetHeldParameter(found))) found = NULL_var;
    if (listener) link->SetListener(listener);
    return found;
}
