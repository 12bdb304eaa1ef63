// The lasting names of cells: how they are written, and what they tell.
//
//   7x11.2              a face: side 2 of the profile 7x11, which belongs to the feature 7
//   7x11.2|9.1          an edge between two faces; "9.1|" when both of its sides are one face
//   7x11.1+7x11.2+9.1   a vertex
//   7x11.2|9.1@+.       with a key: this one of several cells between the same faces (labels.cpp)
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

class QORMath3x3Matrix;

// Side 0 lies in the plane of the profile, and the one after its last at the other end.
struct QORFaceName {
  // What a feature of another part is in this one.
  struct Twin {
    static constexpr int nowhere = -1;

    Twin(int number = 0, std::vector<int> faces = {}) : number(number), faces(std::move(faces)) {}
    auto operator<=>(const Twin&) const = default;
    QORMath3x3Matrix GetAxes() const;
    void SetAxes(const QORMath3x3Matrix& matrix);

    int number;  // 0: this part lacks it
    // Which of its sides, by those there, from 0; nowhere where it lacks one. None: they have the same numbers.
    std::vector<int> faces;
    // Further sides here into which a groove has parted one there: that one, and what else is left of it.
    std::vector<std::pair<int, int>> pieces = {};
    // What its axes would be if it had been drawn as there: each by those that it has.
    std::array<std::array<double, 3>, 3> axes = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    int longer = 0;  // by how many numbers its profile is longer than the one there
  };
  using Numbers = std::map<int, Twin>;  // by the number there

  explicit QORFaceName(const std::string& name);
  QORFaceName(const std::string& profile, int side);
  std::string Write() const { return profile + '.' + std::to_string(side); }
  // With a number that no feature has where none is told, and one that no side has where its feature lacks it.
  QORFaceName Renumber(const Numbers& numbers) const;

  std::string profile;
  int side = 0;
  int feature = 0;  // the number that the profile begins with; 0: it belongs to none
};

// The parts of a text between separators, without empty ones.
std::vector<std::string> QORSplitName(const std::string& text, char separator);

class QORCellName {
 public:
  static constexpr char keyMark = '@';

  QORCellName(const std::string& labelOrDesignation);
  // Of a face itself, or of a cell between these, in any order.
  static QORCellName Compose(int dimension, std::vector<std::string> faces);

  std::string GetText() const { return label_ + key_; }
  const std::string& GetLabel() const { return label_; }
  const std::string& GetKey() const { return key_; }  // empty: the label stands for all of its cells
  std::string GetSense() const;                       // the first step of the key, with its mark: how it runs
  std::vector<std::string> GetFaces() const;
  std::set<int> GetFeatures() const;                                // that its label and its key tell
  QORCellName Renumber(const QORFaceName::Numbers& numbers) const;  // of the label alone: a key can tell no numbers
  int GetDimension() const;                                         // 2: a face, 1: an edge, 0: a vertex
  int GetLatestFeature() const;                                     // of those that its faces belong to
  std::uint32_t GetNumber() const;  // of the label, to be stored in its place; 0 for an empty one

 private:
  std::string label_, key_;
};
