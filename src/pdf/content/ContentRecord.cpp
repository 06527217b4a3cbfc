/*
 * Keeps parsed content as a flat run of bytes, so that it can be replayed without parsing.
 * ContentRecord writes operands, then the operator, and Read rebuilds them on an operand stack one
 * operator at a time. ContentRecords holds finished records in a cache by the address of their
 * content object, bound to the change count of the document. A caller asks Find, and if that gives
 * nothing, calls Begin, adds operators and ends with Keep.
 */
#include "pdf/content/ContentRecord.h"

#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

using SDF::Obj;
using SDF::ObjHolder;

namespace {

constexpr uint64_t kMostBytes = 64u << 20;  // of a document

// Reads values back in the order in which ContentRecord wrote them. It checks no bounds, so the
// position has to stand at the start of an entry. The position belongs to the caller and moves
// along.
class Reader {
public:
  Reader(const std::vector<char>& bytes, size_t& position) : m_bytes(bytes), m_position(position) {}

  template <class T>
  T Take() {
    T value;
    // Values lie packed behind one-byte kinds, so they may be unaligned and have to be copied out.
    std::memcpy(&value, &m_bytes[m_position], sizeof value);
    m_position += sizeof value;
    return value;
  }
  StringRef TakeText() {
    const auto size = Take<uint32_t>();
    // The text points into the record's bytes and holds as long as they do.
    const StringRef text(m_bytes.data() + m_position, size);
    m_position += size;
    return text;
  }
  double TakeNumber(char kind) { return kind == 'i' ? Take<int16_t>() : Take<double>(); }

  ObjHolder TakeObj(char kind) {
    switch (kind) {
      case 'i':
      case 'd':
        return ObjHolder(new SDF::Number(TakeNumber(kind), true));
      case 'n':
        return ObjHolder(new SDF::Name(TakeText()));
      case 's':
        return ObjHolder(new SDF::Str(TakeText()));
      case 't':
      case 'f':
        return ObjHolder(new SDF::Bool(kind == 't'));
      case 'a': {
        const auto count = Take<uint32_t>();
        // The smart pointer frees what is built so far if an inner value throws.
        std::unique_ptr<SDF::Array> array(new SDF::Array(count));
        for (uint32_t i = 0; i < count; ++i) array->PushBack(TakeObj(Take<char>()).release());
        return ObjHolder(array.release());
      }
      case 'm': {
        std::unique_ptr<SDF::Dict> dict(new SDF::Dict);
        for (auto count = Take<uint32_t>(); count > 0; --count) {
          // AddObj writes keys as names with their kind in front, and here that kind is known
          // already.
          Take<char>();  // the kind of the key
          const StringRef key = TakeText();
          dict->Put(key, TakeObj(Take<char>()).release());
        }
        return ObjHolder(dict.release());
      }
      default:
        return ObjHolder(new SDF::Null);
    }
  }

private:
  const std::vector<char>& m_bytes;
  size_t& m_position;
};

// The key is the bytes of the pointer itself, not of the object. The parameter is a reference
// because a copy would be gone on return; the result holds as long as the caller's pointer, for a
// temporary until the end of the full expression.
StringRef NameOf(const Obj* const& content) { return {reinterpret_cast<const char*>(&content), sizeof content}; }

}  // namespace

template <class T>
void ContentRecord::Append(const T& value) {
  const char* const bytes = reinterpret_cast<const char*>(&value);
  m_bytes.insert(m_bytes.end(), bytes, bytes + sizeof value);
}

void ContentRecord::AddNumber(double value) {
  // The range is checked before the cast, which would be undefined for larger values.
  const auto small = value > INT16_MIN && value < INT16_MAX ? static_cast<int16_t>(value) : int16_t{0};
  // Whole numbers from 0 to 32766 take three bytes with their kind, others nine. The sign test
  // keeps -0 apart from 0 and sends negative numbers the long way, too. 3 is stored as i, while
  // 2.5, -3 and 70000 are stored as d.
  if (small == value && !std::signbit(value)) {
    m_bytes.push_back('i');
    Append(small);
  } else {
    m_bytes.push_back('d');
    Append(value);
  }
}

void ContentRecord::AddCount(char kind, size_t count) {
  m_bytes.push_back(kind);
  Append(static_cast<uint32_t>(count));
}

void ContentRecord::AddText(char kind, StringRef text) {
  AddCount(kind, text.size());
  m_bytes.insert(m_bytes.end(), text.begin(), text.end());
}

