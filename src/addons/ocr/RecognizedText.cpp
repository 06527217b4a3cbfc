/*
 * Converts recognized text between JSON and nested pages, paragraphs, lines and words. Both
 * readers share ReadParagraphs, which goes down through ForObjects, ReadLine and AddWord.
 * ReadRecognizedPage takes one page from the program's answer and gives an empty page for unusable
 * input, whereas ReadRecognizedJson reads a whole document such as WriteRecognizedJson makes and
 * raises an error if its frame is wrong.
 */
#include "addons/ocr/RecognizedText.h"

#include <cmath>

#include "base/core/Exception.h"
#include "base/values/JSON.h"

namespace qox::PDF {

namespace {

// Calls `take` for each element of the array that is an object.
template <class Take>
bool ForObjects(const JSONReader& parent, StringRef name, Take&& take) {
  const OptionValue array = parent.GetValue(name);
  // False means that there is no array. An empty one gives true, so a page with an empty "Para"
  // has no paragraphs and isn't read as a single line.
  if (array.m_val_type != kJsonArray) return false;
  const JSONReader elements(array);
  for (uint32_t i = 0; i < elements.GetArraySize(); ++i)
    if (const OptionValue element = elements.GetValue(i); element.m_val_type == kJsonObject) take(JSONReader(element));
  return true;
}

// A number may also be written as a text. False for one that no place can have.
bool ReadNumber(const JSONReader& object, StringRef name, double& number) {
  const OptionValue value = object.GetValue(name);
  number = value.m_number;
  if (value.m_val_type == kJsonString) {
    // "12.5px" is read as 12.5: the text is cut at the first character that no number has. A text
    // without a number gives 0 and counts as read.
    const std::string text = value.m_text.TrimStart(" \t\r\n").ToStdString();
    const StringRef digits =
        StringRef(text).SubView(0, static_cast<uint32_t>(text.find_first_not_of("+-.0123456789eE")));
    if (!digits.ParseDouble(&number)) number = 0;
  } else if (value.m_val_type != kJsonNumber) {
    return false;
  }
  return std::isfinite(number);
}

void AddWord(const JSONReader& object, std::vector<RecognizedWord>& words) {
  RecognizedWord word;
  const OptionValue text = object.GetValue("text"), orientation = object.GetValue("orientation");
  // A word without a usable place, length, size or text is dropped, and the rest of its line
  // stays. The last test also refuses the size 0 that ReadNumber makes of an unreadable text.
  if (!ReadNumber(object, "x", word.x) || !ReadNumber(object, "y", word.y) ||
      !ReadNumber(object, "length", word.length) || !ReadNumber(object, "font-size", word.size) ||
      text.m_val_type != kJsonString || !(word.size > 0))
    return;
  word.text = text.m_text.ToStdString();
  // Anything but one of these three letters leaves the default.
  if (orientation.m_val_type == kJsonString && orientation.m_text.size() == 1 &&
      StringRef("LDR").Contains(orientation.m_text[0]))
    word.orientation = orientation.m_text[0];
  words.push_back(std::move(word));
}

RecognizedLine ReadLine(const JSONReader& object) {
  RecognizedLine line;
  if (const OptionValue box = object.GetValue("box"); box.m_val_type == kJsonArray) {
    const JSONReader numbers(box);
    // Sides that are missing keep their default, and those after the fourth are ignored.
    for (uint32_t i = 0; i < std::min<uint32_t>(numbers.GetArraySize(), 4); ++i)
      line.box[i] = numbers.GetValue(i).m_number;
  }
  ForObjects(object, "Word", [&](const JSONReader& word) { AddWord(word, line.words); });
  return line;
}

std::vector<RecognizedParagraph> ReadParagraphs(const JSONReader& page) {
  std::vector<RecognizedParagraph> paragraphs;
  const bool has_paragraphs = ForObjects(page, "Para", [&](const JSONReader& paragraph) {
    RecognizedParagraph lines;
    ForObjects(paragraph, "Line", [&](const JSONReader& line) { lines.push_back(ReadLine(line)); });
    paragraphs.push_back(std::move(lines));
  });
  // Without "Para" the page object itself serves as a line, with its "Word" and "box" read
  // directly.
  if (!has_paragraphs) paragraphs.push_back({ReadLine(page)});
  return paragraphs;
}

}  // namespace

RecognizedPage ReadRecognizedPage(StringRef json) {
  JSONReader document;
  RecognizedPage page;
  if (!document.Parse(json) || document.GetRootKind() != kJsonObject) return page;
  if (const OptionValue body = document.GetValue("Page"); body.m_val_type == kJsonObject)
    page.paragraphs = ReadParagraphs(JSONReader(body));
  return page;
}

std::vector<RecognizedPage> ReadRecognizedJson(StringRef text, uint32_t page_count) {
  std::vector<RecognizedPage> pages(page_count);
  JSONReader document;
  // Members are looked up only after parsing worked. A "Page" that isn't an array passes this test
  // and leaves the pages empty.
  const bool is_known = document.Parse(text) && document.GetRootKind() == kJsonObject && document.HasMember("Page");
  QOX_REQUIRE_AS("success1", is_known, "JSON could not be parsed");
  ForObjects(document, "Page", [&](const JSONReader& page) {
    const OptionValue number = page.GetValue("num"), origin = page.GetValue("origin"), dpi = page.GetValue("dpi");
    // Numbers are rounded first: 1.4 is page 1, and 0.4 is refused.
    QOX_REQUIRE_AS("success1", number.m_val_type == kJsonNumber && std::nearbyint(number.m_number) >= 1,
                   "JSON could not be parsed");
    // Text for pages that the document doesn't have is skipped without an error.
    if (std::nearbyint(number.m_number) > page_count) return;
    // A number that comes twice finds the same entry, and the later paragraphs replace the
    // earlier.
    RecognizedPage& found = pages[static_cast<size_t>(std::nearbyint(number.m_number)) - 1];
    found.paragraphs = ReadParagraphs(page);
    found.counts_from_bottom = origin.m_val_type == kJsonString && origin.m_text == "BottomLeft";
    if (dpi.m_val_type == kJsonNumber) found.dots_per_inch = dpi.m_number;
  });
  return pages;
}

std::string WriteRecognizedJson(const std::vector<RecognizedPage>& pages) {
  JSONTextWriter out(JSONTextWriter::e_compatible);
  const auto number = [&out](const char* name, double value) {
    out.Key(name);
    out.Double(value);
  };
  const auto text = [&out](const char* name, StringRef value) {
    out.Key(name);
    out.String(value);
  };
  const auto list = [&out](const char* name, const auto& values, auto&& write) {
    out.Key(name);
    out.StartArray();
    for (const auto& value : values) {
      out.StartObject();
      write(value);
      out.EndObject();
    }
    out.EndArray();
  };
  int count = 0;
  out.StartObject();
  list("Page", pages, [&](const RecognizedPage& page) {
    list("Para", page.paragraphs, [&](const RecognizedParagraph& paragraph) {
      list("Line", paragraph, [&](const RecognizedLine& line) {
        out.Key("box");
        out.StartArray();
        for (const double side : line.box) out.Double(side);
        out.EndArray();
        list("Word", line.words, [&](const RecognizedWord& word) {
          number("x", word.x);
          number("y", word.y);
          number("length", word.length);
          number("font-size", word.size);
          text("text", word.text);
          // The length is given because a single character has no ending zero.
          text("orientation", StringRef(&word.orientation, 1));
        });
      });
    });
    // Pages are numbered by their place, from 1, so empty ones must be in the list for later
    // numbers to be right.
    number("num", ++count);
    number("dpi", page.dots_per_inch);
    text("origin", page.counts_from_bottom ? "BottomLeft" : "TopLeft");
  });
  out.EndObject();
  return out.GetText().ToStdString();
}

}  // namespace qox::PDF
