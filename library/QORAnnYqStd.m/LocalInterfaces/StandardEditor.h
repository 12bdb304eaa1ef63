// Default content of drafting standards is written down in tables of lines, and a StandardEditor applies them to a
// tree:
//
//   const StandardLines Thread = {
//       {"ThreadRepresentation:enum.ThreadRep:Arc circle", ForISO},
//       {"ThreadRepresentation:enum.ThreadRep:Circle", ForAllBut(ForISO)},
//   };
//   StandardEditor(parser, "ISO").Add("Root.DressUp.Thread", Thread);
//
// A line is a path below some node, the type and the text of the value there: "Font.Size:float:3.5". The nodes on the
// way are made as needed. A path without type names a node; an empty name after the last point ("Segment.:float:1.0")
// adds an item to a list.
#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

#include "host/standard/tree.h"

// When a line applies: in each group that it names, one of the conditions named must hold.
enum StandardCondition : unsigned {
  Always = 0,

  ForANSI = 1 << 0,  // parent standards, by their identifiers
  ForASME = 1 << 1,
  ForISO = 1 << 2,
  ForJIS = 1 << 3,
  ForUnknown = 1 << 4,  // a file may name a parent standard that is none of the four
  ForANSIAndASME = ForANSI | ForASME,
  ForISOAndJIS = ForISO | ForJIS,
  ForAllFour = ForANSIAndASME | ForISOAndJIS,

  WhenUpdating = 1 << 5,  // whether existing defaults are brought to those of the release too
  WhenKeeping = 1 << 6,

  WithDraftingFont = 1 << 7,  // ISO and JIS standards whose default texts have the OpenType drafting font
  WithOtherFont = 1 << 8,

  InDistance = 1 << 9,  // kinds of style that share a table
  InAngle = 1 << 10,
  InRadius = 1 << 11,
  InDiameter = 1 << 12,
  InChamfer = 1 << 13,
  InProjection = 1 << 14,
  InSection = 1 << 15,
  InLength = InDistance | InRadius | InDiameter | InChamfer,
};
constexpr unsigned ForAllBut(unsigned standards) { return (ForAllFour | ForUnknown) & ~standards; }

struct StandardLine;
using StandardLines = std::initializer_list<StandardLine>;

struct StandardLine {
  constexpr StandardLine(const char* text, unsigned condition = Always, int position = 0)
      : text(text), condition(condition), position(position) {}
  constexpr StandardLine(const char* node, StandardLines below, unsigned condition = Always)
      : text(node), condition(condition), below(below) {}
  // For lines made and used in one expression.
  StandardLine(const std::string& text, unsigned condition = Always, int position = 0)
      : text(text), condition(condition), position(position) {}

  std::string_view text;
  unsigned condition = Always;
  int position = 0;  // among its siblings, from 1; 0 is the last place
  StandardLines below = {};
};

class StandardEditor {
 public:
  StandardEditor(QORAnnStandardXMLParser& parser, const QORUnicodeString& parentStandard, bool updateDefaults = false);

  bool Holds(unsigned condition) const;

  // Additions. A line below a node that is missing changes nothing, and a value that is there already keeps its text.
  void Add(const std::string& node, StandardLines lines);
  void Add(QORAnnStandardXMLNode& node, StandardLines lines);
  // The default style of a kind. The kind's condition holds while it is written.
  void AddStyle(const std::string& kind, StandardLines lines, unsigned kindCondition = Always, int position = 0);
  // The same lines below a node ("Font"; "" the style itself) of every style of each kind, the user's too.
  void AddToStyles(std::initializer_list<const char*> kinds, const std::string& node, StandardLines lines);
  // Enumerations with their items: "YesNo:No|Yes". One that is there gets more items.
  void AddEnumerations(StandardLines lines);
  // A record type with its fields and their defaults. A record holds the values that it is given.
  void AddRecordType(const std::string& type, StandardLines fields);
  void AddRecord(const std::string& list, const std::string& type, StandardLines values);
  void ExtendRecord(const std::string& list, const std::string& type, StandardLines values);  // the last one
  // A copy of a node with all below it. False when there is nothing to copy, or nowhere to put it, or when a node of
  // that name is there already, which is kept.
  bool Copy(const std::string& from, const std::string& to, const std::string& name, int position = 0);

  // Changes of values, by whole paths. An empty text is not set.
  void Change(StandardLines lines);  // "Root.Dimension.CUMLTxtDecalY:0.5"
  void Set(const std::string& path, const std::string& text);
  void Replace(const std::string& path, const std::string& old, const std::string& text);
  void Delete(std::initializer_list<std::string> paths);
  // The new default of a value in all styles of a kind ("Root.Styles.Text", "Font.Size"), when the parent standard is
  // one of those given. False when a style has no longer the old default, or when the parent standard is unknown: the
  // styles before it keep the new one.
  bool ChangeStyleValue(const std::string& kind, const std::string& value, unsigned standards,
                        QORAnnStandardXMLValue::Type type, const std::string& old, const std::string& text);

  std::string Text(const std::string& path) const;   // empty for a missing value
  StandardNode Node(const std::string& path) const;  // null for a missing node
  // All styles that a kind has now, the user's too. The action may change them.
  void ForEachStyle(const std::string& kind, const std::function<void(QORAnnStandardXMLNode& style)>& action) const;
  // The place counts from 0, all nodes of the list.
  void ForEachRecord(const std::string& list, const std::string& type,
                     const std::function<void(QORAnnStandardXMLNode& record, int place)>& action) const;

 private:
  QORAnnStandardXMLParser& parser_;
  unsigned conditions_;
};

// Values of a record. One that is there already is not added again.
std::string RecordValue(QORAnnStandardXMLNode& record, const std::string& name);
void SetRecordValue(QORAnnStandardXMLNode& record, const std::string& name, const std::string& text);
void AddRecordValue(QORAnnStandardXMLNode& record, QORAnnStandardXMLValue::Type type, const std::string& name,
                    const std::string& text);
