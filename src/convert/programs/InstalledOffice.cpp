// Two runs in one profile would share a process and end together, so each has its own, which goes with it. A new one
// costs no time worth saving.
#include "convert/programs/InstalledOffice.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "addons/run/AddOn.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "pdf/import/PageImport.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {
namespace {

namespace fs = std::filesystem;

constexpr char kProgram[] = "/usr/bin/soffice";

// MakePdf writes this into the new profile before the program starts, as it reads its settings at
// the start.
constexpr StringRef kSettings = R"(<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">
<item oor:path="/org.openoffice.Office.Common/Security/Scripting">
<prop oor:name="BlockUntrustedRefererLinks" oor:op="fuse"><value>true</value></prop>
<prop oor:name="DisableMacrosExecution" oor:op="fuse"><value>true</value></prop>
</item>
</oor:items>
)";

// Without /etc/papersize, A4 becomes Letter.
constexpr const char* kReadable[] = {"/usr",
                                     "/lib",
                                     "/lib64",
                                     "/bin",
                                     "/var/lib/libreoffice",
                                     "/var/spool/libreoffice",
                                     "/var/cache/fontconfig",
                                     "/dev/urandom",
                                     "/etc/fonts",
                                     "/etc/libreoffice",
                                     "/etc/ld.so.cache",
                                     "/etc/localtime",
                                     "/etc/passwd",
                                     "/etc/papersize"};

// The program says 0 after every failure: only a file tells that it went well.
std::string FindResult(const fs::path& folder) {
  // The folder is new for each run, so a PDF in it can only come from this run. The first one
  // found is taken.
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    if (entry.path().extension() == ".pdf") return entry.path();
  return {};
}

// Everything the program writes goes into the given folder, and the returned path lies there too.
// The caller must be done with the file before the folder goes.
std::string MakePdf(const std::string& input, const WorkFolder& folder) {
  // With XDG_CONFIG_HOME set to the folder, LibreOffice looks for its profile in
  // libreoffice/4/user below it.
  const fs::path home = folder.GetPath(), profile = home / "libreoffice/4/user", output = home / "output";
  fs::create_directories(profile);
  fs::create_directory(output);
  SDF::SaveText(UString((profile / "registrymodifications.xcu").string()), kSettings);

  // The env program sets the variables and then becomes the office program, so this process keeps
  // its own environment.
  os::ChildOrder order{.program = "/usr/bin/env"};
  for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME", "TMPDIR"})
    order.arguments.push_back(std::string(variable) + "=" + folder.GetPath());
  // These must follow the variables: env takes the first argument without a "=" as the program to
  // start.
  order.arguments.insert(order.arguments.end(),
                         {kProgram, "--headless", "--convert-to", "pdf", "--outdir", output, input});
  order.readable.assign(std::begin(kReadable), std::end(kReadable));
  // Of the user's files only the input itself is added, not its folder, so its neighbours stay
  // hidden.
  order.readable.push_back(input);
  order.writable = {"/dev/null", folder.GetPath()};
  order.most = std::chrono::minutes(10);
  const AddOnResult result = RunAddOn(std::move(order));
  std::string made = FindResult(output);
  // With no exit code to go by, what the program printed is the only hint at the reason, so it
  // goes into the error.
  QOX_REQUIRE(!made.empty(), "LibreOffice made no pages of the file:\n%s", result.output.c_str());
  return made;
}

}  // namespace

// HTML comes here when there is no browser.
bool IsForInstalledOffice(StringRef ending) {
  // The comparison is exact: ".ods" is found, while ".ODS" and "ods" are not.
  constexpr StringRef kEndings[] = {".odt", ".wps",  ".htm",  ".html", ".mht", ".mhtml", ".ods",  ".xl",   ".xla",
                                    ".xlw", ".xlam", ".xlsb", ".csv",  ".odp", ".ppa",   ".ppam", ".thmx", ".pub",
                                    ".vsd", ".vsdx", ".vst",  ".vstx", ".vss", ".vsw",   ".vsx",  ".dxf"};
  return std::ranges::find(kEndings, ending) != std::end(kEndings);
}

bool HasInstalledOffice() noexcept { return access(kProgram, X_OK) == 0; }

// The folder is declared first, so it outlives the temporary document that maps a file in it. The
// path is made absolute, so that a file named "-a.csv" begins with "/" and isn't read as an
// option.
void AppendInstalledOfficePages(PDFDoc& doc, const UString& path) {
  const WorkFolder folder;
  AppendAllPages(doc,
                 PDFDoc::CreateFromMappedFile(UString(MakePdf(fs::absolute(path.ConvertToUtf8()).string(), folder))));
}

}  // namespace qox::PDF
