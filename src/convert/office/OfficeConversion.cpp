#include "convert/office/OfficeConversion.h"

#include <algorithm>

#include "convert/flow/FlowConversion.h"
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
  // A function that is kept must be one that can be copied.
  const std::shared_ptr<Filters::Filter> input = std::move(file);
  return MakeRef<FlowConversion>(target, *copy, [=](RunInfo& info) {
    return OOXML::ReadWordDocument(input->CreateInputIterator(), wanted, info);
  });
}

}  // namespace qox::PDF
