#include "sdf/history/UndoHistory.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/read/ObjParser.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/SaveJournal.h"
#include "sdf/write/ObjectWriting.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

// Without the data of a trailer that is a cross-reference stream: they tell of its file alone.
std::shared_ptr<const std::string> WriteTrailer(Document& doc) {
  const InTheOpen open(doc, true);
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter out(text);
  const Obj* trailer = (*doc.xref.GetEntry(0))->GetDirect();
  if (trailer->IsStream()) trailer = &static_cast<const FileStream*>(trailer)->GetStreamDict();
  trailer->Write(out);
  out.Flush();
  return std::make_shared<const std::string>(reinterpret_cast<const char*>(text.GetBuffer()), text.Count());
}

}  // namespace

// What is recorded is read back with the keys of the document's file.
class UndoHistory::FileKeys {
public:
  explicit FileKeys(CryptState& crypt) : m_crypt(crypt), m_writing(std::move(crypt.writing)) {
    if (!crypt.loaded) return;
    crypt.writing = crypt.loaded->Clone();
    crypt.writing->SetModified(false);
  }
  ~FileKeys() { m_crypt.writing = std::move(m_writing); }

private:
  CryptState& m_crypt;
  std::unique_ptr<SecurityHandler> m_writing;
};

UndoHistory::UndoHistory(Document& doc) : m_doc(doc) {
  m_reader = m_store->CreateReader();
  m_loader = std::make_unique<ObjParser>(doc, *m_reader);
  Begin();
  doc.states = this;
}

// With the document's file. The document may have changed since that was read: then it is read once more. Without a
// sound file, with the document as it is.
void UndoHistory::Begin() {
  const bool has_file = m_doc.source && !m_doc.has_repaired_xref;
  const RefPtr<Document> opened = has_file && m_doc.xref.HasChanges() ? MakeRef<Document>(m_doc.OpenAt(0)) : nullptr;
  Document& base = opened ? *opened : m_doc;
  for (const Indirect* entry : base.xref) m_table.push_back(StateOf(entry));
  m_file_size = m_table.size();
  Snapshot first =
      has_file ? Snapshot{.id = {}, .trailer = WriteTrailer(base), .image_end = m_store->GetEnd()} : Record();
  m_file_trailer = has_file || !m_doc.GetObj(0)->IsDirty() ? first.trailer : nullptr;
  first.changes.clear();
  Add(std::move(first));
}

UndoHistory::~UndoHistory() {
  m_doc.states = nullptr;
  m_listeners.clear();
  while (!m_snapshots.empty()) RemoveLast();
}

iObjLoader& UndoHistory::GetLoader() noexcept { return *m_loader; }

UndoHistory::EntryState UndoHistory::StateOf(const Indirect* entry) {
  return entry ? EntryState{entry->GetLocation(), entry->GetGeneration(), entry->GetState()} : EntryState{};
}

bool UndoHistory::HasChanges() const { return IsFullSaveRequired(m_doc) || m_doc.xref.HasChanges(); }

std::vector<uint32_t> UndoHistory::FindChanged() const {
  std::vector<uint32_t> numbers;
  for (const Indirect* entry : m_doc.xref.ModifiedEntries())
    if (entry->HasFlag(Indirect::e_changed) && entry->GetNumber() && entry->GetNumber() < m_table.size())
      numbers.push_back(entry->GetNumber());
  std::ranges::sort(numbers);
  for (size_t number = m_table.size(); number < m_doc.xref.GetSize(); ++number)
    numbers.push_back(static_cast<uint32_t>(number));
  return numbers;
}

// Nothing changes before all is written.
UndoHistory::Snapshot UndoHistory::Record() {
  const uint64_t start = m_store->GetEnd();
  Snapshot snapshot{.id = {}, .trailer = nullptr, .first_new = m_table.size()};
  Filters::MemoryFilter image(16384, false);
  Filters::FilterWriter out(image);
  SaveJournal journal;
  NumberTextLookup number_texts(m_doc);
  const WriteContext context{&number_texts, &journal};
  {
    const FileKeys keys(m_doc.crypt);
    const Indirect* encrypt_dict = FindEncryptDict(m_doc);
    for (const uint32_t number : FindChanged()) {
      Indirect* entry = *m_doc.xref.GetEntry(number);
      EntryState state = StateOf(entry);
      if (state.kind != Indirect::e_free) {
        state = {start + out.Tell(), entry->GetGenNum(), Indirect::e_in_use};
        const InTheOpen open(m_doc, entry == encrypt_dict);
        WriteIndirectObject(out, {number, entry->GetGenNum()}, ReadOrNull(*entry), &context);
      }
      snapshot.changes.push_back(
          {number, number < m_table.size() ? m_table[number] : EntryState{0, 0, kAbsent}, state});
    }
  }
  out.Flush();
  snapshot.trailer = WriteTrailer(m_doc);
  m_table.resize(m_doc.xref.GetSize(), {0, 0, kAbsent});
  image.SetAsInputFilter();
  m_store->Append(image, image.GetTotalSize());
  snapshot.image_end = m_store->GetEnd();

  journal.Commit(start);
  for (const auto& [number, before, after] : snapshot.changes) {
    IsInFile(number, after);
    m_table[number] = after;
    Indirect* entry = *m_doc.xref.GetEntry(number);
    if (!entry) continue;
    entry->SetState(static_cast<Indirect::State>(after.kind));
    entry->SetLocation(after.location);
    entry->SetGeneration(after.generation);
    entry->SetFlag(Indirect::e_changed, false);
  }
  (*m_doc.xref.GetEntry(0))->SetFlag(Indirect::e_changed, false);
  return snapshot;
}

