package com.kavello.crypto;

import com.kavello.common.Lifetime;
import com.kavello.common.NativeObject;

/** An algorithm with its parameters. */
public final class AlgorithmIdentifier extends NativeObject implements AutoCloseable {
  private AlgorithmIdentifier(long handle, Lifetime... needs) {
    super(new Lifetime(handle, AlgorithmIdentifier::Destroy, needs), handle);
  }

  /** For the classes of the library: null for no object. */
  public static AlgorithmIdentifier of(long handle, Lifetime... needs) {
    return handle == 0 ? null : new AlgorithmIdentifier(handle, needs);
  }

  /** Frees it. */
  @Override
  public void close() {
    lifetime().end();
  }

  /** One of those in {@link ObjectIdentifier}, without parameters. */
  public static AlgorithmIdentifier createPredefined(int value) {
    return AlgorithmIdentifier.of(CreateFromPredefined(value));
  }

  /** Any one. */
  public static AlgorithmIdentifier create(ObjectIdentifier identifier) {
    try (Lifetime identifierUse = identifier.use()) {
      return AlgorithmIdentifier.of(CreateFromObjectIdentifier(identifier.handle()));
    }
  }

  /** {@link DigestAlgorithm#SHA256} or the like. */
  public static AlgorithmIdentifier createFromDigestAlgorithm(int type) {
    return AlgorithmIdentifier.of(CreateFromDigestAlgorithm(type));
  }

  /** One of those in {@link ObjectIdentifier}. Later changes of the parameters do not count. */
  public static AlgorithmIdentifier createPredefined(int value, AlgorithmParams parameters) {
    try (Lifetime parametersUse = parameters.use()) {
      return AlgorithmIdentifier.of(CreateFromPredefinedAndParams(value, parameters.handle()));
    }
  }

  /** Any one with parameters. */
  public static AlgorithmIdentifier create(ObjectIdentifier identifier, AlgorithmParams parameters) {
    try (Lifetime identifierUse = identifier.use(); Lifetime parametersUse = parameters.use()) {
      return AlgorithmIdentifier.of(CreateFromObjectIdentifierAndParams(identifier.handle(), parameters.handle()));
    }
  }

  /** A digest with parameters. */
  public static AlgorithmIdentifier createFromDigestAlgorithm(int type, AlgorithmParams parameters) {
    try (Lifetime parametersUse = parameters.use()) {
      return AlgorithmIdentifier.of(CreateFromDigestAlgorithmAndParams(type, parameters.handle()));
    }
  }

  private static native long CreateFromPredefined(int value);
  private static native long CreateFromObjectIdentifier(long identifier);
  private static native long CreateFromDigestAlgorithm(int type);
  private static native long CreateFromPredefinedAndParams(int value, long parameters);
  private static native long CreateFromObjectIdentifierAndParams(long identifier, long parameters);
  private static native long CreateFromDigestAlgorithmAndParams(int type, long parameters);
  private static native void Destroy(long identifier);
}
