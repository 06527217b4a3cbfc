/*
 * Lets C callers black out areas of a document: they build areas and one appearance as heap
 * objects behind opaque handles, then pass both to a single redacting call. A create or copy call
 * gives up its object with a raw pointer, so each handle it yields needs its own destroy call.
 * Redacting releases neither kind, so the handles are still the caller's to destroy afterwards.
 * Work runs inside Guard, whose result becomes the QOX_Exception.
 */
#include "lumosa/QOX_Redactor.h"

#include "api/colour/Colour.h"
#include "api/frame/Frame.h"
#include "api/pdfdoc/Doc.h"
#include "api/values/RectHandle.h"
#include "tools/redact/Redactor.h"

using namespace qox;
using namespace qox::api;
using PDF::Redactor::Appearance;
using PDF::Redactor::Redaction;

QOX_Exception QOX_Redactor_RedactionCreate(int32_t page_num, const QOX_Rect* bbox, bool negative, QOX_UString text,
                                           QOX_Redaction* result) {
  return Guard([&] {
    // The unique_ptr keeps the object owned until release, so an exception from Normalize does not
    // leak it. A null text handle is allowed and stands for an empty overlay string.
    auto redaction = std::make_unique<Redaction>(
        Redaction{page_num, Value(bbox), negative, text ? UString(Text(text).View()) : UString()});
    // Done once at creation, so copies of this redaction and the list built for redacting start
    // from a normalized rectangle.
    redaction->rect.Normalize();
    *result = reinterpret_cast<QOX_Redaction>(redaction.release());
  });
}
QOX_Exception QOX_Redactor_RedactionCopy(QOX_Redaction other, QOX_Redaction* result) {
  // The copy is a separate heap object: destroying one handle leaves the other usable.
  return Guard([&] { *result = reinterpret_cast<QOX_Redaction>(new Redaction(Unwrap<Redaction>(other))); });
}
QOX_Exception QOX_Redactor_RedactionDestroy(QOX_Redaction redaction) {
  return Guard([&] { Take<Redaction>(redaction); });
}

QOX_Exception QOX_RedactionAppearanceCreate(bool draw_overlay, const QOX_ColorPt* area_fill_color,
                                            const QOX_ColorPt* negative_fill_color, bool draw_border, bool draw_text,
                                            QOX_Font font, double smallest_text_size, double largest_text_size,
                                            const QOX_ColorPt* font_color, int32_t text_align_x, int32_t text_align_y,
                                            bool wrap_text, bool mark_removed_regions,
                                            const QOX_ColorPt* removed_region_color, QOX_RedactionAppearance* result) {
  // Designated initializers must follow the field order of Appearance, which differs from the
  // parameter order, so match by name when adding one: area_fill_color goes to
  // positive_overlay_color and removed_region_color to redacted_content_color. A null font falls
  // back to a default PDF::Font; the colour pointers have no such fallback here.
  return Guard([&] {
    *result = reinterpret_cast<QOX_RedactionAppearance>(
        new Appearance{.redaction_overlay = draw_overlay,
                       .text_color = Value(font_color),
                       .redacted_content_color = Value(removed_region_color),
                       .positive_overlay_color = Value(area_fill_color),
                       .negative_overlay_color = Value(negative_fill_color),
                       .border = draw_border,
                       .use_overlay_text = draw_text,
                       .font = font ? Unwrap<PDF::Font>(font) : PDF::Font(),
                       .min_font_size = smallest_text_size,
                       .max_font_size = largest_text_size,
                       .horiz_text_alignment = text_align_x,
                       .vert_text_alignment = text_align_y,
                       .wrap_overlay_text = wrap_text,
                       .show_redacted_content_regions = mark_removed_regions});
  });
}
QOX_Exception QOX_RedactionAppearanceDestroy(QOX_RedactionAppearance app) {
  return Guard([&] { Take<Appearance>(app); });
}

QOX_Exception QOX_RedactorRedact(QOX_PDFDoc doc, const QOX_Redaction* areas, int32_t count, QOX_RedactionAppearance app,
                                 bool negative_all_pages, bool display_coordinates) {
  return Guard([&] {
    std::vector<Redaction> redactions;
    // A negative count is treated as 0, so -3 gives an empty list and Redact still runs. The areas
    // are gathered before the document is fetched, so an exception here leaves it unchanged.
    for (const QOX_Redaction area : Values(areas, std::max(count, 0))) redactions.push_back(Unwrap<Redaction>(area));
    PDF::PDFDoc document = Doc(doc);
    PDF::Redactor::Redact(document, redactions, Unwrap<Appearance>(app), negative_all_pages, display_coordinates);
  });
}
