package com.kavello.pdf;

import com.kavello.common.Library;
import com.kavello.common.Lifetime;
import com.kavello.sdf.Doc;

/**
 * Makes documents smaller. The next full save has the result, best with {@link com.kavello.sdf.SDFDoc#REMOVE_UNUSED}.
 */
public final class Optimizer {
  static {
    Library.load();
  }

  /** Stores images that are changed as they were; JPEG 2000 becomes JPEG. */
  public static final int RETAIN = 0;

  public static final int FLATE = 1;
  public static final int JPEG = 2;
  public static final int JPEG_2000 = 3;
  public static final int NONE = 4;

  /** Alike letters become equal: digits may be taken for others, so check the result. */
  public static final int MONO_JBIG2 = 0;

  public static final int MONO_FLATE = 1;
  public static final int MONO_NONE = 2;
  public static final int MONO_CCITT = 3;

  private Optimizer() {}

  /** What happens to images with colours or with shades of grey. */
  public static final class Images {
    /** How those are stored that are changed: {@link #RETAIN} and so on. */
    public int compression = RETAIN;

    /** The quality of JPEG, from 0 to 10. */
    public int quality = 5;

    /** Whether images with more dots per inch than the first number get the second. */
    public boolean downsample = true;

    public double maxDPI = 225;
    public double resampleDPI = 150;

    /** Whether the others are compressed anew, too, unless their compression is retained. */
    public boolean forceRecompress;

    /** Whether an image is replaced by a larger one, too. */
    public boolean forceReplace;
  }

  /** The same of images with one bit a pixel. */
  public static final class MonoImages {
    /** {@link #MONO_CCITT} and so on. */
    public int compression = MONO_CCITT;

    /** For {@link #MONO_JBIG2}: how much letters must be alike to become equal, from 0.4 to 0.9. */
    public double jbig2Threshold = 0.85;

    public boolean downsample = true;
    public double maxDPI = 450;
    public double resampleDPI = 300;
    public boolean forceRecompress;
    public boolean forceReplace;
  }

  /** Makes equal streams one, compresses all well, scales images down, and removes what no page uses. */
  public static void optimize(Doc doc) {
    optimize(doc, new Images(), new Images(), new MonoImages(), false, false, true);
  }

  /**
   * The same with settings. Embedded fonts can keep only the letters in use, and others can be embedded with these.
   * Entries of the catalog, of pages and of forms can go that the standard doesn't know.
   */
  public static void optimize(Doc doc, Images color, Images gray, MonoImages mono, boolean subsetFonts,
      boolean embedFonts, boolean removeCustom) {
    try (Lifetime use = doc.use()) {
      Optimize(doc.handle(), color.compression, color.downsample, color.quality, color.maxDPI, color.resampleDPI,
          color.forceRecompress, color.forceReplace, gray.compression, gray.downsample, gray.quality, gray.maxDPI,
          gray.resampleDPI, gray.forceRecompress, gray.forceReplace, mono.compression, mono.downsample, mono.maxDPI,
          mono.resampleDPI, mono.forceRecompress, mono.forceReplace, subsetFonts, embedFonts, removeCustom,
          mono.jbig2Threshold);
    }
  }

  private static native void Optimize(long doc, int colorCompression, boolean colorDownsample, int colorQuality,
      double colorMaxDPI, double colorResampleDPI, boolean colorForceRecompress, boolean colorForceReplace,
      int grayCompression, boolean grayDownsample, int grayQuality, double grayMaxDPI, double grayResampleDPI,
      boolean grayForceRecompress, boolean grayForceReplace, int monoCompression, boolean monoDownsample,
      double monoMaxDPI, double monoResampleDPI, boolean monoForceRecompress, boolean monoForceReplace,
      boolean subsetFonts, boolean embedFonts, boolean removeCustom, double jbig2Threshold);
}
