/*
 * Lets Java extract the text of a page, as a whole or line by line and word by word. Begin gives
 * the extractor its page, after which the texts, counts and first line can be asked for; lines
 * lead to words, and both lead to styles. Plain calls pass straight through Call, while the
 * helpers at the top serve C functions that write into a buffer or a string of the caller. Lines,
 * words and styles are records that Java holds by address, each with its own Destroy method, apart
 * from the one for the extractor.
 */
#include "com_kavello_pdf_TextExtractor.h"
#include "jni/frame/Call.h"
#include "jni/text/TextParts.h"

using namespace qox;
using namespace qox::java;

namespace {

// Reads the four corners of a line, a word or a glyph as eight numbers. The record comes as a
// typed pointer, so each caller has to cast its handle to the type that its C function expects.
template <auto Function, class Record, class... Index>
jdoubleArray QuadOf(JNIEnv* env, const Record* record, Index... index) {
  return Enter(env, [&] {
    double quad[8] = {};
    // The index is a parameter pack, so it drops out where there is none: a line is read by
    // Function(record, quad), and glyph 3 of a word by Function(record, 3, quad).
    Check([&] { return Function(record, index..., quad); });
    return NewArray(env, quad);
  });
}

// A text that the C function writes into a string of the caller
template <auto Function, class Given>
jstring TextOf(JNIEnv* env, jlong extractor, Given given) {
  return Enter(env, [&] {
    // The C function fills this local string, which ends with the lambda, so the Java string has
    // to be made from it before the return.
    std::u16string text;
    // The address of the string travels as a jlong, in the form that handles have. The type of the
    // middle argument is deduced, so a jboolean, a jlong or a jint each arrives as what it is.
    CallAs<AsItIs, Function>(env, Function, extractor, given, reinterpret_cast<jlong>(&text));
    return NewString(env, UString::Borrow(&text));
  });
}

// Makes the rectangle record whose address Java receives. The numbers are copied, so the record
// doesn't depend on the box it came from. Nothing here deletes it: its ownership goes along with
// the address. A null box isn't read but gives a default record.
jlong NewRect(const double* box) {
  return reinterpret_cast<jlong>(box ? new QOX_Rect{box[0], box[1], box[2], box[3], nullptr} : new QOX_Rect{});
}

}  // namespace

