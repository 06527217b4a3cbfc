#include "signing/changes/SecondTables.h"

#include <algorithm>
#include <optional>

#include "sdf/doc/Document.h"
#include "sdf/read/OpenDocument.h"
#include "sdf/read/XRefParser.h"

namespace qox::PDF {

using SDF::Indirect;
using SDF::N;
using SDF::Obj;

namespace {

// Each table has room for all numbers up to its highest. A file made to keep us busy has many with a high one.
constexpr uint64_t kMostEntries = 100'000'000;

// A single table of a file, as a document that has nothing else.
struct Table {
  Table(const SDF::Document& doc, double place) : offset(doc.xref.GetHeaderOffset() + static_cast<uint64_t>(place)) {
    SDF::Document& impl = *owner;
    SDF::Attach(impl, doc.source->CreateInputIterator());
    SDF::XRefParser(impl, *impl.loader_view).ReadSingle(offset);
  }

  std::optional<double> FindNumber(const char* key) const {
    const Obj* const found = owner->GetObj(0)->FindObj(key);
    return found && found->IsNumber() ? std::optional(found->GetNumber()) : std::nullopt;
  }
  uint64_t CountEntries() const { return owner->xref.GetSize(); }
  // Null when the table doesn't tell of the object.
  const Indirect* Find(uint64_t number) const {
    SDF::XRefTable& entries = owner->xref;
    const Indirect* const entry = number < entries.GetSize() ? *entries.GetEntry(number) : nullptr;
    return entry && entry->GetLocation() != Indirect::kNotLocated ? entry : nullptr;
  }

  const uint64_t offset;
  const RefPtr<SDF::Document> owner = MakeRef<SDF::Document>();
};

bool IsSame(const Indirect& a, const Indirect& b) {
  return a.GetState() == b.GetState() && a.GetLocation() == b.GetLocation() && a.GetGeneration() == b.GetGeneration();
}

class Comparison {
public:
  explicit Comparison(SDF::Document& earlier)
      : m_earlier(earlier),
        m_was_hybrid(Table(earlier, static_cast<double>(earlier.xref.GetLastXRefOffset())).FindNumber("XRefStm")) {}

  // Only the second table itself, which is an object, may be missing in it.
  bool Agree(const Table& first, const Table& second) const {
    const auto previous = second.FindNumber("Prev");
    if ((previous || !m_was_hybrid) && previous != first.FindNumber("Prev")) return false;
    if (second.FindNumber("XRefStm")) return false;
    const uint64_t size = std::max(first.CountEntries(), second.CountEntries());
    for (uint64_t number = 1; number < size; ++number) {
      const Indirect *const entry = first.Find(number), *const other = second.Find(number);
      if (other && (!entry || entry->IsFree()) && IsHidden(number)) continue;
      if (entry && other ? !IsSame(*entry, *other) : other || (entry && entry->GetLocation() != second.offset))
        return false;
    }
    return true;
  }

private:
  // Programs that know no second tables never saw the object, so nothing changes for them.
  bool IsHidden(uint64_t number) const {
    if (!m_was_hybrid) return false;
    const Indirect* const known = number < m_earlier.xref.GetSize() ? *m_earlier.xref.GetEntry(number) : nullptr;
    return !known || known->GetState() != Indirect::e_in_use;
  }

  SDF::Document& m_earlier;
  const bool m_was_hybrid;
};

}  // namespace

std::set<double> FindAgreeingTables(SDF::Document& doc, SDF::Document& earlier) {
  const Comparison comparison(earlier);
  const auto earlier_table = static_cast<double>(earlier.xref.GetLastXRefOffset());
  std::set<double> agreeing;
  auto place = static_cast<double>(doc.xref.GetLastXRefOffset());
  for (uint64_t entries = 0; entries < kMostEntries && place != earlier_table;) {
    const Table table(doc, place);
    entries += table.CountEntries();
    if (const auto place_of_second = table.FindNumber("XRefStm")) {
      const Table second(doc, *place_of_second);
      entries += second.CountEntries();
      if (comparison.Agree(table, second)) agreeing.insert(*place_of_second);
    }
    const auto previous = table.FindNumber("Prev");
    if (!previous) break;
    place = *previous;
  }
  return agreeing;
}

}  // namespace qox::PDF