void ContentRecord::AddObj(const Obj& value) {
  if (value.IsNumber()) return AddNumber(value.GetNumber());
  if (value.IsName()) return AddText('n', StringRef(value.GetName()));
  if (value.IsString()) return AddText('s', StringRef(value.GetBuffer(), value.Size()));
  if (value.IsBool()) return m_bytes.push_back(value.GetBool() ? 't' : 'f');
  if (value.IsArray()) {
    AddCount('a', value.Size());
    // Elements follow the count without an end mark, so nested values rely on Reader::TakeObj
    // taking exactly that many.
    for (size_t i = 0; i < value.Size(); ++i) AddObj(*value.GetAt(i));
  } else if (value.IsDict()) {
    AddCount('m', value.Size());
    for (const SDF::DictEntry& entry : value.Entries()) {
      AddText('n', entry.key->Text());
      AddObj(*entry.value);
    }
  } else {
    m_bytes.push_back('0');
  }
}

// The operator comes last, as in content, and its kind o tells Read where the operands end. For "1
// 0 0 rg" this writes three numbers and then the text rg.
void ContentRecord::Add(SDF::OperandStack& operands, StringRef keyword) {
  for (size_t i = 0; i < operands.Size(); ++i) {
    if (operands.IsNumberAt(i))
      AddNumber(operands.GetNumberAt(i));
    else if (operands.IsNameAt(i))
      AddText('n', operands.GetNameAt(i).Text());
    else
      AddObj(*operands.GetObjAt(i));
  }
  AddText('o', keyword);
}

// Reads up to and including the next operator and pushes its operands in their order. The stack is
// not emptied here, so the caller has to do that between operators. At the end the keyword is
// empty and the result false.
bool ContentRecord::Read(size_t& position, SDF::OperandStack& operands, std::string& keyword) const {
  Reader reader(m_bytes, position);
  while (position < m_bytes.size()) {
    const char kind = reader.Take<char>();
    switch (kind) {
      case 'o':
        keyword.assign(reader.TakeText().View());
        return true;
      case 'i':
      case 'd':
        operands.PushNumber(reader.TakeNumber(kind));
        break;
      case 'n':
        operands.PushName(reader.TakeText());
        break;
      case '0':
        operands.PushNull();
        break;
      default:
        operands.PushObj(reader.TakeObj(kind).release());
    }
  }
  keyword.clear();
  return false;
}

ContentRecords::ContentRecords(SDF::Document& doc)
    : m_doc(doc),
      m_most_bytes(std::min<uint64_t>(kMostBytes, Lumosa::GetSwitches().m_viewer_cache_size)),
      m_records(m_most_bytes) {}

std::shared_ptr<const ContentRecord> ContentRecords::Find(const Obj& content) {
  const std::lock_guard lock(m_lock);
  // A change anywhere in the document makes the whole cache stale, since records tell nothing of
  // what they depend on.
  if (m_changes != m_doc.invalidator.CountChanges()) return nullptr;
  return std::static_pointer_cast<const ContentRecord>(m_records.Get(NameOf(&content)));
}

std::unique_ptr<ContentRecords::Recording> ContentRecords::Begin(const Obj& content) {
  // With a capacity of zero nothing is recorded, and the caller has to cope with null.
  if (!m_most_bytes) return nullptr;
  // The change count is taken before parsing begins, so that Keep can notice a change in the
  // meantime.
  return std::unique_ptr<Recording>(new Recording{*this, content, m_doc.invalidator.CountChanges()});
}

bool ContentRecords::Recording::Add(SDF::OperandStack& operands, StringRef keyword) {
  record->Add(operands, keyword);
  // False means that the record alone has outgrown the whole cache, so going on with it is of no
  // use.
  return record->GetSizeInBytes() <= records.m_most_bytes;
}

void ContentRecords::Recording::Keep() {
  const std::lock_guard lock(records.m_lock);
  // The document changed while this was recorded, so the record may mix old and new content and is
  // dropped.
  if (changes != records.m_doc.invalidator.CountChanges()) return;
  // Records of an earlier state go before the new count is set, or Find would take them for
  // current.
  if (records.m_changes != changes) records.m_records = LRUObjectCache(records.m_most_bytes);
  records.m_changes = changes;
  // The record is moved away here, so a recording can be kept once.
  records.m_records.Put(NameOf(&content), std::move(record));
}

void ContentRecords::SetCapacity(uint64_t bytes) {
  m_most_bytes = std::min<uint64_t>(kMostBytes, bytes);
  Forget();
}

void ContentRecords::Forget() {
  const std::lock_guard lock(m_lock);
  // Records that readers still hold stay alive through their shared pointers.
  m_records = LRUObjectCache(m_most_bytes);
}

}  // namespace qox::PDF