NATIVE(jlong, pdf_TextExtractor_TextExtractorCreate) { return Call<QOX_TextExtractorCreate>(env); }
NATIVE(void, pdf_TextExtractor_Destroy, jlong extractor) { Call<QOX_TextExtractorDestroy>(env, extractor); }
NATIVE(void, pdf_TextExtractor_SetOCGContext, jlong extractor, jlong context) {
  Call<QOX_TextExtractorSetOCGContext>(env, extractor, context);
}
NATIVE(void, pdf_TextExtractor_SetRightToLeftLanguage, jlong extractor, jboolean right_to_left) {
  Call<QOX_TextExtractorSetRightToLeftLanguage>(env, extractor, right_to_left);
}
NATIVE(jboolean, pdf_TextExtractor_GetRightToLeftLanguage, jlong extractor) {
  return Call<QOX_TextExtractorGetRightToLeftLanguage>(env, extractor);
}
// The page and the clip are both handles, while the flags are a plain number that is passed on
// unchanged.
NATIVE(void, pdf_TextExtractor_Begin, jlong extractor, jlong page, jlong clip, jint flags) {
  Call<QOX_TextExtractorBegin>(env, extractor, page, clip, flags);
}
NATIVE(jstring, pdf_TextExtractor_GetAsText, jlong extractor, jboolean dehyphen) {
  return TextOf<QOX_TextExtractorGetAsText>(env, extractor, dehyphen);
}
NATIVE(jstring, pdf_TextExtractor_GetTextUnderAnnot, jlong extractor, jlong annot) {
  return TextOf<QOX_TextExtractorGetTextUnderAnnot>(env, extractor, annot);
}
NATIVE(jstring, pdf_TextExtractor_GetAsXML, jlong extractor, jint flags) {
  return TextOf<QOX_TextExtractorGetAsXML>(env, extractor, flags);
}
NATIVE(jobject, pdf_TextExtractor_GetHighlights, jlong extractor, jintArray ranges) {
  return Enter(env, [&] {
    // The owner destroys the set if anything below leaves by an exception, up to the release that
    // gives the set to the Java object.
    HighlightsOwner highlights = NewHighlights();
    // A null array of ranges never reaches the C function, and Java gets an empty set of
    // highlights.
    if (ranges) Call<QOX_TextExtractorGetHighlights>(env, extractor, ranges, reinterpret_cast<jlong>(highlights.get()));
    // The call above can leave a Java exception pending without leaving this lambda. JNI allows
    // hardly any calls in that state, so no object may be made now. Throwing here ends the work,
    // and the owner destroys the set on the way out.
    if (env->ExceptionCheck()) throw NothingToDo();
    return NewObject(env, "com/kavello/pdf/Highlights", "(J)V", reinterpret_cast<jlong>(highlights.release()));
  });
}
NATIVE(jint, pdf_TextExtractor_GetWordCount, jlong extractor) {
  return Call<QOX_TextExtractorGetWordCount>(env, extractor);
}
NATIVE(jint, pdf_TextExtractor_GetNumLines, jlong extractor) {
  return Call<QOX_TextExtractorGetNumLines>(env, extractor);
}
NATIVE(jlong, pdf_TextExtractor_GetFirstLine, jlong extractor) {
  return Call<QOX_TextExtractorGetFirstLine>(env, extractor);
}
// A handle to a line doesn't by itself mean that there is a line, so a walk by LineGetNextLine
// asks this before it uses the next one.
NATIVE(jboolean, pdf_TextExtractor_LineIsValid, jlong line) { return Call<QOX_TextExtractorLineIsValid>(env, line); }
NATIVE(jlong, pdf_TextExtractor_LineGetNextLine, jlong line) {
  return Call<QOX_TextExtractorLineGetNextLine>(env, line);
}
NATIVE(jint, pdf_TextExtractor_LineGetNumWords, jlong line) {
  return Call<QOX_TextExtractorLineGetNumWords>(env, line);
}
NATIVE(jboolean, pdf_TextExtractor_LineIsSimpleLine, jlong line) {
  return Call<QOX_TextExtractorLineIsSimpleLine>(env, line);
}
NATIVE(jlong, pdf_TextExtractor_LineGetBBox, jlong line) {
  return Enter(env, [&] {
    // This C function hands out a pointer to the box instead of filling a buffer. The pointer
    // starts as null, which NewRect can take, so it is defined even if the function leaves it
    // alone.
    const double* box = nullptr;
    Check([&] { return QOX_TextExtractorLineGetBBox(reinterpret_cast<const QOX_TextExtractorLine*>(line), &box); });
    return NewRect(box);
  });
}
NATIVE(jdoubleArray, pdf_TextExtractor_LineGetQuad, jlong line) {
  return QuadOf<QOX_TextExtractorLineGetQuad>(env, reinterpret_cast<const QOX_TextExtractorLine*>(line));
}
NATIVE(jlong, pdf_TextExtractor_LineGetFirstWord, jlong line) {
  return Call<QOX_TextExtractorLineGetFirstWord>(env, line);
}
// Reaches a word directly by its index, where LineGetFirstWord and WordGetNextWord go through them
// in turn.
NATIVE(jlong, pdf_TextExtractor_LineGetWord, jlong line, jint index) {
  return Call<QOX_TextExtractorLineGetWord>(env, line, index);
}
NATIVE(jint, pdf_TextExtractor_LineGetCurrentNum, jlong line) {
  return Call<QOX_TextExtractorLineGetCurrentNum>(env, line);
}
NATIVE(jlong, pdf_TextExtractor_LineGetStyle, jlong line) { return Call<QOX_TextExtractorLineGetStyle>(env, line); }
NATIVE(jint, pdf_TextExtractor_LineGetParagraphID, jlong line) {
  return Call<QOX_TextExtractorLineGetParagraphID>(env, line);
}
NATIVE(jint, pdf_TextExtractor_LineGetFlowID, jlong line) { return Call<QOX_TextExtractorLineGetFlowID>(env, line); }
NATIVE(jboolean, pdf_TextExtractor_LineEndsWithHyphen, jlong line) {
  return Call<QOX_TextExtractorLineEndsWithHyphen>(env, line);
}
NATIVE(jboolean, pdf_TextExtractor_WordIsValid, jlong word) { return Call<QOX_TextExtractorWordIsValid>(env, word); }
NATIVE(jlong, pdf_TextExtractor_WordGetNextWord, jlong word) {
  return Call<QOX_TextExtractorWordGetNextWord>(env, word);
}
NATIVE(jint, pdf_TextExtractor_WordGetNumGlyphs, jlong word) {
  return Call<QOX_TextExtractorWordGetNumGlyphs>(env, word);
}
NATIVE(jlong, pdf_TextExtractor_WordGetBBox, jlong word) {
  return Enter(env, [&] {
    // Unlike the function for lines, this one writes into four numbers of the caller, so the box
    // that goes to NewRect is never null.
    double box[4] = {};
    Check([&] { return QOX_TextExtractorWordGetBBox(reinterpret_cast<const QOX_TextExtractorWord*>(word), box); });
    return NewRect(box);
  });
}
NATIVE(jdoubleArray, pdf_TextExtractor_WordGetQuad, jlong word) {
  return QuadOf<QOX_TextExtractorWordGetQuad>(env, reinterpret_cast<const QOX_TextExtractorWord*>(word));
}
// The only quad that needs an index, which goes between the word and the buffer.
NATIVE(jdoubleArray, pdf_TextExtractor_WordGetGlyphQuad, jlong word, jint glyph) {
  return QuadOf<QOX_TextExtractorWordGetGlyphQuad>(env, reinterpret_cast<const QOX_TextExtractorWord*>(word), glyph);
}
NATIVE(jlong, pdf_TextExtractor_WordGetCharStyle, jlong word, jint unit) {
  return Call<QOX_TextExtractorWordGetCharStyle>(env, word, unit);
}
NATIVE(jlong, pdf_TextExtractor_WordGetStyle, jlong word) { return Call<QOX_TextExtractorWordGetStyle>(env, word); }
// The length is the one that WordGetString uses for its text, so it counts 16-bit units and not
// characters. A character outside the basic plane of Unicode counts as 2.
NATIVE(jint, pdf_TextExtractor_WordGetStringLen, jlong word) {
  return Call<QOX_TextExtractorWordGetStringLen>(env, word);
}
NATIVE(jstring, pdf_TextExtractor_WordGetString, jlong word) {
  return Enter(env, [&] {
    const auto* const record = reinterpret_cast<const QOX_TextExtractorWord*>(word);
    // The C function gives only the start of the text, so a second call has to fetch its length.
    // Both calls are checked before the string is built, as the pointer and the length are of use
    // only together.
    const uint16_t* units = nullptr;
    int32_t size = 0;
    Check([&] { return QOX_TextExtractorWordGetString(record, &units); });
    Check([&] { return QOX_TextExtractorWordGetStringLen(record, &size); });
    // The units are 16 bits wide in both types, so the cast changes the type of the pointer and
    // not the text.
    return NewString(env, UString(reinterpret_cast<const char16_t*>(units), size));
  });
}
NATIVE(jint, pdf_TextExtractor_WordGetCurrentNum, jlong word) {
  return Call<QOX_TextExtractorWordGetCurrentNum>(env, word);
}
NATIVE(jlong, pdf_TextExtractor_StyleGetFont, jlong style) { return Call<QOX_TextExtractorStyleGetFont>(env, style); }
NATIVE(jstring, pdf_TextExtractor_StyleGetFontName, jlong style) {
  return Call<QOX_TextExtractorStyleGetFontName>(env, style);
}
NATIVE(jdouble, pdf_TextExtractor_StyleGetFontSize, jlong style) {
  return Call<QOX_TextExtractorStyleGetFontSize>(env, style);
}
NATIVE(jint, pdf_TextExtractor_StyleGetWeight, jlong style) {
  return Call<QOX_TextExtractorStyleGetWeight>(env, style);
}
NATIVE(jboolean, pdf_TextExtractor_StyleIsItalic, jlong style) {
  return Call<QOX_TextExtractorStyleIsItalic>(env, style);
}
NATIVE(jboolean, pdf_TextExtractor_StyleIsSerif, jlong style) {
  return Call<QOX_TextExtractorStyleIsSerif>(env, style);
}
NATIVE(jintArray, pdf_TextExtractor_StyleGetColor, jlong style) {
  return Enter(env, [&] {
    // Three bytes come from the C function, and they are widened to int one by one. A part of 200
    // so stays 200 in Java, where a signed byte would show it as -56.
    uint8_t rgb[3] = {};
    Check([&] { return QOX_TextExtractorStyleGetColor(reinterpret_cast<const QOX_TextExtractorStyle*>(style), rgb); });
    const jint color[] = {rgb[0], rgb[1], rgb[2]};
    return NewArray(env, color);
  });
}
// Styles, words and lines are each deleted by their own type, so a handle must go to the Destroy
// method of its kind, and only once. Zero does nothing.
NATIVE(void, pdf_TextExtractor_StyleDestroy, jlong style) { delete reinterpret_cast<QOX_TextExtractorStyle*>(style); }
// The C function is called Compare, but its result goes to Java as the answer to whether the two
// are equal, without being turned round. Words and lines are compared in the same way.
NATIVE(jboolean, pdf_TextExtractor_StyleEquals, jlong style, jlong other) {
  return Call<QOX_TextExtractorStyleCompare>(env, style, other);
}
NATIVE(jboolean, pdf_TextExtractor_WordEquals, jlong word, jlong other) {
  return Call<QOX_TextExtractorWordCompare>(env, word, other);
}
NATIVE(void, pdf_TextExtractor_WordDestroy, jlong word) { delete reinterpret_cast<QOX_TextExtractorWord*>(word); }
NATIVE(jboolean, pdf_TextExtractor_LineEquals, jlong line, jlong other) {
  return Call<QOX_TextExtractorLineCompare>(env, line, other);
}
NATIVE(void, pdf_TextExtractor_LineDestroy, jlong line) { delete reinterpret_cast<QOX_TextExtractorLine*>(line); }
