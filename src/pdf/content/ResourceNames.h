// The names by which written content calls its resources. A resource that has a name keeps it.
#pragma once

#include <string>
#include <unordered_map>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

class ResourceNames {
public:
  // Content of the document that goes with this resource dictionary. With `reuse`, what the dictionary names already is
  // not named anew.
  void Begin(SDF::Document& doc, SDF::Obj& resources, bool reuse);
  SDF::Obj* GetResources() const noexcept { return m_resources; }

  // The name as content has it: without its slash, unusual characters escaped. The category is N::XObject or the like;
  // a new name is the prefix and a number.
  std::string GetName(SDF::N category, const char* prefix, const SDF::Obj& resource);
  // Equal settings are one object, for all content that is written into the document.
  std::string GetExtGStateName(const SDF::Dict& settings);

private:
  void NoteExtGState(const SDF::Obj& settings);

  SDF::Document* m_doc = nullptr;
  SDF::Obj* m_resources = nullptr;
  uint32_t m_next_number = 0;
  // By category and by what stands for the resource in a file: a reference, or the value of a direct object.
  std::unordered_map<std::string, std::string> m_names;
  std::unordered_map<std::string, uint32_t> m_ext_gstates;  // the object numbers by the text of the settings
};

}  // namespace qox::PDF
