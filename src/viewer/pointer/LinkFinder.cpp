/*
 * Looks for addresses in the text of pages in a background task and keeps them by page. Add puts a
 * page in the queue and wakes Run, which reads the page added last and stores its links for
 * FindAt. Start must come first, as it starts that task and gives the others a document to notify.
 * m_lock guards the queue and the links.
 */
#include "viewer/pointer/LinkFinder.h"

#include <algorithm>

namespace qox::View {

void LinkFinder::Start(ShownDocument& shown) {
  m_shown = shown.weak_from_this();
  // The task holds the finder, so it lives as long as Run does; the finder holds the document only
  // weakly. It must be owned by a shared_ptr.
  shown.Start("Linkify", [self = shared_from_this()](ShownDocument& doc) { self->Run(doc); });
}

void LinkFinder::Enable(bool enable) {
  {
    const std::lock_guard lock(m_lock);
    m_is_enabled = enable;
  }
  // Notified after the lock is released, as has_work takes it too.
  if (const auto shown = m_shown.lock()) shown->Notify();
}

void LinkFinder::Add(uint32_t page) {
  {
    const std::lock_guard lock(m_lock);
    if (m_links.contains(page)) return;
    std::erase(m_waiting, page);
    m_waiting.push_back(page);
    if (!m_is_enabled) return;
  }
  if (const auto shown = m_shown.lock()) shown->Notify();
}

void LinkFinder::Forget(uint32_t page) {
  const std::lock_guard lock(m_lock);
  m_links.erase(page);
}

void LinkFinder::ForgetAll() {
  const std::lock_guard lock(m_lock);
  m_links.clear();
}

std::optional<PDF::Text::WebLink> LinkFinder::FindAt(uint32_t page, Point point) const {
  const std::lock_guard lock(m_lock);
  const auto links = m_links.find(page);
  if (links == m_links.end()) return std::nullopt;
  const auto found = std::ranges::find_if(links->second, [point](const PDF::Text::WebLink& link) {
    Rect area = link.area;
    area.Normalize();
    return area.Contains(point.x, point.y);
  });
  return found == links->second.end() ? std::nullopt : std::optional(*found);
}

void LinkFinder::Run(ShownDocument& shown) {
  const auto has_work = [this] {
    const std::lock_guard lock(m_lock);
    return m_is_enabled && !m_waiting.empty();
  };
  while (shown.Wait(has_work)) {
    uint32_t page = 0;
    {
      const std::lock_guard lock(m_lock);
      if (!m_waiting.empty()) page = m_waiting.back();
    }
    if (page == 0) continue;
    const ReadLock reading(shown);  // until the links are stored: whoever changes the page forgets them afterwards
    std::vector<PDF::Text::WebLink> links;
    try {
      if (reading) links = PDF::Text::FindWebLinks(shown.GetDoc(), page, shown.WantedFlag());
    } catch (const std::exception&) {  // a page whose text can't be read has no links
    }
    // The page is still in m_waiting, so it is read again later.
    if (shown.WantedFlag()) continue;  // not all of the page was read
    const std::lock_guard lock(m_lock);
    std::erase(m_waiting, page);
    m_links[page] = std::move(links);
  }
}

}  // namespace qox::View
