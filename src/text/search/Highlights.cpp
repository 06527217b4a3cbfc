/*
 * Keeps an ordered set of stretches of page text and turns each into a string or into quads. Begin
 * binds the set to a document and puts the cursor on the first entry, and Next moves it on.
 * GetCurrentTextRange reads a page's text when the one at hand belongs to another page, and shares
 * it with the range that it returns, which therefore stays good when the cursor moves.
 */
#include "text/search/Highlights.h"

#include <algorithm>

#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"

namespace qox::PDF::Text {

UString TextRange::Read(int64_t first, int64_t count) const {
  return m_text ? UString(m_text->GetText(first, count)) : UString();
}
UString TextRange::GetText() const { return Read(m_place.position, m_place.length); }
UString TextRange::GetTextBefore(int32_t count) const {
  // Near the start of the text less is read: position 5 with a count of 10 gives first 0 and 5
  // positions.
  const int64_t first = std::max<int64_t>(int64_t{m_place.position} - std::max(count, 0), 0);
  return Read(first, m_place.position - first);
}
UString TextRange::GetTextAfter(int32_t count) const { return Read(int64_t{m_place.position} + m_place.length, count); }
void TextRange::AddQuads(std::vector<Quad>& quads) const {
  if (m_text) m_text->AddQuads(m_place.position, m_place.length, quads);
}
const std::vector<Quad>& TextRange::GetQuads() {
  m_quads.clear();
  AddQuads(m_quads);
  return m_quads;
}

Highlights::Highlights(const Highlights& other) { *this = other; }
Highlights& Highlights::operator=(const Highlights& other) {
  m_entries = other.m_entries;
  // HasNext is false on the copy until Begin puts its cursor on an entry.
  m_current.reset();
  m_doc = other.m_doc;
  m_page = other.m_page;
  m_text = other.m_text;
  m_is_given = other.m_is_given;
  return *this;
}

void Highlights::Add(const Highlights& other) { m_entries.insert(other.m_entries.begin(), other.m_entries.end()); }

// Codes without text may lie between the positions.
void Highlights::Add(int32_t page, const LogicalText& text, const std::vector<int32_t>& positions) {
  Highlight run{page, 0, 0};
  const auto end_run = [&] {
    if (run.length) Add(run);
    run.length = 0;
  };
  for (const int32_t position : positions) {
    if (position == kBreakPosition) end_run();
    if (position < 0) continue;
    const int32_t last = run.position + run.length - 1;
    // Positions may also fall, so a run grows at either end: 9, 8, 7 become position 7 with length
    // 3. A position inside the run is no gap.
    const bool is_gap = position < run.position ? text.HasTextBetween(position, run.position)
                                                : position > last && text.HasTextBetween(last, position);
    if (run.length && is_gap) end_run();
    const int32_t begin = run.length ? std::min(run.position, position) : position;
    const int32_t end = run.length ? std::max(last, position) : position;
    run = {page, begin, end - begin + 1};
  }
  end_run();
}

void Highlights::Clear() {
  m_entries.clear();
  m_current.reset();
}

void Highlights::Load(const UString& path_or_text) {
  Clear();
  const bool may_be_text = path_or_text.View().View().find(u'<') != std::u16string_view::npos;
  std::vector<unsigned char> file;
  // A string with '<' may still be a file name, so the file is tried first, and only then is the
  // string itself parsed. Clear has run by now, so an error leaves no entries.
  if (may_be_text && !Filters::FileIntoBuffer(path_or_text, file)) {
    m_entries = ReadHighlights(path_or_text.ConvertToUtf8());
    return;
  }
  if (!may_be_text) Filters::FileIntoBufferChecked(path_or_text, file);
  m_entries = ReadHighlights({reinterpret_cast<const char*>(file.data()), file.size()});
}

void Highlights::Save(const UString& path) const { SDF::SaveText(path, WriteHighlights(m_entries)); }
UString Highlights::SaveToString() const { return UString(StringRef(WriteHighlights(m_entries))); }

void Highlights::SetCurrent(std::set<Highlight>::const_iterator at) {
  if (at == m_entries.end()) {
    m_current.reset();
  } else {
    // A copy of the entry, not an iterator, so the cursor survives changes to the set.
    m_current = *at;
  }
}

// A text that this set has read itself is read anew: the page may have changed.
void Highlights::Begin(const PDFDoc& doc) {
  // The comparison needs the former m_doc, so it comes before the assignment.
  if (!m_is_given || !m_doc || m_doc->GetHandle() != doc.GetHandle()) m_text.reset();
  m_doc = doc;
  SetCurrent(m_entries.begin());
}

void Highlights::Next() {
  if (m_current) SetCurrent(m_entries.upper_bound(*m_current));
}

TextRange Highlights::GetCurrentTextRange() {
  if (!m_current || !m_doc || m_current->page < 1 || m_current->position < 0 || m_current->length < 1) return {};
  // Entries are in the order of the pages, so neighbours on one page share a single reading.
  if (!m_text || m_page != m_current->page) {
    const Page page = m_doc->FindPage(m_current->page);
    if (!page.IsValid()) return {};
    TextExtractor extractor;
    extractor.Begin(page, nullptr, 0);
    m_text = std::make_shared<LogicalText>(extractor.ShareText(), false);
    m_page = m_current->page;
    m_is_given = false;
  }
  return {m_text, *m_current};
}

const std::vector<Quad>& Highlights::GetCurrentQuads() {
  // The returned reference points into this member, so the range has to outlive the call.
  m_range = GetCurrentTextRange();
  return m_range.GetQuads();
}

std::map<int32_t, std::vector<Quad>> Highlights::CollectQuads(const PDFDoc& doc) {
  std::map<int32_t, std::vector<Quad>> pages;
  // Leaves the cursor at the end. Entries of one page go to one list, where a quad may merge with
  // the last one of the entry before.
  for (Begin(doc); HasNext(); Next()) GetCurrentTextRange().AddQuads(pages[m_current->page]);
  return pages;
}

void Highlights::SetPageText(const PDFDoc& doc, int32_t page, std::shared_ptr<const LogicalText> text) {
  m_doc = doc;
  m_page = page;
  m_text = std::move(text);
  m_is_given = true;
}

}  // namespace qox::PDF::Text
