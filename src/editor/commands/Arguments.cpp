/*
 * Turns the child elements of a command into texts, numbers, paths, page ranges and rectangles.
 * Most readers start from GetText, which joins the text of a node; the numeric ones then trim and
 * parse it. What is missing or malformed either raises an EditError or, for page numbers, adds a
 * warning to the answer and falls back to a default. Paths go through the macros before they
 * become paths of the system.
 */
#include "editor/commands/Arguments.h"

#include <algorithm>
#include <cmath>

#include "editor/commands/CurrentDocument.h"
#include "editor/formats/CallerPath.h"
#include "editor/formats/MarkedText.h"
#include "sdf/save/Draft.h"

namespace qox::PDF::Editor {
namespace {

// Without its ending: of the file, or of a folder that it lies in, as many levels up as the argument says
std::string GetFileNameMacro(const PDFDoc& doc, const Macros::Arguments& arguments) {
  // For "/jobs/may/a.b.pdf", level 0 gives "a.b", level 1 "may" and level 2 "jobs". With more
  // levels than folders the result is empty. The views below point into this string, so it has to
  // outlive them.
  const std::string path = doc.GetDocument().file_name.ConvertToUtf8();
  std::string_view rest = path;
  uint32_t level = 0;
  if (!arguments.empty()) StringRef(arguments[0]).ParseUInt32(&level);
  for (; level > 0 && !rest.empty(); --level) rest = rest.substr(0, rest.rfind('/') == rest.npos ? 0 : rest.rfind('/'));
  const std::string_view name = rest.substr(rest.rfind('/') + 1);
  // A dot at the start is no ending: ".profile" stays whole. Without a dot, npos keeps the whole
  // name too.
  const size_t ending = name.rfind('.');
  return std::string(ending == 0 ? name : name.substr(0, ending));
}

// With a crop box that starts at 20, 30 and a Width of 100 but no Height, this gives 20, 30, 120,
// 40.
Rect GetPageCorner(CommandRun& run, pugi::xml_node node) {
  const Rect page = run.document.Get().GetPage(1).GetCropBox();
  const auto get_size = [&](const char* name) { return node.child(name) ? GetNumber(node.child(name)) : 10; };
  return {page.x1, page.y1, page.x1 + get_size("Width"), page.y1 + get_size("Height")};
}

}  // namespace

// Comments or child elements can split the text into several nodes, so all pieces are joined,
// CDATA included.
std::string GetText(pugi::xml_node node) {
  std::string text;
  for (const pugi::xml_node child : node.children())
    if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) text += child.value();
  return text.find('&') == text.npos ? text : DecodeHTMLNames(text);
}

// Only the first character counts, so "yes" is a no. For a missing node pugixml gives an empty
// string, not null, which can be read here.
bool IsYes(pugi::xml_node node) {
  const char first = *node.child_value();
  return first == 't' || first == 'T' || first == '1';
}

// Infinity and NaN are refused as well, since they would spread through later sums. The error
// quotes the text as it was given, before trimming.
double GetNumber(pugi::xml_node node) {
  const std::string text = GetText(node);
  double number = 0;
  if (!StringRef(text).Trim(" \t\n").ParseDouble(&number) || !std::isfinite(number))
    FailEdit(EditCode::invalid_argument, "'%s' in tag %s", text.c_str(), node.name());
  return number;
}

std::vector<std::string> GetWords(pugi::xml_node node) {
  std::vector<std::string> words;
  const std::string text = GetText(node);
  // Ends when only blanks are left, so blanks at the end don't add an empty word.
  for (StringRef rest = text; !rest.TrimStart(" \t\n").empty();) {
    StringRef word;
    std::tie(word, rest) = rest.NextToken(" \t\n");
    words.push_back(word.ToStdString());
  }
  return words;
}

pugi::xml_node Require(pugi::xml_node command, const char* child) {
  const pugi::xml_node found = command.child(child);
  if (!found)
    FailEdit(EditCode::read_failed, "Unable to read xml file, <%s> tag missing for <%s>", child,
             command.attribute("Name").value());
  return found;
}

