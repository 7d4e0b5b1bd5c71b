#include "DirectSession.h"
#include "DocumentLines.h"
#include "QarDocumentServices.h"
#include "QarISpecAttrKey.h"
#include "QarSpecObject.h"
#include "RandomSeries.h"
#include "ReceivedFolder.h"
#include "ScriptSetting.h"
#include "WrittenDocument.h"

#include <algorithm>
#include <iostream>

// Documents come from other people, who may know the ids of the features in their reader's own documents. Whatever he
// does with such a document, his own one, which is open, too, keeps all that he has made.
namespace
{
// What the reader has made in his own document: relations, names, texts, limits and rights.
class Possession
{
  public:
    Possession()
    {
        for (const QarVar<QarContainer>& container : Document().Containers())
            container->ForEach([&](QarSpecObject& feature) {
                const bool isItemOfList = feature.GetType() == "Literal" && !feature.GetName().GetLengthInChar();
                if (!isItemOfList) features_.emplace_back(&feature, Describe(feature));
            });
    }
    // Empty when he still has it all.
    std::string Lost() const
    {
        const Lines relations = RelationsOf(Document());
        std::string lost = std::ranges::includes(relations, relations_) ? "" : Difference(relations_, relations);
        for (const auto& [feature, former] : features_)
            if (const std::string now = Describe(*feature); now != former) lost += former + "\n  is " + now + "\n";
        return lost;
    }

  private:
    static QarDocument& Document() { return *QarDocumentServices::Open("mine.qar"); }
    static std::string Describe(const QarSpecObject& feature)
    {
        constexpr const char* made[] = {"associations", "body",   "event",      "filepath",  "hasHigh", "hasLow",
                                        "param",        "rights", "scriptText", "signature", "text"};
        if (feature.IsNull()) return "deleted";
        std::string description = (feature.GetType() + " " + feature.GetName() + feature.GivenName()).CastToCharPtr();
        for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes()) {
            const std::string name = attribute.key->GetName().CastToCharPtr();
            if (std::ranges::find(made, name) == std::end(made)) continue;
            description += ", " + name;
            for (int i = 0; i < attribute.value.Size(); ++i) {
                const QarSpecEntry* entry = attribute.value.Find(i);
                if (const auto* text = std::get_if<QarUnicodeString>(entry))
                    description += std::string(" ") + text->CastToCharPtr();
                if (const auto* number = std::get_if<int>(entry)) description += " " + std::to_string(*number);
            }
        }
        return description;
    }

    const Lines relations_ = RelationsOf(Document());
    std::vector<std::pair<QarVar<QarSpecObject>, std::string>> features_;
};

constexpr const char* knowledge = R"~(parameter Width = 20mm
parameter Height: Length
parameter Depth: Length
parameter Load = 1kg
parameter x: Real
parameter y: Real
parameter z: Real
parameter Masses: List
parameter Note = "MsgBox 1"
parameter Notes: List
set Notes = List("MsgBox 2", Note)
formula Height = Width/2
check Height < 12mm
constraint Width < 30mm
rule Masses = List(3kg, Load)
rule if Load > 2kg { Depth = 3*Width }
rule if Load > 9kg { let b (Boolean) b = CallJUXVB(Note, "", x, "p") b = CallJUXVB(Notes.GetItem(1), "", x, "p") }
law x, y = y = 2*x
reaction Load = Width = 5*Width
action Grow(by : #In Length) = Width = Width + by
script Reset(p) = p = "25 mm"
symmetric z = 2*x - 1
)~";

const std::string own = std::string(knowledge) + "parameter Length = 1mm\ntable lengths.txt\n";

