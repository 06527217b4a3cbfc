/*
 * Makes elements of page content for Java: text, paths, images, forms, shadings and marked
 * content. The handle from ElementBuilderCreate goes into the later calls until Destroy, and the
 * Create methods for content return the handle of an element. The builder keeps state between
 * calls, such as the font and size for the next text run and the path that grows from PathBegin to
 * PathEnd, so the order of calls matters. Both CreateTextRun methods go through CreateRun, which
 * picks the way to encode the text, and Reset uses the C++ class directly.
 */
#include "com_kavello_pdf_ElementBuilder.h"
#include "jni/frame/Call.h"
#include "pdf/content/ElementBuilder.h"

using namespace qox;
using namespace qox::java;

namespace {

// With the font and size that the builder has. The codes of ASCII are the same in all fonts for text; those of other
// characters are the font's own.
jlong CreateRun(JNIEnv* env, jlong handle, jstring given) {
  // The same handle serves the C functions as a QOX_ElementBuilder and this code as the C++ class.
  auto& builder = *reinterpret_cast<PDF::ElementBuilder*>(handle);
  const std::u16string text = ReadString(env, given);
  // One unit of 0x80 or above sends the whole text the other way: "Ab" is ASCII, "Aé" is not, as é
  // is 0xE9. An empty text counts as ASCII.
  const bool is_ascii = std::ranges::all_of(text, [](char16_t unit) { return unit < 0x80; });
  // Copying the 16-bit units into chars loses nothing here, since each is below 0x80. For other
  // text this makes an empty run, whose graphics state then tells which font the builder has. The
  // temporary string lives until the call has returned, so the StringRef stays valid for it.
  PDF::Element& run = builder.CreateTextRun(StringRef(is_ascii ? std::string(text.begin(), text.end()) : ""));
  const PDF::Font font = run.GetGState().GetFont();
  // Needs the font to turn characters into codes. If the builder has none, text outside ASCII is
  // not written and the run stays empty.
  if (!is_ascii && font) builder.CreateTextRunFromUString(UString(UStringRef(text)), font);
  // The handle is that of the element from the first call, whichever way the text went.
  return reinterpret_cast<jlong>(&run);
}

}  // namespace

