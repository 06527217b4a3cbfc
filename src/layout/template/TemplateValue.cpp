/*
 * Turns one value from the template's data into what the document shows at the run of its tag.
 * ShowTemplateValue chooses the form by the JSON type and, for an object, by the keys it holds.
 * Text and lines are written into the run itself and the result tells whether there is anything to
 * show; pictures, QR codes and markup go in beside the run, and the result is then false. Sizes
 * are read as lengths of CSS, and input of the wrong kind ends in FailTemplate.
 */
#include "layout/template/TemplateValue.h"

#include <algorithm>
#include <cmath>

#include "layout/drawing/QRCode.h"
#include "layout/elements/insets/Canvas.h"
#include "layout/elements/insets/Insets.h"
#include "layout/input/images/PictureFile.h"
#include "layout/template/markup/CSSValues.h"
#include "layout/template/markup/InsertMarkup.h"

namespace qox::Layout {
namespace {

[[noreturn]] void RefuseKind(const std::string& what, const TemplateTag& tag) {
  FailTemplate(what + " replacement value must be a string in the input JSON. Tag: '" + tag.text + "'.");
}

// A missing value isn't refused like a number or an array would be. An empty text gives false, so
// the caller learns that the run has nothing to show.
bool ShowText(TextRun& run, const TemplateTag& tag, const JSONValue& value) {
  if (value.GetType() != JSONValue::eString && !IsMissing(value)) RefuseKind("Text", tag);
  run.text = value.GetString();
  NormalizeLineEndings(run.text);
  return !run.text.empty();
}

// The break goes before each line but the first, so "a" and "b" give "a\nb" with none at the end.
// An empty array gives false, but two empty strings leave "\n" and give true.
bool ShowLines(TextRun& run, const JSONValue& lines) {
  if (lines.GetType() != JSONValue::eArray) FailTemplate("text_lines directive requires an array");
  run.text = "";
  for (uint32_t i = 0; i < lines.ArraySize(); ++i) run.text += (i ? "\n" : "") + lines.GetAt(i).GetString();
  return !run.text.empty();
}

// In points: a number, or one with a unit of CSS
double ReadLength(const JSONValue& value, const TextRun& run, const FlowDocument& document) {
  // The number 72, the string "72" and the string "1in" all come to 72 points: "pt" is passed as
  // the default unit in place of the "px" that CSS lengths have otherwise.
  if (value.IsNumber()) return value.GetDouble();
  // An em is the font size of the tag's own run, a rem that of the document.
  const CSSBases bases{ToPoints(run.style->Get<&ResolvedFormat::size>()),
                       ToPoints(document.style->Get<&ResolvedFormat::size>())};
  return ReadCSSLength(value.GetStringRef(), bases, "pt");
}

Unit ReadSize(const JSONValue& picture, const std::string& name, const TextRun& run, const FlowDocument& document) {
  JSONValue value = picture.Get(StringRef(name));
  // Each side falls back to "size" for itself: with a size of 100 and a width of 50, the picture
  // is 50 wide and 100 high. A side that is neither number nor string falls back too.
  if (!value.IsNumber() && value.GetType() != JSONValue::eString) value = picture.Get("size");
  if (!value.IsNumber() && value.GetType() != JSONValue::eString) FailTemplate("Invalid type for image " + name);
  const double points = ReadLength(value, run, document);
  constexpr double kLargest = 14400;  // as for pages
  // Put as a negated range so that NaN, for which both comparisons are false, is refused as well.
  if (!(points > 0 && points <= kLargest)) FailTemplate("The image " + name + " is out of range");
  // A tiny length could come to 0 units; one unit is the least a side gets.
  return std::max(ToUnits({points}), 1);
}

// How much of a QR code may be damaged: "L", "M", "Q" and "H", or 0 to 3
int ReadErrorCorrectionLevel(const JSONValue& level) {
  // The position of the letter is the level, so the order matters: "L" is 0 and "H" is 3. Without
  // the property it is "Q", which gives 2.
  constexpr std::string_view kLevels = "LMQH";
  const std::string name = level.GetType() == JSONValue::eUndefined ? "Q" : level.GetString();
  if (level.GetType() == JSONValue::eUndefined || level.GetType() == JSONValue::eString) {
    // Only the first character is looked up, so the length has to be checked too, or "Low" would
    // pass as "L". Small letters are refused.
    if (name.size() == 1 && kLevels.find(name[0]) != kLevels.npos) return static_cast<int>(kLevels.find(name[0]));
  } else if (level.IsNumber()) {
    // Numbers are rounded before the check: 2.4 counts as 2, while 3.6 becomes 4 and is refused.
    const double number = std::nearbyint(level.GetDouble());
    if (number >= 0 && number <= 3) return static_cast<int>(number);
  }
  FailTemplate(
      "The error_correction_level property must be one of: 'L' or 0 (lowest error correction), 'M' or 1, 'Q' or 2, or "
      "'H' or 3 (highest error correction).");
}

// A picture that fails when it is read: its place stays free, and there is a warning.
std::shared_ptr<const ImageSource> MakeMissingPicture(std::string name) {
  const auto open = []() -> std::unique_ptr<Filters::Filter> { QOX_FAIL("there is no such picture"); };
  return std::make_shared<const ImageSource>(ImageSource{std::move(name), open});
}

// `kind` is the key of what makes it: "image_url" or "qr_code".
void ShowPicture(TextRun& run, const TemplateTag& tag, const std::string& kind, const JSONValue& picture,
                 const FlowDocument& document) {
  // One side alone won't do without "size", as ReadSize would have nothing to fall back on for the
  // other.
  if (!picture.Contains("size") && !(picture.Contains("width") && picture.Contains("height")))
    FailTemplate("The " + kind + " directive requires 'width' and 'height' properties, or 'size' property");
  const Vec size{ReadSize(picture, "width", run, document), ReadSize(picture, "height", run, document)};
  const JSONValue content = picture.Get(StringRef(kind));
  if (content.GetType() != JSONValue::eString) FailTemplate("The " + kind + " property must be a string");
  if (kind == "qr_code") {
    const std::string text = content.GetString();
    if (text.empty()) FailTemplate("The qr_code property must be non-empty");
    const auto level = static_cast<uint32_t>(ReadErrorCorrectionLevel(picture.Get("error_correction_level")));
    auto canvas = std::make_unique<Canvas>(size);
    canvas->text = text;
    canvas->code_level = static_cast<int32_t>(level);
    Figure& figure = canvas->Add<Figure>();
    figure.size = size;
    figure.shapes = DrawQRCode(text, {.error_level = level, .size = size}).shapes;
    run.Parent()->Insert(std::move(canvas), &run);
  } else {
    std::shared_ptr<const ImageSource> source = FindPictureFile(content.GetStringRef(), {}, true).source;
    // The image gets a source in either case, so a picture that isn't found doesn't stop the
    // document from being built.
    if (!source) source = MakeMissingPicture(content.GetString());
    auto image = std::make_unique<Image>(std::move(source), size);
    image->text = GetKeyPath(*tag.expression);
    run.Parent()->Insert(std::move(image), &run);
  }
}

}  // namespace

// The order of the checks decides when an object has several keys: markdown, html, qr_code,
// image_url, text, text_lines. The first one found is shown and the others are passed over, so
// "text" beside "html" has no effect. An object with none of them raises an error.
bool ShowTemplateValue(TextRun& run, const TemplateTag& tag, const JSONValue& value, FlowDocument& document,
                       RunInfo* info) {
  if (value.GetType() != JSONValue::eDict) return ShowText(run, tag, value);
  constexpr std::tuple<const char*, const char*, MarkupKind> kMarkups[] = {
      {"markdown", "Markdown", MarkupKind::markdown}, {"html", "HTML", MarkupKind::html}};
  for (const auto& [key, name, kind] : kMarkups) {
    if (!value.Contains(key)) continue;
    const JSONValue text = value.Get(key);
    if (text.GetType() != JSONValue::eString) RefuseKind(name, tag);
    InsertMarkup(run, text.GetStringRef(), kind, document, {.info = info});
    return false;
  }
  for (const char* kind : {"qr_code", "image_url"}) {
    if (!value.Contains(kind)) continue;
    ShowPicture(run, tag, kind, value, document);
    return false;
  }
  if (value.Contains("text")) return ShowText(run, tag, value.Get("text"));
  if (value.Contains("text_lines")) return ShowLines(run, value.Get("text_lines"));
  RefuseKind("Text", tag);
}

}  // namespace qox::Layout
