/*
 * Gives a page new content in one rewriting: values for keys, other text in areas, other pictures.
 * Process first reads the page, to find what the keys change and which old picture fits each new
 * one best, and only then lets RewritePage ask the judge about its elements. The judge itself
 * writes out what it replaces. While it takes glyphs out of an area, it stores their look in the
 * TextBox, and WriteBoxes needs that look to write the new text. So the steps in Process depend on
 * their order.
 */
#include "tools/template/ContentReplacer.h"

#include <algorithm>
#include <cmath>

#include "annots/text/AppearanceText.h"
#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/ShadowElement.h"
#include "pdf/glyphs/GlyphBoxes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"
#include "tools/content/Rewrite.h"
#include "tools/content/TextKey.h"

namespace qox::PDF {
namespace {

using SDF::Obj;

double AreaOf(const Rect& r) { return std::abs((r.x2 - r.x1) * (r.y2 - r.y1)); }

// Most of a glyph lies in the area.
bool IsIn(const Rect& glyph, const Rect& area) {
  // Width and height each count for themselves: of a glyph 10 by 10, an overlap of 3 by 3 is
  // enough, while one of 10 by 2 isn't.
  constexpr double kShare = 0.3;
  Rect both;
  return both.IntersectRect(glyph, area) && both.x2 - both.x1 >= kShare * (glyph.x2 - glyph.x1) &&
         both.y2 - both.y1 >= kShare * (glyph.y2 - glyph.y1);
}

// An image that a page draws: the object and its place
using ImagePlace = std::pair<const Obj*, std::array<double, 6>>;
// Object and matrix together tell apart two drawings of the same image. The numbers are compared
// exactly, so ChooseImages and the rewriting have to read the same content.
ImagePlace GetPlace(const Element& image) {
  const Matrix2D& m = image.GetCTM();
  return {image.GetXObject(), {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v}};
}

}  // namespace

class ReplacingJudge final : public ContentJudge {
public:
  ReplacingJudge(ContentReplacer& replacer, const TextChanges& changes, ValueFonts& fonts)
      : m_replacer(replacer), m_changes(changes), m_fonts(fonts) {}

  // Has to run before the page is rewritten, because IsTouched and Decide look images up in the
  // map that is filled here.
  void ChooseImages(const Page& page) {
    if (m_replacer.m_images.empty()) return;
    std::map<const Obj*, double> scores;  // by the new image
    std::map<const Obj*, ImagePlace> best;
    ContentWalk walk([&](const Element& element) {
      Rect box, both;
      if (element.GetType() != Element::e_image || !element.GetBBox(box)) return;
      for (const auto& [area, image] : m_replacer.m_images) {
        if (!both.IntersectRect(box, area)) continue;
        // The share of the old picture that lies in the area, times the share of the area that it
        // fills. A picture of 50 by 50 wholly inside an area of 70 by 110 gets 1 * 2500 / 7700,
        // about 0.32.
        const double score = AreaOf(both) / AreaOf(box) * AreaOf(both) / AreaOf(area);
        // Scores begin at 0, and on a tie the picture that was drawn first stays chosen.
        if (score <= scores[image]) continue;
        scores[image] = score;
        best[image] = GetPlace(element);
      }
    });
    walk.AddPage(page);
    for (const auto& [image, place] : best) m_images[place] = const_cast<Obj*>(image);
  }

  // Decide relies on a yes from here: it looks the image up with at(), and DecideMark uses the
  // property dictionary without asking whether there is one.
  bool IsTouched(const Element& element) override {
    switch (element.GetType()) {
      case Element::e_form:
        return true;
      case Element::e_image:
        return m_images.contains(GetPlace(element));
      case Element::e_marked_content_begin:
        return !m_changes.empty() && SDF::FindLive(element.GetMCPropertyDict(), "ActualText");
      case Element::e_text: {
        Rect box;
        const auto meets = [&](const ContentReplacer::TextBox& text) { return Rect().IntersectRect(box, text.area); };
        // The box of the whole text is only a coarse test. DecideText looks at the single glyphs
        // and may still keep the text.
        return m_changes.contains(GetTextKey(element)) ||
               (element.GetBBox(box) && std::ranges::any_of(m_replacer.m_boxes, meets));
      }
      default:
        return false;
    }
  }

