// The history of a document for callers outside the library: counted objects, each good for itself.
#pragma once

#include "sdf/doc/Document.h"
#include "sdf/history/UndoHistory.h"

namespace qox::SDF {

class DocSnapshot : public RefCountedObject {
public:
  explicit DocSnapshot(SnapshotId id) noexcept : m_id(id) {}
  const char* GetTypeName() const noexcept override { return "DocSnapshot"; }

  uint32_t GetHash() const noexcept { return m_id.hash; }
  bool IsValid() const noexcept { return m_id.index != -2; }  // it stands for a state
  bool Equals(const DocSnapshot& other) const noexcept { return m_id.hash == other.m_id.hash; }

private:
  SnapshotId m_id;
};

class ResultSnapshot : public RefCountedObject {
public:
  explicit ResultSnapshot(const SnapshotTransition& transition) noexcept : m_transition(transition) {}
  const char* GetTypeName() const noexcept override { return "ResultSnapshot"; }

  RefPtr<DocSnapshot> CurrentState() const { return MakeRef<DocSnapshot>(m_transition.current); }
  RefPtr<DocSnapshot> PreviousState() const { return MakeRef<DocSnapshot>(m_transition.previous); }
  bool IsOk() const noexcept { return m_transition.is_ok; }
  bool IsNullTransition() const noexcept { return m_transition.is_null; }

private:
  SnapshotTransition m_transition;
};

class UndoManager : public RefCountedObject {
public:
  explicit UndoManager(RefPtr<Document> doc) : m_doc(std::move(doc)), m_history(Begin(*m_doc)) {}
  const char* GetTypeName() const noexcept override { return "UndoManager"; }

  // Discards nothing, as callers have come to rely on, and returns a snapshot that stands for no state.
  RefPtr<DocSnapshot> DiscardAllSnapshots() { return MakeRef<DocSnapshot>(SnapshotId{}); }
  RefPtr<ResultSnapshot> Undo() { return MakeRef<ResultSnapshot>(m_history.Undo()); }
  bool CanUndo() const { return m_history.CanUndo(); }
  RefPtr<DocSnapshot> GetNextUndoSnapshot() const { return MakeRef<DocSnapshot>(m_history.GetNextUndo()); }
  RefPtr<ResultSnapshot> Redo() { return MakeRef<ResultSnapshot>(m_history.Redo()); }
  bool CanRedo() const { return m_history.CanRedo(); }
  RefPtr<DocSnapshot> GetNextRedoSnapshot() const { return MakeRef<DocSnapshot>(m_history.GetNextRedo()); }
  RefPtr<ResultSnapshot> TakeSnapshot() { return MakeRef<ResultSnapshot>(m_history.TakeSnapshot()); }

  // The first state of a document without a sound file is the one that it is in. Who comes back to it must find whole
  // fonts there: those that wait for a save would then miss it.
  static UndoHistory& Begin(Document& doc) {
    if (!doc.FindPart<UndoHistory>() && (!doc.source || doc.has_repaired_xref)) doc.parts.BeforeSave(SaveStep::fonts);
    return doc.Part<UndoHistory>();
  }

private:
  RefPtr<Document> m_doc;
  UndoHistory& m_history;
};

}  // namespace qox::SDF
