// The document that a viewer shows, as all hold it who work for the viewer in the background. It may outlive the
// viewer.
//
//   shown->Start("PDFViewRender", [tiles](ShownDocument& shown) {
//     while (shown.Wait([&] { return tiles->HasWork(); })) {
//       if (const ReadLock lock(shown); lock) tiles->DrawNext();
//     }
//   });
//
// Threads hold this object, never the viewer; what they need of the viewer they share with it, too. Closing sets a
// flag, wakes all and waits for them. So nobody works on a document that was closed, and nothing has to be joined. The
// document's lock comes first, then one of the viewer's; callbacks run under none of the viewer's.
#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "pdf/doc/PDFDoc.h"

namespace qox::View {

// Thrown to a task that reads what has not arrived yet. It is no Common::Exception, as those pass for damaged files.
// The task lets go of all locks, and is begun anew when the data is there, or will never come: then reading is an
// error.
struct MissingData {
  std::function<bool()> fetch;  // asks for the data and waits for it; false when nobody needs it or it won't come
};

class ShownDocument : public std::enable_shared_from_this<ShownDocument> {
public:
  using Work = std::function<void(ShownDocument&)>;

  explicit ShownDocument(RefPtr<SDF::Document> doc);
  ShownDocument(const ShownDocument&) = delete;
  ShownDocument& operator=(const ShownDocument&) = delete;

  const PDF::PDFDoc& GetDoc() const noexcept { return m_doc; }
  SDF::Document& GetDocument() const noexcept { return m_doc.GetDocument(); }

  // Runs the work on a thread of its own, which holds this object meanwhile. Errors end the work. It may find that
  // the document was closed before it began.
  bool Start(const char* thread_name, Work work);  // false: it is closed already
  // Whose task this thread is; null: none. There, reading doesn't wait for missing data.
  static const ShownDocument* OfTask() noexcept;

  bool IsClosed() const noexcept { return m_is_closed; }
  const std::atomic<bool>& ClosedFlag() const noexcept { return m_is_closed; }  // for code that polls it
  // The document's lock, to change it, for a caller who should not wait: tasks that poll the flag give up reading, and
  // begin their work anew afterwards. The flag is also set when the document is closed.
  void LockAtOnce();
  const std::atomic<bool>& WantedFlag() const noexcept { return m_is_wanted; }
  // For tasks: waits until the answer is true, which is asked again after each call of Notify. False: it is closed.
  bool Wait(const std::function<bool()>& is_ready);
  void Notify();

  // What has to end before the tasks can, such as a download. It runs once, at once when the document is closed
  // already.
  void OnClose(std::function<void()> stop);
  // Returns when no task runs but the one that it is called from. Any thread may call it, also again.
  void Close();

private:
  class Task;
  // It outlives the document, which may end with its last task.
  struct Signal {
    std::mutex lock;  // guards the rest, and m_stops
    std::condition_variable changed;
    int num_tasks = 0;
    int num_closing = 0;  // tasks that close the document themselves: nobody waits for them
    int num_writers = 0;  // that wait for the document
  };
  void Stop();  // all of Close but the wait

  const PDF::PDFDoc m_doc;
  std::atomic<bool> m_is_closed{false}, m_is_wanted{false};
  const std::shared_ptr<Signal> m_signal = std::make_shared<Signal>();
  std::vector<std::function<void()>> m_stops;
};

// The document's lock, for those who read in the background: they give up when it closes or when `cancel` is set.
class ReadLock {
public:
  explicit ReadLock(ShownDocument& shown, const std::atomic<bool>* cancel = nullptr);
  ReadLock(const ReadLock&) = delete;
  ReadLock& operator=(const ReadLock&) = delete;
  ~ReadLock();
  explicit operator bool() const noexcept { return m_is_held; }

private:
  ShownDocument& m_shown;
  bool m_is_held = false;
};

}  // namespace qox::View
