package com.kavello.pdf;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;
import java.util.function.LongConsumer;
import java.util.function.LongFunction;

/** A part of the text that an extractor has read. It ends when the extractor reads another page. */
abstract class TextRecord extends NativeObject {
  final TextExtractor extractor;

  TextRecord(TextExtractor extractor, long handle, LongConsumer free) {
    super(new Lifetime(handle, free, extractor.text()), handle);
    this.extractor = extractor;
  }

  /** Asks the native record, while no other thread can let the extractor go on. */
  final <T> T ask(LongFunction<T> question) {
    synchronized (extractor) {
      try (Lifetime use = use()) {
        return question.apply(handle());
      }
    }
  }
}
