// Frames whose text goes on on a later page, as their marks say. What has no room at the end of a page moves on, and
// comes back when there is room again.
//
//   ... change the text of all pages ...
//   PageChains(session, fonts, divider).Flow(settings);
//   session.Commit();
#pragma once

#include "editor/fonts/FontChoice.h"
#include "editor/reflow/FrameTexts.h"
#include "editor/reflow/Reflow.h"
#include "editor/session/EditSession.h"

namespace qox::PDF::Editor {

class PageChains {
public:
  PageChains(EditSession& session, FontChoice& fonts, WordDivider& divider)
      : m_session(session), m_fonts(fonts), m_divider(divider) {}

  void Flow(const ReflowSettings& settings);

private:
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
