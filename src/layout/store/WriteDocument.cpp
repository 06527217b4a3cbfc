/*
 * Turns a document, or the state of one element, into keys and values on a serializer. Elements go
 * from PutElement through PutMembers and PutUnusual to Put, which picks the form by the type of
 * the value and comes back to PutMembers for parts that have properties. For a document, what is
 * as usual is left out, and what elements share is written once as a record and named wherever it
 * is used. Records are filled during the walk over the tree, so they follow the document under
 * "Resources". A state holds everything in place, with nulls for what is lacking, so that two
 * states can be compared key by key; it leaves out the children of its element.
 */
#include <map>

#include "base/core/Exception.h"
#include "base/format/BinaryKeyValueSerializer.h"
#include "base/text/Base64Text.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/store/StoredDocument.h"
#include "layout/store/StoredProperties.h"
#include "layout/store/StoredTypes.h"

namespace qox::Layout {
namespace {

// Decides what a document may leave out, so in doubt the answer is no. Lists and maps are only
// alike when both are empty, optional values only when both are lacking. Shared pointers are
// compared by address, so an empty style that isn't the blank's own still gets written.
template <class T>
bool IsSame(const T& a, const T& b) {
  // Text has to come first: std::string has an allocator_type too, and the next case would call
  // equal texts different unless both are empty.
  if constexpr (std::is_same_v<T, std::string>)
    return a == b;
  else if constexpr (requires { typename T::allocator_type; })
    return a.empty() && b.empty();
  else if constexpr (kIsOptional<T>)
    return !a && !b;
  else if constexpr (std::is_same_v<T, GivenLength>)
    return a.GetPoints().value == b.GetPoints().value;
  else if constexpr (kHasProperties<T>)
    return std::apply([&](const auto&... one) { return (IsSame(a.*one.member, b.*one.member) && ...); },
                      kProperties<T>);
  else if constexpr (std::equality_comparable<T>)
    return a == b;
  else
    return false;
}

// Serves for one document or one state, since names, serials and records pile up in its members.
class DocumentWriter {
public:
  // A state is written whole, with all that is shared in its place.
  DocumentWriter(KeyValueSerializerBase& into, bool is_state) : m_root(into), m_into(&into), m_is_state(is_state) {}

  // VisitElement hands over the element as its own type, which selects the right property list and
  // the right PutMore.
  void PutElement(const Element& element) {
    for (const auto& [kind, number] : kTypeNumbers)
      if (kind == element.GetKind()) Put("Type", number);
    VisitElement(element, [&](const auto& one) { PutMembers(one); });
    if (const ContentNode* node = AsNode(&element); node && !m_is_state) PutChildren(*node);
  }
  void PutDocument(const FlowDocument& document) {
    m_into->BeginObject("Document");
    PutMembers(document);
    PutChildren(document);
    // The object must be closed first, because the records go to the same root and stand beside
    // "Document", not in it.
    m_into->EndObject();
    PutRecords();
  }

private:
  struct Records {
    std::map<std::array<unsigned char, 16>, size_t> numbers;  // by their digests
    std::vector<BinaryKeyValueSerializer> all;
  };

  void PutChildren(const ContentNode& node) {
    // An element without children gets no key at all, not an empty list.
    if (!node.First()) return;
    const Level level(*this);
    BeginArray("Children");
    for (const Element* child = node.First(); child; child = child->Next()) {
      m_into->BeginObject(StringRef());
      PutElement(*child);
      m_into->EndObject();
    }
    m_into->EndArray();
  }

  void PutRecords() {
    if (m_records.empty()) return;
    m_root.BeginObject("Resources");
    for (const auto& [kind, records] : m_records)
      for (size_t i = 0; i < records.all.size(); ++i) {
        // Counts from 1 like the names given in PutShared: the second shape is at index 1 and is
        // called Shape2.
        m_root.BeginObject(kind + std::to_string(i + 1));
        records.all[i].Replay(m_root);
        m_root.EndObject();
      }
    m_root.EndObject();
  }

