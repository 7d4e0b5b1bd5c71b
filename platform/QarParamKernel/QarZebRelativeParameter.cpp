#include "QarZebRelativeParameter.h"

#include "QarIZebParm.h"
#include "QarSpecAttrKey.h"
#include "QarStartUps.h"
#include "QarZebChildParameter.h"

QAR_EXTENSION(QarZebRelativeParameter, "RelativeParameter");

static QarISpecAttrKey_var PathKey() { return QarSpecAttrKey::Get("path", TCText); }

QarIRelativeParameter_var QarZebRelativeParameter::Make(const QarIContainer_var& container,
                                                        const QarUnicodeString& reference)
{
    const QarISpecAttrAccess_var made = QarStartUps::Find("RelativeParameter")->Instanciate("", container);
    made->SetString(PathKey(), reference);
    return made;
}

// Each step of the path names a publisher, or ".." for the one above; the last one names the parameter.
QarIZebParm_var QarZebRelativeParameter::GetParameter()
{
    const QarUnicodeString path = QarISpecAttrAccess_var(this)->GetString(PathKey());
    std::u16string_view rest = path.Units();
    if (rest.starts_with(u'?')) rest.remove_prefix(1);

    QarIParmPublisher_var place = context_.GetComponent();
    for (std::size_t end; place && (end = rest.find(u'\\')) != rest.npos; rest.remove_prefix(end + 1)) {
        const std::u16string_view step = rest.substr(0, end);
        const QarISpecObject_var feature = place;
        if (step == u"..")
            place = feature ? feature->GetFather() : QarISpecObject_var();
        else
            place = QarZebFindChild(place, QarUnicodeString(step), IID_QarIParmPublisher);
    }
    return QarZebFindChildParameter(place, QarUnicodeString(rest));
}
