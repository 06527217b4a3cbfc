/*
 * Builds a page that tells the reader that the document is an XFA wrapper without PDF content. The
 * box and rotation come from a given page, and one builder and one writer then put a heading, a
 * rule and a paragraph on it from top to bottom. The page is returned without being added to the
 * document's pages.
 */
#include "pdf/annot/XFANotice.h"

#include "annots/shapes/ShapePaint.h"
#include "annots/text/AppearanceText.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr char16_t kText[] =
    u"While this file has a PDF file extension, it is not an actual PDF file.\n\n"
    u"Instead, this file is a wrapper for a XML Forms Architecture (XFA) document. XFA is a proprietary file format, "
    u"used by another vendor, and is not a real PDF.\n\n"
    u"There is no PDF content to display.";

constexpr double kMargin = 72, kSize = 16;

}  // namespace

Page CreateXFANotice(PDFDoc& doc, const Page& like) {
  Page page = doc.PageCreate(like.GetCropBox());
  page.SetRotation(like.GetRotation());
  const double width = page.GetPageWidth(), height = page.GetPageHeight();
  SDF::Document& fonts = doc.GetDocument();
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(page);

  const UString title(u"Attention");
  const Font bold = FindTextFont(fonts, "Helvetica-Bold", title);
  writer.WriteElement(builder.CreateTextBegin(bold, 32));
  Element& heading = builder.CreateTextRunFromUString(title, bold);
  // The matrix only moves the text. On a page 792 points high, the heading's baseline is at 692,
  // the rule at 667 and the top of the paragraph at 617.
  heading.SetTextMatrix({1, 0, 0, 1, kMargin, height - 100});
  writer.WriteElement(heading);
  writer.WriteElement(builder.CreateTextEnd());

  builder.PathBegin();
  builder.Path().MoveTo(kMargin, height - 125);
  builder.Path().LineTo(width - kMargin, height - 125);
  SetStrokeColor(builder.Path().State(), ColorPt(0), 1);
  builder.Path().State().SetLineWidth(2);
  Element& rule = builder.PathEnd();
  rule.SetPathStroke(true);
  writer.WriteElement(rule);

  const UString text(kText);
  const Font font = FindTextFont(fonts, "Helvetica", text);
  writer.WriteElement(builder.CreateTextBegin(font, kSize));
  // On a small page, the text goes on below its bottom rather than being cut off.
  const double top = height - 175;
  // The box is 16000 points high, and at least 160 wide: on a page 200 points wide it ends at 232
  // rather than 128.
  WriteText(text, {{kMargin, top - 1000 * kSize, std::max(width - kMargin, kMargin + 10 * kSize), top}, font, kSize},
            builder, writer);
  writer.WriteElement(builder.CreateTextEnd());
  writer.End();
  return page;
}

}  // namespace qox::PDF