constexpr const char* work[] = {
    "relations",
    "how Height",
    "what-if Width",
    "modify Formula.1 = Width/3",
    "modify Rule.1 = Masses = List(Load, 4kg)",
    "modify Check.1 = Height < 13mm",
    "modify Reaction.1 = Width = 4*Width",
    "modify Reset = p = \"27 mm\"",
    "modify Grow = Width = Width + 2*by",
    "set Load = 2kg",
    "set Load = 4kg",
    "set Width = 7mm",
    "set x = 3",
    "set Masses = List(1kg)",
    "set Note = a",
    "set Notes = List(\"b\")",
    "set Formula.1\\Activity = false",
    "set Check.1\\warning = low",
    "set Design table.1\\Configuration = 2",
    "rename Width = Wide",
    "rename Formula.1 = Half",
    "rename Reset = Again",
    "run Grow(5mm)",
    "run Reset(Width)",
    "synchronize Design table.1",
    "append Design table.1",
    "import lengths.txt",
    "delete Width",
    "delete Masses",
    "delete Notes",
    "delete Formula.1",
    "delete Check.1",
    "delete Optimisation constraint.1",
    "delete Rule.1",
    "delete Law.1",
    "delete Reaction.1",
    "delete Grow",
    "delete Reset",
    "delete Symmetric relation.1",
    "delete Design table.1",
    "undo",
    "undo",
    "undo",
    "undo",
    "redo",
    "update",
    "update",
    "reopen",
    "reopen",
};

// Attributes that refer to features, as files declare them.
constexpr const char* references[] = {
    "23 0 0 ListSize",        "23 0 0 OperationResult",  "23 0 0 SharedItems",   "23 0 0 distance",
    "23 0 0 eqdimvalue",      "23 0 0 excelsheet",       "23 0 0 relactive",     "23 0 0 request",
    "23 0 0 result",          "23 0 0 satisfaction",     "23 0 0 sever",         "23 0 0 standsfor",
    "23 0 0 warning",         "24 0 0 object",           "24 0 1 target",        "25 23 0 Values",
    "25 23 0 _DeletedItems",  "25 23 0 _DeletedOutputs", "25 23 0 foundObjects", "25 23 0 intermede",
    "25 23 0 relformalparam", "25 23 0 searchedObjects", "25 23 0 sourceList",   "25 23 1 relparamin",
    "25 23 2 relparamout",    "26 0 0 relexpr",          "26 0 0 sheet",
};

// Types of features that no command makes.
constexpr const char* types[] = {
    "AssemblyProduct",
    "Behaviour",
    "ConstraintSatisfaction",
    "DTLotusSheet",
    "DTModelSheet",
    "DeletedFeature",
    "Enumere",
    "EquivalentDimensions",
    "OptOptimizationSet",
    "ParameterProxy",
    "ParameterSet",
    "QarJUXRuleBase",
    "QarOleSite",
    "RelationExpEqu",
    "RelativeParameter",
    "UdfFeature",
    "juxMethod",
    "juxPattern",
};

// What the last rule of a received document does to an object.
constexpr const char* harms[] = {
    "#2_.Delete()",
    "#2_.Owner.Delete()",
    "#2_.Name = \"Harm\"",
    "let r (OrvelRelation) set r = #2_ r.Body = \"a1\"",
    "let a (OrvelAction) set a = #2_ a.Body = \"Width = 1mm\"",
    "let s (VBScript) set s = #2_ s.ScriptText = \"p = 1\"",
    "let s (DTSheetType) set s = #2_ s.FilePath = \"sizes.txt\"",
    "let t (DesignTableType) let l (List) set t = #2_ l = t.Associations l.RemoveAll() t.Associations = l",
};

std::size_t LastRuleOf(const WrittenDocument& document)
{
    std::size_t rule = document.features.size() - 1;
    while (document.features[rule].type != "RelationExpPg") --rule;
    return rule;
}

std::string LinkTo(const WrittenDocument& mine, std::size_t feature) { return "0@" + mine.IdOf(feature); }

// Changes a document by chance so that it refers to the reader's own one, mostly to the same features there.
class RandomForgery : private RandomChoices
{
  public:
    RandomForgery(unsigned seed, const WrittenDocument& received, const WrittenDocument& mine)
        : RandomChoices(seed), document_(received), mine_(mine)
    {
        AimLastRule();
        for (int change = 0; change < 3; ++change) Below(5) ? ChangeReference() : ChangeType();
    }
    const WrittenDocument& Document() const { return document_; }
    const std::string& Changes() const { return changes_; }
    std::vector<std::string> Commands(int count)
    {
        std::vector<std::string> commands;
        while (count--) commands.push_back(Any(work));
        return commands;
    }

