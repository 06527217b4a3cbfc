package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.filters.Filter;
import com.kavello.filters.FilterReader;
import com.kavello.filters.FilterWriter;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;
import java.awt.image.BufferedImage;

/**
 * An image of a document: its pixels, made from samples and files, and exported.
 *
 * <p>Hints, which may be null, tell how the pixels are stored: an array such as [/JPEG /Quality 80], /Flate or /JBIG2.
 */
public final class Image extends ObjectView {
  /** Data that are encoded already and stay as they are. Nothing is checked. */
  public static final int INPUT_NONE = 0;
  public static final int INPUT_JPEG = 1;
  public static final int INPUT_JPEG2000 = 2;
  public static final int INPUT_FLATE = 3;

  /** One-dimensional. */
  public static final int INPUT_FAX_GROUP3 = 4;
  public static final int INPUT_FAX_GROUP4 = 5;
  public static final int INPUT_ASCII_HEX = 6;
  public static final int EXPORT_PNG = 0;
  public static final int EXPORT_TIFF = 1;
  public static final int EXPORT_JPEG = 2;

  private Image(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Image of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Image(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Image(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Reads an image file of any usual format. */
  public static Image create(Doc doc, String path, Obj hints) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use(); Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse, Create(doc.handle(), path, handleOf(hints)));
    }
  }

