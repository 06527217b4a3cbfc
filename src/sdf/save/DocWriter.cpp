#include "sdf/save/DocWriter.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTreeRepair.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/linear/LinearWriter.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/Visitors.h"
#include "sdf/read/ObjParser.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/save/SavedFile.h"
#include "sdf/save/SignatureManager.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/write/ObjectWriting.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

class ReachableObjects final : public ReferenceFollower {
public:
  explicit ReachableObjects(size_t size) : m_seen(size) {}
  std::vector<bool>& Seen() { return m_seen; }

protected:
  bool Enter(Indirect& object) override {
    const uint32_t number = object.GetNumber();
    if (number >= m_seen.size() || m_seen[number] || (object.IsFree() && number)) return false;
    return m_seen[number] = true;
  }
  void VisitValue(Indirect& object) override {
    try {
      ReferenceFollower::VisitValue(object);
    } catch (const Common::Exception&) {  // what can't be read leads nowhere
    }
  }

private:
  std::vector<bool> m_seen;
};

// Finds the new objects that others refer to. None stays in memory that wasn't there.
class NewObjectSearch final : public ReferenceFollower {
public:
  explicit NewObjectSearch(std::vector<bool>& unused) : m_unused(unused) {}
  void SearchFrom(Indirect& object) {
    m_unused[object.GetNumber()] = true;
    VisitIndirect(object);
  }

protected:
  bool Enter(Indirect& object) override {
    const uint32_t number = object.GetNumber();
    if (number >= m_unused.size() || !m_unused[number]) return false;
    m_unused[number] = false;
    return true;
  }
  void VisitValue(Indirect& object) override {
    const bool was_loaded = object.Loaded();
    const_cast<Obj&>(ReadOrNull(object)).Accept(*this);
    if (!was_loaded) object.UnloadDirect();
  }

private:
  std::vector<bool>& m_unused;
};

// Signatures hold only where they were signed. What can't be found any more is written as null.
bool StaysInPlace(Indirect& object) {
  return !object.HasFlag(Indirect::e_dirty) && object.GetState() == Indirect::e_in_use && !ReadOrNull(object).IsNull();
}

// The trailer may refer to numbers behind the last one of the file. Once others come behind them, programs miss these
// objects there and take the file for damaged.
std::vector<uint32_t> FindMissingBehindFile(Document& doc) {
  std::vector<uint32_t> missing;
  const Obj* const size = FindNumber(doc.GetObj(0), N::Size);
  const auto first = size ? static_cast<uint64_t>(std::clamp(size->GetNumber(), 1., 1. * UINT32_MAX)) : UINT32_MAX;
  for (uint64_t number = first; number < doc.xref.GetSize(); ++number) {
    const Indirect* const entry = *doc.xref.GetEntry(number);
    if (entry && entry->GetState() == Indirect::e_free && entry->GetLocation() == Indirect::kNotLocated)
      missing.push_back(static_cast<uint32_t>(number));
  }
  return missing;
}

}  // namespace

DocWriter::DocWriter(Document& doc, Filters::Filter& out, uint32_t flags)
    : m_doc(doc), m_output(out), m_out(out), m_flags(flags) {
  // Other readers stop at a page that got lost, and the hints of a linearized file name each one.
  if (!(flags & e_incremental) && !doc.IsLocked()) RepairPageTree(doc, flags & e_linear_layout);
  m_context.journal = &m_journal;
  m_context.hex_strings = flags & e_strings_as_hex;
  m_table.reserve(doc.xref.GetSize() + doc.xref.GetSize() / kMostInObjStream + 2);  // the object streams come, too
  m_table.resize(doc.xref.GetSize());
  m_unused.resize(m_table.size());
  for (const Indirect* entry : doc.xref)
    if (entry) m_table[entry->GetNumber()] = {entry->GetLocation(), entry->GetGeneration(), entry->GetState()};
}

DocWriter::~DocWriter() = default;

std::vector<bool> DocWriter::FindReachable() {
  ReachableObjects reachable(m_table.size());
  reachable.VisitIndirect(**m_doc.xref.GetEntry(0));
  return std::move(reachable.Seen());
}

// No file has it so far. What a file has lies behind its header.
bool DocWriter::IsNew(const Indirect& object) const {
  if (object.GetState() != Indirect::e_in_use || !object.GetNumber()) return false;
  if (!object.GetLocation()) return object.Loaded();
  return object.GetLocation() >= iRecordedStates::kStart && m_doc.states &&
         m_doc.FindPart<UndoHistory>()->IsNew(object.GetNumber());
}

