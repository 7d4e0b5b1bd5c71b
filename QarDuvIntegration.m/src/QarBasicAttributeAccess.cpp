/*
 * Lets objects be read and written through a table of named attributes. Each row in GetAttributes
 * pairs a name with a reader and, where the attribute can be set, a writer. Readers give null when
 * the object lacks the interface they need; writers give a failure code and convert the value
 * before they change the object. The looks go through ReadLooks and WriteLooks, the second of
 * which also informs the views. Writers of the name and the looks end by announcing the new value
 * on the object.
 */
#include "QarIAlias.h"
#include "QarIAllowUserInfo.h"
#include "QarIGraphicProperties.h"
#include "QarIParmPublisher.h"
#include "QarIPathAccess.h"
#include "QarISpecObject.h"
#include "QarIVisProperties.h"
#include "QarZebAttributeAccess.h"
#include "QarZebColorServices.h"
#include "QarZebExprServices.h"
#include "QarZebKnowledgeInstances.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

namespace
{
// What every object tells of itself: name and place, looks, comment and links.
class QarBasicAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarBasicAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

using Object = QarIInstance_var;
using Value = QarIValue_var;

// Name and place

QarIZebParm_var ReadName(const Object& object)
{
    const QarIAlias_var named = object;
    return named ? QarAttributeValue(named->GetAlias()) : NULL_var;
}

HRESULT WriteName(const Object& object, const Value& value)
{
    const QarIAlias_var named = object;
    QarUnicodeString name;
    // The value is not even read when the object can't have an alias.
    const HRESULT status = named ? value->AsString(name) : E_FAIL;
    if (FAILED(status)) return status;
    if (name.SearchSubString("`") >= 0) return E_FAIL; // no text could name the object
    named->SetAlias(name);
    // The name is read back because SetAlias is not asked for a result. An empty name is exempt,
    // so it succeeds whatever alias the object gives afterwards.
    if (name.GetLengthInChar() && named->GetAlias() != name) return E_FAIL; // some objects keep theirs
    object->AdviseAttributeChanged("Name", value);
    return status;
}

QarIZebParm_var ReadId(const Object& object)
{
    const QarISpecObject_var feature = object;
    return feature ? QarAttributeValue(feature->GetName()) : NULL_var;
}

QarIZebParm_var ReadChildren(const Object& object)
{
    const QarIParmPublisher_var publisher = object;
    // Null stands for an object that can't have children; a publisher without any gives an empty
    // list.
    if (!publisher) return NULL_var;
    QarListValQarISpecObject_var children;
    publisher->GetDirectChildren(QarIInstance::ClassName(), children);
    QarIList_var list = QarAttributeValue(QarListValQarBaseUnknown_var());
    QarZebExprServices::FillQarIListWith(list, children);
    return list;
}

QarIZebParm_var ReadOwner(const Object& object)
{
    const QarBaseUnknown_var owner = QarTake(object->GetOwner());
    return owner ? QarZebExprServices::AsParameter(owner) : NULL_var;
}

// Looks

struct Property {
    // Attribute name under which a change is announced; the same as in the table of GetAttributes.
    const char* name;
    int kind;
    // Pointer to the setter, by which one WriteProperty serves all three properties.
    HRESULT (QarVisPropertiesValues::*set)(int);
};
// Both are 0 but go to different arguments: color is a property, wholeObject a geometry.
constexpr int color = 0, wholeObject = 0;
constexpr Property layer = {"Layer", 6, &QarVisPropertiesValues::SetLayer},
                   show = {"Show", 7, &QarVisPropertiesValues::SetShow},
                   pick = {"Pick", 8, &QarVisPropertiesValues::SetPick};

// The geometry whose colour is that of the object; 0 when it has none.
int ColoredGeometry(const QarIVisProperties_var& looks)
{
    // The lowest defined kind wins: with 2 and 4 defined, the answer is 2.
    for (int kind = 1; kind <= 5; ++kind)
        if (looks->IsDefined(kind)) return kind;
    return 0;
}

std::optional<QarVisPropertiesValues> ReadLooks(const QarIVisProperties_var& looks, int property, int geometry)
{
    QarVisPropertiesValues values;
    // Missing looks and a failed read give the same empty answer, so callers may pass an object
    // without testing it.
    if (!looks || FAILED(looks->ReadProperties(values, property, geometry))) return {};
    return values;
}

QarVar<QarPathElement> PathOf(const QarBaseUnknown_var& object)
{
    const QarIPathAccess_var access = object;
    // An object that knows no path stands as a path of its own.
    return access ? QarTake(access->GetPath()) : QarMake<QarPathElement>(object);
}

// Tells the views, too, if there are any.
void WriteLooks(const QarIVisProperties_var& looks, const QarVisPropertiesValues& values, int property, int geometry)
{
    // Written before the views are told, so that a view that reads the object on the event finds
    // the new values.
    looks->WriteProperties(values, property, geometry);
    const QarIModelEvents_var views = looks;
    const QarVar<QarPathElement> path = views ? PathOf(looks) : NULL_var;
    if (path) views->Dispatch(QarModifyVisProperties(looks, path, geometry, property, values));
}

QarIZebParm_var ReadColor(const Object& object)
{
    const QarIVisProperties_var looks = object;
    const int geometry = looks ? ColoredGeometry(looks) : 0;
    // A geometry of 0 must not go on to ReadLooks, where it would mean the whole object.
    const auto values = geometry ? ReadLooks(looks, color, geometry) : std::nullopt;
    if (!values) return NULL_var;
    int red, green, blue;
    values->GetColor(red, green, blue);
    QarUnicodeString text;
    QarZebColorServices::RGBToString(red, green, blue, text);
    return QarAttributeValue(text);
}

HRESULT WriteColor(const Object& object, const Value& value)
{
    constexpr int withoutGeometry = 4; // where an object without any keeps it
    const QarIVisProperties_var looks = object;
    QarUnicodeString text;
    const HRESULT status = looks ? value->AsString(text) : E_FAIL;
    if (FAILED(status)) return status;
    int red = -1, green = -1, blue = -1; // stay so when the text is no colour
    QarZebColorServices::StringToRGB(text, red, green, blue);
    // The least value catches a text that was not understood, which leaves -1, and the greatest
    // one a part out of range: 255, 0, 300 fails because of 300.
    if (std::min({red, green, blue}) < 0 || std::max({red, green, blue}) > 255) return E_FAIL;

    QarVisPropertiesValues values;
    values.SetColor(red, green, blue, 0);
    const int geometry = ColoredGeometry(looks);
    // Writes to the geometry from which ReadColor reads, if there is one. With 2 as the lowest
    // defined kind the colour goes to 2; with none defined it goes to 4.
    WriteLooks(looks, values, color, geometry ? geometry : withoutGeometry);
    object->AdviseAttributeChanged("Color", value);
    return status;
}

HRESULT WriteProperty(const Object& object, const Property& property, int state, const Value& value)
{
    const QarIVisProperties_var looks = object;
    QarVisPropertiesValues values;
    // The present values are read first and one of them is then replaced, so the setter works on a
    // filled set. A failed read ends the write.
    HRESULT status = looks ? looks->ReadProperties(values, property.kind, wholeObject) : E_FAIL;
    // The setter can refuse the state, in which case nothing is written or announced.
    if (SUCCEEDED(status)) status = (values.*property.set)(state);
    if (FAILED(status)) return status;
    WriteLooks(looks, values, property.kind, wholeObject);
    object->AdviseAttributeChanged(property.name, value);
    return status;
}

QarIZebParm_var ReadLayer(const Object& object)
{
    // An object without looks turns into null here, which ReadLooks accepts.
    const auto values = ReadLooks(object, layer.kind, wholeObject);
    return values ? QarAttributeValue(values->GetLayer()) : NULL_var;
}

HRESULT WriteLayer(const Object& object, const Value& value)
{
    int number = 0;
    const HRESULT status = value->AsInteger(number);
    return FAILED(status) ? status : WriteProperty(object, layer, number, value);
}

QarIZebParm_var ReadShow(const Object& object)
{
    const auto values = ReadLooks(object, show.kind, wholeObject);
    // Both 0 and 2 read as True, but WriteShow stores 0 for True: an object at 2 that is set to
    // True ends at 0.
    return values ? QarAttributeValue(QarZeb::Boolean(values->GetShow() == 0 || values->GetShow() == 2)) : NULL_var;
}

HRESULT WriteShow(const Object& object, const Value& value)
{
    QarZeb::Boolean isShown = QarZeb::False;
    const HRESULT status = value->AsBoolean(isShown);
    // The stored number runs against the attribute: True is 0 and False is 1. Pick is the other
    // way round.
    return FAILED(status) ? status : WriteProperty(object, show, isShown ? 0 : 1, value);
}

QarIZebParm_var ReadPick(const Object& object)
{
    const auto values = ReadLooks(object, pick.kind, wholeObject);
    // Any number but 0 reads as True, though WritePick stores just 0 or 1.
    return values ? QarAttributeValue(QarZeb::Boolean(values->GetPick() != 0)) : NULL_var;
}

HRESULT WritePick(const Object& object, const Value& value)
{
    QarZeb::Boolean canBePicked = QarZeb::False;
    const HRESULT status = value->AsBoolean(canBePicked);
    return FAILED(status) ? status : WriteProperty(object, pick, canBePicked ? 1 : 0, value);
}

// Comment and links

QarIZebParm_var ReadComment(const Object& object)
{
    const QarIAllowUserInfo_var info = object;
    return info ? QarAttributeValue(info->GetComment()) : NULL_var;
}

HRESULT WriteComment(const Object& object, const Value& value)
{
    const QarIAllowUserInfo_var info = object;
    if (!info) return E_FAIL;
    return QarWithText(value, [&](const QarUnicodeString& comment) { info->SetComment(comment); });
}

QarIZebParm_var ReadLinks(const Object& object)
{
    const QarIAllowUserInfo_var info = object;
    if (!info) return NULL_var;
    // Two links may have the same address, so names belong to addresses by position. Both lists are null without links.
    const std::unique_ptr<QarListValQarUnicodeString> urls(info->GetURLs()), names(info->GetNameOfURLs());
    QarListValQarBaseUnknown_var links;
    // Positions start at 1. Without links the first test ends the loop before either list is used.
    for (int i = 1; urls && i <= urls->Size(); ++i)
        links.Append(QarMake<QarZebNamedURLInstance>((*names)[i], (*urls)[i]));
    return QarAttributeValue(links);
}

struct Link {
    QarUnicodeString name, url;
};

bool ReadText(const QarIInstance_var& link, const char* attribute, QarUnicodeString& text)
{
    const QarIValue_var value = link ? QarTake(link->GetValue(attribute)) : NULL_var;
    // A missing link, a missing attribute and a value that is no text all give false.
    return value && SUCCEEDED(value->AsString(text));
}

// Nothing when one can't be read.
std::optional<std::vector<Link>> LinksIn(const QarIList_var& list)
{
    // No list is a failure, but an empty one is a valid answer, with which WriteLinks removes all
    // links.
    if (!list) return {};
    std::vector<Link> links(list->GetSize());
    for (std::size_t i = 0; i < links.size(); ++i) {
        // Items are counted from 1, the vector from 0: links[0] is filled from item 1.
        const QarIInstance_var link = QarTake(list->GetItem(int(i) + 1));
        if (!ReadText(link, "URLName", links[i].name) || !ReadText(link, "URLLocation", links[i].url)) return {};
    }
    return links;
}

HRESULT WriteLinks(const Object& object, const Value& value)
{
    const QarIAllowUserInfo_var info = object;
    // All new links are read before an old one is removed, so a list with one unreadable item
    // leaves the object as it was.
    const auto links = info ? LinksIn(QarListIn(value)) : std::nullopt;
    if (!links) return E_FAIL;
    const std::unique_ptr<QarListValQarUnicodeString> old(info->GetURLs());
    int first = 1;
    // Removes position 1 as many times as there were links, because those behind it move up: of
    // three links, the second and third each become the first in turn. Counting upwards would skip
    // some.
    for (int i = old ? old->Size() : 0; i > 0; --i) info->RemoveURL(first);
    for (const Link& link : *links) info->SetURL(link.url, link.name, 0);
    return S_OK;
}
} // namespace

QarZebAttributeAccess::Attributes QarBasicAttributeAccess::GetAttributes() const
{
    // Rows that end after the reader, those of Id, Children and Owner, can't be written.
    static const Attribute attributes[] = {
        {"Name", &ReadName, &WriteName, true}, // other texts find by it what they run
        {"Id", &ReadId},
        {"Children", &ReadChildren},
        {"Color", &ReadColor, &WriteColor},
        {"Owner", &ReadOwner},
        {"Layer", &ReadLayer, &WriteLayer},
        {"Show", &ReadShow, &WriteShow},
        {"Pick", &ReadPick, &WritePick},
        {"UserInfoComment", &ReadComment, &WriteComment},
        {"NamedURLs", &ReadLinks, &WriteLinks},
    };
    return attributes;
}
