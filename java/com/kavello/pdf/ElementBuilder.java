package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.common.Record;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/**
 * Makes elements, which a writer puts on a page. Write each before you make the next.
 *
 * <p>The graphics state goes on from one to the next, but for its transformation. A builder that has used fonts or
 * images of a document that was closed since needs a {@link #reset}.
 */
public final class ElementBuilder extends ElementSource implements AutoCloseable {
  /** Makes a builder. */
  public ElementBuilder() {
    this(ElementBuilderCreate());
  }

  private ElementBuilder(long handle) {
    super(new Lifetime(handle, ElementBuilder::Destroy), handle);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Brings the graphics state back to where it was at first. */
  public synchronized void reset() {
    try (Lifetime use = lifetime().useAnew()) {
      forget();
      Reset(handle(), 0);
      use.setNeeds();
    }
  }

  /** Begins anew with another graphics state. */
  public synchronized void reset(GState state) {
    try (Lifetime use = lifetime().useAnew(); Lifetime stateUse = state.use()) {
      forget();
      Reset(handle(), state.handle());
      use.setNeeds(state.needs());
    }
  }

  /** Begins a group: its end brings the graphics state back. */
  public synchronized Element createGroupBegin() {
    try (Lifetime use = use()) {
      return renew(CreateGroupBegin(handle()));
    }
  }

  /** Ends a group. */
  public synchronized Element createGroupEnd() {
    try (Lifetime use = use()) {
      return renew(CreateGroupEnd(handle()));
    }
  }

  /** An image, one unit wide and high: its graphics state says where. */
  public synchronized Element createImage(Image image) {
    try (Lifetime use = use(); Lifetime imageUse = image.use()) {
      use.addNeed(imageUse);
      return renew(CreateImage(handle(), image.handle()));
    }
  }

  /** The same with a matrix that says where. */
  public synchronized Element createImage(Image image, Matrix2D matrix) {
    try (Lifetime use = use(); Lifetime imageUse = image.use(); Record matrixRecord = matrix.record()) {
      use.addNeed(imageUse);
      return renew(CreateImage(handle(), image.handle(), matrixRecord.handle()));
    }
  }

  /** The same with its lower left corner, its width and its height. */
  public synchronized Element createImage(Image image, double x, double y, double width, double height) {
    try (Lifetime use = use(); Lifetime imageUse = image.use()) {
      use.addNeed(imageUse);
      return renew(CreateImage(handle(), image.handle(), x, y, width, height));
    }
  }

  /** A form, or an image, by its object. */
  public synchronized Element createFormObj(Obj stream) {
    try (Lifetime use = use(); Lifetime streamUse = stream.use()) {
      use.addNeed(streamUse);
      return renew(CreateFormObj(handle(), stream.handle()));
    }
  }

  /** A form that shows another page of the same document. */
  public synchronized Element createForm(Page page) {
    try (Lifetime use = use(); Lifetime pageUse = page.use()) {
      use.addNeed(pageUse);
      return renew(CreateForm(handle(), page.handle()));
    }
  }

  /**
   * The same in another document, which gets a copy of the page for it, with its fonts. {@link Optimizer#optimize(Doc)}
   * makes one of those that several copies have.
   */
  public synchronized Element createForm(Page page, Doc doc) {
    try (Lifetime use = use(); Lifetime pageUse = page.use(); Lifetime docUse = doc.use()) {
      use.addNeed(docUse);
      use.addNeed(pageUse);
      return renew(CreateForm(handle(), page.handle(), doc.handle()));
    }
  }

  /** Colours that run into each other, over all that is not cut away. */
  public synchronized Element createShading(Shading shading) {
    try (Lifetime use = use(); Lifetime shadingUse = shading.use()) {
      use.addNeed(shadingUse);
      return renew(CreateShading(handle(), shading.handle()));
    }
  }

  /** Begins a block of text. */
  public synchronized Element createTextBegin() {
    try (Lifetime use = use()) {
      return renew(CreateTextBegin(handle()));
    }
  }

  /** The same with a font and its size. */
  public synchronized Element createTextBegin(Font font, double size) {
    try (Lifetime use = use(); Lifetime fontUse = font.use()) {
      use.addNeed(fontUse);
      return renew(CreateTextBegin(handle(), font.handle(), size));
    }
  }

  /** Ends a block of text. */
  public synchronized Element createTextEnd() {
    try (Lifetime use = use()) {
      return renew(CreateTextEnd(handle()));
    }
  }

  /** A run of text, with a font and its size. */
  public synchronized Element createTextRun(String text, Font font, double size) {
    requireNonNull(text);
    try (Lifetime use = use(); Lifetime fontUse = font.use()) {
      use.addNeed(fontUse);
      return renew(CreateTextRun(handle(), text, font.handle(), size));
    }
  }

  /** A run of text. */
  public synchronized Element createTextRun(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return renew(CreateTextRun(handle(), text));
    }
  }

