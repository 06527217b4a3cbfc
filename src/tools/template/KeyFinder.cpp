/*
 * Works out which glyphs of a page vanish, where values go and how far the rest moves. FindParts
 * searches the page and splits each key found into parts, and a first reading of the shown texts
 * measures the values in the look of the text where they begin. From these widths and the quads of
 * the letters, FindShifts gets the movement along each line, and a second reading lets FindChanges
 * bring it to the glyphs. The steps are joined by the places of characters, which the search, the
 * extractor and ShownText must count alike.
 */
#include "tools/template/KeyFinder.h"

#include <algorithm>
#include <cmath>

#include "annots/text/AppearanceText.h"
#include "base/core/Exception.h"
#include "pdf/font/FontSubst.h"
#include "text/search/TextSearch.h"
#include "tools/content/ShownText.h"
#include "tools/content/TextKey.h"

namespace qox::PDF {
namespace {

using Text::PageText;

// A part of a key that stands in one line. Its places are as in LogicalText.h.
struct KeyPart {
  // Both ends belong to the part: a key of 6 places that begins at 20 has 20 and 25.
  int32_t first = 0, last = 0;
  const UString* value = nullptr;  // null for all parts but the first
  double width = 0;                // of the value, on the page
};
using KeyParts = std::map<int32_t, KeyPart>;  // by the first place

// So "{{" becomes "\{\{", while "d" stays as it is, since "\d" would match a digit. Units above
// 127 never reach isalnum, which is defined only for the values of an unsigned char and EOF.
std::u16string Escape(const UString& text) {
  std::u16string result;
  for (const char16_t unit : text.Body()) {
    // A backslash gives letters and digits a meaning, and takes it from all others.
    const bool is_letter = unit > 127 || std::isalnum(static_cast<int>(unit)) || unit == '_';
    if (!is_letter) result += u'\\';
    result += unit;
  }
  return result;
}

template <class Find>
void Search(const PDFDoc& doc, int32_t page, const UString& pattern, uint32_t mode, Find find_value, KeyParts& parts) {
  Text::TextSearch search;
  Text::TextSearch::Match match;
  Text::Highlights places;
  if (!search.Begin(doc, pattern, mode | Text::e_highlights, page, page)) return;
  for (;;) {
    places.Clear();
    const auto result = search.Run(match, places);
    if (result == Text::TextSearch::Result::done) return;
    if (result != Text::TextSearch::Result::found) continue;
    const UString* value = find_value(match.text);
    // What stands between the delimiters is no known key, so it stays on the page.
    if (!value) continue;
    for (const Text::Highlight& place : places.GetEntries()) {
      // A key broken into "[TO" and "WN]" gives two entries: the first carries the value, the
      // second has null and just vanishes. A part that an earlier match began at the same place is
      // left alone.
      parts.emplace(place.position, KeyPart{place.position, place.position + place.length - 1, value});
      value = nullptr;
    }
  }
}

KeyParts FindParts(const PDFDoc& doc, int32_t page, const KeyValues& values, const KeySyntax& syntax) {
  KeyParts parts;
  const size_t start = syntax.start.Body().size(), end = syntax.end.Body().size();
  // Here each key is searched for on its own and as plain text, which is why nothing is escaped.
  if (start == 0 || end == 0) {
    for (const auto& [key, value] : values) {
      const UString pattern(syntax.start.Body() + key.Body() + syntax.end.Body());
      Search(
          doc, page, pattern, Text::e_whole_words, [&](const UString&) { return &value; }, parts);
    }
    return parts;
  }
  // One search serves all keys: it takes the shortest text between the delimiters, which is then
  // looked up among the values.
  const UString pattern(Escape(syntax.start) + u"(.+?)" + Escape(syntax.end));
  const auto find_value = [&](const UString& found) -> const UString* {
    // Keeps the subtraction below from wrapping around. "[NAME]" has 6 units, 2 of them
    // delimiters, so substr(1, 4) gives "NAME".
    if (found.Body().size() < start + end) return nullptr;
    const auto value = values.find(UString(found.Body().substr(start, found.Body().size() - start - end)));
    return value == values.end() ? nullptr : &value->second;
  };
  Search(doc, page, pattern, Text::e_expression | Text::e_match_case, find_value, parts);
  return parts;
}

// How far each character moves along its line. Blanks are left out.
std::map<int32_t, double> FindShifts(const PageText& text, const KeyParts& parts) {
  // The shift grows by the width of a value and shrinks by what its key covered. For a key 40 wide
  // and a value 18 wide it goes from 0 to 18, then letter by letter down to -22, so the rest of
  // the line moves back by 22. Further keys in the line add to that.
  std::map<int32_t, double> shifts;
  const KeyPart* part = nullptr;  // that was met last in the line
  double shift = 0, covered = 0;
  Point begin{};
  for (size_t i = 0; i < text.units.size(); ++i) {
    const int32_t place = text.positions[i];
    // Places below that of a blank end the line, and the next one begins unmoved.
    if (place < Text::kBlankPosition) part = nullptr, shift = 0;
    if (place < 0) continue;
    const Quad& quad = text.quads[i];
    if (const auto found = parts.find(place); found != parts.end() && part != &found->second) {
      part = &found->second;
      begin = quad[0];
      covered = 0;
      // The value itself moves only by what came before it. The emplace at the end of the loop
      // doesn't overwrite this entry.
      shifts.emplace(place, shift);
      shift += part->width;
    }
    if (part && place >= part->first && place <= part->last) {
      // Takes back the old extent and puts in the new one, from the beginning of the part to the
      // end of this letter, so that gaps between letters count, too.
      shift += covered;
      covered = std::hypot(quad[1].x - begin.x, quad[1].y - begin.y);
      shift -= covered;
    }
    shifts.emplace(place, shift);  // where a part ends, that of what follows
  }
  return shifts;
}

// `last` is the shift of the text before.
std::vector<GlyphChange> FindChanges(const Element& text, int32_t place, const KeyParts& parts,
                                     const std::map<int32_t, double>& shifts, double& last) {
  std::vector<GlyphChange> glyphs;
  for (CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    GlyphChange& glyph = glyphs.emplace_back();
    auto part = parts.upper_bound(place);
    // Only the last part that begins at or before the place can cover it, and --part steps back to
    // that one. With a part from 5 to 10, place 7 is gone and 11 isn't. The next line relies on
    // this step.
    glyph.is_gone = part != parts.begin() && (--part)->second.last >= place;
    if (glyph.is_gone && part->first == place) glyph.value = part->second.value;
    const auto shift = shifts.find(place);
    // The caller keeps the last shift from text to text, so a text that begins with a blank moves
    // like the one before.
    if (shift != shifts.end()) last = shift->second;
    glyph.shift = last;  // blanks go with the letters in front of them
    // Places count the bytes of the string, and a glyph can take more than one.
    place += c->bytes;
  }
  return glyphs;
}

// Asks the same ValueFonts as WriteValue, so that the width belongs to the font that is written. A
// width of 1.8 from Of() at size 10 and a scale of 100 gives 18, and 36 on the page if the
// matrices enlarge by 2.
double MeasureValue(const Element& text, const UString& value, ValueFonts& fonts) {
  const GState& state = text.GetGState();
  const Font font = fonts.Find(state.GetFont(), value);
  const double length =
      TextWidths(font).Of(ToDrawnOrder(value).Body()) * state.GetFontSize() * state.GetHorizontalScale() / 100;
  const Matrix2D place = text.GetCTM() * text.GetTextMatrix();
  return std::abs(length) * std::hypot(place.m_a, place.m_b);
}

}  // namespace

Font ValueFonts::Find(const Font& like, const UString& text) {
  // A subset has other letters under its codes, or none.
  const bool is_whole = like.IsSimple() && like.GetType() != Font::e_Type3 && !like.IsSubsetted();
  if (is_whole && like.CanMapText(text.Body())) return like;
  // One font is made for each old one and then serves other values as well, which works because
  // m_letters has the letters of them all.
  Font& made = m_made[like.GetSDFObj()];
  if (!made) made = Fnt::CreateSubstFont(m_doc, like, &m_letters);
  return made;
}

TextChanges FindKeys(const PDFDoc& doc, const Page& page, const KeyValues& values, const KeySyntax& syntax,
                     ValueFonts& fonts) {
  KeyParts parts = FindParts(doc, static_cast<int32_t>(page.GetIndex()), values, syntax);
  if (parts.empty()) return {};
  ShownText texts;
  texts.Read(page, [&](const Element& text, int32_t place) {
    const auto end = parts.lower_bound(place + static_cast<int32_t>(text.GetTextData().size()));
    // Only parts that begin within the bytes of this text are measured here, as a value takes on
    // the look of the text where its key begins.
    for (auto part = parts.lower_bound(place); part != end; ++part) {
      if (part->second.value) part->second.width = MeasureValue(text, *part->second.value, fonts);
    }
  });
  Text::TextExtractor extractor;
  extractor.Begin(page, nullptr, 0);
  const std::map<int32_t, double> shifts = FindShifts(extractor.GetText(), parts);

  TextChanges changes;
  double last_shift = 0;
  // This can't be joined with the first reading: FindShifts needs the widths of all values before
  // any glyph can get its shift.
  texts.Read(page, [&](const Element& text, int32_t place) {
    std::vector<GlyphChange> glyphs = FindChanges(text, place, parts, shifts, last_shift);
    const bool has_changed =
        std::ranges::any_of(glyphs, [](const GlyphChange& glyph) { return glyph.is_gone || glyph.shift != 0; });
    if (has_changed) changes[GetTextKey(text)] = std::move(glyphs);
  });
  return changes;
}

}  // namespace qox::PDF
