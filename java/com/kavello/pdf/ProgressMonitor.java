package com.kavello.pdf;

/** Stands in the signatures of the native saves, which report no progress. */
interface ProgressMonitor {}
