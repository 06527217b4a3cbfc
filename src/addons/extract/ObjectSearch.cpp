/*
 * Has an outside program find objects on pages, in two runs that exchange JSON files through a
 * work folder. The first run, the handshake, is told the page sizes and answers which pictures,
 * word boxes and words it needs, which PageNeeds keeps. The second gets a request that names the
 * files with these data, and its result is read back as text. The handshake has to come first
 * because WriteRequest depends on its answer. m_log gathers the output of both runs so that errors
 * can begin with it, and m_exit_code belongs to the latest run.
 */
#include "addons/extract/ObjectSearch.h"

#include <charconv>
#include <cmath>
#include <filesystem>
#include <functional>

#include "addons/bridges/Modules.h"
#include "addons/extract/PageNeeds.h"
#include "addons/extract/PageWords.h"
#include "addons/run/AddOn.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/values/JSON.h"
#include "render/draw/PDFDraw.h"

namespace qox::PDF {

namespace {

struct Kind {
  const char* word;
  bool tells_ratio, needs_boxes;
  const char *option = nullptr, *wanted_as = nullptr;  // the one that the program is told
};
// The value of a PageObjectKind is the index here, so the entries have to keep the order of that
// enum.
constexpr Kind kKinds[] = {
    {"table", true, true},
    {"form", true, true},
    {"formKeyVal", true, true},
    {"genKeyVal", true, true, "DetectEmptyFields", "detect_empty_fields"},
    {"docCls", false, false, "MinimumConfidenceThreshold", "doc_cls_conf_thresh"},
    {"icr", false, false},
};

class Search {
public:
  // The document and the order are kept by reference and have to outlive the search.
  Search(const PDFDoc& doc, const PageObjectOrder& order)
      : m_doc(doc),
        m_order(order),
        m_kind(kKinds[static_cast<size_t>(order.kind)]),
        m_program(
            RequireModule(order.kind == PageObjectKind::handwriting ? Module::handwriting : Module::page_objects)) {
    m_drawing.GetRasterizer().GetOptions().highlight_fields = true;
    m_drawing.GetRasterizer().GetOptions().draw_ui_elements = true;
  }

  std::string Run() {
    const PageNeeds needs = AskForNeeds();
    const std::string result = m_folder.MakePath(".json");
    // The request is written before the program starts. Tell covers only the writing, as
    // RunProgram reports its own failures.
    RunProgram(m_kind.word, Tell([&] { return WriteRequest(needs, result); }));
    return Tell([&] { return ReadResult(result); });
  }

private:
  [[noreturn]] void Fail(const std::string& reason) const { QOX_FAIL("%s", (m_log + reason).c_str()); }

  // What the program said before goes ahead of any error.
  std::string Tell(const std::function<std::string()>& work) const {
    try {
      return work();
    } catch (const Common::Exception& error) {
      Fail("Failed to extract data from PDF: " + error.GetMessage() + "\n");
    }
  }

  void RunProgram(const std::string& mode, const std::string& request) {
    const AddOnResult run = RunAddOn({.program = m_program, .arguments = {mode, request}});
    m_log += run.output;
    m_exit_code = run.exit_code;
    // Only the main run fails here, for instance "table". After "handshake-table" a bad exit code
    // is left to AskForNeeds, which may still know a way on.
    if (run.exit_code != 0 && mode == m_kind.word) Fail({});
  }

  PageNeeds AskForNeeds() {
    PageNeeds needs(m_order.first, m_order.last, m_kind.needs_boxes);
    const std::string answer = m_folder.MakePath(".json");
    RunProgram(std::string("handshake-") + m_kind.word, WriteQuestion(answer));
    if (m_exit_code == 0) {
      try {
        needs.Read(ReadResult(answer));
        return needs;
      } catch (const Common::Exception& error) {
        // An unreadable answer isn't the end yet: its reason joins the log, and the error below
        // carries it.
        m_log += error.GetMessage();
      }
    } else if (IsOldFormReader()) {
      needs.UseSquares(832);  // which it doesn't say
      return needs;
    }
    // These are messages of the system's loader when a library is missing or too old. They name
    // the cause, so the general text isn't added.
    const bool is_explained =
        m_log.find("GLIBC") != m_log.npos || m_log.find("error while loading shared libraries") != m_log.npos;
    if (is_explained) Fail({});
    Fail(
        "Couldn't communicate with VADoveRezoreReravudid. Unrecognized error, consider updating your Data Extraction "
        "Module (" +
        m_program + ")\n");
  }

