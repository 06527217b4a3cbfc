/*
 * Writes the runs of a page into its content while RewritePage goes through it. IsTouched steps
 * through items and elements side by side and notes whether a mark ends or begins; Decide then
 * writes the operators and says what becomes of the element. A stack of places keeps the position
 * in the page and in each form that is open. The callbacks hand data to each other through
 * members, so they only work in this order.
 */
#include "tools/tagging/marks/MarkWriter.h"

#include <utility>

#include "pdf/content/ShadowElement.h"
#include "tools/tagging/marks/SpaceFont.h"

namespace qox::PDF::structure_zones {
namespace {

void SetOwner(const Content& content, SDF::Obj& owner) {
  // An MCID is unique within one content stream only, so a mark has to know the page or form that
  // its number belongs to.
  for (const MarkedRun& run : content.runs)
    if (run.first && run.first->type == ZoneType::mark) run.first->owner = &owner;
}

// Of the zone above the mark. Viewers that know nothing of the structure take it for the kind of the text.
const char* GetTag(const StructureZone& mark) {
  switch (mark.parent->type) {
    case ZoneType::heading:
      return "H";
    case ZoneType::list_label:
      return "Lbl";
    case ZoneType::link:
      return "Link";
    case ZoneType::image:
    case ZoneType::graphic:
      return "Figure";
    case ZoneType::paragraph:
    case ZoneType::text_line:
      return "P";
    default:
      return "Span";
  }
}

// At most so many, from `next` on, which goes behind them.
void WriteNextGlyphs(Element& text, CharIterator& next, size_t count, ElementWriter& out) {
  const CharIterator end = text.GetCharIteratorEnd();
  if (next == end) return;
  // First and last are both written: 3 glyphs from number 5 on are 5 to 7, and next then stands at
  // 8. Nothing is written once next is at the end.
  const CharData first = *next;
  CharData last = first;
  for (; count > 0 && next != end; --count, next.Next()) last = *next;
  WriteGlyphs(text, first, last, out);
}

}  // namespace

void MarkWriter::Write(const Page& page, Content& content) {
  // An earlier page that ended with an error may have left places behind, and the first
  // BeginContent takes an empty list as the sign of the page.
  m_places.clear();
  m_page = &content;
  SetOwner(content, *page.GetSDFObj());
  RewritePage(page, *this);
}

void MarkWriter::BeginContent(const SDF::Obj&, const Matrix2D&) {
  // The form's content is taken away as it is used, so that another form can't get it by mistake.
  // A null stands for a form that is only read.
  m_places.push_back({m_places.empty() ? m_page : std::exchange(m_form, nullptr)});
}

// Forms that stay as they are may be read, too.
bool MarkWriter::IsTouched(const Element&) {
  m_form = nullptr;
  Place& place = m_places.back();
  if (!place.content || place.next >= place.content->items.size()) return false;
  const std::vector<MarkedRun>& runs = place.content->runs;
  // Moves on by one item with each call, so it has to be called once for each element, in the
  // order in which the items were made.
  const size_t index = place.next++;
  m_item = &place.content->items[index];
  // A run is closed at the first element behind it. With runs 2 to 3 and 4 to 6, both flags are
  // set at index 4, and Decide writes the EMC before the next beginning.
  m_ends = place.is_marked && index > runs[place.run].end;
  if (m_ends) ++place.run, place.is_marked = false;
  const bool has_parts = !m_item->parts.empty();
  // Texts with parts begin no mark here, as WriteParts opens and closes one for each part.
  m_begins = !has_parts && !place.is_marked && place.run < runs.size() && index >= runs[place.run].begin;
  place.is_marked |= m_begins;
  return m_ends || m_begins || m_item->is_dropped || m_item->needs_space || has_parts || m_item->inner;
}

Fate MarkWriter::Decide(Element& element, ElementWriter& out) {
  // The writer may still hold back output, which must come before operators that are written
  // directly.
  if (m_ends || m_begins) out.Flush();
  if (m_ends) out.WriteBuffer("EMC\r");
  const Place& place = m_places.back();
  if (m_begins) BeginMark(place.content->runs[place.run], out);
  if (m_item->is_dropped) return Fate::drop;
  if (!m_item->parts.empty()) {
    WriteParts(element, out);
    return Fate::replace;
  }
  if (m_item->needs_space) {
    CharIterator first = element.GetCharIterator();
    WriteNextGlyphs(element, first, SIZE_MAX, out);
    WriteSpaceBehind(element, out);
    return Fate::replace;
  }
  // BeginContent picks this up if the element is a form whose content gets marks.
  m_form = m_item->inner.get();
  return m_ends || m_begins ? Fate::insert : Fate::keep;
}

bool MarkWriter::EndContent(ElementWriter& out) {
  const Place place = m_places.back();
  m_places.pop_back();
  // Kept for OnCopy, also when nothing has to be closed. A run up to the last item has no element
  // behind it that could end it, so its EMC is written below.
  m_ended = place.content;
  if (!place.content || !(place.is_marked || !place.content->open.empty())) return false;
  out.Flush();
  if (place.is_marked) out.WriteBuffer("EMC\r");
  for (const Element::Type type : place.content->open)
    out.WriteBuffer(type == Element::e_text_begin ? "ET\r" : "EMC\r");
  return true;
}

void MarkWriter::OnCopy(SDF::Obj& copy) {
  if (m_ended) SetOwner(*m_ended, copy);
}

void MarkWriter::BeginMark(const MarkedRun& run, ElementWriter& out) const {
  // Artifacts get no MCID, as they have no place in the structure. A mark numbered 4 in a
  // paragraph gives "/P <</MCID 4>> BDC".
  if (!run.first) return out.WriteBuffer("/Artifact BMC\r");
  if (run.first->type == ZoneType::header)
    return out.WriteBuffer("/Artifact <</Type/Pagination/Subtype/Header>> BDC\r");
  if (run.first->type == ZoneType::footer)
    return out.WriteBuffer("/Artifact <</Type/Pagination/Subtype/Footer>> BDC\r");
  out.WriteBuffer('/' + std::string(GetTag(*run.first)) + " <</MCID " + std::to_string(run.first->mcid) + ">> BDC\r");
}

void MarkWriter::WriteParts(Element& text, ElementWriter& out) {
  Place& place = m_places.back();
  CharIterator next = text.GetCharIterator();
  for (const Content::Part& part : m_item->parts) {
    out.Flush();
    // Takes one run for each part, as JoinRuns made them. Parts of 2 and 3 glyphs give two marks
    // around glyphs 0 to 1 and 2 to 4.
    BeginMark(place.content->runs[place.run++], out);
    WriteNextGlyphs(text, next, part.num_glyphs, out);
    // Inside the last mark, so that the space belongs to the same zone as the text before it.
    if (m_item->needs_space && &part == &m_item->parts.back()) WriteSpaceBehind(text, out);
    out.Flush();
    out.WriteBuffer("EMC\r");
  }
}

// The space stands behind the text and moves nothing, as later text gets a place of its own.
void MarkWriter::WriteSpaceBehind(Element& text, ElementWriter& out) const {
  const CharIterator first = text.GetCharIterator();
  // If the first glyph is at x = 2 and the text is 30 long, the space starts at 32 on the same
  // baseline, in the text's own coordinates.
  const Matrix2D end = text.GetTextMatrix() * Matrix2D(1, 0, 0, 1, first->x + text.GetTextLength(), first->y);
  ShadowElement space(text);
  space.GetGState().SetFont(m_space_font, text.GetGState().GetFontSize());
  space.SetTextData(StringRef(kSpace));
  space.SetTextMatrix(end);
  space.SetPosAdjustment(0);
  out.WriteElement(space);
}

}  // namespace qox::PDF::structure_zones
