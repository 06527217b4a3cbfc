// inside FILE [PASSWORD]: what the library makes of a file, to find the place of a fault.
//
// Of an office file, the flow documents that it became, as JSON: a fault that shows here is one of `ooxml` or `legacy`,
// all others are of `layout`. `layout/store/StoredTypes.h` tells what the numbers under "Type" mean. Of a PDF file, the
// verdict on each signature, with the checks that failed.
#include <cstdio>
#include <string>

#include "base/core/Exception.h"
#include "base/format/JsonSerializer.h"
#include "crypto/certs/DigSigLog.h"
#include "io/streams/StdFile.h"
#include "layout/store/StoredDocument.h"
#include "layout/values/Property.h"
#include "ooxml/sheet/SheetInput.h"
#include "ooxml/slide/pages/SlideInput.h"
#include "ooxml/word/WordInput.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/security/DocSecurity.h"
#include "signing/verify/Verification.h"

using namespace qox;

namespace {

// Stored documents have numbers in the place of most names. Each member stands in a line of its own.
std::string WithNames(StringRef json) {
  std::string text;
  for (StringRef rest = json; !rest.empty();) {
    StringRef line = rest.TakeUntilChar('\n');
    rest.ConsumePrefix("\n");
    text += line.TakeWhile([](char c) { return c == ' ' || c == '\t'; }).View();
    StringRef member = line;
    uint32_t number;
    if (member.ConsumePrefix("\"") && member.TakeUntilChar('"').ParseUInt32(&number) && member.ConsumePrefix("\":") &&
        number < Layout::kPropertyKeyNames.size()) {
      text += '"' + std::string(Layout::kPropertyKeyNames[number]) + "\":";
      line = member;
    }
    (text += line.View()) += '\n';
  }
  return text;
}

void Print(const Layout::FlowDocument& document) {
  JsonSerializer json;
  Layout::WriteDocument(document, json);
  std::fputs(WithNames(json.GetText()).c_str(), stdout);
}

void PrintOffice(std::unique_ptr<Filters::Filter> source, const char* password) {
  OOXML::OfficeOptions options;
  options.password = password;
  RunInfo info;
  OOXML::OfficeFile file = OOXML::OpenOfficeFile(std::move(source), options, info);
  if (file.type == OOXML::OfficeFileType::pptx) {
    Slides::SlideInput slides(std::move(file), options, info);
    while (const auto slide = slides.Read(info)) Print(*slide);
  } else if (file.type == OOXML::OfficeFileType::xlsx) {
    Sheets::SheetInput sheets(std::move(file), options, info);
    while (const auto page = sheets.Read()) Print(*page);
  } else {
    Print(*OOXML::ReadWordDocument(std::move(file), options, info));
  }
  for (const std::string& warning : info.warnings) std::fprintf(stderr, "%s\n", warning.c_str());
}

void PrintSignatures(const char* path, const char* password) {
  Crypto::SetDigSigLogFilename(u"/dev/stdout");  // which the verdicts go through, too, so that all is in its order
  const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromMappedFile(UString(StringRef(path)));
  SDF::InitStdSecurityHandler(doc.GetDocument(), StringRef(password));
  for (const PDF::DigitalSignatureField& field : PDF::ListSignedFields(doc.GetDocument())) {
    const PDF::VerificationResult result = PDF::Verify(field, PDF::VerificationOptions(0));
    Crypto::DigSigLog("Verdict, objnum: %u\n  %s\n  %s\n  %s\n  %s", field.GetSDFObj()->GetObjNum(),
                      GetText(result.document), GetText(result.digest), GetText(result.trust),
                      GetText(result.permissions));
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return std::fputs("inside FILE [PASSWORD]\n", stderr), 2;
  const char* const password = argc > 2 ? argv[2] : "";
  try {
    auto file = std::make_unique<Filters::StdFile>(argv[1], Filters::StdFile::e_read_mode);
    if (OOXML::DetermineOfficeFileType(*file) == OOXML::OfficeFileType::unknown)
      PrintSignatures(argv[1], password);
    else
      PrintOffice(std::move(file), password);
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "%s\n", error.what()), 1;
  }
}
