// Prepares a package in short steps, for programs that must not wait long: then the package is read as a stream, which
// makes a page at a time.
//
//   while (monitor.Next()) ...;
//   stream = monitor.TakeStream();
#pragma once

#include "convert/wvp/package/WvpStream.h"

namespace qox::WVP {

class ConversionMonitor {
public:
  ConversionMonitor(const PDF::PDFDoc& doc, const WvpSettings& settings) : m_doc(doc), m_settings(settings) {}

  bool Next();  // false when it is ready
  bool IsReady() const noexcept { return m_is_ready; }
  bool HasHardPages() const { return m_stream && m_stream->GetConverter().HasHardPages(); }  // so far
  uint32_t GetProgress() const { return m_progress ? m_progress->load() : 0; }  // of the whole package, in per cent
  std::unique_ptr<Filters::Filter> TakeStream();  // an error before it is ready; null the second time

private:
  PDF::PDFDoc m_doc;
  WvpSettings m_settings;
  std::unique_ptr<WvpStream> m_stream;
  std::shared_ptr<const Progress> m_progress;
  bool m_is_ready = false;
};

}  // namespace qox::WVP
