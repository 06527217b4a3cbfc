// Undo and redo, judged by what is saved afterwards.
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/history/UndoManager.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/test/SavedDocument.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

// Documents are compared by their text after a save that leaves out unreachable objects and a pass
// through qpdf. Two of them match if their content does, however their objects were numbered on
// the way.
class HistoryTest : public SavedDocument {
protected:
  // Each changes something old, adds something new and frees what the one before added.
  static void Change(Document& doc, const std::string& title) {
    SetTitle(doc, title);
    Obj* info = (*doc.xref.GetEntry(0))->FindObj(N::Info);
    // The first call finds no Extra and frees nothing. The cast relies on this method being the
    // one that stores the entry, as an indirect stream.
    if (Obj* old = info->FindObj("Extra")) doc.FreeObj(static_cast<Indirect&>(*old));
    info->PutCopy("Extra", *doc.CreateIndirectStream(title.data(), title.size(), nullptr));
    (*doc.xref.GetEntry(0))->PutString("Note", title);
    Obj* page = ListPages(doc)[0];
    // "one" gives 270, "three" and "fifth" both 450, so the rotation changes between the first two
    // states and stays the same between the last two.
    page->PutNumber(N::Rotate, static_cast<double>(title.size() * 90));
  }
  static std::string Extra(Document& doc) {
    auto data = (*doc.xref.GetEntry(0))->FindObj(N::Info)->FindObj("Extra")->GetDecodedStream();
    return std::string(reinterpret_cast<const char*>(data->Begin()), data->Size());
  }
  // Whole, in a form that doesn't depend on the numbers of the objects.
  std::string Saved(Document& doc, const std::string& options = "") const {
    const auto saved = SaveToBuffer(doc, e_prune_unreachable, "%PDF-1.7");
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // qpdf reads it.
    std::ofstream(m_folder / "s.pdf", std::ios::binary)
        .write(reinterpret_cast<const char*>(saved.data()), static_cast<std::streamsize>(saved.size()));
    EXPECT_EQ(Shell("timeout 60 qpdf --qdf --static-id --no-original-object-ids " + options + " s.pdf q.pdf"), 0)
        << Contents("log");
    return Contents("q.pdf");
  }
};

}  // namespace

// Runs on a plain file, on one with object streams and on an encrypted one, as their objects are
// read in different ways.
TEST_F(HistoryTest, TheDocumentIsAsItWas) {
  for (const char* file : {"a.pdf", "packed.pdf", "secret.pdf"}) {
    Shell("qpdf --object-streams=generate a.pdf packed.pdf; qpdf --encrypt u o 256 -- a.pdf secret.pdf");
    const auto open = [&] {
      const RefPtr<Document> doc = Open(Path(file));
      InitStdSecurityHandler(*doc, StringRef("u"));
      return doc;
    };
    // What each state should look like, made without a history: every title is applied to a fresh
    // copy. A state reached by undo or redo thus must not show traces of the others.
    std::vector<std::string> states;
    for (const char* title : {"one", "three", "fifth"}) {
      const RefPtr<Document> copy = open();
      Change(*copy, title);
      states.push_back(Saved(*copy, "--password=u --decrypt"));
    }

    // If the states looked alike, the comparison at the end would prove nothing.
    ASSERT_NE(states[0], states[1]);

    // The number of the state to end at. For 1 there are three steps back, three forward and then
    // two back, which leaves "one" and states[0].
    for (int kept = 1; kept <= 3; ++kept) {
      const RefPtr<Document> doc = open();
      const auto history = MakeRef<UndoManager>(doc);
      const uint64_t size = doc->xref.GetSize();
      for (const char* title : {"one", "three", "fifth"}) {
        Change(*doc, title);
        EXPECT_TRUE(history->TakeSnapshot()->IsOk());
      }
      for (int i = 0; i < 3; ++i) EXPECT_TRUE(history->Undo()->IsOk());
      EXPECT_FALSE(history->CanUndo());
      // The objects that the changes added are gone from the table, not just unreachable, and the
      // document counts as unmodified again.
      EXPECT_EQ(doc->xref.GetSize(), size);
      EXPECT_FALSE(doc->xref.IsModified());
      EXPECT_EQ(Title(*doc), "first");
      for (int i = 0; i < 3; ++i) EXPECT_TRUE(history->Redo()->IsOk());
      for (int i = kept; i < 3; ++i) history->Undo();
      EXPECT_EQ(Saved(*doc, "--password=u --decrypt"), states[kept - 1]) << file << kept;
    }
  }
}

