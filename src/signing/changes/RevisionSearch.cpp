#include "signing/changes/RevisionSearch.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <queue>
#include <set>
#include <tuple>

#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/StreamData.h"
#include "signing/changes/Roles.h"

namespace qox::PDF {

using SDF::Document;
using SDF::Indirect;
using SDF::Obj;

namespace {

// What lies in the trailer belongs to an object that counts as free.
bool IsMissing(const Obj& value) { return (value.IsIndirect() && value.IsFree()) || value.IsNull(); }
bool IsSameReference(const Obj& a, const Obj& b) {
  return a.IsIndirect() && b.IsIndirect() && a.GetObjNum() == b.GetObjNum();
}

// Some viewers round all coordinates to hundredths in what they write. Only where a page is smaller than a unit could
// anybody see that.
bool IsRoundedRect(const Obj& now, const Obj& then) {
  if (!now.IsArray() || !then.IsArray() || now.Size() != 4 || then.Size() != 4) return false;
  double sides[4];
  for (size_t i = 0; i < 4; ++i) {
    const Obj &side = *now.GetAt(i), &old_side = *then.GetAt(i);
    if (!side.IsNumber() || !old_side.IsNumber()) return false;
    sides[i] = old_side.GetNumber();
    if (std::abs(side.GetNumber() - sides[i]) > 0.00501) return false;
  }
  return std::abs(sides[2] - sides[0]) >= 1 && std::abs(sides[3] - sides[1]) >= 1;
}

// Where an object lies in the file: its own position, or that of its object stream and its index there.
std::pair<uint64_t, uint32_t> GetPlace(Document& doc, const Indirect& object) {
  if (object.GetState() != Indirect::e_compressed) return {object.GetLocation(), UINT32_MAX};
  return {doc.GetObj(static_cast<uint32_t>(object.GetLocation()))->GetLocation(), object.GetGeneration()};
}

class RevisionSearch {
public:
  RevisionSearch(Document& current, Document& earlier, const References& references)
      : m_moved(FindMoved(current, earlier)), m_touched(m_moved) {
    for (Manner* const manner : {&m_roughly, &m_exactly, &m_as_content}) manner->options.compare_stream_offsets = true;
    m_stops.compare_by_reference = m_content_stops.compare_by_reference = true;
    m_roughly.options.tolerance = 0.00015;
    m_exactly.options.is_exact = m_as_content.options.is_exact = true;
    const Uses now = TakePages(current, references.GetParents()), then = TakePages(earlier, references.GetParents());
    Uses ways_up;
    std::ranges::set_intersection(now, then, std::back_inserter(ways_up));
    references.AddUsers(m_touched, ways_up);
    FindContentStops();
    // Who changed references only could make pairs without end.
    m_steps_left = 50 * (current.xref.GetSize() + earlier.xref.GetSize()) + 100000;
    const Item trailers{current.GetObj(0), Role::trailer, earlier.GetObj(0), false};
    if (m_moved[0]) Record(trailers, ChangeKind::modified, trailers.now, trailers.then, "Prev");  // whatever it holds
    Push(trailers);
    for (const auto& [node, page] : ways_up)
      Push({current.GetObj(node), Role::pages_node, earlier.GetObj(node), false});
  }

  std::vector<ChangeRecord> Run() {
    for (; !m_queue.empty(); m_queue.pop()) {
      const Item item = m_queue.front();
      if (m_steps_left-- == 0) {
        // The rest was not looked at, so it isn't allowed, whatever is allowed here.
        Record({item.now, Role::other, item.then, true}, ChangeKind::modified, item.now, item.then);
        break;
      }
      Compare(item);
    }
    return std::move(m_records);
  }

private:
  struct Item {
    const Obj* now;
    Role role;
    const Obj* then;
    bool is_changed;  // compared entry by entry: one of them is not what it was
  };

  // How values are compared, and what was found to be equal in this manner.
  struct Manner {
    const SDF::ObjSkipSet& stops;
    SDF::EqualityOptions options = {};
  };

  // What may change in pages and the catalog, such as private data and evidence, may not when content takes them for
  // its pictures.
  void FindContentStops() {
    for (const Obj* const stop : m_stops.objects) {
      const uint32_t number = stop->GetObjNum();
      if (number < m_touched.size() && !m_touched[number])
        m_content_stops.objects.insert(m_content_stops.objects.end(), stop);
    }
  }