NATIVE(jlong, pdf_ElementBuilder_ElementBuilderCreate) { return Call<QOX_ElementBuilderCreate>(env); }
NATIVE(void, pdf_ElementBuilder_Destroy, jlong builder) { Call<QOX_ElementBuilderDestroy>(env, builder); }
// A gstate of 0 reaches Reset as a null pointer, so Java can call it without a graphics state.
NATIVE(void, pdf_ElementBuilder_Reset, jlong builder, jlong gstate) {
  Enter(env,
        [&] { reinterpret_cast<PDF::ElementBuilder*>(builder)->Reset(reinterpret_cast<const PDF::GState*>(gstate)); });
}
NATIVE(jlong, pdf_ElementBuilder_CreateGroupBegin, jlong builder) {
  return Call<QOX_ElementBuilderCreateGroupBegin>(env, builder);
}
NATIVE(jlong, pdf_ElementBuilder_CreateGroupEnd, jlong builder) {
  return Call<QOX_ElementBuilderCreateGroupEnd>(env, builder);
}
// The three CreateImage overloads differ in how the image is placed: with no placement given, by a
// matrix, or by a position and a size. Each has its own C function.
NATIVE(jlong, pdf_ElementBuilder_CreateImage__JJ, jlong builder, jlong image) {
  return Call<QOX_ElementBuilderCreateImage>(env, builder, image);
}
NATIVE(jlong, pdf_ElementBuilder_CreateImage__JJJ, jlong builder, jlong image, jlong matrix) {
  return Call<QOX_ElementBuilderCreateImageFromMatrix>(env, builder, image, matrix);
}
NATIVE(jlong, pdf_ElementBuilder_CreateImage__JJDDDD, jlong builder, jlong image, jdouble x, jdouble y, jdouble width,
       jdouble height) {
  return Call<QOX_ElementBuilderCreateImageScaled>(env, builder, image, x, y, width, height);
}
NATIVE(jlong, pdf_ElementBuilder_CreateFormObj, jlong builder, jlong stream) {
  return Call<QOX_ElementBuilderCreateFormFromStream>(env, builder, stream);
}
// Takes a page, while CreateFormObj takes a stream; both handles are a jlong, so the compiler
// cannot notice if they are swapped.
NATIVE(jlong, pdf_ElementBuilder_CreateForm__JJ, jlong builder, jlong page) {
  return Call<QOX_ElementBuilderCreateFormFromPage>(env, builder, page);
}
NATIVE(jlong, pdf_ElementBuilder_CreateForm__JJJ, jlong builder, jlong page, jlong doc) {
  return Call<QOX_ElementBuilderCreateFormFromDoc>(env, builder, page, doc);
}
NATIVE(jlong, pdf_ElementBuilder_CreateShading, jlong builder, jlong shading) {
  return Call<QOX_ElementBuilderCreateShading>(env, builder, shading);
}
NATIVE(jlong, pdf_ElementBuilder_CreateTextBegin__J, jlong builder) {
  return Call<QOX_ElementBuilderCreateTextBegin>(env, builder);
}
NATIVE(jlong, pdf_ElementBuilder_CreateTextBegin__JJD, jlong builder, jlong font, jdouble size) {
  return Call<QOX_ElementBuilderCreateTextBeginWithFont>(env, builder, font, size);
}
NATIVE(jlong, pdf_ElementBuilder_CreateTextEnd, jlong builder) {
  return Call<QOX_ElementBuilderCreateTextEnd>(env, builder);
}
// Works in two steps: an empty run gives the builder the font and size, then CreateRun writes the
// text with them. The text thus gets the same choice of encoding as in the overload without a
// font.
NATIVE(jlong, pdf_ElementBuilder_CreateTextRun__JLjava_lang_String_2JD, jlong builder, jstring text, jlong font,
       jdouble size) {
  return Enter(env, [&] {
    // Has to outlive the C call below, which uses its view of the font.
    const Argument<QOX_Font, jlong> face(env, font);
    Check([&] {  // sets the font
      // Only receives the element of the empty run; the handle for Java comes from CreateRun.
      QOX_Element run = nullptr;
      return QOX_ElementBuilderCreateTextRun(reinterpret_cast<QOX_ElementBuilder>(builder), "", face.view, size, &run);
    });
    return CreateRun(env, builder, text);
  });
}
NATIVE(jlong, pdf_ElementBuilder_CreateTextRun__JLjava_lang_String_2, jlong builder, jstring text) {
  return Enter(env, [&] { return CreateRun(env, builder, text); });
}
// Hands the string straight to the C function, without the ASCII test of CreateRun.
NATIVE(jlong, pdf_ElementBuilder_CreateUnicodeTextRun, jlong builder, jstring text) {
  return Call<QOX_ElementBuilderCreateUnicodeTextRun>(env, builder, text);
}
NATIVE(jlong, pdf_ElementBuilder_CreateShapedTextRun, jlong builder, jlong text) {
  return Call<QOX_ElementBuilderCreateShapedTextRun>(env, builder, text);
}
NATIVE(jlong, pdf_ElementBuilder_CreateTextNewLine__J, jlong builder) {
  return Call<QOX_ElementBuilderCreateTextNewLine>(env, builder);
}
NATIVE(jlong, pdf_ElementBuilder_CreateTextNewLine__JDD, jlong builder, jdouble dx, jdouble dy) {
  return Call<QOX_ElementBuilderCreateTextNewLineWithOffset>(env, builder, dx, dy);
}
// Takes a path as the two arrays that GetPathPoints and GetPathTypes of an element give:
// coordinates as doubles and segment types as bytes.
NATIVE(jlong, pdf_ElementBuilder_CreatePath, jlong builder, jdoubleArray points, jbyteArray types) {
  return Call<QOX_ElementBuilderCreatePath>(env, builder, points, types);
}
NATIVE(jlong, pdf_ElementBuilder_CreateRect, jlong builder, jdouble x, jdouble y, jdouble width, jdouble height) {
  return Call<QOX_ElementBuilderCreateRect>(env, builder, x, y, width, height);
}
NATIVE(jlong, pdf_ElementBuilder_CreateEllipse, jlong builder, jdouble center_x, jdouble center_y, jdouble radius_x,
       jdouble radius_y) {
  return Call<QOX_ElementBuilderCreateEllipse>(env, builder, center_x, center_y, radius_x, radius_y);
}
// Starts a path built in steps. MoveTo, LineTo, CurveTo, ArcTo, Rect, Ellipse and ClosePath return
// nothing, and the element comes from PathEnd.
NATIVE(void, pdf_ElementBuilder_PathBegin, jlong builder) { Call<QOX_ElementBuilderPathBegin>(env, builder); }
NATIVE(jlong, pdf_ElementBuilder_PathEnd, jlong builder) { return Call<QOX_ElementBuilderPathEnd>(env, builder); }
NATIVE(void, pdf_ElementBuilder_MoveTo, jlong builder, jdouble x, jdouble y) {
  Call<QOX_ElementBuilderMoveTo>(env, builder, x, y);
}
NATIVE(void, pdf_ElementBuilder_LineTo, jlong builder, jdouble x, jdouble y) {
  Call<QOX_ElementBuilderLineTo>(env, builder, x, y);
}
NATIVE(void, pdf_ElementBuilder_CurveTo, jlong builder, jdouble x1, jdouble y1, jdouble x2, jdouble y2, jdouble x3,
       jdouble y3) {
  Call<QOX_ElementBuilderCurveTo>(env, builder, x1, y1, x2, y2, x3, y3);
}
// Describes the arc by a box with a start and an extent, where the overload below gives radii, a
// rotation and an end point.
NATIVE(void, pdf_ElementBuilder_ArcTo__JDDDDDD, jlong builder, jdouble x, jdouble y, jdouble width, jdouble height,
       jdouble start, jdouble extent) {
  Call<QOX_ElementBuilderArcTo>(env, builder, x, y, width, height, start, extent);
}
// The two flags tell apart the arcs that can join the same two points with the same radii, of
// which there are up to four. Z in the signature stands for a boolean.
NATIVE(void, pdf_ElementBuilder_ArcTo__JDDDZZDD, jlong builder, jdouble radius_x, jdouble radius_y, jdouble rotation,
       jboolean is_large_arc, jboolean sweep, jdouble x, jdouble y) {
  Call<QOX_ElementBuilderArcTo2>(env, builder, radius_x, radius_y, rotation, is_large_arc, sweep, x, y);
}
// Adds to the path in progress, while CreateRect returns an element of its own in one call.
NATIVE(void, pdf_ElementBuilder_Rect, jlong builder, jdouble x, jdouble y, jdouble width, jdouble height) {
  Call<QOX_ElementBuilderRect>(env, builder, x, y, width, height);
}
NATIVE(void, pdf_ElementBuilder_Ellipse, jlong builder, jdouble center_x, jdouble center_y, jdouble radius_x,
       jdouble radius_y) {
  Call<QOX_ElementBuilderEllipse>(env, builder, center_x, center_y, radius_x, radius_y);
}
NATIVE(void, pdf_ElementBuilder_ClosePath, jlong builder) { Call<QOX_ElementBuilderClosePath>(env, builder); }
NATIVE(jlong, pdf_ElementBuilder_CreateMarkedContentBegin, jlong builder, jstring tag, jlong properties) {
  return Call<QOX_ElementBuilderCreateMarkedContentBegin>(env, builder, tag, properties);
}
// Takes no handle for properties, unlike CreateMarkedContentBegin, so the tag is all that Java
// gives.
NATIVE(jlong, pdf_ElementBuilder_CreateMarkedContentBeginInlineProperties, jlong builder, jstring tag) {
  return Call<QOX_ElementBuilderCreateMarkedContentBeginInlineProperties>(env, builder, tag);
}
NATIVE(jlong, pdf_ElementBuilder_CreateMarkedContentEnd, jlong builder) {
  return Call<QOX_ElementBuilderCreateMarkedContentEnd>(env, builder);
}
NATIVE(jlong, pdf_ElementBuilder_CreateMarkedContentPoint, jlong builder, jstring tag, jlong properties) {
  return Call<QOX_ElementBuilderCreateMarkedContentPoint>(env, builder, tag, properties);
}
NATIVE(jlong, pdf_ElementBuilder_CreateMarkedContentPointInlineProperties, jlong builder, jstring tag) {
  return Call<QOX_ElementBuilderCreateMarkedContentPointInlineProperties>(env, builder, tag);
}
