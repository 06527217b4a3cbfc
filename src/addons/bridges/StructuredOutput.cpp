#include "addons/bridges/StructuredOutput.h"

#include <algorithm>

#include "addons/bridges/BridgeOptions.h"
#include "addons/bridges/Modules.h"
#include "addons/run/AddOn.h"
#include "addons/run/ResultFile.h"
#include "addons/run/SavedCopy.h"
#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/values/JSON.h"
#include "io/streams/FilterRW.h"
#include "os/Files.h"

namespace qox::PDF {

using SDF::Obj;

namespace {

struct ExitCode {
  int code;
  const char* message;
};
constexpr int kWrongArguments = -1;
constexpr ExitCode kExitCodes[] = {
    {-4, "Conversion failure."},
    {-3, "Invalid conversion option."},
    {kWrongArguments, "Incorrect command line argument(s)."},
    {1, "Conversion was canceled."},
    {2, "An Internal Error occurred."},
    {3, "Conversion failed."},
    {4, "Unavailable action."},
    {5, "Bad input data."},
    {6, "I/O Error."},
    {7, "Unable to create or overwrite output file."},
    {8, "Invalid page range was specified."},
    {9, "Not enough RAM to perform the task."},
    {10, "PDF file is copy protected."},
    {11, "Unsupported encryption handler."},
    {12, "Missing security certificate."},
    {13, "Conversion was canceled."},
    {14, "Conversion was canceled because the output file already exists."},
    {15,
     "No tables were found to extract. This will occur when converting to Excel while ignoring non-table content, if "
     "only non-table content exists."},
    {16, "No images were found to extract."},
    {20, "The source document has PDF/A Errors, but it was possible to correct these in the reconstructed file."},
    {21, "The source document has fatal PDF/A Errors."},
    {30, "Document already loaded."},
    {31, "Wrong security password specified."},
    {32, "Conversion status is No User No Owner."},
    {33, "Conversion status is No User Owner."},
    {34, "Conversion status is User No Owner."},
    {35, "Conversion status is User Owner."},
    {150, "No bits per pixel conversion."},
    {151, "No grayscale."},
    {152, "Unsupported mode."},
    {200, "Unknown conversion status (not set yet)."},
};

std::string Describe(int exit_code) {
  const auto* const found = std::ranges::find(kExitCodes, exit_code, &ExitCode::code);
  return found == std::end(kExitCodes) ? "Unknown Error" : found->message;
}

// A run of the program, from what the caller wants to what it says in the end.
class StructuredRun {
public:
  explicit StructuredRun(OfficeTarget target) : m_target(target) { m_order.program = RequireModule(kModule); }

  void Read(const Obj* options) {
    Add("-pages", FindPages(options));
    Add("-password", FindPhrase(options, "PASSWORD"));
    AddTarget(GetWord(options, "OUTPUT_FORMAT"));
    const std::string reads = GetWord(options, "OCRED");
    if (reads == "OFF" || reads == "IMAGE") {
      Add("-neverocr");
    } else {
      if (reads == "ALWAYS") Add("-forceocr");
      if (GetWord(options, "PREFERREDOCR") == "TESS") Add("-prefertess");
    }
    if (options && options->FindObj("LANGUAGE")) Add("-language", JoinLanguages(GetWord(options, "LANGUAGE")));
    const auto add_if = [&](const char* word, const char* key, bool applies) {
      if (FindSwitch(options, key).value_or(false) && applies) Add(word);
    };
    add_if("-wysiwyg", "VISUAL_REPLICA", m_target == OfficeTarget::word);
    add_if("-singlesheet", "SINGLE_SHEET", m_target == OfficeTarget::excel);
    add_if("-nontablecontent", "NON_TABLES", m_target == OfficeTarget::excel);
    add_if("-detectsofthyphens", "CONNECT_HYPHENS", true);
    add_if("-embed", "EMBED_IMAGES", m_target == OfficeTarget::html);
    if (options) AddSettings([&](JSONTextWriter& out) { WriteSettings(*options, out); });
  }

  void Read(OptionsBase& options, const std::string& tables) {
    const auto add = [&](const char* word, const char* key) {
      const OptionValue value = options.Get(key);
      if (!value.IsNone()) Add(word, value.GetString().ToStdString());
    };
    add("-pages", "Pages");
    add("-password", "PDFPassword");
    AddTarget({});
    if (const OptionValue value = options.Get("NeverOCR"); !value.IsNone() && value.GetBool()) Add("-neverocr");
    if (const OptionValue value = options.Get("Language"); !value.IsNone())
      Add("-language", JoinLanguages(value.GetString().ToStdString()));
    m_has_tables = !tables.empty();
    if (m_has_tables) Add("-aitables", tables);
    AddSettings([&](JSONTextWriter& out) {
      if (const OptionValue value = options.Get("TextRecoveryNSE"); !value.IsNone() && !value.GetBool())
        Put(out, "converter.options.use.ocr.for.nse", 0);
      if (const OptionValue value = options.Get("KeepInvisibleText"); !value.IsNone())
        Put(out, "converter.options.keep.invisible.text", value.GetBool());
    });
  }

