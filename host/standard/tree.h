// The content of a drafting standard: a tree of named nodes and typed values, with the enumerations and record types
// that they use. It is read from a standard file, changed by edit lines, and written again.
//
//   QORAnnStandardXMLParser standard;
//   if (FAILED(standard.DecodeXML("ISO.xml", 1))) return;
//   standard.AddNodeWithPath("Root.Annotation:Text:0", 0);
//   standard.AddValueWithPath("Root.Annotation.Text:LeaderGap:float:2.0:0", 1);
//   standard.ChangeValueWithPath("Root.Annotation.Text.LeaderGap:0.5");
//   standard.SaveInFile("ISO.xml");
//
// Paths begin with one of three roots: "Root" (the content), "Enum" (enumerations) and "TypeDef" (record types). Nodes
// and values are counted: each one handed out has a reference for its receiver, and stays valid when it leaves the
// tree. The tree takes references of its own.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "host/runtime/base.h"
#include "host/runtime/text.h"

class QORAnnStandardXMLNode;
class QORAnnStandardXMLValue;
struct StandardRoots;

inline constexpr const char* StandardNamespace = "urn:qor:drafting-standard";  // of the prefix "std"
// In bytes. No real standard comes near it.
inline constexpr std::size_t LargestStandardFile = 64 << 20;

// Gives the reference back at the end of a scope: StandardNode node(standard.GetNodeWithPath(path));
struct StandardRelease {
  template <class Counted>
  void operator()(Counted* object) const {
    object->Release();
  }
};
using StandardNode = std::unique_ptr<QORAnnStandardXMLNode, StandardRelease>;
using StandardValue = std::unique_ptr<QORAnnStandardXMLValue, StandardRelease>;

class QORAnnStandardXMLValue {
 public:
  enum Type { Integer = 1, Real = 2, Text = 3, Enumeration = 4 };
  static constexpr const char* PlainTypes[] = {"", "int", "float", "string", ""};  // declared where nothing else is

  // An enumeration item is named after its enumeration.
  QORAnnStandardXMLValue(Type type, const QORUnicodeString& text, const QORUnicodeString& name, int flag = 0);
  // By declared type: "int", "float", "string", "color", "enum.YesNo", "float.m.0.0". Null for any other.
  static QORAnnStandardXMLValue* Make(const QORUnicodeString& declaredType, const QORUnicodeString& text,
                                      const QORUnicodeString& name);

  Type GetType() const { return type_; }  // a colour answers Integer
  const QORUnicodeString& GetDeclaredType() const { return declaredType_; }
  const QORUnicodeString& GetValue() const { return text_; }      // as written
  void SetValue(const QORUnicodeString& text);                    // unchecked; the type stays
  const QORUnicodeString& GetValueName() const { return name_; }  // empty for items of lists
  // The number that the text holds, or the k-th of a colour, from 0. Nothing when there is none, or none in range.
  std::optional<double> GetNumber(int k = 0) const;

  unsigned AddRef() { return ++references_; }
  unsigned Release();

 private:
  using Numbers = std::array<std::optional<double>, 3>;

  ~QORAnnStandardXMLValue() = default;

  QORUnicodeString name_, text_, declaredType_;
  Type type_;
  unsigned references_ = 1;
  mutable std::optional<Numbers> numbers_;  // read out of the text on first need
};

// Sub-nodes and own values are two ordered lists, read by positions from 0; outside them stands null.
class QORAnnStandardXMLNode {
 public:
  enum Kind { Plain = 1, Record, RecordType, EnumerationType };

  QORAnnStandardXMLNode(int kind, const QORUnicodeString& name);

  Kind GetKind() const { return kind_; }
  QORUnicodeString GetNodeName() const { return name_; }
  void SetNodeName(const QORUnicodeString& name);

  int GetNumOfNode() const { return static_cast<int>(nodes_.size()); }
  QORAnnStandardXMLNode* GetNode(int i) const;
  QORAnnStandardXMLNode* GetNodeByName(const QORUnicodeString& name) const;  // the first one; null when there is none
  // "Font.Size", from here. Mode 1 means the first of several nodes of the last name, any other the last one. Names may
  // hold points.
  QORAnnStandardXMLNode* GetNodeWithPath(const QORUnicodeString& path, int mode = 1) const;
  QORAnnStandardXMLNode* GetDefaultNode() const;  // the sub-node "Default", else the first one

  int GetNumOfValue() const { return static_cast<int>(values_.size()); }
  QORAnnStandardXMLValue* GetValue(int i) const;
  QORAnnStandardXMLValue* GetValueByName(const QORUnicodeString& name) const;

  // Values by their path from here: those of this node, and those that plain nodes below hold.
  QORUnicodeString GetValueWithPath(const QORUnicodeString& path) const;  // empty when there is none
  HRESULT ChangeValueWithPath(const QORUnicodeString& path, const QORUnicodeString& text);
  // A plain node gets the value as a sub-node of that name; records, types and lists hold theirs themselves. Without
  // name it is an item of a list. S_FALSE: a value of that name is there already, and is kept.
  HRESULT AddValueOfType(const QORUnicodeString& name, const QORUnicodeString& declaredType,
                         const QORUnicodeString& text, int position);
  HRESULT DeleteNodeWithPath(const QORUnicodeString& path);  // a node with all below it, or a value