  /** A run of text for a font whose codes are those of Unicode, or that tells what its codes mean. */
  public synchronized Element createUnicodeTextRun(String text) {
    requireNonNull(text);
    try (Lifetime use = use()) {
      return renew(CreateUnicodeTextRun(handle(), text));
    }
  }

  /** A run of text that its font has shaped. */
  public synchronized Element createShapedTextRun(ShapedText text) {
    try (Lifetime use = use(); Lifetime textUse = text.use()) {
      return renew(CreateShapedTextRun(handle(), text.handle()));
    }
  }

  /** Goes to the next line. */
  public synchronized Element createTextNewLine() {
    try (Lifetime use = use()) {
      return renew(CreateTextNewLine(handle()));
    }
  }

  /** Goes to a line that begins so far from this one. */
  public synchronized Element createTextNewLine(double dx, double dy) {
    try (Lifetime use = use()) {
      return renew(CreateTextNewLine(handle(), dx, dy));
    }
  }

  /** A path of operators and numbers, see {@link PathData}. */
  public synchronized Element createPath(double[] points, byte[] types) {
    requireNonNull(points);
    requireNonNull(types);
    try (Lifetime use = use()) {
      return renew(CreatePath(handle(), points, types));
    }
  }

  /** A rectangle, from its lower left corner on. */
  public synchronized Element createRect(double x, double y, double width, double height) {
    try (Lifetime use = use()) {
      return renew(CreateRect(handle(), x, y, width, height));
    }
  }

  /** An ellipse. */
  public synchronized Element createEllipse(double centerX, double centerY, double radiusX, double radiusY) {
    try (Lifetime use = use()) {
      return renew(CreateEllipse(handle(), centerX, centerY, radiusX, radiusY));
    }
  }

  /** Begins a path, for the calls below. */
  public synchronized void pathBegin() {
    try (Lifetime use = use()) {
      PathBegin(handle());
    }
  }

  /** Ends the path and returns it. */
  public synchronized Element pathEnd() {
    try (Lifetime use = use()) {
      return renew(PathEnd(handle()));
    }
  }

  /** Goes to a point. */
  public synchronized void moveTo(double x, double y) {
    try (Lifetime use = use()) {
      MoveTo(handle(), x, y);
    }
  }

  /** A line to a point. */
  public synchronized void lineTo(double x, double y) {
    try (Lifetime use = use()) {
      LineTo(handle(), x, y);
    }
  }

  /** A curve to the last of these points. */
  public synchronized void curveTo(double x1, double y1, double x2, double y2, double x3, double y3) {
    try (Lifetime use = use()) {
      CurveTo(handle(), x1, y1, x2, y2, x3, y3);
    }
  }

  /** A part of an ellipse in this rectangle, from an angle on, so many degrees far. */
  public synchronized void arcTo(double x, double y, double width, double height, double start, double extent) {
    try (Lifetime use = use()) {
      ArcTo(handle(), x, y, width, height, start, extent);
    }
  }

  /** A part of an ellipse with these radii to a point: the long way round or not, clockwise or not. */
  public synchronized void arcTo(
      double radiusX, double radiusY, double rotation, boolean isLargeArc, boolean sweep, double x, double y) {
    try (Lifetime use = use()) {
      ArcTo(handle(), radiusX, radiusY, rotation, isLargeArc, sweep, x, y);
    }
  }

  /** A rectangle. */
  public synchronized void rect(double x, double y, double width, double height) {
    try (Lifetime use = use()) {
      Rect(handle(), x, y, width, height);
    }
  }

  /** An ellipse. */
  public synchronized void ellipse(double centerX, double centerY, double radiusX, double radiusY) {
    try (Lifetime use = use()) {
      Ellipse(handle(), centerX, centerY, radiusX, radiusY);
    }
  }

