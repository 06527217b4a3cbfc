#include "convert/office/TemplateDocument.h"

#include <gtest/gtest.h>

#include "io/streams/ExtBufInputFilter.h"
#include "ooxml/word/test/WordFile.h"
#include "sdf/doc/ObjSet.h"

namespace qox::PDF {
namespace {

TEST(TemplateDocument, TagsMayHaveTheirOwnDelimiters) {
  const std::string file = OOXML::WordFile(OOXML::Paragraph(OOXML::MakeRun("A [[a]> B"))).Save();
  const auto options =
      SDF::ObjSet::ParseJson(UString(R"({"TemplateLeftDelimiter":"[[","TemplateRightDelimiter":"]>"})"));
  TemplateDocument document(Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size()), options.get());
  EXPECT_NE(document.DescribeKeys().find("\"a\""), std::string::npos) << document.DescribeKeys();
}

}  // namespace
}  // namespace qox::PDF