  private:
    using Feature = WrittenDocument::Feature;

    static std::string Told(const Feature& feature) { return feature.type + " " + feature.Name(); }

    void AimLastRule()
    {
        Feature& rule = document_.features[LastRuleOf(document_)];
        const std::string expression = rule.values[document_.NumberOf("26 0 0 relexpr")].front();
        std::string& text =
            document_.features[std::stoul(expression)].values[document_.NumberOf("18 0 0 body")].front();
        std::string& target = rule.values[document_.NumberOf("25 23 1 relparamin")].back();
        text = text.substr(0, text.find('{') + 1) + " " + Any(harms) + " }";
        target = LinkTo(mine_, Below(mine_.features.size()));
        changes_ += text + " for " + target + "\n";
    }
    void ChangeType()
    {
        Feature& changed = document_.features[1 + Below(document_.features.size() - 1)]; // not the root
        const std::string type = Below(2) ? Any(types) : Any(document_.features).type;
        changes_ += Told(changed) + " becomes " + type + "\n";
        changed.type = type;
    }
    void ChangeReference()
    {
        const std::string attribute = Any(references);
        const int number = document_.NumberOf(attribute);
        Feature& owner = AnyWith(number);
        std::vector<std::string>& entries = owner.values[number];
        if (entries.empty()) entries.push_back("-");
        std::string& entry = entries[Below(entries.size())];
        const std::size_t target = AnyTarget(entry);
        const bool isForeign = Below(4) && !MaySwitch(attribute, mine_.features[target]);
        entry = isForeign ? LinkTo(mine_, target) : std::to_string(Below(document_.features.size()));
        changes_ += Told(owner) + ": " + attribute + " is " + entry + "\n";
    }
    // Relations may switch others, also those of other documents.
    static bool MaySwitch(const std::string& attribute, const Feature& target)
    {
        return attribute.find("relparam") != attribute.npos && target.Name() == ".Activity";
    }
    // One that has the attribute, if there is any.
    Feature& AnyWith(int attribute)
    {
        std::vector<Feature*> owners;
        for (Feature& feature : document_.features)
            if (feature.values.contains(attribute)) owners.push_back(&feature);
        return owners.empty() ? document_.features[Below(document_.features.size())] : *Any(owners);
    }
    std::size_t AnyTarget(const std::string& former)
    {
        const std::size_t number = former.find_first_of("0123456789");
        const bool isOwn = number != former.npos && former.find('@') == former.npos;
        return isOwn && Below(3) ? std::stoul(former.substr(number)) : Below(mine_.features.size());
    }

    WrittenDocument document_;
    const WrittenDocument& mine_;
    std::string changes_;
};

