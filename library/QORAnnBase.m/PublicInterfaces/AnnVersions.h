// The versions of the library that changed how annotations are computed. Drawings hold annotations of all of them, and
// each is still computed as it was when it was built: ask its QORAnnConfiguration whether a change is effective.
#pragma once

constexpr int AnnCurrentVersion = 64270;
constexpr int AnnOldestStoredVersion = 51304;  // the only older one that can be given to an annotation
constexpr int AnnVersionWithoutJoins = 62100;  // which forgot SinceJoinedCurves

// Under which version a connector's geometry is computed, by the data version of its record: old ones don't say it.
constexpr int GetConnectorVersion(double dataVersion) {
  return dataVersion > 0 ? static_cast<int>(dataVersion) : 51901;
}

enum AnnChange : int {
  // ---- The first ones
  SinceAxisSystems = 1,   // coordinates in space count from the view's axis system, not from its plane
  SinceLineSides = 2,     // on which extension line a second part stands also depends on the kind
  SinceHalfAngles = 14,   // half an angle starts at the element that is measured first
  SinceFirstPieces = 14,  // dimensions of an edge in several pieces hang on the first one

  SinceParallelNormals = 51400,   // a direction is level or upright by its angle, not by its height
  SinceNearCentres = 51500,       // extension lines through nearly the centre of a circle count as through it
  SincePickedArcSides = 51500,    // distances of concentric arcs are measured on the side of the pick
  SinceSwappedAngles = 51500,     // gaps and symbols of an angle change places with its elements
  SinceOwnSectors = 51600,        // every sector of an angle has a number of its own
  SinceValueOffsets = 51600,      // systems keep a value off the middle that was put there
  SinceAxisLengths = 51700,       // the length of a round face is that of its axis
  SinceLinesOnAxes = 51700,       // extension lines are drawn over axes
  SinceSingleLimits = 51702,      // one limit is enough for a partial length
  SinceRelimitedFaces = 51800,    // faces in pieces are measured as one
  SinceWholeFreeEdges = 51800,    // free-form edges in pieces too
  SinceShownSections = 51800,     // connectors to a torus find the arc that its outline shows
  SinceStrictDirections = 51800,  // no end stands in for a place that is found along a direction
  SinceThreadsFollow = 51800,     // the dimension of a thread is computed by the thread
  SinceThreadTexts = 51800,       // and keeps the thread's text as its own
  SinceSymbolWidths = 51800,      // symbols are as wide as the text beside them
  SinceCompleteTori = 51802,      // tori in pieces are measured as one
  SinceKeptSense = 51899,         // the trace of a plane keeps the sense of its first edge, until SinceFreeSense
  SinceSteadyTraces = 51900,      // the trace of a plane stays on its line
  SinceLinesAtEnds = 51900,       // extension lines that start at the end of a curve stay shown, until SinceExactEnds

  SinceHalfLines = 52000,       // lines with one end are measured there
  SinceCutEdges = 52000,        // edges of a section are cut to edges, not to points
  SinceFlatCircles = 52000,     // circles that are seen a little aslant count as circles
  SinceProfileSides = 52000,    // a profile that starts on its axis has a side all the same
  SinceAxesEverywhere = 52000,  // axes of faces are looked for in all of the part
  SinceJogChecks = 52000,       // a value keeps clear of the jog of a foreshortened line
  SinceCutWholeFaces = 52000,   // a section cuts all of a face, until SinceCutProfiles
  SinceMovedBroken = 52002,     // broken annotations follow every move
  SinceCanonicalEdges = 52004,  // edges are what their curve is, not how it is stored
  SinceCutProfiles = 52050,     // a section cuts as far as its profile reaches
  SinceLeftPoints = 52050,      // the left point of an arc isn't lost where the arc starts
  SinceViewTransforms = 52100,  // coordinates in space take the view's own place into account
  SinceArmsApart = 52100,       // the arms of an angle don't start in one point
  SinceCutDrawItems = 52100,    // a cut face that is picked as drawn counts as cut
  SinceCutWholeAgain = 52100,   // as SinceCutWholeFaces, until SinceCutProfilesAgain
  SinceJoinedCurves = 52101,    // free-form edges that follow each other are joined

  SinceFirstSymbols = 62100,      // half a dimension takes the first symbol
  SinceIdenticalLines = 62110,    // lines that lie on each other are recognised
  SincePlainSymbols = 62110,      // the widths of symbols are taken as they are
  SinceNoPlaneDistances = 62115,  // distances between planes that meet are refused
  SinceCutProfilesAgain = 62116,
  SinceUnbrokenPlaces = 62135,     // coordinates are measured as if a broken view weren't
  SinceKeptGeometry = 62135,       // connectors keep the geometry that was computed for them
  SinceRoundedHalves = 62140,      // halves are rounded up
  SinceCentreDistances = 62140,    // what is near the centre of an ellipse is told by its distance
  SinceSingleStarts = 62140,       // the start of an arc is offered once
  SinceOrderedEnds = 62140,        // an arc that is seen from its edge starts where it does in space
  SinceSwappedLines = 62140,       // half an angle that is turned round takes its extension lines along
  SinceFlatPlanes = 62140,         // a plane that is seen from its edge is one line
  SinceNearestGaps = 62140,        // the nearest piece is found by the gap to it, not by its middle
  SinceDegrees = 62140,            // extension lines of arcs compare degrees with degrees
  SinceTrueAngles = 62150,         // true angles run through their position
  SinceProjectedEllipses = 62150,  // ellipses are projected by their axes
  SinceEllipseEnds = 62150,        // ellipses know their ends
  SinceEllipseExtremes = 62150,    // and find their extremes as other curves do
  SinceJoinedEdges = 62150,        // edges of all kinds are joined that make one curve
  SinceExactEnds = 62150,          // extension lines start at the end of a curve only when they meet it
  SinceFreeSense = 62160,
  SincePositiveRadii = 62160,  // a torus without a hole has an inner radius all the same
  SinceCoarseTurns = 62160,    // arcs are joined that nearly meet
  SinceTurnedTori = 62170,     // whose inner circle lies on the other side
  SinceExactMeetings = 62170,  // extension lines end where they meet a curve, not near it
  SinceWholeAxes = 62180,      // the axis of a turned face is as long as the face
  SinceEqualTurns = 62180,     // a curve that ends where an extension line runs doesn't limit it
  SinceCountedPieces = 62190,  // what is cut into too many pieces limits no extension line

  SinceLengthTolerance = 64190,  // projected curves are recognised as exactly as lengths are measured
  SinceViewFirst = 64200,        // coordinates in space are taken to the view before they are to its axis system
  SinceTrueRadii = 64200,        // radii are true across the breaks of a view
  SinceZeroDimensions = 64210    // the environment may allow dimensions of 0
};
