package com.kavello.common;

import java.lang.invoke.MethodHandles;
import java.lang.invoke.VarHandle;
import java.lang.ref.Cleaner;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.HashSet;
import java.util.List;
import java.util.Set;
import java.util.function.LongConsumer;

/**
 * How long a native object can be used. It is freed once: when its user has ended it and the last call that uses it has
 * returned, or when nobody can reach it any more.
 *
 * <pre>try (Lifetime use = use()) { return GetRotation(handle()); }</pre>
 *
 * <p>It ends with what it needs, as an iterator ends with its document, and is always freed before that.
 */
public final class Lifetime implements AutoCloseable {
  private static final Cleaner CLEANER = Cleaner.create();

  /** That of what the library has for all documents. It never ends. */
  public static final Lifetime LIBRARY = new Lifetime();

  private final Resource object;
  private volatile List<Lifetime> needs; // they can't be collected as long as this one can be used

  // The cleaner would keep it for ever, and with it all classes and the library: a server could load them only once.
  private Lifetime() {
    object = new Resource(0, none -> {});
    needs = List.of();
  }

  /** For a new native object, which {@code free} will free, and what it points to. */
  public Lifetime(long handle, LongConsumer free, Lifetime... needs) {
    object = new Resource(handle, free);
    this.needs = List.of(needs);
    for (Lifetime need : needs) object.addNeed(need.object, true);
    CLEANER.register(this, object::end);
  }

  /**
   * Tells how many bytes the object now takes outside Java's memory, when these are many. It must be in use, or not be
   * known to others yet.
   */
  public void hold(long bytes) {
    long former = object.held;
    object.held = bytes;
    HeldMemory.add(bytes - former);
  }

  /** The same for a document: it can keep files open, too, of which a process may have few. */
  public void holdDocument(long bytes) {
    hold(bytes + HeldMemory.OPEN_FILE);
  }

  /** How many bytes that were, also of an object that now belongs to another one. */
  public long held() {
    return object.held;
  }

  /** What the object points to. */
  public Lifetime[] needs() {
    return needs.toArray(new Lifetime[0]);
  }

  /** The lifetime of a native object among what this one points to; null when it isn't there. */
  public Lifetime needOf(long handle) {
    for (Lifetime need : needs) {
      if (need.object.handle == handle) return need;
    }
    return null;
  }

  /** Begins a call that uses the object; throws {@link IllegalStateException} when it has been closed. */
  public Lifetime use() {
    if (!object.enter() || !object.hasNeeds()) {
      object.leave();
      throw new IllegalStateException("This object, or what it belongs to, has been closed");
    }
    return this;
  }

  /**
   * The same for a call that lets others go on, such as the end of a lock, and so must reach an object that has been
   * closed in the meantime. Null when it was freed: nobody waits for it then.
   */
  public Lifetime useToRelease() {
    if (object.enterClosed()) return this;
    object.leave();
    return null;
  }

  /** Ends that call. */
  @Override
  public void close() {
    object.leave();
  }

  /** Lets no further call begin. */
  public void end() {
    object.end();
  }

  /**
   * Within a use that replaces what the object points to, such as the page of a reader: tells what that is now. The
   * object doesn't end with these, but waits to be given others.
   */
  public void setNeeds(Lifetime... needs) {
    List<Resource> old = object.dropNeeds();
    for (Lifetime need : needs) object.addNeed(need.object, false);
    this.needs = List.of(needs);
    old.forEach(Resource::leave);
  }

  /** The same for a native call that can fail: then the object may point to these and to what it did before. */
  public void replaceNeeds(Runnable call, Lifetime... needs) {
    for (Lifetime need : needs) addNeed(need);
    call.run();
    setNeeds(needs);
  }

  /** Within a use that lets the object point to one more, such as a font: tells what that is. */
  public void addNeed(Lifetime need) {
    if (need == this || needs.contains(need)) return;
    object.addNeed(need.object, false);
    List<Lifetime> more = new ArrayList<>(needs);
    more.add(need);
    needs = more;
  }

  /** Begins such a use: what the object pointed to may have been closed. */
  public Lifetime useAnew() {
    if (object.enter()) return this;
    object.leave();
    throw new IllegalStateException("This object has been closed");
  }

  /**
   * Lets no further call begin, as the native object now belongs to another one. Throws when it does already, or is
   * being used.
   */
  public void handOver(long handle) {
    if (handle != object.handle) throw new IllegalStateException("This object belongs to another one");
    object.handOver();
  }

  /** What the cleaner frees. It doesn't refer to the lifetime, which could never be collected then. */
  private static final class Resource {
    private static final VarHandle STATE;
    private static final int ENDED = Integer.MIN_VALUE;
    private static final int FREED = 1 << 30;

    static {
      try {
        STATE = MethodHandles.lookup().findVarHandle(Resource.class, "state", int.class);
      } catch (ReflectiveOperationException e) {
        throw new ExceptionInInitializerError(e);
      }
    }

    private final long handle;
    private final LongConsumer free;
    private volatile int state; // how many calls use the object and how many others need it, ENDED, FREED
    private volatile Resource[] needs = {};
    private Set<Resource> parts; // those that end with this one
    private volatile long held;

    Resource(long handle, LongConsumer free) {
      this.handle = handle;
      this.free = free;
    }

    boolean enter() {
      return (int) STATE.getAndAdd(this, 1) >= 0;
    }

    boolean enterClosed() {
      return ((int) STATE.getAndAdd(this, 1) & FREED) == 0;
    }

    void leave() {
      if ((int) STATE.getAndAdd(this, -1) == ENDED + 1) freeUnused();
    }

    void end() {
      int old = (int) STATE.getAndBitwiseOr(this, ENDED);
      if (old < 0) return;
      endParts();
      if (old == 0) freeUnused();
    }

    void handOver() {
      endParts();
      if (!STATE.compareAndSet(this, 0, ENDED | FREED)) {
        throw new IllegalStateException("This object has been closed, or is being used");
      }
      HeldMemory.remove(held);
      releaseNeeds();
    }

    boolean hasNeeds() {
      for (Resource need : needs) {
        if (need.state < 0) return false;
      }
      return true;
    }

    void addNeed(Resource need, boolean endsWithIt) {
      need.enter();
      Resource[] more = Arrays.copyOf(needs, needs.length + 1);
      more[needs.length] = need;
      needs = more;
      if (endsWithIt) need.addPart(this);
    }

    List<Resource> dropNeeds() {
      List<Resource> old = List.of(needs);
      needs = new Resource[0];
      return old;
    }

    private void freeUnused() {
      if (!STATE.compareAndSet(this, ENDED, ENDED | FREED))
        return; // a call that will throw has begun; it ends here, too
      free.accept(handle);
      HeldMemory.remove(held);
      releaseNeeds();
    }

    private void releaseNeeds() {
      for (Resource need : dropNeeds()) {
        need.removePart(this);
        need.leave();
      }
    }

    private void addPart(Resource part) {
      synchronized (this) {
        if (parts == null) parts = new HashSet<>();
        parts.add(part);
      }
      if (state < 0) part.end();
    }

    private synchronized void removePart(Resource part) {
      if (parts != null) parts.remove(part);
    }

    private void endParts() {
      List<Resource> ending;
      synchronized (this) {
        ending = parts == null ? List.of() : List.copyOf(parts);
      }
      ending.forEach(Resource::end);
    }
  }
}