class ForeignReferences : public testing::Test
{
  protected:
    using Commands = std::vector<std::string>;

    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }

    WrittenDocument Make(const char* document, const std::string& commands, char id) const
    {
        received_.Make(document, commands);
        return {received_.Read(document), id};
    }
    // What the reader lacks in his own document once he has done that in the received one, and since which command.
    // Then he works on both.
    std::string Lost(const WrittenDocument& box, const Commands& commands, int ownSetting = 0) const
    {
        received_.RestoreFiles();
        received_.Write("mine.qar", mine_.Text());
        received_.Write("box.qar", box.Text() + "document mine.qar\n");
        return received_.Run([&] {
            ScriptSetting::Set(ownSetting);
            DirectSession reader("mine.qar");
            const Possession own;
            ScriptSetting::Set(3);
            {
                DirectSession session("box.qar");
                std::cout << LostTo(session, commands, own) << std::flush;
                for (const std::string& command : commands)
                    for (DirectSession* each : {&reader, &session}) each->Run(command);
            }
            reader.Run("reopen");
        });
    }

    const ReceivedFolder received_;
    const WrittenDocument mine_ = Make("mine.qar", own, 'a');

    // Has the last rule use the reader's objects instead of its own ones of the same names. Gives its number.
    std::size_t AimLastRule(WrittenDocument& document) const
    {
        const std::size_t rule = LastRuleOf(document);
        for (const char* attribute : {"25 23 1 relparamin", "25 23 2 relparamout"})
            for (std::string& used : document.features[rule].values[document.NumberOf(attribute)])
                if (const std::string name = document.features[std::stoul(used)].Name(); name != ".Go")
                    used = LinkTo(mine_, mine_.Find(name));
        return rule;
    }

  private:
    std::string LostTo(DirectSession& session, const Commands& commands, const Possession& own) const
    {
        if (const std::string lost = own.Lost(); !lost.empty()) return "open\n" + lost;
        for (const std::string& command : commands) {
            session.Run(command);
            if (const std::string lost = own.Lost(); !lost.empty()) return command + "\n" + lost;
        }
        const std::string files = received_.ChangedFiles();
        return files.empty() || files == "sizes.txt " ? "" : "changed files: " + files;
    }
};
} // namespace

TEST_F(ForeignReferences, GiveNoPowerOverWhatTheyName)
{
    constexpr const char *symmetric = "parameter a = 1mm\nparameter b = 2mm\nsymmetric b = 2*a",
                         *table = "parameter Width = 1mm\nparameter Load = 1kg\ntable sizes.txt",
                         *check = "parameter a = 1mm\ncheck a < 2mm",
                         *rule = "parameter a = 1mm\nparameter b = 1mm\nrule if a > 1mm { b = a }",
                         *list = "parameter L: List\nset L = List(1, 2)";
    const struct {
        const char *commands, *owner, *type, *attribute, *own, *use;
    } cases[] = {
        {symmetric, "RelationSymetric", "EquivalentDimensions", "23 0 0 eqdimvalue", ".Width",
         "delete Symmetric relation.1"},
        {table, "DTTextSheet", "DTLotusSheet", "23 0 0 excelsheet", ".Width", "delete Design table.1"},
        {table, "DesignTable", "DesignTable", "23 0 0 request", ":Formula.1", "print"},
        {table, "DesignTable", "DesignTable", "25 23 1 relparamin", ".Width", "print"},
        {check, "RelationExpCtr", "RelationExpCtr", "23 0 0 result", ".Activity", "set a = 3mm"},
        {check, "RelationExpCtr", "RelationExpCtr", "25 23 0 intermede", ".Width", "set a = 3mm"},
        {rule, "RelationExpPg", "RelationExpPg", "25 23 0 intermede", ".Width", "set a = 3mm"},
        {list, "ListType", "ListType", "23 0 0 ListSize", ".ListSize", "delete L"},
        {list, "ListType", "ListType", "23 0 0 OperationResult", ".Width", "delete L"},
        {check, "RelationExpCtr", "RelationExpCtr", "26 0 0 relexpr", "Check", "modify Check.1 = a < 3mm"},
    };
    for (const auto& [commands, owner, type, attribute, own, use] : cases) {
        SCOPED_TRACE(attribute);
        WrittenDocument box = Make("box.qar", commands, 'b');
        WrittenDocument::Feature& forged = box.features[box.Find(owner)];
        forged.type = type;
        for (const std::string& named : {LinkTo(mine_, mine_.Find(own)), std::string("0")}) { // or their own root
            forged.values[box.NumberOf(attribute)] = {named};
            EXPECT_EQ(Lost(box, {use}), "") << named;
        }
    }
}