// Without a document the macro isn't added, instead of raising an error, so commands that need no
// document can still have paths. The function holds its own PDFDoc and doesn't depend on the run.
Macros MakeMacros(CommandRun& run) {
  Macros macros;
  if (run.document.IsThere())
    macros.Add("FILENAME", 1, [doc = run.document.Get()](const Macros::Arguments& arguments) {
      return GetFileNameMacro(doc, arguments);
    });
  return macros;
}

std::string RequirePath(CommandRun& run, const char* child) {
  return ToSystemPath(MakeMacros(run).Expand(GetText(Require(run.command, child))));
}

void WriteResult(CommandRun& run, const char* child, const std::string& text) {
  // Stands outside FailAs, so that only failures of the saving itself are reported as
  // write_failed.
  const std::string path = RequirePath(run, child);
  FailAs(EditCode::write_failed, [&] { SDF::SaveText(UString(path), text); });
}

// In a document of 10 pages, "LastPage" is 10, "LastPage-2" is 8 and "LastPage+1" is 11; "7" is 7.
// Nothing is limited to the pages that exist, which GetPageSteps does for its own range. The sum
// is made in 64 bits, so it can't overflow.
int64_t GetPageNumber(CommandRun& run, const char* child, int64_t missing) {
  const pugi::xml_node node = run.command.child(child);
  if (!node) return missing;
  const std::string text = GetText(node);
  int64_t number = 0;
  StringRef offset = StringRef(text).Trim(" \t\n");
  if (offset.ConsumePrefix("LastPage")) {
    number = run.document.Get().GetPageCount();
    if (offset.empty()) return number;
    offset.ConsumePrefix("+");
  }
  int32_t value = 0;
  if (offset.ParseInt32(&value)) return number + value;
  run.Warn(EditCode::page_range, std::string(GetCodeText(static_cast<uint32_t>(EditCode::invalid_argument))) + " - '" +
                                     text + "' in tag " + child);
  return missing;
}

// A range beyond the pages is a warning and is then cut to them, so the command still runs on the
// rest.
PageSteps GetPageSteps(CommandRun& run) {
  const int64_t count = run.document.Get().GetPageCount();
  int64_t first = GetPageNumber(run, "StartPage", 1), last = GetPageNumber(run, "EndPage", count);
  if (first < 1) run.Warn(EditCode::page_range, "StartPage less than 1");
  if (last > count) run.Warn(EditCode::page_range, "EndPage greater than Nof Pages");
  first = std::max<int64_t>(first, 1);
  last = std::min(last, count);
  const char kind = *run.command.child("RestrictTo").child_value();
  // Moves the first page on by one when it has the wrong parity: 4 becomes 5 for "O", 3 becomes 4
  // for "E". Steps of 2 then keep the parity, so the last page needs no change.
  if (kind == 'O' || kind == 'E') first += (first % 2 == 1) != (kind == 'O');
  // Also met when the last page is below 1 or when "E" is asked of page 5 alone. It must come
  // before the casts: from here on both numbers lie between 1 and the page count.
  if (first > last) return {1, 0, 1};
  return {static_cast<uint32_t>(first), static_cast<uint32_t>(last), kind == 'O' || kind == 'E' ? 2u : 1u};
}

// X 10, Y 700, Width 200 and Height 50 are first read as 10, 50, 200, 700 and then become 10, 650,
// 210, 700. An edge wins over a size when both are given.
Rect GetRect(CommandRun& run, pugi::xml_node node, bool is_required) {
  if (node.child("BottomLeft")) return GetPageCorner(run, node);
  const auto get = [&](const char* edge, const char* other, const char* names) {
    const pugi::xml_node found = node.child(edge) ? node.child(edge) : node.child(other);
    if (!found && is_required)
      FailEdit(EditCode::read_failed, "Unable to read xml file, <%s> tag missing for <%s>", names,
               run.command.attribute("Name").value());
    return found ? GetNumber(found) : 0;
  };
  const double left = get("Left", "X", "Left"), top = get("Top", "Y", "Top");
  Rect box(left, get("Bottom", "Height", "Bottom/Height"), get("Right", "Width", "Right/Width"), top);
  if (!node.child("Right") && node.child("Width")) box.x2 += left;
  // y grows upwards, so the height is taken off the top.
  if (!node.child("Bottom") && node.child("Height")) box.y1 = top - box.y1;
  return box;
}

}  // namespace qox::PDF::Editor