// What was made since the last save is left out when nothing refers to it: text that somebody has replaced must not
// stay in the file. Only objects that have changed or are in memory can refer to it, and an update has only changed
// ones.
void DocWriter::FindUnused() {
  if (m_flags & e_with_unused) return;
  std::vector<Indirect*> starts;
  bool has_new = false;
  for (Indirect* entry : m_doc.xref) {
    if (!entry) continue;
    if (IsNew(*entry))
      has_new = m_unused[entry->GetNumber()] = true;
    else if (!entry->GetNumber() || (!entry->IsFree() && (entry->IsDirty() || (!m_is_update && entry->Loaded()))))
      starts.push_back(entry);
  }
  if (!has_new) return;
  const SignatureManager* signatures = m_doc.FindPart<SignatureManager>();
  if (signatures && signatures->GetPendingSignature()) starts.push_back(signatures->GetPendingSignature());
  NewObjectSearch used(m_unused);
  for (Indirect* start : starts) used.SearchFrom(*start);
}

// They stay as they are, since the caller may still have a use for them, but are no change of the document.
void DocWriter::KeepUnused() {
  for (uint32_t number = 1; number < m_unused.size(); ++number) {
    if (!m_unused[number]) continue;
    Indirect& entry = **m_doc.xref.GetEntry(number);
    m_doc.xref.NoteModified(entry);
    entry.SetFlag(Indirect::e_changed, !entry.GetLocation());  // else the history has it
    entry.SetFlag(Indirect::e_dirty, false);
  }
}

void DocWriter::WriteWhole(StringRef header) {
  m_header = header.ToStdString();
  if (m_flags & e_linear_layout) {
    m_xref_is_stream = !(m_flags & e_legacy_syntax);
    m_linear = std::make_unique<LinearWriter>(m_doc, m_xref_is_stream, m_context.hex_strings);
    m_linear->Write(m_out, header);
    m_out.Flush();
    m_output.FlushAll();
    return Sign();
  }
  if (m_flags & e_prune_unreachable) {
    const std::vector<bool> reachable = FindReachable();
    for (uint32_t number = 1; number < m_table.size(); ++number) {
      if (reachable[number]) continue;
      const Indirect* entry = *m_doc.xref.GetEntry(number);
      m_unused[number] = entry && IsNew(*entry);
      m_table[number].state = Indirect::e_free;
    }
  } else {
    FindUnused();
    for (size_t number = 1; number < m_table.size(); ++number)
      if (m_unused[number]) m_table[number].state = Indirect::e_free;
  }
  const bool with_streams = !(m_flags & e_legacy_syntax);
  const ObjStreamGroups groups = with_streams ? PlanObjStreams(m_doc, FindEncryptDict(m_doc)) : ObjStreamGroups();
  std::vector<bool> is_packed(m_table.size());
  for (const auto& group : groups)
    for (const Indirect* object : group) is_packed[object->GetNumber()] = true;

  m_out.WriteString(header);
  m_out.WriteString("\r%\xE2\xE3\xCF\xD3\r\n");
  for (uint32_t number = 1; number < is_packed.size(); ++number)
    if (m_table[number].state != Indirect::e_free && !is_packed[number]) WriteObject(**m_doc.xref.GetEntry(number));
  for (const auto& group : groups) WriteObjStream(group);
  LinkFreeEntries();
  WriteXRef({m_table, {{0, static_cast<uint32_t>(m_table.size())}}}, with_streams);
  Sign();
}

void DocWriter::WriteObject(Indirect& object) {
  SavedEntry& saved = m_table[object.GetNumber()];
  const Obj& value = ReadOrNull(object);
  if (IsOldContainer(value)) {
    saved = {0, 0, Indirect::e_free};
    return;
  }
  saved = {static_cast<uint64_t>(m_out.Tell()), object.GetGenNum(), Indirect::e_in_use};
  const InTheOpen open(m_doc, &object == FindEncryptDict(m_doc));
  WriteIndirectObject(m_out, {object.GetNumber(), object.GetGenNum()}, value, &m_context);
}

void DocWriter::WriteObjStream(const std::vector<Indirect*>& group) {
  const auto number = static_cast<uint32_t>(m_table.size());
  PackedObjects objects(m_doc);
  for (uint32_t i = 0; i < group.size(); ++i) {
    objects.Add(group[i]->GetNumber(), ReadOrNull(*group[i]), m_context);
    m_table[group[i]->GetNumber()] = {number, i, Indirect::e_compressed};
  }
  objects.Close();
  m_table.push_back({static_cast<uint64_t>(m_out.Tell()), 0, Indirect::e_in_use});
  objects.Write(m_out, number);
}

// Each free number leads to the next one, the last back to 0.
void DocWriter::LinkFreeEntries() {
  uint32_t next = 0;
  for (size_t number = m_table.size(); number-- > 0;) {
    SavedEntry& entry = m_table[number];
    if (entry.state != Indirect::e_free && number) continue;
    entry = {next, number ? std::min(entry.generation, 65535u) : 65535, Indirect::e_free};
    next = static_cast<uint32_t>(number);
  }
}

