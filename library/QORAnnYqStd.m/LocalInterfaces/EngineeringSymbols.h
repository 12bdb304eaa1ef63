// The engineering symbols that a standard offers in texts and tolerances: the list "Root.EngineeringSymbols".
#pragma once

class StandardEditor;

// Brings what a version changes in symbols that are there, and adds those that it brings, for the parent standard and
// the font of its texts.
void UpgradeEngineeringSymbols(StandardEditor& editor, int version);

// Tells of each symbol whether it may be used in tolerance values, in datum references and in notes.
void AddSymbolUsage(StandardEditor& editor);