  void Convert(const std::string& pdf, const UString& to) {
    ResultFile result(to, m_folder);
    Convert(pdf, result.GetPath());
    result.Deliver();
  }
  std::string ConvertToText(const std::string& pdf) {
    const std::string result = m_folder.MakePath(".json");
    Convert(pdf, result);
    return ReadResult(result);
  }

  void Stream(const PDFDoc& doc, Filters::Filter& to) {
    const os::File pdf(SaveCopy(doc, m_folder), os::OpenMode::kRead);
    uint64_t position = 0, written = 0;
    m_order.input = [&](char* room, size_t size) {
      const size_t count = pdf.ReadAt(position, room, size);
      position += count;
      return count;
    };
    Filters::FilterWriter out(to);
    m_order.output = [&](std::string_view text) {
      out.WriteString(StringRef(text));
      written += text.size();
    };
    Add("-instream");
    Add("-outstream");
    Run();
    out.FlushAll();
    QOX_REQUIRE(written != 0, "The program left no result (%s)", m_order.program.c_str());
  }

private:
  static constexpr Module kModule = Module::structured_output;

  void Add(std::string word) { m_order.arguments.push_back(std::move(word)); }
  void Add(const char* word, const std::optional<std::string>& value) {
    if (!value) return;
    Add(word);
    Add(*value);
  }

  void AddTarget(const std::string& format) {
    constexpr const char* kEndings[] = {"docx", "xlsx", "pptx", "html", "json"};
    const bool is_word = m_target == OfficeTarget::word;
    const char* const other = format == "RTF" ? "rtf" : format == "TXT" ? "txt" : nullptr;
    Add("-output", is_word && other ? other : kEndings[static_cast<size_t>(m_target)]);
  }

  static void Put(JSONTextWriter& out, const char* name, int value) {
    out.Key(name);
    out.Int(value);
  }

  // A file with what the command line has no words for
  template <class Write>
  void AddSettings(Write write) {
    JSONTextWriter out;
    out.StartObject();
    write(out);
    const bool has_any = out.GetText().size() > 1;
    out.EndObject();
    if (has_any) Add("-bulkoptions", m_folder.Write(".json", out.GetText()));
  }

  void WriteSettings(const Obj& options, JSONTextWriter& out) const {
    const auto put_count = [&](const char* name, const char* key) {
      if (const int count = FindInteger(&options, key).value_or(0); count > 0) Put(out, name, count);
    };
    put_count("converter.options.headers.and.footers", "DETECT_HEADERSANDFOOTERS");
    put_count("converter.options.footnotes", "DETECT_FOOTNOTES");
    if (FindSwitch(&options, "PAGE_SINGLE").value_or(false) && m_target == OfficeTarget::excel)
      Put(out, "converter.options.extracttables.createsingle", 2);
    if (!FindSwitch(&options, "USE_OCR_NSE").value_or(true)) Put(out, "converter.options.use.ocr.for.nse", 0);
    if (!FindSwitch(&options, "DETECT_TOC").value_or(true) && m_target == OfficeTarget::word) {
      out.Key("converter.options.detect.toc");
      out.Bool(false);
    }
    for (const SDF::DictEntry& entry : options.Entries()) WriteOwnSetting(entry, out);
  }

  static void WriteOwnSetting(const SDF::DictEntry& entry, JSONTextWriter& out) {
    StringRef name = entry.key->GetName();
    const Obj& value = *entry.value;
    if (!name.ConsumePrefix("!") || name.empty() || value.IsFree()) return;
    if (!value.IsString() && !value.IsNumber() && !value.IsBool()) return;
    out.Key(name);
    if (value.IsString())
      out.String(value.GetUTF8String());
    else if (value.IsBool())
      out.Bool(value.GetBool());
    else if (const double number = value.GetNumber(); number == ToInt32Saturated(number))
      out.Int(ToInt32Saturated(number));
    else
      out.Double(number);
  }

  void Convert(const std::string& pdf, const std::string& to) {
    Add("-in", pdf);
    Add("-out", to);
    Run();
  }

  void Run() {
    const AddOnResult run = RunAddOn(m_order);
    const int code = run.exit_code >= 252 && run.exit_code < 256 ? run.exit_code - 256 : run.exit_code;
    std::string reason = run.output.empty() ? Describe(code) : run.output;
    if (code == kWrongArguments && m_has_tables) reason = DescribeOld(kModule);
    QOX_REQUIRE_AS("exit_code == 0", code == 0, "%s", reason.c_str());
  }

  const OfficeTarget m_target;
  WorkFolder m_folder;
  os::ChildOrder m_order;
  bool m_has_tables = false;
};

}  // namespace

void WriteOfficeFile(const UString& pdf, const UString& to, OfficeTarget target, const Obj* options) {
  StructuredRun run(target);
  run.Read(options);
  run.Convert(pdf.ConvertToUtf8(), to);
}

void WriteOfficeFile(const PDFDoc& doc, Filters::Filter& to, OfficeTarget target, const Obj* options) {
  StructuredRun run(target);
  run.Read(options);
  run.Stream(doc, to);
}

std::string ReadDocStructure(const std::string& pdf, const std::string& tables, OptionsBase& options) {
  StructuredRun run(OfficeTarget::structure);
  run.Read(options, tables);
  return run.ConvertToText(pdf);
}

}  // namespace qox::PDF
