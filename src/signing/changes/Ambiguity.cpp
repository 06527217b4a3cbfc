#include "signing/changes/Ambiguity.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "crypto/certs/DigSigLog.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MultipleFilterAdaptor.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/Objects.h"
#include "sdf/read/CharClass.h"
#include "sdf/read/ObjParser.h"
#include "sdf/read/ObjStm.h"
#include "sdf/read/OpenDocument.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/streams/FileStream.h"
#include "signing/changes/RevisionSearch.h"
#include "signing/changes/SecondTables.h"
#include "signing/changes/StructureReference.h"

namespace qox::PDF {

using Crypto::DigSigLog;
using SDF::Document;
using SDF::Indirect;
using SDF::N;
using SDF::Obj;

namespace {

constexpr int kOnlyDamage = 12;  // the level of a conformance log that takes nothing else
constexpr int kDamaged = 11;     // its code

bool IsBlank(char c) { return SDF::kWhiteSpace(static_cast<unsigned char>(c)); }

bool IsReal(const Obj& value) {
  return value.HasOriginalText() &&
         static_cast<const SDF::OriginalStringNumber&>(value).Text().find('.') != std::string::npos;
}

struct Header {
  uint32_t number = 0, generation = 0;
  size_t start = 0;
};

struct AddedWords {
  std::map<uint32_t, Header> objects;  // the last one of each number, with the highest generation of all
  std::vector<uint64_t> trailers;      // the positions behind the word
  bool has_hidden_number = false;
};

// "12 0 " at the end of a text. The number is 0 when there is none, and nothing comes back when programs may disagree
// on it: some skip comments before the word, or take of large numbers what fits.
std::optional<Header> ReadNumbersBefore(std::string_view text) {
  Header header;
  for (uint32_t* const number : {&header.generation, &header.number}) {
    const size_t end = text.size();
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    const bool has_line_end = text.size() < end;
    size_t start = text.size();
    while (start > 0 && IsDigit(text[start - 1])) --start;
    const std::string_view digits = text.substr(start);
    if (digits.empty()) {
      const std::string_view line = text.substr(text.find_last_of("\r\n") + 1);
      if (has_line_end && line.find('%') != std::string_view::npos) return std::nullopt;
      return Header();
    }
    if (std::from_chars(digits.data(), digits.data() + digits.size(), *number).ec != std::errc()) return std::nullopt;
    text.remove_suffix(digits.size());
  }
  header.start = text.size();
  return header;
}

// Finds the words that begin objects and trailers, also those in streams and strings: not all programs know better.
AddedWords FindWords(Filters::Filter& file, uint64_t from) {
  constexpr size_t kBlock = 1 << 20, kContext = 256, kLongest = sizeof "trailer";
  AddedWords found;
  uint64_t base = from - std::min<uint64_t>(from, kContext), next = from;
  file.Seek(static_cast<ptrdiff_t>(base), Filters::Filter::e_begin);
  Filters::FilterReader reader(file);
  std::string text;
  for (bool is_last = false; !is_last;) {
    const size_t known = std::min(text.size(), kContext + kLongest);
    base += text.size() - known;
    text.erase(0, text.size() - known);
    text.resize(known + kBlock);
    text.resize(known + reader.Read(reinterpret_cast<unsigned char*>(text.data()) + known, kBlock));
    is_last = text.size() < known + kBlock;
    const size_t end = is_last ? text.size() : text.size() - kLongest;
    for (size_t at = next - base; (at = text.find("trailer", at)) < end; ++at) found.trailers.push_back(base + at + 7);
    for (size_t at = next - base; (at = text.find("obj", at)) < end; ++at) {
      if (at && IsLetter(text[at - 1])) continue;
      const size_t start = at - std::min(at, kContext);
      const auto header = ReadNumbersBefore(std::string_view(text).substr(start, at - start));
      found.has_hidden_number |= !header;
      if (!header || !header->number) continue;
      Header& last = found.objects[header->number];
      last = {header->number, std::max(last.generation, header->generation), base + start + header->start};
    }
    next = base + end;
  }
  return found;
}

class TrailerReader : public SDF::Parser {
public:
  using Parser::Parser;
  // Reads the dictionary at this place; null when there is none.
  SDF::ObjHolder ReadAt(uint64_t offset) {
    m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
    return Read();
  }
  // The dictionary of the first object of a file; null when it begins with something else.
  SDF::ObjHolder ReadFirst() {
    m_stream.Seek(0, Filters::Filter::e_begin);
    return ParseToKeyword(true) == "obj" ? Read() : nullptr;
  }

private:
  SDF::ObjHolder Read() {
    if (SkipSpace() != '<' || !GetObj()) return nullptr;
    return SDF::ObjHolder(m_operand_stack.Pop());
  }
  bool ContainerOperator(StringRef token) override { return PushReference(token); }
};

std::string ReadFrom(const Document& doc, uint64_t offset, size_t size) {
  std::string text(size, 0);
  const auto file = doc.source->CreateInputIterator();
  file->Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
  text.resize(Filters::FilterReader(*file).Read(reinterpret_cast<unsigned char*>(text.data()), size));
  return text;
}

class UpdateCheck {
public:
  UpdateCheck(Document& current, Document& earlier, uint64_t earlier_size, const References& references)
      : m_current(current),
        m_earlier(earlier),
        m_earlier_size(earlier_size),
        m_references(references),
        m_log(current.Part<PDFA::PDFAComplianceImpl>()) {}