  // Number 0 means that the key has only a text. "Type" has the number 1, for example, and is
  // written as that.
  template <class Value>
  void Emit(const PropertyKey& key, const Value& value) {
    if (key.GetNumber())
      m_into->Write(key.GetNumber(), value);
    else
      m_into->Write(key.GetText(), value);
  }
  void PutNull(const PropertyKey& key) { m_into->WriteNull(key.GetText()); }
  void BeginArray(const PropertyKey& key) {
    key.GetNumber() ? m_into->BeginArray(key.GetNumber()) : m_into->BeginArray(key.GetText());
  }
  void BeginObject(const PropertyKey& key) {
    key.GetNumber() ? m_into->BeginObject(key.GetNumber()) : m_into->BeginObject(key.GetText());
  }

  // The order of the cases matters. Every uint64_t is taken for a serial and must be caught before
  // the arithmetic types: the first one met becomes 1, the next new one 2, one seen before gets
  // its old number, and 0 stays 0. A plain 64-bit count would lose its value here.
  template <class T>
  void Put(const PropertyKey& key, const T& value) {
    if constexpr (std::is_same_v<T, uint64_t>)  // a serial: equal documents are written alike
      Emit(key, value ? static_cast<uint32_t>(m_serials.try_emplace(value, m_serials.size() + 1).first->second) : 0u);
    else if constexpr (std::is_arithmetic_v<T>)
      Emit(key, value);
    else if constexpr (std::is_enum_v<T>)
      Emit(key, static_cast<int32_t>(value));
    else if constexpr (std::is_same_v<T, std::string>)
      Emit(key, StringRef(value));
    else if constexpr (std::is_same_v<T, GivenLength>)
      Emit(key, value.GetPoints().value);
    else if constexpr (std::is_same_v<T, Vec>)
      Emit(key, Int32Pair{value.x, value.y});
    else if constexpr (std::is_same_v<T, Matrix2D>)
      PutAll(key, std::array{value.m_a, value.m_b, value.m_c, value.m_d, value.m_h, value.m_v});
    else if constexpr (kIsOptional<T>)
      value ? Put(key, *value) : PutNull(key);
    else if constexpr (kIsShared<T>)
      PutShared(key, value);
    else
      PutLarge(key, value);
  }
  template <class T>
  void PutLarge(const PropertyKey& key, const T& value) {
    BeginObject(key);
    PutMembers(value);
    m_into->EndObject();
  }
  template <class T>
  void PutLarge(const PropertyKey& key, const std::vector<T>& values) {
    PutAll(key, values);
  }
  template <class T, size_t kSize>
  void PutLarge(const PropertyKey& key, const std::array<T, kSize>& values) {
    PutAll(key, values);
  }
  // Each side is compared with its own usual value, so a margin that differs only on the left is
  // written as "Left" alone.
  template <class T>
  void PutLarge(const PropertyKey& key, const Sides<T>& sides, const Sides<T>& usual = {}) {
    BeginObject(key);
    for (const auto& [side, name] : kStoredSides) PutUnusual(name, sides[side], usual[side]);
    m_into->EndObject();
  }
  // The key of the map goes into the entry as "Id", beside the members of the value.
  template <class T>
  void PutLarge(const PropertyKey& key, const std::map<int32_t, T>& values) {
    BeginArray(key);
    for (const auto& [number, value] : values) {
      m_into->BeginObject(StringRef());
      Put("Id", number);
      PutMembers(value);
      m_into->EndObject();
    }
    m_into->EndArray();
  }
  // Entries are put without comparing them to anything usual, since leaving one out would move
  // those behind it.
  template <class Values>
  void PutAll(const PropertyKey& key, const Values& values) {
    const Level level(*this);
    BeginArray(key);
    for (const auto& value : values) Put(PropertyKey(), value);
    m_into->EndArray();
  }