  // Comparisons end at pages and the catalog, which are compared for themselves. Gives the ways from pages that stay
  // where they are to the nodes above them, in order: what changes there is compared once, not with each page.
  Uses TakePages(Document& doc, const std::vector<uint32_t>& parents) {
    std::vector<bool> known(parents.size());
    for (size_t number = 0; number < known.size(); ++number) known[number] = parents[number] && !m_moved[number];
    m_stops.objects.insert(doc.GetRoot());
    Uses ways_up;
    const std::vector<SDF::PageNode> nodes = SDF::ListPageTree(doc, known);
    for (const SDF::PageNode& node : nodes) {
      if (!node.is_page) continue;
      m_stops.objects.insert(node.object);
      const uint32_t number = node.object->GetNumber(), parent = nodes[node.parent].object->GetNumber();
      if (number < known.size() && known[number] && parents[number] == parent) ways_up.emplace_back(parent, number);
    }
    std::ranges::sort(ways_up);
    return ways_up;
  }

  bool IsUntouched(const Obj& now, const Obj& then) const {
    return IsSameReference(now, then) && !m_touched[now.GetObjNum()];
  }
  void Push(Item item) {
    if (IsUntouched(*item.now, *item.then)) return;
    if (!item.now->IsIndirect() || m_seen.emplace(item.now, item.role, item.then->GetDirect()).second)
      m_queue.push(item);
  }
  void Record(const Item& item, ChangeKind kind, const Obj* now, const Obj* then, StringRef key = "") {
    m_records.push_back({item.role, kind, item.now, item.then, now, then, key.ToStdString()});
  }

  void Compare(Item item) {
    if (item.now->IsIndirect()) item.is_changed |= m_moved[item.now->GetObjNum()];
    const size_t known = m_records.size();
    if (item.now->IsArray()) {
      CompareArrays(item);
    } else if (item.now->GetType() != item.then->GetType() && item.role != Role::trailer) {
      return Record(item, ChangeKind::modified, item.now, item.then);
    } else {
      CompareDicts(item);
      if (item.is_changed && item.now->IsStream() && item.then->IsStream() && !SDF::HasSameData(*item.now, *item.then))
        Record(item, ChangeKind::judged, nullptr, nullptr, kStreamData);
    }
    if (item.is_changed && item.now->IsIndirect() && m_records.size() == known)
      Record(item, ChangeKind::rewritten, nullptr, nullptr);
  }

  void CompareDicts(const Item& item) {
    SDF::DictIterator then = item.then->DictBegin();
    const SDF::DictIterator then_end = item.then->DictEnd();
    const auto remove_until = [&](const StringRef* key) {
      for (; then != then_end && (!key || then.Key()->Text().View() < key->View()); ++then)
        if (Counts(item, then.Key()->Text(), *then.Value()))
          Record(item, KindOf(item, then.Key()->Text(), ChangeKind::removed), nullptr, then.Value(),
                 then.Key()->Text());
    };
    for (const SDF::DictEntry now : item.now->Entries()) {
      const StringRef key = now.key->Text();
      remove_until(&key);
      if (then != then_end && then.Key()->Text() == key) {
        CompareEntry(item, key, *now.value, *then.Value());
        ++then;
      } else if (Counts(item, key, *now.value)) {
        Record(item, KindOf(item, key, ChangeKind::added), now.value, nullptr, key);
      }
    }
    remove_until(nullptr);
  }

  // Whether an entry that only one of the states has makes a difference. For some programs, one without a value hides
  // what would be inherited.
  static bool Counts(const Item& item, StringRef key, const Obj& value) {
    return !IsMissing(value) || IsInheritedKey(item.role, key);
  }

  static ChangeKind KindOf(const Item& item, StringRef key, ChangeKind usual) {
    return IsLinkKey(item.role, key) || IsWatchedKey(item.role, key) ? ChangeKind::judged : usual;
  }

  void CompareEntry(const Item& item, StringRef key, const Obj& now, const Obj& then) {
    if (IsUntouched(now, then)) return;  // before anything loads them
    const bool is_link = IsLinkKey(item.role, key), is_watched = !is_link && IsWatchedKey(item.role, key);
    // In an object that stays as it is, only what a reference leads to can differ.
    const ChangeKind kind = is_link || is_watched || !item.is_changed ? ChangeKind::judged : ChangeKind::modified;
    if (IsMissing(now) || IsMissing(then)) {
      if (!IsMissing(now)) Record(item, ChangeKind::added, &now, &then, key);
      if (!IsMissing(then)) Record(item, kind, &now, &then, key);
      return;
    }
    const Role role = GetRole(*item.now, item.role, key, now, kNoIndex);
    const bool is_followed = !is_watched && (is_link || role != Role::other);
    // Programs go down the tree of pages by one reference and up by another, and some by references only.
    const bool is_same = IsSameReference(now, then) || (!now.IsIndirect() && !then.IsIndirect());
    if (role == Role::pages_node && !is_same) return Record(item, kind, &now, &then, key);
    if (is_link ? !IsEqual(now, then, false) || now.IsContainer() != then.IsContainer()
                : !(is_followed && now.IsContainer() && then.IsContainer()) && !IsSameValue(item.role, key, now, then))
      return Record(item, kind, &now, &then, key);
    if (is_followed && now.IsContainer() && then.IsContainer())
      Push({&now, role, &then, item.is_changed && !is_link && !IsSameReference(now, then)});
  }

