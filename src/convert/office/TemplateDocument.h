// Office files whose text has tags. Each filling with data makes a new document, of pages or for Word.
//
// Another thread may cancel a filling. All else belongs to one thread at a time.
#pragma once

#include <mutex>

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"
#include "layout/template/TemplateFill.h"
#include "ooxml/word/WordInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {

class TemplateDocument final : public RefCountedObject {
public:
  // The options are those of CreateOfficeConversion. Without a file nothing can be filled.
  TemplateDocument(std::unique_ptr<Filters::Filter> file, SDF::Obj* options);
  const char* GetTypeName() const noexcept override { return "TemplateDocument"; }

  PDFDoc Fill(StringRef json);  // raises an error when the tags and the data don't fit
  // The same as a Word file, also without tags. The template may be the file at the path; after an error, an old one is
  // as it was.
  void FillToOffice(StringRef json, const UString& path);
  void FillToOffice(StringRef json, Filters::Filter& out);
  std::string DescribeKeys();  // as JSON

  void Cancel();  // this filling and all later ones
  bool IsCancelled() const noexcept { return m_is_cancelled; }

  // Of the last filling
  ConversionStatus GetStatus() const { return m_last ? m_last->GetStatus() : ConversionStatus::incomplete; }
  const std::string& GetError() const noexcept { return m_error; }
  std::vector<std::string> GetWarnings() const { return m_last ? m_last->GetWarnings() : std::vector<std::string>(); }
  std::string DescribeRun() const { return m_last ? m_last->DescribeRun() : std::string(); }

private:
  std::shared_ptr<Layout::FlowDocument> Read(RunInfo& info, const OOXML::ChangeText& change = {}) const;
  std::unique_ptr<Filters::Filter> FillWord(StringRef json);
  void Run(const RefPtr<DocumentConversion>& conversion, const std::exception_ptr& template_error);

  std::unique_ptr<Filters::Filter> m_file;
  std::shared_ptr<SDF::SDFOptionsBase> m_options;
  OOXML::OfficeOptions m_wanted;
  Layout::TemplateOptions m_tags;
  std::string m_error;
  std::atomic<bool> m_is_cancelled = false;
  std::mutex m_lock;  // of the pointer below
  RefPtr<DocumentConversion> m_last;
};

}  // namespace qox::PDF
