/*
 * Shows the parameters of a relation as a list of QarZebArgInstance items, and takes such a list
 * back. For a write, ReadItem turns each item into an argument, the result is compared with the
 * present arguments, and SetArguments stores it in the way that fits the kind of relation. One
 * item that can't be used makes the write fail before the relation is touched.
 */
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebArgInstance.h"
#include "QarZebAttributeAccess.h"
#include "QarZebDesignTable.h"
#include "QarZebRelationFeat.h"

#include <algorithm>
#include <optional>

// The parameters of a relation. Those of a text come in the order in which its body calls them a1, a2 and so on.
class QarZebConnexionAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebConnexionAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
using Argument = QarZebNumberedText::Argument;
using Arguments = QarZebNumberedText::Arguments;

// Inputs come first, then outputs. A parameter that is in both lists gets two entries, one In and
// one Out.
Arguments ArgumentsWithoutText(const QarIZebRelation& relation)
{
    Arguments arguments;
    for (const QarBaseUnknown_var& input : *relation.InParametersAndPubs())
        arguments.push_back({input, QarIZebArg::In});
    for (const QarBaseUnknown_var& output : *relation.OutParametersAndPubs())
        arguments.push_back({output, QarIZebArg::Out});
    return arguments;
}

Arguments ArgumentsOf(const QarIZebRelation_var& relation)
{
    if (!relation) return {};
    auto* text = QarCast<QarZebRelationFeat>(relation);
    return text ? text->Numbered().GetArguments() : ArgumentsWithoutText(*relation);
}

QarListValQarBaseUnknown_var OutputsAmong(const Arguments& arguments)
{
    QarListValQarBaseUnknown_var outputs;
    for (const auto& [parameter, mode] : arguments)
        if (mode & QarIZebArg::Out) outputs.Append(parameter);
    return outputs;
}

void SetArguments(const QarIZebRelation_var& relation, const Arguments& arguments)
{
    if (auto* text = QarCast<QarZebRelationFeat>(relation)) return text->Numbered().SetArguments(arguments);
    // A design table takes just the outputs; other arguments of the list are dropped here.
    if (auto* table = QarCast<QarZebDesignTable>(relation)) return table->SetOutputs(OutputsAmong(arguments));
    // The parameters are cleared and added again within one Rework call. An entry whose mode is 0
    // is left out.
    QarZebRelation_var(relation)->Rework([&] {
        relation->ClearParameters();
        for (const auto& [parameter, mode] : arguments)
            if (mode) relation->Add(parameter, mode);
    });
}

bool AreSame(const Argument& a, const Argument& b)
{
    constexpr auto PathOf = &QarZebArgInstance::PathOf;
    // The paths count too: the same parameter reached through two publications makes two different
    // arguments.
    return a.mode == b.mode && PathOf(a.parameter) == PathOf(b.parameter) &&
           QarZebRelation::AreSame(a.parameter, b.parameter);
}

QarIZebParm_var ReadParameters(const QarIInstance_var& object)
{
    QarListValQarBaseUnknown_var items;
    for (const auto& [parameter, mode] : ArgumentsOf(object))
        items.Append(QarMake<QarZebArgInstance>(object, parameter, mode, QarZebArgInstance::PathOf(parameter)));
    return QarAttributeValue(items);
}

// The link to what a product publishes; the parameter itself when the path leads nowhere.
QarIZebParm_var Link(const QarIZebParm_var& parameter, const QarUnicodeString& path,
                     const QarIZebRelation_var& relation)
{
    if (!path.GetLengthInChar() || path == QarZebArgInstance::PathOf(parameter)) return parameter;
    const QarIZebParm_var link =
        QarParmDictionary::GetVolatileFactory()->CreateTechno(parameter->Type(), "", path, parameter);
    QarBaseUnknown_var publication, shown;
    int products = 0;
    // The link is made first and then tried out against the relation. Just the status matters; the
    // objects found are not used.
    const HRESULT status = QarJuxServices::GetInfosFromParmTechno(publication, shown, products, link, relation);
    return SUCCEEDED(status) ? link : parameter;
}

// Nothing for what is no argument, or has no parameter that can be stored.
std::optional<Argument> ReadItem(const QarIInstance_var& item, const QarIZebRelation_var& relation)
{
    if (!item) return {};
    const QarIValue_var kind = QarTake(item->GetValue("Kind"));
    const QarIZebParm_var parameter = QarTake(item->GetValue("Parameter"));
    const QarIValue_var path = QarTake(item->GetValue("TechnologicalPath"));
    int mode = 0;
    // An empty path will do, but an item that has no such value at all is refused.
    if (!kind || !path || FAILED(kind->AsInteger(mode)) || mode < QarIZebArg::Undefined || mode > QarIZebArg::InOut)
        return {};
    QarBaseUnknown_var stored;
    // `stored` serves as a test only: the argument holds the parameter or its link, not the
    // underlying object.
    QarZebRelation::UnderlyingSpec(parameter, stored);
    if (!stored) return {};
    return Argument{Link(parameter, path->AsString(), relation), QarIZebArg::Mode(mode)};
}

HRESULT WriteParameters(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIList_var list = QarListIn(value);
    if (!list) return E_FAIL;
    const QarIZebRelation_var relation = object;
    Arguments arguments;
    for (int i = 1; i <= list->GetSize(); ++i) {
        const std::optional<Argument> argument = ReadItem(QarTake(list->GetItem(i)), relation);
        if (!argument) return E_FAIL;
        arguments.push_back(*argument);
    }
    // Compared position by position, because a text numbers its parameters by their order: A, B
    // written over B, A is a change. This comes before the test for a relation, so an empty list
    // written to another object gives S_FALSE.
    if (std::ranges::equal(arguments, ArgumentsOf(relation), AreSame)) return S_FALSE;
    if (!relation) return E_FAIL;
    SetArguments(relation, arguments);
    return arguments.empty() ? E_FAIL : S_OK;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebConnexionAttributeAccess::GetAttributes() const
{
    // The `true` marks the list as part of what the relation runs, so WriteAttribute asks
    // QarZebMayChangeProgram, even for an unchanged list.
    static constexpr Attribute attributes[] = {{"Parameters", ReadParameters, WriteParameters, true}};
    return attributes;
}