  bool IsClear() {
    if (m_log.IsErrorFlagged(kDamaged) && !m_earlier.Part<PDFA::PDFAComplianceImpl>().IsErrorFlagged(kDamaged))
      return Refuse("the file is damaged");
    // What was read when the file was opened has its right place already.
    if (!std::ranges::includes(m_earlier.misplaced, m_current.misplaced)) return Refuse("an object lies elsewhere");
    if (!HasEnd()) return Refuse("the file has no end");
    if (!IsTable(static_cast<double>(m_current.xref.GetLastXRefOffset()))) return Refuse("the last table is none");
    if (HasOtherTable(m_current) || HasOtherTable(m_earlier)) return Refuse("the first page has its own table");
    std::vector<Indirect*> objects, packed;
    const std::vector<bool> moved = FindMoved(m_current, m_earlier);
    for (uint32_t number = 1; number < moved.size(); ++number) {
      Indirect* const object = *m_current.xref.GetEntry(number);
      if (!moved[number] || !object || object->GetState() == Indirect::e_free) continue;
      if (object->IsLoaded()) object->UnloadDirect();  // reading it again tells about its damage
      (object->GetState() == Indirect::e_compressed ? packed : objects).push_back(object);
    }
    // In this order: reading an object mends its place, and an object stream brings what it has. What the last checks
    // read on their way must be known to be undamaged.
    const auto all = [](const std::vector<Indirect*>& list, const char* fault, auto is_good) {
      return std::ranges::all_of(
          list, [&](const Indirect* object) { return is_good(*object) || Refuse(fault, object->GetNumber()); });
    };
    const auto is_undamaged = [&](const Indirect& object) { return IsUndamaged(object); };
    if (!all(objects, "its place has no such object", [&](const Indirect& object) { return HasHeader(object); }) ||
        !all(objects, "damaged", is_undamaged) || !all(packed, "damaged", is_undamaged) ||
        !all(objects, "a stream with a fault", [&](const Indirect& object) { return IsSound(object); }) ||
        !all(packed, "not where the table says", [&](const Indirect& object) { return IsSoundInStream(object); }))
      return false;
    return !BreaksReferences() && IsSoundBeyondTables();
  }

private:
  // Says in the log which check it was, and of which object; 0: of none.
  static bool Refuse(const char* fault, uint32_t number = 0) {
    DigSigLog("MDP: programs may read different objects, objnum: %u, check: %s", number, fault);
    return false;
  }

  // Programs that search the whole file must find the same objects.
  bool IsSoundBeyondTables() {
    const AddedWords added = FindWords(*m_current.source->CreateInputIterator(), m_earlier_size);
    if (added.has_hidden_number) return Refuse("an object whose number not all can read");
    for (const auto& [number, last] : added.objects) {
      if (last.generation > m_current.GetObj(number)->GetGenNum()) return Refuse("a higher generation", number);
      if (!IsLive(number, last.start)) return Refuse("a later one that no table names", number);
    }
    return std::ranges::all_of(added.trailers, [&](uint64_t offset) {
      return IsSoundTrailerAt(offset) || Refuse("a trailer that says something else");
    });
  }

  // A program that doesn't find what it needs searches the whole file, too.
  bool BreaksReferences() const {
    const auto broken = m_references.ListBroken(m_current);
    if (broken.empty()) return false;
    const auto old = References(m_earlier).ListBroken(m_earlier);
    const auto added =
        std::ranges::find_if(broken, [&](const auto& use) { return !std::ranges::binary_search(old, use); });
    return added != broken.end() && !Refuse("it refers to nothing", added->second);
  }

  bool IsSoundInStream(const Indirect& object) {
    const auto& items = ItemsOf(static_cast<uint32_t>(object.GetLocation()));
    const auto is_it = [&](const auto& item) { return item.number == object.GetNumber(); };
    const uint32_t index = object.GetGeneration();
    return index < items.size() && is_it(items[index]) && std::ranges::count_if(items, is_it) == 1;
  }

