/*
 * Keeps a record of the annotations on each page and compares it with the document to find what
 * was added, modified or removed. NoteChanges gathers in m_changed the pages that modified objects
 * belong to; TakeChanges reads these again, writes the differences as XFDF and makes the new
 * records the known ones. HasChanges makes the same comparison but leaves the records and
 * m_changed for a later TakeChanges. Accept brings the records up to date for given names, so that
 * those changes are never told.
 */
#include "viewer/review/AnnotRecorder.h"

#include <algorithm>
#include <set>

#include "base/core/Ascii.h"
#include "base/text/XmlEscape.h"
#include "base/values/JSON.h"
#include "base/values/TimeOrderedId.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "forms/pages/AnnotExport.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::View {

using PDF::Annot;
using SDF::N;
using SDF::Obj;

namespace {

constexpr char kVersion[] = "__qoxVersion";    // as Annot counts changes
constexpr char kAuthorId[] = "__qoxAuthorID";  // as XFDF texts name who wrote them

std::string TextOf(const Obj* dict, SDF::Key key) { return SDF::FindText(dict, key).ConvertToUtf8(); }

std::string WriteXFDF(const FDF::FDFDoc& fdf) {
  Filters::MemoryFilter text(1 << 12, false);
  Filters::FilterWriter writer(text);
  FDF::XFDFExportOptions options;
  options.with_appearances = options.with_pictures = true;
  FDF::WriteXFDF(fdf, writer, options);
  // The writer may still hold the end of the text, so it has to be flushed before the buffer is
  // copied.
  writer.Flush();
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}

// The element whose attribute names the annotation, with all that it has in it. Empty when there is none.
std::string_view FindElement(std::string_view xfdf, const std::string& name) {
  // The space in front keeps longer attribute names that end in "name" from matching, and the name
  // is escaped as it stands in the text. The result points into xfdf, which has to outlive it.
  const size_t attribute = xfdf.find(" name=\"" + XMLEscapeAttribute(name) + "\"");
  if (attribute == xfdf.npos) return {};
  const size_t start = xfdf.rfind('<', attribute);
  // The tag's name reaches to the first space or '>': <ink name="a"> gives "ink", so the element
  // ends at </ink>.
  const std::string_view element = xfdf.substr(start + 1, xfdf.find_first_of(" >", start) - start - 1);
  const std::string end_tag = "</" + std::string(element) + ">";
  const size_t tag_end = xfdf.find('>', attribute);
  // An element closed in its own tag has no end tag to look for.
  if (tag_end == xfdf.npos || xfdf[tag_end - 1] == '/') return xfdf.substr(start, tag_end + 1 - start);
  const size_t end = xfdf.find(end_tag, tag_end);  // no annotation has another of its kind in it
  return end == xfdf.npos ? std::string_view() : xfdf.substr(start, end + end_tag.size() - start);
}

}  // namespace

std::string AnnotChangeSet::ToJSON() const {
  JSONTextWriter json;
  json.StartObject();
  json.Key("annots");
  json.StartArray();
  const auto write = [&](const char* action, const std::vector<RecordedAnnot>& annots) {
    std::set<std::string> names;
    for (const RecordedAnnot& annot : annots) names.insert(annot.name);
    for (const RecordedAnnot& annot : annots) {
      // A pop-up is left out only if its parent is in the same list; otherwise it gets an entry of
      // its own. Removed ones are all listed, as they have no element that could hold another.
      if (&annots != &removed && names.contains(annot.parent)) continue;  // it stands in its parent's element
      json.StartObject();
      for (const auto& [key, value] : {std::pair<const char*, std::string_view>{"op", action},
                                       {"id", annot.name},
                                       {"parent_id", annot.parent},
                                       {"author", annot.author},
                                       {"xfdf", FindElement(xfdf, annot.name)}}) {
        json.Key(key);
        json.String(StringRef(value.data(), value.size()));
      }
      json.EndObject();
    }
  };
  write("add", added);
  write("modify", modified);
  write("remove", removed);
  json.EndArray();
  json.EndObject();
  return json.GetText().ToStdString();
}

