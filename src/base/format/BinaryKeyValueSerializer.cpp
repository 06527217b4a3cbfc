/*
 * Appends typed values to one byte string and reads them back token by token. The writing methods
 * all end in AddEntry, which puts a key token, a tag and the payload at the end of m_data.
 * NextToken is the common reader: Replay uses it to turn tokens back into calls on another
 * serializer, and Diff uses it to cut the streams into entries that it matches by key. The digest
 * is computed on demand and dropped by whatever changes the data, so new code that touches m_data
 * has to reset it too.
 */
#include "base/format/BinaryKeyValueSerializer.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "base/values/FourLaneHasher.h"

namespace qox {
namespace {

// The values are the bytes of the stream and also index kSizes in TokenSize, so a new tag needs
// its size there. Key tags must stay last, because IsKey only tests for kShortKey and above.
enum Tag : char {
  kCString = 1,
  kText,
  kBytes,
  kDouble,
  kNull,
  kPointer,
  kInt8,
  kInt32,
  kInt64,
  kUInt32,
  kUInt64,
  kInt32Pair,
  kBeginArray,
  kEndArray,
  kBeginObject,
  kEndObject,
  kTrue,
  kFalse,
  kShortKey,
  kLongKey,
  kShortId,
  kLongId
};

template <class Value>
Value Load(const char* from) noexcept {
  Value value;
  std::memcpy(&value, from, sizeof value);
  return value;
}

bool IsKey(char tag) noexcept { return tag >= kShortKey; }

// Size of the token at the front, which must not be empty. The table gives the fixed part with the
// tag; a C string is measured by its terminator: tag, 'a', 'b', 0 has the zero at 2 after the tag,
// so 4 bytes. Unknown tags count as one byte.
uint64_t TokenSize(StringRef data) noexcept {
  constexpr unsigned char kSizes[] = {1, 0, 5, 5, 9, 1, 9, 2, 5, 9, 5, 9, 9, 1, 1, 1, 1, 1, 1, 2, 5, 3, 5};
  const auto tag = static_cast<unsigned char>(data.Front());
  if (tag >= sizeof kSizes) return 1;
  if (tag == kCString) return uint64_t{data.SubView(1).FindChar('\0')} + 2;
  const uint64_t size = kSizes[tag];
  // The length field may be cut off, so it is not read before the fixed part is known to be there.
  // The size returned is then larger than the data, which NextToken takes as the end.
  if (size > data.size()) return size;
  // The sum is made in 64 bits: a stated length of 0xFFFFFFFF gives 4294967300 instead of wrapping
  // to a small size that would pass the check in NextToken.
  if (tag == kText || tag == kBytes || tag == kLongKey) return size + Load<uint32_t>(data.data() + 1);
  return tag == kShortKey ? size + static_cast<unsigned char>(data[1]) : size;
}

// The first token, which is taken off the data. Nothing when they end within it.
StringRef NextToken(StringRef& data) noexcept {
  const uint64_t size = data.empty() ? 0 : TokenSize(data);
  return size > data.size() ? StringRef() : data.TakeFront(static_cast<uint32_t>(size));
}

}  // namespace

// The encoded key in two parts: the tag with a length or number in `head`, and the characters,
// which are only referenced and must live until AddEntry has copied them. An empty key has a
// head_size of 0 and leaves no bytes. The implicit constructors let the writing methods pass an id
// or a text directly.
struct BinaryKeyValueSerializer::KeyToken {
  KeyToken() = default;  // for what has no key
  KeyToken(StringRef key) noexcept : text(key) {
    if (key.empty()) return;
    const bool is_short = key.size() < 256;
    SetHead(is_short ? kShortKey : kLongKey, key.size(), is_short ? 1 : 4);
  }
  KeyToken(uint32_t id) noexcept {
    // Short if the id survives a round trip through int16: 5 and 0xFFFFFFFF (-1) do, while 40000
    // becomes -25536 and takes the long form.
    const bool is_short = static_cast<int32_t>(id) == static_cast<int16_t>(id);
    SetHead(is_short ? kShortId : kLongId, id, is_short ? 2 : 4);
  }
  void SetHead(Tag tag, uint32_t number, size_t size) noexcept {
    head[0] = tag;
    // Copies the low bytes of the number, which come first only on a little-endian machine.
    std::memcpy(head + 1, &number, size);
    head_size = 1 + size;
  }

