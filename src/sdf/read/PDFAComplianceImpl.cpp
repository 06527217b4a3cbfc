/*
 * Keeps one entry per finding code, with a flag and a set of object numbers. An error for a direct
 * or null object is stored under its code alone, one for an indirect object with its number too.
 * FindLog hands the log out only if the document's level is set and within the caller's limit.
 */
#include "sdf/read/PDFAComplianceImpl.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::PDFA {

void PDFAComplianceImpl::AddError(int32_t code, const SDF::Obj* object) {
  if (object && object->GetIndirect()) return AddError(code, object->GetObjNum());
  AddError(code);
}

void PDFAComplianceImpl::AddError(int32_t code, uint32_t object_number) {
  Entry& entry = m_errors[code];
  entry.is_flagged = true;
  // A set holds distinct numbers, so a repeated object takes up no room. Once the limit is reached
  // the code is still flagged, but new numbers are dropped.
  if (max_ref_objs == 0 || entry.objects.size() < max_ref_objs) entry.objects.insert(object_number);
}

bool PDFAComplianceImpl::IsErrorFlagged(int32_t code) const {
  auto found = m_errors.find(code);
  return found != m_errors.end() && found->second.is_flagged;
}

bool PDFAComplianceImpl::HasFlaggedErrors() const {
  return std::any_of(m_errors.begin(), m_errors.end(), [](const auto& error) { return error.second.is_flagged; });
}

void PDFAComplianceImpl::ClearErrorFlags() {
  // The entries themselves stay, so GetCodes still lists these codes and GetRefs still finds them.
  for (auto& [code, entry] : m_errors) entry.is_flagged = false;
}

const std::set<uint32_t>& PDFAComplianceImpl::GetRefs(int32_t code) const {
  auto itr = m_errors.find(code);
  QOX_REQUIRE_AS("itr != _err.end()", itr != m_errors.end(), "Bad error id");
  return itr->second.objects;
}

std::vector<int32_t> PDFAComplianceImpl::GetCodes() const {
  std::vector<int32_t> codes;
  for (const auto& error : m_errors) codes.push_back(error.first);
  return codes;
}

void PDFAComplianceImpl::Rename(int32_t (*new_code)(int32_t code)) {
  std::map<int32_t, Entry> renamed;
  // Old codes come in ascending order: if 5 and 9 both become 7, the entry of 5 stays, and the
  // objects and flag of 9 are lost.
  for (auto& [code, entry] : m_errors) renamed.try_emplace(new_code(code), std::move(entry));
  m_errors = std::move(renamed);
}

PDFAComplianceImpl* FindLog(const SDF::Document* doc, int last_level) {
  auto* log = doc ? doc->FindPart<PDFAComplianceImpl>() : nullptr;
  return log && log->level && log->level <= last_level ? log : nullptr;
}

}  // namespace qox::PDF::PDFA
