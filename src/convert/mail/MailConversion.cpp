#include "convert/mail/MailConversion.h"

#include "addons/html/HtmlConverter.h"
#include "addons/html/HtmlModule.h"
#include "base/text/NumberFormat.h"
#include "convert/flow/FlowConversion.h"
#include "convert/flow/PageFunction.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/input/text/TextInput.h"
#include "legacy/mail/mime/MimeMessage.h"
#include "legacy/mail/outlook/OutlookMessage.h"
#include "legacy/mail/page/HtmlPage.h"
#include "legacy/mail/page/MailPage.h"
#include "legacy/rtf/story/Rtf.h"
#include "ooxml/word/WordInput.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/SDFOptionsBase.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {

namespace {

using Legacy::MailBody;
using Legacy::Message;

Message ReadMessage(ByteSpan file) {
  constexpr size_t kMost = 0x7FFFFFFF;
  QOX_REQUIRE(file.bytes.size() <= kMost, "The message is too long.");
  Message message = Legacy::CompoundFile::IsCompoundFile(file.AsText())
                        ? Legacy::ReadOutlookMessage(Legacy::CompoundFile(std::move(file)))
                        : Legacy::ReadMimeMessage(file.AsText());
  const bool has_text = !message.body.empty();
  QOX_REQUIRE(has_text || !message.to.empty() || !message.cc.empty() || !message.bcc.empty(), "The message is empty.");
  return message;
}

Message ReadMessage(Filters::Filter& file) {
  try {
    file.Seek(0, Filters::Filter::e_begin);
    return ReadMessage(ByteSpan(Filters::ReadAll(file)));
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception&) {
    QOX_FAIL("Failed to extract the body of the email. Make sure that the file is a valid MSG or EML file.");
  }
}

std::shared_ptr<const Layout::FlowDocument> ReadRtf(const Message& message, const OOXML::OfficeOptions& options,
                                                    RunInfo& info) {
  const ByteSpan rtf({message.body.begin(), message.body.end()});
  OOXML::OfficeFile file{OOXML::OfficeFileType::docx,
                         Legacy::ConvertRtf(rtf, info, [&](XML::Tree& tree, const XML::Node& body) {
                           Legacy::AddMailHeader(message, options.locale, tree, body);
                         })};
  file.main = file.package->Related("/officeDocument");
  return OOXML::ReadWordDocument(std::move(file), options, info);
}

// A text has the paper that office files have by default.
std::shared_ptr<const Layout::FlowDocument> ReadText(const Message& message, const OOXML::OfficeOptions& options) {
  const std::shared_ptr<SDF::SDFOptionsBase> page = SDF::SDFOptionsBase::CreateCopy(nullptr);
  page->PutNumber("PageWidth", options.page_width.value_or(8.5));
  page->PutNumber("PageHeight", options.page_height.value_or(11));
  page->PutNumber("MarginTop", options.margin_top.value_or(1));
  page->PutNumber("MarginBottom", options.margin_bottom.value_or(1));
  page->PutNumber("MarginLeft", options.margin_left.value_or(1));
  page->PutNumber("MarginRight", options.margin_right.value_or(1));
  return Layout::ReadPlainText(Legacy::MakeTextPage(message, options.locale), *page, false);
}

std::string FormatInches(double length) { return FormatDouble(length, 2) + "in"; }

// A browser lays it out, all pages at once.
RefPtr<DocumentConversion> CreateHtmlConversion(const PDFDoc& target, Message& message,
                                                const OOXML::OfficeOptions& options) {
  const bool is_there = FindHtmlModule() != HtmlModule::none;
  QOX_REQUIRE_AS("HTML2PDF::IsModuleAvailable()", is_there,
                 "HTML body detected in email file, but HTML to PDF conversion module is not available.\n%s",
                 DescribeMissingHtmlModule().c_str());
  const auto converter = std::make_shared<HtmlConverter>();
  converter->SetSandboxForUser();
  converter->SetPaperSize(FormatInches(options.page_width.value_or(8.5)),
                          FormatInches(options.page_height.value_or(11)));
  converter->SetMargins(FormatInches(options.margin_top.value_or(1)), FormatInches(options.margin_bottom.value_or(1)),
                        FormatInches(options.margin_left.value_or(1)), FormatInches(options.margin_right.value_or(1)));
  WebPageSettings settings;
  settings.SetAllowJavaScript(false);
  converter->InsertFromHtmlString(Legacy::MakeHtmlPage(message, options.locale), settings);
  return CreateConversion(target, [converter](PDFDoc& doc) {
    converter->Convert(doc);
    return false;
  });
}

// Makes the pages by the conversion of the body, then embeds the files.
class MailConversion final : public DocumentConversion {
public:
  MailConversion(const PDFDoc& target, RefPtr<DocumentConversion> body, std::vector<Legacy::MailFile> files)
      : DocumentConversion(target), m_body(std::move(body)), m_files(std::move(files)) {}