  bool IsOldFormReader() const {
    return m_exit_code == 3 && m_order.kind == PageObjectKind::fields &&
           std::filesystem::exists(GetProgramFolder() + "/form.pt");
  }

  std::string GetProgramFolder() const { return std::filesystem::path(m_program).parent_path(); }

  static void Put(JSONTextWriter& out, const char* name, double number) {
    out.Key(name);
    out.Double(number);
  }
  static void Put(JSONTextWriter& out, const char* name, uint32_t number) {
    out.Key(name);
    out.Uint(number);
  }
  static void Put(JSONTextWriter& out, const char* name, const std::string& text) {
    out.Key(name);
    out.String(text);
  }

  void PutOption(JSONTextWriter& out) const {
    const OptionValue value = m_kind.option && m_order.options ? m_order.options->Get(m_kind.option) : OptionValue();
    if (value.IsNone()) return;
    out.Key(m_kind.wanted_as);
    // Of the kinds with an option, any_keys has a boolean one and the document classes a number.
    if (m_order.kind == PageObjectKind::any_keys)
      out.Bool(value.GetBool());
    else
      out.Double(value.GetDouble());
  }

  // The first two parts of the library's version. Its point is one in any locale of the host.
  static std::string GetVersion() {
    constexpr int kDecimals = 7;
    double version = 0;
    // Reading stops at a second point, so a text like "1.2.3" gives 1.2 and is written as
    // "1.2000000".
    std::from_chars(std::begin(kVersionString), std::end(kVersionString), version);
    char text[32];
    return {text, std::to_chars(text, std::end(text), version, std::chars_format::fixed, kDecimals).ptr};
  }

  void PutSender(JSONTextWriter& out) const {
    Put(out, "module_dir", GetProgramFolder());
    Put(out, "lumosa_version", GetVersion());
  }

  std::string WriteQuestion(const std::string& answer) {
    JSONTextWriter out;
    out.StartObject();
    // The suffix matters: a plain 2 is an int, which converts equally well to double and uint32_t,
    // and the call of Put would be ambiguous.
    Put(out, "handshakeVersion", 2u);
    PutSender(out);
    Put(out, "handshake_out_path", answer);
    PutOption(out);
    out.Key("pages");
    out.StartArray();
    // Only sizes are sent at this stage. Pages are drawn for the second run, once the wanted
    // picture sizes are known.
    for (uint32_t number = m_order.first; number <= m_order.last; ++number) {
      const Page page = m_doc.GetPage(number);
      out.StartObject();
      Put(out, "pageNumber", number);
      Put(out, "pageWidth", page.GetPageWidth());
      Put(out, "pageHeight", page.GetPageHeight());
      out.EndObject();
    }
    out.EndArray();
    out.EndObject();
    return m_folder.Write(".json", out.GetText());
  }

  std::string WriteRequest(const PageNeeds& needs, const std::string& result) {
    JSONTextWriter out;
    out.StartObject();
    Put(out, "handshakeVersion", 2u);
    PutOption(out);
    PutSender(out);
    Put(out, "output_name", result);
    if (m_kind.tells_ratio) {
      out.Key("keep_aspect_ratio");
      out.Bool(needs.KeepsRatio());
    }
    out.Key("pages");
    out.StartArray();
    for (uint32_t number = m_order.first; number <= m_order.last; ++number) PutPage(number, needs, out);
    out.EndArray();
    out.EndObject();
    return m_folder.Write(".json", out.GetText());
  }

  void PutPage(uint32_t number, const PageNeeds& needs, JSONTextWriter& out) {
    const Page page = m_doc.GetPage(number);
    const PageNeed need = needs.Get(page, number);
    const ExtractionZones* const zones = FindZones(number);
    out.StartObject();
    Put(out, "page_width", page.GetPageWidth());
    Put(out, "page_height", page.GetPageHeight());
    Put(out, "page_number", number);
    // The old form has one picture, whose keys stand in the page object itself with a prefix, such
    // as "image_width". The other form lists any number of them under "images", with plain names.
    // "dpi" has no prefix in either.
    if (needs.IsOld()) {
      PutPicture(page, zones, need.pictures.front(), "image_", out);
    } else if (!need.pictures.empty()) {
      out.Key("images");
      out.StartArray();
      for (const PictureSize size : need.pictures) {
        out.StartObject();
        PutPicture(page, zones, size, "", out);
        out.EndObject();
      }
      out.EndArray();
    }
    if (need.boxes || need.words) PutWords(page, ReadWords(page, zones), need, out);
    out.EndObject();
  }

