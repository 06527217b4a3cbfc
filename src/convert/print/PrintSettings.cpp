/*
 * Reads a dictionary of print options into PrintSettings, with defaults for missing keys. The
 * order of the steps matters: the paper comes before the orientation, since setting it also sets
 * is_landscape, and the grid before the scale, since "ScaleType" may replace the scale that a grid
 * chose. Errors on the way are raised again under a heading that names the parameter.
 */
#include "convert/print/PrintSettings.h"

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/values/FindOption.h"
#include "sdf/doc/SDFOptionsBase.h"

namespace qox::PDF {
namespace {

class Reader {
public:
  explicit Reader(SDF::Obj* dictionary) : m_options(dictionary) {}

  PrintSettings Read() {
    Take("CopyCount", m_settings.copies);
    QOX_REQUIRE_AS("CopyCount > 0", m_settings.copies > 0, "CopyCount option must be great than zero");
    Take("Collation", m_settings.is_collated);
    // Values outside 1 to 3 leave as_usual, and then the job names no sides to the printer.
    if (const int sides = GetInteger("Duplexing", 0); sides >= 1 && sides <= 3)
      m_settings.sides = static_cast<PrintSettings::Sides>(sides);
    m_settings.is_colored = GetInteger("OutputColor", 0) == 0;
    Take("DPI", m_settings.resolution);
    PrintFormat& format = m_settings.format;
    // Both default to true here, unlike in PrintFormat itself.
    format.is_centred = format.turns_pages = true;
    Take("AutoCenter", format.is_centred);
    Take("AutoRotate", format.turns_pages);
    Take("OutputPageBorder", format.has_frames);
    ReadPaper();
    ReadGrid();
    format.content = static_cast<PrintFormat::Content>(GetInteger("PrintContent", PrintFormat::with_annots));
    format.is_landscape = GetInteger("Orientation", 0) != 0;
    ReadScale();
    return m_settings;
  }

private:
  std::optional<double> Get(const char* name) { return FindOption<double>(m_options, name); }
  int GetInteger(const char* name, int otherwise) { return ToInt32Saturated(Get(name).value_or(otherwise)); }
  // The present value serves as the fallback, so a missing key changes nothing.
  void Take(const char* name, int& into) { into = GetInteger(name, into); }
  void Take(const char* name, bool& into) { ReadOption(m_options, name, into); }

  void ReadPaper() {
    constexpr double kPointsPerMillimetre = 72 / 25.4;
    Take("PaperSize", m_settings.paper_code);
    const auto x1 = Get("PaperSizeX1"), x2 = Get("PaperSizeX2"), y1 = Get("PaperSizeY1"), y2 = Get("PaperSizeY2");
    // The code starts as 1, so the four corners count only if "PaperSize" is given as 0. They are
    // taken as points, in either order; if one is missing, the paper stays as it was.
    if (m_settings.paper_code != 0) {
      const PaperSize size = GetPaperSize(m_settings.paper_code);
      m_settings.format.SetPaper({0, 0, size.width * kPointsPerMillimetre, size.height * kPointsPerMillimetre});
    } else if (x1 && x2 && y1 && y2) {
      m_settings.format.SetPaper({0, 0, std::abs(*x2 - *x1), std::abs(*y2 - *y1)});
    }
  }

  // The other keys count only beside "NupType".
  void ReadGrid() {
    const std::optional<double> given = Get("NupType");
    if (!given) return;
    static constexpr uint32_t kGrids[][2] = {{2, 1}, {2, 2}, {3, 2}, {3, 3}, {4, 4}};
    const int type = ToInt32Saturated(*given);
    PrintFormat& format = m_settings.format;
    QOX_REQUIRE_AS("false", type <= 5, "Unknown Nup value defined in PrinterModeInternal");
    // Type 1 is the first grid, 2 across and 1 down. Types below 1 need both "NupX" and "NupY";
    // zero or a negative number there passes here, but FormatForPrint refuses it.
    if (type >= 1) {
      format.across = kGrids[type - 1][0], format.down = kGrids[type - 1][1];
      format.scale = PrintFormat::fit_all;
    } else if (const auto across = Get("NupX"), down = Get("NupY"); across && down) {
      format.across = static_cast<uint32_t>(ToInt32Saturated(*across));
      format.down = static_cast<uint32_t>(ToInt32Saturated(*down));
      format.scale = PrintFormat::fit_all;
    }
    format.order = static_cast<PrintFormat::Order>(GetInteger("NUpPageOrder", 0));
  }

  void ReadScale() {
    const std::optional<double> type = Get("ScaleType");
    if (!type) return;
    PrintFormat& format = m_settings.format;
    // Type 0 with a "ScaleValue" of 0.5 prints at half the size; without that value, the scale set
    // so far stays.
    if (*type >= 1) {
      format.scale = static_cast<PrintFormat::Scale>(ToInt32Saturated(*type));
    } else if (const auto factor = Get("ScaleValue")) {
      format.factor = *factor;
      format.scale = PrintFormat::by_factor;
    }
  }

  SDF::SDFOptionsBase m_options;
  PrintSettings m_settings;
};

}  // namespace

PrintSettings ReadPrintSettings(SDF::Obj* dictionary) {
  // Outside the try block, so this message comes without the heading below.
  QOX_REQUIRE_AS("in_printerMode->IsDict()", !dictionary || dictionary->IsDict(),
                 "PrinterModeInternal must be an SDF::Dict");
  try {
    return Reader(dictionary).Read();
  } catch (const Common::Exception& error) {
    QOX_FAIL("An error occurred while parsing the PrinterModeInternal parameter.\nDetailed error:\n\t%s",
             error.GetMessage().c_str());
  }
}

}  // namespace qox::PDF