  char head[5];
  size_t head_size = 0;
  StringRef text;
};

// Grows the data once for the whole entry and fills in key and tag. The caller must write the
// `size` bytes at the returned pointer before anything else is added, as the next growth may move
// them.
char* BinaryKeyValueSerializer::AddEntry(const KeyToken& key, char tag, size_t size) {
  m_digest.reset();
  const size_t start = m_data.size();
  m_data.resize(start + key.head_size + key.text.size() + 1 + size);
  char* to = m_data.data() + start;
  std::memcpy(to, key.head, key.head_size);
  to += key.head_size;
  if (!key.text.empty()) std::memcpy(to, key.text.data(), key.text.size());
  to += key.text.size();
  *to = tag;
  return to + 1;
}

// The type of `value` decides the payload size and has to agree with the tag's entry in kSizes: an
// int32_t gives 1 + 4 = 5 bytes.
template <class Value>
KeyValueSerializerBase& BinaryKeyValueSerializer::Add(const KeyToken& key, char tag, Value value) {
  std::memcpy(AddEntry(key, tag, sizeof value), &value, sizeof value);
  return *this;
}

KeyValueSerializerBase& BinaryKeyValueSerializer::AddSized(const KeyToken& key, char tag, StringRef bytes) {
  char* to = AddEntry(key, tag, size_t{4} + bytes.size());
  const uint32_t size = bytes.size();
  std::memcpy(to, &size, 4);
  if (size) std::memcpy(to + 4, bytes.data(), size);
  return *this;
}

KeyValueSerializerBase& BinaryKeyValueSerializer::AddTag(const KeyToken& key, char tag) {
  AddEntry(key, tag, 0);
  return *this;
}

using Self = KeyValueSerializerBase;
using Binary = BinaryKeyValueSerializer;

Self& Binary::Write(uint32_t id, PointerValue value) { return Add(id, kPointer, value.address); }
Self& Binary::Write(uint32_t id, double value) { return Add(id, kDouble, value); }
Self& Binary::Write(uint32_t id, uint64_t value) { return Add(id, kUInt64, value); }
Self& Binary::Write(uint32_t id, uint32_t value) { return Add(id, kUInt32, value); }
Self& Binary::Write(uint32_t id, int64_t value) { return Add(id, kInt64, value); }
Self& Binary::Write(uint32_t id, int32_t value) { return Add(id, kInt32, value); }
Self& Binary::Write(uint32_t id, int8_t value) { return Add(id, kInt8, value); }
Self& Binary::Write(uint32_t id, bool value) { return AddTag(id, value ? kTrue : kFalse); }
Self& Binary::WriteNull(uint32_t id) { return AddTag(id, kNull); }
Self& Binary::Write(uint32_t id, StringRef text) { return AddSized(id, kText, text); }
Self& Binary::Write(StringRef key, PointerValue value) { return Add(key, kPointer, value.address); }
Self& Binary::Write(StringRef key, Int32Pair value) { return Add(key, kInt32Pair, value); }
Self& Binary::Write(StringRef key, double value) { return Add(key, kDouble, value); }
Self& Binary::Write(StringRef key, uint64_t value) { return Add(key, kUInt64, value); }
Self& Binary::Write(StringRef key, uint32_t value) { return Add(key, kUInt32, value); }
Self& Binary::Write(StringRef key, int64_t value) { return Add(key, kInt64, value); }
Self& Binary::Write(StringRef key, int32_t value) { return Add(key, kInt32, value); }
Self& Binary::Write(StringRef key, int8_t value) { return Add(key, kInt8, value); }
Self& Binary::Write(StringRef key, bool value) { return AddTag(key, value ? kTrue : kFalse); }
Self& Binary::WriteNull(StringRef key) { return AddTag(key, kNull); }
Self& Binary::Write(StringRef key, StringRef text) { return AddSized(key, kText, text); }
Self& Binary::WriteBytes(StringRef key, StringRef bytes) { return AddSized(key, kBytes, bytes); }
Self& Binary::BeginArray(uint32_t id) { return AddTag(id, kBeginArray); }
Self& Binary::BeginArray(StringRef key) { return AddTag(key, kBeginArray); }
Self& Binary::EndArray() { return AddTag({}, kEndArray); }
Self& Binary::BeginObject(uint32_t id) { return AddTag(id, kBeginObject); }
Self& Binary::BeginObject(StringRef key) { return AddTag(key, kBeginObject); }
Self& Binary::EndObject() { return AddTag({}, kEndObject); }

Self& Binary::Write(StringRef key, const char* text) {
  // A null text is stored like an empty one. The terminator is not copied: the last byte is
  // already zero from the resize in AddEntry.
  const size_t size = text ? std::strlen(text) : 0;
  char* to = AddEntry(key, kCString, size + 1);
  if (size) std::memcpy(to, text, size);
  return *this;
}

Self& Binary::Reset() {
  m_data.clear();
  m_digest.reset();
  return *this;
}

const std::array<unsigned char, 16>& BinaryKeyValueSerializer::GetDigest() const {
  // A const call may write m_digest, so two threads must not make the first call on one object
  // together.
  if (!m_digest) m_digest = Common::FourLaneHasher().Update(m_data).Digest();
  return *m_digest;
}

namespace {

// Calls what wrote the token, with a text or a number as the key.
template <class Key>
void ReplayToken(StringRef token, Key key, KeyValueSerializerBase& sink) {
  const char* payload = token.data() + 1;
  switch (token.Front()) {
    case kCString:
      // The payload can be passed as a C string because TokenSize counted the terminator into the
      // token.
      sink.Write(key, payload);
      break;
    case kText:
      sink.Write(key, token.SubView(5));
      break;
    case kDouble:
      sink.Write(key, Load<double>(payload));
      break;
    case kNull:
      sink.WriteNull(key);
      break;
    case kPointer:
      sink.Write(key, Load<PointerValue>(payload));
      break;
    case kInt8:
      sink.Write(key, Load<int8_t>(payload));
      break;
    case kInt32:
      sink.Write(key, Load<int32_t>(payload));
      break;
    case kInt64:
      sink.Write(key, Load<int64_t>(payload));
      break;
    case kUInt32:
      sink.Write(key, Load<uint32_t>(payload));
      break;
    case kUInt64:
      sink.Write(key, Load<uint64_t>(payload));
      break;
    case kInt32Pair:
      sink.Write(key, Load<Int32Pair>(payload));
      break;
    case kBeginArray:
      sink.BeginArray(key);
      break;
    case kBeginObject:
      sink.BeginObject(key);
      break;
    case kTrue:
    case kFalse:
      sink.Write(key, token.Front() == kTrue);
      break;
    default:
      break;
  }
}

}  // namespace

// Remembers a key token until its value arrives, then forgets it, so that elements without a key
// do not inherit the last one. Stops silently at the first incomplete token. The sink must not be
// this object, since `rest` looks into m_data, which an append may move.
void BinaryKeyValueSerializer::Replay(KeyValueSerializerBase& sink) const {
  StringRef rest = m_data;
  StringRef key;
  for (StringRef token; !(token = NextToken(rest)).empty();) {
    if (IsKey(token.Front())) {
      key = token;
      continue;
    }
    if (token.Front() == kEndArray) {
      sink.EndArray();
    } else if (token.Front() == kEndObject) {
      sink.EndObject();
    } else if (key.Front() == kShortId) {
      // Going through int16_t extends the sign, which undoes the short form: the bytes FF FF
      // become 0xFFFFFFFF again.
      ReplayToken(token, static_cast<uint32_t>(Load<int16_t>(key.data() + 1)), sink);
    } else if (key.Front() == kLongId) {
      ReplayToken(token, Load<uint32_t>(key.data() + 1), sink);
    } else {
      // Skips the tag and the length, 1 + 1 or 1 + 4 bytes. Entries without a key also come here
      // and rely on StringRef accepting Front and SubView when empty.
      const StringRef text = key.SubView(key.Front() == kShortKey ? 2 : 5);
      if (token.Front() == kBytes) {
        sink.WriteBytes(text, token.SubView(5));
      } else {
        ReplayToken(token, text, sink);
      }
    }
    key = StringRef();
  }
}

namespace {

struct Entry {
  StringRef key;    // its token
  StringRef value;  // with all that it holds
};

// Cuts one level of a stream into entries that point into `data`, which must stay unchanged while
// they are used. Nested arrays and objects remain whole inside the value of their entry.
std::vector<Entry> SplitEntries(StringRef data) {
  std::vector<Entry> entries;
  for (;;) {
    const char* start = data.data();
    StringRef token = NextToken(data);
    StringRef key;
    if (IsKey(token.Front())) {
      key = token;
      start += key.size();
      token = NextToken(data);
    }
    if (token.empty()) return entries;
    const char* end = start;
    // A plain value ends at once with depth 0. For an array of two numbers the depth runs 1, 1, 1,
    // 0, and the entry ends with the closing tag. If the data stop earlier, the entry keeps the
    // tokens read so far.
    for (int depth = 0; !token.empty(); token = NextToken(data)) {
      const char tag = token.Front();
      depth += (tag == kBeginArray || tag == kBeginObject) - (tag == kEndArray || tag == kEndObject);
      end = token.end();
      if (depth <= 0) break;
    }
    entries.push_back({key, StringRef(start, end - start)});
  }
}

// For each entry of a the one of b with the same key, or null; the first of several is matched with the first.
std::vector<const Entry*> MatchEntries(const std::vector<Entry>& a, const std::vector<Entry>& b) {
  const auto sorted = [](const std::vector<Entry>& entries) {
    std::vector<const Entry*> order;
    for (const Entry& entry : entries) order.push_back(&entry);
    // Orders by the bytes of the key token. The sort must be stable so that entries with equal
    // keys, including those without any, pair up in stream order.
    std::ranges::stable_sort(order, {}, [](const Entry* entry) { return entry->key.View(); });
    return order;
  };
  std::vector<const Entry*> matches(a.size());
  const std::vector<const Entry*> b_order = sorted(b);
  auto next = b_order.begin();
  for (const Entry* entry : sorted(a)) {
    while (next != b_order.end() && (*next)->key.View() < entry->key.View()) ++next;
    if (next == b_order.end()) break;
    // Moving on after a match uses each entry of b once: with k, k in a and a single k in b, the
    // second k of a stays null.
    if ((*next)->key == entry->key) matches[entry - a.data()] = *next++;
  }
  return matches;
}

void Append(const Entry& entry, std::string& out) { out.append(entry.key.View()).append(entry.value.View()); }

// Appends the entries that differ. Of objects on both sides only the members that do.
void DiffEntries(StringRef a, StringRef b, std::string& a_out, std::string& b_out) {
  const std::vector<Entry> a_entries = SplitEntries(a), b_entries = SplitEntries(b);
  const std::vector<const Entry*> matches = MatchEntries(a_entries, b_entries);
  std::vector<bool> is_matched(b_entries.size());
  for (size_t i = 0; i < a_entries.size(); ++i) {
    const Entry& entry = a_entries[i];
    const Entry* match = matches[i];
    if (match) is_matched[match - b_entries.data()] = true;
    // Compares tags as well as payloads, so 1 as int32 and 1 as int64 count as different.
    if (match && match->value == entry.value) continue;
    if (!match || entry.value.Front() != kBeginObject || match->value.Front() != kBeginObject) {
      Append(entry, a_out);
      if (match) Append(*match, b_out);
      continue;
    }
    const size_t a_size = a_out.size(), b_size = b_out.size();
    const size_t head = entry.key.size() + 1;
    a_out.append(entry.key.View()) += kBeginObject;
    b_out.append(entry.key.View()) += kBeginObject;
    // Drops the begin and end tags, one byte each, to leave the members.
    DiffEntries(entry.value.SubView(1, entry.value.size() - 2), match->value.SubView(1, match->value.size() - 2), a_out,
                b_out);
    // Both sides grew by no more than the key and begin tag, so the members brought no difference,
    // as with {x, y} against {y, x}. The openings are taken back, otherwise empty objects would be
    // reported.
    if (a_out.size() == a_size + head && b_out.size() == b_size + head) {  // only the order differs
      a_out.resize(a_size);
      b_out.resize(b_size);
    } else {
      a_out += kEndObject;
      b_out += kEndObject;
    }
  }
  for (size_t i = 0; i < b_entries.size(); ++i) {
    if (!is_matched[i]) Append(b_entries[i], b_out);
  }
}

}  // namespace

// The entries point into both m_data strings, so the results are collected apart and moved in at
// the end. Equal streams leave both empty. The result speaks of `a` only: if b merely has an
// additional top-level entry, this is false although b keeps that entry.
bool BinaryKeyValueSerializer::Diff(BinaryKeyValueSerializer& a, BinaryKeyValueSerializer& b) {
  std::string a_rest, b_rest;
  if (a.m_data != b.m_data) DiffEntries(a.m_data, b.m_data, a_rest, b_rest);
  a.m_data = std::move(a_rest);
  b.m_data = std::move(b_rest);
  a.m_digest.reset();
  b.m_digest.reset();
  return !a.m_data.empty();
}

}  // namespace qox