TEST_F(HistoryTest, StatesOutliveSavesThatAppend) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  Change(*doc, "before");  // the history begins with the file, not with this
  const auto history = MakeRef<UndoManager>(doc);
  history->TakeSnapshot();
  Change(*doc, "second");
  history->TakeSnapshot();
  // Appends to the file that the document was opened from, then checks both that file and the open
  // document, which must go on with the same title.
  const auto save = [&](const std::string& title) {
    SaveToPath(*doc, Path("a.pdf"), e_incremental, "");
    EXPECT_FALSE(doc->xref.IsModified());
    ExpectSound("a.pdf", title);
    EXPECT_EQ(Title(*doc), title);
  };
  save("second");
  // The file already says "second", so the next save has to append the older values behind the
  // newer ones. Merely dropping the changes in memory would not bring them back.
  history->Undo();
  save("before");
  EXPECT_EQ(Extra(*Open(Path("a.pdf"))), "before");
  // Goes behind the change that was made before the history existed, to the file as it was opened.
  history->Undo();
  save("first");
  history->Redo();
  history->Redo();
  save("second");
  EXPECT_EQ(Extra(*Open(Path("a.pdf"))), "second");

  Change(*doc, "unrecorded");
  save("unrecorded");
  // There was no snapshot of this change, yet it is in the file by now. Undo still leads to the
  // last recorded state.
  history->Undo();
  save("second");
  // A save without the flag for appending writes the file anew, and the recorded states end with
  // it.
  SaveToPath(*doc, Path("a.pdf"), e_prune_unreachable, "%PDF-1.7");
  EXPECT_FALSE(history->CanUndo());
  ExpectSound("a.pdf", "second");
}

TEST_F(HistoryTest, TellsWhatAStepDid) {
  const RefPtr<Document> doc = MakeDocument();
  const auto history = MakeRef<UndoManager>(doc);
  // With nothing to go back to, the answers are objects that say so, not null pointers. A snapshot
  // without a change gives such an empty step too.
  EXPECT_FALSE(history->GetNextUndoSnapshot()->IsValid());
  EXPECT_TRUE(history->Undo()->IsNullTransition());
  EXPECT_TRUE(history->TakeSnapshot()->IsNullTransition());

  Change(*doc, "one");
  const auto taken = history->TakeSnapshot();
  EXPECT_FALSE(taken->IsNullTransition());
  const auto next = history->GetNextUndoSnapshot();
  // A snapshot, the look ahead and the undo itself must name the same state, so that a caller can
  // find its own data for it again.
  EXPECT_TRUE(next->Equals(*taken->PreviousState()));
  EXPECT_TRUE(history->Undo()->CurrentState()->Equals(*next));
  EXPECT_TRUE(history->GetNextRedoSnapshot()->Equals(*taken->CurrentState()));
  EXPECT_TRUE(history->Redo()->CurrentState()->Equals(*taken->CurrentState()));

  // What was not recorded goes, and can't come back.
  Change(*doc, "two");
  EXPECT_FALSE(history->GetNextRedoSnapshot()->IsValid());
  const auto undone = history->Undo();
  EXPECT_TRUE(undone->CurrentState()->Equals(*taken->CurrentState()));
  // The state that was left never had a snapshot, so there is nothing to name and nothing to redo.
  EXPECT_FALSE(undone->PreviousState()->IsValid());
  EXPECT_EQ(Title(*doc), "one");
  EXPECT_FALSE(history->CanRedo());
}

TEST_F(HistoryTest, BeginsAnewWhenASaveShrinksTheFile) {
  Shell("qpdf --object-streams=generate a.pdf packed.pdf");
  // The long title stays in the file after the short one is appended. That leaves some 50000 bytes
  // that nothing reaches, and the save below drops them.
  for (const std::string& title : {std::string(50000, 'x'), std::string("short")}) {
    const RefPtr<Document> doc = Open(Path("packed.pdf"));
    SetTitle(*doc, title);
    SaveToPath(*doc, Path("packed.pdf"), e_incremental, "");
  }
  const RefPtr<Document> doc = Open(Path("packed.pdf"));
  const auto history = MakeRef<UndoManager>(doc);
  SaveToBuffer(*doc, e_prune_unreachable, "%PDF-1.7");
  SetTitle(*doc, "new");
  EXPECT_TRUE(history->Undo()->IsOk());
  // The step back ends at what the smaller file holds, not at an earlier title.
  EXPECT_EQ(Title(*doc), "short");
}

// A state that can't be recorded must not cost the one before it.
TEST_F(HistoryTest, StopsWhereNothingCanBeRecorded) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  const auto history = MakeRef<UndoManager>(doc);
  Change(*doc, "one");
  history->TakeSnapshot();
  Change(*doc, "two");
  // Makes the next snapshot fail, with "one" recorded and "two" not.
  doc->Part<SaveState>().has_removed_content = true;
  EXPECT_FALSE(history->TakeSnapshot()->IsOk());
  // Going back would lose "two" for good, so undo refuses and leaves the document as it is.
  EXPECT_FALSE(history->Undo()->IsOk());
  EXPECT_EQ(Title(*doc), "two");
}

TEST_F(HistoryTest, LargeStatesMoveToDisk) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  UndoHistory& history = doc->Part<UndoHistory>();
  for (char c : {'a', 'b', 'c', 'd', 'e'}) {
    // Each change puts 10 MiB of text into the title, the note and the extra stream.
    Change(*doc, std::string(10 << 20, c));
    ASSERT_TRUE(history.TakeSnapshot().is_ok);
  }
  // One MiB above the limit is allowed, far less than a single one of these texts.
  EXPECT_LT(history.MemoryUsage(), SnapshotStore::kMostMemory + (1 << 20));
  // "e" is the current state, so the four steps back start with "d". They must give the full text
  // even where a state has left memory.
  for (char c : {'d', 'c', 'b', 'a'}) {
    history.Undo();
    EXPECT_EQ(Title(*doc), std::string(10 << 20, c));
  }
}

}  // namespace qox::SDF
