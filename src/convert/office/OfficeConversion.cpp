#include "convert/office/OfficeConversion.h"

#include "base/sys/Path.h"
#include "base/values/FindOption.h"
#include "convert/flow/FlowConversion.h"
#include "convert/flow/InputFile.h"
#include "ooxml/office/OfficeFile.h"
#include "ooxml/sheet/SheetInput.h"
#include "ooxml/slide/pages/SlideInput.h"
#include "ooxml/word/WordInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {

namespace {

struct OfficeRequest {
  OOXML::OfficeOptions options;
  Layout::TemplateOptions tags;
  std::string data;  // for them; empty: none
};

ReadPart ReadWord(OOXML::OfficeFile file, const OfficeRequest& wanted) {
  // A function that is kept must be one that can be copied.
  const auto kept = std::make_shared<OOXML::OfficeFile>(std::move(file));
  return [=](RunInfo& info) {
    const OOXML::ChangeText fill = [&](Layout::FlowDocument& document, const Layout::ElementCopied& tell) {
      if (!wanted.data.empty()) Layout::FillTemplate(document, wanted.data, wanted.tags, &info, tell);
    };
    return FlowPart{OOXML::ReadWordDocument(std::move(*kept), wanted.options, info, fill)};
  };
}

ReadPart ReadSlides(OOXML::OfficeFile file, const OfficeRequest& wanted) {
  return [file = std::make_shared<OOXML::OfficeFile>(std::move(file)), options = wanted.options,
          slides = std::shared_ptr<Slides::SlideInput>()](RunInfo& info) mutable {
    if (!slides) slides = std::make_shared<Slides::SlideInput>(std::move(*file), options, info);
    FlowPart slide{slides->Read(info)};
    slide.end = slides->GetProgress();
    return slide;
  };
}

// A workbook without tags is none to be filled.
ReadPart ReadSheets(const std::shared_ptr<Sheets::SheetInput>& sheets, const OfficeRequest& wanted) {
  return [=, is_filled = false](RunInfo& info) mutable {
    if (!wanted.data.empty() && !std::exchange(is_filled, true))
      if (auto filled = sheets->ReadFilled([&](Layout::FlowDocument& document) {
            return Layout::FillTemplate(document, wanted.data, wanted.tags, &info);
          }))
        return FlowPart{std::move(filled)};
    FlowPart page{sheets->Read()};
    page.end = sheets->GetProgress();
    return page;
  };
}

// The file is opened when somebody first asks for something of it.
class OfficeParts final : public iSheetSource {
public:
  OfficeParts(std::shared_ptr<Filters::Filter> input, OfficeRequest wanted)
      : m_input(std::move(input)), m_wanted(std::move(wanted)) {}

  FlowPart Read(RunInfo& info) {
    Open(info);
    return m_read(info);
  }

  std::string GetName() const override { return m_sheets ? m_sheets->GetSheetName() : std::string(); }
  uint32_t CountNextCells(RunInfo& info) override {
    Open(info);
    return m_sheets ? m_sheets->CountNextCells() : 0;
  }
  bool SkipNextSheet(RunInfo& info) override {
    Open(info);
    return !m_sheets || m_sheets->SkipSheet();
  }

private:
  void Open(RunInfo& info) {
    if (m_read) return;
    OOXML::OfficeFile file = OOXML::OpenOfficeFile(m_input->CreateInputIterator(), m_wanted.options, info);
    if (file.type == OOXML::OfficeFileType::xlsx) {
      m_sheets = std::make_shared<Sheets::SheetInput>(
          std::move(file), m_wanted.options, info, GetFileName(m_input->GetFilePath().ConvertToUtf8()).ToStdString());
      m_read = ReadSheets(m_sheets, m_wanted);
    } else {
      m_read = file.type == OOXML::OfficeFileType::pptx ? ReadSlides(std::move(file), m_wanted)
                                                        : ReadWord(std::move(file), m_wanted);
    }
  }

  const std::shared_ptr<Filters::Filter> m_input;
  const OfficeRequest m_wanted;
  ReadPart m_read;
  std::shared_ptr<Sheets::SheetInput> m_sheets;  // null for other files
};

}  // namespace

bool IsOfficeExtension(StringRef extension) {
  constexpr StringRef kExtensions[] = {".docx", ".docm", ".dotx", ".dotm", ".doc",  ".dot", ".rtf", ".pptx",
                                       ".pptm", ".ppsx", ".ppsm", ".potx", ".potm", ".ppt", ".pps", ".pot",
                                       ".xlsx", ".xlsm", ".xltx", ".xltm", ".xls",  ".xlt"};
  return std::ranges::find(kExtensions, extension) != std::end(kExtensions);
}

RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                  SDF::Obj* options) {
  const std::shared_ptr<SDF::SDFOptionsBase> copy = SDF::SDFOptionsBase::CreateCopy(options);
  OfficeRequest wanted{OOXML::OfficeOptions(*copy), ReadTemplateOptions(*copy), {}};
  ReadOption(*copy, "TemplateParamsJson", wanted.data);
  const auto parts = std::make_shared<OfficeParts>(std::move(file), std::move(wanted));
  return MakeRef<FlowConversion>(
      target, *copy, [parts](RunInfo& info) { return parts->Read(info); }, parts);
}

RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, const UString& path, SDF::Obj* options) {
  auto file = OpenInputFile(path);
  const bool is_office = IsOfficeExtension(FindExtension(path, options)) ||
                         OOXML::DetermineOfficeFileType(*file) != OOXML::OfficeFileType::unknown;
  QOX_REQUIRE(is_office, "This file type is not supported for Lumosa builtin conversion!");
  return CreateOfficeConversion(target, std::move(file), options);
}

Layout::TemplateOptions ReadTemplateOptions(OptionsBase& options) {
  Layout::TemplateOptions tags;
  ReadOption(options, "TemplateLeftDelimiter", tags.left);
  ReadOption(options, "TemplateRightDelimiter", tags.right);
  ReadOption(options, "TemplateStrictMode", tags.is_strict);
  return tags;
}

}  // namespace qox::PDF
