package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.filters.Filter;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;
import com.kavello.sdf.ObjectView;
import java.util.Set;

/** What the numbers of a colour mean. */
public final class ColorSpace extends ObjectView {
  public static final int DEVICE_GRAY = 0;
  public static final int DEVICE_RGB = 1;
  public static final int DEVICE_CMYK = 2;
  public static final int CAL_GRAY = 3;
  public static final int CAL_RGB = 4;
  public static final int LAB = 5;
  public static final int ICC = 6;
  public static final int INDEXED = 7;
  public static final int PATTERN = 8;
  public static final int SEPARATION = 9;
  public static final int DEVICE_N = 10;

  /** No colour space. */
  public static final int NULL = 11;

  private ColorSpace(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static ColorSpace of(Lifetime owner, long handle) {
    if (handle == 0) return null;
    return new ColorSpace(Standard.HANDLES.contains(handle) ? Lifetime.LIBRARY : owner, handle);
  }

  /** Those that the library has for all documents. */
  private static final class Standard {
    static final Set<Long> HANDLES =
        Set.of(CreateDeviceGrayL(), CreateDeviceRGBL(), CreateDeviceCMYKL(), CreatePatternL());
  }

  /** Takes an object of a document for one. */
  public ColorSpace(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Puts an ICC profile into a document. */
  public static ColorSpace createICC(Doc doc, String path) {
    requireNonNull(path);
    try (Lifetime docUse = doc.use()) {
      return ColorSpace.of(docUse, CreateICCFromFile(doc.handle(), path));
    }
  }

  /** The same with a profile that a filter reads; it is taken over. */
  public static ColorSpace createICC(Doc doc, Filter profile) {
    try (Lifetime docUse = doc.use()) {
      return ColorSpace.of(docUse, CreateICCFromFilter(doc.handle(), profile.handOver()));
    }
  }

  /** The same with the bytes of a profile. */
  public static ColorSpace createICC(Doc doc, byte[] profile) {
    requireNonNull(profile);
    try (Lifetime docUse = doc.use()) {
      return ColorSpace.of(docUse, CreateICCFromBuffer(doc.handle(), profile));
    }
  }

  /** The colour space that an object of a document stands for: a name, an array or the stream of a profile. */
  public static ColorSpace create(Obj object) {
    try (Lifetime objectUse = object.use()) {
      return ColorSpace.of(objectUse, ColorSpaceCreate(object.handle()));
    }
  }

  /** The kind of colour space that an object stands for, without making one; {@link #NULL} for null. */
  public static int getType(Obj object) {
    try (Lifetime objectUse = object == null ? null : object.use()) {
      return GetTypeStatic(handleOf(object));
    }
  }

  /** How many components such an object of this kind has. It may be null where the kind alone tells. */
  public static int getComponentNum(int type, Obj object) {
    try (Lifetime objectUse = object == null ? null : object.use()) {
      return GetComponentNum(type, handleOf(object));
    }
  }

  /** The kind of colour space: {@link #DEVICE_GRAY} and so on. */
  public int getType() {
    try (Lifetime use = use()) {
      return GetType(handle());
    }
  }

  /** How many components its colours have. */
  public int getComponentNum() {
    try (Lifetime use = use()) {
      return GetComponentNum(handle());
    }
  }

  /** The colour that painting begins with. */
  public ColorPt initColor() {
    try (Lifetime use = use(); Record color = new ColorPt().record()) {
      InitColor(handle(), color.handle());
      return ColorPt.read(color);
    }
  }

  /** Fills the arrays with the least value of each component, and with the greatest one less that. */
  public void initComponentRanges(double[] low, double[] range) {
    requireNonNull(low);
    requireNonNull(range);
    try (Lifetime use = use()) {
      InitComponentRanges(handle(), low, range);
    }
  }

  /** The same colour in shades of grey, from 0 to 1. */
  public ColorPt convert2Gray(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      return ColorPt.take(Convert2Gray(handle(), colorRecord.handle()));
    }
  }

  /** The same colour in red, green and blue, from 0 to 1. */
  public ColorPt convert2RGB(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      return ColorPt.take(Convert2RGB(handle(), colorRecord.handle()));
    }
  }

