package com.kavello.sdf;

/** Stands in the signatures of the native saves, which report no progress. */
public interface ProgressMonitor {}
