#include "sdf/save/DocWriter.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/DocImpl.h"
#include "sdf/objects/Visitors.h"
#include "sdf/read/ObjParser.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/SecurityHandler.h"

namespace qox::SDF {
namespace {

// Takes the encryption off while something is written in the open.
class InTheOpen {
public:
  InTheOpen(DocImpl& doc, bool wanted) : m_doc(doc) {
    if (wanted) m_handler = std::move(doc.crypt.writing);
  }
  ~InTheOpen() {
    if (m_handler) m_doc.crypt.writing = std::move(m_handler);
  }

private:
  DocImpl& m_doc;
  std::unique_ptr<SecurityHandler> m_handler;
};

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

// These belong to the file that the document came from.
bool IsOldContainer(const Obj& value) {
  if (!value.IsStream()) return false;
  const Obj* type = value.FindObj(N::Type);
  return type && (type->IsName(N::ObjStm) || type->IsName(N::XRef));
}

// What makes no sense in the file is null for all readers. Failures of the system are no such thing and end the save.
const Obj& ReadOrNull(Indirect& object) {
  try {
    return *object.GetDirect();
  } catch (const Common::Exception&) {
    return *object.GetDocImpl().SharedNull();
  }
}

}  // namespace

DocWriter::DocWriter(DocImpl& doc, Filters::Filter& out, uint32_t flags)
    : m_doc(doc), m_output(out), m_out(out), m_flags(flags) {
  doc.xref.MergeNewEntries();
  m_table.resize(doc.xref.GetSize());
  for (const Indirect* entry : doc.xref)
    if (entry) m_table[entry->GetNumber()] = {entry->GetLocation(), entry->GetGeneration(), entry->GetState()};
}

const Indirect* DocWriter::EncryptDict() const {
  const DictIterator encrypt = (*m_doc.xref.GetEntry(0))->Find(N::Encrypt);
  return encrypt.Key() ? encrypt.Value()->GetIndirect() : nullptr;
}

std::vector<bool> DocWriter::FindReachable() {
  ReachableObjects reachable(m_table.size());
  reachable.VisitIndirect(**m_doc.xref.GetEntry(0));
  return std::move(reachable.Seen());
}

void DocWriter::WriteWhole(StringRef header) {
  if (m_flags & e_prune_unreachable) {
    const std::vector<bool> reachable = FindReachable();
    for (size_t number = 1; number < m_table.size(); ++number)
      if (!reachable[number]) m_table[number].state = Indirect::e_free;
  }
  const bool with_streams = !(m_flags & e_legacy_syntax);
  const ObjStreamGroups groups = with_streams ? PlanObjStreams(m_doc, EncryptDict()) : ObjStreamGroups();
  std::vector<bool> is_packed(m_table.size());
  for (const auto& group : groups)
    for (const Indirect* object : group) is_packed[object->GetNumber()] = true;

  m_out.WriteString(header);
  m_out.WriteString("\r%\xE2\xE3\xCF\xD3\r\n");
  const WriteContext context{nullptr, &m_journal};
  for (uint32_t number = 1; number < is_packed.size(); ++number)
    if (m_table[number].state != Indirect::e_free && !is_packed[number])
      WriteObject(**m_doc.xref.GetEntry(number), context);
  for (const auto& group : groups) WriteObjStream(group);
  LinkFreeEntries();
  WriteXRef({m_table, {{0, static_cast<uint32_t>(m_table.size())}}}, with_streams);
}

void DocWriter::WriteObject(Indirect& object, const WriteContext& context) {
  SavedEntry& saved = m_table[object.GetNumber()];
  const Obj& value = ReadOrNull(object);
  if (IsOldContainer(value)) {
    saved = {0, 0, Indirect::e_free};
    return;
  }
  saved = {static_cast<uint64_t>(m_out.Tell()), object.GetGenNum(), Indirect::e_in_use};
  const InTheOpen open(m_doc, &object == EncryptDict());
  m_out.WriteUInt32(object.GetNumber());
  m_out.WriteUChar(' ');
  m_out.WriteUInt32(saved.generation);
  m_out.WriteString(" obj\r");
  value.Write(m_out, &context);
  m_out.WriteString("\rendobj\r");
}

void DocWriter::WriteObjStream(const std::vector<Indirect*>& group) {
  const auto number = static_cast<uint32_t>(m_table.size());
  std::string head;
  Filters::MemoryFilter body(group.size() * 64, false);
  Filters::FilterWriter body_writer(body);
  m_doc.crypt.encrypts_strings = false;  // the stream is encrypted as a whole
  struct Restore {
    bool& flag;
    ~Restore() { flag = true; }
  } restore{m_doc.crypt.encrypts_strings};
  for (uint32_t i = 0; i < group.size(); ++i) {
    head += std::to_string(group[i]->GetNumber()) + " " + std::to_string(body_writer.Tell()) + " ";
    group[i]->GetDirect()->Write(body_writer);
    body_writer.WriteUChar(' ');
    m_table[group[i]->GetNumber()] = {number, i, Indirect::e_compressed};
  }
  body_writer.Flush();

  auto compressed = std::make_unique<Filters::MemoryFilter>(body.Count() / 2, false);
  Filters::MemoryFilter& data = *compressed;
  Filters::FlateEncode encoder(std::move(compressed));
  Filters::FilterWriter writer(encoder);
  writer.WriteString(StringRef(head));
  writer.WriteBuffer(body.GetBuffer(), body.Count());
  writer.FlushAll();

  std::unique_ptr<Dict> dict(new Dict);
  dict->PutName(N::Type, N::ObjStm);
  dict->PutName(N::Filter, N::FlateDecode);
  dict->PutNumber(N::N, static_cast<double>(group.size()));
  dict->PutNumber(N::First, static_cast<double>(head.size()));
  SecurityHandler* handler = m_doc.crypt.writing.get();
  const uint64_t size = data.Count();
  std::unique_ptr<Filters::Filter> source = std::make_unique<Filters::ExtBufInputFilter>(data.GetBuffer(), size);
  if (handler) source = handler->CreateEncryptFilter(std::move(source), number, 0);

  m_table.push_back({static_cast<uint64_t>(m_out.Tell()), 0, Indirect::e_in_use});
  m_out.WriteUInt32(number);
  m_out.WriteString(" 0 obj\r");
  WriteStreamDict(m_out, *dict, handler ? handler->GetEncryptedSize(size) : size, nullptr);
  m_out.WriteString("\rstream\n");
  Filters::FilterReader reader(*source);
  m_out.WriteFilter(reader);
  m_out.WriteString("\nendstream\rendobj\r");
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
  for (const Indirect* entry : m_doc.xref.ModifiedEntries())
    if (entry->HasFlag(Indirect::e_dirty)) m_written.push_back(entry->GetNumber());
  std::ranges::sort(m_written);
  m_written.erase(std::unique(m_written.begin(), m_written.end()), m_written.end());
  if (m_written.empty()) return false;

  NumberTextLookup numbers(m_doc);  // what is signed keeps every digit
  const WriteContext context{&numbers, &m_journal};
  m_out.WriteUChar('\n');
  for (uint32_t number : m_written)
    if (number && m_table[number].state != Indirect::e_free) WriteObject(**m_doc.xref.GetEntry(number), context);

  std::vector<std::pair<uint32_t, uint32_t>> runs;
  for (uint32_t number : m_written) {
    if (!runs.empty() && runs.back().first + runs.back().second == number)
      ++runs.back().second;
    else
      runs.emplace_back(number, 1);
  }
  WriteXRef({m_table, std::move(runs), m_header_offset, m_doc.xref.GetLastXRefOffset()}, !(m_flags & e_legacy_syntax));
  return true;
}

void DocWriter::WriteXRef(XRefSection section, bool as_stream) {
  const InTheOpen open(m_doc, true);
  m_xref_is_stream = as_stream;
  if (!(m_flags & e_no_xref_section))
    m_xref_offset = as_stream ? WriteXRefStream(m_out, section, m_doc) : WriteXRefTable(m_out, section, m_doc);
  m_out.Flush();
  m_output.FlushAll();
}

void DocWriter::Commit() {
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
    if (saved.state == Indirect::e_free && number && !entry.IsFree()) entry.UnloadDirect();
    entry.SetState(static_cast<Indirect::State>(saved.state));
    entry.SetLocation(saved.location);
    entry.SetGeneration(saved.generation);
  }
  m_doc.CommitSecurityHandler();
  m_doc.xref.ClearModified();
  m_doc.xref.SetLastXRefOffset(m_xref_offset);
  m_doc.xref.SetHeaderOffset(m_header_offset);
  m_doc.has_xref_stream = m_xref_is_stream;
}

}  // namespace qox::SDF
