// What XFDF has besides data: the appearances of annotations as objects of PDF, and those of stamps and signatures as
// pictures.
#pragma once

#include "base/core/Exception.h"
#include "base/values/Options.h"

namespace qox::FDF {

struct XFDFExportOptions {
  XFDFExportOptions() = default;
  explicit XFDFExportOptions(OptionsBase& options) {  // a value of a wrong kind is an error
    for (const auto& [name, member] : {std::pair{"WriteAnnotationAppearance", &XFDFExportOptions::with_appearances},
                                       {"WriteImagedata", &XFDFExportOptions::with_pictures}}) {
      const OptionValue value = options.Get(name);
      QOX_REQUIRE(value.IsNone() || value.m_val_type == kJsonBool, "Wrong %s Type!", name);
      if (!value.IsNone()) this->*member = value.GetBool();
    }
  }

  bool with_appearances = false, with_pictures = false;
};

}  // namespace qox::FDF
