/*
 * Keeps a reference as text in a "RelativeParameter" feature and looks it up anew at each
 * GetParameter, counted from the publisher last given to SetContext. The context is held weakly,
 * so it doesn't keep the publisher alive.
 */
#include "QarZebRelativeParameter.h"

#include "QarIZebParm.h"
#include "QarSpecAttrKey.h"
#include "QarStartUps.h"
#include "QarZebParameterPath.h"

QAR_EXTENSION(QarZebRelativeParameter, "RelativeParameter");

static QarISpecAttrKey_var PathKey() { return QarSpecAttrKey::Get("path", TCText); }

QarIRelativeParameter_var QarZebRelativeParameter::Make(const QarIContainer_var& container,
                                                        const QarUnicodeString& reference)
{
    const QarISpecAttrAccess_var made = QarStartUps::Find("RelativeParameter")->Instanciate("", container);
    made->SetString(PathKey(), reference);
    return made;
}

// "..\" leads to what is above the publisher.
QarIZebParm_var QarZebRelativeParameter::GetParameter()
{
    constexpr std::u16string_view above = u"..\\";

    // This copy has to outlive rest, which is a view into its units.
    const QarUnicodeString path = QarISpecAttrAccess_var(this)->GetString(PathKey());
    std::u16string_view rest = path.Units();
    if (rest.starts_with(u'?')) rest.remove_prefix(1);
    QarISpecObject_var place = context_.GetComponent();
    // Each "..\" costs one father: "..\..\Length" leaves "Length", two levels up. Without a father
    // the climb stops with a null place.
    for (; place && rest.starts_with(above); rest.remove_prefix(above.size())) place = place->GetFather();
    return QarZebFollowPath(place, QarUnicodeString(rest));
}
