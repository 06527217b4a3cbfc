package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.LumosaIterator;
import com.kavello.common.Matrix2D;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.filters.Filter;
import com.kavello.pdf.struct.SElement;
import com.kavello.sdf.Obj;
import java.util.ArrayList;
import java.util.List;

/**
 * A piece of what a page shows: a path, a run of text, an image, a form, or where a group begins or ends.
 *
 * <p>It can be used until its reader or builder goes on. What an element of its kind does not have is null, 0 or false.
 * Changes hold for what is done with the element, such as writing it again, and leave the document as it is.
 */
public final class Element extends NativeObject {
  /** No element. */
  public static final int NULL = 0;
  public static final int PATH = 1;
  public static final int TEXT_BEGIN = 2;
  public static final int TEXT = 3;
  public static final int TEXT_NEW_LINE = 4;
  public static final int TEXT_END = 5;
  public static final int IMAGE = 6;

  /** Written into the content itself. */
  public static final int INLINE_IMAGE = 7;
  public static final int SHADING = 8;

  /** Content of its own, see {@link ElementReader#formBegin}. */
  public static final int FORM = 9;

  /** Saves the graphics state. */
  public static final int GROUP_BEGIN = 10;

  /** Restores it. */
  public static final int GROUP_END = 11;
  public static final int MARKED_CONTENT_BEGIN = 12;
  public static final int MARKED_CONTENT_END = 13;
  public static final int MARKED_CONTENT_POINT = 14;

  private final ElementSource source;

  Element(ElementSource source, long handle) {
    super(lifetimeOf(source), handle);
    this.source = source;
  }

  /** For the classes of the library: begins a call, and throws when the reader or builder has gone on. */
  @Override
  public Lifetime use() {
    return source.use(this);
  }

  /** What an object ends with that was found here. */
  Lifetime ownerOf(long object) {
    return source.ownerOf(object);
  }

  /** The kind of element: {@link #PATH} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** How the element is painted. */
  public GState getGState() {
    try (Lifetime use = use()) {
      return new GState(this, GetGState(handle()));
    }
  }

