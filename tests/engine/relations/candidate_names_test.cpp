/*
 * Checks that one QarZebCandidateNames object gives the right place for a name after parameters,
 * the sets above them, documents or the list itself have changed. A Scene builds two documents and
 * a list of five candidates, and its Found() asks the same object again and again, so an answer
 * kept from an earlier call would show. Most tests compare the text of Found() before and after a
 * change. The last two check that the object keeps no parameter alive and doesn't read every path
 * anew at each search.
 */
#include "LifeCycleObject.h"
#include "QarDocumentServices.h"
#include "QarIAlias.h"
#include "QarIJuxHideFeatures.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarSysWeakRef.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParm.h"
#include "QarZebUsrFactory.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace
{
// While this is on, notes each parameter below a set whose path is written.
class NotingSet : public virtual QarIJuxHideFeatures
{
    QAR_CLASS(NotingSet, QarBaseUnknown, QarIJuxHideFeatures)
  public:
    static int IsOn(const QarBaseUnknown_var&) { return isOn; }

    // Returns 0 for every object, so it only watches. The same parameter asked for several times
    // in a row is noted once: p, p, q gives two entries, but p, q, p gives three, which is how a
    // second reading of the list shows.
    int HidesFeature(const QarBaseUnknown_var& object) override
    {
        const bool isAskedAgain = !named.empty() && named.back() == object->Identity();
        if (QarIZebParm_var(object) && !isAskedAgain) named.push_back(object->Identity());
        return 0;
    }

    static inline int isOn = 0;
    static inline std::vector<const QarBaseUnknown*> named;
};
QAR_EXTENSION(NotingSet, "ParameterSet");
QAR_CONDITION(NotingSet, QarIJuxHideFeatures, &NotingSet::IsOn);

// Three parameters of a document, of which two lie in a set of their own, a volatile one, and one of another document.
struct Scene {
    // The members have built documents, sets and parameters by now. Undo is switched on last, so
    // that the first step to be undone is the change a test makes and not a part of the building.
    Scene()
    {
        plate->SetAlias("Plate");
        for (const QarISpecObject_var parameter : {a, b}) set->Append(parameter);
        root->Append(c);
        document->EnableUndo(1);
    }
    Scene(const Scene&) = delete;
    // Runs before the members go, so the documents are removed while the handles to their
    // parameters still exist. A document that a test has closed is null here and is passed over.
    ~Scene()
    {
        for (QarDocument* open : {document, product}) Close(open);
    }

    static void Close(QarDocument*& open)
    {
        if (open) QarDocumentServices::Remove(std::exchange(open, nullptr));
    }
    // Where each name is that there may be.
    std::string Found()
    {
        // Places count from 1, and 0 means not found. The text follows the order of the names
        // below, not that of the list, so a renamed to x comes last as "x 1".
        std::string found;
        for (const char* name :
             {"Plate\\a", "Plate\\b", "Plate\\x", "Slab\\a", "Slab\\b", "a", "b", "c", "v", "w", "x"})
            if (const int place = names.Find(name, candidates, publisher))
                found += name + (" " + std::to_string(place)) + ", ";
        return found;
    }

    // Initialised in the order of declaration, which must stay: MakeSet needs the document, set
    // needs root, and the list needs its five entries.
    QarDocument *document = QarDocumentServices::New("QarPart"), *product = QarDocumentServices::New("QarProduct");
    const QarIParmPublisher_var root = MakeSet(document->GetLiteralsRoot()), set = MakeSet(root);
    const QarIAlias_var plate = set;
    const QarIZebParm_var a = MakeLength(*document, "a", 1), b = MakeLength(*document, "b", 1),
                          c = MakeLength(*document, "c", 1), v = QarZebUsrFactory::Current()->CreateReal("v", 1),
                          w = MakeLength(*product, "w", 1),
                          proxy = QarJuxServices::CreateProxyFromParameter(document->Root(), w);
    QarListValQarBaseUnknown_var candidates = {a, b, c, v, proxy};
    QarIParmPublisher_var publisher = root;
    QarZebCandidateNames names;

  private:
    QarIParmPublisher_var MakeSet(const QarIParmPublisher_var& above) const
    {
        const QarISpecObject_var made =
            QarStartUps::Find("ParameterSet")->Instanciate("", document->Containers().front());
        above->Append(made);
        return made;
    }
};
// Seen from the root, a and b need the alias of their set, while c lies in the root itself and v
// and w lie in no set.
constexpr const char* atFirst = "Plate\\a 1, Plate\\b 2, c 3, v 4, w 5, ";

void Delete(const LifeCycleObject_var& object) { object->remove(0); }
void Hide(const QarIZebParm_var& parameter) { parameter->SetUserAccess(QarIZebParm::ParmInvisible); }
} // namespace

