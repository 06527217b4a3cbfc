package com.kavello.pdf;

/** Stands in the signatures of the native saves of {@link PDFDoc}, which report no progress. */
interface ProgressMonitor extends com.kavello.sdf.ProgressMonitor {}
