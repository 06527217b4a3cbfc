/*
 * Creates and destroys redaction handles and applies an array of them to a document. Redact
 * gathers Java's flat list of appearance values into one QOX_RedactionAppearance that exists for
 * that call only. It doesn't destroy the redactions, so each still needs RedactionDestroy.
 */
#include "com_kavello_pdf_Redactor.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Redactor_RedactionCreate, jint page, jlong area, jboolean negative, jstring text) {
  return Call<QOX_Redactor_RedactionCreate>(env, page, area, negative, text);
}
NATIVE(void, pdf_Redactor_RedactionDestroy, jlong redaction) { Call<QOX_Redactor_RedactionDestroy>(env, redaction); }
NATIVE(void, pdf_Redactor_Redact, jlong doc, jlongArray redactions, jboolean draw_overlay, jlong area_color,
       jlong negative_color, jboolean draw_border, jboolean draw_text, jlong font, jdouble smallest_text,
       jdouble largest_text, jlong text_color, jint align_x, jint align_y, jboolean wrap_text, jboolean mark_removed,
       jlong removed_color, jboolean negative_all_pages, jboolean page_coordinates) {
  Enter(env, [&] {
    // A colour handle of 0 becomes a null pointer.
    const auto color = [](jlong handle) { return reinterpret_cast<const QOX_ColorPt*>(handle); };
    const Elements<jlongArray> areas(env, redactions);
    // The font is converted only if its handle isn't 0. It is declared outside the if and outside
    // the Check lambda so that face->view is still valid when the appearance is created.
    std::optional<Argument<QOX_Font, jlong>> face;
    if (font) face.emplace(env, font);
    QOX_RedactionAppearance look = nullptr;
    Check([&] {
      return QOX_RedactionAppearanceCreate(draw_overlay, color(area_color), color(negative_color), draw_border,
                                           draw_text, face ? face->view : nullptr, smallest_text, largest_text,
                                           color(text_color), align_x, align_y, wrap_text, mark_removed,
                                           color(removed_color), &look);
    });
    // Takes ownership only after creation has been checked, and destroys the appearance however
    // the rest of the block is left, also when the redaction fails.
    const std::unique_ptr<std::remove_pointer_t<QOX_RedactionAppearance>, decltype(&QOX_RedactionAppearanceDestroy)>
        owner(look, &QOX_RedactionAppearanceDestroy);
    Check([&] {
      // The cast reads the jlong array as an array of handles without a copy, so a handle must be
      // as wide as a jlong.
      return QOX_RedactorRedact(reinterpret_cast<QOX_PDFDoc>(doc),
                                reinterpret_cast<const QOX_Redaction*>(areas.data.get()), areas.size, look,
                                negative_all_pages, page_coordinates);
    });
  });
}
