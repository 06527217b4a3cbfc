#include "addons/bridges/ReflowedHtml.h"

#include "addons/bridges/BridgeOptions.h"
#include "addons/bridges/Modules.h"
#include "addons/run/AddOn.h"
#include "addons/run/ResultFile.h"
#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

const char* Describe(int exit_code) {
  switch (exit_code) {
    case 1:
      return "Invalid parameter(s)";
    case 3:
      return "Unable to open input file";
    case 4:
      return "Unable to create output file";
    case 6:
      return "Unable create output file";
    case 7:
      return "Password is required";
    case 8:
      return "Operation timed out during file conversion";
    case 9:
      return "Operation canceled by user";
    case 10:
      return "Unable to create temporary file";
    case 17:
      return "This product is not set up correctly";
    case 18:
      return "Out of memory";
    case 19:
      return "Internal error";
    case 20:
      return "Some pages in the document are larger then allowed in HTML";
    default:
      return "Unknown Error";
  }
}

class Words {
public:
  explicit Words(const SDF::Obj* options) : m_options(options) {}

  std::vector<std::string> List() {
    constexpr int kUsualPatience = 300;
    Add({"-silent"});
    AddText("-title", FindPhrase(m_options, "TITLE"));
    AddSwitch("-compress", "PREFER_JPEG", "jpeg", "png");
    AddNumber("-quality", "JPEG_QUALITY");
    AddNumber("-res", "IMAGE_DPI");
    if (FindInteger(m_options, "FILE_TIMEOUT").value_or(kUsualPatience) != kUsualPatience)
      AddNumber("-fileTimeout", "FILE_TIMEOUT");
    AddText("-pages", FindPages(m_options));
    AddText("-password", FindPhrase(m_options, "PASSWORD"));
    AddReading(GetWord(m_options, "OCRED"));
    AddSwitch("-simpleLists", "SIMPLE_LISTS", "on", "off");
    AddSwitch("-connectHyphens", "CONNECT_HYPHENS", "on", "off");
    AddSwitch("-a", "DISABLE_VERTICAL_SPLIT", "DisableVerticalSplit=1", "DisableVerticalSplit=0");
    Add({"-embedImages", FindSwitch(m_options, "EMBED_IMAGES").value_or(true) ? "on" : "off"});
    if (FindSwitch(m_options, "NO_PAGE_WIDTH").value_or(false))
      Add({"-a", "NoPageWidth=1"});
    else
      Add({"-a", "CenterPages=1", "-a", "PageBoxes=1"});
    return std::move(m_words);
  }

private:
  void Add(std::initializer_list<std::string> words) { m_words.insert(m_words.end(), words); }
  void AddText(const char* word, const std::optional<std::string>& text) {
    if (text) Add({word, *text});
  }
  void AddNumber(const char* word, const char* key) {
    if (const std::optional<int> number = FindInteger(m_options, key)) Add({word, std::to_string(*number)});
  }
  void AddSwitch(const char* word, const char* key, const char* on, const char* off) {
    if (const std::optional<bool> value = FindSwitch(m_options, key)) Add({word, *value ? on : off});
  }
  void AddReading(const std::string& what) {
    if (what == "IMAGE") Add({"-ocred", "image"});
    if (what == "TEXT" || what == "ALWAYS") Add({"-ocred", "text"});
    if (what == "IMAGE+TEXT") Add({"-ocred", "image+text"});
  }

  const SDF::Obj* m_options;
  std::vector<std::string> m_words;
};

}  // namespace

void WriteReflowedHtml(const UString& pdf, const UString& to, const SDF::Obj* options) {
  WorkFolder folder;
  ResultFile result(to, folder);
  os::ChildOrder order{.program = RequireModule(Module::reflowed_html), .arguments = Words(options).List()};
  order.arguments.insert(order.arguments.end(), {"-in", pdf.ConvertToUtf8(), "-out", result.GetPath()});
  const int exit_code = RunAddOn(std::move(order)).exit_code;
  QOX_REQUIRE(exit_code == 0, "%s", Describe(exit_code));
  result.Deliver();
}

}  // namespace qox::PDF
