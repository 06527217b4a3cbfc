#include "layout/input/text/TextInput.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "base/values/FindOption.h"
#include "layout/values/DocumentText.h"

namespace qox::Layout {
namespace {

constexpr double kPointsPerInch = 72;
constexpr Unit kLargestFont = 1638 * 40;  // as in word processors
constexpr uint32_t kCodeTab = 4;          // spaces

double GetNumber(OptionsBase& options, const char* name, double otherwise) {
  return FindOption<double>(options, name).value_or(otherwise);
}

std::string FromWindows1252(StringRef text) {
  std::u16string units;
  units.reserve(text.size());
  for (const char c : text) {
    const char16_t unit = Uni::CP1252ToUnicode[static_cast<unsigned char>(c)];
    QOX_REQUIRE(unit != 0xFFFD && (unit || &c + 1 == text.end()), "Unrecognized text encoding");
    units += unit;
  }
  return Uni::FromUTF16Native(units);
}

std::string FromUTF16(StringRef text, bool big_endian) {
  std::u16string units(text.size() / 2, u'\0');
  for (size_t i = 0; i < units.size(); ++i) {
    const unsigned char first = text.Bytes()[2 * i], second = text.Bytes()[2 * i + 1];
    units[i] = static_cast<char16_t>(big_endian ? first << 8 | second : second << 8 | first);
  }
  return ToDocumentText(std::move(units));
}

std::string Decode(StringRef text) {
  QOX_REQUIRE(!text.empty(), "Unrecognized text encoding");
  const Uni::DetectedEncoding encoding = Uni::DetectEncoding(text);
  if (encoding == Uni::e_det_none) return FromWindows1252(text);
  if (encoding < Uni::e_det_utf16le_bom || encoding > Uni::e_det_utf16be) return Uni::ConvertDetectedToUTF8(text);
  return FromUTF16(text, Uni::IsBigEndianEncoding(encoding));
}

// Surrogates and longer forms than needed pass for UTF-8 in some files, but not in documents.
std::string ReplaceInvalid(std::string text) {
  if (Uni::IsStrictUTF8(text)) return text;
  std::string valid;
  for (StringRef rest = text; !rest.empty();) {
    uint32_t code_point;
    const size_t length = Uni::TryCodePointFromUTF8(rest.Bytes(), rest.size(), &code_point);
    const StringRef character = rest.TakeFront(std::max<uint32_t>(length, 1));
    valid += length && (character[0] == 0 || Uni::IsStrictUTF8(character)) ? character.View() : "\xEF\xBF\xBD";
  }
  return valid;
}

PageFormat ReadPageFormat(OptionsBase& options) {
  const auto length = [&](const char* name, double otherwise) {
    return ToUnits({GetNumber(options, name, otherwise) * kPointsPerInch});
  };
  PageFormat page;
  page.width = length("PageWidth", 8.5);
  page.height = length("PageHeight", 11);
  page.margins[Direction::left] = length("MarginLeft", 1.25);
  page.margins[Direction::up] = length("MarginTop", 1.25);
  page.margins[Direction::right] = length("MarginRight", 1.25);
  page.margins[Direction::down] = length("MarginBottom", 1.25);
  return page;
}

void ReadStyle(OptionsBase& options, bool is_source_code, Style& style) {
  const Unit size = ToUnits({GetNumber(options, "FontSize", 12)});
  QOX_REQUIRE(size > 0 && size <= kLargestFont, "The font size is out of range");
  const OptionValue face = options.Get("FontFace");
  std::string font = is_source_code ? "Consolas" : face.IsNone() ? "Arial" : face.GetString().ToStdString();
  QOX_REQUIRE(!font.empty(), "The name of the font is empty");
  style.Set<&ResolvedFormat::size>(size).Set<&ResolvedFormat::font>(std::move(font));
  style.Set<&ResolvedParagraph::line_height>(GetNumber(options, "LineHeightMultiplier", 1.15));
  style.SetFlags(kUsualFeatures | e_discretionary_ligatures | e_historical_ligatures, true);
  if (is_source_code) style.Set<&ResolvedParagraph::spaces_per_tab>(kCodeTab);
}

}  // namespace

std::string DecodeText(StringRef text) { return ReplaceInvalid(Decode(text)); }

std::shared_ptr<const FlowDocument> ReadPlainText(StringRef text, OptionsBase& options, bool is_source_code) {
  is_source_code |= FindOption<bool>(options, "UseSourceCodeFormatting").value_or(false);

  auto document = std::make_shared<FlowDocument>();
  Section& body = document->GetBody();
  body.page = ReadPageFormat(options);
  ReadStyle(options, is_source_code, *document->style);
  const std::string decoded = DecodeText(text);
  StringRef rest = decoded;
  do {
    Paragraph& paragraph = body.Add<Paragraph>(document->style);
    if (const StringRef line = rest.TakeUntilAnyOf("\r\n"); !line.empty())
      paragraph.Add<TextRun>(line.ToStdString(), document->style);
    if (!rest.ConsumePrefix("\r\n")) rest.TakeFront(std::min<uint32_t>(rest.size(), 1));
  } while (!rest.empty());
  return document;
}

}  // namespace qox::Layout
