/*
 * Works in rounds: Sort groups values by their Describe text and notes in m_firsts which object
 * gives way to which, then Redirect turns the references to the first and returns the values that
 * this has changed. These go into the next round, where they may equal something that they
 * differed from before. With two equal images that have equal masks, round one merges the masks,
 * Redirect points the second image to the first mask, and round two merges the images.
 */
#include "tools/optimize/DuplicateStreams.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <unordered_map>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/AllObjects.h"

namespace qox::PDF {
namespace {

using SDF::Indirect;
using SDF::N;
using SDF::Obj;

// Whether the object is a mere value: nobody minds whether there are one or two of it.
bool IsValue(const Obj& object) {
  constexpr const char* kTypes[] = {"Font", "FontDescriptor", "Encoding", "ExtGState"};
  constexpr const char* kColorSpaces[] = {"ICCBased", "Indexed", "Separation", "DeviceN", "CalRGB", "CalGray", "Lab"};
  const auto is_one_of = [](const Obj* name, const auto& names) {
    return name && name->IsName() && std::ranges::any_of(names, [&](const char* other) { return name->IsName(other); });
  };
  // Cross-reference and object streams belong to the structure of the file, not to what it shows.
  if (object.IsStream()) return !SDF::HasName(&object, N::Type, "XRef") && !SDF::HasName(&object, N::Type, "ObjStm");
  // Other dictionaries, such as pages or annotations, may be equal and still have to stay two.
  if (object.IsDict()) return is_one_of(SDF::FindName(&object, N::Type), kTypes);
  return object.IsArray() && object.Size() > 1 && is_one_of(object.GetAt(0), kColorSpaces);
}

class Merger {
public:
  explicit Merger(SDF::Document& doc) : m_doc(doc) {}

  void Run() {
    constexpr int kRounds = 8;  // an image in a form has its mask, and that its colour space: few lie deeper
    std::vector<Indirect*> unsorted;
    ForEachObject(m_doc, [&](Indirect& object) {
      if (IsValue(object)) unsorted.push_back(&object);
    });
    for (int round = 0; round < kRounds && !unsorted.empty(); ++round) {
      m_firsts.clear();
      for (Indirect* const object : unsorted) Sort(*object);
      // When nothing gives way, no reference changes, and the rounds end early.
      unsorted = m_firsts.empty() ? std::vector<Indirect*>() : Redirect();
    }
  }

private:
  void Sort(Indirect& object) {
    constexpr size_t kMostCompared = 11;  // with each further one
    std::vector<Indirect*>& alike = m_alike[Describe(object)];
    for (Indirect* const first : alike) {
      if (first == &object) return;
      if (object.IsStream() && !HasSameData(*first, object)) continue;
      m_firsts.emplace(&object, first);
      return;
    }
    // Once the list is full, further objects are still compared with it but not added. That bounds
    // the comparisons and at worst leaves some duplicates apart.
    if (alike.size() < kMostCompared) alike.push_back(&object);
  }

  // The object as syntax, with only the beginning of the data when it is a stream.
  static std::string Describe(const Obj& object) {
    Filters::MemoryFilter text(1024, false);
    Filters::FilterWriter out(text);
    if (object.IsStream()) {
      const bool is_shown = SDF::HasName(&object, N::Type, N::XObject) || SDF::FindLive(&object, N::Subtype);
      for (const SDF::DictEntry entry : object.Entries()) {
        const StringRef key = entry.key->Text();
        // The length is left to HasSameData, since it may be stored as a number or as a reference.
        // The /Name of a form or image doesn't change how it looks.
        if (key == "Length" || (is_shown && key == "Name")) continue;
        entry.key->Write(out);
        out.WriteUChar(' ');
        entry.value->Write(out);
      }
      unsigned char begin[1024];
      const std::unique_ptr<Filters::Filter> data = object.GetRawStream(true);
      Filters::FilterReader reader(*data);
      const size_t count = reader.Read(begin, sizeof begin);
      out.WriteUChar('>');
      out.WriteBuffer(begin, count);
    } else {
      // The content has to be written, as a reference would tell even equal objects apart.
      object.GetDirect()->Write(out);
    }
    out.ReturnWindow();
    return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
  }

  // Compares the data as they are stored: to decode images would take long.
  static bool HasSameData(const Obj& a, const Obj& b) {
    if (a.GetRawStreamLength() != b.GetRawStreamLength()) return false;
    const auto a_data = a.GetRawStream(true), b_data = b.GetRawStream(true);
    Filters::FilterReader a_reader(*a_data), b_reader(*b_data);
    unsigned char a_part[4096], b_part[4096];
    for (;;) {
      const size_t count = a_reader.Read(a_part, sizeof a_part);
      if (count != b_reader.Read(b_part, sizeof b_part) || std::memcmp(a_part, b_part, count) != 0) return false;
      // Both gave the same count, so a short part ends both. Data of 8192 bytes take two full
      // parts and an empty one.
      if (count < sizeof a_part) return true;
    }
  }

  // Answers which values refer to other objects now, and so may be equal to others.
  std::vector<Indirect*> Redirect() {
    std::vector<Indirect*> changed;
    ForEachObject(m_doc, [&](Indirect& object) {
      // Those that give way need no change: the references to them go in this same walk.
      if (m_firsts.contains(&object)) return;
      bool has_changed = false;
      ForEachContainer(object, [&](Obj& container) { has_changed |= RedirectMembers(container); });
      // Pages and other objects get the new references, too, but only values can merge in the next
      // round.
      if (has_changed && IsValue(object)) changed.push_back(&object);
    });
    return changed;
  }

  bool RedirectMembers(Obj& container) {
    bool has_changed = false;
    const auto find_first = [this](Obj* value) -> Indirect* {
      // The cast holds only for indirect objects; a direct value can't be a key.
      const auto found = value->IsIndirect() ? m_firsts.find(static_cast<Indirect*>(value)) : m_firsts.end();
      return found == m_firsts.end() ? nullptr : found->second;
    };
    if (container.IsArray()) {
      for (size_t i = 0; i < container.Size(); ++i) {
        if (Indirect* const first = find_first(container.GetAt(i))) container.Replace(i, first), has_changed = true;
      }
      return has_changed;
    }
    for (SDF::DictIterator entry = container.DictBegin(); entry != container.DictEnd(); ++entry) {
      if (Indirect* const first = find_first(entry.Value())) container.Replace(entry, first), has_changed = true;
    }
    return has_changed;
  }

  SDF::Document& m_doc;
  // Kept over the rounds, so that a changed value finds equals that were sorted earlier.
  std::unordered_map<std::string, std::vector<Indirect*>> m_alike;
  std::unordered_map<const Indirect*, Indirect*> m_firsts;  // by those that give way to them in this round
};

}  // namespace

void MergeDuplicateStreams(SDF::Document& doc) { Merger(doc).Run(); }

}  // namespace qox::PDF
