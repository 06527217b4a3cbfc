#include "sdf/trees/NTreeNode.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::SDF {

namespace {

constexpr size_t kMostElements = 40;  // of an array in a node: kids, or keys and values
constexpr size_t kKeptElements = 20;  // in a node that was split

N LeafKey(TreeKind kind) { return kind == TreeKind::names ? N::Names : N::Nums; }

Array& AsArray(Obj* object) {
  if (Array* array = ToArray(object)) return *array;
  QOX_FAIL("The name/number tree is corrupt");
}

void RequirePairs(const Array& pairs) {
  QOX_REQUIRE_AS("(sz%2)== 0", pairs.Size() % 2 == 0,
                 "The size of Names/Nums array in the name/number tree is not an even number");
}

bool LimitsExclude(const Obj& node, const Obj& key) {
  Obj* limits = node.FindObj(N::Limits);
  return limits && (CompareTreeKeys(key, *limits->GetAt(0)) < 0 || CompareTreeKeys(*limits->GetAt(1), key) < 0);
}

}  // namespace

int CompareTreeKeys(const Obj& a, const Obj& b) {
  if (a.IsNumber()) {
    const double difference = a.GetNumber() - b.GetNumber();
    return difference > 0 ? 1 : difference < 0 ? -1 : 0;
  }
  const size_t a_size = a.Size(), b_size = b.Size();
  const unsigned char *a_bytes = a.GetBuffer(), *b_bytes = b.GetBuffer();
  const size_t common = std::min(a_size, b_size);
  const int order = common ? std::memcmp(a_bytes, b_bytes, common) : 0;
  return order ? order : (a_size > b_size) - (a_size < b_size);
}

NTreeNode::NTreeNode(TreeKind kind, Obj& root) : m_kind(kind) {
  Enter(root);
  Next();
}

NTreeNode::NTreeNode(TreeKind kind, Obj& root, const Obj& key) : m_kind(kind) {
  if (!Find(root, key)) m_path.clear();
}

// Puts a node at the end of the path, in front of its first element. One that holds nothing is left out.
void NTreeNode::Enter(Obj& node) {
  QOX_REQUIRE_AS("false", !node.IsIndirect() || ++m_entered <= node.RequireDoc().xref.GetSize(),
                 "The name/number tree contains itself");
  if (!node.IsDict()) return;
  if (Obj* kids = node.FindObj(N::Kids))
    m_path.push_back({&AsArray(kids), -1, false});
  else if (Obj* pairs = node.FindObj(LeafKey(m_kind)))
    m_path.push_back({&AsArray(pairs), -2, true});
}

void NTreeNode::Next() {
  while (!m_path.empty()) {
    Level& level = m_path.back();
    level.position += level.is_leaf ? 2 : 1;
    if (level.position >= static_cast<int64_t>(level.array->Size()))
      m_path.pop_back();
    else if (level.is_leaf)
      return;
    else
      Enter(*level.array->GetAt(level.position));
  }
}

// Depth first, past all nodes whose limits exclude the key: damaged trees may have it in more than one of the others.
// The root should have no limits. Programs that add keys leave those alone that it has.
bool NTreeNode::Find(Obj& root, const Obj& key) {
  std::set<const Obj*> visited;
  auto search = [&](Obj& node) {
    if (!node.IsDict() || !visited.insert(node.GetDirect()).second) return false;
    if (&node != &root && LimitsExclude(node, key)) return false;
    const size_t depth = m_path.size();
    Enter(node);
    if (m_path.size() == depth || !m_path.back().is_leaf) return false;
    if (FindInLeaf(*m_path.back().array, key)) return true;
    m_path.pop_back();
    return false;
  };
  if (search(root)) return true;
  while (!m_path.empty()) {
    Level& level = m_path.back();
    if (++level.position >= static_cast<int64_t>(level.array->Size()))
      m_path.pop_back();
    else if (search(*level.array->GetAt(level.position)))
      return true;
  }
  return false;
}

// Leaves are sorted, and those of other producers may be long. What isn't where it belongs is searched for everywhere.
bool NTreeNode::FindInLeaf(Array& pairs, const Obj& key) {
  RequirePairs(pairs);
  auto compare = [&](size_t pair) {
    const Obj& name = *pairs.GetAt(2 * pair);
    QOX_REQUIRE_AS("is_name_tree ? name->IsString() : name->IsNumber()",
                   m_kind == TreeKind::names ? name.IsString() : name.IsNumber(),
                   "Wrong type of the the key in the name/number tree");
    return CompareTreeKeys(name, key);
  };
  const size_t count = pairs.Size() / 2;
  size_t first = 0, end = count;
  while (first < end) {
    const size_t middle = (first + end) / 2;
    if (compare(middle) < 0)
      first = middle + 1;
    else
      end = middle;
  }
  if (first == count || compare(first) != 0)
    for (first = 0; first < count && compare(first) != 0;) ++first;
  if (first == count || pairs.GetAt(2 * first + 1)->IsNull()) return false;
  m_path.back().position = static_cast<int64_t>(2 * first);
  return true;
}

