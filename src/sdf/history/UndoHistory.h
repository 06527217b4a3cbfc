// The states of a document that its user goes back to, and forward again.
//
// A state is known by what it changed in the table of objects; the values themselves lie in the SnapshotStore, where
// the table leads to them. So a step only changes table entries, and the objects are read again when they are next
// asked for. The first state is the document's file, or for a new document what it held when the history began.
//
// A save that appends to the file keeps the states: what they refer to stays where it is, and an object counts as
// modified when the file has it in another state. After any other save the history begins anew.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "sdf/doc/Document.h"
#include "sdf/history/SnapshotStore.h"

namespace qox::SDF {

class ObjParser;

struct SnapshotId {
  uint32_t hash = 0;
  int32_t index = -2;  // -2: no state
};

// What a step did: from which state to which.
struct SnapshotTransition {
  SnapshotId current, previous;
  bool is_ok = true;
  bool is_null = false;  // nothing changed
};

class iRemovalEventListener {
public:
  virtual ~iRemovalEventListener() = default;
  virtual void OnRemoval(SnapshotId state) = 0;  // it can't be reached any more
};

class UndoHistory final : public DocPart, public iRecordedStates {
public:
  explicit UndoHistory(Document& doc);
  ~UndoHistory() override;

  SnapshotTransition TakeSnapshot();
  SnapshotTransition Undo();  // what was not recorded yet is given up
  SnapshotTransition Redo();
  void GiveUpChanges();  // since the last snapshot. What was undone can still be redone
  bool CanUndo() const noexcept { return SkipUpkeep(m_current) >= 1; }
  bool CanRedo() const;
  SnapshotId GetCurrent() const { return FindVisible(m_current); }
  SnapshotId GetNextUndo() const;
  SnapshotId GetNextRedo() const;

  void AddRemovalEventListener(iRemovalEventListener& listener) { m_listeners.push_back(&listener); }
  void RemoveRemovalEventListener(iRemovalEventListener& listener) { std::erase(m_listeners, &listener); }
  uint64_t MemoryUsage() const;

  // For saves. Before one that appends to the file, everything must be part of a state; the user doesn't see this one.
  void BeforeSave(SaveStep step) override;
  void OnIncrementalSave(const std::vector<bool>& unused);  // by number: new objects that it left out
  void OnFullSave();
  bool IsNew(uint32_t number) const;  // the file doesn't have the object
  // The value was completed in the file. What was before can't come back.
  void OnSigned(const Indirect& signature);

  void OnFound(const Indirect& object) override;
  iObjLoader& GetLoader() noexcept override;
  std::unique_ptr<Filters::Filter> CreateReader() const override { return m_store->CreateReader(); }

  bool HasChanges() const;  // since the last snapshot
  // A save has recorded some that nobody took a snapshot of.
  bool HasUnnamedChanges() const noexcept { return m_snapshots[SkipUpkeep(m_current)].is_hidden; }

  static constexpr int kOwnChangesUndone = 2;
  int collaboration_mode = 3;  // of those who work on the document together; 3: nobody does

private:
  // Of an entry in the table of objects.
  struct EntryState {
    uint64_t location = 0;
    uint32_t generation = 0;
    uint8_t kind = 0;  // Indirect::State or kAbsent
    bool operator==(const EntryState&) const = default;
  };
  static constexpr uint8_t kAbsent = 3;
  struct Change {
    uint32_t number;
    EntryState before, after;
  };
  struct Snapshot {
    SnapshotId id;
    bool is_hidden = false;
    bool is_upkeep = false;  // a hidden one, with nothing but what a save did by itself: an undo goes past it
    std::vector<Change> changes{};
    std::shared_ptr<const std::string> trailer;
    size_t first_new = 0;                     // number: the objects from there on came with this state
    uint64_t image_end = 0;                   // in the store
    std::vector<Indirect*> undone_objects{};  // new ones, while the document is in an earlier state
  };
  class FileKeys;

  static EntryState StateOf(const Indirect* entry);
  void Begin();
  Snapshot Record();
  std::vector<uint32_t> FindChanged() const;
  void Add(Snapshot snapshot);
  SnapshotId FindVisible(int32_t index) const;  // at the index or below
  int32_t SkipUpkeep(int32_t index) const noexcept {
    while (m_snapshots[index].is_upkeep) --index;  // the first one is none
    return index;
  }
  void StepBack();
  void StepForward();
  void Put(uint32_t number, const EntryState& state);
  void PutTrailer(const Snapshot& snapshot);
  bool IsInFile(uint32_t number, const EntryState& state);
  void RemoveLast();
  void RemoveAfter(int32_t index);

  Document& m_doc;
  std::shared_ptr<SnapshotStore> m_store = std::make_shared<SnapshotStore>();
  std::unique_ptr<Filters::Filter> m_reader;
  std::unique_ptr<ObjParser> m_loader;
  std::vector<Snapshot> m_snapshots;
  int32_t m_current = 0;
  bool m_had_changes = false;  // when the last save began
  uint32_t m_last_hash = 0;
  std::vector<EntryState> m_table;                         // of the current state, by object number
  std::unordered_map<uint32_t, EntryState> m_file_states;  // where the file differs from it
  std::shared_ptr<const std::string> m_file_trailer;
  size_t m_file_size = 0;  // in objects
  std::vector<iRemovalEventListener*> m_listeners;
};

}  // namespace qox::SDF
