// Frames whose text goes on on a later page, as their marks say. What has no room at the end of a page moves on, and
// comes back when there is room again.
//
//   ... change the text of all pages ...
//   const std::set<uint32_t> overset = PageChains(session, fonts, divider).Flow(settings, changed_pages);
//   session.Commit();
#pragma once

#include <set>

#include "editor/fonts/FontChoice.h"
#include "editor/reflow/FrameTexts.h"
#include "editor/reflow/Reflow.h"
#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

class PageChains {
public:
  PageChains(EditSession& session, FontChoice& fonts, WordDivider& divider)
      : m_session(session), m_fonts(fonts), m_divider(divider) {}

  // Returns those of the pages on which text still doesn't fit, with the ones on which it went on.
  std::set<uint32_t> Flow(const ReflowSettings& settings, std::set<uint32_t> pages);

private:
  void FlowAll(const ReflowSettings& settings, std::set<uint32_t>& pages);

  // A frame of a page, and where its last baseline may stand
  struct End {
    uint32_t page;
    size_t frame;
    double bottom;
  };

  std::optional<End> FindEnd(uint32_t page, size_t frame) const;
  std::optional<End> FindNext(uint32_t page, size_t frame) const;
  void SetLines(const End& end);
  bool MoveOn(const End& end, const End& next);
  bool BringBack(const End& end, const End& next);
  bool Carry(const End& from, const End& to, ParagraphTexts& texts, bool to_front);

  EditSession& m_session;
  FontChoice& m_fonts;
  WordDivider& m_divider;
};

}  // namespace qox::PDF::Editor
