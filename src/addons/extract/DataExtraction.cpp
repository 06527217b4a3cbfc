/*
 * Runs add-on programs over a PDF and returns what they find as JSON text, as a workbook or as new
 * form fields. ExtractData picks the way by kind: tables go through a file that WriteTables fills,
 * the structure through ReadDocStructure, and the other kinds through Find to FindPageObjects. The
 * document is unlocked and its page range checked first, so that bad input is reported before a
 * program starts.
 */
#include "addons/extract/DataExtraction.h"

#include "addons/bridges/Modules.h"
#include "addons/bridges/StructuredOutput.h"
#include "addons/extract/DetectedFields.h"
#include "addons/extract/ExtractionInput.h"
#include "addons/extract/ObjectSearch.h"
#include "addons/extract/TableData.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "base/values/FindOption.h"
#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

namespace {

// Callers know this text before the reason.
std::string Find(const PDFDoc& doc, PageObjectKind kind, const char* what, OptionsBase& options) {
  const PageSpanOption pages = ReadPageSpan(doc, options);
  const bool has_zones = kind == PageObjectKind::any_keys;
  // Zones are read for every kind, so a malformed one is an error even where it would have no
  // effect. Only any_keys passes them on.
  const std::map<uint32_t, ExtractionZones> zones = ReadExtractionZones(options);
  RequireModule(Module::page_objects);  // callers know how this error begins
  try {
    // The order holds pointers to the zones and options here, which stay alive until the call
    // returns.
    return FindPageObjects(doc, {kind, pages.first, pages.last, has_zones ? &zones : nullptr, &options});
  } catch (const Common::Exception& error) {
    QOX_FAIL("Error extracting %s from PDF using the VADoveRezoreReravudid module Add-On. %s", what,
             error.GetMessage().c_str());
  }
}

std::string ReadStructure(const UString& pdf, OptionsBase& options) {
  const PDFDoc doc = OpenForExtraction(pdf, options);
  // The result is dropped: the call is there for the error that a bad "Pages" option raises.
  ReadPageSpan(doc, options);
  RequireModule(Module::structured_output);  // before the other one works for it
  WorkFolder folder;
  std::string tables;
  // ReadDocStructure takes a path to the tables, not their text, so they are put into a file
  // first. The path stays empty when the option is missing or false.
  if (const OptionValue assisted = options.Get("DeepLearningAssist"); !assisted.IsNone() && assisted.GetBool())
    tables = folder.Write(".json", Find(doc, PageObjectKind::tables, "Tables", options));
  return ReadDocStructure(pdf.ConvertToUtf8(), tables, options);
}

void WriteTablesOf(const UString& pdf, const UString& to, TableFormat format, OptionsBase& options) {
  // The document is opened only to check its ending, password and page range, and is closed again
  // before WriteTables gets the path.
  ReadPageSpan(OpenForExtraction(pdf, options), options);  // errors come before the program starts
  WriteTables(pdf.ConvertToUtf8(), to, format, options);
}

std::string ReadFields(const PDFDoc& doc, DataKind kind, OptionsBase& options) {
  return kind == DataKind::fields ? Find(doc, PageObjectKind::fields, "Form Fields", options)
                                  : Find(doc, PageObjectKind::form_keys, "Form Key Values", options);
}

}  // namespace

bool CanExtract(DataKind kind) {
  const Module module = kind == DataKind::tables      ? Module::tables
                        : kind == DataKind::structure ? Module::structured_output
                                                      : Module::page_objects;
  // Callers may pass a number outside the enum. 6, for instance, would count as page_objects
  // above, and only this comparison turns it down.
  return kind <= DataKind::classes && !FindModule(module).empty();
}

std::string ExtractData(const UString& pdf, DataKind kind, OptionsBase& options) {
  switch (kind) {
    case DataKind::tables: {
      WorkFolder folder;
      const std::string result = folder.MakePath(".json");
      WriteTablesOf(pdf, UString(StringRef(result)), TableFormat::json, options);
      return ReadResult(result);
    }
    case DataKind::structure:
      return ReadStructure(pdf, options);
    case DataKind::fields:
    case DataKind::form_keys:
      return ReadFields(OpenForExtraction(pdf, options), kind, options);
    case DataKind::any_keys:
      return Find(OpenForExtraction(pdf, options), PageObjectKind::any_keys, "Generic Key Values", options);
    case DataKind::classes:
      return Find(OpenForExtraction(pdf, options), PageObjectKind::classes, "Document Classification", options);
  }
  QOX_FAIL("Unrecognized DataExtractionEngine.");
}

void ExtractData(const UString& pdf, const UString& to, DataKind kind, OptionsBase& options) {
  // The extraction ends before SaveText is called, so a failure in it leaves the target as it was.
  SDF::SaveText(to, ExtractData(pdf, kind, options));
}

void ExtractWorkbook(const UString& pdf, const UString& to, OptionsBase& options) {
  WriteTablesOf(pdf, to, TableFormat::xlsx, options);
}

void ExtractWorkbook(const UString& pdf, Filters::Filter& to, OptionsBase& options) {
  WorkFolder folder;
  const UString path{StringRef(folder.MakePath(".xlsx"))};
  // A path selects the overload that writes files. The stream gets its bytes only once the
  // workbook is complete.
  ExtractWorkbook(pdf, path, options);
  Filters::StdFile made(path, Filters::StdFile::e_read_mode);
  Filters::CopyToFilter(made, to);
  to.FlushAll();
  // The caller gets the stream back at its start, ready for reading, so it has to be one that can
  // seek.
  to.Seek(0, Filters::Filter::e_begin);
}

void DetectFields(PDFDoc& doc, OptionsBase& options) {
  const auto get = [&](const char* name, const char* usual) {
    return FindOption<std::string>(options, name).value_or(usual);
  };
  const std::string engine = get("FormExtractionEngine", "Form");
  // Both options are checked before the document is touched, so a wrong value changes nothing in
  // it.
  QOX_REQUIRE_AS("engine_name == \"Form\" || engine_name == \"FormKeyValue\"",
                 engine == "Form" || engine == "FormKeyValue",
                 "FormExtractionEngine should be either 'Form' or 'FormKeyValue'.");
  const std::string behavior = get("OverlappingFormFieldBehavior", "KeepNew");
  QOX_REQUIRE_AS("overlapping_form_field_behavior == \"KeepOld\" || overlapping_form_field_behavior == \"KeepNew\"",
                 behavior == "KeepOld" || behavior == "KeepNew",
                 "OverlappingFormFieldBehavior should be either 'KeepOld' or 'KeepNew'.");
  // The caller has opened the document already, so it is only unlocked here, with no check of a
  // file ending.
  UnlockForExtraction(doc, options);
  const DataKind kind = engine == "Form" ? DataKind::fields : DataKind::form_keys;
  // "KeepNew" becomes true, which lets new fields push out old ones. It is also what a missing
  // option means.
  AddDetectedFields(doc, ReadFields(doc, kind, options), behavior == "KeepNew");
}

}  // namespace qox::PDF
