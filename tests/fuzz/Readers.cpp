/*
 * Takes whole files as strings, wraps them where a reader expects a package or a header, and puts
 * them through the library. Results are dropped, as the work itself is what counts. Readers that
 * end in a flow document share MakeFirstPages, which lays it out. Some write what they have read
 * and read that again, so that their own output is tried as well.
 */
#include "Readers.h"

#include "base/format/JsonSerializer.h"
#include "convert/records/RecordPlayer.h"
#include "forms/script/ScriptEngine.h"
#include "io/packages/ZIPEncode.h"
#include "io/schema/Tree.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "layout/input/markup/MarkdownInput.h"
#include "layout/paginate/pages/Pagination.h"
#include "layout/store/StoredDocument.h"
#include "layout/template/TemplateFill.h"
#include "legacy/mail/mime/MimeMessage.h"
#include "legacy/mail/outlook/OutlookMessage.h"
#include "legacy/mail/page/HtmlPage.h"
#include "ooxml/word/WordInput.h"
#include "pdf/doc/PDFDoc.h"
#include "signing/verify/Verification.h"

using namespace qox;

namespace {

template <class T>
void PutNumber(std::string& bytes, T value) {
  bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

}  // namespace

void MakeFirstPages(const Layout::FlowDocument& document) {
  Layout::iContentHandler nobody;
  RunInfo info;
  const Layout::PageTotals totals;
  Layout::Pagination pages(document, nobody, info, totals);
  // Pagination goes page by page and stops when no page is left, or after 20, so a text that makes
  // pages without end still comes to one.
  for (int i = 0; i < 20 && pages.PaginateNextPage(); ++i) {
  }
}

void PlayRecords(const std::string& records) {
  // As LZ4 without anything that repeats: a length, 15 in the head and the rest in bytes up to 255, and the bytes.
  std::string packed;
  if (records.size() >= 15) {
    // With 300 bytes, 285 remain after the 15 in the head: one byte of 255, then 30. The last byte
    // is written even if it is 0, as with 15 or 270 bytes, because a byte below 255 ends the
    // length.
    packed = "\xF0" + std::string((records.size() - 15) / 255, '\xFF');
    packed += static_cast<char>((records.size() - 15) % 255);
  } else {
    // The length sits in the upper four bits: 5 bytes give 0x50.
    packed += static_cast<char>(records.size() << 4);
  }
  packed += records;
  std::string block;
  for (const size_t value : {size_t{0x7F2A8B24}, records.size(), packed.size()})
    PutNumber(block, static_cast<uint32_t>(value));
  block += packed;
  // Fills up with zeros to a multiple of 8. Records of 5 bytes are 6 when packed and 18 with the
  // three numbers before them, so the block becomes 24.
  block.resize((block.size() + 7) / 8 * 8);
  PDF::CreateFromDrawingRecords(block);
}

// Anything that lies in the file is a part; what an office file says of itself is among them.
void ReadOfficeParts(const std::string& text) {
  Filters::MemoryFilter packed(4096, false);
  Filters::zipencode::ZIPEncode archive(&packed);
  // A part runs to the next line that begins with "== ". The search finds the line break before
  // it, so end moves on by one to stand on the marker. The last part has no such line and takes
  // the rest of the text.
  for (size_t at = text.find("== "), end; at != std::string::npos; at = end) {
    end = text.find("\n== ", at);
    const std::string part = text.substr(at + 3, end - at - 3);
    const size_t line = std::min(part.find('\n'), part.size() - 1);
    archive.BeginEntry(part.substr(0, line));
    Filters::FilterWriter writer(archive);
    writer.WriteString(StringRef(part.data() + line + 1, part.size() - line - 1));
    writer.Flush();
    archive.EndEntry();
    if (end != std::string::npos) ++end;
  }
  // The package has to be finished before it is read, since a ZIP file has its directory at the
  // end.
  archive.Finish();
  RunInfo info;
  MakeFirstPages(*OOXML::ReadWordDocument(packed.CreateInputIterator(), {}, info));
}

void ReadSchemaTree(const std::string& xml) {
  const auto source = Filters::ExtSharedBufInputFilter::CreateFromCopy(xml.data(), xml.size());
  Filters::FilterReader reader(*source);
  const XML::Tree tree(reader);
  Filters::MemoryFilter written(4096, false);
  Filters::FilterWriter writer(written);
  tree.Write(writer);
  writer.Flush();
  written.SetAsInputFilter();
  Filters::FilterReader again(written);
  const XML::Tree same(again);
}

void ReadStored(const std::string& json) {
  JsonSerializer again;
  Layout::WriteDocument(*Layout::ReadDocument(json), again);
  MakeFirstPages(*Layout::ReadDocument(again.GetText()));
}

void UseTemplate(const std::string& text) {
  // "{}\n\nHello" is split at 2: the data are "{}" and the Markdown is the rest. Without an empty
  // line all text is data and the template is empty.
  const size_t end = std::min(text.find("\n\n"), text.size());
  const auto document = Layout::ReadMarkdown(text.substr(end), {.may_download = false});
  Layout::FillTemplate(*document, text.substr(0, end), {});
  MakeFirstPages(*document);
}

void ReadMail(const std::string& file) {
  using namespace Legacy;
  const ByteSpan bytes({file.begin(), file.end()});
  Message message =
      CompoundFile::IsCompoundFile(file) ? ReadOutlookMessage(CompoundFile(bytes)) : ReadMimeMessage(file);
  MakeHtmlPage(message, {});
}

void RunScripts(const std::string& script) {
  js::ScriptEngine::Host host;
  js::ScriptEngine engine(host);
  host.StartEvent(std::chrono::milliseconds(200));
  engine.RunInDocument(script);
  engine.SetGlobal("event", "text");
  // The script also serves as a plain value, which the next line uses in an expression.
  engine.Set("value", script);
  engine.Run("value + 1");
}

void VerifySignatures(const std::string& file) {
  const auto doc = PDF::PDFDoc::CreateFromBuffer(file.data(), file.size());
  // Both levels go through all signature fields from the start, without asking for OCSP answers
  // online.
  for (const int level : {0, 1}) {
    PDF::VerificationOptions options(level);
    options.checks_ocsp_online = false;
    for (PDF::DigitalSignatureFieldIterator at(doc.GetDocument()); !at.AtEnd(); at.Next())
      PDF::Verify(at.Current(), options);
  }
}
