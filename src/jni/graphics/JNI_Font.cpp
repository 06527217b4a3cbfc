/*
 * Hands the fonts of PDF documents to Java, with native objects passed as jlong handles. Most
 * functions only forward their arguments through Call to the C function named in its angle
 * brackets. Encodings, glyph paths, Unicode text and fonts from Java streams take more steps, done
 * here inside Enter. For a stream, ReadStream collects the whole file, the PDF classes build the
 * font in the document found by Doc, and ObjectOf makes the handle that the other functions
 * accept.
 */
#include "com_kavello_pdf_Font.h"
#include "jni/frame/Call.h"
#include "jni/values/NumberIterator.h"
#include "pdf/font/FontFromMemory.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::java;

namespace {

SDF::Document& Doc(jlong doc) { return api::Unwrap<SDF::Document>(reinterpret_cast<QOX_SDFDoc>(doc)); }
// Java gets the address of the font's SDF object, not of the Font. The callers' Font is a
// temporary that dies with the return statement, so its own address would dangle.
jlong ObjectOf(const PDF::Font& font) { return reinterpret_cast<jlong>(font.GetSDFObj()); }

// All that a stream of Java still delivers
std::vector<uint8_t> ReadStream(JNIEnv* env, jobject stream) {
  // One Java array of this size serves all reads. A stream of 150000 bytes takes at least three of
  // them, 65535 + 65535 + 18930, and one more that reports the end.
  constexpr jint kBlock = 65535;
  const JavaObject object(env, stream);
  const jmethodID read = object.Find(env, "read", "([BII)I");
  const jbyteArray block = env->NewByteArray(kBlock);
  // A null array means that the virtual machine already has an OutOfMemoryError pending, so no
  // further Java call may follow.
  if (!block) throw NothingToDo();
  std::vector<uint8_t> bytes;
  while (true) {
    const jint size = env->CallIntMethod(stream, read, block, 0, kBlock);
    // If read threw, size has no meaning, so LeaveJava must come before the first use of it.
    LeaveJava(env);
    // InputStream.read gives -1 at the end of the stream. A size of 0 is no end: the loop adds
    // nothing and asks again.
    if (size < 0) return bytes;
    bytes.resize(bytes.size() + static_cast<size_t>(size));
    // The target is counted back from the new end, and only after the resize, which may move the
    // bytes. With 65535 bytes collected and 100 more read, the vector grows to 65635 and the copy
    // starts at 65535.
    env->GetByteArrayRegion(block, 0, size, reinterpret_cast<jbyte*>(bytes.data() + bytes.size() - size));
  }
}

}  // namespace

