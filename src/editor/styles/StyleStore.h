// The styles that a document keeps for text that was edited, by their kinds: Para, Field and others.
//
//   catalog /Ulvex << /NamedStyles << /Para [style ...]  /Field [style ...] >>  /MaxGID  /ModDate >>
//
// They are read into memory. Save writes those that are in use; without any, the catalog stays as it is.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::PDF::Editor {

class StyleStore {
public:
  explicit StyleStore(SDF::Document& doc);

  // The newest one whose entry has this value; null when there is none.
  SDF::Obj* Find(const std::string& kind, const std::string& key, const SDF::Obj& value) const;
  uint32_t GetNextId(const std::string& kind) const;  // that no style has in its /ID
  SDF::Obj& Add(const std::string& kind);             // with a name of its own
  // Of text in this font and size; the same one the next time
  SDF::Obj& GetParagraphStyle(const std::string& font_name, double size);
  // A style that can be changed without others noticing: it says what this one says, or inherits from it.
  SDF::Obj& Derive(SDF::Obj& style);

  uint32_t AddFrameId() noexcept { return ++m_last_frame; }
  void NoteFrameId(uint32_t id) noexcept { m_last_frame = std::max(m_last_frame, id); }

  void SaveFrameId();  // the last one, so that the next session goes on from there
  void Save(const std::set<const SDF::Obj*>& used);

private:
  SDF::Obj* FindParagraphStyle(const std::string& font_name, double size) const;

  SDF::Document& m_doc;
  std::map<std::string, std::vector<SDF::Obj*>> m_styles;
  uint32_t m_last_frame = 0;
};

}  // namespace qox::PDF::Editor