void UndoHistory::Add(Snapshot snapshot) {
  snapshot.id = {++m_last_hash, static_cast<int32_t>(m_snapshots.size())};
  m_snapshots.push_back(std::move(snapshot));
  m_current = m_snapshots.back().id.index;
}

SnapshotTransition UndoHistory::TakeSnapshot() {
  RemoveAfter(m_current);
  const SnapshotId previous = FindVisible(m_current);
  if (HasChanges()) {
    try {
      QOX_REQUIRE(!IsFullSaveRequired(m_doc), "cannot perform incremental save");
      PrepareForSave(m_doc);
      Add(Record());
      return {m_snapshots.back().id, previous};
    } catch (const std::exception&) {
      return {previous, previous, false};
    }
  }
  Snapshot& last = m_snapshots.back();
  if (last.is_hidden) {
    last.is_hidden = last.is_upkeep = false;
    last.id.hash = ++m_last_hash;
  } else {
    Add({.id = {}, .trailer = last.trailer, .first_new = m_table.size(), .image_end = last.image_end});
  }
  return {m_snapshots.back().id, previous, true, true};
}

SnapshotTransition UndoHistory::Undo() {
  const bool was_changed = HasChanges();
  if (was_changed)
    if (const SnapshotTransition taken = TakeSnapshot(); !taken.is_ok) return taken;
  if (!CanUndo()) return {m_snapshots[0].id, m_snapshots[0].id, true, true};
  while (m_snapshots[m_current].is_upkeep) StepBack();
  const bool was_recorded = !was_changed && !m_snapshots[m_current].is_hidden;
  const SnapshotId left = was_recorded ? m_snapshots[m_current].id : SnapshotId{};
  do StepBack();
  while (m_snapshots[m_current].is_hidden);
  if (was_changed) RemoveAfter(m_current);
  while (m_snapshots.back().is_hidden) RemoveLast();
  m_doc.parts.Restored();
  return {m_snapshots[m_current].id, left};
}

void UndoHistory::GiveUpChanges() {
  if (!HasChanges()) return;
  const std::vector<uint32_t> changed = FindChanged();
  for (Indirect* const added : m_doc.xref.CutBack(m_table.size())) m_doc.xref.Retire(added);
  for (const uint32_t number : changed)
    if (number < m_table.size()) Put(number, EntryState(m_table[number]));
  PutTrailer(m_snapshots[m_current]);
  m_doc.parts.Restored();
}

SnapshotTransition UndoHistory::Redo() {
  const SnapshotId left = FindVisible(m_current);
  if (!CanRedo()) return {left, left, true, true};
  do StepForward();
  while (m_snapshots[m_current].is_hidden);
  m_doc.parts.Restored();
  return {m_snapshots[m_current].id, left};
}

// Where others change the document, too, a redo comes back to what they have made of it: see ReviewManager.
bool UndoHistory::CanRedo() const {
  return m_current + 1u < m_snapshots.size() && (collaboration_mode == kOwnChangesUndone || !HasChanges());
}

SnapshotId UndoHistory::FindVisible(int32_t index) const {
  while (m_snapshots[index].is_hidden) --index;  // the first one is not
  return m_snapshots[index].id;
}

SnapshotId UndoHistory::GetNextUndo() const {
  if (!CanUndo()) return {};
  return FindVisible(HasChanges() ? m_current : SkipUpkeep(m_current) - 1);
}

SnapshotId UndoHistory::GetNextRedo() const {
  if (!CanRedo()) return {};
  int32_t index = m_current + 1;
  while (m_snapshots[index].is_hidden) ++index;  // the last one is not
  return m_snapshots[index].id;
}

// Objects that came with the state leave the table, unless the file has them: there they become free.
void UndoHistory::StepBack() {
  Snapshot& undone = m_snapshots[m_current--];
  const size_t new_size = std::max(undone.first_new, m_file_size);
  for (const Change& change : undone.changes) {
    if (change.number >= new_size) break;
    Put(change.number, change.before.kind == kAbsent ? EntryState{} : change.before);
  }
  if (new_size < m_table.size()) {
    undone.undone_objects = m_doc.xref.CutBack(new_size);
    for (size_t number = new_size; number < m_table.size(); ++number)
      m_file_states.erase(static_cast<uint32_t>(number));
    m_table.resize(new_size);
  }
  PutTrailer(m_snapshots[m_current]);
}

