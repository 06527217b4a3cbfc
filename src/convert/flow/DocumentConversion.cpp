/*
 * Runs a conversion step by step and keeps its state. ConvertNextPage calls MakePage of the
 * derived class, counts the page, and turns exceptions into a stored error and a failed status.
 * Once the status isn't incomplete, it doesn't change any more, and neither pages nor sheets are
 * asked for. Close then frees what the steps needed.
 */
#include "convert/flow/DocumentConversion.h"

namespace qox::PDF {

void DocumentConversion::ConvertNextPage() {
  if (m_status != ConversionStatus::incomplete || IsCancelled()) return;
  m_has_begun = true;
  try {
    const Step step = MakePage(m_doc, m_info);
    const bool goes_on = step == Step::made_page || step == Step::waits;
    // A step that waits changes neither the count nor the status, so the caller can simply ask
    // again.
    if (step == Step::made_page || step == Step::made_last_page) ++m_page_count;
    if (!goes_on) m_status = ConversionStatus::finished;
  } catch (const Cancelled&) {
    // The status stays incomplete: being cancelled is no failure, and callers tell it by
    // IsCancelled.
    Close();
    return;
  } catch (const Common::Exception& error) {
    m_error = {DescribeError(error.GetMessage()), error.GetFileName(), error.GetLineNum(), error.GetErrorCode()};
    m_status = ConversionStatus::failed;
  } catch (const std::exception& error) {
    m_error = {DescribeError(error.what()), __FILE__, __LINE__};
    m_status = ConversionStatus::failed;
  }
  if (m_status != ConversionStatus::incomplete) Close();
}

ConversionStatus DocumentConversion::TryConvert() {
  ++m_tries;
  while (m_status == ConversionStatus::incomplete && !IsCancelled()) ConvertNextPage();
  return m_status;
}

void DocumentConversion::Convert() {
  // A cancelled conversion comes back from here without an exception, with the pages made so far.
  if (TryConvert() == ConversionStatus::failed) RaiseFailure();
}

void DocumentConversion::RaiseFailure() const {
  throw ConversionFailure("convert_result != eFailure", __LINE__, "DocumentConversion",
                          "qox::PDF::DocumentConversion::Convert", m_error.text.c_str(), m_error.code);
}

uint32_t DocumentConversion::CountNextCells() {
  return m_status == ConversionStatus::incomplete && !IsCancelled() ? CountCells(m_info) : 0;
}

void DocumentConversion::SkipNextSheet() {
  if (m_status != ConversionStatus::incomplete || IsCancelled() || SkipSheet(m_doc, m_info)) return;
  if (!m_page_count) m_error = {DescribeError("All sheets are skipped"), __FILE__, __LINE__};
  // Pages made before the last sheets were skipped are a result, so the conversion counts as
  // finished with them.
  m_status = m_page_count ? ConversionStatus::finished : ConversionStatus::failed;
  Close();
}

std::string DocumentConversion::DescribeRun() const {
  if (m_status == ConversionStatus::incomplete) return {};
  return PDF::DescribeRun(m_info, m_status == ConversionStatus::failed ? &m_error : nullptr, m_tries);
}

std::string DocumentConversion::GetProgressLabel() const {
  if (IsCancelled()) return "Cancelled";
  switch (GetStatus()) {
    case ConversionStatus::finished:
      return "Done";
    case ConversionStatus::failed:
      return "Conversion failed";
    case ConversionStatus::incomplete:
      break;
  }
  // The count has the pages that are done: after two, the label says "Converting page 3".
  return m_has_begun ? "Converting page " + std::to_string(m_page_count + 1) : "Initializing";
}

}  // namespace qox::PDF
