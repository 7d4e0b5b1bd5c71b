/*
 * Finds the features that a user names in a command, and words the refusal when a name is missing
 * or taken. Find looks for parameters outside relations, for relations and for scripts;
 * FindParameter also reaches the parameters of relations and names with a leading "?". The Get
 * methods build on these and throw what Missing returns. Missing in turn asks FindMeant for a
 * likely name, which goes from close spellings to looser guesses. A guess only ends up in the
 * message and is never used in place of the name.
 */
#include "DocumentNames.h"

#include "DocumentTables.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarBlanks.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"
#include "QarZebSpelling.h"
#include "ValueAdvice.h"

// The order of the tests matters: an action can be a relation as well, so it has to be asked for
// before relations are. What answers to none of the tests is called a set.
static std::string KindOf(const QarISpecObject_var& feature)
{
    return QarIZebParm_var(feature)       ? "a parameter"
           : QarIJuxAction_var(feature)   ? "an action"
           : QarIJuxReaction_var(feature) ? "a reaction"
           : QarIZebRelation_var(feature) ? "a relation"
           : QarIJuxVBScript_var(feature) ? "a script"
                                          : "a set";
}

// What can be set of the relation that stands at the start of the name, as commands write it. For "Check.1\Colour":
// "Check.1\Severity, Check.1\Activity, Check.1\warning". Empty when it is none.
std::string DocumentNames::TellSettableOfRelation(const QarUnicodeString& name) const
{
    // For "Check.1\Colour" the relation is "Check.1". A name without a backslash is looked up
    // whole, but gives an empty answer in the next step, as it names nothing inside a relation.
    const std::size_t end = name.Units().find(u'\\');
    const QarIParmPublisher_var relation = relations_.Find(QarUnicodeString(name.Units().substr(0, end)));
    if (!relation || end == std::u16string_view::npos) return "";
    const QarUnicodeString place = QarISpecObject_var(relation)->GetDisplayName() + "\\", message = place + "warning";
    QarListValQarISpecObject_var parameters;
    relation->GetDirectChildren(QarIZebParm::ClassName(), parameters);
    QarUnicodeString all;
    const auto add = [&](const QarUnicodeString& path) {
        all += (all.GetLengthInChar() ? ", " : "") + InCommand(path);
    };
    for (const QarIZebParm_var parameter : parameters)
        if (CanBeSet(parameter)) add(place + parameter->Name());
    // The message has no parameter until it is written, so the loop can't have found it. Once it
    // exists, IsMessageToMake is false and it isn't listed twice.
    if (IsMessageToMake(message)) add(message);
    return all.CastToCharPtr();
}

// "Check.1\warning", which is only made when somebody writes it.
bool DocumentNames::IsMessageToMake(const QarUnicodeString& path) const
{
    return QarZebOwnerOfMessage(root_, path) && !FindParameter(path);
}

QarUnicodeString DocumentNames::FindMisspelt(const QarUnicodeString& name) const
{
    // Only the last step may be misspelt: "Frame\Widht" is split into "Frame\" and "Widht".
    // Without a backslash, npos + 1 wraps to 0, so the place is empty and the whole name is
    // compared.
    const std::size_t last = name.Units().rfind(u'\\') + 1; // of a path
    const QarUnicodeString place(name.Units().substr(0, last));
    QarZebSpelling spelling(QarUnicodeString(name.Units().substr(last)));
    // A similar name counts only if it exists at the same place, be it a parameter, a relation or
    // a script.
    QarZebCompareNames(root_, spelling,
                       [&](const QarUnicodeString& like) { return FindParameter(place + like) || Find(place + like); });
    const QarUnicodeString meant = spelling.Found();
    // The place alone would look like a find, so nothing found has to stay empty.
    return meant.GetLengthInChar() ? place + meant : meant;
}

// "formula.1\Activity", or "Formula.1.Activity" as in texts.
QarUnicodeString DocumentNames::FindOfRelation(const QarUnicodeString& name) const
{
    const std::u16string_view whole = name.Units();
    // The last separator counts, since names of relations contain dots: "Formula.1.Activity" gives
    // "Formula.1" and "Activity".
    const std::size_t end = whole.find_last_of(u"\\.");
    if (end == whole.npos) return {};
    const QarUnicodeString written(whole.substr(0, end)),
        relation = Find(written) ? written : FindMisspelt(written),
        path = relation + "\\" + QarUnicodeString(whole.substr(end + 1));
    if (!relation.GetLengthInChar()) return {};
    // The relation is settled by now, so a second spelling check can mend the last step: both
    // halves of "formla.1\Activty" may be wrong.
    return FindParameter(path) || IsMessageToMake(path) ? path : FindMisspelt(path);
}

