/* New documents with one sheet of paper to write on.
 *
 * Sizes of the paper, spacings and margins are in inches; thicknesses of lines, distances of staff lines and sizes of
 * dots in points. Colours are red, green and blue from 0 to 1. The caller frees the documents with QOX_PDFDocDestroy.
 */
#ifndef QOX_PDFDOCGENERATOR_H
#define QOX_PDFDOCGENERATOR_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_PDFDocGeneratorGenerateBlankPaperDoc(double width, double height, double background_red,
                                                       double background_green, double background_blue,
                                                       QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocGeneratorGenerateGridPaperDoc(double width, double height, double spacing, double thickness,
                                                      double red, double green, double blue, double background_red,
                                                      double background_green, double background_blue,
                                                      QOX_PDFDoc* result);
/* Lines across the paper, between two margins at the top and at the bottom, and a line down on each side. */
QOX_Exception QOX_PDFDocGeneratorGenerateLinedPaperDoc(double width, double height, double spacing, double thickness,
                                                       double red, double green, double blue, double margin,
                                                       double left_red, double left_green, double left_blue,
                                                       double right_red, double right_green, double right_blue,
                                                       double background_red, double background_green,
                                                       double background_blue, double top_margin, double bottom_margin,
                                                       QOX_PDFDoc* result);
/* A grid in which each line whose number, from 0, is a multiple of the interval is heavy. */
QOX_Exception QOX_PDFDocGeneratorGenerateGraphPaperDoc(double width, double height, double spacing, double thickness,
                                                       double heavy_thickness, int32_t heavy_interval, double red,
                                                       double green, double blue, double background_red,
                                                       double background_green, double background_blue,
                                                       QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocGeneratorGenerateMusicPaperDoc(double width, double height, double margin, int32_t staves,
                                                       double line_spacing, double thickness, double red, double green,
                                                       double blue, double background_red, double background_green,
                                                       double background_blue, QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocGeneratorGenerateDottedPaperDoc(double width, double height, double spacing, double dot_size,
                                                        double red, double green, double blue, double background_red,
                                                        double background_green, double background_blue,
                                                        QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocGeneratorGenerateIsometricDottedPaperDoc(double width, double height, double spacing,
                                                                 double dot_size, double red, double green, double blue,
                                                                 double background_red, double background_green,
                                                                 double background_blue, QOX_PDFDoc* result);

#ifdef __cplusplus
}
#endif

#endif