  bool IsSound(const Indirect& object) {
    if (!object.IsStream()) return true;
    const auto& stream = static_cast<const SDF::FileStream&>(*object.GetDirect());
    const Obj* const length = SDF::FindNumber(&object, N::Length);
    if (!length || IsReal(*length->GetDirect()) ||
        length->GetNumber() != static_cast<double>(stream.GetRawStreamLength()))
      return false;
    const std::string behind = ReadAt(stream.GetDataOffset() + stream.GetRawStreamLength(), 32);
    if (StringRef end(behind); end.TakeWhile(IsBlank), !end.ConsumePrefix("endstream") || !IsBlank(end.Front()))
      return false;
    if (SDF::HasName(&object, N::Type, "XRef"))
      return IsSoundTrailer(object, static_cast<double>(object.GetLocation()));
    return !SDF::HasName(&object, N::Type, "ObjStm") || (HasIntegersOnly(object) && HoldsNothingHidden(object));
  }

  std::string ReadAt(uint64_t offset, size_t size) const { return ReadFrom(m_current, offset, size); }

  // Programs look for the newest table here, and search the whole file when it isn't.
  bool HasEnd() const {
    constexpr uint64_t kSearched = 1024;
    const uint64_t size = m_current.GetSourceSize();
    const std::string end = ReadAt(size - std::min(size, kSearched), kSearched);
    const size_t table = end.rfind("startxref");
    return table != end.npos && end.find("%%EOF", table) != end.npos;
  }

  // Where the table has the object, a line begins with the same numbers.
  bool HasHeader(const Indirect& object) {
    const std::string text = ReadAt(object.GetLocation() - 1, 64);
    StringRef rest(text);
    if (!IsBlank(rest.Front())) rest.TakeFront(1);  // the place is that of the line end
    const StringRef blanks = rest.TakeWhile(IsBlank);
    if (blanks.empty() || (blanks[blanks.size() - 1] != '\n' && blanks[blanks.size() - 1] != '\r')) return false;
    for (const uint32_t expected : {object.GetNumber(), object.GetGeneration()}) {
      uint32_t number;
      if (!rest.TakeWhile([](char c) { return IsDigit(c); }).ParseUInt32(&number) || number != expected) return false;
      if (rest.TakeWhile([](char c) { return c == ' '; }).empty()) return false;
    }
    return rest.ConsumePrefix("obj") && SDF::kTokenEnds(static_cast<unsigned char>(rest.Front()));
  }

  bool IsUndamaged(const Indirect& object) {
    m_log.ClearErrorFlags();
    object.GetDirect();
    if (!m_log.IsErrorFlagged(kDamaged)) return true;
    return &object == m_current.GetRoot()->GetIndirect() && !m_current.crypt.loaded &&
           HasOnlyOldStructureFault(m_current, m_earlier);
  }

  const std::vector<SDF::ObjStmParser::Item>& ItemsOf(uint32_t number) {
    const auto [known, is_new] = m_items.try_emplace(number);
    if (is_new) known->second = SDF::ObjStmParser(*m_current.GetObj(number), m_current).GetItems();
    return known->second;
  }

  // Later versions of what a new object stream has may lie behind it.
  bool HoldsNothingHidden(const Indirect& stream) {
    return std::ranges::all_of(ItemsOf(stream.GetNumber()),
                               [&](const auto& item) { return IsLive(item.number, stream.GetLocation()); });
  }

  // Whether an object at this position, or in an object stream there, is the one that the table has, or an older one.
  bool IsLive(uint32_t number, uint64_t offset) {
    const Indirect* const known = number < m_current.xref.GetSize() ? *m_current.xref.GetEntry(number) : nullptr;
    if (known && known->GetState() == Indirect::e_in_use) return known->GetLocation() + kBlanksBefore >= offset;
    if (known && known->GetState() == Indirect::e_compressed)
      return m_current.GetObj(static_cast<uint32_t>(known->GetLocation()))->GetLocation() >= offset;
    if (m_references.IsUsed(number)) return false;
    // Tables needn't name the streams that they are.
    const Indirect free(m_current, nullptr, offset, number, 0, Indirect::e_in_use, false);
    const auto value = m_current.loader->ReadStored(free);
    if (SDF::HasName(value.get(), N::Type, "XRef")) return IsSoundTrailer(*value, static_cast<double>(offset));
    return !SDF::HasName(value.get(), N::Type, "Catalog") && !SDF::HasName(value.get(), N::Type, "ObjStm");
  }

  bool IsSoundTrailerAt(uint64_t offset) {
    const auto file = m_current.source->CreateInputIterator();
    m_log.ClearErrorFlags();
    const SDF::ObjHolder trailer = TrailerReader(&m_current, *file).ReadAt(offset);
    return !trailer || (!m_log.IsErrorFlagged(kDamaged) && IsSoundTrailer(*trailer));
  }

