/*
 * Runs text searches for Java. A search is created once, Begin gives it the document, the pattern,
 * the mode and the pages, and Run then returns a result object with what it found. The state of
 * the search stays behind its handle between calls, where the setters change the pattern, the mode
 * and the amount of surrounding text. Delete ends the handle, but the highlights of a result are a
 * set of their own.
 */
#include "com_kavello_pdf_TextSearch.h"
#include "jni/frame/Call.h"
#include "jni/text/TextParts.h"

using namespace qox;
using namespace qox::java;

NATIVE(jlong, pdf_TextSearch_TextSearchCreate) { return Call<QOX_TextSearchCreate>(env); }
NATIVE(void, pdf_TextSearch_Delete, jlong search) { Call<QOX_TextSearchDestroy>(env, search); }
NATIVE(jboolean, pdf_TextSearch_Begin, jlong search, jlong doc, jstring pattern, jint mode, jint start_page,
       jint end_page) {
  return Call<QOX_TextSearchBegin>(env, search, doc, pattern, mode, start_page, end_page);
}
NATIVE(jobject, pdf_TextSearch_Run, jlong search) {
  return Enter(env, [&] {
    // The C function fills this set through a plain handle, while the owner keeps it and destroys
    // it if the work stops before the release below.
    HighlightsOwner highlights = NewHighlights();
    // Both strings are filled through their addresses, cast to the string handle of the C
    // interface. They have to outlive the call and the making of the Java strings from them.
    std::u16string text, ambient;
    int32_t page = 0, code = 0;
    Check([&] {
      return QOX_TextSearchRun(reinterpret_cast<QOX_TextSearch>(search), &page, reinterpret_cast<QOX_UString>(&text),
                               reinterpret_cast<QOX_UString>(&ambient), highlights.get(), &code);
    });
    // The Java strings come first because the constructor of the result takes them as finished
    // objects.
    const jstring found = NewString(env, UString::Borrow(&text));
    const jstring around = NewString(env, UString::Borrow(&ambient));
    // The signature fixes the order of the arguments: code, page, found text, surrounding text and
    // the handle of the highlights. The C function gives the page before the code, so the two
    // change places here, and as both are ints, no compiler would notice a mix-up.
    return NewObject(env, "com/kavello/pdf/TextSearchResult", "(IILjava/lang/String;Ljava/lang/String;J)V",
                     std::min(jint{code}, jint{QOX_TextSearchFound}), jint{page}, found, around,
                     reinterpret_cast<jlong>(highlights.release()));
  });
}
NATIVE(jboolean, pdf_TextSearch_SetPattern, jlong search, jstring pattern) {
  return Call<QOX_TextSearchSetPattern>(env, search, pattern);
}
NATIVE(jint, pdf_TextSearch_GetMode, jlong search) { return Call<QOX_TextSearchGetMode>(env, search); }
NATIVE(void, pdf_TextSearch_SetMode, jlong search, jint mode) { Call<QOX_TextSearchSetMode>(env, search, mode); }
NATIVE(jint, pdf_TextSearch_GetCurrentPage, jlong search) { return Call<QOX_TextSearchGetCurrentPage>(env, search); }
NATIVE(void, pdf_TextSearch_SetRightToLeftLanguage, jlong search, jboolean right_to_left) {
  Call<QOX_TextSearchSetRightToLeftLanguage>(env, search, right_to_left);
}
NATIVE(void, pdf_TextSearch_SetOCGContext, jlong search, jlong context) {
  Call<QOX_TextSearchSetOCGContext>(env, search, context);
}
NATIVE(void, pdf_TextSearch_SetAmbientLettersBefore, jlong search, jint count) {
  Call<QOX_TextSearchSetAmbientLettersBefore>(env, search, count);
}
NATIVE(void, pdf_TextSearch_SetAmbientLettersAfter, jlong search, jint count) {
  Call<QOX_TextSearchSetAmbientLettersAfter>(env, search, count);
}
NATIVE(void, pdf_TextSearch_SetAmbientWordsBefore, jlong search, jint count) {
  Call<QOX_TextSearchSetAmbientWordsBefore>(env, search, count);
}
NATIVE(void, pdf_TextSearch_SetAmbientWordsAfter, jlong search, jint count) {
  Call<QOX_TextSearchSetAmbientWordsAfter>(env, search, count);
}
