// Reads all that pages show, and what is drawn for annotations, and checks each element. Content that many pages share
// is read once.
//
// A conversion changes nothing while it reads. What has to be written anew is listed, and done at the end.
#pragma once

#include <functional>
#include <map>
#include <set>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/content/ElementWriter.h"
#include "tools/conformance/content/ColorCheck.h"

namespace qox::PDF::PDFA {

// Text has checks of its own, for the fonts and for each character.
class iTextChecks {
public:
  virtual void CheckText(Element& text, const ContentPlace& place) = 0;
  // Of text that is written anew: false when it needs no change, else it was written.
  virtual bool WriteText(Element& text, ElementWriter& out) = 0;

protected:
  ~iTextChecks() = default;
};

class ContentChecks {
public:
  ContentChecks(ConformanceRun& run, OutputIntents& intents, Profiles& profiles);
  iTextChecks* texts = nullptr;

  // These tell whether the content is transparent anywhere.
  bool CheckPage(const Page& page);
  bool CheckForm(SDF::Obj& form, const Page& page);                   // that an annotation has
  bool CheckGlyph(const CharData& glyph, const ContentPlace& place);  // of the text that is being checked
  void CheckThumbnail(const Page& page);

  void Rewrite(const ContentPlace& place) { m_rewritten.emplace(place.owner, place); }
  void Finish();  // in a conversion

private:
  template <class Open>
  bool Enter(SDF::Obj& content, ContentPlace place, Open open);
  bool Walk(const ContentPlace& place);
  void CheckGroup(const SDF::Obj& content, const ContentPlace& place);
  Element* ReadNext(const ContentPlace& place);
  bool CheckElement(Element& element, const ContentPlace& place);
  bool CheckState(const Element& element, const ContentPlace& place);
  void CheckOverprint(const Element& element, const ContentPlace& place);
  bool CheckPaint(const Element& element, bool fill, const ContentPlace& place);
  bool CheckImage(Element& image, const ContentPlace& place);
  bool CheckImageObject(SDF::Obj& image);
  void CheckMaskObject(SDF::Obj* mask);
  bool CheckFormObject(Element& element, const ContentPlace& place);
  void CheckSettings(const SDF::Obj* resources);
  void CheckSetting(SDF::Obj& settings);
  void CheckCollected(const ContentPlace& place);

  ConformanceRun& m_run;
  ColorCheck m_colors;
  ElementReaderImpl m_reader;
  std::map<const SDF::Obj*, bool> m_known;                   // content that was read, and whether it is transparent
  std::set<const SDF::Obj*> m_resources, m_images, m_forms;  // that were checked
  std::map<const SDF::Obj*, ContentPlace> m_rewritten;
  std::set<SDF::Obj*> m_settings;  // of all content, for what only a part of it may not have
  bool m_has_wrong_overprint = false;
  bool m_overprints_device_cmyk = false;  // which is wrong, too, once it has a profile
};

}  // namespace qox::PDF::PDFA
