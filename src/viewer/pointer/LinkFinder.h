// Finds the addresses that are written in the text of pages, in the background, for the pages that a viewer shows.
#pragma once

#include <deque>
#include <map>
#include <optional>

#include "base/values/Point.h"
#include "text/search/WebLinks.h"
#include "viewer/core/ShownDocument.h"

namespace qox::View {

class LinkFinder : public std::enable_shared_from_this<LinkFinder> {
public:
  void Start(ShownDocument& shown);
  void Enable(bool enable);  // off at first; pages that are added meanwhile wait
  void Add(uint32_t page);   // it shows, and comes before those that were added earlier
  void Forget(uint32_t page);
  void ForgetAll();
  std::optional<PDF::Text::WebLink> FindAt(uint32_t page, Point point) const;  // on the page

private:
  void Run(ShownDocument& shown);

  std::weak_ptr<ShownDocument> m_shown;
  mutable std::mutex m_lock;  // guards the rest
  bool m_is_enabled = false;
  std::vector<uint32_t> m_waiting;  // the last one comes first
  std::map<uint32_t, std::vector<PDF::Text::WebLink>> m_links;
};

}  // namespace qox::View
