/*
 * Makes a form from a text, an image or a page, and returns it with the boxes that it covers, by
 * which callers find its size and place. Fonts, pictures and pages of other documents are brought
 * into the one that is stamped. A text is measured first, made smaller if its longest line would
 * be too wide, and then written line by line, downwards from the origin.
 */
#include "tools/stamp/StampForm.h"

#include <algorithm>
#include <cmath>

#include "annots/text/AppearanceText.h"
#include "base/core/Exception.h"
#include "base/text/BIDIwrap.h"
#include "pdf/annot/AppearanceStream.h"
#include "pdf/annot/PageForm.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"

namespace qox::PDF {
namespace {

using SDF::Obj;

// A font without a dictionary means that none was chosen, and one is looked up for the letters of
// the text. A font of another document is imported.
Font GetFontIn(SDF::Document& doc, const Font& font, const UString& text) {
  Obj* const dictionary = font.GetSDFObj();
  if (!dictionary) return FindTextFont(doc, "Arial Unicode MS", text);
  return dictionary->GetDoc() == &doc ? font : Font(SDF::ImportObj(doc, dictionary, true));
}

// The lines of the text, each with its characters in the order in which they are drawn
std::vector<UString> SplitLines(const UString& text) {
  const std::u16string_view rest = text.Body();
  // The direction is that of the whole text, so that all its lines are ordered alike.
  const bool from_right = ICU::RunsFromRight(rest);
  std::vector<UString> lines;
  // The end itself counts as a start, so "a\n" gives "a" and an empty line, and an empty text
  // gives one empty line. There is always at least one.
  for (size_t at = 0; at <= rest.size();) {
    const size_t end = std::min(rest.find_first_of(u"\r\n", at), rest.size());
    lines.push_back(ToDrawnOrder(UString(rest.data() + at, static_cast<int>(end - at)), from_right));
    // A pair of CR and LF is one line end, not two.
    at = end + (rest.substr(end).starts_with(u"\r\n") ? 2 : 1);
  }
  return lines;
}

}  // namespace

Rect StampForm::GetExtent(const Matrix2D& matrix) const {
  if (boxes.empty()) return {};
  // Each box is turned by itself before they are joined. For lines of different lengths this fits
  // closer than turning one box around them all.
  Rect all = boxes.front().Transform(matrix);
  for (const Rect& box : boxes) {
    const Rect placed = box.Transform(matrix);
    all = {std::min(all.x1, placed.x1), std::min(all.y1, placed.y1), std::max(all.x2, placed.x2),
           std::max(all.y2, placed.y2)};
  }
  return all;
}

StampForm MakeStampForm(SDF::Document& doc, const TextStamp& text) {
  constexpr double kWidest = 32767;  // what readers draw
  const Font font = GetFontIn(doc, text.font, text.text);
  const std::vector<UString> lines = SplitLines(text.text);

  ElementBuilder builder;
  ElementWriter out;
  out.Begin(doc);
  // This element isn't written. It sets the colours in the builder's state and the size at which
  // the lines are measured.
  Element& begin = builder.CreateTextBegin(font, text.size);
  GState& state = begin.GetGState();
  state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetStrokeColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetFillColor(text.color);
  state.SetStrokeColor(text.color);

  std::vector<double> widths;  // as shares of the font size
  for (const UString& line : lines)
    widths.push_back(line.Empty() ? 0 : builder.CreateTextRunFromUString(line, font).GetTextLength() / text.size);
  // There is a maximum, since SplitLines gives at least one line.
  const double widest = *std::ranges::max_element(widths);
  StampForm stamp{nullptr, {Rect()}, std::min(text.size, kWidest / std::max(widest, 1e-6))};

  out.WriteElement(builder.CreateTextBegin(font, stamp.font_size));
  for (size_t i = 0; i < lines.size(); ++i) {
    // An empty line draws nothing, but its index still counts, so the next one keeps its distance.
    if (lines[i].Empty()) continue;
    const double room = (widest - widths[i]) * stamp.font_size;
    Element& run = builder.CreateTextRunFromUString(lines[i], font);
    // With a room of 60, an alignment of -1 moves the line by 0, 0 by 30 and 1 by 60.
    run.SetTextMatrix(
        {1, 0, 0, 1, room * (text.align + 1) / 2, -kLineHeight * stamp.font_size * static_cast<double>(i)});
    if (Rect box; run.GetBBox(box)) stamp.boxes.push_back(box);
    out.WriteElement(run);
  }
  out.WriteElement(builder.CreateTextEnd());
  stamp.form = out.End();
  MakeForm(*stamp.form, stamp.GetExtent({}));
  return stamp;
}

StampForm MakeStampForm(SDF::Document& doc, const Image& image) {
  QOX_REQUIRE(image.IsValid(), "The stamp is no image");
  Obj* picture = image.GetSDFObj();
  const Rect box(0, 0, image.GetImageWidth(), image.GetImageHeight());
  if (picture->GetDoc() != &doc) picture = SDF::ImportObj(doc, picture, true);
  ElementBuilder builder;
  ElementWriter out;
  out.Begin(doc);
  out.WriteElement(builder.CreateImage(*picture, 0, 0, box.x2, box.y2));
  Obj* const form = out.End();
  MakeForm(*form, box);
  // The font size stays 0. Stamper divides by it where a font size is asked for, so it refuses
  // that for images and pages.
  return {form, {box}};
}

StampForm MakeStampForm(PDFDoc& doc, const Page& page) {
  QOX_REQUIRE_AS("page.IsValid()", page.IsValid(), "The stamp is no page");
  const Rect box(0, 0, page.GetPageWidth(), page.GetPageHeight());
  Obj& form = page.GetSDFObj()->GetDoc() == &doc.GetDocument() ? CreatePageForm(page) : CreatePageForm(page, doc);
  return {&form, {box}};
}

}  // namespace qox::PDF