TEST(CandidateNames, NoticeWhateverChanges)
{
    // Where two entries have one name, the first counts: v renamed to c leaves "c 3" and no place
    // for v, and v put in front of the list is found at 1 while w moves to 6.
    const struct {
        const char* what;
        void (*change)(Scene& s);
        const char* found;
    } changes[] = {
        {"renamed", [](Scene& s) { s.a->Rename("x"); }, "Plate\\b 2, c 3, v 4, w 5, x 1, "},
        {"renamed, volatile", [](Scene& s) { s.v->Rename("x"); }, "Plate\\a 1, Plate\\b 2, c 3, w 5, x 4, "},
        {"assigned",
         [](Scene& s) {
             *QarCast<QarZebParm>(s.v) =
                 QarZebParm(QarParmDictionary::RealType, "x", QarZeb::False, NULL_var, QarZeb::False);
         },
         "Plate\\a 1, Plate\\b 2, c 3, w 5, x 4, "},
        {"got an earlier name", [](Scene& s) { s.v->Rename("c"); }, "Plate\\a 1, Plate\\b 2, c 3, w 5, "},
        {"other role", [](Scene& s) { s.v->SetInternalRole("x"); }, "Plate\\a 1, Plate\\b 2, c 3, w 5, x 4, "},
        {"renamed elsewhere", [](Scene& s) { s.w->Rename("x"); }, "Plate\\a 1, Plate\\b 2, c 3, v 4, x 5, "},
        {"hidden", [](Scene& s) { Hide(s.c); }, "Plate\\a 1, Plate\\b 2, v 4, w 5, "},
        {"hidden, volatile", [](Scene& s) { Hide(s.v); }, "Plate\\a 1, Plate\\b 2, c 3, w 5, "},
        {"hidden elsewhere", [](Scene& s) { Hide(s.w); }, "Plate\\a 1, Plate\\b 2, c 3, v 4, "},
        {"moved", [](Scene& s) { s.root->Append(s.a); }, "Plate\\b 2, a 1, c 3, v 4, w 5, "},
        {"renamed above", [](Scene& s) { s.plate->SetAlias("Slab"); }, "Slab\\a 1, Slab\\b 2, c 3, v 4, w 5, "},
        {"other publisher", [](Scene& s) { s.publisher = s.set; }, "a 1, b 2, c 3, v 4, w 5, "},
        {"deleted", [](Scene& s) { Delete(s.c); }, "Plate\\a 1, Plate\\b 2, v 4, w 5, "},
        {"deleted above", [](Scene& s) { Delete(s.set); }, "c 3, v 4, w 5, "},
        {"closed", [](Scene& s) { Scene::Close(s.document); }, "v 4, "},

        {"left the list", [](Scene& s) { s.candidates.RemovePosition(2); }, "Plate\\a 1, c 2, v 3, w 4, "},
        {"went to the end of the list",
         [](Scene& s) {
             s.candidates.RemoveValue(s.a);
             s.candidates.Append(s.a);
         },
         "Plate\\a 5, Plate\\b 1, c 2, v 3, w 4, "},
        {"came to the front", [](Scene& s) { s.candidates.InsertAt(1, s.v); },
         "Plate\\a 2, Plate\\b 3, c 4, v 1, w 6, "},
        {"replaced", [](Scene& s) { s.candidates[3] = s.a; }, "Plate\\a 1, Plate\\b 2, v 4, w 5, "},
        {"other list in its place",
         [](Scene& s) {
             s.candidates = {s.v, s.c, s.b, s.a, s.proxy};
         },
         "Plate\\a 4, Plate\\b 3, c 2, v 1, w 5, "},
        {"shorter list",
         [](Scene& s) {
             s.candidates = {s.a, s.b};
         },
         "Plate\\a 1, Plate\\b 2, "},
    };
    for (const auto& [what, change, found] : changes) {
        Scene scene;
        // Asked before the change, so that the object has met the old state and has to notice the
        // new one.
        EXPECT_EQ(scene.Found(), atFirst);
        change(scene);
        EXPECT_EQ(scene.Found(), found) << what;
    }
}

