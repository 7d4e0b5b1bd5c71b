/*
 * Runs statements as the main procedure of a script and collects in one text what it shows and how
 * it failed.
 */
#include "ScriptedDocument.h"

#include "QarJuxServices.h"
#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarUserHandler.h"

namespace
{
class Told : public QarUserHandler
{
  public:
    // Set returns the handler that was there before, and the destructor puts it back, so these may
    // be nested.
    Told() : former_(Set(this)) {}
    ~Told() override { Set(former_); }
    int Show(const QarShown& shown) override
    {
        text += shown.text.CastToCharPtr();
        return Yes;
    }

    std::string text;

  private:
    QarUserHandler* former_;
};
} // namespace

std::string ScriptedDocument::Run(const std::string& statements)
{
    Told told;
    std::vector<QarScriptPublished> published = {
        {"relations", QarJuxServices::GetRelationsCollection(Get().GetLiteralsRoot(), 1)}};
    for (const QarIZebParm_var parameter : Parameters())
        published.push_back({parameter->Name(), QarosParameter_var(parameter)});
    try {
        const QarScriptCode code(("Sub main\n" + statements).c_str());
        code.Run(*code.Main(), {}, published);
    } catch (const QarScriptError::ThrowSmartPtr& error) {
        // Added to the text instead of replacing it, so what was shown before the error is kept.
        told.text += std::string("error: ") + error->GetNLSDiagnostic().CastToCharPtr();
    }
    return told.text;
}
