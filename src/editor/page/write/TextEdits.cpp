/*
 * Writes text runs whose codes have moved, gone or got neighbours, and also the clips and marks
 * that belong to texts. EditedText goes through a run code by code, joins codes that keep their
 * distances into one piece, and writes each piece under its own text matrix with the new texts in
 * front of it and behind it. Shifts are given on the page, so its constructor works out the way
 * back into the text's space. WritePlacedText uses the same class for texts that have no old run.
 */
#include "editor/page/write/TextEdits.h"

#include <cmath>

#include "graphics/vector/PathCodes.h"
#include "graphics/vector/Quad.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ShadowElement.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/Rewrite.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kActualText[] = "ActualText";

// Marks need no graphics state, which elements would bring along.
void WritePoint(const char* tag, ElementWriter& out) {
  out.Flush();
  out.WriteBuffer('/' + std::string(tag) + " MP\r");
}

void WriteObjectMark(const SDF::Obj& properties, ElementWriter& out) {
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter writer(text);
  properties.Write(writer);
  writer.FlushAll();
  out.Flush();
  out.WriteBuffer('/' + std::string(kObjectMark) + ' ');
  out.WriteBuffer({reinterpret_cast<const char*>(text.GetBuffer()), text.Count()});
  out.WriteBuffer(" DP\r");
}

class EditedText {
public:
  EditedText(Element& text, const Matrix2D& old_place, const std::vector<CodeEdit>& edits, ElementWriter& out)
      : m_text(text), m_edits(edits), m_out(out), m_matrix(text.GetTextMatrix()) {
    Matrix2D to_page = text.GetCTM() * old_place;
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
      m_codes.push_back(*c);
      Point place{c->x, c->y};
      to_page.Mult(&place.x, &place.y);
      m_places.push_back(place);
    }
    // Shifts and directions have no origin, so only the linear part is kept for them.
    to_page.m_h = to_page.m_v = 0;
    m_from_page = to_page.Inverse();
    m_direction = {to_page.m_a, to_page.m_b};
    // With a matrix that doubles and a horizontal scale of 80, one unit is 1.6 long.
    m_unit = std::hypot(to_page.m_a, to_page.m_b) * std::abs(text.GetGState().GetHorizontalScale()) / 100;
  }

  void Write() {
    for (size_t i = 0; i < m_codes.size();) {
      WriteAdded(i, false);
      const size_t end = m_edits[i].is_gone ? i + 1 : WriteRun(i);
      // Looking at the ends is enough, as GoesOn lets no run pass over an added text.
      WriteAdded(end - 1, true);
      i = end;
    }
  }

  void WriteAtOrigin(const std::vector<NewText>& texts) {
    for (const NewText& text : texts) Write(text, {});
  }

