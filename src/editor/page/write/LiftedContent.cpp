/*
 * Moves drawn content from between its begin and end marks to its place mark. Lifter first reads
 * the page, forms included, and keeps what lies between the marks as one object with its state and
 * matrix. Then PlacingJudge goes with the rewriting of the page: it drops the old drawings and
 * marks and draws the object at the place mark. The reading has to be over before the rewriting,
 * since the place may come before the old content.
 */
#include "editor/page/write/LiftedContent.h"

#include <optional>

#include "editor/page/write/OwnObjects.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/Rewrite.h"

namespace qox::PDF::Editor {
namespace {

using SDF::N;

// ToOperator writes these names and IsMark looks for them, so both have to use the same ones.
constexpr char kTag[] = "QoxLifted", kId[] = "Id", kAt[] = "At";

bool IsMark(const Element& element, uint32_t id, LiftedMark mark) {
  if (element.GetType() != Element::e_marked_content_point || !element.GetMCTag()->IsName(kTag)) return false;
  const SDF::Obj *const number = SDF::FindNumber(element.GetMCPropertyDict(), kId), *const at = SDF::FindNumber(
                                                                                        element.GetMCPropertyDict(),
                                                                                        kAt);
  return number && at && number->GetNumber() == id && at->GetNumber() == static_cast<int>(mark);
}

// A picture or a form goes as it is; all else becomes a form, which stands on the page as it did.
struct Lifted {
  SDF::Obj* object;
  GStateImpl state;
  Matrix2D place;
};

class Lifter {
public:
  Lifter(const Page& page, uint32_t id) : m_doc(page.GetSDFObj()->RequireDoc()), m_id(id), m_box(page.GetMediaBox()) {
    const IPDFElementReader::Scope content = m_reader.ScopedBegin(page);
    Find();
  }
  const std::optional<Lifted>& Get() const noexcept { return m_lifted; }

private:
  // Goes into forms at any depth and stops at the first begin mark, with the reader right behind
  // it, where Take goes on.
  bool Find() {
    while (const Element* const element = m_reader.Next()) {
      if (IsMark(*element, m_id, LiftedMark::begin)) return Take(), true;
      if (element->GetType() != Element::e_form) continue;
      const IPDFElementReader::Scope form = m_reader.ScopedFormBegin();
      if (Find()) return true;
    }
    return false;
  }

  void Take() {
    ElementWriter out;
    out.keeps_digits = true;
    out.Begin(m_doc);
    bool was_begun = false, is_in_text = false;
    std::optional<Lifted> single;
    size_t count = 0;
    for (Element* element = m_reader.Next(); element; element = m_reader.Next()) {
      const Element::Type type = element->GetType();
      if (IsMark(*element, m_id, LiftedMark::end)) break;
      if (type >= Element::e_marked_content_begin) continue;  // they belong to the structure of the old place
      if (!std::exchange(was_begun, true)) Begin(*element, out);
      // The begin mark may lie within a text object. Text whose start wasn't read then needs one
      // of its own.
      if (type == Element::e_text_begin || type == Element::e_text_end) is_in_text = type == Element::e_text_begin;
      // Copied, as the reader moves on to other elements.
      if (type == Element::e_image || type == Element::e_form)
        single = Lifted{element->GetXObject(), GStateImpl(element->GetGState()), element->GetCTM()};
      ++count;
      if (type == Element::e_text && !is_in_text)
        WriteText(*element, out);
      else
        out.WriteElement(*element);
    }
    SDF::Obj& form = *out.End();
    MakeForm(form, m_box);
    MarkOwn(form);
    // Only a picture or form that is the sole element goes as it is: one between "q" and "Q" makes
    // a count of 3 and becomes a form. Such a form has page coordinates, so its matrix is the
    // identity.
    m_lifted = count == 1 && single ? single : Lifted{&form, {}, {}};
  }

  // The form begins on the page, not where the content around the element has led to.
  static void Begin(const Element& element, ElementWriter& out) {
    ElementBuilder builder;
    Element& nothing = builder.CreateMarkedContentPoint(kTag);
    // If P is the matrix around the content and T its own, the CTM is P * T, and P * T * T⁻¹
    // leaves P. The form starts with P, and its elements add T themselves.
    nothing.GetGState().SetTransform(element.GetCTM() * element.GetGState().GetTransform().Inverse());
    out.WriteGStateChanges(nothing);
  }

