/*
 * Finds out whether programs could read different documents from the bytes added behind an earlier
 * revision. OpenBeginning opens the first bytes of the file as a document of its own, and
 * IsAmbiguous compares the two through UpdateCheck. That goes from the table to the bytes, where
 * moved objects must lie intact, and from the bytes to the table, which must agree with the object
 * headers and trailers that FindWords meets. Damage shows in the current document's conformance
 * log, which the steps share and clear, so their order matters. Doubt counts as ambiguous.
 */
#include "forms/signing/changes/Ambiguity.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "forms/signing/changes/RevisionSearch.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MultipleFilterAdaptor.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/CharClass.h"
#include "sdf/read/ObjParser.h"
#include "sdf/read/ObjStm.h"
#include "sdf/read/OpenDocument.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/streams/FileStream.h"

namespace qox::PDF {

using SDF::DocImpl;
using SDF::Indirect;
using SDF::N;
using SDF::Obj;

namespace {

constexpr int kOnlyDamage = 12;  // the level of a conformance log that takes nothing else
constexpr int kDamaged = 11;     // its code

bool IsBlank(char c) { return SDF::kWhiteSpace(static_cast<unsigned char>(c)); }

struct AddedWords {
  std::map<uint32_t, uint64_t> objects;  // where the last one of each number begins
  std::vector<uint64_t> trailers;        // the positions behind the word
  bool has_hidden_number = false;
};

// The first number in "12 0 " at the end of a text, and where it begins. It is 0 when there is none, and nothing when
// programs may disagree on it: some skip comments before the word, or take of large numbers what fits.
std::optional<std::pair<uint32_t, size_t>> ReadNumbersBefore(std::string_view text) {
  std::string_view digits;
  // Goes backwards, so the first round takes the generation and the second the number, which is
  // what digits holds in the end. For "12 0 " the result is 12 and position 0.
  for (int i = 0; i < 2; ++i) {
    const size_t end = text.size();
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    const bool has_line_end = text.size() < end;
    size_t start = text.size();
    while (start > 0 && IsDigit(text[start - 1])) --start;
    digits = text.substr(start);
    if (digits.empty()) {
      const std::string_view line = text.substr(text.find_last_of("\r\n") + 1);
      // In "12 0 % new" with the word on the next line, a program that skips the comment sees
      // object 12 and another sees none.
      if (has_line_end && line.find('%') != std::string_view::npos) return std::nullopt;
      return std::pair(0u, size_t{0});
    }
    text.remove_suffix(digits.size());
  }
  uint32_t number = 0;
  // Only a number too large for 32 bits can fail here, such as 4294967296.
  if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc()) return std::nullopt;
  return std::pair(number, text.size());
}

// Also those that lie in streams and strings: not all programs know better.
AddedWords FindWords(Filters::Filter& file, uint64_t from) {
  constexpr size_t kBlock = 1 << 20, kContext = 256, kLongest = sizeof "trailer";
  AddedWords found;
  // base is the file position of text[0], next the first position not searched yet. Reading begins
  // up to 256 bytes early, so that the numbers before the first word are seen, but words there
  // don't count.
  uint64_t base = from - std::min<uint64_t>(from, kContext), next = from;
  file.Seek(static_cast<ptrdiff_t>(base), Filters::Filter::e_begin);
  Filters::FilterReader reader(file);
  std::string text;
  for (bool is_last = false; !is_last;) {
    // The end of the last block stays: 8 bytes in which a word may have begun, and 256 before them
    // for its numbers. So next - base is 256 from the second round on.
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
      const auto number = ReadNumbersBefore(std::string_view(text).substr(start, at - start));
      found.has_hidden_number |= !number;
      if (number && number->first) found.objects[number->first] = base + start + number->second;
    }
    next = base + end;
  }
  return found;
}

class TrailerReader : public SDF::Parser {
public:
  using Parser::Parser;
  // Null when no dictionary follows.
  SDF::ObjHolder ReadAt(uint64_t offset) {
    m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
    if (SkipSpace() != '<' || !GetObj()) return nullptr;
    return SDF::ObjHolder(m_operand_stack.Pop());
  }

private:
  bool ContainerOperator(StringRef token) override { return PushReference(token); }
};

