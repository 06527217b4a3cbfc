/*
 * Reports which kinds of removable content a document holds and removes the kinds a caller picks.
 * Both directions walk the table PDF::kSanitizableContent, which pairs an option name with a bit,
 * so the names reported are the names accepted.
 */
#include "lumosa/QOX_Sanitizer.h"

#include "api/frame/OptionRecord.h"
#include "api/pdfdoc/Doc.h"
#include "base/core/Ascii.h"
#include "tools/sanitize/Sanitizer.h"

using namespace qox;
using namespace qox::api;

namespace {

// Other keys are the caller's affair, but one that is nearly a kind is a slip: what it was meant for would stay.
void RefuseSlips(OptionsBase& options) {
  // If a kind were named "Metadata", then "Metadat" (one edit) and "metadata" (none, after
  // lowering) would both be refused.
  constexpr uint32_t kMostSlips = 2;
  for (const StringRef key : options.GetNames()) {
    for (const auto& [name, content] : PDF::kSanitizableContent) {
      const std::string given = ToLower(key.ToStdString()), known = ToLower(name);
      // An exact key is still compared with the other kinds, so names in the table must lie more
      // than two edits apart.
      if (key != name && StringRef(given).EditDistance(known, true) <= kMostSlips)
        QOX_FAIL("Unknown kind of content: %s. Did you mean %s?", key.ToStdString().c_str(), name);
    }
  }
}

}  // namespace

QOX_Exception QOX_SanitizerGetSanitizableContent(QOX_PDFDoc doc, QOX_UString* result) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    const uint32_t found = PDF::FindSanitizableContent(document);
    JSONOptionsBase report;
    for (const auto& [name, content] : PDF::kSanitizableContent) {
      // Kinds that were not found are left out rather than reported as false.
      if (found & content) report.PutBool(name, true);
    }
    *result = NewHandle(UString(report.AsString()));
  });
}

QOX_Exception QOX_SanitizerSanitizeDocument(QOX_PDFDoc doc, const QOX_OptionBase* options) {
  return Guard([&] {
    PDF::PDFDoc document = Doc(doc);
    uint32_t wanted = 0;
    const std::unique_ptr<OptionsBase> given = ReadOptions(options);
    RefuseSlips(*given);
    for (const auto& [name, content] : PDF::kSanitizableContent) {
      const OptionValue value = given->Get(name);
      // Null options ask for every kind, while options that set nothing ask for none. With bits 1,
      // 2 and 4, null gives 7, and setting only the second to true gives 2.
      if (!options || (!value.IsNone() && value.GetBool())) wanted |= content;
    }
    PDF::Sanitize(document, wanted);
  });
}

QOX_Exception QOX_SanitizerSanitizeDocumentWithOptsObj(QOX_PDFDoc doc, QOX_Obj options) {
  // The record's address is never null, so the default of removing everything is not reached this
  // way.
  const QOX_OptionBase record = {options, QOX_OptionDict};
  return QOX_SanitizerSanitizeDocument(doc, &record);
}
