/*
 * Lets Java add text to a paragraph and set or read its layout: spacing, indents, justification,
 * border, tabs and direction. The functions hold nothing between calls; each passes the
 * paragraph's handle and its values to one library function. No value is checked or converted here
 * beyond what Call does, so limits and units are up to the library.
 */
#include "com_kavello_layout_Paragraph.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Unlike the setters below, this returns a handle, which Java needs to reach the added text later.
NATIVE(jlong, layout_Paragraph_AddText, jlong paragraph, jstring text) {
  return Call<QOX_ParagraphAddText>(env, paragraph, text);
}
NATIVE(void, layout_Paragraph_SetSpaceBefore, jlong paragraph, jdouble space) {
  Call<QOX_ParagraphSetSpaceBefore>(env, paragraph, space);
}
NATIVE(jdouble, layout_Paragraph_GetSpaceBefore, jlong paragraph) {
  return Call<QOX_ParagraphGetSpaceBefore>(env, paragraph);
}
NATIVE(void, layout_Paragraph_SetSpaceAfter, jlong paragraph, jdouble space) {
  Call<QOX_ParagraphSetSpaceAfter>(env, paragraph, space);
}
NATIVE(jdouble, layout_Paragraph_GetSpaceAfter, jlong paragraph) {
  return Call<QOX_ParagraphGetSpaceAfter>(env, paragraph);
}
// Start and end are used in place of left and right; SetDisplayRtl below sets the direction
// separately.
NATIVE(void, layout_Paragraph_SetStartIndent, jlong paragraph, jdouble indent) {
  Call<QOX_ParagraphSetStartIndent>(env, paragraph, indent);
}
NATIVE(jdouble, layout_Paragraph_GetStartIndent, jlong paragraph) {
  return Call<QOX_ParagraphGetStartIndent>(env, paragraph);
}
NATIVE(void, layout_Paragraph_SetEndIndent, jlong paragraph, jdouble indent) {
  Call<QOX_ParagraphSetEndIndent>(env, paragraph, indent);
}
NATIVE(jdouble, layout_Paragraph_GetEndIndent, jlong paragraph) {
  return Call<QOX_ParagraphGetEndIndent>(env, paragraph);
}
// A value of its own next to the start indent. The two are passed on separately and are not added
// up here.
NATIVE(void, layout_Paragraph_SetTextIndent, jlong paragraph, jdouble indent) {
  Call<QOX_ParagraphSetTextIndent>(env, paragraph, indent);
}
NATIVE(jdouble, layout_Paragraph_GetTextIndent, jlong paragraph) {
  return Call<QOX_ParagraphGetTextIndent>(env, paragraph);
}
// The mode crosses as a plain int, so the Java constants must have the same numbers as the
// library's.
NATIVE(void, layout_Paragraph_SetJustificationMode, jlong paragraph, jint mode) {
  Call<QOX_ParagraphSetJustificationMode>(env, paragraph, mode);
}
NATIVE(jint, layout_Paragraph_GetJustificationMode, jlong paragraph) {
  return Call<QOX_ParagraphGetJustificationMode>(env, paragraph);
}
// Sets the thickness and the colour in one call. Only the thickness can be read back here, through
// GetBorderThickness, so a caller that wants to change it alone has to know the colour.
NATIVE(void, layout_Paragraph_SetBorder, jlong paragraph, jdouble width, jint red, jint green, jint blue) {
  Call<QOX_ParagraphSetBorder>(env, paragraph, width, red, green, blue);
}
NATIVE(jdouble, layout_Paragraph_GetBorderThickness, jlong paragraph) {
  return Call<QOX_ParagraphGetBorderThickness>(env, paragraph);
}
NATIVE(void, layout_Paragraph_AddTabStop, jlong paragraph, jdouble position) {
  Call<QOX_ParagraphAddTabStop>(env, paragraph, position);
}
// The position is an input to the search, not an index into the stops that AddTabStop has added.
NATIVE(jdouble, layout_Paragraph_GetNextTabStop, jlong paragraph, jdouble position) {
  return Call<QOX_ParagraphGetNextTabStop>(env, paragraph, position);
}
// Takes a distance, whereas AddTabStop takes a position.
NATIVE(void, layout_Paragraph_SetDefaultTabStop, jlong paragraph, jdouble distance) {
  Call<QOX_ParagraphSetDefaultTabStop>(env, paragraph, distance);
}
NATIVE(jdouble, layout_Paragraph_GetDefaultTabStop, jlong paragraph) {
  return Call<QOX_ParagraphGetDefaultTabStop>(env, paragraph);
}
// A count of spaces as an int, kept apart from the tab stops, which are doubles.
NATIVE(void, layout_Paragraph_SetSpacesPerTab, jlong paragraph, jint count) {
  Call<QOX_ParagraphSetSpacesPerTab>(env, paragraph, count);
}
NATIVE(jint, layout_Paragraph_GetSpacesPerTab, jlong paragraph) {
  return Call<QOX_ParagraphGetSpacesPerTab>(env, paragraph);
}
NATIVE(void, layout_Paragraph_SetDisplayRtl, jlong paragraph, jboolean right_to_left) {
  Call<QOX_ParagraphSetDisplayRtl>(env, paragraph, right_to_left);
}
NATIVE(jboolean, layout_Paragraph_IsDisplayRtl, jlong paragraph) {
  return Call<QOX_ParagraphIsDisplayRtl>(env, paragraph);
}