class UpdateCheck {
public:
  UpdateCheck(DocImpl& current, DocImpl& earlier, uint64_t earlier_size, const References& references)
      : m_current(current),
        m_earlier(earlier),
        m_earlier_size(earlier_size),
        m_references(references),
        m_log(current.Part<PDFA::PDFAComplianceImpl>()) {}

  bool IsClear() {
    // This comes first, as the checks below clear the flags. Damage that the earlier revision
    // shows too is not held against the update.
    if (m_log.IsErrorFlagged(kDamaged) && !m_earlier.Part<PDFA::PDFAComplianceImpl>().IsErrorFlagged(kDamaged))
      return false;
    const std::vector<bool> moved = FindMoved(m_current, m_earlier);
    for (uint32_t number = 1; number < moved.size(); ++number) {
      Indirect* const object = *m_current.xref.GetEntry(number);
      if (moved[number] && object && object->GetState() != Indirect::e_free && !IsSound(*object)) return false;
    }
    const AddedWords added = FindWords(*m_current.source->CreateInputIterator(), m_earlier_size);
    return !added.has_hidden_number &&
           std::ranges::all_of(added.objects, [&](const auto& each) { return IsLive(each.first, each.second); }) &&
           std::ranges::all_of(added.trailers, [&](uint64_t offset) { return IsSoundTrailerAt(offset); });
  }

private:
  bool IsSound(Indirect& object) {
    if (object.GetState() == Indirect::e_compressed) {
      // For a compressed object, the location is the number of its object stream and the
      // generation its index there. The number must stand at that index and nowhere else: with
      // items 5, 7, 5 object 5 fails, as programs may pick either.
      const auto& items = ItemsOf(static_cast<uint32_t>(object.GetLocation()));
      const auto is_it = [&](const auto& item) { return item.number == object.GetNumber(); };
      const uint32_t index = object.GetGeneration();
      return index < items.size() && is_it(items[index]) && std::ranges::count_if(items, is_it) == 1 &&
             IsUndamaged(object);
    }
    if (!HasHeader(object) || !IsUndamaged(object)) return false;
    if (!object.IsStream()) return true;
    const auto& stream = static_cast<const SDF::FileStream&>(*object.GetDirect());
    const Obj* const length = SDF::FindNumber(&object, N::Length);
    // Programs that go by Length and those that look for the end of the stream must find the same
    // bytes.
    if (!length || length->GetNumber() != static_cast<double>(stream.GetRawStreamLength())) return false;
    if (SDF::HasName(&object, N::Type, "XRef")) return IsSoundTrailer(object);
    return !SDF::HasName(&object, N::Type, "ObjStm") || HoldsNothingHidden(object);
  }

  // Where the table has the object, it begins with the same numbers.
  bool HasHeader(const Indirect& object) {
    char text[64];
    auto file = m_current.source->CreateInputIterator();
    file->Seek(static_cast<ptrdiff_t>(object.GetLocation()), Filters::Filter::e_begin);
    StringRef rest(text, Filters::FilterReader(*file).Read(reinterpret_cast<unsigned char*>(text), sizeof text));
    for (const uint32_t expected : {object.GetNumber(), object.GetGeneration()}) {
      uint32_t number;
      rest.TakeWhile(IsBlank);
      if (!rest.TakeWhile([](char c) { return IsDigit(c); }).ParseUInt32(&number) || number != expected) return false;
    }
    rest.TakeWhile(IsBlank);
    return rest.StartsWith("obj");
  }

  bool IsUndamaged(const Indirect& object) {
    // Cleared first, so that a flag found afterwards comes from this object.
    m_log.ClearErrorFlags();
    object.GetDirect();
    return !m_log.IsErrorFlagged(kDamaged);
  }