  Fate Decide(Element& element, ElementWriter& out) override {
    switch (element.GetType()) {
      case Element::e_image:
        // The matrix stays, so the new picture fills the place of the old one, stretched if its
        // proportions differ.
        element.SetXObject(m_images.at(GetPlace(element)));
        out.WriteElement(element);
        return Fate::replace;
      case Element::e_marked_content_begin:
        return DecideMark(element, out);
      case Element::e_text:
        return DecideText(element, out);
      default:
        return Fate::keep;
    }
  }

private:
  // Marked content loses its /ActualText: that says what the text was before.
  static Fate DecideMark(const Element& mark, ElementWriter& out) {
    // A new dictionary is built because the old one can be shared with other marks through the
    // page's resources. Other entries, such as /Lang, are kept.
    SDF::ObjHolder properties(new SDF::Dict);
    for (const SDF::DictEntry entry : mark.GetMCPropertyDict()->Entries()) {
      if (entry.key->Text() != "ActualText") properties->PutCopy(*entry.key, *entry.value);
    }
    ElementBuilder builder;
    out.WriteElement(
        builder.CreateMarkedContentBeginInlineProperties(mark.GetMCTag()->GetName(), std::move(properties)));
    return Fate::replace;
  }

  // Brings the changes by keys and by areas together in one list, then writes the text anew in
  // pieces. For (Dear [NAME], hello) these are the run "Dear ", the value where the bracket stood,
  // and the run ", hello" with its shift.
  Fate DecideText(Element& text, ElementWriter& out) {
    const auto known = m_changes.find(GetTextKey(text));
    std::vector<GlyphChange> glyphs;
    if (known != m_changes.end()) glyphs = known->second;
    const bool loses_some = TakeOut(text, glyphs);
    if (known == m_changes.end() && !loses_some) return Fate::keep;
    if (std::ranges::all_of(glyphs, [](const GlyphChange& glyph) { return glyph.is_gone && !glyph.value; }))
      return Fate::drop;
    std::vector<Point> origins;
    for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next())
      origins.push_back({c->x, c->y});
    // WriteRun takes at least the glyph it starts at, so each round moves on.
    for (size_t i = 0; i < glyphs.size();) {
      if (glyphs[i].value) WriteValue(text, origins[i], glyphs[i], out);
      i = glyphs[i].is_gone ? i + 1 : WriteRun(text, glyphs, i, out);
    }
    return Fate::replace;
  }

  // Takes out the glyphs that lie in the area of a new text. False when there are none.
  bool TakeOut(const Element& text, std::vector<GlyphChange>& glyphs) {
    if (m_replacer.m_boxes.empty()) return false;
    std::vector<PlacedGlyph> places;
    PlaceGlyphs(text, places);
    // Without changes by keys the list comes in empty. The entries added here stand for glyphs
    // that stay where they are.
    glyphs.resize(places.size());
    bool has_any = false;
    for (size_t i = 0; i < places.size(); ++i) {
      for (ContentReplacer::TextBox& box : m_replacer.m_boxes) {
        if (!IsIn(BoxOf(places[i].quad), box.area)) continue;
        // The first glyph found sets the look of the box. Later ones don't change it, not even on
        // further pages of the same document.
        if (!box.font) Imitate(text, box);
        // This also wipes out a value that a key wanted to put here: the area wins.
        glyphs[i] = {.is_gone = true};
        has_any = true;
      }
    }
    return has_any;
  }

  void Imitate(const Element& text, ContentReplacer::TextBox& box) {
    const GState& state = text.GetGState();
    box.font = m_fonts.Find(state.GetFont(), box.text);
    box.size = std::abs(state.GetFontSize()) * GetSize(text.GetCTM() * text.GetTextMatrix());
    box.space = state.GetFillColorSpace();
    // A colour space that is stored within the page's resources goes when these go, so the box gets a copy.
    Obj* const space = box.space.GetSDFObj();
    if (space && space->GetDoc() && !AsIndirect(space))
      box.space = ColorSpace(space->RequireDoc().AddObj(space->Clone()));
    box.color = state.GetFillColor();
  }

  // The glyphs from the first one on that move alike. Answers where the next ones begin.
  static size_t WriteRun(Element& text, const std::vector<GlyphChange>& glyphs, size_t first, ElementWriter& out) {
    std::vector<bool> are_kept(glyphs.size());
    size_t end = first;
    for (; end < glyphs.size() && !glyphs[end].is_gone && glyphs[end].shift == glyphs[first].shift; ++end)
      are_kept[end] = true;
    ShadowElement moved(text);
    // The shift is applied before the text matrix, that is in text space, so it follows the line
    // even when the text is turned.
    moved.SetTextMatrix(text.GetTextMatrix() * Matrix2D(1, 0, 0, 1, ToTextSpace(text, glyphs[first].shift), 0));
    WriteGlyphs(moved, are_kept, out);
    return end;
  }

