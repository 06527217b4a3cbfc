// One run over a document: what it is checked for, whether it is mended on the way, and what was found.
//
//   if (dict.FindObj(N::TR) && run.Report(Finding::transfer_function, &dict)) dict.Erase(N::TR);
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "tools/conformance/run/Finding.h"

namespace qox::PDF::PDFA {

// PDF/A-1a, 1b, 2a, 2b, 2u, 3a, 3b, 3u, 4, 4e, 4f and PDF/UA-1, from 1 on
enum Level : int32_t { e_1a = 1, e_1b, e_2a, e_2b, e_2u, e_3a, e_3b, e_3u, e_4, e_4e, e_4f, e_ua1 };

struct RunSettings {
  int32_t level = e_1b;
  bool converts = false;  // mends what it can
  bool stops_at_first = false;
  uint32_t max_ref_objs = 10;  // object numbers kept for a finding; 0: all
  bool flattens = false;       // pages that a conversion to part 1 would change too much
  uint32_t dpi = 300;
  std::string language{};       // of documents that state none
  std::string structure{};      // what is on the pages: see PageZones.h; a conversion makes tags of it
  std::string figure_prefix{};  // of the texts that stand for figures then
  // Of an attachment within others
  int depth = 0;
  std::shared_ptr<std::map<std::string, bool>> archives{};  // those that were checked, by digest
};

// Ends a run that stops at the first finding. It is no error, so nobody takes it for damage.
struct FirstFinding {};

class ConformanceRun {
public:
  ConformanceRun(PDFDoc document, const RunSettings& run_settings);
  ConformanceRun(const ConformanceRun&) = delete;

  const RunSettings settings;
  PDFDoc doc;

  int32_t GetLevel() const noexcept { return settings.level; }
  int GetPart() const noexcept { return m_part; }  // of PDF/A; 0 for PDF/UA
  bool IsPDFA() const noexcept { return GetLevel() >= e_1a && GetLevel() <= e_4f; }
  bool IsPDFUA() const noexcept { return GetLevel() == e_ua1; }
  bool IsPart1() const noexcept { return IsPDFA() && m_part == 1; }
  bool IsPart4() const noexcept { return IsPDFA() && m_part == 4; }
  bool IsFrom2On() const noexcept { return IsPDFA() && m_part >= 2; }
  bool NeedsStructure() const noexcept { return GetLevel() == e_1a || GetLevel() == e_2a || GetLevel() == e_3a; }
  bool NeedsUnicode() const noexcept { return NeedsStructure() || GetLevel() == e_2u || GetLevel() == e_3u; }
  bool Converts() const noexcept { return settings.converts; }

  // True when the caller is to mend it. The object may be null.
  bool Report(Finding finding, const SDF::Obj* object = nullptr);
  // What fails costs no other step. It is reported as damage of the object, which may be null.
  template <class Step>
  void Try(Finding damage, const SDF::Obj* object, Step&& step) {
    try {
      step();
    } catch (const Common::Exception&) {
      ReportDamage(damage, object);
    }
  }

  PDFAComplianceImpl& GetLog() const noexcept { return m_log; }

  // Whether a file that is attached to the document is an archive itself, as some levels want it.
  std::function<bool(const std::vector<unsigned char>& file)> is_archive;

private:
  void ReportDamage(Finding damage, const SDF::Obj* object);

  int m_part;
  PDFAComplianceImpl& m_log;
};

}  // namespace qox::PDF::PDFA