  const std::vector<SDF::ObjStmParser::Item>& ItemsOf(uint32_t number) {
    // A stream is parsed the first time it is asked for. Nodes of a map don't move, so a list
    // handed out stays valid while others are added.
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
    // With the table at 1000, a header at 1002 behind a line end is the object itself, and one at
    // 700 is older. One at 5000 is a version that the table doesn't know.
    if (known && known->GetState() == Indirect::e_in_use) return known->GetLocation() + kBlanksBefore >= offset;
    if (known && known->GetState() == Indirect::e_compressed)
      return m_current.GetObj(static_cast<uint32_t>(known->GetLocation()))->GetLocation() >= offset;
    // A free or unlisted number that references use would gain a value in programs that search the
    // file for objects.
    if (m_references.IsUsed(number)) return false;
    // Tables needn't name the streams that they are.
    const Indirect free(m_current, nullptr, offset, number, 0, Indirect::e_in_use, false);
    const auto value = m_current.loader->ReadStored(free);
    if (SDF::HasName(value.get(), N::Type, "XRef")) return IsSoundTrailer(*value);
    // Unused leftovers pass, unless a program that searches the file could take them for the root
    // or for a source of further objects.
    return !SDF::HasName(value.get(), N::Type, "Catalog") && !SDF::HasName(value.get(), N::Type, "ObjStm");
  }

  bool IsSoundTrailerAt(uint64_t offset) {
    const auto file = m_current.source->CreateInputIterator();
    m_log.ClearErrorFlags();
    const SDF::ObjHolder trailer = TrailerReader(&m_current, *file).ReadAt(offset);
    // The word without a dictionary behind it is mere text and passes.
    return !trailer || (!m_log.IsErrorFlagged(kDamaged) && IsSoundTrailer(*trailer));
  }

  // A second table beside the one of the trailer is read by some programs only.
  bool IsSoundTrailer(const Obj& trailer) const {
    const Obj* const root = trailer.FindObj(N::Root);
    const Obj* const second = SDF::FindNumber(&trailer, "XRefStm");
    // The trailer must name the same root object and agree on whether there is encryption: the two
    // negations compare presence, not content. A second table has to lie within the earlier
    // revision.
    return root && root->IsIndirect() && root->GetObjNum() == m_current.GetRoot()->GetObjNum() &&
           !trailer.FindObj(N::Encrypt) == !m_current.GetObj(0)->FindObj(N::Encrypt) &&
           (!second || second->GetNumber() < static_cast<double>(m_earlier_size));
  }

  static constexpr uint64_t kBlanksBefore = 2;  // tables may count the line end to the object

  DocImpl& m_current;
  DocImpl& m_earlier;
  const uint64_t m_earlier_size;
  const References& m_references;
  PDFA::PDFAComplianceImpl& m_log;
  std::map<uint32_t, std::vector<SDF::ObjStmParser::Item>> m_items;  // by the numbers of the object streams
};

}  // namespace

RefPtr<SDF::SDFDoc> OpenBeginning(DocImpl& doc, uint64_t size) {
  auto view = std::make_unique<Filters::MultipleFilterAdaptor>(doc.source->CreateInputIterator());
  view->SetSegmentLength(0, std::min(size, doc.GetSourceSize()));
  const auto beginning = MakeRef<SDF::SDFDoc>();
  DocImpl& opened = beginning->GetImpl();
  // Set before Open, so that the log has its level while the file is read.
  opened.Part<PDFA::PDFAComplianceImpl>().level = kOnlyDamage;
  SDF::Open(opened, std::move(view), false);
  if (doc.crypt.loaded) {
    // The beginning gets its own copy of the handler that the document has already loaded, and
    // counts as unlocked with it.
    opened.crypt.loaded = doc.crypt.loaded->Clone();
    opened.crypt.is_locked = false;
  }
  return beginning;
}

// The earlier document has to be that of the first earlier_size bytes, as OpenBeginning gives it.
// Damage flags in the log of the current one may not survive the call.
bool IsAmbiguous(DocImpl& current, DocImpl& earlier, uint64_t earlier_size, const References& references) {
  return !UpdateCheck(current, earlier, earlier_size, references).IsClear();
}

}  // namespace qox::PDF