  /** A line back to where the part began. */
  public synchronized void closePath() {
    try (Lifetime use = use()) {
      ClosePath(handle());
    }
  }

  /** Begins content with a name. Its properties may be null; a direct dictionary is copied. */
  public synchronized Element createMarkedContentBegin(String tag, Obj properties) {
    requireNonNull(tag);
    try (Lifetime use = use(); Lifetime propertiesUse = properties == null ? null : properties.use()) {
      if (properties != null) use.addNeed(propertiesUse);
      return renew(CreateMarkedContentBegin(handle(), tag, handleOf(properties)));
    }
  }

  /** The same with an empty dictionary, which {@link Element#getMCPropertyDict} gives. */
  public synchronized Element createMarkedContentBeginInlineProperties(String tag) {
    requireNonNull(tag);
    try (Lifetime use = use()) {
      return renew(CreateMarkedContentBeginInlineProperties(handle(), tag));
    }
  }

  /** Ends it. */
  public synchronized Element createMarkedContentEnd() {
    try (Lifetime use = use()) {
      return renew(CreateMarkedContentEnd(handle()));
    }
  }

  /** A single place with a name. */
  public synchronized Element createMarkedContentPoint(String tag, Obj properties) {
    requireNonNull(tag);
    try (Lifetime use = use(); Lifetime propertiesUse = properties == null ? null : properties.use()) {
      if (properties != null) use.addNeed(propertiesUse);
      return renew(CreateMarkedContentPoint(handle(), tag, handleOf(properties)));
    }
  }

  /** The same with an empty dictionary. */
  public synchronized Element createMarkedContentPointInlineProperties(String tag) {
    requireNonNull(tag);
    try (Lifetime use = use()) {
      return renew(CreateMarkedContentPointInlineProperties(handle(), tag));
    }
  }

  private static native long ElementBuilderCreate();
  private static native void Destroy(long builder);
  private static native void Reset(long builder, long gstate);
  private static native long CreateGroupBegin(long builder);
  private static native long CreateGroupEnd(long builder);
  private static native long CreateImage(long builder, long image);
  private static native long CreateImage(long builder, long image, long matrix);
  private static native long CreateImage(long builder, long image, double x, double y, double width, double height);
  private static native long CreateFormObj(long builder, long stream);
  private static native long CreateForm(long builder, long page);
  private static native long CreateForm(long builder, long page, long doc);
  private static native long CreateShading(long builder, long shading);
  private static native long CreateTextBegin(long builder);
  private static native long CreateTextBegin(long builder, long font, double size);
  private static native long CreateTextEnd(long builder);
  private static native long CreateTextRun(long builder, String text, long font, double size);
  private static native long CreateTextRun(long builder, String text);
  private static native long CreateUnicodeTextRun(long builder, String text);
  private static native long CreateShapedTextRun(long builder, long text);
  private static native long CreateTextNewLine(long builder);
  private static native long CreateTextNewLine(long builder, double dx, double dy);
  private static native long CreatePath(long builder, double[] points, byte[] types);
  private static native long CreateRect(long builder, double x, double y, double width, double height);
  private static native long CreateEllipse(
      long builder, double centerX, double centerY, double radiusX, double radiusY);
  private static native void PathBegin(long builder);
  private static native long PathEnd(long builder);
  private static native void MoveTo(long builder, double x, double y);
  private static native void LineTo(long builder, double x, double y);
  private static native void CurveTo(long builder, double x1, double y1, double x2, double y2, double x3, double y3);
  private static native void ArcTo(
      long builder, double x, double y, double width, double height, double start, double extent);
  private static native void ArcTo(long builder, double radiusX, double radiusY, double rotation, boolean isLargeArc,
      boolean sweep, double x, double y);
  private static native void Rect(long builder, double x, double y, double width, double height);
  private static native void Ellipse(long builder, double centerX, double centerY, double radiusX, double radiusY);
  private static native void ClosePath(long builder);
  private static native long CreateMarkedContentBegin(long builder, String tag, long properties);
  private static native long CreateMarkedContentBeginInlineProperties(long builder, String tag);
  private static native long CreateMarkedContentEnd(long builder);
  private static native long CreateMarkedContentPoint(long builder, String tag, long properties);
  private static native long CreateMarkedContentPointInlineProperties(long builder, String tag);
}
