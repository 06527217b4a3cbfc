/*
 * Walks through the content of a page and tells a writer what shows, in the order of drawing. Walk
 * hands forms to TakeForm and other elements to Take; TakeForm comes back to Walk through
 * ReadForm, so forms nest by recursion. Glyphs, patterns, masks and appearances are opened on the
 * same reader and go through ReadInner. The count of elements runs on through all of these until
 * the next Read, while the place in the text stands still within them.
 */
#include "convert/pages/PageWalk.h"

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr uint64_t kMostElements = 10'000'000;  // forms that draw forms ten times each, ten deep, have more

// Modes above 3 add their glyphs to the clip, and 7 does so without painting them.
bool Clips(const Element& text) {
  constexpr uint32_t kInvisible = 3;
  const GState& state = text.GetGState();
  return state.GetTextRenderMode() > kInvisible && state.GetFont() && state.GetFont().GetType() != Font::e_Type3;
}

}  // namespace

std::unique_ptr<OCG::Context> ReadLayers(const Page& page) {
  const PDFDoc doc(RefPtr<SDF::Document>(page.GetSDFObj()->GetDoc()));
  SDF::Obj* const config = doc.HasOC() ? doc.GetOCGConfig() : nullptr;
  return config ? std::make_unique<OCG::Context>(OCG::Config(config)) : nullptr;
}

// Exactly ten million elements still pass; the next one makes it full.
bool PageWalk::IsFull() const noexcept { return m_count > kMostElements; }

void PageWalk::Read(const Page& page, iPageWriter& writer) {
  m_open.clear();
  m_place = 0;
  m_count = 0;
  m_reader.keeps_content = true;  // the page was just read, to find out how it can be shown
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(page, m_layers);
  Walk(&writer);
  // Walk only stops when it is full. The error is raised here, since the catch in its loop would
  // swallow it.
  QOX_REQUIRE(!IsFull(), "The page has too many elements");
}

// A count and not a flag, as a pattern may hold glyphs that are content themselves. While it isn't
// 0, Walk gives -1 as the place and leaves m_place alone.
void PageWalk::ReadInner(iPageWriter& writer) {
  ++m_inner;
  writer.Save();
  Walk(&writer);
  writer.Restore();
  --m_inner;
}

void PageWalk::ReadGlyph(const CharData& glyph, iPageWriter& writer) {
  const IPDFElementReader::Scope content = m_reader.ScopedType3FontBegin(glyph, m_reader.GetCurrentResources());
  ReadInner(writer);
}

void PageWalk::ReadPattern(const GState& state, bool fill, iPageWriter& writer) {
  const IPDFElementReader::Scope content = m_reader.ScopedPatternBegin(state, fill);
  ReadInner(writer);
}

void PageWalk::ReadMask(iPageWriter& writer) {
  const IPDFElementReader::Scope content = m_reader.ScopedSoftMaskBegin();
  ReadInner(writer);
}

void PageWalk::ReadAppearance(SDF::Obj& form, iPageWriter& writer) {
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(form, nullptr, m_layers, true);
  ReadInner(writer);
}

// Without a writer, texts are only counted.
void PageWalk::Walk(iPageWriter* writer) {
  // Both belong to one content. They are set aside so that a form can neither restore a state that
  // was saved around it nor end the clip of a text outside.
  const int saved_outside = std::exchange(m_saved, 0);
  const bool clipped_outside = std::exchange(m_text_clips, false);
  for (bool has_more = true; has_more && !IsFull();) {
    try {
      // When this or the writer throws, has_more is still true, so the loop goes on with the next
      // element.
      const Element* const element = m_reader.Next();
      has_more = element;
      if (!element) break;
      ++m_count;
      // Taken before m_place moves on: texts of 5 and 3 bytes get the places 0 and 5. Hidden texts
      // move it, too.
      const int32_t place = m_inner ? -1 : m_place;
      if (element->GetType() == Element::e_text && !m_inner)
        m_place += static_cast<int32_t>(element->GetTextData().size());
      if (element->GetType() == Element::e_form) {
        TakeForm(*element, writer);
      } else if (writer) {
        Take(*element, place, *writer);
      }
    } catch (const Common::Exception&) {  // what is damaged shows nothing
    }
  }
  // Closes groups that the content left open or that a full walk cut off. Without a writer m_saved
  // stays 0, since only Take raises it, so the null pointer isn't used.
  for (; m_saved > 0; --m_saved) writer->Restore();
  m_saved = saved_outside;
  m_text_clips = clipped_outside;
}

void PageWalk::Take(const Element& element, int32_t place, iPageWriter& writer) {
  const bool is_shown = element.IsOCVisible();
  switch (element.GetType()) {
    case Element::e_group_begin:
      ++m_saved;
      return writer.Save();
    case Element::e_group_end:
      // An end without a beginning in this content is dropped, or the writer would restore more
      // than it saved.
      if (m_saved == 0) return;
      --m_saved;
      return writer.Restore();
    case Element::e_path:
      // A path that is painted and clips is painted first, under the old clip. It clips even when
      // its layer is hidden.
      if (is_shown && (element.IsFilled() || element.IsStroked())) writer.Add(element, place);
      if (element.IsClippingPath()) writer.Clip(element);
      return;
    case Element::e_text:
      if (!is_shown || element.GetCharIterator() == element.GetCharIteratorEnd()) return;
      // One text that clips is enough; the others up to the end of the text object mustn't reset
      // it.
      m_text_clips |= Clips(element);
      return writer.Add(element, place);
    case Element::e_text_end:
      if (std::exchange(m_text_clips, false)) writer.EndText(element);
      return;
    case Element::e_image:
    case Element::e_inline_image:
    case Element::e_shading:
      if (is_shown) writer.Add(element, place);
      return;
    default:
      return;
  }
}

// Texts of forms that don't show count, too, so all are read.
void PageWalk::TakeForm(const Element& element, iPageWriter* writer) {
  const SDF::Obj* const form = element.GetXObject();
  // A form that is open already draws itself and is skipped, or this would never end. It is erased
  // below, so that it can be drawn again later.
  if (!m_open.insert(form).second) return;
  const bool is_entered = writer && element.IsOCVisible() && writer->BeginForm(element);
  try {
    // A form that isn't entered is still read without a writer, to move m_place on. Within
    // patterns, masks and glyphs no text counts, so it is passed over.
    if (is_entered || !m_inner) ReadForm(element, is_entered ? writer : nullptr);
  } catch (const Common::Exception&) {  // it can't be opened
  }
  // Behind the catch, so that a form that was begun is also ended when its content can't be
  // opened.
  if (is_entered) writer->EndForm();
  m_open.erase(form);
}

void PageWalk::ReadForm(const Element& element, iPageWriter* writer) {
  bool is_isolated, is_knockout;
  const bool is_group = element.GetFormXObj().GetTransparencyGroup(is_isolated, is_knockout);
  const IPDFElementReader::Scope content =
      is_group ? m_reader.ScopedTransparencyGroupBegin() : m_reader.ScopedFormBegin();
  Walk(writer);
}

}  // namespace qox::PDF