// Goes down to the last pair that isn't behind the key. False where the tree doesn't lead to it.
bool NTreeNode::FindNear(Obj& root, const Obj& key) {
  Enter(root);
  for (size_t depth = 1; m_path.size() == depth; ++depth) {
    Level& level = m_path.back();
    const int64_t step = level.is_leaf ? 2 : 1;
    int64_t first = 0, end = static_cast<int64_t>(level.array->Size()) / step;
    while (first < end) {
      const int64_t middle = (first + end) / 2;
      const Obj* start = level.array->GetAt(middle * step);
      if (!level.is_leaf) {
        const Obj* const limits = FindArray(start, N::Limits);
        start = limits && limits->Size() ? limits->GetAt(0) : nullptr;
      }
      if (!start || !start->IsNumber()) return false;
      if (CompareTreeKeys(*start, key) > 0)
        end = middle;
      else
        first = middle + 1;
    }
    if (first == 0) return false;
    level.position = (first - 1) * step;
    if (level.is_leaf) return true;
    Enter(*level.array->GetAt(level.position));
  }
  return false;
}

const NTreeNode::Level& NTreeNode::Leaf() const {
  QOX_REQUIRE_AS(
      "!m_pos.empty() && !m_names.empty() && !m_arr.empty() && m_pos.size() == m_names.size() && m_pos.size() == "
      "m_arr.size()",
      !m_path.empty(), "Dereferencing NULL Name/NumberTreeIterator");
  const Level& leaf = m_path.back();
  QOX_REQUIRE_AS("m_pos.back()+1<int(names_arr->Size())", leaf.position + 1 < static_cast<int64_t>(leaf.array->Size()),
                 "Name/NumberTreeIterator is corrupt");
  return leaf;
}

Obj* NTreeNode::Key() const {
  const Level& leaf = Leaf();
  return leaf.array->GetAt(leaf.position);
}

Obj* NTreeNode::Value() const {
  const Level& leaf = Leaf();
  return leaf.array->GetAt(leaf.position + 1);
}

void NTreeNode::Erase() {
  if (m_path.empty()) return;
  const Level& leaf = Leaf();
  leaf.array->EraseAt(leaf.position + 1);
  leaf.array->EraseAt(leaf.position);
  // Other readers take an empty node for the end of the tree.
  while (m_path.size() > 1 && m_path.back().array->Size() == 0) {
    m_path.pop_back();
    m_path.back().array->EraseAt(m_path.back().position);
  }
  m_path.clear();
}

namespace {

class Insertion {
public:
  Insertion(TreeKind kind, Obj& root) : m_kind(kind), m_path{{&root, 0}} {}

  void Put(ObjHolder key, Obj* value) {
    Obj& leaf = FindLeaf(*key);
    Obj* pairs = leaf.FindObj(LeafKey(m_kind));
    if (!pairs) pairs = leaf.PutArray(LeafKey(m_kind));
    if (!InsertSorted(AsArray(pairs), std::move(key), value)) return;
    if (!leaf.GetDoc()) return;  // nodes are indirect objects
    try {
      SplitFullNodes();
    } catch (const Common::Exception&) {  // a damaged node stays as long as it is; the pair is in its place
    }
  }

private:
  struct Step {
    Obj* node;
    size_t index;  // in the /Kids of the step before
  };

  // The leaf for the key. The limits on the way grow to hold it. The root has none: those of some producers go.
  Obj& FindLeaf(const Obj& key) {
    std::set<const Obj*> visited;
    for (;;) {
      Obj& node = *m_path.back().node;
      QOX_REQUIRE(visited.insert(node.GetDirect()).second, "The name/number tree contains itself");
      if (m_path.size() > 1)
        Widen(node, key);
      else if (node.FindObj(N::Limits))
        node.Erase(N::Limits);
      Obj* kids = node.FindObj(N::Kids);
      if (!kids) return node;
      if (kids->Size() == 0) AddLeaf(node, *kids, key);
      m_path.push_back(ChooseKid(AsArray(kids), key));
    }
  }

  void AddLeaf(const Obj& parent, Obj& kids, const Obj& key) {
    Obj* leaf = parent.RequireDoc().CreateIndirectDict();
    kids.PushBack(leaf);
    SetLimits(*leaf, {&key, &key});
    leaf->PutArray(LeafKey(m_kind));
  }

