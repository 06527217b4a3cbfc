package com.kavello.filters;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;

/** Reads a file. */
public final class MappedFile extends Filter {
  /** Opens the file. */
  public MappedFile(String path) {
    super(MappedFileCreate(requireNonNull(path)));
  }

  /** The size of the file in bytes. */
  public synchronized long fileSize() {
    try (Lifetime use = use()) {
      return FileSize(handle());
    }
  }

  private static native long MappedFileCreate(String path);
  private static native long FileSize(long file);
}
