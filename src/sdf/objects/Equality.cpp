// Comparison by value. Two objects are equal unless a difference can be reached from them, so pairs of containers wait
// in a list and each is looked at once: cycles, shared parts and long chains all end.
#include <cmath>
#include <cstring>

#include "base/text/UString.h"
#include "io/streams/FilterRW.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/Objects.h"
#include "sdf/objects/StreamData.h"

namespace qox::SDF {

namespace {

bool HasSameBytes(Filters::Filter& a, Filters::Filter& b) {
  Filters::FilterReader a_reader(a), b_reader(b);
  unsigned char a_block[1024], b_block[1024];
  for (;;) {
    const size_t n = a_reader.Read(a_block, sizeof a_block);
    if (n != b_reader.Read(b_block, sizeof b_block) || std::memcmp(a_block, b_block, n) != 0) return false;
    if (n < sizeof a_block) return true;
  }
}

// Whether both streams are encoded by the same one filter without parameters, as most are.
bool IsEncodedAlike(const Obj& a, const Obj& b) {
  const Obj* const filter = FindLive(&a, N::Filter);
  return filter && filter->IsName() && HasName(&b, N::Filter, filter->GetName()) && !FindLive(&a, N::DecodeParms) &&
         !FindLive(&b, N::DecodeParms);
}

}  // namespace

bool HasSameData(const Obj& a, const Obj& b) {
  const bool may_be_copies = a.GetRawStreamLength() == b.GetRawStreamLength() && IsEncodedAlike(a, b);
  if (may_be_copies && HasSameBytes(*a.GetRawStream(true), *b.GetRawStream(true))) return true;
  return HasSameBytes(*a.GetDecodedStream(), *b.GetDecodedStream());
}

namespace {

bool HasSameText(const Obj& a, const Obj& b, bool is_exact) {
  if (a.Size() == b.Size()) return a.Size() == 0 || std::memcmp(a.GetBuffer(), b.GetBuffer(), a.Size()) == 0;
  return !is_exact && a.GetAsPDFText() == b.GetAsPDFText();
}

bool IsSameNumber(const Obj& a, const Obj& b) {
  return a.GetNumber() == b.GetNumber() && a.HasOriginalText() == b.HasOriginalText();
}

// Whether the same length or box is written in another way. All readers take "1.0" for "1" here, but not where an
// integer belongs.
bool IsSameMeasure(StringRef key, const Obj& a, const Obj& b) {
  if (a.IsIndirect() || b.IsIndirect()) return false;
  if (key == "LW" || key == "PZ" || key == "UserUnit")
    return a.IsNumber() && b.IsNumber() && a.GetNumber() == b.GetNumber();
  if (!key.EndsWith("Box") || !a.IsArray() || !b.IsArray() || a.Size() != 4 || b.Size() != 4) return false;
  for (size_t i = 0; i < 4; ++i) {
    const Obj &side = *a.GetAt(i), &other = *b.GetAt(i);
    if (side.IsIndirect() || other.IsIndirect() || !side.IsNumber() || !other.IsNumber() ||
        side.GetNumber() != other.GetNumber())
      return false;
  }
  return true;
}

bool IsFreeReference(const Obj& object) { return object.IsIndirect() && object.IsFree(); }

class Comparison {
public:
  Comparison(const ObjSkipSet* skip, bool follow, EqualityOptions& options)
      : m_skip(skip), m_follow(follow), m_options(options) {}