  // The first one that ends behind the key, else the last one.
  static Step ChooseKid(const Array& kids, const Obj& key) {
    size_t first = 0, end = kids.Size() - 1;
    while (first < end) {
      const size_t middle = (first + end) / 2;
      if (CompareTreeKeys(*kids.GetAt(middle)->Get(N::Limits).Value()->GetAt(1), key) < 0)
        first = middle + 1;
      else
        end = middle;
    }
    return {kids.GetAt(first), first};
  }

  static void Widen(Obj& node, const Obj& key) {
    Obj& limits = *node.Get(N::Limits).Value();
    if (CompareTreeKeys(key, *limits.GetAt(0)) < 0) limits.Replace(0, key.Clone());
    if (CompareTreeKeys(*limits.GetAt(1), key) < 0) limits.Replace(1, key.Clone());
  }

  struct Limits {
    const Obj *first, *last;
  };
  static void SetLimits(Obj& node, const Limits& keys) {
    Obj* limits = node.PutArray(N::Limits);
    limits->PushBackCopy(*keys.first);
    limits->PushBackCopy(*keys.last);
  }

  // False when the key was there and only got a new value. Leaves of some producers aren't sorted.
  static bool InsertSorted(Array& pairs, ObjHolder key, Obj* value) {
    RequirePairs(pairs);
    const auto compare = [&](size_t pair) { return CompareTreeKeys(*pairs.GetAt(2 * pair), *key); };
    const size_t count = pairs.Size() / 2;
    size_t first = 0, end = count;
    while (first < end) {
      const size_t middle = (first + end) / 2;
      if (compare(middle) < 0)
        first = middle + 1;
      else
        end = middle;
    }
    size_t same = first;
    if (same == count || compare(same) != 0)
      for (same = 0; same < count && compare(same) != 0;) ++same;
    if (same < count) {
      pairs.Replace(2 * same + 1, value);
      return false;
    }
    pairs.Insert(2 * first, value);
    pairs.Insert(2 * first, key.release());
    return true;
  }

  Array& Elements(const Obj& node) const {
    Obj* kids = node.FindObj(N::Kids);
    return AsArray(kids ? kids : node.Get(LeafKey(m_kind)).Value());
  }

  void SplitFullNodes() {
    while (Elements(*m_path.back().node).Size() > kMostElements) {
      if (m_path.size() == 1) LowerRoot();
      const Step full = m_path.back();
      m_path.pop_back();
      Array& kids = Elements(*m_path.back().node);
      // One leaf of another producer may hold what should be in a thousand.
      while (Elements(*full.node).Size() > kMostElements) kids.Insert(full.index + 1, SplitOff(*full.node));
    }
  }

  // What the root holds goes into a node of its own, the root's only kid.
  void LowerRoot() {
    Obj& root = *m_path.back().node;
    Obj* node = root.RequireDoc().CreateIndirectDict();
    const Key key = root.FindObj(N::Kids) ? N::Kids : LeafKey(m_kind);
    SetLimits(*node, FindLimits(root, 0, Elements(root).Size()));
    Elements(root).MoveTail(0, AsArray(node->PutArray(key)));
    root.Erase(key);
    root.Erase(N::Limits);
    root.PutArray(N::Kids)->PushBack(node);
    m_path.push_back({node, 0});
  }

  // A new node with the last elements of this one.
  Obj* SplitOff(Obj& node) {
    Array& elements = Elements(node);
    const size_t size = elements.Size();
    const size_t kept = size <= 2 * kMostElements ? kKeptElements : size - kKeptElements;
    const Limits limits = FindLimits(node, 0, kept), rest_limits = FindLimits(node, kept, size);
    Obj* rest = node.RequireDoc().CreateIndirectDict();
    elements.MoveTail(kept, AsArray(rest->PutArray(node.FindObj(N::Kids) ? Key(N::Kids) : LeafKey(m_kind))));
    SetLimits(*rest, rest_limits);
    SetLimits(node, limits);
    return rest;
  }

  // Of the elements from the first one to the one before the end. An error when kids have none.
  Limits FindLimits(const Obj& node, size_t first, size_t end) const {
    const Array& elements = Elements(node);
    if (!node.FindObj(N::Kids)) return {elements.GetAt(first), elements.GetAt(end - 2)};
    return {elements.GetAt(first)->Get(N::Limits).Value()->GetAt(0),
            elements.GetAt(end - 1)->Get(N::Limits).Value()->GetAt(1)};
  }

  const TreeKind m_kind;
  std::vector<Step> m_path;
};

}  // namespace

void TreePut(TreeKind kind, Obj& root, ObjHolder key, Obj* value) { Insertion(kind, root).Put(std::move(key), value); }

}  // namespace qox::SDF