  /** The same with the bytes of a file. */
  public static Image create(Doc doc, byte[] file, Obj hints) {
    requireNonNull(file);
    try (Lifetime docUse = doc.use(); Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse, Create(doc.handle(), file, handleOf(hints)));
    }
  }

  /** The same with a file that a filter reads; it is taken over. */
  public static Image create(Doc doc, Filter file, Obj hints) {
    try (Lifetime docUse = doc.use(); Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse, Create(doc.handle(), file.handOver(), handleOf(hints)));
    }
  }

  /** Makes an image of samples, row by row from the top, each row in whole bytes. */
  public static Image create(
      Doc doc, byte[] samples, int width, int height, int bitsPerComponent, ColorSpace space, Obj hints) {
    requireNonNull(samples);
    try (Lifetime docUse = doc.use(); Lifetime spaceUse = space.use();
         Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(
          docUse, Create(doc.handle(), samples, width, height, bitsPerComponent, space.handle(), handleOf(hints)));
    }
  }

  /** The same with samples that a reader delivers. */
  public static Image create(
      Doc doc, FilterReader samples, int width, int height, int bitsPerComponent, ColorSpace space, Obj hints) {
    try (Lifetime docUse = doc.use(); Lifetime samplesUse = samples.use(); Lifetime spaceUse = space.use();
         Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse,
          Create(doc.handle(), samples.handle(), width, height, bitsPerComponent, space.handle(), handleOf(hints)));
    }
  }

  /** Makes a stencil, one bit a pixel: 0 paints. */
  public static Image createImageMask(Doc doc, byte[] samples, int width, int height, Obj hints) {
    requireNonNull(samples);
    try (Lifetime docUse = doc.use(); Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse, CreateImageMask(doc.handle(), samples, width, height, handleOf(hints)));
    }
  }

  /** The same with samples that a reader delivers. */
  public static Image createImageMask(Doc doc, FilterReader samples, int width, int height, Obj hints) {
    try (Lifetime docUse = doc.use(); Lifetime samplesUse = samples.use();
         Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse, CreateImageMask(doc.handle(), samples.handle(), width, height, handleOf(hints)));
    }
  }

  /** Makes a mask that tells how opaque each pixel of another image is. */
  public static Image createSoftMask(Doc doc, byte[] samples, int width, int height, int bitsPerComponent, Obj hints) {
    requireNonNull(samples);
    try (Lifetime docUse = doc.use(); Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(docUse, CreateSoftMask(doc.handle(), samples, width, height, bitsPerComponent, handleOf(hints)));
    }
  }

  /** The same with samples that a reader delivers. */
  public static Image createSoftMask(
      Doc doc, FilterReader samples, int width, int height, int bitsPerComponent, Obj hints) {
    try (Lifetime docUse = doc.use(); Lifetime samplesUse = samples.use();
         Lifetime hintsUse = hints == null ? null : hints.use()) {
      return Image.of(
          docUse, CreateSoftMask(doc.handle(), samples.handle(), width, height, bitsPerComponent, handleOf(hints)));
    }
  }

  /** Takes data as they are: {@link #INPUT_JPEG} and so on. */
  public static Image createDirect(
      Doc doc, byte[] data, int width, int height, int bitsPerComponent, ColorSpace space, int format) {
    requireNonNull(data);
    try (Lifetime docUse = doc.use(); Lifetime spaceUse = space.use()) {
      return Image.of(docUse, Create(doc.handle(), data, width, height, bitsPerComponent, space.handle(), format));
    }
  }

  /** The same with data that a reader delivers. */
  public static Image createDirect(
      Doc doc, FilterReader data, int width, int height, int bitsPerComponent, ColorSpace space, int format) {
    try (Lifetime docUse = doc.use(); Lifetime dataUse = data.use(); Lifetime spaceUse = space.use()) {
      return Image.of(
          docUse, Create(doc.handle(), data.handle(), width, height, bitsPerComponent, space.handle(), format));
    }
  }

  /** False for an object that is none. */
  public boolean isValid() {
    try (Lifetime use = use()) {
      return IsValid(handle());
    }
  }

  /** The samples. */
  public Filter getImageData() {
    try (Lifetime use = use()) {
      return Filter.of(GetImageData(handle()), lifetime());
    }
  }

  /** How many bytes these are. */
  public int getImageDataSize() {
    try (Lifetime use = use()) {
      return GetImageDataSize(handle());
    }
  }

  /** What the components of a pixel mean; null for a stencil. */
  public ColorSpace getImageColorSpace() {
    try (Lifetime use = use()) {
      return ColorSpace.of(lifetime(), GetImageColorSpace(handle()));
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
      return Obj.of(lifetime(), GetDecodeArray(handle()));
    }
  }

  /** How many bits a component has. */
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

  /** What its colours are to keep: 0 absolute, 1 relative, 2 saturation, 3 perceptual. */
  public int getImageRenderingIntent() {
    try (Lifetime use = use()) {
      return GetImageRenderingIntent(handle());
    }
  }

  /** The stencil that hides parts of it, or the colours that do; null for none. */
  public Obj getMask() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetMask(handle()));
    }
  }

  /** Lets a stencil hide parts of it. */
  public void setMask(Image stencil) {
    try (Lifetime use = use(); Lifetime stencilUse = stencil.use()) {
      SetMask(handle(), stencil.handle());
    }
  }

  /** Lets colours hide: an array with the least and greatest value of each component. */
  public void setMask(Obj colorKey) {
    try (Lifetime use = use(); Lifetime colorKeyUse = colorKey.use()) {
      SetMaskObj(handle(), colorKey.handle());
    }
  }

  /** The image that tells how opaque each pixel is; null for none. */
  public Obj getSoftMask() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetSoftMask(handle()));
    }
  }

  /** Sets the image that tells how opaque each pixel is. */
  public void setSoftMask(Image softMask) {
    try (Lifetime use = use(); Lifetime softMaskUse = softMask.use()) {
      SetSoftMask(handle(), softMask.handle());
    }
  }

  /**
   * Writes it in the format that suits it best: {@link #EXPORT_PNG} and so on. The path gets its extension; -1 when the
   * file can't be put there.
   */
  public int export(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      return Export(handle(), path);
    }
  }

  /** The same into a writer. */
  public int export(FilterWriter writer) {
    try (Lifetime use = use(); Lifetime writerUse = writer.use()) {
      return Export(handle(), writer.handle());
    }
  }

  /** Writes a TIFF file. */
  public void exportAsTiff(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      ExportAsTiff(handle(), path);
    }
  }

  /** The same into a writer. */
  public void exportAsTiff(FilterWriter writer) {
    try (Lifetime use = use(); Lifetime writerUse = writer.use()) {
      ExportAsTiff(handle(), writer.handle());
    }
  }

  /** Writes a PNG file. */
  public void exportAsPng(String path) {
    requireNonNull(path);
    try (Lifetime use = use()) {
      ExportAsPng(handle(), path);
    }
  }

  /** The same into a writer. */
  public void exportAsPng(FilterWriter writer) {
    try (Lifetime use = use(); Lifetime writerUse = writer.use()) {
      ExportAsPng(handle(), writer.handle());
    }
  }

  /** Makes an image of a picture. */
  public static Image create(Doc doc, BufferedImage picture) {
    int width = picture.getWidth();
    int height = picture.getHeight();
    int[] pixels = picture.getRGB(0, 0, width, height, null, 0, width);
    try (Lifetime docUse = doc.use()) {
      return of(docUse, Create(doc.handle(), pixels, width, height));
    }
  }

  /** The image as a PNG file. */
  public byte[] getBitmap() {
    try (Lifetime use = use()) {
      return GetBitmap(handle());
    }
  }

  /** The image as a picture. */
  public BufferedImage getPicture() {
    try (Lifetime use = use()) {
      int[] pixels = GetRawImageData(handle()); // and behind them the width and the height
      int width = pixels[pixels.length - 2];
      int height = pixels[pixels.length - 1];
      BufferedImage picture = new BufferedImage(width, height, BufferedImage.TYPE_INT_ARGB);
      picture.setRGB(0, 0, width, height, pixels, 0, width);
      return picture;
    }
  }

  private static native long Create(long doc, String path, long hints);
  private static native long Create(long doc, byte[] file, long hints);
  private static native long Create(long doc, long file, long hints);
  private static native long Create(
      long doc, byte[] samples, int width, int height, int bitsPerComponent, long space, long hints);
  private static native long Create(
      long doc, long samples, int width, int height, int bitsPerComponent, long space, long hints);
  private static native long CreateImageMask(long doc, byte[] samples, int width, int height, long hints);
  private static native long CreateImageMask(long doc, long samples, int width, int height, long hints);
  private static native long CreateSoftMask(
      long doc, byte[] samples, int width, int height, int bitsPerComponent, long hints);
  private static native long CreateSoftMask(
      long doc, long samples, int width, int height, int bitsPerComponent, long hints);
  private static native long Create(
      long doc, byte[] data, int width, int height, int bitsPerComponent, long space, int format);
  private static native long Create(
      long doc, long data, int width, int height, int bitsPerComponent, long space, int format);
  private static native boolean IsValid(long image);
  private static native long GetImageData(long image);
  private static native int GetImageDataSize(long image);
  private static native long GetImageColorSpace(long image);
  private static native int GetImageWidth(long image);
  private static native int GetImageHeight(long image);
  private static native long GetDecodeArray(long image);
  private static native int GetBitsPerComponent(long image);
  private static native int GetComponentNum(long image);
  private static native boolean IsImageMask(long image);
  private static native boolean IsImageInterpolate(long image);
  private static native int GetImageRenderingIntent(long image);
  private static native long GetMask(long image);
  private static native void SetMask(long image, long stencil);
  private static native void SetMaskObj(long image, long colorKey);
  private static native long GetSoftMask(long image);
  private static native void SetSoftMask(long image, long softMask);
  private static native int Export(long image, String path);
  private static native int Export(long image, long writer);
  private static native void ExportAsTiff(long image, String path);
  private static native void ExportAsTiff(long image, long writer);
  private static native void ExportAsPng(long image, String path);
  private static native void ExportAsPng(long image, long writer);
  private static native long Create(long doc, int[] pixels, int width, int height);
  private static native byte[] GetBitmap(long image);
  private static native int[] GetRawImageData(long image);
}
