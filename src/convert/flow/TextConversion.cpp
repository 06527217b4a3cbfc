/*
 * Turns a text file into a flow conversion. The extension decides at once whether it is laid out
 * as source code; the text itself is read only when FlowConversion calls the function it keeps.
 */
#include "convert/flow/TextConversion.h"

#include <algorithm>
#include <array>

#include "convert/flow/FlowConversion.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/input/text/TextInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {

RefPtr<DocumentConversion> CreateTextConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                StringRef extension, SDF::Obj* options) {
  constexpr std::array source_code = {".xml", ".cpp", ".hpp"};
  // The extension needs its dot to match. The function below holds this answer and not the
  // extension.
  const bool is_source_code = std::ranges::find(source_code, extension) != source_code.end();
  // A function that is kept must be one that can be copied.
  const std::shared_ptr<Filters::Filter> input = std::move(file);
  // Shared, so that copies of the function use one set of options.
  const std::shared_ptr<SDF::SDFOptionsBase> copy = SDF::SDFOptionsBase::CreateCopy(options);
  return MakeRef<FlowConversion>(target, *copy, [=](RunInfo&) {
    const std::vector<unsigned char> text = Filters::ReadAll(*input);
    return FlowPart{Layout::ReadPlainText({text.data(), text.size()}, *copy, is_source_code)};
  });
}

}  // namespace qox::PDF
