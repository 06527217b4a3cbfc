package com.kavello.crypto;

import static java.util.Objects.requireNonNull;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** The number of a kind of thing, such as an attribute or an algorithm: 2.5.4.3 is that of names. */
public final class ObjectIdentifier extends NativeObject implements AutoCloseable {
  public static final int COMMON_NAME = 0;
  public static final int SURNAME = 1;
  public static final int COUNTRY_NAME = 2;
  public static final int LOCALITY_NAME = 3;
  public static final int STATE_OR_PROVINCE_NAME = 4;
  public static final int STREET_ADDRESS = 5;
  public static final int ORGANIZATION_NAME = 6;
  public static final int ORGANIZATIONAL_UNIT_NAME = 7;
  public static final int SHA1 = 8;
  public static final int SHA256 = 9;
  public static final int SHA384 = 10;
  public static final int SHA512 = 11;
  public static final int RIPEMD160 = 12;
  public static final int RSA_ENCRYPTION = 13;
  public static final int RSASSAPSS = 14;
  public static final int MGF1 = 15;

  private ObjectIdentifier(long handle, Lifetime... needs) {
    super(new Lifetime(handle, ObjectIdentifier::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static ObjectIdentifier of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new ObjectIdentifier(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** One of those above. */
  public static ObjectIdentifier createPredefined(int value) {
    return ObjectIdentifier.of(CreateFromPredefined(value));
  }

  /** One by its numbers. */
  public static ObjectIdentifier create(int... numbers) {
    requireNonNull(numbers);
    return ObjectIdentifier.of(CreateFromIntArr(numbers));
  }

  /** That of {@link DigestAlgorithm#SHA256} or the like. */
  public static ObjectIdentifier createFromDigestAlgorithm(int type) {
    return ObjectIdentifier.of(CreateFromDigestAlgorithm(type));
  }

  /** Its numbers. */
  public int[] getRawValue() {
    try (Lifetime use = use()) {
      return GetRawValue(handle());
    }
  }

  private static native long CreateFromPredefined(int value);
  private static native long CreateFromIntArr(int[] numbers);
  private static native long CreateFromDigestAlgorithm(int type);
  private static native void Destroy(long identifier);
  private static native int[] GetRawValue(long identifier);
}