  void Cancel() noexcept override {
    DocumentConversion::Cancel();
    m_body->Cancel();
  }

private:
  Step MakePage(PDFDoc& doc, RunInfo& info) override {
    const uint32_t count = m_body->GetPageCount();
    m_body->ConvertNextPage();
    info.Check();
    info.progress = m_body->GetProgress();
    const std::vector<std::string>& warnings = m_body->GetWarnings();
    while (info.warnings.size() < warnings.size()) info.Warn(warnings[info.warnings.size()]);
    if (m_body->GetStatus() == ConversionStatus::failed) m_body->RaiseFailure();
    const bool has_page = m_body->GetPageCount() > count;
    if (m_body->GetStatus() == ConversionStatus::incomplete) return has_page ? Step::made_page : Step::waits;
    const auto lock = LockFor(info, doc);
    EmbedFiles(doc);
    return has_page ? Step::made_last_page : Step::found_no_page;
  }

  // Under the first free names, as callers may convert several messages into one document.
  void EmbedFiles(PDFDoc& doc) const {
    SDF::Document& objects = doc.GetDocument();
    uint32_t number = 0;
    for (const Legacy::MailFile& file : m_files) {
      std::string key;
      do key = "attachment_" + std::to_string(++number);
      while (SDF::NameTree::Find(objects, SDF::N::EmbeddedFiles).GetValue(key));
      const UString name(StringRef(file.name.empty() ? key : file.name));
      doc.AddFileAttachment(UString(StringRef(key)), FileSpec::Create(objects, key, name, file.data));
    }
  }

  void Close() noexcept override { m_files.clear(); }
  std::string DescribeError(const std::string& reason) const override { return reason; }

  const RefPtr<DocumentConversion> m_body;
  std::vector<Legacy::MailFile> m_files;
};

}  // namespace

bool IsMailExtension(StringRef extension) { return extension == ".msg" || extension == ".eml"; }

bool IsOutlookMessage(Filters::Filter& file) {
  const std::unique_ptr<Filters::Filter> stream = file.CreateInputIterator();
  stream->Seek(0, Filters::Filter::e_begin);
  unsigned char start[8];
  const size_t size = Filters::FilterReader(*stream).Read(start, sizeof start);
  if (!Legacy::CompoundFile::IsCompoundFile({start, size})) return false;
  stream->Seek(0, Filters::Filter::e_begin);
  return Legacy::IsOutlookMessage(Legacy::CompoundFile(Filters::ReadAll(*stream)));
}

RefPtr<DocumentConversion> CreateMailConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                SDF::Obj* options) {
  const std::shared_ptr<SDF::SDFOptionsBase> copy = SDF::SDFOptionsBase::CreateCopy(options);
  const OOXML::OfficeOptions wanted(*copy);
  const auto message = std::make_shared<Message>(ReadMessage(*file));
  RefPtr<DocumentConversion> body;
  if (message->kind == MailBody::html) body = CreateHtmlConversion(target, *message, wanted);
  std::vector<Legacy::MailFile> files = std::move(message->files);
  if (!body)
    body = MakeRef<FlowConversion>(target, *copy, [=](RunInfo& info) {
      return FlowPart{message->kind == MailBody::rtf ? ReadRtf(*message, wanted, info) : ReadText(*message, wanted)};
    });
  return MakeRef<MailConversion>(target, std::move(body), std::move(files));
}

}  // namespace qox::PDF
