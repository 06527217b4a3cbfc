// The conformance log of a document: codes of what it was found to violate while it was read and checked, and the
// objects that each concerns.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "sdf/doc/DocPart.h"

namespace qox::SDF {
class Obj;
}

namespace qox::PDF::PDFA {

class PDFAComplianceImpl final : public SDF::DocPart {
public:
  explicit PDFAComplianceImpl(SDF::Document&) {}

  int level = 0;             // the PDF/A level that the document is checked for while it is read, 0 for none
  size_t max_ref_objs = 10;  // object numbers kept for a code; 0: all
  bool converts = false;     // reading may mend what it finds; else it changes nothing

  // What content was seen to use while it was read: families of device colours by their number (0 gray, 1 RGB, 2 CMYK),
  // and the colour spaces that were set for the current element.
  std::set<int32_t> device_colors;
  std::set<const SDF::Obj*> element_color_spaces;

  void AddError(int32_t code) { m_errors[code].is_flagged = true; }
  void AddError(int32_t code, const SDF::Obj* object);  // null: none in particular
  void AddError(int32_t code, uint32_t object_number);

  bool IsErrorFlagged(int32_t code) const;
  bool HasFlaggedErrors() const;
  void ClearErrorFlags();  // the object numbers stay
  const std::set<uint32_t>& GetRefs(int32_t code) const;
  std::vector<int32_t> GetCodes() const;  // ascending
  void Forget(int32_t code) { m_errors.erase(code); }
  // Of codes that get the same name, the first one stays.
  void Rename(int32_t (*new_code)(int32_t code));

private:
  struct Entry {
    std::set<uint32_t> objects;
    bool is_flagged = false;
  };
  std::map<int32_t, Entry> m_errors;
};

// The log of a document that is checked for a level up to this one; null for all others.
PDFAComplianceImpl* FindLog(const SDF::Document* doc, int last_level = 12);

}  // namespace qox::PDF::PDFA
