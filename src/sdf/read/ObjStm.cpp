/*
 * Decodes an object stream into memory, reads its table of number and offset pairs once, and then
 * parses single values on request by seeking within the buffer. The constructor does the first two
 * steps and throws if the data can't be used, whereas a single bad value only gives null. All
 * reads share one position and one operand stack, so each starts with a seek and a clear.
 */
#include "sdf/read/ObjStm.h"

#include <set>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/streams/ObjStmCycle.h"

namespace qox::SDF {
namespace {

constexpr size_t kLargestObjStm = size_t{1} << 30;  // decoded

// 0 for what is missing or makes no sense.
uint64_t GetSize(Indirect& stream, N key, Document& doc) {
  // The size may be a reference to an object inside this very stream. Following it would need the
  // stream to be decoded and indexed already, so it counts as missing.
  std::set<const Indirect*> active;
  const Obj* size = stream.FindObj(key);
  if (!size || IsObjStmSelfReferencing(*size, stream, doc, active) || !size->IsNumber()) return 0;
  return size->GetNumber() >= 1 && size->GetNumber() <= INT32_MAX ? static_cast<uint64_t>(size->GetNumber()) : 0;
}

std::vector<unsigned char> Decode(const Obj& stream) {
  const std::unique_ptr<Filters::Filter> decoded = stream.GetDecodedStream();
  std::vector<unsigned char> data;
  while (const size_t size = decoded->Size()) {
    // Checked before each piece is added, so that a small file can't unpack into unlimited memory.
    QOX_REQUIRE(data.size() + size <= kLargestObjStm, "Compressed object stream is corrupt");
    const unsigned char* from = decoded->Begin();
    data.insert(data.end(), from, from + size);
    decoded->Consume(size);
  }
  return data;
}

}  // namespace

ObjStmParser::ObjStmParser(Indirect& stream, Document& doc)
    : Parser(&doc),
      m_data(Decode(stream)),
      m_input(std::make_unique<Filters::ExtBufInputFilter>(m_data.data(), m_data.size())),
      m_first(GetSize(stream, N::First, doc)) {
  m_stream.AttachFilter(*m_input);
  Parser::KeepNumberText(false);
  ReadItems(GetSize(stream, N::N, doc));
}

bool ObjStmParser::IsIndexAt(size_t place) const {
  if (!m_operand_stack.IsNumberAt(place)) return false;
  const double number = m_operand_stack.GetNumberAt(place);
  return number >= 0 && number <= INT32_MAX;
}

// Damaged pairs, and fewer than there should be, are no reason to lose those that are there. They end where the values
// begin, so that one of the two sizes is enough.
void ObjStmParser::ReadItems(size_t count) {
  const auto position = [this] { return static_cast<uint64_t>(m_stream.Tell()); };
  // With N = 3 and no First, three pairs are read by count. With First = 20 and no N, pairs are
  // read until position 20.
  while (m_items.size() < count || (SkipSpace() >= 0 && position() < m_first)) {
    if (!GetObj() || !GetObj() || !IsIndexAt(0) || !IsIndexAt(1)) break;
    m_items.push_back({static_cast<uint32_t>(m_operand_stack.GetNonNegativeIntAt(0)),
                       static_cast<uint32_t>(m_operand_stack.GetNonNegativeIntAt(1))});
    m_operand_stack.Clear();
  }
  QOX_REQUIRE(count == 0 || !m_items.empty(), "Compressed object is corrupt");
  if (m_items.size() != count || m_first < position()) m_findings.OnDoubtful();
  // Values can't begin inside the pairs. When the count was met, the end of the pairs is the
  // better start.
  if (m_items.size() == count && m_first < position()) m_first = position();
}

ObjHolder ObjStmParser::ReadObj(size_t index) {
  const uint64_t start = m_first + m_items[index].offset;
  if (start >= m_data.size()) return nullptr;
  m_stream.Seek(static_cast<ptrdiff_t>(start), Filters::Filter::e_begin);
  m_operand_stack.Clear();
  StartAtDepthZero();
  try {
    // Errors are not passed on. LoadCompressedObjects asks EndedTooDeep to tell excessive nesting
    // from other damage.
    GetObj();
  } catch (const Common::Exception&) {
    return nullptr;
  }
  return ObjHolder(m_operand_stack.Size() == 1 ? m_operand_stack.Pop() : nullptr);
}

bool ObjStmParser::ContainerOperator(StringRef token) { return PushReference(token); }

void ObjStmParser::PushNumber(double value) {
  if (m_keep_text)
    m_operand_stack.PushObj(new OriginalStringNumber(value, m_token));
  else
    Parser::PushNumber(value);
}

}  // namespace qox::SDF
