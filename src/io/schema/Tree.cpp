/*
 * Builds and changes a tree whose nodes lie in a TreeMemory and refer to each other by relative
 * links. Siblings form a ring: the parent links to its last child, and that one leads back to the
 * first. Insert finds the class of a new node, Place its position by the schema, and LinkAfter
 * ties it into the ring. Removal only unties nodes. Names and namespaces that the schema lacks get
 * numbers that follow its own.
 */
#include "io/schema/Tree.h"

#include "base/core/Exception.h"
#include "io/schema/Schema.h"
#include "io/schema/TreeMemory.h"
#include "io/schema/office/mc.h"

namespace qox::XML {
namespace {

constexpr size_t kMaxIds = 0xFFFF;  // of names, and of namespaces

Node& Writable(const Node& node) { return const_cast<Node&>(node); }  // all nodes belong to a tree that can be changed

// Where the schema puts a child; mc:AlternateContent stands where its content would.
int PositionOf(const Node& parent, const Node& child) {
  // Goes down through the first branch to its first content, and through nested ones likewise. An
  // empty mc:AlternateContent is looked up by its own name. -1 means that the schema has no place
  // for the child.
  const Node* node = &child;
  while (node->Type() == mc::AlternateContent::kType && node->First() && node->First()->First())
    node = node->First()->First();
  const Schema::Child found = Schema::FindChild(parent.Type(), node->GetName());
  return found.type ? found.position : -1;
}

// The sibling of `node`, or itself, that is or holds `inner`; null when none does.
const Node* SiblingAround(const Node& node, const Node& inner) {
  const Node* around = &inner;
  while (around && around->Parent() != node.Parent()) around = around->Parent();
  return around;
}

// Whether `last` is `first`, lies in it or comes after it.
bool Precedes(const Node& first, const Node& last) {
  // Climbs from `first` until one of the siblings there is or holds `last`. Both must belong to
  // one tree, so that the climb ends at the root at the latest.
  const Node* from = &first;
  while (!SiblingAround(*from, last)) from = from->Parent();
  const Node* around = SiblingAround(*from, last);
  // If the climb has led to `last` itself, that node holds `first` and so begins before it.
  if (around == from) return from == &first;
  while (from && from != around) from = from->Next();
  return from;
}

}  // namespace

Tree::Tree() : m_memory(std::make_unique<TreeMemory>()), m_root(&m_memory->AddNode()) {
  m_root->m_type = Schema::kDocument;
}
Tree::Tree(Tree&&) noexcept = default;
Tree::~Tree() = default;

// All nodes given out before become invalid. Names and namespaces stay, so their numbers can still
// be used.
void Tree::Clear() {
  m_memory->ReturnTo({0, reinterpret_cast<std::byte*>(m_root)});  // the first of all nodes
  m_root = &m_memory->AddNode();
  m_root->m_type = Schema::kDocument;
  // It would point into memory that has been given back.
  m_placed = nullptr;
}

StringRef Tree::LocalName(Name name) const {
  const auto id = static_cast<uint16_t>(name);
  // If the schema had 5000 names, 5002 would be m_names[2]. Namespaces are split in the same way.
  return id < Schema::CountNames() ? Schema::LocalName(name) : StringRef(m_names[id - Schema::CountNames()].text);
}

uint16_t Tree::SpaceOf(Name name) const {
  const auto id = static_cast<uint16_t>(name);
  return id < Schema::CountNames() ? Schema::NamespaceOf(name) : m_names[id - Schema::CountNames()].space;
}

StringRef Tree::SpaceUri(uint16_t space) const {
  return space < Schema::CountNamespaces() ? Schema::Uri(space)
                                           : StringRef(m_spaces[space - Schema::CountNamespaces()].uri);
}

StringRef Tree::Uri(Name name) const { return SpaceUri(SpaceOf(name)); }

// Compares without the namespace; of several attributes with the same local name the first counts.
std::optional<StringRef> Tree::FindAttribute(const Node& node, StringRef local_name) const {
  for (uint16_t i = 0; i < node.m_value_count; ++i)
    if (LocalName(node.Values()[i].name) == local_name) return node.Values()[i].Get();
  return std::nullopt;
}

// The prefix is kept only when the URI is new. A later call with another prefix gets the same
// number and changes nothing.
uint16_t Tree::AddSpace(StringRef uri, StringRef prefix) {
  if (uint16_t known = Schema::FindNamespace(uri)) return known;
  size_t i = 0;
  while (i < m_spaces.size() && m_spaces[i].uri != uri.View()) ++i;
  if (i == m_spaces.size()) m_spaces.push_back({uri.ToStdString(), prefix.ToStdString()});
  QOX_REQUIRE(i + Schema::CountNamespaces() < 1000, "Too many namespaces");
  return static_cast<uint16_t>(i + Schema::CountNamespaces());
}

Name Tree::AddName(uint16_t space, StringRef local) {
  if (space < Schema::CountNamespaces()) {
    // The schema goes first, so that a known name gets the number that the constants in the
    // headers have.
    if (Name known = Schema::FindName(space, local); known != Name{}) return known;
  }
  const size_t next = Schema::CountNames() + m_names.size();
  // The next number is used only if the pair is new; otherwise the row keeps the one it has.
  const auto [row, added] = m_name_index.try_emplace({space, local.ToStdString()}, Name{static_cast<uint16_t>(next)});
  if (added) {
    QOX_REQUIRE(next < kMaxIds, "Too many names");
    m_names.push_back({local.ToStdString(), space});
  }
  return row->second;
}

void Tree::Append(Node& parent, Node& child) { LinkAfter(parent, parent.At(parent.m_last), child); }

// Without a previous sibling the child becomes the first.
void Tree::LinkAfter(Node& parent, const Node* previous, Node& child) {
  child.m_parent = TreeMemory::Link(child, parent);
  const Node* const last = parent.At(parent.m_last);
  if (last) {
    // In the ring A, B, a child C put after A gives A, C, B. Without a previous sibling it goes
    // between B and A, which makes it the first while B stays the last.
    Node& before = Writable(previous ? *previous : *last);  // the last one leads to the first
    child.m_next = TreeMemory::Link(child, *before.At(before.m_next));
    before.m_next = TreeMemory::Link(before, child);
  } else {
    // 0 would mean no link, so an only child needs the special value to lead to itself.
    child.m_next = Node::kSelf;
  }
  // Holds for an empty parent too, where both are null.
  if (previous == last) parent.m_last = TreeMemory::Link(parent, child);
}

const Node& Tree::Insert(const Node& parent, Name name) {
  Node& child = m_memory->AddNode();
  // Name and class must be set before Place, which looks up the position by them.
  child.m_name = name;
  child.m_type = Schema::FindClass(parent, name);
  Place(Writable(parent), child);
  return child;
}

const Node& Tree::Put(const Node& parent, Name name) {
  for (const Node *child = parent.First(), *next; child; child = next) {
    // Taken before the removal, because a node without a parent has no Next.
    next = child->Next();
    if (child->GetName() == name) Remove(*child);
  }
  return Insert(parent, name);
}

// Puts the child behind all siblings that may stand before it. Many come one after the other, so the search goes on
// from the last place.
void Tree::Place(Node& parent, Node& child) {
  const int position = PositionOf(parent, child);
  const auto may_precede = [&](const Node* node) {
    const int its = PositionOf(parent, *node);
    // A sibling unknown to the schema doesn't count as a place to start from, but the search below
    // passes over it, as -1 is below any position.
    return its >= 0 && its <= position;
  };
  const Node* previous = parent.At(parent.m_last);
  // A child that the schema doesn't know, or that may follow the last one, goes to the end without
  // a search.
  if (position >= 0 && previous && !may_precede(previous)) {
    // The last placed node may lie deeper, so its ancestor among these children is taken. If it
    // was removed, its chain of parents ends early and the search starts at the first child.
    previous = m_placed;
    while (previous && previous->Parent() != &parent) previous = previous->Parent();
    if (previous && !may_precede(previous)) previous = nullptr;
    const Node* next = previous ? previous->Next() : parent.First();
    // Equal positions are passed, so repeated elements keep the order in which they come. Among
    // positions 1, 3 and 5 a new 3 goes behind the old one.
    for (; next && PositionOf(parent, *next) <= position; next = next->Next()) previous = next;
  }
  LinkAfter(parent, previous, child);
  m_placed = &child;
}

// Both must be siblings, with `last` not before `first`. The nodes lose their parent but keep
// their memory and what they hold.
void Tree::RemoveSiblings(const Node& first, const Node& last) {
  QOX_REQUIRE(first.Parent(), "The root of a tree can't be removed");
  Node& parent = Writable(*first.Parent());
  // The ring has no links backwards, so it is followed from the last child until a node leads to
  // `first`.
  Node* previous = &Writable(*parent.At(parent.m_last));
  while (previous->At(previous->m_next) != &first) previous = &Writable(*previous->At(previous->m_next));
  const Node* next = last.At(last.m_next);
  // The range reaches all around the ring, so no child is left.
  if (next == &first) {
    parent.m_last = 0;
  } else {
    previous->m_next = TreeMemory::Link(*previous, *next);
    if (parent.At(parent.m_last) == &last) parent.m_last = TreeMemory::Link(parent, *previous);
  }
  for (const Node *node = &first, *after; node; node = after) {
    // Follows the bare link, since Next depends on the parent's last child, which may just have
    // changed.
    after = node == &last ? nullptr : node->At(node->m_next);
    Writable(*node).m_parent = 0;
  }
}

// Removes what lies between two nodes in document order, both included, but leaves the elements
// that hold `last`. With p1 holding a, b and p2 holding c, d, the range from b to c leaves p1 with
// a and p2 with d.
void Tree::RemoveRange(const Node& first, const Node& last) {
  QOX_REQUIRE(Precedes(first, last), "The end of a range comes before its start");
  const Node* from = &first;
  for (const Node* around; (around = SiblingAround(*from, last)) != &last;) {
    // If a sibling holds `last`, the work goes on among its children. If none does, it goes on at
    // the next node after the nearest ancestor that has one. This is found before the removal cuts
    // the link to the parent.
    const Node* next = around ? around->First() : from->Parent();
    if (!around) {
      while (!next->Next()) next = next->Parent();
      next = next->Next();
    }
    const Node* end = from;
    while (end != around && end->Next() != around) end = end->Next();
    // Equal when `from` itself holds `last`; then nothing goes on this level.
    if (end != around) RemoveSiblings(*from, *end);
    from = next;
  }
  RemoveSiblings(*from, last);
}

void Tree::Unset(const Node& node, Name attribute) {
  auto* values = const_cast<Node::Value*>(node.Values());
  for (uint16_t i = 0; i < node.m_value_count; ++i) {
    if (values[i].name != attribute) continue;
    // Moves the later values down by one. The inner loop uses up `i`, so the outer one ends with
    // it.
    for (; i + 1 < node.m_value_count; ++i) {  // a long text is found from where its value lies
      values[i].name = values[i + 1].name;
      m_memory->SetText(values[i], values[i + 1].Get());
    }
    --Writable(node).m_value_count;
  }
}

// An attribute that exists gets its new text where it is. Otherwise a list longer by one is made,
// and every text is set anew because long ones are linked from the address of their value.
void Tree::SetValue(const Node& node, Name name, StringRef text) {
  Node& target = Writable(node);
  auto* values = const_cast<Node::Value*>(node.Values());
  for (uint16_t i = 0; i < node.m_value_count; ++i) {
    if (values[i].name == name) return m_memory->SetText(values[i], text);
  }
  // The count has 16 bits; one more than 65535 would wrap to 0.
  QOX_REQUIRE(node.m_value_count < kMaxIds, "Too many attributes");
  Node::Value* longer = m_memory->AddValues(node.m_value_count + 1);
  for (uint16_t i = 0; i < node.m_value_count; ++i) {
    longer[i].name = values[i].name;
    m_memory->SetText(longer[i], values[i].Get());
  }
  longer[node.m_value_count].name = name;
  m_memory->SetText(longer[node.m_value_count], text);
  // The node turns to the new list only after the old values have been read from the previous one.
  target.m_values = TreeMemory::Link(&target, longer);
  ++target.m_value_count;
}

}  // namespace qox::XML
