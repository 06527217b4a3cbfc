package com.kavello.pdf;

import com.kavello.common.Library;

/**
 * Documents with a page of paper to write on. Parts of colours are from 0 to 1. See {@link Convert} for pages with
 * content.
 */
public final class PDFDocGenerator {
  static {
    Library.load();
  }

  private PDFDocGenerator() {}

  /** Blank paper. */
  public static PDFDoc generateBlankPaperDoc(
      double width, double height, double backgroundRed, double backgroundGreen, double backgroundBlue) {
    return PDFDoc.of(GenerateBlankPaperDoc(width, height, backgroundRed, backgroundGreen, backgroundBlue));
  }

  /** Squares. */
  public static PDFDoc generateGridPaperDoc(double width, double height, double spacing, double thickness, double red,
      double green, double blue, double backgroundRed, double backgroundGreen, double backgroundBlue) {
    return PDFDoc.of(GenerateGridPaperDoc(
        width, height, spacing, thickness, red, green, blue, backgroundRed, backgroundGreen, backgroundBlue));
  }

  /** Lines, with two more beside the margins. */
  public static PDFDoc generateLinedPaperDoc(double width, double height, double spacing, double thickness, double red,
      double green, double blue, double margin, double leftRed, double leftGreen, double leftBlue, double rightRed,
      double rightGreen, double rightBlue, double backgroundRed, double backgroundGreen, double backgroundBlue,
      double topMargin, double bottomMargin) {
    return PDFDoc.of(
        GenerateLinedPaperDoc(width, height, spacing, thickness, red, green, blue, margin, leftRed, leftGreen, leftBlue,
            rightRed, rightGreen, rightBlue, backgroundRed, backgroundGreen, backgroundBlue, topMargin, bottomMargin));
  }

  /** Squares, where each so-many-th line is heavier. */
  public static PDFDoc generateGraphPaperDoc(double width, double height, double spacing, double thickness,
      double heavyThickness, int heavyInterval, double red, double green, double blue, double backgroundRed,
      double backgroundGreen, double backgroundBlue) {
    return PDFDoc.of(GenerateGraphPaperDoc(width, height, spacing, thickness, heavyThickness, heavyInterval, red, green,
        blue, backgroundRed, backgroundGreen, backgroundBlue));
  }

  /** Staves. */
  public static PDFDoc generateMusicPaperDoc(double width, double height, double margin, int staves, double lineSpacing,
      double thickness, double red, double green, double blue, double backgroundRed, double backgroundGreen,
      double backgroundBlue) {
    return PDFDoc.of(GenerateMusicPaperDoc(width, height, margin, staves, lineSpacing, thickness, red, green, blue,
        backgroundRed, backgroundGreen, backgroundBlue));
  }

  /** Dots in squares. */
  public static PDFDoc generateDottedPaperDoc(double width, double height, double spacing, double dotSize, double red,
      double green, double blue, double backgroundRed, double backgroundGreen, double backgroundBlue) {
    return PDFDoc.of(GenerateDottedPaperDoc(
        width, height, spacing, dotSize, red, green, blue, backgroundRed, backgroundGreen, backgroundBlue));
  }

  /** Dots in triangles. */
  public static PDFDoc generateIsometricDottedPaperDoc(double width, double height, double spacing, double dotSize,
      double red, double green, double blue, double backgroundRed, double backgroundGreen, double backgroundBlue) {
    return PDFDoc.of(GenerateIsometricDottedPaperDoc(
        width, height, spacing, dotSize, red, green, blue, backgroundRed, backgroundGreen, backgroundBlue));
  }

  private static native long GenerateBlankPaperDoc(
      double width, double height, double backgroundRed, double backgroundGreen, double backgroundBlue);
  private static native long GenerateGridPaperDoc(double width, double height, double spacing, double thickness,
      double red, double green, double blue, double backgroundRed, double backgroundGreen, double backgroundBlue);
  private static native long GenerateLinedPaperDoc(double width, double height, double spacing, double thickness,
      double red, double green, double blue, double margin, double leftRed, double leftGreen, double leftBlue,
      double rightRed, double rightGreen, double rightBlue, double backgroundRed, double backgroundGreen,
      double backgroundBlue, double topMargin, double bottomMargin);
  private static native long GenerateGraphPaperDoc(double width, double height, double spacing, double thickness,
      double heavyThickness, int heavyInterval, double red, double green, double blue, double backgroundRed,
      double backgroundGreen, double backgroundBlue);
  private static native long GenerateMusicPaperDoc(double width, double height, double margin, int staves,
      double lineSpacing, double thickness, double red, double green, double blue, double backgroundRed,
      double backgroundGreen, double backgroundBlue);
  private static native long GenerateDottedPaperDoc(double width, double height, double spacing, double dotSize,
      double red, double green, double blue, double backgroundRed, double backgroundGreen, double backgroundBlue);
  private static native long GenerateIsometricDottedPaperDoc(double width, double height, double spacing,
      double dotSize, double red, double green, double blue, double backgroundRed, double backgroundGreen,
      double backgroundBlue);
}