private:
  // From the text's own space into that of something which begins at the place, moved and scaled
  Matrix2D MoveTo(Point place, Point shift, double scale, const Dress* dress) const {
    m_from_page.Mult(&shift.x, &shift.y);
    if (dress) scale *= dress->size;
    // A code at 100 that shifts by 5 on a page where the text is doubled begins at 102.5 in the
    // text's space.
    return m_matrix * Matrix2D(scale * (dress ? dress->width : 1), 0, 0, scale, place.x + shift.x, place.y + shift.y);
  }

  static double GetLength(double scale, const Dress* dress) { return scale * (dress ? dress->GetLength() : 1); }

  // Whether the code stands where it does when the run that begins with the first one is written as a whole.
  bool GoesOn(size_t first, size_t i) const {
    constexpr double kSame = 1e-3;
    const CodeEdit &a = m_edits[first], &b = m_edits[i];
    // Added texts in front of a code have to come first in its list, those behind it last, since
    // only the ends of the list are looked at.
    if (!m_edits[i - 1].added.empty() && m_edits[i - 1].added.back().is_behind) return false;
    if (b.is_gone || b.has_tab || b.mark || a.scale != b.scale || a.tracking != b.tracking || a.dress != b.dress)
      return false;
    if (!b.added.empty() && !b.added.front().is_behind) return false;
    // In a run 1.5 times as large, the code that stood 30 behind the first one has to shift by 15
    // more than that. With a tracking of 0.2, the third code after the first adds 0.6, which makes
    // 15.6.
    const Point wanted = a.shift + (m_places[i] - m_places[first]) * (GetLength(a.scale, a.dress.get()) - 1) +
                         a.tracking * static_cast<double>(i - first);
    return Length(b.shift - wanted) < kSame;
  }

  size_t WriteRun(size_t first) {
    // Only the first code can have a mark or tab, as GoesOn ends the run in front of one.
    if (m_edits[first].mark) WriteTextMark(*m_edits[first].mark, m_out);
    if (m_edits[first].has_tab) WritePoint(kTabMark, m_out);
    size_t end = first + 1;
    while (end < m_codes.size() && GoesOn(first, end)) ++end;
    const CodeEdit& edit = m_edits[first];
    const Point begin{m_codes[first].x, m_codes[first].y};
    ShadowElement run(m_text);
    const Dress* const dress = edit.dress.get();
    // The glyphs keep their offsets from the start of the whole text, so the first one's is taken
    // off before scaling. At twice the size, codes at 40 and 50 come to 40 and 60.
    run.SetTextMatrix(MoveTo(begin, edit.shift, edit.scale, dress) * Matrix2D(1, 0, 0, 1, -begin.x, -begin.y));
    SetTracking(run.GetGState(), edit.tracking, GetLength(edit.scale, dress));
    if (dress) SetPaints(run.GetGState(), *dress);
    WriteGlyphs(run, m_codes[first], m_codes[end - 1], m_out);
    return end;
  }

  void SetTracking(GState& state, Point tracking, double scale) const {
    // Also turns away a unit that is zero or not a number, by which the spacing can't be divided.
    if (tracking == Point{} || !(m_unit * scale > 0)) return;
    const bool is_closer = Dot(tracking, m_direction) < 0;
    // A tracking of 1.5 on the page with units 0.5 long adds 3 to the spacing, or takes 3 off when
    // it points against the line.
    state.SetCharSpacing(state.GetCharSpacing() + (is_closer ? -1 : 1) * Length(tracking) / (m_unit * scale));
  }

  void WriteAdded(size_t code, bool behind) {
    for (const NewText& added : m_edits[code].added)
      if (added.is_behind == behind) Write(added, {m_codes[code].x, m_codes[code].y});
  }

  void Write(const NewText& added, Point beside) {
    if (added.mark) WriteTextMark(*added.mark, m_out);
    if (added.has_tab) WritePoint(kTabMark, m_out);
    const GState& state = m_text.GetGState();
    if (!m_builder) m_builder.emplace();
    m_builder->Reset(&state);
    m_builder->CreateTextBegin(added.font, state.GetFontSize());
    Element& text = m_builder->CreateTextRun(added.codes);
    text.SetTextMatrix(MoveTo(beside, added.shift, added.scale, added.dress.get()));
    text.GetGState().SetTextRise(0);  // the place has it
    // Else each single-byte code 32 of the new text would be widened.
    text.GetGState().SetWordSpacing(0);
    SetTracking(text.GetGState(), added.tracking, GetLength(added.scale, added.dress.get()));
    if (added.dress) SetPaints(text.GetGState(), *added.dress);
    m_out.WriteElement(text);
    if (added.is_line_hyphen) WritePoint(kHyphenMark, m_out);
  }

  static void SetPaints(GState& state, const Dress& dress) {
    const uint32_t mode = state.GetTextRenderMode(), kind = mode & 3;  // 0 fills, 1 strokes, 2 does both, 3 neither
    bool is_filled = kind == 0 || kind == 2, is_stroked = kind == 1 || kind == 2;
    if (dress.fill) {
      is_filled = static_cast<bool>(dress.fill->space);
      if (is_filled) state.SetFillColorSpace(dress.fill->space), state.SetFillColor(dress.fill->color);
    }
    if (dress.stroke) {
      is_stroked = static_cast<bool>(dress.stroke->space);
      if (is_stroked) state.SetStrokeColorSpace(dress.stroke->space), state.SetStrokeColor(dress.stroke->color);
    }
    if (dress.line_width) {
      // A width alone turns the stroke on, even where the dress has just switched it off.
      is_stroked = true;
      state.SetLineWidth(*dress.line_width);
    }
    // The bit 4, which adds the text to the clip, stays. Mode 0 with a stroke becomes 2, and mode
    // 4 without its fill becomes 7.
    state.SetTextRenderMode((mode & 4) | (is_filled ? (is_stroked ? 2 : 0) : is_stroked ? 1 : 3));
  }

  Element& m_text;
  const std::vector<CodeEdit>& m_edits;
  ElementWriter& m_out;
  std::optional<ElementBuilder> m_builder;  // of new texts
  const Matrix2D m_matrix;
  Matrix2D m_from_page;
  Point m_direction{};  // of its lines on the page
  double m_unit = 0;    // how long one of its own units is there
  std::vector<CharData> m_codes;
  std::vector<Point> m_places;  // of the codes on the page
};

}  // namespace

std::string GetClipKey(const Element& clip) {
  const Matrix2D& m = clip.GetCTM();
  const double place[] = {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v};
  const auto points = clip.GetPathPoints();
  // The numbers go in as raw bytes, so only exactly equal ones match: 48 bytes of matrix and, for
  // a rectangle, 32 of points.
  std::string key(reinterpret_cast<const char*>(place), sizeof place);
  return key.append(reinterpret_cast<const char*>(points.data()), points.size() * sizeof(double));
}

