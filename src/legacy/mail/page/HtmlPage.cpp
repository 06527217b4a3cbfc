/*
 * Makes a page to show from a message whose body is HTML. Paper sizes are blanked out of its
 * styles, references to attached pictures are replaced by the pictures themselves, and a table
 * with the message's head is put at the start of its body. Pictures remembers which files it has
 * put in, and MakeHtmlPage then removes these from message.files, so the caller is left with those
 * that still need listing. The body of the message itself stays unchanged.
 */
#include "legacy/mail/page/HtmlPage.h"

#include <map>
#include <set>

#include "base/core/Ascii.h"
#include "base/text/Base64Text.h"
#include "legacy/mail/page/MailRows.h"

namespace qox::Legacy {

namespace {

constexpr size_t kNone = std::string::npos;

// Holds for all that stands behind it.
constexpr StringRef kPolicy =
    "<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; img-src data: http: https:; style-src "
    "'unsafe-inline' http: https:; font-src data: http: https:\">";

// Quotes are left alone, so the result fits between tags but not into an attribute.
std::string Escape(StringRef text) {
  std::string escaped;
  for (const char c : text) {
    if (c == '&')
      escaped += "&amp;";
    else if (c == '<')
      escaped += "&lt;";
    else if (c == '>')
      escaped += "&gt;";
    else
      escaped += c;
  }
  return escaped;
}

std::string MakeTable(const Message& message, StringRef locale) {
  constexpr StringRef kFont = "<span style='font-family:\"Calibri\",\"sans-serif\"; color:black'>";
  std::string table = "<table style='border-collapse: collapse; table-layout: fixed; width: 100%'>\r\n";
  for (const MailRow& row : ListMailRows(message, locale))
    table += "<tr><td style='width:87pt; padding:0; vertical-align:top'><b>" + kFont.ToStdString() +
             row.label.ToStdString() + "</span></b></td><td style='padding:0; word-wrap:break-word'>" +
             kFont.ToStdString() + Escape(row.value) + "</span></td></tr>\r\n";
  return table + "</table>\r\n<p>&nbsp;</p>\r\n";
}

// Pages of Word name a paper of their own. Blanks take the place of that, so that the caller's counts. `small` is the
// page in small letters, up to the end of the styles.
void RemovePaper(std::string& html, std::string_view small, size_t begin) {
  const auto clear = [&html](size_t from, size_t to) { std::fill(html.begin() + from, html.begin() + to, ' '); };
  for (size_t at = begin; (at = small.find("wordsection", at)) != kNone; ++at) {
    const size_t open = small.find('{', at), close = small.find('}', at);
    // Also true when there is no opening brace, as kNone is larger than any position.
    if (close == kNone || open > close) return;
    const size_t before = small.find_last_not_of(" \t\r\n", at - 1);
    const std::string_view rule(small.data() + open, close - open);
    // `before` is the last character ahead of the name, so "@page WordSection1 {size:...}" is
    // recognised by the five letters that end there. Such a rule goes as a whole if it sets a
    // size.
    if (before != kNone && before >= 4 && small.compare(before - 4, 5, "@page") == 0) {
      if (rule.find("size:") != kNone) clear(before - 4, close + 1);
    } else if (const size_t page = rule.find("page:");
               page != kNone && !IsLetter(rule[page - 1]) && rule[page - 1] != '-') {
      // In "div.WordSection1 {page:WordSection1;}" just the declaration and its semicolon go.
      // Without a semicolon it ends before the brace, which stays.
      clear(open + page, std::min(small.find(';', open + page), close - 1) + 1);
    }
    // Goes on behind the rule, so that the name inside it isn't taken for another one.
    at = close;
  }
}

void RemovePapers(std::string& html) {
  const std::string small = ToLower(html);
  for (size_t begin = 0; (begin = small.find("<style", begin)) != kNone;) {
    // Styles that are never closed reach to the end of the page.
    const size_t end = std::min(small.find("</style", begin), small.size());
    RemovePaper(html, std::string_view(small).substr(0, end), begin);
    begin = end;
  }
}

// Pictures are named by their ids, by where they came from, or by their names.
class Pictures {
public:
  // Keeps pointers into `files`, so that vector must not change while this object is in use. When
  // two files share a name, emplace keeps the first.
  explicit Pictures(const std::vector<MailFile>& files) {
    for (const MailFile& file : files) {
      if (!file.id.empty()) m_files.emplace("cid:" + file.id, &file);
      if (!file.location.empty()) m_files.emplace(file.location, &file);
      if (!file.name.empty()) m_files.emplace(file.name, &file);
    }
  }

