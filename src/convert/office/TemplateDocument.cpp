#include "convert/office/TemplateDocument.h"

#include "base/sys/Path.h"
#include "convert/flow/FlowConversion.h"
#include "convert/office/OfficeConversion.h"
#include "layout/template/TemplateErrors.h"
#include "layout/template/TemplateSchema.h"
#include "ooxml/sheet/SheetInput.h"
#include "ooxml/word/WordInput.h"
#include "ooxml/word/WordOutput.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

namespace {

// No pages: a step that runs as a conversion does, with its status and warnings.
class OfficeFilling final : public DocumentConversion {
public:
  explicit OfficeFilling(std::function<void(RunInfo&)> fill) : DocumentConversion(PDFDoc()), m_fill(std::move(fill)) {}

private:
  Step MakePage(PDFDoc& /*doc*/, RunInfo& info) override {
    m_fill(info);
    return Step::found_no_page;
  }
  void Close() noexcept override {}

  std::function<void(RunInfo&)> m_fill;
};

}  // namespace

TemplateDocument::TemplateDocument(std::unique_ptr<Filters::Filter> file, SDF::Obj* options)
    : m_file(std::move(file)),
      m_options(SDF::SDFOptionsBase::CreateCopy(options)),
      m_wanted(*m_options),
      m_tags(ReadTemplateOptions(*m_options)) {}

std::shared_ptr<Layout::FlowDocument> TemplateDocument::Read(RunInfo& info, const OOXML::ChangeText& change) const {
  QOX_REQUIRE(m_file, "Template filling is not supported for this file type.");
  OOXML::OfficeFile file = OOXML::OpenOfficeFile(m_file->CreateInputIterator(), m_wanted, info);
  if (file.type != OOXML::OfficeFileType::xlsx) return OOXML::ReadWordDocument(std::move(file), m_wanted, info, change);
  const std::string name = GetFileName(m_file->GetFilePath().ConvertToUtf8()).ToStdString();
  return Sheets::SheetInput(std::move(file), m_wanted, info, name).ReadFilled([&](Layout::FlowDocument& document) {
    if (change) change(document, {});
    return true;
  });
}

PDFDoc TemplateDocument::Fill(StringRef json) {
  QOX_REQUIRE(m_file, "Template filling is not supported for this file type.");
  std::exception_ptr template_error;  // callers get it as it is
  const RefPtr<DocumentConversion> conversion = MakeRef<FlowConversion>(PDFDoc(), *m_options, [&](RunInfo& info) {
    return FlowPart{Read(info, [&](Layout::FlowDocument& document, const Layout::ElementCopied& tell) {
      try {
        QOX_REQUIRE(Layout::FillTemplate(document, json, m_tags, &info, tell),
                    "Internal consistency error.");  // it has no tags
      } catch (const Common::Exception&) {
        template_error = std::current_exception();
        throw;
      }
    })};
  });
  Run(conversion, template_error);
  return conversion->GetDoc();
}

void TemplateDocument::Run(const RefPtr<DocumentConversion>& conversion, const std::exception_ptr& template_error) {
  {
    const std::lock_guard lock(m_lock);
    m_last = conversion;
    if (m_is_cancelled) conversion->Cancel();
  }
  conversion->TryConvert();
  m_error = conversion->GetError();
  try {
    if (template_error) std::rethrow_exception(template_error);
  } catch (const Common::Exception& error) {
    m_error = error.GetMessage();
    throw;
  }
  conversion->Convert();  // raises the error of one that has failed
}

std::unique_ptr<Filters::Filter> TemplateDocument::FillWord(StringRef json) {
  QOX_REQUIRE(m_file, "Template filling is not supported for this file type.");
  std::exception_ptr template_error;
  std::unique_ptr<Filters::Filter> filled;
  Run(MakeRef<OfficeFilling>([&](RunInfo& info) {
        try {
          filled = OOXML::FillWordDocument(m_file->CreateInputIterator(), m_wanted, json, m_tags, info);
        } catch (const Layout::TemplateException&) {
          template_error = std::current_exception();
          throw;
        }
      }),
      template_error);
  QOX_REQUIRE(filled, "The conversion was cancelled");
  filled->Seek(0, Filters::Filter::e_begin);
  return filled;
}

void TemplateDocument::FillToOffice(StringRef json, Filters::Filter& out) {
  const std::unique_ptr<Filters::Filter> filled = FillWord(json);
  Filters::FilterReader reader(*filled);
  Filters::FilterWriter writer(out);
  writer.WriteFilter(reader);
  writer.FlushAll();
}

void TemplateDocument::FillToOffice(StringRef json, const UString& path) {
  const std::unique_ptr<Filters::Filter> filled = FillWord(json);
  SDF::WholeFile file(path);
  Filters::FilterReader reader(*filled);
  Filters::FilterWriter writer(file.GetFilter());
  writer.WriteFilter(reader);
  writer.FlushAll();
  file.Finish();
}

std::string TemplateDocument::DescribeKeys() {
  RunInfo info;
  return Layout::DescribeTemplate(*Read(info), m_tags);
}

void TemplateDocument::Cancel() {
  const std::lock_guard lock(m_lock);
  m_is_cancelled = true;
  if (m_last) m_last->Cancel();
}

}  // namespace qox::PDF
