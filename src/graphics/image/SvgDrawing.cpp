/*
 * Tells SVG from other files and has a child process draw it. The constructor passes the lengths
 * and the font as arguments, feeds the file to the child's input and collects its output. With
 * exit code 0 this is a line with width and height followed by the page, with 1 it is a message
 * about the file, and with higher codes it isn't used.
 */
#include "graphics/image/SvgDrawing.h"

#include <cstring>
#include <system_error>

#include "base/core/Exception.h"
#include "base/text/NumberFormat.h"
#include "io/streams/ReadAllBytes.h"
#include "os/ChildProcess.h"
#include "os/Files.h"

namespace qox::Img {

std::string ReadSvg(Filters::Filter& file) {
  constexpr std::string_view first = "< \t\r\n\xEF";  // or a byte order mark
  // The first byte rules out most other formats before the whole file is read.
  if (file.Size() == 0 || first.find(static_cast<char>(*file.Begin())) == first.npos) return {};
  const std::vector<unsigned char> bytes = Filters::ReadAll(file);
  std::string text(bytes.begin(), bytes.end());
  const bool is_svg = text.find("<svg") != text.npos && text.find("http://www.w3.org/2000/svg") != text.npos;
  return is_svg ? text : std::string();
}

SvgDrawing::SvgDrawing(StringRef file, const SvgLook& look) {
  std::string answer;
  os::ChildOrder order{.program = os::ModuleFolder() + "/lumosa/svg", .most = std::chrono::seconds(20)};
  // The child gets its arguments by position, so this order and the font behind them have to match
  // what it expects.
  for (const double length : {look.width, look.height, look.fallback_width, look.fallback_height})
    order.arguments.push_back(FormatDouble(length));
  order.arguments.push_back(look.font);
  order.input = [&](char* to, size_t size) {
    // TakeFront shortens `file`, so each call goes on where the last one ended, and 0 bytes mark
    // the end.
    const StringRef next = file.TakeFront(static_cast<uint32_t>(std::min<size_t>(size, file.size())));
    std::memcpy(to, next.data(), next.size());
    return next.size();
  };
  order.output = [&](std::string_view text) { answer += text; };
  int exit_code = 0;
  try {
    exit_code = os::RunChild(order);
  } catch (const std::system_error& error) {
    QOX_FAIL("The SVG drawing can't be drawn: %s", error.what());
  }
  QOX_REQUIRE(exit_code <= 1, "The SVG drawing can't be drawn");
  QOX_REQUIRE(exit_code == 0, "The SVG drawing can't be read: %s", answer.c_str());
  // An answer that starts with "640 480" and a line break gives a width of 640 and a height of
  // 480; what follows the break is the page.
  const auto [size, page] = StringRef(answer).SplitAtChar('\n');
  const auto [width, height] = size.SplitAtChar(' ');
  QOX_REQUIRE(width.ParseDouble(&m_width) && height.ParseDouble(&m_height), "The SVG drawing can't be drawn");
  m_page = page.ToStdString();
}

}  // namespace qox::Img