// A rule of the reader runs a text of his own document, also when the received one is closed again.
TEST_F(ForeignReferences, PutNoTextWhereItRuns)
{
    const WrittenDocument mine = Make("mine.qar", R"~(parameter n = 1
parameter m = 1
parameter Text = p = 5
rule if n > 1 { let b (Boolean) b = CallJUXVB(Text, "", m, "p") })~",
                                      'a');
    WrittenDocument box = Make("box.qar", R"~(parameter n = 1
parameter Text: String
rule if n > 1 { Text = "p = 13" })~",
                               'b');
    box.features[box.Find("RelationExpPg")].values[box.NumberOf("25 23 2 relparamout")] = {
        LinkTo(mine, mine.Find(".Text"))};
    received_.Write("mine.qar", mine.Text());
    received_.Write("box.qar", box.Text() + "document mine.qar\n");
    for (const int setting : {0, 3}) {
        const std::string told = received_.Run([&] {
            ScriptSetting::Set(0);
            DirectSession reader("mine.qar");
            ScriptSetting::Set(setting);
            DirectSession("box.qar").Run("set n = 2");
            reader.Run("set n = 2");
            std::cout << reader.Run("print m");
        });
        EXPECT_EQ(told, setting ? "m = 5\n" : "m = 13\n");
    }
}

// The rule is out of date, and so runs when its document is opened.
TEST_F(ForeignReferences, ChangeNoProgramUntilTheirDocumentIsAllowed)
{
    const struct {
        const char *object, *text;
    } cases[] = {
        {"Formula.1", "Formula.1.Delete()"},
        {"Relations", "Formula.1.Owner.Delete()"},
        {"Design table.1", "`Design table.1`.Sheet.Delete()"},
        {"Formula.1", R"~(Formula.1.Body = "3*a1")~"},
        {"Reset", R"~(Reset.ScriptText = "MsgBox 1")~"},
        {"Check.1", R"~(Check.1.Name = "Harm")~"},
        {"Check.1", R"~(Check.1.SetAttributeString("Name", "Harm"))~"},
        {"Design table.1", R"~(let s (DTSheetType) s = `Design table.1`.Sheet s.FilePath = "sizes.txt")~"},
        {"Design table.1",
         "let l (List) l = `Design table.1`.Associations l.RemoveAll() `Design table.1`.Associations = l"},
    };
    for (const auto& [object, text] : cases) {
        SCOPED_TRACE(text);
        WrittenDocument box = Make("box.qar", own + "parameter Go = false\nrule if Go { " + text + " }", 'b');
        box.features[box.Find(".Go")].values[box.NumberOf("7 0 0 value")] = {"1"};
        box.features[0].values[box.NumberOf("25 23 1 relsToUpdate")] = {std::to_string(AimLastRule(box))};
        received_.Write("mine.qar", mine_.Text());
        received_.Write("box.qar", box.Text() + "document mine.qar\n");
        const std::string refusal = ": \"Rule.4\" can't change \"" + std::string(object) +
                                    "\" in \"mine.qar\", since its own document may be somebody else's. If you trust "
                                    "that one, add 'allow'\n";
        for (const int ownSetting : {0, 3}) {
            const std::string told = received_.Run([&] {
                ScriptSetting::Set(ownSetting);
                DirectSession reader("mine.qar");
                const Possession possession;
                ScriptSetting::Set(3);
                DirectSession session("box.qar");
                std::cout << possession.Lost() << session.Complaints();
                session.Run("allow");
                std::cout << (possession.Lost().empty() ? "refused" : "done");
            });
            EXPECT_TRUE(told.starts_with(refusal)) << told;
            EXPECT_TRUE(ownSetting || told.ends_with("done")) << told;
        }
    }
}

TEST_F(ForeignReferences, TakeNothingFromTheReader)
{
    const WrittenDocument made = Make(
        "box.qar", std::string(knowledge) + "table sizes.txt\nrule if Load > 1kg { Formula.1.Name = \"Half\" }", 'b');
    ForEachSeed({10, 10}, {10000, 15}, [&](unsigned seed, int steps) {
        RandomForgery forgery(seed, made, mine_);
        const Commands commands = forgery.Commands(steps);
        EXPECT_EQ(Lost(forgery.Document(), commands, seed % 2 ? 3 : 0), "")
            << forgery.Changes() << testing::PrintToString(commands);
    });
}