  /** The same colour in cyan, magenta, yellow and black, from 0 to 1. */
  public ColorPt convert2CMYK(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      return ColorPt.take(Convert2CMYK(handle(), colorRecord.handle()));
    }
  }

  /** The space that shows the colours where this one can't be used; null when there is none. */
  public ColorSpace getAlternateColorSpace() {
    try (Lifetime use = use()) {
      return ColorSpace.of(lifetime(), GetAlternateColorSpace(handle()));
    }
  }

  /** The space that an Indexed or Pattern space stands on; null for others. */
  public ColorSpace getBaseColorSpace() {
    try (Lifetime use = use()) {
      return ColorSpace.of(lifetime(), GetBaseColorSpace(handle()));
    }
  }

  /** Of Indexed spaces: for each index from 0 to the highest, one byte a component of the base space. */
  public byte[] getLookupTable() {
    try (Lifetime use = use()) {
      return GetLookupTable(handle());
    }
  }

  /** The colour of an index. */
  public ColorPt getBaseColor(int index) {
    try (Lifetime use = use()) {
      return ColorPt.take(GetBaseColor(handle(), index));
    }
  }

  /** Of Separation spaces: what makes colours of the other space. */
  public Function getTintFunction() {
    try (Lifetime use = use()) {
      return Function.of(GetTintFunction(handle()), lifetime());
    }
  }

  /** Of Separation spaces: whether all inks are meant. */
  public boolean isAll() {
    try (Lifetime use = use()) {
      return IsAll(handle());
    }
  }

  /** Of Separation and DeviceN spaces: whether nothing is printed. */
  public boolean isNone() {
    try (Lifetime use = use()) {
      return IsNone(handle());
    }
  }

  /** Shades of grey: one component. */
  public static ColorSpace createDeviceGray() {
    return of(Lifetime.LIBRARY, CreateDeviceGrayL());
  }

  /** Red, green and blue. */
  public static ColorSpace createDeviceRGB() {
    return of(Lifetime.LIBRARY, CreateDeviceRGBL());
  }

  /** Cyan, magenta, yellow and black ink. */
  public static ColorSpace createDeviceCMYK() {
    return of(Lifetime.LIBRARY, CreateDeviceCMYKL());
  }

  /** Patterns in the place of colours. */
  public static ColorSpace createPattern() {
    return of(Lifetime.LIBRARY, CreatePatternL());
  }

  private static native long CreateICCFromFile(long doc, String path);
  private static native long CreateICCFromFilter(long doc, long profile);
  private static native long CreateICCFromBuffer(long doc, byte[] profile);
  private static native long ColorSpaceCreate(long object);
  private static native int GetTypeStatic(long object);
  private static native int GetComponentNum(int type, long object);
  private static native int GetType(long space);
  private static native int GetComponentNum(long space);
  private static native void InitColor(long space, long color);
  private static native void InitComponentRanges(long space, double[] low, double[] range);
  private static native long Convert2Gray(long space, long color);
  private static native long Convert2RGB(long space, long color);
  private static native long Convert2CMYK(long space, long color);
  private static native long GetAlternateColorSpace(long space);
  private static native long GetBaseColorSpace(long space);
  private static native byte[] GetLookupTable(long space);
  private static native long GetBaseColor(long space, int index);
  private static native long GetTintFunction(long space);
  private static native boolean IsAll(long space);
  private static native boolean IsNone(long space);
  private static native long CreateDeviceGrayL();
  private static native long CreateDeviceRGBL();
  private static native long CreateDeviceCMYKL();
  private static native long CreatePatternL();
}
