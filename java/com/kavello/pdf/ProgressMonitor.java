package com.kavello.pdf;

/** The same for the saves of {@link PDFDoc}. */
interface ProgressMonitor extends com.kavello.sdf.ProgressMonitor {}
