#include "convert/office/TemplateDocument.h"

#include "base/sys/Path.h"
#include "convert/flow/FlowConversion.h"
#include "convert/office/OfficeConversion.h"
#include "layout/template/TemplateSchema.h"
#include "ooxml/sheet/SheetInput.h"
#include "ooxml/word/WordInput.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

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
  return conversion->GetDoc();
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
