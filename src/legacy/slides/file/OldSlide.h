// A slide, master or notes page of an old presentation while its part is written: its records, and what its colours,
// pictures and links are in the part. Pictures and links have relationships named by their numbers, so that these stand
// before the part is written.
#pragma once

#include "legacy/drawing/DrawingLook.h"
#include "legacy/slides/file/OldDeck.h"
#include "legacy/slides/file/OldSlideRecords.h"

namespace qox::Legacy {

inline std::string GetLinkId(uint32_t id) { return "rIdL" + std::to_string(id); }
std::string GetPictureId(const OldDeck& deck, uint32_t number);  // empty: there is none that could be shown

class OldSlide {
public:
  // A SlideRecord: slide, also for title masters, main_master or notes; 0: it can't be read
  static uint16_t FindKind(const OldDeck& deck, const OldDeck::Sheet& sheet);
  static bool IsThere(const OldDeck& deck, const OldDeck::Sheet& sheet) { return FindKind(deck, sheet) != 0; }
  // Raises an error when there is no such record.
  OldSlide(const OldDeck& deck, const OldDeck::Sheet& sheet);
  OldSlide(const OldSlide&) = delete;
  OldSlide& operator=(const OldSlide&) = delete;

  const OldDeck& GetDeck() const noexcept { return m_deck; }
  const OldDeck::Sheet& GetSheet() const noexcept { return m_sheet; }
  const OfficeRecord& GetRecord() const noexcept { return *m_record; }
  const LookSource& GetLookSource() const noexcept { return m_source; }

  uint32_t GetMaster() const noexcept { return m_master; }  // its identifier; 0: this is a main master
  uint32_t GetNotes() const noexcept { return m_notes; }    // their identifier; 0: there are none
  bool IsTitleSlide() const noexcept { return m_layout == 0; }
  bool ShowsMaster() const noexcept { return m_flags & 1; }
  bool TakesColours() const noexcept { return m_flags & 2; }  // from its master, as the next one
  bool TakesBackground() const noexcept { return m_flags & 4; }

  // The shapes: what lies in the group of all of them, whose own one comes first. Null: there are none.
  const OfficeRecord* FindShapes() const noexcept;
  const OfficeRecord* FindBackground() const noexcept;
  const OfficeRecord* FindColours() const noexcept;

private:
  const OldDeck& m_deck;
  const OldDeck::Sheet m_sheet;
  const RecordTree m_tree;
  const OfficeRecord* m_record;
  LookSource m_source;
  uint32_t m_master = 0, m_notes = 0, m_layout = UINT32_MAX;
  uint16_t m_flags = 7;
};

// a:srgbClr or a:schemeClr for a colour as LookSource has it
const XML::Node& WriteSlideColour(XML::Tree& tree, const XML::Node& parent, uint32_t colour);

}  // namespace qox::Legacy