  // Finds the name of a shared thing by its address or, for one not met before, by the digest of
  // what it contains. Two equal styles at different addresses thus get one record: the first
  // becomes TStyle1, and the second finds that number and drops its own copy.
  template <class T>
  void PutShared(const PropertyKey& key, const std::shared_ptr<T>& shared) {
    if (!shared) return PutNull(key);
    const Level level(*this);
    if (m_is_state) {
      BeginObject(key);
      PutRecord(*shared);
      m_into->EndObject();
      return;
    }
    // This reference has to outlast PutRecord, which may add names for things inside this one;
    // entries of a std::map stay where they are. The name is empty until then, so a style that is
    // its own base goes round until Level stops it.
    std::string& name = m_names[shared];
    if (name.empty()) {
      BinaryKeyValueSerializer record;
      // Redirects all writing into the record. Shared things inside do the same with their own, so
      // their records are finished first and only their names end up in this one: a base gets
      // TStyle1, the style built on it TStyle2.
      KeyValueSerializerBase* outer = std::exchange(m_into, &record);
      PutRecord(*shared);
      m_into = outer;
      constexpr const char* kKind = kRecordName<std::remove_const_t<T>>;
      Records& records = m_records[kKind];
      // The digest must be taken before the record is moved away below.
      const auto [number, is_new] = records.numbers.try_emplace(record.GetDigest(), records.all.size() + 1);
      if (is_new) records.all.push_back(std::move(record));
      name = kKind + std::to_string(number->second);
    }
    Emit(key, StringRef(name));
  }

  template <class T>
  void PutRecord(const T& shared) {
    PutMembers(shared);
    if constexpr (std::is_same_v<T, Group>) PutChildren(shared);
  }

  // The blank to compare with is made once for each type and then kept.
  template <class T>
  void PutMembers(const T& value) {
    static const T usual = MakeBlank<T>();
    PutMembers(value, usual);
  }
  // What is as usual isn't written. Parts may have their own idea of what that is, depending on where they stand.
  template <class T>
  void PutMembers(const T& value, const T& usual) {
    // Two properties with one key would overwrite each other when read; this stops the build
    // instead.
    static_assert(HasEachKeyOnce<T>());
    std::apply(
        [&](const auto&... property) {
          (PutUnusual(property.key, value.*property.member, usual.*property.member), ...);
        },
        kProperties<T>);
    PutMore(value);
  }
  template <class T>
  void PutUnusual(const PropertyKey& key, const T& value, const T& usual) {
    if (!m_is_state && IsSame(value, usual)) return;
    // A part is compared with the same part of the blank around it, not with a blank of its own
    // type.
    if constexpr (kHasProperties<T>) {
      BeginObject(key);
      PutMembers(value, usual);
      m_into->EndObject();
    } else {
      Put(key, value);
    }
  }
  template <class T>
  void PutUnusual(const PropertyKey& key, const Sides<T>& sides, const Sides<T>& usual) {
    if (m_is_state || !IsSame(sides, usual)) PutLarge(key, sides, usual);
  }
  // Goes through a style, so that a plain format is written with the same keys as one.
  void PutMembers(const ResolvedFormat& format) { PutMembers(Style().SetFormat(format)); }
  void PutMembers(const Style& style) { PutStated(style, kStylePlaces); }
  // The address is put as a serial, so two lists with equal levels have different contents and
  // digests and stay two records.
  void PutMembers(const ListStyle& style) {
    if (!m_is_state) Put("Id", uint64_t{reinterpret_cast<uintptr_t>(&style)});  // somebody may change only this one
    Put("Levels", style.GetLevels());
  }
  // The type is the place in the variant, so the order of its alternatives belongs to the written
  // form.
  void PutMembers(const math::Part& part) {
    Put("Type", static_cast<int32_t>(part.what.index()));
    Put("Style", part.style);
    std::visit([&](const auto& what) { PutMembers(what); }, part.what);
  }
  // The picture is opened and read whole here. An error from that ends the writing.
  void PutMembers(const ImageSource& source) {
    if (source.is_as_stored || m_is_state) Put("AsStored", source.is_as_stored);
    const std::vector<unsigned char> bytes = Filters::ReadAll(*source.open());
    Put("Data", Common::Base64EncodeText(bytes.data(), bytes.size()));
  }
  void PutMembers(const EmbeddedFonts& fonts) {
    BeginArray("Children");
    for (const EmbeddedFonts::Font& font : fonts.GetFonts()) {
      m_into->BeginObject(StringRef());
      Put("Name", font.name);
      Put("Bold", font.bold);
      Put("Italic", font.italic);
      if (font.data) Put("Data", Common::Base64EncodeText(font.data->Bytes().data(), font.data->Bytes().size()));
      m_into->EndObject();
    }
    m_into->EndArray();
    m_into->BeginObject("OtherNames");
    for (const auto& [name, other] : fonts.GetOtherNames()) m_into->Write(name, StringRef(other));
    m_into->EndObject();
  }

