// What a viewer must know of a page when the mouse moves over it, read in the background: the corners to snap to, the
// shapes of annotations. Questions never wait.
//
//   PreparedPages<PageShapes> shapes(9);                                    // of so many pages at most
//   shapes.Prepare(*shown, page, [=](const std::atomic<bool>& cancel) { return std::make_shared<...>(...); });
//   if (const auto known = shapes.Find(page)) ...
#pragma once

#include <algorithm>
#include <deque>

#include "viewer/core/ShownDocument.h"

namespace qox::View {

template <class Data>
class PreparedPages {
public:
  explicit PreparedPages(size_t most) : m_state(std::make_shared<State>()) { m_state->most = most; }

  std::shared_ptr<const Data> Find(uint32_t page) const {
    const std::lock_guard lock(m_state->lock);
    for (const Entry& entry : m_state->entries)
      if (entry.page == page) return entry.data;
    return nullptr;
  }

  // Nothing happens for a page that is known, or being read. `read` runs with the document's lock.
  using Read = std::function<std::shared_ptr<const Data>(const std::atomic<bool>& cancel)>;
  void Prepare(ShownDocument& shown, uint32_t page, Read read) {
    uint64_t request;
    {
      const std::lock_guard lock(m_state->lock);
      std::deque<Entry>& entries = m_state->entries;
      for (const Entry& entry : entries)
        if (entry.page == page) return;
      request = ++m_state->last_request;
      entries.push_front({page, request, nullptr});
      if (entries.size() > m_state->most) entries.pop_back();
    }
    shown.Start("page under the mouse", [state = m_state, request, read = std::move(read)](ShownDocument& doc) {
      std::shared_ptr<const Data> data;
      for (bool is_interrupted = true; is_interrupted && !doc.IsClosed();) {
        const ReadLock reading(doc);
        try {
          data = reading ? read(doc.WantedFlag()) : nullptr;
        } catch (const std::exception&) {  // a damaged page has nothing to find
        }
        is_interrupted = doc.WantedFlag();
      }
      state->Finish(request, std::move(data));
    });
  }

  void Forget(uint32_t page) {
    const std::lock_guard lock(m_state->lock);
    std::erase_if(m_state->entries, [page](const Entry& entry) { return entry.page == page; });
  }
  void Clear() {
    const std::lock_guard lock(m_state->lock);
    m_state->entries.clear();
  }

private:
  struct Entry {
    uint32_t page;
    uint64_t request;
    std::shared_ptr<const Data> data;  // null while it is read
  };
  struct State {
    std::mutex lock;
    size_t most = 0;
    uint64_t last_request = 0;
    std::deque<Entry> entries;  // the newest first

    // Without data, the page may be tried again.
    void Finish(uint64_t request, std::shared_ptr<const Data> data) {
      const std::lock_guard guard(lock);
      const auto entry = std::ranges::find(entries, request, &Entry::request);
      if (entry == entries.end()) return;
      if (data) {
        entry->data = std::move(data);
      } else {
        entries.erase(entry);
      }
    }
  };
  const std::shared_ptr<State> m_state;
};

}  // namespace qox::View