  static void WriteText(Element& text, ElementWriter& out) {
    size_t count = 0;
    // WriteGlyphs takes one flag for each glyph; all are set, so the whole text is kept.
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) ++count;
    out.WriteGStateChanges(text);
    ElementBuilder builder;
    builder.Reset(&text.GetGState());
    out.WriteElement(builder.CreateTextBegin());
    WriteGlyphs(text, std::vector<bool>(count, true), out);
    out.WriteElement(builder.CreateTextEnd());
  }

  SDF::Document& m_doc;
  const uint32_t m_id;
  const Rect m_box;
  ElementReaderImpl m_reader;
  std::optional<Lifted> m_lifted;
};

// Contents form a stack, so the matrix of an outer one is still there when a form within it ends.
// IsTouched has to see the elements in order and before Decide, which uses what it found.
class PlacingJudge final : public ContentJudge {
public:
  PlacingJudge(uint32_t id, const Lifted& lifted, OwnObjects& objects)
      : m_id(id), m_lifted(lifted), m_objects(objects) {
    judges_each_drawing = true;
  }

  void BeginContent(const SDF::Obj& object, const Matrix2D& place) override { m_contents.push_back({&object, place}); }
  bool EndContent(ElementWriter&) override {
    // OnCopy gets only the copy, so the content that ended last is remembered as its source.
    m_ended = m_contents.back().object;
    m_contents.pop_back();
    return false;
  }

  void OnCopy(SDF::Obj& copy) override { m_objects.AddCopy(*m_ended, copy); }

  bool IsTouched(const Element& element) override {
    // Takes the matrix behind the previous element and leaves that of this one for the next.
    m_before = std::exchange(m_contents.back().place, element.GetCTM());
    m_is_lifted |= IsMark(element, m_id, LiftedMark::begin);
    // Set before the end mark clears the state, so that both marks go along with what is between
    // them.
    m_goes = m_is_lifted;
    m_is_lifted &= !IsMark(element, m_id, LiftedMark::end);
    m_is_place = IsMark(element, m_id, LiftedMark::place);
    // Forms count as touched because marks may lie within them.
    return m_goes || m_is_place || element.GetType() == Element::e_form;
  }

  Fate Decide(Element& element, ElementWriter& out) override {
    const Element::Type type = element.GetType();
    // "Q" needs its "q", and a mark its end: both may have the other one elsewhere.
    const bool is_bracket = type == Element::e_group_begin || type == Element::e_group_end ||
                            type == Element::e_marked_content_begin || type == Element::e_marked_content_end;
    if (!m_is_place && (!m_goes || is_bracket)) return Fate::keep;
    // The element isn't drawn, but its changes of the graphics state are still written.
    out.WriteGStateChanges(element);
    if (m_is_place) {
      ElementBuilder builder;
      builder.Reset(&m_lifted.state, &m_before);
      // The drawing is relative to the matrix in force. If that scales by 2 and the object needs
      // 6, the product with the inverse gives 3, and 2 * 3 is 6 again.
      out.WritePlacedElement(builder.CreateImage(*m_lifted.object, m_before.Inverse() * m_lifted.place));
    }
    return Fate::replace;
  }

private:
  const uint32_t m_id;
  const Lifted& m_lifted;
  OwnObjects& m_objects;
  struct Content {
    const SDF::Obj* object;
    Matrix2D place;  // behind its last element
  };
  std::vector<Content> m_contents;
  const SDF::Obj* m_ended = nullptr;  // the last one
  Matrix2D m_before;
  bool m_is_lifted = false;                 // from the mark on where it begins
  bool m_goes = false, m_is_place = false;  // what the element is
};

}  // namespace

std::string ToOperator(LiftedMark mark, uint32_t id) {
  return std::string("/") + kTag + " <</" + kId + ' ' + std::to_string(id) + " /" + kAt + ' ' +
         std::to_string(static_cast<int>(mark)) + ">> DP\r";
}

void MoveLifted(const Page& page, uint32_t id, OwnObjects& objects) {
  const Lifter lifter(page, id);
  // Without a begin mark for this identifier, the page stays untouched.
  if (!lifter.Get()) return;
  PlacingJudge judge(id, *lifter.Get(), objects);
  RewritePage(page, judge);
}

}  // namespace qox::PDF::Editor
