package com.kavello.pdf;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Matrix2D;
import com.kavello.common.NativeObject;
import com.kavello.common.Record;
import com.kavello.sdf.Obj;

/**
 * How an element is painted. It can be used as long as its element; with a builder, what is set also holds for the
 * elements that follow.
 */
public final class GState extends NativeObject {
  public static final int TRANSFORM = 0;
  public static final int RENDERING_INTENT = 1;
  public static final int STROKE_COLOR_SPACE = 2;
  public static final int STROKE_COLOR = 3;
  public static final int FILL_COLOR_SPACE = 4;
  public static final int FILL_COLOR = 5;
  public static final int LINE_WIDTH = 6;
  public static final int LINE_CAP = 7;
  public static final int LINE_JOIN = 8;
  public static final int FLATNESS = 9;
  public static final int MITER_LIMIT = 10;
  public static final int DASH_PATTERN = 11;
  public static final int TYPE3_GLYPH_METRICS = 12;
  public static final int CHAR_SPACING = 13;
  public static final int WORD_SPACING = 14;
  public static final int HORIZONTAL_SCALE = 15;
  public static final int LEADING = 16;

  /** With its size. */
  public static final int FONT = 17;
  public static final int TEXT_RENDER_MODE = 19;
  public static final int TEXT_RISE = 20;
  public static final int TEXT_KNOCKOUT = 21;
  public static final int TEXT_POS_ADJUSTMENT = 22;
  public static final int BLEND_MODE = 23;
  public static final int FILL_OPACITY = 24;
  public static final int STROKE_OPACITY = 25;
  public static final int AIS_FLAG = 26;
  public static final int SOFT_MASK = 27;
  public static final int SMOOTHNESS_TOLERANCE = 28;
  public static final int AUTO_STROKE_ADJUST = 29;
  public static final int STROKE_OVERPRINT = 30;
  public static final int FILL_OVERPRINT = 31;
  public static final int OVERPRINT_MODE = 32;
  public static final int TRANSFER_FUNCT = 33;
  public static final int BLACK_GEN_FUNCT = 34;
  public static final int UCR_FUNCT = 35;
  public static final int HALFTONE = 36;
  public static final int BUTT_CAP = 0;
  public static final int ROUND_CAP = 1;
  public static final int SQUARE_CAP = 2;
  public static final int MITER_JOIN = 0;
  public static final int ROUND_JOIN = 1;
  public static final int BEVEL_JOIN = 2;
  public static final int TEXT_FILL = 0;
  public static final int TEXT_STROKE = 1;
  public static final int TEXT_FILL_STROKE = 2;
  public static final int TEXT_INVISIBLE = 3;

  /** These four add the text to the clip. */
  public static final int TEXT_FILL_CLIP = 4;
  public static final int TEXT_STROKE_CLIP = 5;
  public static final int TEXT_FILL_STROKE_CLIP = 6;
  public static final int TEXT_CLIP = 7;
  public static final int BLEND_COMPATIBLE = 0;
  public static final int BLEND_NORMAL = 1;
  public static final int BLEND_MULTIPLY = 2;
  public static final int BLEND_SCREEN = 3;
  public static final int BLEND_DIFFERENCE = 4;
  public static final int BLEND_DARKEN = 5;
  public static final int BLEND_LIGHTEN = 6;
  public static final int BLEND_COLOR_DODGE = 7;
  public static final int BLEND_COLOR_BURN = 8;
  public static final int BLEND_EXCLUSION = 9;
  public static final int BLEND_HARD_LIGHT = 10;
  public static final int BLEND_OVERLAY = 11;
  public static final int BLEND_SOFT_LIGHT = 12;
  public static final int BLEND_LUMINOSITY = 13;
  public static final int BLEND_HUE = 14;
  public static final int BLEND_SATURATION = 15;
  public static final int BLEND_COLOR = 16;
  public static final int ABSOLUTE_COLORIMETRIC = 0;
  public static final int RELATIVE_COLORIMETRIC = 1;
  public static final int SATURATION_INTENT = 2;
  public static final int PERCEPTUAL_INTENT = 3;
  public static final int UNKNOWN_INTENT = 4;

  private final NativeObject owner; // an element, or a form field