bool DocWriter::WriteUpdate() {
  m_is_update = true;
  m_header_offset = m_doc.xref.GetHeaderOffset();
  FindUnused();
  for (const Indirect* entry : m_doc.xref)
    if (entry && !m_unused[entry->GetNumber()] && (entry->HasFlag(Indirect::e_dirty) || IsNew(*entry)))
      m_written.push_back(entry->GetNumber());
  if (m_written.empty()) {
    KeepUnused();
    return false;
  }
  for (const uint32_t number : FindMissingBehindFile(m_doc)) {
    m_table[number].state = Indirect::e_in_use;  // as null
    m_written.push_back(number);
  }
  // Other readers don't search a file that was appended to, so its table gets the right places.
  m_written.insert(m_written.end(), m_doc.misplaced.begin(), m_doc.misplaced.end());
  std::ranges::sort(m_written);
  m_written.erase(std::unique(m_written.begin(), m_written.end()), m_written.end());

  NumberTextLookup numbers(m_doc);  // what is signed keeps every digit
  m_context.original_numbers = &numbers;
  m_out.WriteUChar('\n');
  for (uint32_t number : m_written) {
    Indirect* const object = *m_doc.xref.GetEntry(number);
    if (!number || m_table[number].state == Indirect::e_free) continue;
    if (IsNew(*object) || !StaysInPlace(*object)) WriteObject(*object);
  }
  m_context.original_numbers = nullptr;

  std::vector<std::pair<uint32_t, uint32_t>> runs;
  for (uint32_t number : m_written) {
    if (!runs.empty() && runs.back().first + runs.back().second == number)
      ++runs.back().second;
    else
      runs.emplace_back(number, 1);
  }
  // Some readers take a stream behind a classic table for damage, but such a table has no positions from 10 GB on.
  const bool is_large = static_cast<uint64_t>(m_out.Tell()) - m_header_offset >= 10'000'000'000;
  const bool as_stream = is_large || (m_doc.has_xref_stream && !(m_flags & e_legacy_syntax));
  WriteXRef({m_table, std::move(runs), m_header_offset, m_doc.xref.GetLastXRefOffset()}, as_stream);
  Sign();
  return true;
}

void DocWriter::WriteXRef(XRefSection section, bool as_stream) {
  const InTheOpen open(m_doc, true);
  m_xref_is_stream = as_stream;
  if (m_flags & e_no_xref_section)
    WriteTrailerAlone(m_out, section, m_doc);
  else
    m_xref_offset = as_stream ? WriteXRefStream(m_out, section, m_doc) : WriteXRefTable(m_out, section, m_doc);
  m_out.Flush();
  m_output.FlushAll();
}

uint64_t DocWriter::FindPlace(const Indirect& object) const {
  return m_linear ? m_linear->FindPlace(object) : m_table[object.GetNumber()].location;
}

void DocWriter::Sign() {
  SignatureManager* signatures = m_doc.FindPart<SignatureManager>();
  const Indirect* signature = signatures ? signatures->GetPendingSignature() : nullptr;
  if (!signature) return;
  signatures->Sign(m_output, FindPlace(*signature));
  m_output.FlushAll();
}

void DocWriter::MoveObjects() {
  m_journal.Commit();
  for (uint32_t number = 0; number < m_table.size(); ++number) {
    const SavedEntry& saved = m_table[number];
    if (number >= m_doc.xref.GetSize()) {
      m_doc.xref.PushBack(
          new Indirect(m_doc, nullptr, saved.location, number, saved.generation, Indirect::e_in_use, false));
      continue;
    }
    Indirect* slot = *m_doc.xref.GetEntry(number);
    if (!slot) continue;  // a number that the file never used
    Indirect& entry = *slot;
    if (number < m_unused.size() && m_unused[number] && !entry.GetLocation()) continue;
    if (number < m_unused.size()) m_unused[number] = false;  // a state of the history had it, which ends here
    if (saved.state == Indirect::e_free && number && !entry.IsFree()) entry.UnloadDirect();
    entry.SetState(static_cast<Indirect::State>(saved.state));
    entry.SetLocation(saved.location);
    entry.SetGeneration(saved.generation);
  }
}

void DocWriter::Commit() {
  SignatureManager* signatures = m_doc.FindPart<SignatureManager>();
  Indirect* signature = signatures ? signatures->GetPendingSignature() : nullptr;
  const uint64_t signature_place = signature ? FindPlace(*signature) : 0;
  if (SaveState* state = m_doc.FindPart<SaveState>()) {
    state->has_removed_content &= m_is_update;
    state->final_numbers.clear();
  }
  UndoHistory* history = m_doc.FindPart<UndoHistory>();
  if (m_linear)
    m_xref_offset = m_linear->Commit();
  else if (!m_is_update || !history)  // which keeps what it recorded where it is
    MoveObjects();
  CommitSecurityHandler(m_doc);
  m_doc.xref.ClearModified();
  KeepUnused();
  m_doc.xref.SetLastXRefOffset(m_xref_offset);
  m_doc.xref.SetHeaderOffset(m_header_offset);
  m_doc.has_xref_stream = m_xref_is_stream;
  if (!m_is_update) m_doc.header = m_header;
  if (history) m_is_update ? history->OnIncrementalSave(m_unused) : history->OnFullSave();
  if (signature) ReadSignature(m_doc, *signature, signature_place);
  if (signatures) signatures->CancelPendingSignature();
}

}  // namespace qox::SDF