TEST(CandidateNames, NoticeWhatIsUndoneAndDoneAgain)
{
    const struct {
        const char* what;
        void (*change)(Scene& s);
    } changes[] = {
        {"renamed", [](Scene& s) { s.a->Rename("x"); }},
        {"hidden", [](Scene& s) { Hide(s.a); }},
        {"moved", [](Scene& s) { s.root->Append(s.a); }},
        {"renamed above", [](Scene& s) { s.plate->SetAlias("Slab"); }},
        {"deleted", [](Scene& s) { Delete(s.a); }},
        {"deleted above", [](Scene& s) { Delete(s.set); }},
    };
    for (const auto& [what, change] : changes) {
        Scene scene;
        // Here the change comes before the first search, so the undo is the first thing to be
        // noticed.
        change(scene);
        const std::string changed = scene.Found();
        EXPECT_NE(changed, atFirst) << what;
        EXPECT_TRUE(scene.document->Undo());
        EXPECT_EQ(scene.Found(), atFirst) << what;
        EXPECT_TRUE(scene.document->Redo());
        EXPECT_EQ(scene.Found(), changed) << what;
    }
}

// Meanwhile the last name counts that it had.
TEST(CandidateNames, NoticeThatAnotherDocumentIsOpenedAgain)
{
    // Declared before the scene, so it outlives the documents that are closed with it.
    const TestFolder folder;
    Scene scene;
    ASSERT_EQ(QarDocumentServices::SaveAs(scene.product, folder.Path("product.qar")), S_OK);
    // After saving, so the file still has w while the open document has x.
    scene.w->Rename("x");
    Scene::Close(scene.product);
    EXPECT_EQ(scene.Found(), "Plate\\a 1, Plate\\b 2, c 3, v 4, x 5, ");
    scene.product = QarDocumentServices::Open(folder.Path("product.qar"));
    EXPECT_EQ(scene.Found(), atFirst);
}

// Whoever was given an entry can write it whenever he likes.
TEST(CandidateNames, NoticeAnEntryThatIsWrittenLater)
{
    Scene scene;
    for (QarBaseUnknown_var& candidate : scene.candidates) {
        // Asked for its reading alone. The entry is then written through the reference, without a
        // call that changes the list as a whole.
        scene.Found();
        candidate = NULL_var;
    }
    EXPECT_EQ(scene.Found(), "");
}

namespace
{
// Each new one lies where the one before was.
class InSamePlace : public QarZebParm
{
  public:
    explicit InSamePlace(const char* name)
        : QarZebParm(QarParmDictionary::RealType, name, QarZeb::False, NULL_var, QarZeb::False)
    {
    }

    // The memory is taken once and handed out each time, so just one object of the class may live
    // at a time. An answer kept by address alone would then give the name of the one before.
    static void* operator new(std::size_t size)
    {
        static void* const place = ::operator new(size);
        return place;
    }
    static void operator delete(void*) {}
};
} // namespace

TEST(CandidateNames, HoldNothing)
{
    QarZebCandidateNames names;
    for (const char* name : {"first", "second", "third"}) {
        QarListValQarBaseUnknown_var candidates = {QarMake<InSamePlace>(name)};
        EXPECT_EQ(names.Find(name, candidates, NULL_var), 1) << name;
        // A weak reference, so after RemoveAll() the parameter can live on only if the names
        // object holds it.
        const QarBaseUnknown_WR held = candidates[1];
        candidates.RemoveAll();
        EXPECT_FALSE(held.GetComponent());
    }
}

// As a host does that adds one relation after the other.
TEST(CandidateNames, AreReadOnceWhileRelationsAreMade)
{
    Scene scene;
    const auto name = [](int i) { return "p" + QarNumberText(i); };
    constexpr int count = 20;
    NotingSet::isOn = 1;
    for (int i = 0; i < count; ++i) {
        const QarIZebParm_var output = MakeLength(*scene.document, name(i).CastToCharPtr(), 0);
        scene.root->Append(output);
        scene.candidates.Append(output);
        const QarListValQarBaseUnknown_var sameEntries = scene.candidates;
        // A copy with equal entries must not cause another reading either. as_const gives both
        // pointers one type, which the braced list needs.
        for (const QarListValQarBaseUnknown_var* candidates : {&std::as_const(scene.candidates), &sameEntries}) {
            QarZebMajordomeParm majordome(candidates, QarZeb::True, scene.document->Root());
            EXPECT_TRUE(majordome.FindParameter(name(i), 0, 0));
        }
        // None of the following touches the name or path of a candidate, so the next pass should
        // read just its own new output.
        MakeSum(*scene.document, "", {scene.c}, output)->Activate();
        scene.document->CloseUndoStep();
        scene.c->Valuate(i);
    }
    NotingSet::isOn = 0;
    // The first pass notes a, b, c and p0, and each of the 19 later ones a single output: 4 + 19 =
    // 23.
    const std::size_t stored = 3 + count; // the others lie below no set
    EXPECT_EQ(NotingSet::named.size(), stored);
}