  GState(NativeObject owner, long handle) {
    super(lifetimeOf(owner), handle);
    this.owner = owner;
  }

  /** For the classes of the library: begins a call, and throws when the element can't be used any more. */
  @Override
  public Lifetime use() {
    return owner.use();
  }

  private Lifetime ownerOf(long object) {
    return owner instanceof Element ? ((Element) owner).ownerOf(object) : lifetimeOfDocument();
  }

  /** From the coordinates of the element to those of the page. */
  public Matrix2D getTransform() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetTransform(handle()));
    }
  }

  /** Changes that. */
  public void setTransform(Matrix2D transform) {
    try (Lifetime use = use(); Record transformRecord = transform.record()) {
      SetTransform(handle(), transformRecord.handle());
    }
  }

  /** Changes that. */
  public void setTransform(double a, double b, double c, double d, double h, double v) {
    try (Lifetime use = use()) {
      SetTransform(handle(), a, b, c, d, h, v);
    }
  }

  /** Lets this matrix be applied first. */
  public void concat(Matrix2D matrix) {
    try (Lifetime use = use(); Record matrixRecord = matrix.record()) {
      Concat(handle(), matrixRecord.handle());
    }
  }

  /** Lets this matrix be applied first. */
  public void concat(double a, double b, double c, double d, double h, double v) {
    try (Lifetime use = use()) {
      Concat(handle(), a, b, c, d, h, v);
    }
  }

  /** What the colour of lines means. */
  public ColorSpace getStrokeColorSpace() {
    try (Lifetime use = use()) {
      long found = GetStrokeColorSpace(handle());
      return ColorSpace.of(ownerOf(found), found);
    }
  }

  /** What the colour of areas means. */
  public ColorSpace getFillColorSpace() {
    try (Lifetime use = use()) {
      long found = GetFillColorSpace(handle());
      return ColorSpace.of(ownerOf(found), found);
    }
  }

  /** The colour of lines. */
  public ColorPt getStrokeColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetStrokeColor(handle()));
    }
  }

  /** The colour of areas. */
  public ColorPt getFillColor() {
    try (Lifetime use = use()) {
      return ColorPt.take(GetFillColor(handle()));
    }
  }

  /** The pattern of lines. */
  public PatternColor getStrokePattern() {
    try (Lifetime use = use()) {
      long found = GetStrokePattern(handle());
      return PatternColor.of(ownerOf(found), found);
    }
  }

  /** The pattern of areas. */
  public PatternColor getFillPattern() {
    try (Lifetime use = use()) {
      long found = GetFillPattern(handle());
      return PatternColor.of(ownerOf(found), found);
    }
  }

  /** Changes what the colour of lines means. */
  public void setStrokeColorSpace(ColorSpace space) {
    try (Lifetime use = use(); Lifetime spaceUse = space.use()) {
      use.addNeed(spaceUse);
      SetStrokeColorSpace(handle(), space.handle());
    }
  }

  /** Changes what the colour of areas means. */
  public void setFillColorSpace(ColorSpace space) {
    try (Lifetime use = use(); Lifetime spaceUse = space.use()) {
      use.addNeed(spaceUse);
      SetFillColorSpace(handle(), space.handle());
    }
  }

  /** Changes the colour of lines. */
  public void setStrokeColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetStrokeColorPt(handle(), colorRecord.handle());
    }
  }

  /** Changes the colour of areas. */
  public void setFillColor(ColorPt color) {
    try (Lifetime use = use(); Record colorRecord = color.record()) {
      SetFillColorPt(handle(), colorRecord.handle());
    }
  }

  /** Draws lines with a pattern. */
  public void setStrokeColor(PatternColor pattern) {
    try (Lifetime use = use(); Lifetime patternUse = pattern.use()) {
      use.addNeed(patternUse);
      SetStrokeColor(handle(), pattern.handle());
    }
  }

  /** Fills areas with a pattern. */
  public void setFillColor(PatternColor pattern) {
    try (Lifetime use = use(); Lifetime patternUse = pattern.use()) {
      use.addNeed(patternUse);
      SetFillColor(handle(), pattern.handle());
    }
  }

  /** The same with a colour for a pattern without any. */
  public void setStrokeColor(PatternColor pattern, ColorPt color) {
    try (Lifetime use = use(); Lifetime patternUse = pattern.use(); Record colorRecord = color.record()) {
      use.addNeed(patternUse);
      SetStrokeColor(handle(), pattern.handle(), colorRecord.handle());
    }
  }

  /** The same with a colour for a pattern without any. */
  public void setFillColor(PatternColor pattern, ColorPt color) {
    try (Lifetime use = use(); Lifetime patternUse = pattern.use(); Record colorRecord = color.record()) {
      use.addNeed(patternUse);
      SetFillColor(handle(), pattern.handle(), colorRecord.handle());
    }
  }

  /** How wide lines are. */
  public double getLineWidth() {
    try (Lifetime use = use()) {
      return GetLineWidth(handle());
    }
  }

  /** How lines end: {@link #BUTT_CAP} and so on. */
  public int getLineCap() {
    try (Lifetime use = use()) {
      return GetLineCap(handle());
    }
  }

  /** How lines meet: {@link #MITER_JOIN} and so on. */
  public int getLineJoin() {
    try (Lifetime use = use()) {
      return GetLineJoin(handle());
    }
  }

  /** How far the corner of two lines may stick out, in widths of the line. */
  public double getMiterLimit() {
    try (Lifetime use = use()) {
      return GetMiterLimit(handle());
    }
  }

  /** Dashes and gaps by turns; none for a line without gaps. */
  public double[] getDashes() {
    try (Lifetime use = use()) {
      return GetDashes(handle());
    }
  }

  /** Where in the dashes a line begins. */
  public double getPhase() {
    try (Lifetime use = use()) {
      return GetPhase(handle());
    }
  }

  /** Changes how wide lines are. */
  public void setLineWidth(double width) {
    try (Lifetime use = use()) {
      SetLineWidth(handle(), width);
    }
  }

  /** Changes how lines end. */
  public void setLineCap(int cap) {
    try (Lifetime use = use()) {
      SetLineCap(handle(), cap);
    }
  }

  /** Changes how lines meet. */
  public void setLineJoin(int join) {
    try (Lifetime use = use()) {
      SetLineJoin(handle(), join);
    }
  }

  /** Changes how far corners may stick out. */
  public void setMiterLimit(double limit) {
    try (Lifetime use = use()) {
      SetMiterLimit(handle(), limit);
    }
  }

  /** Changes dashes and gaps, and where in them a line begins. */
  public void setDashPattern(double[] dashes, double phase) {
    requireNonNull(dashes);
    try (Lifetime use = use()) {
      SetDashPattern(handle(), dashes, phase);
    }
  }

  /** The font; null for none. */
  public Font getFont() {
    try (Lifetime use = use()) {
      long found = GetFont(handle());
      return Font.of(ownerOf(found), found);
    }
  }

  /** The size of the font. */
  public double getFontSize() {
    try (Lifetime use = use()) {
      return GetFontSize(handle());
    }
  }

  /** What is added to the width of each character. */
  public double getCharSpacing() {
    try (Lifetime use = use()) {
      return GetCharSpacing(handle());
    }
  }

  /** What is added to the width of each space. */
  public double getWordSpacing() {
    try (Lifetime use = use()) {
      return GetWordSpacing(handle());
    }
  }

  /** How wide text is, in hundredths. */
  public double getHorizontalScale() {
    try (Lifetime use = use()) {
      return GetHorizontalScale(handle());
    }
  }

  /** How far lines are apart. */
  public double getLeading() {
    try (Lifetime use = use()) {
      return GetLeading(handle());
    }
  }

  /** Whether text is filled, outlined or cuts what follows: {@link #TEXT_FILL} and so on. */
  public int getTextRenderMode() {
    try (Lifetime use = use()) {
      return GetTextRenderMode(handle());
    }
  }

  /** How far text stands above its line. */
  public double getTextRise() {
    try (Lifetime use = use()) {
      return GetTextRise(handle());
    }
  }

  /** Whether the letters of a text cover each other, not mix. */
  public boolean isTextKnockout() {
    try (Lifetime use = use()) {
      return IsTextKnockout(handle());
    }
  }

  /** Changes the font and its size. */
  public void setFont(Font font, double size) {
    try (Lifetime use = use(); Lifetime fontUse = font.use()) {
      use.addNeed(fontUse);
      SetFont(handle(), font.handle(), size);
    }
  }

  /** Changes what is added to each character. */
  public void setCharSpacing(double spacing) {
    try (Lifetime use = use()) {
      SetCharSpacing(handle(), spacing);
    }
  }

  /** Changes what is added to each space. */
  public void setWordSpacing(double spacing) {
    try (Lifetime use = use()) {
      SetWordSpacing(handle(), spacing);
    }
  }

  /** Changes how wide text is, in hundredths. */
  public void setHorizontalScale(double percent) {
    try (Lifetime use = use()) {
      SetHorizontalScale(handle(), percent);
    }
  }

  /** Changes how far lines are apart. */
  public void setLeading(double leading) {
    try (Lifetime use = use()) {
      SetLeading(handle(), leading);
    }
  }

  /** Changes how text is drawn. */
  public void setTextRenderMode(int mode) {
    try (Lifetime use = use()) {
      SetTextRenderMode(handle(), mode);
    }
  }

  /** Changes how far text stands above its line. */
  public void setTextRise(double rise) {
    try (Lifetime use = use()) {
      SetTextRise(handle(), rise);
    }
  }

  /** Changes whether letters cover each other. */
  public void setTextKnockout(boolean knockout) {
    try (Lifetime use = use()) {
      SetTextKnockout(handle(), knockout);
    }
  }

  /** How colours mix with what lies below: {@link #BLEND_NORMAL} and so on. */
  public int getBlendMode() {
    try (Lifetime use = use()) {
      return GetBlendMode(handle());
    }
  }

  /** How opaque areas are, from 0 to 1. */
  public double getFillOpacity() {
    try (Lifetime use = use()) {
      return GetFillOpacity(handle());
    }
  }

  /** How opaque lines are, from 0 to 1. */
  public double getStrokeOpacity() {
    try (Lifetime use = use()) {
      return GetStrokeOpacity(handle());
    }
  }

  /** Whether opacities are a part of the shape. */
  public boolean getAISFlag() {
    try (Lifetime use = use()) {
      return GetAISFlag(handle());
    }
  }

  /** What else makes it transparent; null for nothing. */
  public Obj getSoftMask() {
    try (Lifetime use = use()) {
      long found = GetSoftMask(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** From the coordinates of that to those of the page. */
  public Matrix2D getSoftMaskTransform() {
    try (Lifetime use = use()) {
      return Matrix2D.take(GetSoftMaskTransform(handle()));
    }
  }

  /** Changes how colours mix. */
  public void setBlendMode(int mode) {
    try (Lifetime use = use()) {
      SetBlendMode(handle(), mode);
    }
  }

  /** Changes how opaque areas are. */
  public void setFillOpacity(double opacity) {
    try (Lifetime use = use()) {
      SetFillOpacity(handle(), opacity);
    }
  }

  /** Changes how opaque lines are. */
  public void setStrokeOpacity(double opacity) {
    try (Lifetime use = use()) {
      SetStrokeOpacity(handle(), opacity);
    }
  }

  /** Changes whether opacities are a part of the shape. */
  public void setAISFlag(boolean alphaIsShape) {
    try (Lifetime use = use()) {
      SetAISFlag(handle(), alphaIsShape);
    }
  }

  /** Changes what else makes it transparent. */
  public void setSoftMask(Obj mask) {
    try (Lifetime use = use(); Lifetime maskUse = mask == null ? null : mask.use()) {
      if (mask != null) use.addNeed(maskUse);
      SetSoftMask(handle(), handleOf(mask));
    }
  }

  /** What colours are to keep when a device does not have them all. */
  public int getRenderingIntent() {
    try (Lifetime use = use()) {
      return GetRenderingIntent(handle());
    }
  }

  /** The number of an intent that has this name. */
  public static int getRenderingIntentType(String name) {
    requireNonNull(name);
    return GetRenderingIntentType(name);
  }

  /** How far curves may be from their place, in pixels of the device. */
  public double getFlatness() {
    try (Lifetime use = use()) {
      return GetFlatness(handle());
    }
  }

  /** How far the colours of shadings may be from right. */
  public double getSmoothnessTolerance() {
    try (Lifetime use = use()) {
      return GetSmoothnessTolerance(handle());
    }
  }

  /** Whether thin lines get equal widths. */
  public boolean getAutoStrokeAdjust() {
    try (Lifetime use = use()) {
      return GetAutoStrokeAdjust(handle());
    }
  }

  /** Whether lines leave the inks below as they are, but for their own. */
  public boolean getStrokeOverprint() {
    try (Lifetime use = use()) {
      return GetStrokeOverprint(handle());
    }
  }

  /** The same for areas. */
  public boolean getFillOverprint() {
    try (Lifetime use = use()) {
      return GetFillOverprint(handle());
    }
  }

  /** Whether ink of 0 counts as its own there: 0 it does, 1 not. */
  public int getOverprintMode() {
    try (Lifetime use = use()) {
      return GetOverprintMode(handle());
    }
  }

  /** How ink is corrected; null for not at all. */
  public Obj getTransferFunct() {
    try (Lifetime use = use()) {
      long found = GetTransferFunct(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** How much black ink stands for the others; null for the usual. */
  public Obj getBlackGenFunct() {
    try (Lifetime use = use()) {
      long found = GetBlackGenFunct(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** How much less of the others there is then. */
  public Obj getUCRFunct() {
    try (Lifetime use = use()) {
      long found = GetUCRFunct(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** How shades become dots. */
  public Obj getHalftone() {
    try (Lifetime use = use()) {
      long found = GetHalftone(handle());
      return Obj.of(ownerOf(found), found);
    }
  }

  /** Changes what colours are to keep. */
  public void setRenderingIntent(int intent) {
    try (Lifetime use = use()) {
      SetRenderingIntent(handle(), intent);
    }
  }

  /** Changes how far curves may be from their place. */
  public void setFlatness(double flatness) {
    try (Lifetime use = use()) {
      SetFlatness(handle(), flatness);
    }
  }

  /** Changes how far the colours of shadings may be from right. */
  public void setSmoothnessTolerance(double tolerance) {
    try (Lifetime use = use()) {
      SetSmoothnessTolerance(handle(), tolerance);
    }
  }

  /** Changes whether thin lines get equal widths. */
  public void setAutoStrokeAdjust(boolean adjust) {
    try (Lifetime use = use()) {
      SetAutoStrokeAdjust(handle(), adjust);
    }
  }

  /** Changes what lines do to the inks below. */
  public void setStrokeOverprint(boolean overprint) {
    try (Lifetime use = use()) {
      SetStrokeOverprint(handle(), overprint);
    }
  }

  /** Changes what areas do to the inks below. */
  public void setFillOverprint(boolean overprint) {
    try (Lifetime use = use()) {
      SetFillOverprint(handle(), overprint);
    }
  }

  /** Changes whether ink of 0 counts. */
  public void setOverprintMode(int mode) {
    try (Lifetime use = use()) {
      SetOverprintMode(handle(), mode);
    }
  }

  /** Changes how ink is corrected. */
  public void setTransferFunct(Obj function) {
    try (Lifetime use = use(); Lifetime functionUse = function == null ? null : function.use()) {
      if (function != null) use.addNeed(functionUse);
      SetTransferFunct(handle(), handleOf(function));
    }
  }

  /** Changes how much black ink stands for the others. */
  public void setBlackGenFunct(Obj function) {
    try (Lifetime use = use(); Lifetime functionUse = function == null ? null : function.use()) {
      if (function != null) use.addNeed(functionUse);
      SetBlackGenFunct(handle(), handleOf(function));
    }
  }

  /** Changes how much less of the others there is then. */
  public void setUCRFunct(Obj function) {
    try (Lifetime use = use(); Lifetime functionUse = function == null ? null : function.use()) {
      if (function != null) use.addNeed(functionUse);
      SetUCRFunct(handle(), handleOf(function));
    }
  }

  /** Changes how shades become dots. */
  public void setHalftone(Obj halftone) {
    try (Lifetime use = use(); Lifetime halftoneUse = halftone == null ? null : halftone.use()) {
      if (halftone != null) use.addNeed(halftoneUse);
      SetHalftone(handle(), handleOf(halftone));
    }
  }

  private static native long GetTransform(long state);
  private static native void SetTransform(long state, long transform);
  private static native void SetTransform(long state, double a, double b, double c, double d, double h, double v);
  private static native void Concat(long state, long matrix);
  private static native void Concat(long state, double a, double b, double c, double d, double h, double v);
  private static native long GetStrokeColorSpace(long state);
  private static native long GetFillColorSpace(long state);
  private static native long GetStrokeColor(long state);
  private static native long GetFillColor(long state);
  private static native long GetStrokePattern(long state);
  private static native long GetFillPattern(long state);
  private static native void SetStrokeColorSpace(long state, long space);
  private static native void SetFillColorSpace(long state, long space);
  private static native void SetStrokeColorPt(long state, long color);
  private static native void SetFillColorPt(long state, long color);
  private static native void SetStrokeColor(long state, long pattern);
  private static native void SetFillColor(long state, long pattern);
  private static native void SetStrokeColor(long state, long pattern, long color);
  private static native void SetFillColor(long state, long pattern, long color);
  private static native double GetLineWidth(long state);
  private static native int GetLineCap(long state);
  private static native int GetLineJoin(long state);
  private static native double GetMiterLimit(long state);
  private static native double[] GetDashes(long state);
  private static native double GetPhase(long state);
  private static native void SetLineWidth(long state, double width);
  private static native void SetLineCap(long state, int cap);
  private static native void SetLineJoin(long state, int join);
  private static native void SetMiterLimit(long state, double limit);
  private static native void SetDashPattern(long state, double[] dashes, double phase);
  private static native long GetFont(long state);
  private static native double GetFontSize(long state);
  private static native double GetCharSpacing(long state);
  private static native double GetWordSpacing(long state);
  private static native double GetHorizontalScale(long state);
  private static native double GetLeading(long state);
  private static native int GetTextRenderMode(long state);
  private static native double GetTextRise(long state);
  private static native boolean IsTextKnockout(long state);
  private static native void SetFont(long state, long font, double size);
  private static native void SetCharSpacing(long state, double spacing);
  private static native void SetWordSpacing(long state, double spacing);
  private static native void SetHorizontalScale(long state, double percent);
  private static native void SetLeading(long state, double leading);
  private static native void SetTextRenderMode(long state, int mode);
  private static native void SetTextRise(long state, double rise);
  private static native void SetTextKnockout(long state, boolean knockout);
  private static native int GetBlendMode(long state);
  private static native double GetFillOpacity(long state);
  private static native double GetStrokeOpacity(long state);
  private static native boolean GetAISFlag(long state);
  private static native long GetSoftMask(long state);
  private static native long GetSoftMaskTransform(long state);
  private static native void SetBlendMode(long state, int mode);
  private static native void SetFillOpacity(long state, double opacity);
  private static native void SetStrokeOpacity(long state, double opacity);
  private static native void SetAISFlag(long state, boolean alphaIsShape);
  private static native void SetSoftMask(long state, long mask);
  private static native int GetRenderingIntent(long state);
  private static native int GetRenderingIntentType(String name);
  private static native double GetFlatness(long state);
  private static native double GetSmoothnessTolerance(long state);
  private static native boolean GetAutoStrokeAdjust(long state);
  private static native boolean GetStrokeOverprint(long state);
  private static native boolean GetFillOverprint(long state);
  private static native int GetOverprintMode(long state);
  private static native long GetTransferFunct(long state);
  private static native long GetBlackGenFunct(long state);
  private static native long GetUCRFunct(long state);
  private static native long GetHalftone(long state);
  private static native void SetRenderingIntent(long state, int intent);
  private static native void SetFlatness(long state, double flatness);
  private static native void SetSmoothnessTolerance(long state, double tolerance);
  private static native void SetAutoStrokeAdjust(long state, boolean adjust);
  private static native void SetStrokeOverprint(long state, boolean overprint);
  private static native void SetFillOverprint(long state, boolean overprint);
  private static native void SetOverprintMode(long state, int mode);
  private static native void SetTransferFunct(long state, long function);
  private static native void SetBlackGenFunct(long state, long function);
  private static native void SetUCRFunct(long state, long function);
  private static native void SetHalftone(long state, long halftone);
}
