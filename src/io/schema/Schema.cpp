/*
 * Answers questions about names, literals and classes from one packed, constant table. Header
 * gives the counts and the offsets from the start of the table, and the row types are laid over
 * the bytes as they are. Names, literals and children are found by hashing, URIs by a plain
 * search. FindClass joins these lookups with the place of a node in its tree.
 */
#include "io/schema/Schema.h"

#include "base/core/BuiltinData.h"
#include "io/schema/Node.h"
#include "io/schema/office/mc.h"

namespace qox::XML::Schema {
namespace {

// Read in place by a cast, like the rows below. Order and width of the fields must match what the
// script packs, and the table has to be aligned for 32-bit numbers.
struct Header {
  uint32_t uris, namespaces, names, literals, child_slots, name_slots, literal_slots, classes;
  uint32_t uri_rows, namespace_rows, name_rows, literal_rows, child_rows, name_table, literal_table, marks, texts;
};
struct TextRow {
  uint32_t text;
  uint16_t length, space;
};
struct NamespaceRow {
  uint32_t prefix;
  uint8_t length, ignorable;
  uint16_t uri;
};
struct LiteralRow {
  uint32_t text, length;
};
struct ChildRow {
  uint16_t parent, name, type, position;
};

const unsigned char* Table() { return BuiltinOfficeSchema(); }
const Header& Head() { return *reinterpret_cast<const Header*>(Table()); }

template <class Row>
const Row* Rows(uint32_t offset) {
  return reinterpret_cast<const Row*>(Table() + offset);
}

// Offsets of texts count from the start of the texts, not of the table.
StringRef Text(uint32_t offset, size_t length) { return {Table() + Head().texts + offset, length}; }

// The entry for which `is_it` holds, among those that the slots from `hash` on lead to.
template <class Test>
uint16_t Probe(uint32_t table, uint32_t slots, uint32_t hash, Test is_it) {
  // The number of slots must be a power of two for the mask to work, and one slot must stay free,
  // or the search for an unknown text would never end. With 8 slots, hash 15 tries slots 7, 0, 1
  // and so on.
  const auto* slot = Rows<uint16_t>(table);
  for (uint32_t i = hash & (slots - 1); slot[i]; i = (i + 1) & (slots - 1)) {
    if (is_it(slot[i])) return slot[i];
  }
  return 0;
}

}  // namespace

// FNV-1a with the namespace mixed into its start value. The packed tables are laid out by this
// hash, so a change here needs tables made anew. The last step folds high bits into the low ones,
// which choose the slot.
uint32_t Hash(uint32_t space, StringRef text) {
  uint32_t value = 2166136261U ^ space;
  for (char c : text) value = (value ^ static_cast<unsigned char>(c)) * 16777619U;
  return value ^ value >> 15;
}

uint16_t FindNamespace(StringRef uri) {
  const auto* row = Rows<TextRow>(Head().uri_rows);
  for (uint32_t i = 0; i < Head().uris; ++i) {
    if (row[i].length == uri.size() && Text(row[i].text, row[i].length) == uri) return row[i].space;
  }
  return 0;
}

uint16_t CountNamespaces() { return static_cast<uint16_t>(Head().namespaces); }

// The number isn't checked here or in the lookups by Name and Token below. Ids that a Tree has
// added lie beyond the table, so Tree sorts them out first.
StringRef Prefix(uint16_t space) {
  const auto& row = Rows<NamespaceRow>(Head().namespace_rows)[space];
  return Text(row.prefix, row.length);
}

StringRef Uri(uint16_t space, StringRef beginning) {
  if (!space) return {};
  const auto* row = Rows<TextRow>(Head().uri_rows);
  // The URIs of a namespace lie in a row from this one on. If none has the wanted beginning, the
  // first is returned.
  const uint16_t first = Rows<NamespaceRow>(Head().namespace_rows)[space].uri;
  for (uint32_t i = first; i < Head().uris && row[i].space == space; ++i) {
    if (const StringRef uri = Text(row[i].text, row[i].length); uri.StartsWith(beginning)) return uri;
  }
  return Text(row[first].text, row[first].length);
}

bool IsIgnorable(uint16_t space) { return Rows<NamespaceRow>(Head().namespace_rows)[space].ignorable; }

Name FindName(uint16_t space, StringRef local) {
  const auto* row = Rows<TextRow>(Head().name_rows);
  return Name{Probe(Head().name_table, Head().name_slots, Hash(space, local),
                    [&](uint16_t i) { return row[i].space == space && Text(row[i].text, row[i].length) == local; })};
}

uint16_t CountNames() { return static_cast<uint16_t>(Head().names); }

StringRef LocalName(Name name) {
  const auto& row = Rows<TextRow>(Head().name_rows)[static_cast<uint16_t>(name)];
  return Text(row.text, row.length);
}

uint16_t NamespaceOf(Name name) { return Rows<TextRow>(Head().name_rows)[static_cast<uint16_t>(name)].space; }

Token FindToken(StringRef literal) {
  const auto* row = Rows<LiteralRow>(Head().literal_rows);
  return Token{Probe(Head().literal_table, Head().literal_slots, Hash(0, literal),
                     [&](uint16_t i) { return Text(row[i].text, row[i].length) == literal; })};
}

StringRef Literal(Token token) {
  const auto& row = Rows<LiteralRow>(Head().literal_rows)[static_cast<uint16_t>(token)];
  return Text(row.text, row.length);
}

Child FindChild(uint16_t parent_type, Name name) {
  const auto* row = Rows<ChildRow>(Head().child_rows);
  const uint32_t last = Head().child_slots - 1;
  uint32_t hash = (uint32_t{parent_type} << 16 | static_cast<uint16_t>(name)) * 0x9E3779B1U;
  // Parent and name form one key: parent 5 and name 7 give 0x00050007. A parent of 0 marks a free
  // slot, which works because class 0 is no class.
  for (uint32_t i = (hash ^ hash >> 15) & last; row[i].parent; i = (i + 1) & last) {
    if (row[i].parent == parent_type && row[i].name == static_cast<uint16_t>(name)) {
      return {row[i].type, row[i].position};
    }
  }
  return {};
}

uint16_t FindClass(const Node& parent, Name name) {
  if (name == mc::el::AlternateContent) return mc::AlternateContent::kType;
  const bool in_branch = parent.Type() == mc::Choice::kType || parent.Type() == mc::Fallback::kType;
  const Node* model = &parent;
  // Each step goes from a branch past its mc:AlternateContent to what holds that, so nested ones
  // are left one after another.
  while (model->Parent() && (model->Type() == mc::Choice::kType || model->Type() == mc::Fallback::kType))
    model = model->Parent()->Parent();
  uint16_t type = FindChild(model->Type(), name).type;
  // What the parent's model doesn't know may still be an element that can start a document, if the
  // parent takes any such element or is a branch.
  if (!type && (in_branch || Marks(model->Type()) & kAny)) type = FindChild(kDocument, name).type;
  return type ? type : uint16_t{kUnknown};
}

uint8_t Marks(uint16_t type) { return Table()[Head().marks + type]; }

}  // namespace qox::XML::Schema
