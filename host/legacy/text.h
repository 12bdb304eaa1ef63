// Legacy texts: what they say, and how large they stand in their view. A text takes the legacy standard's parameters
// that are in force when it is made and, for the characters, when each of its texts is added.
#pragma once

#include <map>
#include <vector>

#include "host/legacy/model.h"
#include "host/math/math2d.h"

// How the view shows its legacy elements, for the whole process: it stays until changed. Paper lengths are divided by
// the scale to stand in the view.
struct LegacyDisplay {
  double scale = 1.0, radians = 0.0;  // a scale of 0 or less counts as 1; texts are not turned by the angle
  double diagonal[3] = {1, 1, 1};     // mirrors: signs of the text's own axes
  static LegacyDisplay& Current();
  double Scale() const { return scale > 0.0 ? scale : 1.0; }
};

// A run of characters in one font. Bytes are UTF-8, or one code of the legacy symbol font.
struct LegacySegment {
  int line = 1;                   // from 1
  int font = 0;                   // number of a graphism
  double height = 0, pitch = 0;   // pitch: from the base line above to this one
  double ratio = 1, spacing = 0;  // as QORMeasureText
  bool isNumber = false;
  double number = 0;
  QORString bytes;
  QORMathVector2D offset;  // of a roughness text, from the anchor
};

struct LegacyFrame;
struct LegacyTextDrawing;

// A box of a tolerance frame.
struct LegacyBox {
  enum Content { Characteristic = 1, Value = 2, Reference = 3 };
  bool HasDiameterSign() const { return content == Value && kind == 2; }
  bool HasModifier() const { return content != Characteristic && first == 2 && second != 0; }

  int content, row, kind;
  int first, second;  // a flag, and the characteristic or the modifier
  LegacySegment text;
};

struct LegacyLeader {
  int mode = 0, anchor = 0, symbol = 0;
  QORMathPoint2D p, q;  // ends of the line that it points at
  std::vector<QORMathPoint2D> points;
};

class LegacyText : public LegacyElement {
 public:
  enum Kinds {
    Text = 9,  // also grids and roughness symbols
    ToleranceFrame = 11,
    DatumTarget = 12,
    DatumFeature = 13,
    Balloon = 14,
    TextWithLeader = 15
  };
  LegacyText() : kind_(Text) {}  // to be loaded
  LegacyText(int kind, const LegacyParameters& standard);
  LegacyText* AsText() override { return this; }
  int Kind() const { return kind_; }

  void Place(double x, double y, double radians);  // of the anchor point
  void Position(double& x, double& y, double& radians) const;
  void SetAngle(double radians) { angle_ = radians; }

  // Lines and segments count from 1. Placement 1 puts the new segment after the given one, 3 before it; newLine starts
  // a line below that of the given one. A segment that is not there stands for the last one.
  void AddText(const char* utf8, int bytes);  // the first one
  void AddText(int line, int segment, int placement, bool newLine, const char* utf8, int bytes);
  void AddNumber(int line, int segment, int placement, bool newLine, double value);
  // Roughness: where the next text begins or ends, from the anchor, in paper lengths.
  enum Alignment { BeginsThere, EndsThere };
  void PlaceNext(double dx, double dy, Alignment alignment = BeginsThere);
  HRESULT ReplaceText(int line, int segment, const char* utf8, int bytes);  // E_FAIL: there is no such segment
  int IntegerValue(int line, int segment) const;                            // 0 when it is no number
  void SetVariant(int code) { variant_ = code; }                            // with or without leader; kept
  void SetRoughness(int type) { roughness_ = type; }                        // 1 basic, 2 machined, 3 not machined

  // A box at the end of a row of a tolerance frame. Content 1: a characteristic, whose code is `second`; 2: a value,
  // with a diameter sign in front for kind 2; 3: a reference. A `first` of 2 puts the modifier `second` behind the
  // text.
  void AddBox(int content, int row, int kind, int first, int second, const char* utf8, int bytes);

  // Adds leader `index` (from 1) or rebuilds it. On a datum feature it starts with the symbol SNMSC2 of the standard.
  void SetLeader(int index, int mode, const std::vector<QORMathPoint2D>& points, int anchor, const QORMathPoint2D& p,
                 const QORMathPoint2D& q);
  void SetLeaderSymbol(int index, int code);

  void SetParameter(const char* name, int value);  // "SPTACT  " and "SJUSTE  "; others are ignored

  void Box(QORMathPoint2D q[4]) const;  // with the frame: upper left, upper right, lower right, lower left
  // Where leaders may start: the count, at most `room`. A code is the place in the list.
  int AnchorPoints(QORMathPoint2D* points, int* codes, int room) const;

  LegacyTextDrawing Draw() const;  // see text_drawing.h

  // For tests and pictures.
  int ParameterValue(const char* name) const;  // 0 for one that this kind does not keep
  const std::vector<LegacySegment>& Segments() const { return segments_; }
  const std::vector<LegacyBox>& Boxes() const { return boxes_; }
  const std::vector<LegacyLeader>& Leaders() const { return leaders_; }
  int Variant() const { return variant_; }
  int Roughness() const { return roughness_; }  // 0: it is no roughness symbol

 private:
  int Type() const override { return 1; }
  std::unique_ptr<LegacyElement> Clone() const override { return std::make_unique<LegacyText>(*this); }
  void TakeGraphisms(const LegacyStandard& former, LegacyStandard& present) override;
  void Save(LegacyBlockWriter& block) const override;
  void Load(LegacyBlockReader& block) override;
  template <class Block, class Self>
  static void Transfer(Block& block, Self& text);

  // Paper lengths from the anchor point, before mirror, scale and angle.
  struct Extent {
    double left, right, bottom, top;
  };
  struct Size {
    double width, height;
  };
  struct Line {
    std::vector<const LegacySegment*> segments;
    double width = 0, height = 0, gap = 0;  // to the lines above and below, as far as they don't want a wider one
    double baseLine = 0;                    // from the top of the first line downwards
    double GetTop() const { return baseLine - height; }
  };
  LegacySegment NewSegment(const char* utf8, int bytes) const;
  void Insert(int line, int segment, int placement, bool newLine, LegacySegment added);
  int Find(int line, int segment) const;  // its place, or -1
  double Width(const LegacySegment& segment) const;
  double Width(const LegacyBox& box) const;
  static double SpacingBefore(const LegacySegment& segment);  // between two in a line
  std::vector<Line> GetLines() const;                         // from the top
  std::map<int, Size> GetRows() const;                        // of a tolerance frame, from the top
  Size SizeOfRows() const;
  double WidthOfRows(double depth) const;  // so far below its top
  Extent ExtentOfPlaced() const;
  int Frame() const;
  LegacyFrame GetFrame() const;  // around its lines
  Extent GetExtent() const;
  class Drawer;
  QORMathPoint2D InView(double x, double y) const;

  int kind_;
  double x_ = 0, y_ = 0, angle_ = 0;
  int parameters_[6] = {};  // in the order of the table of kept parameters
  int variant_ = -1, roughness_ = 0;
  bool isPlaced_ = false;  // PlaceNext was called: the texts stand free
  QORMathVector2D nextOffset_;
  Alignment nextAlignment_ = BeginsThere;
  std::vector<LegacySegment> segments_;
  std::vector<LegacyBox> boxes_;
  std::vector<LegacyLeader> leaders_;
};
