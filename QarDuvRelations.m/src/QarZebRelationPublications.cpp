#include "QarIRedrawEvent.h"
#include "QarISpecAttrTechno.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmTechno.h"
#include "QarZebRelation.h"
#include "QarosNameOf.h"
#include "QarosProduct.h"

// Inputs and outputs that other products publish, when something on the way to them gets another name. A path has the
// form "Product:Plane!Product:Wing!Publication:Span".

namespace
{
// Replaces what stands between that place and the next step.
QarUnicodeString WithName(const QarUnicodeString& path, int start, const QarUnicodeString& name)
{
    const int end = path.SearchSubString("!", start);
    QarUnicodeString rest;
    if (end >= 0) rest = path.SubString(end, path.GetLengthInChar() - end);
    return path.SubString(0, start) + name + rest;
}

// Where the name of that step begins, -1 when there are fewer.
int StartOfStep(const QarUnicodeString& path, int step)
{
    int start = 0;
    for (int i = 1; i < step; ++i) {
        const int end = path.SearchSubString("!", start);
        if (end < 0) return -1;
        start = end + 1;
    }
    const int colon = path.SearchSubString(":", start), next = path.SearchSubString("!", start);
    return colon >= 0 && (next < 0 || colon < next) ? colon + 1 : start;
}
} // namespace

// The stored entry gets the new path, and so does the parameter that stands for it.
template <class Change>
void QarZebRelation::ChangeLink(const QarBaseUnknown_var& publication, const Change& change)
{
    const QarISpecAttrTechno_var links = feature_;
    for (ParameterList* list : {&Read(in_), &Read(out_)}) {
        const int place = list->Publications().Locate(publication);
        if (!place) continue;
        const auto* link = QarCast<QarZebParmTechno>(QarIZebParm_var(list->AsStored()[place])->GetImpl());
        if (!link || !links) return;
        const QarUnicodeString path = change(link->GetTechnicalPath());
        if (path == link->GetTechnicalPath()) return;
        links->SetLinkText(list->key, list->PositionOf(place), path);
        list->Empty();
        return QarRedraw(feature_);
    }
}

void QarZebRelation::ChangePath(QarBaseUnknown_var& publication, QarBaseUnknown_var& product, int depth)
{
    const QarosProduct_var named = product;
    if (!named || !publication || !feature_) return;
    ChangeLink(publication, [&](const QarUnicodeString& path) {
        const int start = StartOfStep(path, depth);
        return start < 0 ? path : WithName(path, start, QarosNameOf(named));
    });
}

void QarZebRelation::ChangePubName(QarUnicodeString& newName, QarBaseUnknown_var& publication,
                                   QarBaseUnknown_var& product)
{
    if (!QarosProduct_var(product) || !publication || !feature_) return;
    ChangeLink(publication, [&](const QarUnicodeString& path) {
        const QarUnicodeString step = "!Publication:";
        const int start = path.SearchSubString(step);
        return start < 0 ? path : WithName(path, start + step.GetLengthInChar(), newName);
    });
}

// Back links to the owners of publications aren't recorded yet, so nobody calls this.
void QarZebRelation::WarnOrDelete(QarBaseUnknown*) {}
