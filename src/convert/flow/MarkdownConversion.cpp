/*
 * Turns a Markdown file into a flow conversion. The options are read once, when the conversion is
 * made, while the file is read and parsed inside the function that FlowConversion keeps and calls
 * for its content.
 */
#include "convert/flow/MarkdownConversion.h"

#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "base/values/FindOption.h"
#include "convert/flow/FlowConversion.h"
#include "io/streams/ReadAllBytes.h"
#include "layout/input/markup/MarkdownInput.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {

RefPtr<DocumentConversion> CreateMarkdownConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                    SDF::Obj* options) {
  const std::shared_ptr<SDF::SDFOptionsBase> given = SDF::SDFOptionsBase::CreateCopy(options);
  Layout::MarkdownOptions look;
  ReadOption(*given, "FontFace", look.font);
  ReadOption(*given, "EnableExternalMediaDownloads", look.may_download);
  // Must come before the move below, which leaves `file` empty.
  look.folder = SplitLastPathComponent(file->GetFilePath().ConvertToUtf8()).first.ToStdString();
  // A function that is kept must be one that can be copied.
  const std::shared_ptr<Filters::Filter> input = std::move(file);
  return MakeRef<FlowConversion>(target, *given, [=](RunInfo& info) {
    const std::vector<unsigned char> text = Filters::ReadAll(*input);
    QOX_REQUIRE(!text.empty(), "Unable to create Markdown conversion");
    // What the function captured is const and serves each call, so the RunInfo of this call goes
    // into a copy.
    Layout::MarkdownOptions wanted = look;
    wanted.info = &info;
    return FlowPart{Layout::ReadMarkdown({text.data(), text.size()}, wanted)};
  });
}

}  // namespace qox::PDF