  void PutWords(const Page& page, const std::vector<ExtractedWord>& words, const PageNeed& need, JSONTextWriter& out) {
    // Without words there is no box file and its key is left out, while the file of words is
    // written even for an empty list.
    if (need.boxes && !words.empty()) Put(out, "word_bboxes_path", m_folder.Write(".boxes", PackBoxes(page, words)));
    if (need.words) Put(out, "words_path", m_folder.Write(".json", DescribeWords(page, words, need.quads)));
  }

  void PutPicture(const Page& page, const ExtractionZones* zones, PictureSize size, const std::string& prefix,
                  JSONTextWriter& out) {
    m_drawing.SetImageSize(static_cast<int>(size.width), static_cast<int>(size.height), false);
    const PDFDraw::Bitmap bitmap = m_drawing.GetBitmap(page, PDFDraw::e_rgb, false, true);
    // The byte counts below are worked out from the size that was asked for, so a bitmap of
    // another size can't be used.
    QOX_REQUIRE(bitmap.width == size.width && bitmap.height == size.height, "Couldn't extract image from the page");
    std::string pixels;
    // Rows in the bitmap may be longer than their pixels. Only 3 bytes per pixel are taken, 15 for
    // a width of 5, so the rows follow each other without gaps, as ClearRest and its offsets need.
    // The offset is computed as size_t so that large pictures don't overflow 32 bits.
    for (uint32_t y = 0; y < size.height; ++y)
      pixels.append(reinterpret_cast<const char*>(bitmap.data) + size_t{y} * bitmap.stride, size_t{3} * size.width);
    if (zones) ClearRest(page, *zones, size, pixels);
    Put(out, (prefix + "width").c_str(), size.width);
    Put(out, (prefix + "height").c_str(), size.height);
    Put(out, "dpi", bitmap.dpi);
    Put(out, (prefix + "buffer_path").c_str(), m_folder.Write(".rgb", pixels));
  }

  const ExtractionZones* FindZones(uint32_t number) const {
    if (!m_order.zones) return nullptr;
    const auto found = m_order.zones->find(number);
    // Null means that the page has no zones, and its picture then stays whole.
    return found == m_order.zones->end() ? nullptr : &found->second;
  }

  // What isn't to be looked at becomes white.
  static void ClearRest(const Page& page, const ExtractionZones& zones, PictureSize size, std::string& pixels) {
    // Leads from the page's own space to pixels counted from the top left. A page 600 units wide
    // in a picture 300 pixels wide is scaled by 0.5.
    const Matrix2D to_pixels =
        Matrix2D(size.width / page.GetPageWidth(), 0, 0, size.height / page.GetPageHeight(), 0, 0) *
        page.GetDefaultMatrix(true);
    std::string cleared(pixels.size(), '\xFF');
    // With included zones everything starts white and they are copied back in; without them the
    // whole picture is the start.
    if (zones.included.empty()) cleared = pixels;
    const auto fill = [&](const Rect& zone, const std::string* from) {
      const Rect box = BoxOf(ToQuad(zone, to_pixels));
      const auto place = [](double at, uint32_t end) {
        // Rounds to whole pixels and keeps them inside the picture: a zone that starts at -5
        // begins at 0, and one that goes too far ends at the edge. Otherwise the offsets could
        // leave the string.
        return static_cast<size_t>(std::clamp(std::round(at), 0.0, static_cast<double>(end)));
      };
      const size_t left = place(box.x1, size.width), right = place(box.x2, size.width);
      for (size_t y = place(box.y1, size.height); y < place(box.y2, size.height); ++y) {
        // Three bytes per pixel: in a picture 100 wide, row 2 with left 10 and right 20 starts at
        // (200 + 10) * 3 = 630 and covers 30 bytes.
        const size_t at = (y * size.width + left) * 3, count = (right - left) * 3;
        cleared.replace(at, count, from ? from->substr(at, count) : std::string(count, '\xFF'));
      }
    };
    for (const Rect& zone : zones.included) fill(zone, &pixels);
    // Excluded zones are painted after the included ones, so they stay white where the two
    // overlap.
    for (const Rect& zone : zones.excluded) fill(zone, nullptr);
    // The source is replaced only now, since the included zones are copied from it.
    pixels = std::move(cleared);
  }

  const PDFDoc& m_doc;
  const PageObjectOrder& m_order;
  const Kind& m_kind;
  const std::string m_program;
  WorkFolder m_folder;
  PDFDraw m_drawing;
  std::string m_log;
  int m_exit_code = 0;
};

}  // namespace

std::string FindPageObjects(const PDFDoc& doc, const PageObjectOrder& order) { return Search(doc, order).Run(); }

}  // namespace qox::PDF
