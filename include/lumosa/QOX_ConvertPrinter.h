/* The printers of this machine, as far as conversions have to do with them.
 *
 * No printer makes pages out of files here: programs keep these functions for other systems. See QOX_Print.h to print.
 */
#ifndef QOX_CONVERTPRINTER_H
#define QOX_CONVERTPRINTER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* False for PDF, XPS, WVP, EMF and SVG files, for pictures and for names without an ending. Others may need an
 * installed program (QOX_ConvertToPdf). */
QOX_Exception QOX_ConvertRequiresPrinter(QOX_UString path, bool* result);

/* One that CUPS knows, whatever it is. */
QOX_Exception QOX_ConvertPrinterIsInstalled(QOX_UString name, bool* result);
/* Always fails. */
QOX_Exception QOX_ConvertPrinterInstall(QOX_UString name);
/* Does nothing. */
QOX_Exception QOX_ConvertPrinterUninstall(void);

/* The name is only kept. It must be that of an installed printer. */
QOX_Exception QOX_ConvertPrinterSetPrinterName(QOX_UString name);
QOX_Exception QOX_ConvertPrinterGetPrinterName(QOX_UString* result);

/* With 2, QOX_ConvertToPdf and its kin don't ask an installed LibreOffice. Any other number is kept without effect. */
QOX_Exception QOX_ConvertPrinterSetMode(uint32_t mode);
QOX_Exception QOX_ConvertPrinterGetMode(uint32_t* result);

#ifdef __cplusplus
}
#endif

#endif