std::optional<Rect> GetClipBox(const Element& clip) {
  const auto points = clip.GetPathPoints();
  const auto codes = clip.GetPathTypes();
  const Matrix2D& ctm = clip.GetCTM();
  const bool is_upright = (ctm.m_b == 0 && ctm.m_c == 0) || (ctm.m_a == 0 && ctm.m_d == 0);
  // A quarter turn still leaves the edges upright. Paths that also paint are left out, as another
  // box would change what they show.
  if (!is_upright || codes.empty() || clip.IsFilled() || clip.IsStroked()) return {};
  Rect box;
  if (codes.size() == 1 && codes[0] == e_rect) {
    box = Rect(points[0], points[1], points[0] + points[2], points[1] + points[3]);
  } else {
    constexpr size_t kFewest = 8, kMost = 10;  // numbers of four corners, the first perhaps twice
    if (points.size() < kFewest || points.size() > kMost) return {};
    for (const uint8_t code : codes)
      if (code != e_moveto && code != e_lineto && code != e_closepath) return {};
    // The first and the third corner lie opposite each other. 0 0, 50 0, 50 20, 0 20 gives a box
    // of 50 by 20; a point at 25 20 would be no corner.
    box = Rect(points[0], points[1], points[4], points[5]);
    for (size_t i = 0; i < points.size(); i += 2) {
      const bool is_corner =
          (points[i] == box.x1 || points[i] == box.x2) && (points[i + 1] == box.y1 || points[i + 1] == box.y2);
      if (!is_corner) return {};
    }
  }
  return BoxOf(ToQuad(box, ctm));
}

void WriteClip(Element& clip, const Rect& box, ElementWriter& out) {
  out.WriteGStateChanges(clip);
  const Rect own = BoxOf(ToQuad(box, clip.GetCTM().Inverse()));
  ShadowElement path(clip);
  const uint8_t codes[] = {e_rect};
  const double points[] = {own.x1, own.y1, own.x2 - own.x1, own.y2 - own.y1};
  path.SetPathTypes(codes);
  path.SetPathPoints(points);
  out.WriteElement(path);
}

bool IsTextMark(const Element& element) {
  if (element.GetType() != Element::e_marked_content_point || !element.GetMCTag()) return false;
  if (element.GetMCTag()->IsName(kTabMark)) return true;
  const SDF::Obj* const properties = element.GetMCPropertyDict();
  return element.GetMCTag()->IsName(kObjectMark) &&
         (SDF::HasName(properties, "Type", kFrameType) || SDF::HasName(properties, "Type", kParagraphType));
}

bool IsHyphenMark(const Element& element) {
  return element.GetType() == Element::e_marked_content_point && element.GetMCTag() &&
         element.GetMCTag()->IsName(kHyphenMark);
}

void WriteTextMark(const TextMark& mark, ElementWriter& out) {
  if (mark.frame) WriteObjectMark(**mark.frame, out);
  if (!mark.paragraph.empty()) {
    const SDF::ObjHolder paragraph(new SDF::Dict);
    paragraph->PutName("Type", kParagraphType);
    paragraph->PutName("Name", mark.paragraph);
    WriteObjectMark(*paragraph, out);
  }
  if (mark.has_tab) WritePoint(kTabMark, out);
}

void WriteEditedText(Element& text, const Matrix2D& old_place, const std::vector<CodeEdit>& edits, ElementWriter& out) {
  EditedText(text, old_place, edits, out).Write();
}

void WritePlacedText(const PlacedText& text, const Matrix2D& move, ElementBuilder& builder, ElementWriter& out) {
  if (text.texts.empty()) return;
  // Its x axis runs along the line: 0 1 turns the text a quarter to the left.
  const Matrix2D turn(text.along.x, text.along.y, -text.along.y, text.along.x);
  out.WriteElement(builder.CreateTextBegin(text.texts[0].font, text.size));
  Element& origin = builder.CreateTextRun(text.texts[0].codes);
  const Matrix2D from_page = origin.GetCTM().Inverse();
  origin.SetTextMatrix(from_page * move * turn);
  // The old place leaves out the move, so shifts are measured before it and then move with the
  // text. The run only lends its state and matrix and isn't written itself.
  EditedText(origin, from_page * turn, {}, out).WriteAtOrigin(text.texts);
  out.WriteElement(builder.CreateTextEnd());
}

std::string GetReplacementText(const Element& mark) {
  return SDF::FindText(mark.GetMCPropertyDict(), kActualText).ConvertToUtf8();
}

bool WriteMarkWithoutText(const Element& mark, const TextEdits& edits, ElementWriter& out) {
  if (edits.old_texts.empty() || !edits.old_texts.contains(GetReplacementText(mark))) return false;
  SDF::ObjHolder properties(new SDF::Dict);
  // The other entries stay, and the end of the marked content still fits, as only its begin is
  // written anew.
  for (const SDF::DictEntry entry : mark.GetMCPropertyDict()->Entries())
    if (entry.key->Text() != kActualText) properties->PutCopy(*entry.key, *entry.value);
  ElementBuilder builder;
  out.WriteElement(builder.CreateMarkedContentBeginInlineProperties(mark.GetMCTag()->GetName(), std::move(properties)));
  return true;
}

}  // namespace qox::PDF::Editor