void UndoHistory::StepForward() {
  Snapshot& redone = m_snapshots[++m_current];
  for (Indirect* object : redone.undone_objects) m_doc.xref.PushBack(object);
  redone.undone_objects.clear();
  m_table.resize(m_doc.xref.GetSize(), {0, 0, kAbsent});
  for (const Change& change : redone.changes) Put(change.number, change.after);
  PutTrailer(redone);
}

void UndoHistory::Put(uint32_t number, const EntryState& state) {
  const bool is_in_file = IsInFile(number, state);
  m_table[number] = state;
  Indirect* entry = *m_doc.xref.GetEntry(number);
  if (!entry) return;
  entry->UnloadDirect();
  entry->SetDirty(true);  // tells the caches
  entry->SetState(static_cast<Indirect::State>(state.kind));
  entry->SetLocation(state.location);
  entry->SetGeneration(state.generation);
  entry->SetFlag(Indirect::e_dirty, !is_in_file);
  entry->SetFlag(Indirect::e_changed, false);
}

void UndoHistory::PutTrailer(const Snapshot& snapshot) {
  Indirect& entry = **m_doc.xref.GetEntry(0);
  const std::string& text = *snapshot.trailer;
  Filters::ExtBufInputFilter source(StringRef(text).Bytes(), text.size());
  ObjParser parser(m_doc, source);
  parser.GetObj();
  ObjHolder trailer(parser.m_operand_stack.TakeAt(0));
  entry.SetDirect(trailer.get());
  trailer.release();
  entry.SetLocation(0);  // free objects are linked anew by a save
  entry.SetDirty(true);
  entry.SetFlag(Indirect::e_dirty, !m_file_trailer || text != *m_file_trailer);
  entry.SetFlag(Indirect::e_changed, false);
}

// To be asked before the table takes over the state.
bool UndoHistory::IsInFile(uint32_t number, const EntryState& state) {
  const auto file_state = m_file_states.try_emplace(number, m_table[number]).first;
  if (file_state->second != state) return false;
  m_file_states.erase(file_state);
  return true;
}

void UndoHistory::RemoveLast() {
  const Snapshot last = std::move(m_snapshots.back());
  m_snapshots.pop_back();
  for (Indirect* object : last.undone_objects) m_doc.xref.Retire(object);
  for (iRemovalEventListener* listener : m_listeners) listener->OnRemoval(last.id);
}

void UndoHistory::RemoveAfter(int32_t index) {
  while (m_snapshots.size() > index + 1u) RemoveLast();
  m_store->CutBack(m_snapshots.back().image_end);
}

void UndoHistory::BeforeSave(SaveStep step) {
  if (step == SaveStep::signature) m_had_changes = HasChanges();
  if (step != SaveStep::history || !m_doc.xref.HasChanges()) return;
  RemoveAfter(m_current);
  Add(Record());
  m_snapshots.back().is_hidden = true;
  m_snapshots.back().is_upkeep = !m_had_changes;
}

bool UndoHistory::IsNew(uint32_t number) const {
  const auto in_file = m_file_states.find(number);
  return in_file != m_file_states.end() &&
         (in_file->second.kind == Indirect::e_free || in_file->second.kind == kAbsent);
}

void UndoHistory::OnIncrementalSave(const std::vector<bool>& unused) {
  m_file_states.clear();
  for (uint32_t number = 0; number < unused.size(); ++number)
    if (unused[number]) m_file_states.emplace(number, EntryState{});
  m_file_trailer = m_snapshots[m_current].trailer;
  m_file_size = m_table.size();
}

void UndoHistory::OnFullSave() {
  while (!m_snapshots.empty()) RemoveLast();
  m_store->CutBack(SnapshotStore::kStart);
  m_table.clear();
  m_file_states.clear();
  Begin();
}

void UndoHistory::OnFound(const Indirect& object) {
  if (object.GetNumber() < m_table.size()) m_table[object.GetNumber()] = StateOf(&object);
}

void UndoHistory::OnSigned(const Indirect& signature) {
  const std::shared_ptr<const std::string> trailer = m_snapshots[m_current].trailer;
  while (!m_snapshots.empty()) RemoveLast();
  m_table[signature.GetNumber()] = StateOf(&signature);
  m_file_states.erase(signature.GetNumber());
  Add({.id = {}, .trailer = trailer, .first_new = m_table.size(), .image_end = m_store->GetEnd()});
}

uint64_t UndoHistory::MemoryUsage() const {
  uint64_t size = m_store->GetMemoryUsage() + m_table.size() * sizeof(EntryState);
  for (const Snapshot& snapshot : m_snapshots) size += sizeof snapshot + snapshot.changes.size() * sizeof(Change);
  return size;
}

}  // namespace qox::SDF