  // Starts from the graphics state of the old text, so its colour carries over. The shift is what
  // earlier keys in the line have caused; the value's own width moves only what follows it.
  void WriteValue(const Element& text, Point origin, const GlyphChange& glyph, ElementWriter& out) {
    const double size = text.GetGState().GetFontSize();
    const Font font = m_fonts.Find(text.GetGState().GetFont(), *glyph.value);
    ElementBuilder builder;
    builder.Reset(&text.GetGState());
    builder.CreateTextBegin(font, size);
    Element& value = builder.CreateTextRunFromUString(ToDrawnOrder(*glyph.value), font);
    value.SetTextMatrix(text.GetTextMatrix() *
                        Matrix2D(1, 0, 0, 1, origin.x + ToTextSpace(text, glyph.shift), origin.y));
    value.GetGState().SetTextRise(0);  // the place has it
    // MeasureValue counts neither of these spacings, so with them the value would not fit the room
    // that was made for it.
    value.GetGState().SetCharSpacing(0);
    value.GetGState().SetWordSpacing(0);
    out.WriteElement(value);
  }

  // Divides by the length that one unit along the line has on the page: where the matrices enlarge
  // by 2, a shift of 6 becomes 3. If they squeeze the line to nothing, the answer is 0 instead of
  // a division by zero.
  static double ToTextSpace(const Element& text, double on_page) {
    const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
    const double unit = std::hypot(place.m_a, place.m_b);
    return unit > 0 ? on_page / unit : 0;
  }

  ContentReplacer& m_replacer;
  const TextChanges& m_changes;
  ValueFonts& m_fonts;
  std::map<ImagePlace, Obj*> m_images;
};

// Only the address is kept, so the object has to live until the last Process is done.
void ContentReplacer::AddImage(const Rect& area, Obj& image) {
  m_images.push_back({area, &image});
  m_images.back().area.Normalize();
}

void ContentReplacer::AddText(const Rect& area, const UString& text) {
  m_boxes.push_back({area, text});
  m_boxes.back().area.Normalize();
}

void ContentReplacer::Process(Page page) {
  QOX_REQUIRE_AS("page.IsValid()", page.IsValid(), "The page is not valid");
  const PDFDoc doc(RefPtr<SDF::Document>(page.GetSDFObj()->GetDoc()));
  // A font belongs to its document. After a change of document, each box has to meet text again
  // before it is written.
  if (std::exchange(m_doc, &doc.GetDocument()) != m_doc) {
    for (TextBox& box : m_boxes) box.font = {};
  }
  // Taken in drawn order, as this is what MeasureValue measures and WriteValue writes. The letters
  // of all texts go in together because one made font serves several values.
  std::u16string letters;
  for (const auto& [key, value] : m_values) letters += ToDrawnOrder(value).Body();
  for (const TextBox& box : m_boxes) letters += ToDrawnOrder(box.text).Body();
  ValueFonts fonts(doc.GetDocument(), std::move(letters));

  // The changes point to the texts in m_values, so these must not change until the page is
  // rewritten.
  const TextChanges changes = m_values.empty() ? TextChanges() : FindKeys(doc, page, m_values, m_syntax, fonts);
  ReplacingJudge judge(*this, changes, fonts);
  judge.ChooseImages(page);
  RewritePage(page, judge);
  WriteBoxes(page);
}

void ContentReplacer::WriteBoxes(const Page& page) const {
  for (const TextBox& box : m_boxes) {
    // No text has been found there yet in this document. Once the font is set, the box is written
    // on each further page, even where its area was empty.
    if (!box.font) continue;
    ElementBuilder builder;
    ElementWriter out;
    out.Begin(page, ContentPlacement::overlay, false);
    out.WriteElement(builder.CreateTextBegin(box.font, box.size));
    GState& state = builder.Path().State();
    state.SetFillColorSpace(box.space);
    state.SetFillColor(box.color);
    WriteText(box.text, {box.area, box.font, box.size}, builder, out);
    out.WriteElement(builder.CreateTextEnd());
    out.End();
  }
}

}  // namespace qox::PDF
