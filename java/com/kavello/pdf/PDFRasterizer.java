package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.filters.Filter;
import com.kavello.pdf.ocg.Context;

/** Draws pages into arrays of the caller. It keeps its settings from page to page. */
public final class PDFRasterizer extends NativeObject implements AutoCloseable {
  private final long cancelFlag;

  /** Makes a rasterizer. */
  public PDFRasterizer() {
    this(PDFRasterizerCreate(), PDFRasterizerCreateCancelFlag());
  }

  private PDFRasterizer(long handle, long cancelFlag) {
    super(new Lifetime(handle, rasterizer -> Destroy(rasterizer, cancelFlag)), handle);
    this.cancelFlag = cancelFlag;
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** Whether annotations are drawn. */
  public synchronized void setDrawAnnotations(boolean enable) {
    try (Lifetime use = use()) {
      SetDrawAnnotations(handle(), enable);
    }
  }

  /** Tints the form fields that can be filled in. */
  public synchronized void setHighlightFields(boolean highlight) {
    try (Lifetime use = use()) {
      SetHighlightFields(handle(), highlight);
    }
  }

  /** Shows the annotations that are meant for print. */
  public synchronized void setPrintMode(boolean isPrinting) {
    try (Lifetime use = use()) {
      SetPrintMode(handle(), isPrinting);
    }
  }

  /** Which layers show. Until this is called, it is what each document says. */
  public synchronized void setOCGContext(Context context) {
    try (Lifetime use = lifetime().useAnew(); Lifetime contextUse = context.use()) {
      SetOCGContext(handle(), context.handle());
      use.setNeeds(contextUse);
    }
  }

  /**
   * Whether inks are mixed where they are printed over each other: 0 never, 1 always, 2 in PDF/X documents, as at
   * first.
   */
  public synchronized void setOverprint(int mode) {
    try (Lifetime use = use()) {
      SetOverprint(handle(), mode);
    }
  }

  /** Whether edges are smooth. */
  public synchronized void setAntiAliasing(boolean enable) {
    try (Lifetime use = use()) {
      SetAntiAliasing(handle(), enable);
    }
  }

  /** Whether paths are moved to whole pixels. */
  public synchronized void setPathHinting(boolean enable) {
    try (Lifetime use = use()) {
      SetPathHinting(handle(), enable);
    }
  }

  /** Thin lines: as whole pixels; never thinner than a pixel. */
  public synchronized void setThinLineAdjustment(boolean pixelGridFit, boolean strokeAdjust) {
    try (Lifetime use = use()) {
      SetThinLineAdjustment(handle(), pixelGridFit, strokeAdjust);
    }
  }

  /** Makes smooth edges lighter or darker. */
  public synchronized void setGamma(double exponent) {
    try (Lifetime use = use()) {
      SetGamma(handle(), exponent);
    }
  }

  /** Whether images are smoothed when they are scaled, and whether that may take longer. */
  public synchronized void setImageSmoothing(boolean smoothing, boolean highQuality) {
    try (Lifetime use = use()) {
      SetImageSmoothing(handle(), smoothing, highQuality);
    }
  }

  /** Keeps glyphs from page to page, as at first. */
  public synchronized void setCaching(boolean enable) {
    try (Lifetime use = use()) {
      SetCaching(handle(), enable);
    }
  }

  /** Changes the colours of the picture: 0 not at all, 1 inverted, 2 shades of grey, 3 night. */
  public synchronized void setColorPostProcessMode(int mode) {
    try (Lifetime use = use()) {
      SetColorPostProcessMode(handle(), mode);
    }
  }

  /** Lets pictures go from one colour, 0xAARRGGBB, in the place of white to another one in that of black. */
  public synchronized void setColorPostProcessColors(int white, int black) {
    try (Lifetime use = use()) {
      SetColorPostProcessColors(handle(), white, black);
    }
  }

  /** Lets pictures have the colours of the upper edge of another picture: black becomes its left end. */
  public synchronized void setColorPostProcessMapFile(Filter picture) {
    try (Lifetime use = use(); Lifetime pictureUse = picture.use()) {
      SetColorPostProcessMapFile(handle(), picture.handle());
    }
  }

  /** How the colours of the picture are changed. */
  public synchronized int getColorPostProcessMode() {
    try (Lifetime use = use()) {
      return GetColorPostProcessMode(handle());
    }
  }

  /** Draws a page for each of its inks, see {@link PDFDraw#getSeparationBitmaps}. */
  public synchronized Separation[] rasterizeSeparations(Page page, int width, int height, Matrix2D device, Rect clip) {
    try (Lifetime use = use(); Lifetime reading = page.use(); Record matrix = device.record();
         Record part = clip == null ? null : clip.record()) {
      long clipping = part == null ? 0 : part.handle();
      return RasterizeSeparations(handle(), page.handle(), width, height, matrix.handle(), clipping);
    }
  }

  /** Lets another thread end the drawing early; or allows it again. */
  public void setCancel(boolean cancel) {
    try (Lifetime use = lifetime().useAnew()) {
      SetCancel(cancelFlag, cancel);
    }
  }

  /**
   * Draws a page over what the array holds: blue, green, red and opacity in 4 bytes a pixel, or four inks and opacity
   * in 5. Rows are {@code stride} bytes apart, rounded up to a multiple of 4; 0: they follow each other.
   *
   * @param demultiply whether colours are not weighted by their opacity
   * @param device leads from the page to the pixels
   * @param clip the part of the page that is drawn; null for all
   */
  public synchronized void rasterize(Page page, byte[] buffer, int width, int height, int stride, int components,
      boolean demultiply, Matrix2D device, Rect clip) {
    requireNonNull(buffer);
    try (Lifetime use = use(); Lifetime reading = page.use(); Record matrix = device.record();
         Record part = clip == null ? null : clip.record()) {
      long clipping = part == null ? 0 : part.handle();
      RasterizeWithCancel(handle(), page.handle(), buffer, width, height, stride, components, demultiply,
          matrix.handle(), clipping, cancelFlag);
    }
  }

  /** The same on white, with a number a pixel: opacity, red, green and blue from the highest byte to the lowest. */
  public synchronized void rasterize(
      Page page, int[] buffer, int width, int height, boolean demultiply, Matrix2D device, Rect clip) {
    requireNonNull(buffer);
    try (Lifetime use = use(); Lifetime reading = page.use(); Record matrix = device.record();
         Record part = clip == null ? null : clip.record()) {
      long clipping = part == null ? 0 : part.handle();
      RasterizeToIntBuffer(
          handle(), page.handle(), buffer, width, height, demultiply, matrix.handle(), clipping, 0, cancelFlag);
    }
  }

  private static native long PDFRasterizerCreate();
  private static native void Destroy(long rasterizer, long cancelFlag);
  private static native void SetDrawAnnotations(long rasterizer, boolean enable);
  private static native void SetHighlightFields(long rasterizer, boolean highlight);
  private static native void SetPrintMode(long rasterizer, boolean isPrinting);
  private static native void SetOCGContext(long rasterizer, long context);
  private static native void SetOverprint(long rasterizer, int mode);
  private static native void SetAntiAliasing(long rasterizer, boolean enable);
  private static native void SetPathHinting(long rasterizer, boolean enable);
  private static native void SetThinLineAdjustment(long rasterizer, boolean pixelGridFit, boolean strokeAdjust);
  private static native void SetGamma(long rasterizer, double exponent);
  private static native void SetImageSmoothing(long rasterizer, boolean smoothing, boolean highQuality);
  private static native void SetCaching(long rasterizer, boolean enable);
  private static native void SetColorPostProcessMode(long rasterizer, int mode);
  private static native int GetColorPostProcessMode(long rasterizer);
  private static native void SetColorPostProcessColors(long rasterizer, int white, int black);
  private static native void SetColorPostProcessMapFile(long rasterizer, long picture);
  private static native Separation[] RasterizeSeparations(
      long rasterizer, long page, int width, int height, long device, long clip);
  private static native long PDFRasterizerCreateCancelFlag();
  private static native void SetCancel(long cancelFlag, boolean cancel);
  private static native void Rasterize(long rasterizer, long page, byte[] buffer, int width, int height, int stride,
      int components, boolean demultiply, long device, long clip);
  private static native void RasterizeWithCancel(long rasterizer, long page, byte[] buffer, int width, int height,
      int stride, int components, boolean demultiply, long device, long clip, long cancelFlag);
  private static native void RasterizeToIntBuffer(long rasterizer, long page, int[] buffer, int width, int height,
      boolean demultiply, long device, long clip, long unused, long cancelFlag);
}