  bool IsSameValue(Role role, StringRef key, const Obj& now, const Obj& then) {
    return IsEqual(now, then, true, ChooseManner(role, key)) ||
           ((key == "Rect" || key.EndsWith("Box")) && IsRoundedRect(now, then));
  }

  // Programs round what they write anew, such as the boxes of pages. In what is drawn every digit counts: a matrix can
  // enlarge what was hidden. So it does in how the document is encrypted.
  Manner& ChooseManner(Role role, StringRef key) {
    if (role == Role::resources || key == "AP" || key == "DR" || (role == Role::page && key == "Contents"))
      return m_as_content;
    const bool is_length = key.EndsWith("Box") || key == "UserUnit" || key == "PZ";
    const bool is_exact = role == Role::page || role == Role::pages_node ? !is_length : key == "Encrypt";
    return is_exact ? m_exactly : m_roughly;
  }

  void CompareArrays(const Item& item) {
    if (!item.then->IsArray()) return CompareWithSingle(item);
    if (item.is_changed && (item.role == Role::annots_array || item.role == Role::fields_array))
      return CompareLists(item);
    size_t j = 0;
    for (size_t i = 0; i < item.now->Size(); ++i) CompareElement(item, i, j);
    for (; j < item.then->Size(); ++j) Record(item, ChangeKind::removed, nullptr, item.then->GetAt(j));
  }

  // Annotations and fields, in whatever order. Those that are stored in the array itself keep theirs.
  void CompareLists(const Item& item) {
    std::map<uint32_t, size_t> then;  // places by number
    std::queue<size_t> direct;
    for (size_t i = 0; i < item.then->Size(); ++i) {
      const Obj& each = *item.then->GetAt(i);
      if (IsMissing(each)) continue;
      if (each.IsIndirect())
        then.emplace(each.GetObjNum(), i);
      else
        direct.push(i);
    }
    size_t next = 0;  // place of those that come later
    bool is_reordered = false;
    for (size_t i = 0; i < item.now->Size(); ++i) {
      const Obj& now = *item.now->GetAt(i);
      if (IsMissing(now)) continue;
      std::optional<size_t> place;
      if (!now.IsIndirect() && !direct.empty()) {
        place = direct.front();
        direct.pop();
      } else if (const auto found = now.IsIndirect() ? then.find(now.GetObjNum()) : then.end(); found != then.end()) {
        place = found->second;
        then.erase(found);
      }
      if (!place) {
        Record(item, ChangeKind::added, &now, nullptr);
        continue;
      }
      is_reordered |= *place < next;
      next = *place + 1;
      const Obj& old = *item.then->GetAt(*place);
      if (!now.IsContainer() || !old.IsContainer())
        CompareValues(item, now, old);
      else
        Push({&now, GetRole(*item.now, item.role, "", now, static_cast<int64_t>(i)), &old, !now.IsIndirect()});
    }
    for (const auto& [number, place] : then) Record(item, ChangeKind::removed, nullptr, item.then->GetAt(place));
    for (; !direct.empty(); direct.pop()) Record(item, ChangeKind::removed, nullptr, item.then->GetAt(direct.front()));
    if (is_reordered && item.role == Role::annots_array) Record(item, ChangeKind::reordered, nullptr, nullptr);
  }

  // The same reference may lead to another kind of value.
  void CompareValues(const Item& item, const Obj& now, const Obj& then) {
    if (!IsEqual(now, then, true)) Record(item, ChangeKind::modified, &now, &then);
  }

