/*
 * Makes new documents that look like blank, grid, lined, graph, music or dotted paper, and returns
 * each as a document handle in a jlong. The functions share no state; each passes its numbers on
 * unchanged and in the same order. Nearly all of them are jdouble, so the compiler won't notice
 * two that are swapped: the order has to agree in Java, here and in the C function.
 */
#include "com_kavello_pdf_PDFDocGenerator.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_PDFDocGenerator_GenerateBlankPaperDoc, jdouble width, jdouble height, jdouble background_red,
       jdouble background_green, jdouble background_blue) {
  return Call<QOX_PDFDocGeneratorGenerateBlankPaperDoc>(env, width, height, background_red, background_green,
                                                        background_blue);
}
// Colours come as three separate numbers, red, green and blue. The line colour takes places 5 to 7
// and the background places 8 to 10.
NATIVE(jlong, pdf_PDFDocGenerator_GenerateGridPaperDoc, jdouble width, jdouble height, jdouble spacing,
       jdouble thickness, jdouble red, jdouble green, jdouble blue, jdouble background_red, jdouble background_green,
       jdouble background_blue) {
  return Call<QOX_PDFDocGeneratorGenerateGridPaperDoc>(env, width, height, spacing, thickness, red, green, blue,
                                                       background_red, background_green, background_blue);
}
// Of the 19 numbers, 1 to 7 are laid out as for grid paper. Then come the margin in place 8, the
// left colour in 9 to 11, the right colour in 12 to 14 and the background in 15 to 17. The top and
// bottom margins stand last, in 18 and 19, apart from the other margin.
NATIVE(jlong, pdf_PDFDocGenerator_GenerateLinedPaperDoc, jdouble width, jdouble height, jdouble spacing,
       jdouble thickness, jdouble red, jdouble green, jdouble blue, jdouble margin, jdouble left_red,
       jdouble left_green, jdouble left_blue, jdouble right_red, jdouble right_green, jdouble right_blue,
       jdouble background_red, jdouble background_green, jdouble background_blue, jdouble top_margin,
       jdouble bottom_margin) {
  return Call<QOX_PDFDocGeneratorGenerateLinedPaperDoc>(
      env, width, height, spacing, thickness, red, green, blue, margin, left_red, left_green, left_blue, right_red,
      right_green, right_blue, background_red, background_green, background_blue, top_margin, bottom_margin);
}
// Two values more than for grid paper: heavy_thickness and heavy_interval stand between the
// thickness and the line colour. The interval is a jint, a count and not a length.
NATIVE(jlong, pdf_PDFDocGenerator_GenerateGraphPaperDoc, jdouble width, jdouble height, jdouble spacing,
       jdouble thickness, jdouble heavy_thickness, jint heavy_interval, jdouble red, jdouble green, jdouble blue,
       jdouble background_red, jdouble background_green, jdouble background_blue) {
  return Call<QOX_PDFDocGeneratorGenerateGraphPaperDoc>(env, width, height, spacing, thickness, heavy_thickness,
                                                        heavy_interval, red, green, blue, background_red,
                                                        background_green, background_blue);
}
// The third number is the margin here, where grid, lined, graph and dotted paper have the spacing;
// line_spacing follows only after the count of staves.
NATIVE(jlong, pdf_PDFDocGenerator_GenerateMusicPaperDoc, jdouble width, jdouble height, jdouble margin, jint staves,
       jdouble line_spacing, jdouble thickness, jdouble red, jdouble green, jdouble blue, jdouble background_red,
       jdouble background_green, jdouble background_blue) {
  return Call<QOX_PDFDocGeneratorGenerateMusicPaperDoc>(env, width, height, margin, staves, line_spacing, thickness,
                                                        red, green, blue, background_red, background_green,
                                                        background_blue);
}
// Same ten jdouble values as for grid paper, but the fourth is the size of a dot and not the
// thickness of a line.
NATIVE(jlong, pdf_PDFDocGenerator_GenerateDottedPaperDoc, jdouble width, jdouble height, jdouble spacing,
       jdouble dot_size, jdouble red, jdouble green, jdouble blue, jdouble background_red, jdouble background_green,
       jdouble background_blue) {
  return Call<QOX_PDFDocGeneratorGenerateDottedPaperDoc>(env, width, height, spacing, dot_size, red, green, blue,
                                                         background_red, background_green, background_blue);
}
// Takes the same arguments as the dotted paper above; only the C function differs.
NATIVE(jlong, pdf_PDFDocGenerator_GenerateIsometricDottedPaperDoc, jdouble width, jdouble height, jdouble spacing,
       jdouble dot_size, jdouble red, jdouble green, jdouble blue, jdouble background_red, jdouble background_green,
       jdouble background_blue) {
  return Call<QOX_PDFDocGeneratorGenerateIsometricDottedPaperDoc>(
      env, width, height, spacing, dot_size, red, green, blue, background_red, background_green, background_blue);
}
