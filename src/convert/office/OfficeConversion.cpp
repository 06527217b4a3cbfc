#include "convert/office/OfficeConversion.h"

#include <algorithm>

#include "convert/flow/FlowConversion.h"
#include "convert/flow/InputFile.h"
#include "ooxml/word/WordInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {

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
    auto document = OOXML::ReadWordDocument(input->CreateInputIterator(), wanted, info);
    if (!data.empty()) Layout::FillTemplate(*document, data, tags, &info);
    return document;
  });
}

RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, const UString& path, SDF::Obj* options) {
  return CreateOfficeConversion(target, OpenInputFile(path), options);
}

Layout::TemplateOptions ReadTemplateOptions(OptionsBase& options) {
  Layout::TemplateOptions tags;
  const OptionValue left = options.Get("TemplateLeftDelimiter"), right = options.Get("TemplateRightDelimiter");
  const OptionValue is_strict = options.Get("TemplateStrictMode");
  if (!left.IsNone()) tags.left = left.GetString().ToStdString();
  if (!right.IsNone()) tags.right = right.GetString().ToStdString();
  if (!is_strict.IsNone()) tags.is_strict = is_strict.GetBool();
  return tags;
}

}  // namespace qox::PDF