  // Finds the old element that the new one was. Those before it that are no longer there were removed.
  void CompareElement(const Item& item, size_t i, size_t& j) {
    const Obj& now = *item.now->GetAt(i);
    if (j < item.then->Size() && IsUntouched(now, *item.then->GetAt(j))) {
      ++j;
      return;
    }
    const Role role = GetRole(*item.now, item.role, "", now, static_cast<int64_t>(i));
    for (; j < item.then->Size(); ++j) {
      const Obj& then = *item.then->GetAt(j);
      if (now.IsIndirect() != then.IsIndirect()) {
        ++j;
        return Record(item, ChangeKind::modified, &now, &then);
      }
      if (!IsSameElement(now, then, role, item.is_changed)) {
        Record(item, item.is_changed ? ChangeKind::removed : ChangeKind::modified, item.is_changed ? nullptr : &now,
               &then);
        if (item.is_changed) continue;
        ++j;
        return;
      }
      ++j;
      if (IsMissing(now) != IsMissing(then))
        return IsMissing(now) ? Record(item, ChangeKind::removed, nullptr, &then)
                              : Record(item, ChangeKind::added, &now, nullptr);
      if (role == Role::other) return;
      if (!now.IsContainer() || !then.IsContainer()) return CompareValues(item, now, then);
      return Push({&now, role, &then, item.is_changed && !now.IsIndirect()});
    }
    if (!IsMissing(now)) Record(item, ChangeKind::added, &now, nullptr);
  }

  // References to followed objects are the same whatever became of these, which is found there.
  bool IsSameElement(const Obj& now, const Obj& then, Role role, bool is_changed) {
    if (role == Role::other) return IsEqual(now, then, true);
    if (role == Role::structure_kids) return HoldSameReferences(now, then);
    return now.IsIndirect() ? IsSameReference(now, then) : !is_changed || IsEqual(now, then, false);
  }

  // Programs write the arrays of the structure anew, as other objects.
  bool HoldSameReferences(const Obj& now, const Obj& then) {
    if (IsSameReference(now, then)) return true;
    if (!now.IsArray() || !then.IsArray() || now.Size() != then.Size()) return false;
    for (size_t i = 0; i < now.Size(); ++i)
      if (!IsSameReference(*now.GetAt(i), *then.GetAt(i)) && !IsEqual(*now.GetAt(i), *then.GetAt(i), false))
        return false;
    return true;
  }

  // One reference became an array.
  void CompareWithSingle(const Item& item) {
    const Obj* const first = item.now->Size() ? item.now->GetAt(0) : nullptr;
    if (!first || !IsSameReference(*first, *item.then)) return Record(item, ChangeKind::modified, item.now, item.then);
    Record(item, ChangeKind::wrapped, item.now, item.then);
    if (first->IsContainer()) Push({first, GetRole(*item.now, item.role, "", *first, 0), item.then, item.is_changed});
    for (size_t i = 1; i < item.now->Size(); ++i) Record(item, ChangeKind::added, item.now->GetAt(i), nullptr);
  }

  bool IsEqual(const Obj& now, const Obj& then, bool follow) { return IsEqual(now, then, follow, m_roughly); }
  bool IsEqual(const Obj& now, const Obj& then, bool follow, Manner& manner) {
    if (IsUntouched(now, then)) return true;
    if (manner.stops.objects.contains(&now)) return IsSameReference(now, then);
    return now.IsEqualValue(&then, manner.stops, follow, manner.options);
  }

  const std::vector<bool> m_moved;
  std::vector<bool> m_touched;  // they, and all from which one of them can be reached
  SDF::ObjSkipSet m_stops, m_content_stops;
  Manner m_roughly{m_stops}, m_exactly{m_stops}, m_as_content{m_content_stops};
  std::queue<Item> m_queue;
  std::set<std::tuple<const Obj*, Role, const Obj*>> m_seen;
  std::vector<ChangeRecord> m_records;
  uint64_t m_steps_left;
};

}  // namespace

std::vector<bool> FindMoved(Document& current, Document& earlier) {
  std::vector<bool> moved(current.xref.GetSize(), true);
  moved[0] = current.xref.GetLastXRefOffset() != earlier.xref.GetLastXRefOffset();
  for (uint32_t number = 1; number < std::min(moved.size(), earlier.xref.GetSize()); ++number) {
    const Indirect* const now = *current.xref.GetEntry(number);
    const Indirect* const then = *earlier.xref.GetEntry(number);
    const bool is_there = now && !now->IsFree(), was_there = then && !then->IsFree();
    moved[number] =
        is_there != was_there ||
        (is_there && (now->GetState() != then->GetState() || GetPlace(current, *now) != GetPlace(earlier, *then)));
  }
  return moved;
}

std::vector<ChangeRecord> FindChanges(Document& current, Document& earlier, const References& references) {
  return RevisionSearch(current, earlier, references).Run();
}

}  // namespace qox::PDF
