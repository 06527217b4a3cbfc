/*
 * Runs a password through ICU's SASLprep profile, from UTF-8 to UTF-16 and back, while printable
 * ASCII and the empty password return unchanged before ICU is touched. An error from ICU gives an
 * empty string.
 */
#include "base/text/PreparePassword.h"

#include <unicode/usprep.h>

#include <algorithm>
#include <memory>

#include "base/text/UString.h"

namespace qox::Uni {

std::string PreparePassword(StringRef password) {
  const auto is_plain = [](char c) { return c >= ' ' && c <= '~'; };
  if (std::all_of(password.begin(), password.end(), is_plain)) return password.ToStdString();  // without ICU's tables
  UErrorCode error = U_ZERO_ERROR;
  const std::unique_ptr<UStringPrepProfile, decltype(&usprep_close)> profile(
      usprep_openByType(USPREP_RFC4013_SASLPREP, &error), usprep_close);
  if (U_FAILURE(error)) return {};
  constexpr size_t kLongest = 18;  // characters that one can become
  const UString text(password);
  // Room for the longest result, so one call is enough: 2 units get space for 36.
  std::u16string prepared(text.GetLength() * kLongest, 0);
  // USPREP_ALLOW_UNASSIGNED lets characters through that the profile's Unicode version doesn't
  // assign.
  const int32_t size =
      usprep_prepare(profile.get(), text.View().data(), static_cast<int32_t>(text.GetLength()), prepared.data(),
                     static_cast<int32_t>(prepared.size()), USPREP_ALLOW_UNASSIGNED, nullptr, &error);
  if (U_FAILURE(error)) return {};
  prepared.resize(static_cast<size_t>(size));
  return UString(UStringRef(prepared)).ConvertToUtf8();
}

}  // namespace qox::Uni