AnnotRecorder::AnnotRecorder(const PDF::PDFDoc& doc, const UString& author) : m_doc(doc), m_author(author) {
  // A fresh id behind the author's name tells apart two recorders of the same author.
  // ReviewManager uses it to recognise texts that come back.
  m_author_id = author.ConvertToUtf8() + TimeOrderedIds().NextId();
  // Reading also prepares the annotations, so with an author the constructor writes into the
  // document.
  for (uint32_t page = 1, count = doc.GetPageCount(); page <= count; ++page) m_pages.push_back(ReadPage(page));
}

// What others find it by is written into the annotation.
void AnnotRecorder::Prepare(Annot annot, const PDF::Page& page) const {
  if (m_author.Empty()) return;
  Obj& dict = *annot.GetSDFObj();
  if (SDF::FindText(&dict, N::NM).Empty()) dict.PutString(N::NM, PDF::MakeAnnotName(annot));
  const Annot::Type type = annot.GetType();
  // In a form field, T is the name of the field, so the author of a widget goes under a key of its
  // own. Pop-ups get no author.
  if (type == Annot::e_widget && !dict.FindObj("Author")) dict.PutText("Author", m_author);
  if (type != Annot::e_widget && type != Annot::e_popup && !dict.FindObj(N::T)) dict.PutText(N::T, m_author);
  // NoteChanges finds the page of a changed annotation through this entry.
  if (!dict.FindObj(N::P)) dict.Put(N::P, page.GetSDFObj());
}

AnnotRecorder::PageRecords AnnotRecorder::ReadPage(uint32_t number, bool prepares) const {
  PageRecords records;
  const PDF::Page page = m_doc.FindPage(number);
  // A page number beyond the end gives no records, so Compare takes all that was known there as
  // removed.
  const Obj* const annots = page.IsValid() ? SDF::FindArray(page.GetSDFObj(), N::Annots) : nullptr;
  for (size_t i = 0; annots && i < annots->Size(); ++i) {
    const Annot annot(annots->GetAt(i));
    if (!annot.IsValid()) continue;
    if (prepares) Prepare(annot, page);
    const Obj* const dict = annot.GetSDFObj();
    RecordedAnnot record;
    record.name = TextOf(dict, N::NM);
    // Happens when nothing may be written: the record then has a name that the annotation itself
    // lacks.
    if (record.name.empty()) record.name = PDF::MakeAnnotName(annot);
    record.author = TextOf(dict, "Author");
    // Author comes first, as T of a widget would give the name of the field.
    if (record.author.empty()) record.author = TextOf(dict, N::T);
    record.date = TextOf(dict, N::M);
    // The range keeps the cast valid: 2e9 still fits into int32_t, and a negative counter becomes
    // 0.
    if (const Obj* const version = SDF::FindNumber(dict, kVersion))
      record.version = static_cast<int32_t>(std::clamp(version->GetNumber(), 0., 2e9));
    record.type = ToLower(std::string(dict->Get(N::Subtype).Value()->GetName()));
    record.parent = TextOf(SDF::FindDict(dict, N::Parent), N::NM);
    record.page = number;
    record.annot = annot.GetSDFObj();
    // The key is a copy, because the record with its own name is moved away in the same call.
    std::string name = record.name;
    // Of two annotations with the same name on a page, the first one is kept.
    records.try_emplace(std::move(name), std::move(record));
  }
  return records;
}

void AnnotRecorder::NoteAllPages() {
  // The larger count covers pages that have been deleted since, whose annotations must be told as
  // removed.
  const uint32_t count = std::max(m_doc.GetPageCount(), static_cast<uint32_t>(m_pages.size()));
  for (uint32_t page = 1; page <= count; ++page) m_changed.insert(m_changed.end(), page);
}

void AnnotRecorder::NoteChanges() {
  // Pages that came or went shift the numbers of others, so single pages cannot be trusted to
  // match their records.
  if (m_doc.GetPageCount() != m_pages.size()) return NoteAllPages();
  for (SDF::Indirect* const changed : m_doc.GetDocument().xref.ModifiedEntries()) {
    if (!changed->HasFlag(SDF::Indirect::e_changed)) continue;
    // Somebody's list of annotations, or one that is gone
    if (changed->IsFree() || changed->IsArray()) return NoteAllPages();
    if (!changed->IsDict()) continue;
    // A changed dictionary is either a page or names its page in P. One that leads to no page, or
    // to one with index 0, is passed over.
    Obj* const page = SDF::HasName(changed, N::Type, N::Page) ? changed : SDF::FindDict(changed, N::P);
    if (const uint32_t number = page ? PDF::Page(page).GetIndex() : 0) m_changed.insert(number);
  }
}

