package com.kavello.sdf;

/** What a save of a document is asked for; add up what applies. */
public final class SDFDoc {
  /** Appends the changes to the old file. */
  public static final int INCREMENTAL = 0x0001;

  /** Leaves out objects that nothing refers to. */
  public static final int REMOVE_UNUSED = 0x0002;

  /** Writes strings in hexadecimal form. */
  public static final int HEX_STRINGS = 0x0004;

  /** Writes no cross-reference table: others then can't open the file. */
  public static final int OMIT_XREF = 0x0008;

  /** The first page shows before the rest has arrived. */
  public static final int LINEARIZED = 0x0010;

  /** For old readers: no object streams, a plain cross-reference table. */
  public static final int COMPATIBLE = 0x0020;

  private SDFDoc() {}
}