  bool Run(const Obj* a, const Obj* b) {
    if (!Compare(a, b)) return false;
    while (!m_waiting.empty()) {
      auto [next_a, next_b] = m_waiting.back();
      m_waiting.pop_back();
      if (!CompareContainers(*next_a, *next_b)) return false;
    }
    if (m_skip) m_options.equal_pairs.merge(m_pairs);
    return true;
  }

private:
  // Whether they may be equal; the members of containers are left for later.
  bool Compare(const Obj* a, const Obj* b) {
    if (a == b) return true;
    if (!a || !b) return false;
    if (m_options.is_exact && a->IsIndirect() != b->IsIndirect()) return false;
    if (m_skip) {
      if (m_options.equal_pairs.contains({a, b})) return true;
      if (IsFreeReference(*a) || IsFreeReference(*b)) {
        return IsFreeReference(*a) && IsFreeReference(*b) && a->GetObjNum() == b->GetObjNum();
      }
    }
    if (!m_follow && (a->IsIndirect() || b->IsIndirect())) {
      return a->IsIndirect() && b->IsIndirect() && a->GetObjNum() == b->GetObjNum();
    }
    if (a->GetType() != b->GetType()) return false;
    switch (a->GetType()) {
      case Obj::e_null:
        return true;
      case Obj::e_bool:
        return a->GetBool() == b->GetBool();
      case Obj::e_number:
        return m_options.is_exact ? IsSameNumber(*a->GetDirect(), *b->GetDirect())
                                  : std::abs(a->GetNumber() - b->GetNumber()) < m_options.tolerance;
      case Obj::e_name:
        return std::strcmp(a->GetName(), b->GetName()) == 0;
      case Obj::e_string:
        return HasSameText(*a, *b, m_options.is_exact);
      default:
        if (m_pairs.emplace(a, b).second) m_waiting.emplace_back(a, b);
        if (!m_skip && !m_options.is_exact) m_seen.insert({a, b});
        return true;
    }
  }

  bool CompareContainers(const Obj& a, const Obj& b) {
    if (a.IsArray()) return CompareArrays(a, b);
    if (a.IsStream()) {
      bool same_place = m_skip && m_options.compare_stream_offsets && a.GetOffset() == b.GetOffset();
      if (!same_place && !HasSameData(a, b)) return false;
    }
    return CompareDicts(a, b);
  }

  bool IsComparedByNumber(const Obj& member) const {
    return m_skip && m_skip->compare_by_reference && member.IsIndirect() && m_skip->objects.contains(&member);
  }
  bool IsSkipped(const Obj& member) const {
    return m_skip && m_skip->objects.contains(&member) && !IsComparedByNumber(member);
  }
  bool CompareMembers(const Obj& a, const Obj& b) {
    bool a_by_number = IsComparedByNumber(a), b_by_number = IsComparedByNumber(b);
    if (a_by_number || b_by_number) return a_by_number && b_by_number && a.GetObjNum() == b.GetObjNum();
    return Compare(&a, &b);
  }

  bool CompareArrays(const Obj& a, const Obj& b) {
    const size_t a_size = a.Size(), b_size = b.Size();
    for (size_t i = 0, j = 0;; ++i, ++j) {
      while (i < a_size && IsSkipped(*a.GetAt(i))) ++i;
      while (j < b_size && IsSkipped(*b.GetAt(j))) ++j;
      if (i >= a_size || j >= b_size) return i >= a_size && j >= b_size;
      if (!CompareMembers(*a.GetAt(i), *b.GetAt(j))) return false;
    }
  }

  bool CompareDicts(const Obj& a, const Obj& b) {
    const DictIterator a_end = a.DictEnd(), b_end = b.DictEnd();
    for (DictIterator i = a.DictBegin(), j = b.DictBegin();; ++i, ++j) {
      while (i != a_end && IsSkipped(*i.Value())) ++i;
      while (j != b_end && IsSkipped(*j.Value())) ++j;
      if (i == a_end || j == b_end) {  // what only leads back, like a /Parent, makes no difference
        while (i != a_end && m_seen.contains(i.Value())) ++i;
        while (j != b_end && m_seen.contains(j.Value())) ++j;
        return i == a_end && j == b_end;
      }
      const StringRef key = i.Key()->Text();
      if (key != j.Key()->Text()) return false;
      if (!IsSameMeasure(key, *i.Value(), *j.Value()) && !CompareMembers(*i.Value(), *j.Value())) return false;
    }
  }

  const ObjSkipSet* m_skip;
  const bool m_follow;
  EqualityOptions& m_options;
  std::set<std::pair<const Obj*, const Obj*>> m_pairs;  // all that were found, and so are equal if the whole is
  std::vector<std::pair<const Obj*, const Obj*>> m_waiting;
  std::set<const Obj*> m_seen;
};

}  // namespace

bool Obj::IsEqualValue(const Obj* other, bool follow, EqualityOptions& options) const {
  return Comparison(nullptr, follow, options).Run(this, other);
}

bool Obj::IsEqualValue(const Obj* other, const ObjSkipSet& skip, bool follow, EqualityOptions& options) const {
  return Comparison(&skip, follow, options).Run(this, other);
}

}  // namespace qox::SDF