  QORAnnStandardXMLNode* Clone() const;  // with everything below, outside any tree

  // -1 or a position behind the end appends.
  HRESULT AddNode(QORAnnStandardXMLNode* node, int position);  // refused for a node that this one is part of
  HRESULT AddValue(QORAnnStandardXMLValue* value, int position);
  // Adds a sub-node that holds one value. Items name their enumeration, other values leave it empty. 1 = done.
  int AddNodeWithValue(const QORUnicodeString& name, QORAnnStandardXMLValue::Type type, const QORUnicodeString& text,
                       const QORUnicodeString& enumeration, int position);
  HRESULT DeleteSubNode(int i);

  // Grows with every node or value that comes, goes or is renamed, in any tree: for those who remember where one is.
  static unsigned GetShapeCount() { return shapeCount_; }

  unsigned AddRef() { return ++references_; }
  unsigned Release();

 private:
  friend class QORAnnStandardXMLParser;
  ~QORAnnStandardXMLNode() = default;

  static inline unsigned shapeCount_ = 0;

  // What find(parent, name) gives for the first reading of the path as that of a parent and a name in it.
  template <class Search>
  auto FindByPath(std::u16string_view path, const Search& find) const -> decltype(find(*this, path));
  QORAnnStandardXMLNode* Find(std::u16string_view name, bool last = false) const;  // borrowed, as the next three
  QORAnnStandardXMLNode* FindPath(std::u16string_view path, bool last = false) const;
  QORAnnStandardXMLValue* FindValue(std::u16string_view name) const;
  QORAnnStandardXMLValue* FindValuePath(std::u16string_view path) const;
  bool Contains(const QORAnnStandardXMLNode* node) const;  // itself included

  QORUnicodeString name_;
  Kind kind_;
  unsigned references_ = 1;
  std::vector<StandardNode> nodes_;
  std::vector<StandardValue> values_;
};

// A whole standard. Operations that can't do what they are asked change nothing.
class QORAnnStandardXMLParser {
 public:
  QORAnnStandardXMLParser();  // an empty tree
  QORAnnStandardXMLParser(const QORAnnStandardXMLParser&) = delete;
  QORAnnStandardXMLParser& operator=(const QORAnnStandardXMLParser&) = delete;

  std::unique_ptr<QORAnnStandardXMLParser> Clone() const;

  // Replaces the tree by the content of a text (mode 0) or of the file at a path (mode 1). E_FAIL, and the old tree: it
  // can't be read, is no standard file, or is larger or nested deeper than any real one.
  HRESULT DecodeXML(const QORUnicodeString& textOrPath, int mode);
  const char* GetProblem() const { return problem_; }  // why the last one was refused, in words; else empty
  // An existing file is only replaced by a complete one. Control characters, which no XML reader takes, are left out.
  HRESULT SaveInFile(const QORUnicodeString& path) const;
  QORUnicodeString SaveInText() const;

  // The stored version ("Root.Version"); of older content, which stores none, the release that it looks like.
  int GetVersion() const;

  // Edit lines, one addition or change each:
  //   a node    "Root.Styles:Sheet:0"                               path, name, position
  //   a value   "Root.Annotation.Text:LeaderGap:float:2.0:0"        path, name, type, text, position
  //   an item   "Enum.YesNo::string:No:0"                           no name: an item of a list or an enumeration
  //   a change  "Root.Annotation.Text.LeaderGap:0.5"                path, text
  //             "Root.EngineeringSymbols.EngineeringSymbol:Name:X"  path, name, text
  // The position counts from 1 among the siblings; 0 appends. A text may hold colons. Any "," at the end is ignored.
  //
  // A node under "Enum" is an enumeration, one under "TypeDef" a record type. Elsewhere mode 1 makes a new record, mode
  // 0 a plain node. S_FALSE: a node of that name is there already, and is kept.
  HRESULT AddNodeWithPath(const QORUnicodeString& line, int mode);
  // Where the last node of the path occurs several times, mode 1 means the first, 0 and -1 the last one, which was just
  // made. A plain node gets its value as a sub-node of that name; records, types and lists hold theirs themselves.
  // S_FALSE: a value of that name is there already, and is kept.
  HRESULT AddValueWithPath(const QORUnicodeString& line, int mode);
  HRESULT ChangeValueWithPath(const QORUnicodeString& line);

  // The first node or value on a path: null, or empty, when there is none.
  QORAnnStandardXMLNode* GetNodeWithPath(const QORUnicodeString& path) const;
  QORUnicodeString GetValueWithPath(const QORUnicodeString& path) const;
  HRESULT DeleteNodeWithPath(const QORUnicodeString& path);  // a node with all below it, or a value

 private:
  QORAnnStandardXMLNode* FindNode(std::u16string_view path, bool last = false) const;
  QORAnnStandardXMLNode* FindRoot(std::u16string_view& path) const;  // cuts its name off
  QORAnnStandardXMLValue* FindValue(std::u16string_view path) const;
  StandardRoots GetRoots() const;

  StandardNode root_, enumerations_, recordTypes_;
  const char* problem_ = "";
};
