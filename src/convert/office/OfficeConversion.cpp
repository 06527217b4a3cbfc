#include "convert/office/OfficeConversion.h"

#include <algorithm>

#include "convert/flow/FlowConversion.h"
#include "convert/flow/InputFile.h"
#include "ooxml/office/OfficeFile.h"
#include "ooxml/word/WordInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {

namespace {

// Damaged files with such a name get an error that tells what is wrong.
bool IsOfficeName(StringRef extension) {
  constexpr StringRef kOthers[] = {".doc", ".dot", ".rtf", ".pptx", ".pptm", ".ppsx", ".ppsm", ".potx", ".potm",
                                   ".ppt", ".pps", ".pot", ".xlsx", ".xlsm", ".xltx", ".xltm", ".xls",  ".xlt"};
  return IsOfficeExtension(extension) || std::ranges::find(kOthers, extension) != std::end(kOthers);
}

}  // namespace

bool IsOfficeExtension(StringRef extension) {
  constexpr StringRef kExtensions[] = {".docx", ".docm", ".dotx", ".dotm"};
  return std::ranges::find(kExtensions, extension) != std::end(kExtensions);
}

RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                  SDF::Obj* options) {
  const std::shared_ptr<SDF::SDFOptionsBase> copy = SDF::SDFOptionsBase::CreateCopy(options);
  const OOXML::OfficeOptions wanted(*copy);
  const Layout::TemplateOptions tags = ReadTemplateOptions(*copy);
  const OptionValue given = copy->Get("TemplateParamsJson");
  const std::string data = given.IsNone() ? "" : given.GetString().ToStdString();
  // A function that is kept must be one that can be copied.
  const std::shared_ptr<Filters::Filter> input = std::move(file);
  return MakeRef<FlowConversion>(target, *copy, [=](RunInfo& info) {
    const OOXML::ChangeText fill = [&](Layout::FlowDocument& document, const Layout::ElementCopied& tell) {
      if (!data.empty()) Layout::FillTemplate(document, data, tags, &info, tell);
    };
    return OOXML::ReadWordDocument(input->CreateInputIterator(), wanted, info, fill);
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