NATIVE(jlong, pdf_Font_Create__JIZ, jlong doc, jint standard_font, jboolean embed) {
  return embed ? Call<QOX_FontCreateAndEmbed>(env, doc, standard_font) : Call<QOX_FontCreate>(env, doc, standard_font);
}
NATIVE(jlong, pdf_Font_CreateType1Font, jlong doc, jstring font_path, jboolean embed) {
  return Call<QOX_FontCreateType1Font>(env, doc, font_path, embed);
}
NATIVE(jlong, pdf_Font_CreateTrueTypeFont, jlong doc, jstring font_path, jboolean embed, jboolean subset) {
  return Call<QOX_FontCreateTrueTypeFont>(env, doc, font_path, embed, subset);
}
NATIVE(jlong, pdf_Font_CreateCIDTrueTypeFont, jlong doc, jstring font_path, jboolean embed, jboolean subset,
       jint encoding, jint font_index) {
  return Call<QOX_FontCreateCIDTrueTypeFont>(env, doc, font_path, embed, subset, encoding, font_index);
}
NATIVE(jlong, pdf_Font_Create__JJLjava_lang_String_2, jlong doc, jlong from, jstring char_set) {
  return Call<QOX_FontCreateFromFontDescriptor>(env, doc, from, char_set);
}
NATIVE(jlong, pdf_Font_Create__JLjava_lang_String_2Ljava_lang_String_2, jlong doc, jstring name, jstring char_set) {
  return Call<QOX_FontCreateFromName>(env, doc, name, char_set);
}
NATIVE(jint, pdf_Font_GetType, jlong font) { return Call<QOX_FontGetType>(env, font); }
NATIVE(jboolean, pdf_Font_IsSimple, jlong font) { return Call<QOX_FontIsSimple>(env, font); }
NATIVE(jlong, pdf_Font_GetDescriptor, jlong font) { return Call<QOX_FontGetDescriptor>(env, font); }
NATIVE(jstring, pdf_Font_GetName, jlong font) { return Call<QOX_FontGetName>(env, font); }
NATIVE(jstring, pdf_Font_GetFamilyName, jlong font) { return Call<QOX_FontGetFamilyName>(env, font); }
NATIVE(jint, pdf_Font_GetStandardType1FontType, jlong font) {
  return Call<QOX_FontGetStandardType1FontType>(env, font);
}
// Gives one Java string for each of the 256 codes, at the index of the code, and passes null for a
// code without a name.
NATIVE(jobjectArray, pdf_Font_GetEncoding, jlong font) {
  return Enter(env, [&] {
    constexpr size_t kCodes = 256;
    const Argument<QOX_Font, jlong> face(env, font);
    const char* const* names = nullptr;
    Check([&] { return QOX_FontGetEncoding(face.view, &names); });
    // Sized in full beforehand, because the handles below are addresses of its elements. Growing
    // it in the loop would move the strings and leave earlier handles dangling. It also has to
    // live until NewStrings has read them.
    std::vector<std::u16string> texts(kCodes);
    std::vector<QOX_UString> handles;
    for (size_t code = 0; code < kCodes; ++code) {
      // Without a table of names all 256 handles are null, and the array still has its full
      // length.
      const char* const name = names ? names[code] : nullptr;
      if (name) texts[code].assign(name, name + std::strlen(name));
      handles.push_back(name ? reinterpret_cast<QOX_UString>(&texts[code]) : nullptr);
    }
    return NewStrings(env, handles);
  });
}
NATIVE(jboolean, pdf_Font_IsFixedWidth, jlong font) { return Call<QOX_FontIsFixedWidth>(env, font); }
NATIVE(jboolean, pdf_Font_IsSerif, jlong font) { return Call<QOX_FontIsSerif>(env, font); }
NATIVE(jboolean, pdf_Font_IsSymbolic, jlong font) { return Call<QOX_FontIsSymbolic>(env, font); }
NATIVE(jboolean, pdf_Font_IsItalic, jlong font) { return Call<QOX_FontIsItalic>(env, font); }
NATIVE(jboolean, pdf_Font_IsAllCap, jlong font) { return Call<QOX_FontIsAllCap>(env, font); }
NATIVE(jboolean, pdf_Font_IsForceBold, jlong font) { return Call<QOX_FontIsForceBold>(env, font); }
NATIVE(jboolean, pdf_Font_IsHorizontalMode, jlong font) { return Call<QOX_FontIsHorizontalMode>(env, font); }
NATIVE(jdouble, pdf_Font_GetWidth, jlong font, jlong char_code) { return Call<QOX_FontGetWidth>(env, font, char_code); }
NATIVE(jdouble, pdf_Font_GetMaxWidth, jlong font) { return Call<QOX_FontGetMaxWidth>(env, font); }
NATIVE(jdouble, pdf_Font_GetMissingWidth, jlong font) { return Call<QOX_FontGetMissingWidth>(env, font); }
NATIVE(jint, pdf_Font_GetUnitsPerEm, jlong font) { return Call<QOX_FontGetUnitsPerEm>(env, font); }
NATIVE(jlong, pdf_Font_GetBBox, jlong font) { return Call<QOX_FontGetBBox>(env, font); }
NATIVE(jdouble, pdf_Font_GetAscent, jlong font) { return Call<QOX_FontGetAscent>(env, font); }
NATIVE(jdouble, pdf_Font_GetDescent, jlong font) { return Call<QOX_FontGetDescent>(env, font); }
NATIVE(jboolean, pdf_Font_IsEmbedded, jlong font) { return Call<QOX_FontIsEmbedded>(env, font); }
NATIVE(jstring, pdf_Font_GetEmbeddedFontName, jlong font) { return Call<QOX_FontGetEmbeddedFontName>(env, font); }
NATIVE(jlong, pdf_Font_GetEmbeddedFont, jlong font) { return Call<QOX_FontGetEmbeddedFont>(env, font); }
NATIVE(jint, pdf_Font_GetEmbeddedFontBufSize, jlong font) { return Call<QOX_FontGetEmbeddedFontBufSize>(env, font); }
NATIVE(jboolean, pdf_Font_IsCFF, jlong font) { return Call<QOX_FontIsCFF>(env, font); }
NATIVE(jlong, pdf_Font_GetCharCodeIterator, jlong font) {
  return CallForNumbers<uint32_t, QOX_FontGetCharCodeIterator>(env, font);
}
NATIVE(jobject, pdf_Font_GetGlyphPath, jlong font, jlong char_code, jboolean to_cubics, jlong transform) {
  return Enter(env, [&] {
    const Argument<QOX_Font, jlong> face(env, font);
    std::vector<uint8_t> operators;
    std::vector<double> points;
    uint32_t operator_count = 0, point_count = 0, glyph = 0;
    bool is_defined = false;
    // Called twice with the same code: first without buffers, just to learn the counts, then with
    // buffers of that size. Both calls write the counts, the glyph and is_defined through the
    // captured references.
    auto get = [&](uint8_t* codes, double* numbers) {
      Check([&] {
        return QOX_FontGetGlyphPath(face.view, static_cast<uint32_t>(char_code), codes, &operator_count, numbers,
                                    &point_count, &glyph, to_cubics, reinterpret_cast<const QOX_Matrix2D*>(transform),
                                    &is_defined);
      });
    };
    get(nullptr, nullptr);
    operators.resize(operator_count);
    points.resize(point_count);
    // A glyph without operators, such as a blank one, needs no second call and gives Java two
    // arrays sized by the first.
    if (operator_count) get(operators.data(), points.data());
    // The signature stands for a constructor with a boolean, a byte array and a double array, so
    // the three arguments must keep this order.
    return NewObject(env, "com/kavello/pdf/PathData", "(Z[B[D)V", static_cast<jboolean>(is_defined),
                     NewArray(env, operators), NewArray(env, points));
  });
}
NATIVE(jstring, pdf_Font_MapToUnicode, jlong font, jlong char_code) {
  return Enter(env, [&] {
    const Argument<QOX_Font, jlong> face(env, font);
    // Room for ten UTF-16 units. The length of the Java string comes from size, not from a closing
    // zero.
    QOX_Unicode text[10];
    uint32_t size = 0;
    bool is_known = false;
    Check([&] {
      return QOX_FontMapToUnicode(face.view, static_cast<uint32_t>(char_code), text, std::size(text), &size, &is_known);
    });
    return NewString(env, UString(UStringRef(reinterpret_cast<const char16_t*>(text), size)));
  });
}
NATIVE(jlong, pdf_Font_GetType3GlyphStream, jlong font, jlong char_code) {
  return Call<QOX_FontGetType3GlyphStream>(env, font, char_code);
}
NATIVE(jlong, pdf_Font_GetType3FontMatrix, jlong font) { return Call<QOX_FontGetType3FontMatrix>(env, font); }
NATIVE(jlong, pdf_Font_GetDescendant, jlong font) { return Call<QOX_FontGetDescendant>(env, font); }
NATIVE(jint, pdf_Font_MapToCID, jlong font, jlong char_code) { return Call<QOX_FontMapToCID>(env, font, char_code); }
NATIVE(jdoubleArray, pdf_Font_GetVerticalAdvance, jlong font, jlong char_code) {
  return CallFor<jdoubleArray, QOX_FontGetVerticalAdvance>(env, font, char_code);
}
NATIVE(jlong, pdf_Font_GetShapedText, jlong font, jstring text) { return Call<QOX_FontGetShapedText>(env, font, text); }
// Reads the stream to its end before the font is made, so the whole file is in memory at once. The
// stream is not closed here.
NATIVE(jlong, pdf_Font_CreateTrueTypeFontFromStream, jlong doc, jobject stream, jboolean embed, jboolean subset) {
  return Enter(env, [&] {
    const std::vector<uint8_t> file = ReadStream(env, stream);
    return ObjectOf(PDF::CreateTrueTypeFont(Doc(doc), file, embed, subset));
  });
}
NATIVE(jlong, pdf_Font_CreateCIDTrueTypeFontFromStream, jlong doc, jobject stream, jboolean embed, jboolean subset,
       jint encoding, jint font_index) {
  return Enter(env, [&] {
    const std::vector<uint8_t> file = ReadStream(env, stream);
    // The cast takes the number as it is, so Java's constants must match the values of CIDCodes.
    const auto codes = static_cast<PDF::Font::CIDCodes>(encoding);
    return ObjectOf(PDF::Font::CreateCIDTrueTypeFont(Doc(doc), file, embed, subset, codes, font_index));
  });
}
// Shares the C function of GetType: a font's handle is the address of its SDF object, as ObjectOf
// shows.
NATIVE(jint, pdf_Font_GetTypeStatic, jlong object) { return Call<QOX_FontGetType>(env, object); }