// Whether the name is like the path, or like its last steps.
static bool IsLikeEndOf(const QarUnicodeString& path, const QarZebSpelling& name, std::size_t length)
{
    const std::u16string_view whole = path.Units();
    if (whole.size() < length) return false;
    // For "Frame\Width" and a name of 5 characters, begin is 6 and the character before it is the
    // backslash, so "Width" is compared. An end that begins inside a step is refused.
    const std::size_t begin = whole.size() - length;
    return (!begin || whole[begin - 1] == u'\\') && name.IsLike(QarUnicodeString(whole.substr(begin)));
}

// "Frame\Width" for "frame\width", or for "Width" when no other parameter has that name.
QarUnicodeString DocumentNames::FindInSets(const QarUnicodeString& name) const
{
    const std::u16string_view whole = name.Units();
    const QarZebSpelling spelling(name);
    QarZebSpelling last(QarUnicodeString(whole.substr(whole.rfind(u'\\') + 1)));
    QarUnicodeString found;
    const bool isPath = whole.find(u'\\') != whole.npos;
    // Turns false as soon as a second, different path fits. The result is then empty, as either
    // could be meant.
    bool isOnly = true;
    QarZebCompareNames(root_, last, [&](const QarUnicodeString& like) {
        for (const QarISpecObject_var& parameter : QarZebFindAllBelow(root_, like, IID_QarIZebParm)) {
            if (!isOnly) break; // thousands may be called so
            if (!IsPrinted(parameter, root_)) continue;
            const QarUnicodeString path = PrintedName(parameter);
            const bool isMeant = !isPath || IsLikeEndOf(path, spelling, whole.size());
            // The same path may turn up again under another similar name; that must not make it
            // look ambiguous.
            if (!isMeant || path == found) continue;
            isOnly = !found.GetLengthInChar();
            found = path;
        }
        // No name is accepted here, because the answer is gathered in found and not taken from the
        // spelling.
        return false;
    });
    return isOnly ? found : QarUnicodeString();
}

QarUnicodeString DocumentNames::FindLike(const QarUnicodeString& name) const
{
    if (const QarUnicodeString misspelt = FindMisspelt(name); misspelt.GetLengthInChar()) return misspelt;
    if (const QarUnicodeString own = FindOfRelation(name); own.GetLengthInChar()) return own;
    return FindInSets(name);
}

QarUnicodeString DocumentNames::FindMeant(const QarUnicodeString& name) const
{
    const std::u16string_view whole = name.Units();
    if (const QarUnicodeString like = FindLike(name); like.GetLengthInChar()) return like;
    if (const QarUnicodeString bare = Unquoted(name); Find(bare)) return bare;
    constexpr std::u16string_view operators = u"+-*/";
    // The test for an empty name comes first, as back() is undefined for one.
    if (!whole.empty() && operators.find(whole.back()) != whole.npos) return {}; // "Width += 3" isn't "Width = 3"
    // The blank is tried last, since names may contain blanks: "Frame Width = 3mm" is first cut to
    // "Frame Width", and not to "Frame".
    for (const std::u16string_view signs : {u"=(,:;", u" "}) { // "Width = 3mm", "Widen(3mm)", "Widen 3mm"
        const std::size_t end = FindSign(signs, QarWithUsualSpaces(name).Units());
        const QarUnicodeString beginning = end == whole.npos ? "" : Trimmed(whole.substr(0, end));
        if (Find(beginning)) return beginning;
    }
    return {};
}

QarUnicodeString DocumentNames::RowOf(const QarIDesignTable_var& table) const
{
    // Other features convert to a null table, which gives an empty text; InsteadOfParameter relies
    // on that to tell tables from the rest.
    return table ? table->ConfigurationParameter()->Pathname(root_) : "";
}

// What to write in place of the name of something that is no parameter, or how to see and change that.
std::string DocumentNames::InsteadOfParameter(const QarISpecObject_var& other) const
{
    const QarUnicodeString row = RowOf(other);
    if (row.GetLengthInChar()) return std::string("; write: ") + InCommand(row).CastToCharPtr();
    const bool hasText = DocumentRelations::WithText(other) || QarIJuxVBScript_var(other);
    return hasText ? ": \"relations\" prints its text, \"modify\" changes it" : ": \"relations\" prints it";
}

Refused DocumentNames::Missing(const std::string& kind, const QarUnicodeString& name, const std::string& wayOut) const
{
    // The answers go from certain to vague: a feature of another kind, a message not yet written,
    // a similar name, what can be set of the relation, and last the caller's own way out. The
    // refusal is returned, so the caller has to throw it.
    if (const QarISpecObject_var other = Find(name)) {
        const bool isToRead = kind.starts_with("parameter") && !QarIZebParm_var(other);
        return Refused(InQuotes(name) + " is " + KindOf(other) + ", no " + kind +
                       (isToRead ? InsteadOfParameter(other) : ""));
    }
    if (IsMessageToMake(name))
        return Refused(InQuotes(name) + " has no text yet; write: set " + InCommand(name).CastToCharPtr() + " = TEXT");
    const QarUnicodeString meant = FindMeant(name);
    const std::string ofRelation = TellSettableOfRelation(name);
    return Refused("there is no " + kind + " " + InQuotes(name) +
                   (meant.GetLengthInChar() ? std::string("; write: ") + InCommand(meant).CastToCharPtr()
                    : !ofRelation.empty()   ? ", but " + ofRelation
                                            : wayOut));
}

