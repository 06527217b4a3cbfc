/*
 * Runs work on a shared document in background tasks and lets Close wait until they have ended.
 * Tasks are counted in a Signal that they share, so that the last one can still report its end
 * when it has freed the document. Stop sets the flags, runs the registered stops and wakes those
 * who wait; Close then waits for the count.
 */
#include "viewer/core/ShownDocument.h"

#include "base/sys/Task.h"
#include "sdf/doc/Document.h"

namespace qox::View {

namespace {

// Lets Close recognise a call from one of its own tasks, which would otherwise wait for itself.
thread_local const ShownDocument* t_task_of = nullptr;

}  // namespace

class ShownDocument::Task final : public iTask {
public:
  // m_signal is declared first and so is read from `shown` before that is moved away.
  Task(std::shared_ptr<ShownDocument> shown, Work work)
      : m_signal(shown->m_signal), m_shown(std::move(shown)), m_work(std::move(work)) {
    // Counted from here on and not from Run, so Close also waits for tasks that have not begun.
    const std::lock_guard lock(m_signal->lock);
    ++m_signal->num_tasks;
  }
  ~Task() override {
    m_work = nullptr;  // whoever closes the document may free it then
    m_shown.reset();
    const std::lock_guard lock(m_signal->lock);
    --m_signal->num_tasks;
    m_signal->changed.notify_all();
  }

  bool Run() override {
    t_task_of = m_shown.get();
    try {
      m_work(*m_shown);
    } catch (const MissingData& missing) {
      // The work has been left by now, along with the locks its guards held. The answer doesn't
      // matter: the work begins anew even if the data never comes, and reading is an error then.
      missing.fetch();
      return true;
    }
    return false;
  }
  void Cancel() override { m_shown->Stop(); }  // the library stops

private:
  const std::shared_ptr<Signal> m_signal;
  std::shared_ptr<ShownDocument> m_shown;
  Work m_work;
};

ShownDocument::ShownDocument(RefPtr<SDF::Document> doc) : m_doc(std::move(doc)) {}

bool ShownDocument::Start(const char* thread_name, Work work) {
  SoloTaskRunner* const runner = SoloTaskRunner::Instance();
  // The document may still close after this check; the work then learns of it from Wait or
  // ReadLock.
  if (!runner || m_is_closed) return false;
  runner->Run(std::make_shared<Task>(shared_from_this(), std::move(work)), thread_name);
  return true;
}

const ShownDocument* ShownDocument::OfTask() noexcept { return t_task_of; }

bool ShownDocument::Wait(const std::function<bool()>& is_ready) {
  std::unique_lock lock(m_signal->lock);
  // The question is asked under the signal's lock, so it must not call Notify or Close. Closing
  // wins over an answer that is true.
  m_signal->changed.wait(lock, [&] { return m_is_closed || is_ready(); });
  return !m_is_closed;
}

void ShownDocument::Notify() {
  // Without the lock, a wake-up could fall between a waiter's question and its sleep, and be lost.
  const std::lock_guard lock(m_signal->lock);
  m_signal->changed.notify_all();
}

void ShownDocument::OnClose(std::function<void()> stop) {
  {
    const std::lock_guard lock(m_signal->lock);
    if (!m_is_closed) {
      m_stops.push_back(std::move(stop));
      return;
    }
  }
  // Called without the lock, as it may call Notify.
  stop();
}

void ShownDocument::Stop() {
  std::vector<std::function<void()>> stops;
  {
    const std::lock_guard lock(m_signal->lock);
    m_is_closed = m_is_wanted = true;
    // Taken out of the list, so that a second Close doesn't run them again.
    stops.swap(m_stops);
  }
  for (const std::function<void()>& stop : stops) stop();
  Notify();
}

void ShownDocument::LockAtOnce() {
  struct Waiting {
    ShownDocument& shown;
    explicit Waiting(ShownDocument& of) : shown(of) { Count(1); }
    ~Waiting() { Count(-1); }
    void Count(int more) {
      const std::lock_guard lock(shown.m_signal->lock);
      shown.m_signal->num_writers += more;
      // With two writers waiting, the flag stays set when the first gets the document, and falls
      // when the second has it, too.
      shown.m_is_wanted = shown.m_is_closed || shown.m_signal->num_writers > 0;
    }
  } const waiting(*this);
  GetDocument().lock.lock();
}

void ShownDocument::Close() {
  Stop();
  std::unique_lock lock(m_signal->lock);
  const int own = t_task_of == this;
  m_signal->num_closing += own;
  // A higher num_closing may be just what another closing task waits for.
  m_signal->changed.notify_all();
  // Tasks that close it, too, go on when all others have ended.
  m_signal->changed.wait(lock, [&] { return m_signal->num_tasks == (own ? m_signal->num_closing : 0); });
  m_signal->num_closing -= own;
}

ReadLock::ReadLock(ShownDocument& shown, const std::atomic<bool>* cancel) : m_shown(shown) {
  // A writer may hold it for long; nobody wakes those who wait for the lock when the document closes.
  constexpr int32_t kPatience = 30;  // milliseconds
  // The first try doesn't wait. Later ones last up to 30 ms, so closing or a cancel is noticed
  // between them.
  for (int32_t wait = 0; !shown.IsClosed() && !(cancel && *cancel) && !m_is_held; wait = kPatience)
    m_is_held = shown.GetDocument().lock.timed_lock_shared(wait);
}

ReadLock::~ReadLock() {
  if (m_is_held) m_shown.GetDocument().lock.unlock_shared();
}

}  // namespace qox::View
