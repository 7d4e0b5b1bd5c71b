/*
 * Lets a reaction run a function of the test. AddReaction stores the function in a map under a new
 * name and gives that name to the action's feature; when the reaction fires, Run looks the
 * function up by the name of its feature. As the document holds just the name, the link survives
 * undo and reopening within the same process.
 */
#include "KnownReaction.h"

#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIZebFunction.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarStartUps.h"

#include <map>

// Does what the test has stored under its name.
class KnownAction : public virtual QarIZebFunction
{
    QAR_CLASS(KnownAction, QarBaseUnknown, QarIZebFunction)
  public:
    static std::map<std::string, RunOfTest>& Runs()
    {
        // Never destroyed, so it can still be used while other static objects are torn down.
        static auto& runs = *new std::map<std::string, RunOfTest>;
        return runs;
    }

    QarIZebSignature_var GetDescription() override { return NULL_var; }
    QarZeb::Boolean IsRunnable() override { return QarZeb::True; }
    void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext*) const override
    {
        // Throws if nothing is stored under the name.
        Runs().at(QarISpecObject_var(GetImpl(0))->GetName().CastToCharPtr())(*arguments);
    }
};
QAR_EXTENSION(KnownAction, "KnownAction");

QarISpecObject_var AddReaction(KnownDocument& document, const char* event, const QarListValQarBaseUnknown_var& sources,
                               RunOfTest run)
{
    const QarIContainer_var container = document.Get().Containers().front();
    // Entries aren't removed, so the size gives a new name each time: Action0, Action1 and so on.
    const std::string name = "Action" + std::to_string(KnownAction::Runs().size());
    KnownAction::Runs()[name] = std::move(run);
    const QarISpecObject_var made = QarIZebRelationFactory_var(container)->CreateReaction();
    document.Get().GetLiteralsRoot()->Append(made);
    const QarIJuxReaction_var reaction = made;
    reaction->SetSourceList(sources);
    reaction->SetEventToReact(event);
    reaction->SetAction(QarStartUps::Declare("KnownAction", nullptr)->Instanciate(name.c_str(), container));
    QarIParmRestore_var(made)->Restore();
    return made;
}