  // The members are template arguments of FindOwn, so the properties are gone through by index at
  // compile time and not in a loop.
  template <size_t... kIndex>
  void PutStated(const Style& style, std::index_sequence<kIndex...>) {
    if (m_is_state || !style.GetBases().empty()) Put("Bases", style.GetBases());
    (PutStated<std::get<kIndex>(kStyleProperties).member>(style, std::get<kIndex>(kStyleProperties).key), ...);
    for (const auto& [flag, key] : kStoredFlags) {
      // Whether a flag is stated and whether it is on are two questions: false means turned off,
      // null in a state means left to the bases.
      if (style.GetStatedFlags() & flag)
        Put(key, (style.GetOwnFlags() & flag) != 0);
      else if (m_is_state)
        PutNull(key);
    }
  }
  template <auto kProperty>
  void PutStated(const Style& style, const PropertyKey& key) {
    // Takes only what the style says itself; values from bases stay with the bases, so later
    // changes to those still show.
    if (const auto* value = style.FindOwn<kProperty>())
      Put(key, *value);
    else if (m_is_state)
      PutNull(key);
  }

  // What is no plain member
  template <class T>
  void PutMore(const T&) {}
  // Needs exactly as many points as the steps take together, as the iterator isn't checked against
  // the end.
  void PutMore(const Shape& shape) {
    if (shape.steps.empty()) return;
    std::vector<Unit> path;  // each step in front of its points
    auto point = shape.points.begin();
    for (const Shape::Step step : shape.steps) {
      path.push_back(static_cast<Unit>(step));
      for (size_t count = CountPoints(step); count > 0; --count, ++point) path.insert(path.end(), {point->x, point->y});
    }
    Put("Path", path);
  }
  void PutMore(const TableCell& cell) {
    if (m_is_state || cell.GetColumnSpan() != 1) Put("HorizontalSpan", cell.GetColumnSpan());
    if (m_is_state || cell.GetRowSpan() != 1) Put("VerticalSpan", cell.GetRowSpan());
  }
  // A function can't be written, so its result is, unless the field has a text already. Any field
  // that the function asks for is shown as "1".
  void PutMore(const Field& field) {
    if (!field.compute || !field.otherwise.empty() || m_is_state) return;
    const auto show = [](const Field&) { return std::string("1"); };  // as on the first page
    Put("Text", field.compute(show).value_or(std::string()));
  }
  // In a state the null tells that there was no drawing, so that going back to it can remove a
  // later one.
  void PutMore(const Box& box) {
    if (box.draw_shapes)
      Put("Shapes", RecordShapes(box));
    else if (m_is_state)
      PutNull("Shapes");
  }

  // Counts for as long as it lives, so each way out of a function gives the level back. The limit
  // ends the recursion with an exception before the stack runs out, and the serializer is then
  // left with half a document.
  class Level {
  public:
    explicit Level(DocumentWriter& writer) : m_count(writer.m_levels) {
      QOX_REQUIRE(++m_count <= kMostStoredLevels, "The document has too many levels");
    }
    ~Level() { --m_count; }

  private:
    uint32_t& m_count;
  };

  KeyValueSerializerBase& m_root;
  KeyValueSerializerBase* m_into;  // the root, or the record in hand
  const bool m_is_state;
  uint32_t m_levels = 0;
  std::map<uint64_t, size_t> m_serials;
  std::map<std::shared_ptr<const void>, std::string> m_names;  // keeps what it names alive
  std::map<std::string, Records> m_records;                    // by their kinds
};

}  // namespace

// A new writer for each call starts all numbers at 1 again, which equal documents need to give
// equal output.
void WriteDocument(const FlowDocument& document, KeyValueSerializerBase& into) {
  DocumentWriter(into, false).PutDocument(document);
}

void WriteState(const Element& element, KeyValueSerializerBase& into) {
  DocumentWriter(into, true).PutElement(element);
}

}  // namespace qox::Layout
