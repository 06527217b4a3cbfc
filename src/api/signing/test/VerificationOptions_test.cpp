/*
 * Checks through the C functions that the online revocation switches set the fields they are meant
 * to, by running each switch on fresh options and reading the object behind the handle.
 */
#include "signing/trust/VerificationOptions.h"

#include <gtest/gtest.h>

#include "api/frame/Handles.h"
#include "lumosa/QOX_VerificationOptions.h"

namespace qox::PDF {

TEST(VerificationOptions, EachKindOfServerHasItsSwitch) {
  const struct {
    // The three switches share one signature, so a table can hold them beside the two flags
    // expected after each.
    QOX_Exception (*enable)(QOX_VerificationOptions, bool);
    bool asks_for_lists, asks_about_certificates;
  } cases[] = {{QOX_VerificationOptionsEnableOnlineCRLRevocationChecking, true, false},
               {QOX_VerificationOptionsEnableOnlineOCSPRevocationChecking, false, true},
               {QOX_VerificationOptionsEnableOnlineRevocationChecking, true, true}};
  for (const auto& [enable, asks_for_lists, asks_about_certificates] : cases) {
    QOX_VerificationOptions options = nullptr;
    ASSERT_FALSE(QOX_VerificationOptionsCreate(0, &options));
    // Clears both fields first, so that the outcome does not depend on defaults: a switch that set
    // too much or too little would show up below.
    ASSERT_FALSE(QOX_VerificationOptionsEnableOnlineRevocationChecking(options, false));
    ASSERT_FALSE(enable(options, true));
    // The fields are read directly, since the functions used here can set the switches but not
    // report them.
    const auto& known = api::Unwrap<VerificationOptions>(options);
    EXPECT_EQ(known.checks_crls_online, asks_for_lists);
    EXPECT_EQ(known.checks_ocsp_online, asks_about_certificates);
    ASSERT_FALSE(QOX_VerificationOptionsDestroy(options));
  }
}

}  // namespace qox::PDF