QarIZebParm_var DocumentNames::FindParameter(const QarUnicodeString& name) const
{
    // The name is first taken as written, so a parameter whose own name begins with "?" is found
    // before the sign is dropped.
    const QarIZebParm_var named = QarZebFindByPath(root_, name);
    if (named || !name.Units().starts_with(u'?')) return named;
    return QarZebFollowPath(root_, name.SubString(1, -1)); // as texts refer to it
}

QarIZebParm_var DocumentNames::GetParameter(const QarUnicodeString& name, const std::string& wayOut) const
{
    if (const QarIZebParm_var parameter = FindParameter(name)) return parameter;
    throw Missing("parameter", name, wayOut);
}

QarISpecObject_var DocumentNames::FindOwnParameter(const QarUnicodeString& name, QarNameForm form) const
{
    const QarISpecObject_var parameter = QarZebFindByPath(root_, name, form);
    // Parameters of relations are held back here. That is why Get can tell the user to whom such a
    // name belongs.
    return parameter && !DocumentRelations::OwnerOf(parameter) ? parameter : NULL_var;
}

QarISpecObject_var DocumentNames::Find(const QarUnicodeString& name) const
{
    // Within one form of the name, a parameter goes before a relation and a relation before a
    // script. A later form is of use only if none of the three has been found.
    return QarFindInForms(name, [&](QarNameForm form) {
        if (const QarISpecObject_var parameter = FindOwnParameter(name, form)) return parameter;
        const QarISpecObject_var relation = relations_.Find(name, form);
        return relation ? relation : QarISpecObject_var(scripts_.Find(name, form));
    });
}

QarISpecObject_var DocumentNames::Get(const QarUnicodeString& name) const
{
    if (const QarISpecObject_var feature = Find(name)) return feature;
    const QarISpecObject_var parameter = FindParameter(name);
    if (!parameter) throw Missing("parameter, relation or script", name);
    const QarISpecObject_var owner = DocumentRelations::OwnerOf(parameter);
    if (!owner) return parameter; // "?Width"
    throw Refused(InQuotes(name) + " belongs to " + InQuotes(owner->GetDisplayName()) +
                  (CanBeSet(parameter) ? ", and can only be set" : ""));
}

QarIDesignTable_var DocumentNames::GetTable(const QarUnicodeString& name) const
{
    const QarIDesignTable_var table = relations_.Find(name);
    // Another way to find the table is tried only for the hint: even if it succeeds, the name is
    // refused.
    const QarIZebRelation_var meant = table ? NULL_var : FindTableOn(name, root_);
    if (!table)
        throw Missing("design table", name, meant ? "; write: " + std::string(meant->Name().CastToCharPtr()) : "");
    return table;
}

void DocumentNames::CheckIsFree(const QarUnicodeString& name, const QarUnicodeString& declaration,
                                const QarISpecObject_var& renamed) const
{
    // WhyTaken does the work and returns a text, so that an import can report several taken names
    // without being stopped by the first.
    const std::string taken = WhyTaken(name, declaration, renamed);
    if (!taken.empty()) throw Refused(taken);
}

std::string DocumentNames::WhyTaken(const QarUnicodeString& name, const QarUnicodeString& declaration,
                                    const QarISpecObject_var& renamed) const
{
    const QarISpecObject_var feature = QarFindInForms(name, [&](QarNameForm form) {
        const QarISpecObject_var parameter = QarZebFindByPath(root_, name, form);
        // The feature being renamed doesn't stand in its own way, so a name can be changed to
        // another spelling of itself. The search then goes on among the other objects.
        return parameter && !(parameter == renamed) ? parameter : QarZebFindKnowledgeObjectBelow(root_, name, form);
    });
    // A name that would hide a parameter of a relation counts as taken by a parameter, even if no
    // feature was found under it.
    const bool isOfRelation = QarZebHidesParameter(root_, name), isParameter = isOfRelation || QarIZebParm_var(feature);
    if (!isOfRelation && (!feature || feature == renamed)) return "";
    const std::string taken =
        "there is " + (isParameter ? "a parameter" : KindOf(feature)) + " " + InQuotes(name) + " already";
    if (!isParameter || !declaration.GetLengthInChar()) return taken;
    const std::string meant = HowToWrite(declaration, root_);
    if (!meant.empty()) return taken + "; write " + meant;
    // Deleting is proposed only for what Find reaches, so not for a parameter that belongs to a
    // relation. HowToWrite goes first, as its way keeps the existing parameter.
    const bool canBeDeleted = !isOfRelation && Find(name);
    return canBeDeleted ? taken + "; write " + AsArgument("delete " + InCommand(name)) + " first" : taken;
}
