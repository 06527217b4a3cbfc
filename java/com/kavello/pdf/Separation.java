package com.kavello.pdf;

/** How much of one ink a page has, pixel by pixel. */
public final class Separation {
  private final String name;
  private final byte[] data;
  private final int[] color;

  // Called by the native library
  private Separation(String name, byte[] data, byte cyan, byte magenta, byte yellow, byte black) {
    this.name = name;
    this.data = data;
    color = new int[] {cyan & 0xFF, magenta & 0xFF, yellow & 0xFF, black & 0xFF};
  }

  /** What the ink is called. */
  public String getName() {
    return name;
  }

  /** A byte a pixel, row by row from the top. */
  public byte[] getData() {
    return data;
  }

  /** What the full ink looks like: cyan, magenta, yellow and black from 0 to 255. */
  public int[] getColor() {
    return color.clone();
  }
}
