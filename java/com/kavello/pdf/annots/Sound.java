package com.kavello.pdf.annots;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.Record;
import com.kavello.filters.Filter;
import com.kavello.pdf.Rect;
import com.kavello.sdf.Doc;
import com.kavello.sdf.Obj;

/** A sound. */
public final class Sound extends Markup {
  public static final int SPEAKER = 0;
  public static final int MIC = 1;
  public static final int UNKNOWN = 2;

  private Sound(Lifetime owner, long handle) {
    super(owner, handle);
  }

  /** For the classes of the library: null for no object. */
  public static Sound of(Lifetime owner, long handle) {
    return handle == 0 ? null : new Sound(owner, handle);
  }

  /** Takes an object of a document for one. */
  public Sound(Obj object) {
    this(lifetimeOf(object), object.handle());
  }

  /** Makes one in this rectangle. Put it on a page with {@link com.kavello.pdf.Page#annotPushBack}. */
  public static Sound create(Doc doc, Rect position) {
    try (Lifetime docUse = doc.use(); Record positionRecord = position.record()) {
      return Sound.of(docUse, Create(doc.handle(), positionRecord.handle()));
    }
  }

  /** The same with samples, which a filter delivers: so many bits each, so many a second, for so many channels. */
  public static Sound createWithData(
      Doc doc, Rect position, Filter samples, int bitsPerSample, int samplesPerSecond, int channels) {
    try (Lifetime docUse = doc.use(); Lifetime samplesUse = samples.use(); Record positionRecord = position.record()) {
      return Sound.of(docUse,
          CreateWithData(
              doc.handle(), positionRecord.handle(), samples.handle(), bitsPerSample, samplesPerSecond, channels));
    }
  }

  /** The sound; null for none. */
  public Obj getSoundStream() {
    try (Lifetime use = use()) {
      return Obj.of(lifetime(), GetSoundStream(handle()));
    }
  }

  /** Changes the sound. */
  public void setSoundStream(Obj stream) {
    try (Lifetime use = use(); Lifetime streamUse = stream == null ? null : stream.use()) {
      SetSoundStream(handle(), handleOf(stream));
    }
  }

  /** Which sign it shows. */
  public int getIcon() {
    try (Lifetime use = use()) {
      return GetIcon(handle());
    }
  }

  /** Changes which sign it shows. */
  public void setIcon(int icon) {
    try (Lifetime use = use()) {
      SetIcon(handle(), icon);
    }
  }

  /** The name of that sign. */
  public String getIconName() {
    try (Lifetime use = use()) {
      return GetIconName(handle());
    }
  }

  /** Changes it by its name. */
  public void setIcon(String name) {
    requireNonNull(name);
    try (Lifetime use = use()) {
      SetIcon(handle(), name);
    }
  }

  private static native long Create(long doc, long position);
  private static native long CreateWithData(
      long doc, long position, long samples, int bitsPerSample, int samplesPerSecond, int channels);
  private static native long GetSoundStream(long annot);
  private static native void SetSoundStream(long annot, long stream);
  private static native int GetIcon(long annot);
  private static native void SetIcon(long annot, int icon);
  private static native String GetIconName(long annot);
  private static native void SetIcon(long annot, String name);
}
