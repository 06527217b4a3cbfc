/*
 * Turns the file format, colours and transparency that a command asks for into a PictureFormat.
 * GetPictureFormat reads the format and the colours, refuses pairs that don't go together, and
 * only then fills in the hints for the encoder.
 */
#include "editor/commands/render/PictureFormat.h"

#include "base/sys/Path.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/TextArguments.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kJPEG[] = "JPEG", kPNG[] = "PNG", kTIFF[] = "TIFF", kBMP[] = "BMP";

const char* GetFormatName(CommandRun& run) {
  std::string name = run.command.attribute("FileFormat").value();
  // Without the attribute the extension of the file decides. It comes with its dot, which is cut
  // off: "a.tif" gives "tif".
  if (name.empty()) {
    const std::string file = GetText(run.command.child("File"));
    name = SplitFileExtension(StringRef(file).Trim(" \t\n")).second.ToStdString();
    name.erase(0, 1);
  }
  constexpr Keyword<const char*> kNames[] = {
      {"png", kPNG}, {"tif", kTIFF}, {"tiff", kTIFF}, {"bitmap", kBMP}, {"bmp", kBMP}};
  // The table has no entry for JPEG, which is what remains when no keyword matches. An unknown or
  // missing extension therefore gives JPEG and no error.
  const char* format = kJPEG;
  ReadKeyword(StringRef(name), kNames, format);
  return format;
}

enum class Colours : uint8_t { bitmap, dithered, grey, rgb, rgba, cmyk };

Colours GetColours(pugi::xml_node node) {
  if (!node) return Colours::rgb;
  // The values are optional so that a word that matches nothing can be told from a colour format.
  // Unlike an unknown file format, an unknown colour format is an error; only a missing tag means
  // rgb.
  constexpr Keyword<std::optional<Colours>> kNames[] = {{"bitmap", Colours::bitmap},   {"dithered", Colours::dithered},
                                                        {"dither", Colours::dithered}, {"grey", Colours::grey},
                                                        {"gray", Colours::grey},       {"rgb", Colours::rgb},
                                                        {"rgba", Colours::rgba},       {"cmyk", Colours::cmyk}};
  const std::string name = GetText(node);
  std::optional<Colours> colours;
  ReadKeyword(StringRef(name), kNames, colours);
  if (!colours) FailEdit(EditCode::unexpected_format, "No such colour format '%s'", name.c_str());
  return *colours;
}

}  // namespace

PictureFormat GetPictureFormat(CommandRun& run) {
  PictureFormat format{GetFormatName(run)};
  const bool is_jpeg = format.name == kJPEG, is_tiff = format.name == kTIFF;
  const Colours colours = GetColours(run.command.child("ColourDepth"));
  // JPEG has no pixels of one bit, so both kinds of black and white are refused before any hint is
  // set.
  if (is_jpeg && colours == Colours::bitmap)
    FailEdit(EditCode::invalid_argument, "Bitmap output not available for JPEG");
  if (is_jpeg && colours == Colours::dithered)
    FailEdit(EditCode::invalid_argument, "Dithered output not available for JPEG");
  if (!is_tiff && colours == Colours::cmyk)
    FailEdit(EditCode::invalid_argument, "CMYK images supported for Tiff output only");
  // Either the colour format or the Transparent tag is enough. With JPEG and BMP both are passed
  // over without an error, so rgba gives the same as rgb there.
  if (is_tiff || format.name == kPNG)
    format.is_transparent = colours == Colours::rgba || IsYes(run.command.child("Transparent"));
  constexpr double kQuality = 80;
  if (is_jpeg) format.hints->PutNumber("Quality", kQuality);
  if (colours == Colours::grey) format.hints->PutName("ColorSpace", "Gray");
  if (colours == Colours::cmyk) format.hints->PutName("ColorSpace", "CMYK");
  // Dithered is a bitmap as well, with one bit for each component, and gets the Dither hint on
  // top. For rgb and rgba neither a colour space nor a depth is set.
  if (colours == Colours::bitmap || colours == Colours::dithered) format.hints->PutNumber("BPC", 1);
  if (colours == Colours::dithered) format.hints->PutBool("Dither", true);
  return format;
}

}  // namespace qox::PDF::Editor
