/*
 * Gathers the six legacy records of one dimension, filled together by a single GetYqDescriptions
 * call, so that CreateYqDimension can pass them to the container.
 */
#pragma once

#include "host/legacy/dimension_records.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

// A description in the records of the legacy engine.
struct YqDimensionRecords {
  explicit YqDimensionRecords(QORAnnDescription& description) {
    description.GetYqDescriptions(actions, head, selection, value, geometry, visualisation);
  }

  YqDimActions actions;
  YqDimHead head;
  YqDimSel selection;
  YqDimVal value;
  YqDimGeo geometry;
  YqDimVisu visualisation;
};
