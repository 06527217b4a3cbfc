#include "convert/office/OfficeConversion.h"

#include <algorithm>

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

ReadPart ReadSheets(OOXML::OfficeFile file, const OfficeRequest& wanted) {
  return [file = std::make_shared<OOXML::OfficeFile>(std::move(file)), options = wanted.options,
          sheets = std::shared_ptr<Sheets::SheetInput>()](RunInfo& info) mutable {
    if (!sheets) sheets = std::make_shared<Sheets::SheetInput>(std::move(*file), options, info);
    FlowPart page{sheets->Read()};
    page.end = sheets->GetProgress();
    return page;
  };
}

// What makes documents of an open file. All kinds that aren't listed are refused by the first.
struct OfficeReader {
  OOXML::OfficeFileType type;
  ReadPart (*open)(OOXML::OfficeFile file, const OfficeRequest& wanted);
};
constexpr OfficeReader kReaders[] = {{OOXML::OfficeFileType::docx, ReadWord},
                                     {OOXML::OfficeFileType::pptx, ReadSlides},
                                     {OOXML::OfficeFileType::xlsx, ReadSheets}};

ReadPart OpenParts(std::unique_ptr<Filters::Filter> source, const OfficeRequest& wanted, RunInfo& info) {
  OOXML::OfficeFile file = OOXML::OpenOfficeFile(std::move(source), wanted.options, info);
  const auto* reader = std::ranges::find(kReaders, file.type, &OfficeReader::type);
  return (reader == std::end(kReaders) ? kReaders : reader)->open(std::move(file), wanted);
}

// Damaged files with such a name get an error that tells what is wrong.
bool IsOfficeName(StringRef extension) {
  constexpr StringRef kOthers[] = {".ppt", ".pps", ".pot", ".xls", ".xlt"};
  return IsOfficeExtension(extension) || std::ranges::find(kOthers, extension) != std::end(kOthers);
}

}  // namespace

bool IsOfficeExtension(StringRef extension) {
  constexpr StringRef kExtensions[] = {".docx", ".docm", ".dotx", ".dotm", ".doc",  ".dot",  ".rtf",  ".pptx", ".pptm",
                                       ".ppsx", ".ppsm", ".potx", ".potm", ".xlsx", ".xlsm", ".xltx", ".xltm"};
  return std::ranges::find(kExtensions, extension) != std::end(kExtensions);
}

RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                  SDF::Obj* options) {
  const std::shared_ptr<SDF::SDFOptionsBase> copy = SDF::SDFOptionsBase::CreateCopy(options);
  OfficeRequest wanted{OOXML::OfficeOptions(*copy), ReadTemplateOptions(*copy), {}};
  const OptionValue data = copy->Get("TemplateParamsJson");
  if (!data.IsNone()) wanted.data = data.GetString().ToStdString();
  const std::shared_ptr<Filters::Filter> input = std::move(file);
  return MakeRef<FlowConversion>(target, *copy, [=, read = ReadPart()](RunInfo& info) mutable {
    if (!read) read = OpenParts(input->CreateInputIterator(), wanted, info);
    return read(info);
  });
}

RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, const UString& path, SDF::Obj* options) {
  auto file = OpenInputFile(path);
  const bool is_office = IsOfficeName(FindExtension(path, options)) ||
                         OOXML::DetermineOfficeFileType(*file) != OOXML::OfficeFileType::unknown;
  QOX_REQUIRE(is_office, "This file type is not supported for Lumosa builtin conversion!");
  return CreateOfficeConversion(target, std::move(file), options);
}

Layout::TemplateOptions ReadTemplateOptions(OptionsBase& options) {
  Layout::TemplateOptions tags;
  const auto take = [&options](const char* name, std::string& into) {  // its text is good until the next Get
    const OptionValue given = options.Get(name);
    if (!given.IsNone()) into = given.GetString().ToStdString();
  };
  take("TemplateLeftDelimiter", tags.left);
  take("TemplateRightDelimiter", tags.right);
  const OptionValue is_strict = options.Get("TemplateStrictMode");
  if (!is_strict.IsNone()) tags.is_strict = is_strict.GetBool();
  return tags;
}

}  // namespace qox::PDF
