// What the parts of a document hear of it, and when.
#include "sdf/doc/Document.h"
#include "sdf/history/UndoManager.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/test/SavedDocument.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

// The parts note what they hear in one string, and the test compares it as a whole, so the order
// counts as much as the calls.
class DocPartTest : public SavedDocument {
protected:
  // Static because a part gets nothing but the document when it is made, and because the last
  // words come when the document closes.
  static inline std::string heard;

  struct Listener : DocPart {
    explicit Listener(Document& impl) : doc(impl) {}
    // The root must still be readable at this point: parts close before the objects go.
    ~Listener() override { heard += doc.GetRoot()->IsDict() ? "younger closed, " : "too late"; }
    void BeforeSave(SaveStep step) override { heard += std::to_string(static_cast<int>(step)); }
    // By now the save must have cleared the marks of modification.
    void Reopened() override { heard += IsModified(doc) ? "too early" : " reopened, "; }
    void Restored() override { heard += "restored, "; }
    Document& doc;
  };
  // Keeps its steps to itself, so the digits in the string come from the listener alone.
  struct Older : DocPart {
    explicit Older(Document&) {}
    ~Older() override { heard += "older closed"; }
    void BeforeSave(SaveStep step) override { steps.push_back(step); }
    std::vector<SaveStep> steps;
  };
};

TEST_F(DocPartTest, HearsOfSavesUndoAndTheEnd) {
  heard.clear();
  {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    Document& impl = *doc;
    EXPECT_EQ(impl.FindPart<Listener>(), nullptr);
    // Made first and therefore closed last.
    impl.Part<Older>();
    const Listener& made = impl.Part<Listener>();
    EXPECT_EQ(&made, impl.FindPart<Listener>());
    SetTitle(*doc, "whole");
    SaveToPath(impl, Path("b.pdf"), 0, "%PDF-1.7");
    SetTitle(*doc, "update");
    // Appending adds step 4 to the 0123 of a whole save. The snapshot further down gives 123 and
    // reopens nothing.
    SaveToPath(impl, Path("b.pdf"), e_incremental, "%PDF-1.7");
    impl.Part<UndoHistory>();
    SetTitle(*doc, "undone");
    impl.Part<UndoHistory>().TakeSnapshot();
    impl.Part<UndoHistory>().Undo();
    impl.Part<UndoHistory>().Redo();
  }
  // A snapshot is completed as a save is.
  EXPECT_EQ(heard, "0123 reopened, 01234 reopened, 123restored, restored, younger closed, older closed");
}

// Nobody could finish the fonts of the first state later.
TEST_F(DocPartTest, FinishesFontsBeforeANewDocumentGetsAHistory) {
  const auto doc = MakeRef<Document>();
  const Older& part = doc->Part<Older>();
  // The second manager must not start the step again, so one entry is expected for two rounds.
  for (int i = 0; i < 2; ++i) MakeRef<UndoManager>(doc);
  EXPECT_EQ(part.steps, std::vector{SaveStep::fonts});
}

}  // namespace
}  // namespace qox::SDF