void AnnotRecorder::Accept(const std::set<std::string>& names) {
  m_pages.resize(std::max<size_t>(m_pages.size(), m_doc.GetPageCount()));
  // The names do not say where they belong, so each page is read.
  for (uint32_t page = 1; page <= m_pages.size(); ++page) {
    PageRecords now = ReadPage(page);
    PageRecords& known = m_pages[page - 1];
    for (const std::string& name : names) {
      known.erase(name);
      // The old record has to be erased before, as insert does not replace. A name that is no
      // longer on the page just stays erased, so its removal is not told either.
      if (auto record = now.extract(name)) known.insert(std::move(record));
    }
  }
}

// Goes by name within one page: an annotation that moved to another page is removed here and added
// there, and a renamed one counts as both. For the same name, version 1 becoming 2 is a change
// even if the date is the same.
void AnnotRecorder::Compare(const PageRecords& before, const PageRecords& now, AnnotChangeSet& changes) {
  for (const auto& [name, record] : now) {
    const auto known = before.find(name);
    if (known == before.end())
      changes.added.push_back(record);
    else if (known->second.date != record.date || known->second.version != record.version)
      changes.modified.push_back(record);
  }
  for (const auto& [name, record] : before)
    if (!now.contains(name)) changes.removed.push_back(record);
}

bool AnnotRecorder::HasChanges() {
  NoteChanges();
  AnnotChangeSet changes;
  // Only grows. Cutting off deleted pages here would lose their records before TakeChanges has
  // told them as removed.
  m_pages.resize(std::max<size_t>(m_pages.size(), m_doc.GetPageCount()));
  // Reads without preparing, so nothing is written into the document.
  for (const uint32_t page : m_changed) Compare(m_pages[page - 1], ReadPage(page, false), changes);
  return !changes.IsEmpty();
}

AnnotChangeSet AnnotRecorder::TakeChanges(bool all_pages) {
  AnnotChangeSet changes;
  all_pages ? NoteAllPages() : NoteChanges();
  m_pages.resize(std::max<size_t>(m_pages.size(), m_doc.GetPageCount()));
  for (const uint32_t page : std::exchange(m_changed, {})) {
    PageRecords now = ReadPage(page);
    Compare(m_pages[page - 1], now, changes);
    m_pages[page - 1] = std::move(now);
  }
  // Records beyond the last page have been compared by now and can go.
  m_pages.resize(m_doc.GetPageCount());
  if (changes.IsEmpty()) return changes;

  const auto annots_of = [](const std::vector<RecordedAnnot>& records) {
    std::vector<Annot> annots;
    for (const RecordedAnnot& record : records) annots.emplace_back(record.annot);
    return annots;
  };
  // The dictionaries of those that are gone may be, too.
  std::vector<SDF::ObjHolder> names;
  std::vector<Annot> removed;
  for (const RecordedAnnot& record : changes.removed) {
    Obj* const dict = names.emplace_back(new SDF::Dict).get();
    dict->PutText(N::NM, UString(StringRef(record.name)));
    removed.emplace_back(dict);
  }
  const FDF::FDFDoc fdf = ExtractFDF(m_doc, annots_of(changes.added), annots_of(changes.modified), removed);
  // Lets the sender recognise its own text when it comes back.
  fdf.GetFDF().PutString(kAuthorId, m_author_id);
  changes.xfdf = WriteXFDF(fdf);
  return changes;
}

const RecordedAnnot* AnnotRecorder::Find(const std::string& name) const {
  // Looks through the pages in order. The pointer is good until the records change, as in
  // TakeChanges or Accept.
  for (const PageRecords& page : m_pages)
    if (const auto found = page.find(name); found != page.end()) return &found->second;
  return nullptr;
}

}  // namespace qox::View