  /** From the coordinates of the element to those of the page. */
  public Matrix2D getCTM() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetCTM(handle()));
    }
  }

  /** The rectangle around it on the page; null when it has none. */
  public Rect getBBox() {
    try (Lifetime use = use()) {
      return Rect.take(GetBBox(handle()));
    }
  }

  /** Whether the layers let it show. */
  public boolean isOCVisible() {
    try (Lifetime use = use()) {
      return IsOCVisible(handle());
    }
  }

  /** The number that the logical structure knows it by; -1 for none. */
  public int getStructMCID() {
    try (Lifetime use = use()) {
      return GetStructMCID(handle());
    }
  }

  /** What it belongs to in the logical structure; null for nothing. */
  public SElement getParentStructElement() {
    try (Lifetime use = use()) {
      return SElement.of(GetParentStructElement(handle()), this::ownerOf);
    }
  }

  /** The operators of a path: {@link PathData#MOVE_TO} and so on. */
  public byte[] getPathTypes() {
    try (Lifetime use = use()) {
      return GetPathTypes(handle());
    }
  }

  /** Their numbers, x and y by turns. */
  public double[] getPathPoints() {
    try (Lifetime use = use()) {
      return GetPathPoints(handle());
    }
  }

  /** Changes the operators of a path. */
  public void setPathTypes(byte[] types) {
    requireNonNull(types);
    try (Lifetime use = use()) {
      SetPathTypes(handle(), types);
    }
  }

  /** Changes their numbers. */
  public void setPathPoints(double[] points) {
    requireNonNull(points);
    try (Lifetime use = use()) {
      SetPathPoints(handle(), points);
    }
  }

  /** Whether what follows is cut to it. */
  public boolean isClippingPath() {
    try (Lifetime use = use()) {
      return IsClippingPath(handle());
    }
  }

  /** Whether its lines are drawn. */
  public boolean isStroked() {
    try (Lifetime use = use()) {
      return IsStroked(handle());
    }
  }

  /** Whether it is filled. */
  public boolean isFilled() {
    try (Lifetime use = use()) {
      return IsFilled(handle());
    }
  }

  /**
   * Whether it is filled where its lines run around more often one way than the other; otherwise at every second line.
   */
  public boolean isWindingFill() {
    try (Lifetime use = use()) {
      return IsWindingFill(handle());
    }
  }

  /** The same as {@link #isWindingFill} for what follows. */
  public boolean isClipWindingFill() {
    try (Lifetime use = use()) {
      return IsClipWindingFill(handle());
    }
  }

  /** Whether what follows is cut to it. */
  public void setPathClip(boolean clip) {
    try (Lifetime use = use()) {
      SetPathClip(handle(), clip);
    }
  }

  /** Whether its lines are drawn. */
  public void setPathStroke(boolean stroke) {
    try (Lifetime use = use()) {
      SetPathStroke(handle(), stroke);
    }
  }

  /** Whether it is filled. */
  public void setPathFill(boolean fill) {
    try (Lifetime use = use()) {
      SetPathFill(handle(), fill);
    }
  }

  /** Changes what {@link #isWindingFill} tells. */
  public void setWindingFill(boolean winding) {
    try (Lifetime use = use()) {
      SetWindingFill(handle(), winding);
    }
  }

  /** Changes what {@link #isClipWindingFill} tells. */
  public void setClipWindingFill(boolean winding) {
    try (Lifetime use = use()) {
      SetClipWindingFill(handle(), winding);
    }
  }

  /** The object of an image or a form. */
  public Obj getXObject() {
    try (Lifetime use = use()) {
      long found = GetXObject(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** The colours that run into each other. */
  public Shading getShading() {
    try (Lifetime use = use()) {
      long found = GetShading(handle());
      return Shading.of(ownerOf(found), found);
    }
  }

  /** The pixels, as the colour space and the bits per component say. */
  public Filter getImageData() {
    try (Lifetime use = use()) {
      return Filter.of(GetImageData(handle()), ownerOf(GetXObject(handle())));
    }
  }

  /** What filters end with that read them. */
  Lifetime ownerOfImage() {
    try (Lifetime use = use()) {
      return ownerOf(GetXObject(handle()));
    }
  }

  /** How many bytes the pixels are. */
  public int getImageDataSize() {
    try (Lifetime use = use()) {
      return GetImageDataSize(handle());
    }
  }

  /** What the components of its pixels mean. */
  public ColorSpace getImageColorSpace() {
    try (Lifetime use = use()) {
      long found = GetImageColorSpace(handle());
      return ColorSpace.of(ownerOf(found), found);
    }
  }

  /** The number of its columns. */
  public int getImageWidth() {
    try (Lifetime use = use()) {
      return GetImageWidth(handle());
    }
  }

  /** The number of its rows. */
  public int getImageHeight() {
    try (Lifetime use = use()) {
      return GetImageHeight(handle());
    }
  }

  /** How components are scaled; null when they are not. */
  public Obj getDecodeArray() {
    try (Lifetime use = use()) {
      long found = GetDecodeArray(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** How many bits a component of a pixel has. */
  public int getBitsPerComponent() {
    try (Lifetime use = use()) {
      return GetBitsPerComponent(handle());
    }
  }

  /** How many components a pixel has. */
  public int getComponentNum() {
    try (Lifetime use = use()) {
      return GetComponentNum(handle());
    }
  }

  /** Whether it is a stencil that the current colour goes through. */
  public boolean isImageMask() {
    try (Lifetime use = use()) {
      return IsImageMask(handle());
    }
  }

  /** Whether it is to be smoothed when it is enlarged. */
  public boolean isImageInterpolate() {
    try (Lifetime use = use()) {
      return IsImageInterpolate(handle());
    }
  }

  /** A stencil, or the array of a colour key. */
  public Obj getMask() {
    try (Lifetime use = use()) {
      long found = GetMask(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** What its colours are to keep: a number of {@link GState}. */
  public int getImageRenderingIntent() {
    try (Lifetime use = use()) {
      return GetImageRenderingIntent(handle());
    }
  }

  /** The text of a run. */
  public String getTextString() {
    try (Lifetime use = use()) {
      return GetTextString(handle());
    }
  }

  /** The codes of a run of text, as the document has them. */
  public byte[] getTextData() {
    try (Lifetime use = use()) {
      return GetTextData(handle());
    }
  }

  /** Where the run begins. */
  public Matrix2D getTextMatrix() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetTextMatrix(handle()));
    }
  }

  /** Whether the run has a place of its own. */
  public boolean hasTextMatrix() {
    try (Lifetime use = use()) {
      return HasTextMatrix(handle());
    }
  }

  /** How long the run is. */
  public double getTextLength() {
    try (Lifetime use = use()) {
      return GetTextLength(handle());
    }
  }

  /** How far the run is moved back in front, in thousandths of the font size. */
  public double getPosAdjustment() {
    try (Lifetime use = use()) {
      return GetPosAdjustment(handle());
    }
  }

  /** The characters of a run of text. */
  public List<CharData> getChars() {
    try (Lifetime use = use()) {
      List<CharData> chars = new ArrayList<>();
      LumosaIterator.ofRecords(use, GetCharIterator(handle()), CharData::of).forEachRemaining(chars::add);
      return chars;
    }
  }

  /** Changes the codes of a run. */
  public void setTextData(byte[] data) {
    requireNonNull(data);
    try (Lifetime use = use()) {
      SetTextData(handle(), data);
    }
  }

  /** Measures the run again after its data were changed. */
  public void updateTextMetrics() {
    try (Lifetime use = use()) {
      UpdateTextMetrics(handle());
    }
  }

  /** Changes where the run begins. */
  public void setTextMatrix(Matrix2D matrix) {
    try (Lifetime use = use(); Record matrixRecord = matrix.record()) {
      SetTextMatrix(handle(), matrixRecord.handle());
    }
  }

  /** Changes where the run begins. */
  public void setTextMatrix(double a, double b, double c, double d, double h, double v) {
    try (Lifetime use = use()) {
      SetTextMatrix(handle(), a, b, c, d, h, v);
    }
  }

  /** Changes how far the run is moved back. */
  public void setPosAdjustment(double adjustment) {
    try (Lifetime use = use()) {
      SetPosAdjustment(handle(), adjustment);
    }
  }

  /** How far a new line is from the start of the one before: x and y. */
  public double[] getNewTextLineOffset() {
    try (Lifetime use = use()) {
      return GetNewTextLineOffset(handle());
    }
  }

  /** Changes that. */
  public void setNewTextLineOffset(double x, double y) {
    try (Lifetime use = use()) {
      SetNewTextLineOffset(handle(), x, y);
    }
  }

  /** The name of marked content. */
  public Obj getMCTag() {
    try (Lifetime use = use()) {
      long found = GetMCTag(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** The properties of marked content; null when it has none. */
  public Obj getMCPropertyDict() {
    try (Lifetime use = use()) {
      long found = GetMCPropertyDict(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  private static native int GetType(long element);
  private static native long GetGState(long element);
  private static native long GetCTM(long element);
  private static native long GetBBox(long element);
  private static native boolean IsOCVisible(long element);
  private static native int GetStructMCID(long element);
  private static native long GetParentStructElement(long element);
  private static native byte[] GetPathTypes(long element);
  private static native double[] GetPathPoints(long element);
  private static native void SetPathTypes(long element, byte[] types);
  private static native void SetPathPoints(long element, double[] points);
  private static native boolean IsClippingPath(long element);
  private static native boolean IsStroked(long element);
  private static native boolean IsFilled(long element);
  private static native boolean IsWindingFill(long element);
  private static native boolean IsClipWindingFill(long element);
  private static native void SetPathClip(long element, boolean clip);
  private static native void SetPathStroke(long element, boolean stroke);
  private static native void SetPathFill(long element, boolean fill);
  private static native void SetWindingFill(long element, boolean winding);
  private static native void SetClipWindingFill(long element, boolean winding);
  private static native long GetXObject(long element);
  private static native long GetShading(long element);
  private static native long GetImageData(long element);
  private static native int GetImageDataSize(long element);
  private static native long GetImageColorSpace(long element);
  private static native int GetImageWidth(long element);
  private static native int GetImageHeight(long element);
  private static native long GetDecodeArray(long element);
  private static native int GetBitsPerComponent(long element);
  private static native int GetComponentNum(long element);
  private static native boolean IsImageMask(long element);
  private static native boolean IsImageInterpolate(long element);
  private static native long GetMask(long element);
  private static native int GetImageRenderingIntent(long element);
  private static native String GetTextString(long element);
  private static native byte[] GetTextData(long element);
  private static native long GetTextMatrix(long element);
  private static native boolean HasTextMatrix(long element);
  private static native double GetTextLength(long element);
  private static native double GetPosAdjustment(long element);
  private static native long GetCharIterator(long element);
  private static native void SetTextData(long element, byte[] data);
  private static native void UpdateTextMetrics(long element);
  private static native void SetTextMatrix(long element, long matrix);
  private static native void SetTextMatrix(long element, double a, double b, double c, double d, double h, double v);
  private static native void SetPosAdjustment(long element, double adjustment);
  private static native double[] GetNewTextLineOffset(long element);
  private static native void SetNewTextLineOffset(long element, double x, double y);
  private static native long GetMCTag(long element);
  private static native long GetMCPropertyDict(long element);
}
