#include "convert/flow/TextConversion.h"

#include <array>

#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "convert/flow/FlowConversion.h"
#include "io/streams/StdFile.h"
#include "layout/input/text/TextInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF::Convert {
namespace {

bool IsSourceCode(const std::string& path, OptionsBase& options) {
  const OptionValue given = options.Get("FileExtension");
  const std::string extension = given.IsNone() || given.GetString().empty()
                                    ? SplitFileExtension(path).second.ToStdString()
                                    : given.GetString().ToStdString();
  constexpr std::array kinds = {"xml", "cpp", "hpp"};
  return std::ranges::any_of(
      kinds, [&](StringRef kind) { return kind.EqualsIgnoreCase(StringRef(extension).TrimStart(".")); });
}

void Append(PDFDoc& doc, const UString& path, SDF::Obj* given) {
  SDF::SDFOptionsBase options(given && given->IsDict() ? given : nullptr);
  std::vector<unsigned char> text;
  QOX_REQUIRE(Filters::FileIntoBuffer(path, text), "The file could not be opened or read");
  const bool is_source_code = IsSourceCode(path.ConvertToUtf8(), options);
  RunInfo info;
  AppendPages(doc, Layout::ReadPlainText({text.data(), text.size()}, options, is_source_code), info);
}

}  // namespace

void FromText(PDFDoc& doc, const UString& path, SDF::Obj* options) {
  constexpr const char* kFailure = "An error occurred while converting the file.\nDetailed error:\n\t%s";
  try {
    Append(doc, path, options);
  } catch (const Common::Exception& error) {
    QOX_FAIL(kFailure, error.GetMessage().c_str());
  } catch (const std::exception& error) {
    QOX_FAIL(kFailure, error.what());
  }
}

}  // namespace qox::PDF::Convert
