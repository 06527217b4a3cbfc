// Small numbers for the languages of locale names such as "de-CH"; two locales with one number share a language.
#pragma once

#include "base/core/StringRef.h"

namespace qox::Common {

int32_t LanguageFromLocale(StringRef locale);  // 0: not known

}  // namespace qox::Common
