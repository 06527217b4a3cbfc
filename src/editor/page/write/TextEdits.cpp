#include "editor/page/write/TextEdits.h"

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ShadowElement.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/Rewrite.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kActualText[] = "ActualText";

class EditedText {
public:
  EditedText(Element& text, const std::vector<CodeEdit>& edits, ElementWriter& out)
      : m_text(text), m_edits(edits), m_out(out), m_matrix(text.GetTextMatrix()) {
    Matrix2D to_page = text.GetCTM() * m_matrix;
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
      m_codes.push_back({c->x, c->y});
      Point place = m_codes.back();
      to_page.Mult(&place.x, &place.y);
      m_places.push_back(place);
    }
    to_page.m_h = to_page.m_v = 0;
    m_from_page = to_page.Inverse();
  }

  void Write() {
    for (size_t i = 0; i < m_codes.size();) {
      for (const NewText& added : m_edits[i].added) Write(added, m_codes[i]);
      i = m_edits[i].is_gone ? i + 1 : WriteRun(i);
    }
  }

private:
  // From the text's own space into that of something which begins at the place, moved and scaled
  Matrix2D MoveTo(Point place, Point shift, double scale) const {
    m_from_page.Mult(&shift.x, &shift.y);
    return m_matrix * Matrix2D(scale, 0, 0, scale, place.x + shift.x, place.y + shift.y);
  }

  // Whether the code stands where it does when the run that begins with the first one is written as a whole.
  bool GoesOn(size_t first, size_t i) const {
    constexpr double kSame = 1e-3;
    const CodeEdit &a = m_edits[first], &b = m_edits[i];
    if (b.is_gone || a.scale != b.scale || !b.added.empty()) return false;
    const Point wanted = a.shift + (m_places[i] - m_places[first]) * (a.scale - 1);
    return Length(b.shift - wanted) < kSame;
  }

  size_t WriteRun(size_t first) {
    size_t end = first + 1;
    while (end < m_codes.size() && GoesOn(first, end)) ++end;
    std::vector<bool> are_kept(m_codes.size());
    std::fill(are_kept.begin() + static_cast<ptrdiff_t>(first), are_kept.begin() + static_cast<ptrdiff_t>(end), true);
    const CodeEdit& edit = m_edits[first];
    const Point begin = m_codes[first];
    ShadowElement run(m_text);
    run.SetTextMatrix(MoveTo(begin, edit.shift, edit.scale) * Matrix2D(1, 0, 0, 1, -begin.x, -begin.y));
    WriteGlyphs(run, are_kept, m_out);
    return end;
  }

  void Write(const NewText& added, Point beside) {
    const GState& state = m_text.GetGState();
    ElementBuilder builder;
    builder.Reset(&state);
    builder.CreateTextBegin(added.font, state.GetFontSize());
    Element& text = builder.CreateTextRun(added.codes);
    text.SetTextMatrix(MoveTo(beside, added.shift, added.scale));
    text.GetGState().SetTextRise(0);  // the place has it
    text.GetGState().SetWordSpacing(0);
    m_out.WriteElement(text);
  }

  Element& m_text;
  const std::vector<CodeEdit>& m_edits;
  ElementWriter& m_out;
  const Matrix2D m_matrix;
  Matrix2D m_from_page;
  std::vector<Point> m_codes, m_places;  // where they stand in the text's own space, and on the page
};

}  // namespace

void WriteEditedText(Element& text, const std::vector<CodeEdit>& edits, ElementWriter& out) {
  EditedText(text, edits, out).Write();
}

std::string GetReplacementText(const Element& mark) {
  return SDF::FindText(mark.GetMCPropertyDict(), kActualText).ConvertToUtf8();
}

bool WriteMarkWithoutText(const Element& mark, const TextEdits& edits, ElementWriter& out) {
  if (edits.old_texts.empty() || !edits.old_texts.contains(GetReplacementText(mark))) return false;
  SDF::ObjHolder properties(new SDF::Dict);
  for (const SDF::DictEntry entry : mark.GetMCPropertyDict()->Entries())
    if (entry.key->Text() != kActualText) properties->PutCopy(*entry.key, *entry.value);
  ElementBuilder builder;
  out.WriteElement(builder.CreateMarkedContentBeginInlineProperties(mark.GetMCTag()->GetName(), std::move(properties)));
  return true;
}

}  // namespace qox::PDF::Editor