  // In attributes `src` and `background`, and in url() of styles
  std::string PutInto(const std::string& html) {
    constexpr size_t kMost = 256 << 20;  // a small message may show a large picture thousands of times
    if (m_files.empty()) return html;
    std::string page;
    size_t done = 0;
    // Each "=" or "(" may begin an address. Past the limit the search stops, and the rest of the
    // page is added with its references as they are.
    for (size_t at = 0; (at = html.find_first_of("=(", at)) != kNone && page.size() < kMost;) {
      const bool is_place = IsPlace({html.data(), at});
      ++at;
      if (!is_place) continue;
      // For src="cid:1" this skips the quote, and the name found is cid:1. The page is copied up
      // to there, the picture follows, and copying goes on at the closing quote.
      const size_t begin = std::min(html.find_first_not_of(" \"'", at), html.size());
      const size_t end = std::min(html.find_first_of("\"'<>)", begin), html.size());
      const auto found = m_files.find(html.substr(begin, end - begin));
      if (found != m_files.end()) {
        page.append(html, done, begin - done);
        page += GetAddress(*found->second);
        done = end;
      }
      at = end;
    }
    return page.append(html, done);
  }

  bool AreShown(const MailFile& file) const { return m_shown.contains(&file); }

private:
  static bool IsPlace(std::string_view before) {
    // Ten characters are enough for the longest of the words, "background".
    const std::string word = ToLower(std::string(before.substr(before.size() - std::min<size_t>(before.size(), 10))));
    return word.ends_with("src") || word.ends_with("background") || word.ends_with("url");
  }

  std::string GetAddress(const MailFile& file) {
    m_shown.insert(&file);
    // A file that isn't marked as an image is still shown, under the bare type "image".
    const std::string type = StringRef(file.type).StartsWith("image/") ? file.type : "image";
    return "data:" + type + ";base64," + Common::Base64EncodeText(file.data.bytes.data(), file.data.bytes.size());
  }

  std::map<std::string, const MailFile*> m_files;
  std::set<const MailFile*> m_shown;
};

}  // namespace

std::string MakeHtmlPage(Message& message, StringRef locale) {
  std::string html = message.body;
  RemovePapers(html);
  Pictures pictures(message.files);
  html = pictures.PutInto(html);
  std::vector<MailFile> files;
  // AreShown compares addresses, so the files must still lie in the vector that Pictures was made
  // from; it is replaced only after this loop.
  for (MailFile& file : message.files)
    if (!pictures.AreShown(file)) files.push_back(std::move(file));
  message.files = std::move(files);

  // A view into `html`, which must not change from here on.
  StringRef rest = StringRef(html).TrimStart(" \t\r\n");
  std::string page = "\xEF\xBB\xBF";
  // Tested on a copy, so that `rest` still begins with the declaration, which has to stay ahead of
  // everything else.
  if (StringRef start = rest; start.ConsumePrefixIgnoreCase("<!DOCTYPE")) {  // it chooses how browsers lay out
    page += rest.TakeUntilChar('>').ToStdString() + ">";
    rest.ConsumePrefix(">");
  }
  page += kPolicy.View();
  const size_t body = ToLower(rest.ToStdString()).find("<body");
  // Takes all up to the end of the body tag, so that the table comes first inside it. If the tag
  // is never closed, kNone + 1 is 0: nothing is taken, and the table goes before the rest, as it
  // does without a body tag.
  if (body != kNone) page += rest.TakeFront(static_cast<uint32_t>(rest.View().find('>', body) + 1)).View();
  return page + MakeTable(message, locale) + rest.ToStdString();
}

}  // namespace qox::Legacy