  // A second table beside the one of the trailer is read by some programs only. So is one that begins inside a word.
  // `place` is where the trailer is a second table itself.
  bool IsSoundTrailer(const Obj& trailer, std::optional<double> place = std::nullopt) {
    const Obj* const root = trailer.FindObj(N::Root);
    const Obj* const second = SDF::FindNumber(&trailer, "XRefStm");
    const Obj* const previous = SDF::FindNumber(&trailer, N::Prev);
    const bool has_place = previous ? IsTable(previous->GetNumber()) : place && IsAgreeingTable(*place);
    return HasIntegersOnly(trailer) && has_place && root && root->IsIndirect() &&
           root->GetObjNum() == m_current.GetRoot()->GetObjNum() &&
           !trailer.FindObj(N::Encrypt) == !m_current.GetObj(0)->FindObj(N::Encrypt) &&
           (!second || IsSoundSecondTable(*second));
  }

  // Some writers copy the old trailer with its second table.
  bool IsSoundSecondTable(const Obj& place) {
    const Obj* const old = m_earlier.GetObj(0)->FindObj("XRefStm");
    if (old && old->IsNumber() && old->GetNumber() == place.GetNumber()) return true;
    return IsAgreeingTable(place.GetNumber());
  }
  bool IsAgreeingTable(double place) {
    if (!m_agreeing_tables) m_agreeing_tables = FindAgreeingTables(m_current, m_earlier);
    return m_agreeing_tables->contains(place);
  }

  static bool HasIntegersOnly(const Obj& dict) {
    for (const SDF::DictEntry entry : dict.Entries())
      if (IsReal(*entry.value)) return false;
    return true;
  }

  bool IsTable(double offset) const {
    if (offset == static_cast<double>(m_earlier.xref.GetLastXRefOffset())) return true;
    const auto position = static_cast<uint64_t>(std::max(offset, 0.0)) + m_current.xref.GetHeaderOffset();
    if (position < m_earlier_size) return false;
    const std::string text = ReadAt(position - 1, 2);
    return std::ranges::any_of(text, IsBlank);
  }

  static constexpr uint64_t kBlanksBefore = 2;  // tables may count the line end to the object

  Document& m_current;
  Document& m_earlier;
  const uint64_t m_earlier_size;
  const References& m_references;
  PDFA::PDFAComplianceImpl& m_log;
  std::map<uint32_t, std::vector<SDF::ObjStmParser::Item>> m_items;  // by the numbers of the object streams
  std::optional<std::set<double>> m_agreeing_tables;                 // once an update has a second one
};

}  // namespace

RefPtr<SDF::Document> OpenBeginning(Document& doc, uint64_t size, bool notes_damage) {
  auto view = std::make_unique<Filters::MultipleFilterAdaptor>(doc.source->CreateInputIterator());
  view->SetSegmentLength(0, std::min(size, doc.GetSourceSize()));
  const auto beginning = MakeRef<SDF::Document>();
  Document& opened = *beginning;
  if (notes_damage) opened.Part<PDFA::PDFAComplianceImpl>().level = kOnlyDamage;
  SDF::Open(opened, std::move(view), false);
  if (doc.crypt.loaded) {
    opened.crypt.loaded = doc.crypt.loaded->Clone();
    opened.crypt.is_locked = false;
  }
  return beginning;
}

bool HasOtherTable(Document& doc) {
  constexpr size_t kSearched = 1024;  // by those programs, for the end of the object
  const auto owner = MakeRef<SDF::Document>();
  const auto file = doc.source->CreateInputIterator();
  const SDF::ObjHolder first = TrailerReader(&*owner, *file).ReadFirst();
  const Obj* const length = first && first->FindObj("Linearized") ? SDF::FindNumber(first.get(), N::L) : nullptr;
  if (!length || length->GetNumber() != static_cast<double>(doc.GetSourceSize())) return false;
  const std::string start = ReadFrom(doc, 0, kSearched);
  const size_t end = start.find("endobj");
  const size_t table = end == start.npos ? end : start.find_first_not_of(" \t\r\n\f", end + 6);
  // The place of a table may be that of the blanks before it.
  const uint64_t newest = doc.xref.GetHeaderOffset() + doc.xref.GetLastXRefOffset();
  return table == start.npos || newest < end + 6 || newest > table;
}

bool IsAmbiguous(Document& current, Document& earlier, uint64_t earlier_size, const References& references) {
  return !UpdateCheck(current, earlier, earlier_size, references).IsClear();
}

}  // namespace qox::PDF
