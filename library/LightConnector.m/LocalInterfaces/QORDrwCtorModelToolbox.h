// What a connector stores: its links, the bits of "Version", and the line or circle that an isolated one keeps.
//
// A null access is reported and answered with E_UNEXPECTED, 0 or null.
#pragma once

#include <string_view>

#include "host/features/document.h"
#include "interfaces/connector.h"

class QORDftFurtiveGeometry;

// An attribute that connectors may have.
struct ConnectorAttribute {
  std::string_view name;  // of a text of the program
  bool isAddable;         // to a connector that lacks it
  bool isList;
  int kind;  // of a list: of its entries
  int quality;

  // Null for any other name.
  static const ConnectorAttribute* Find(const char* name);
  // The key of the attribute, which is added to a connector that lacks it, an integer with that value. Null when it
  // can't be.
  static QORISpecAttrKey_var Add(const QORISpecAttrAccess_var& access, const char* name, int start = 0);
};

// The bits of "Version": how a connector was made, and how it is to be treated.
enum ConnectorBit : int {
  CntrSectionFlag = 0x4,           // the kind of section, when one is recorded
  CntrOldSectionMark = 0x8,        // recorded by old connectors, whose view tells whether links are restored
  CntrStackElementDeleted = 0x10,  // of a technological link
  CntrManufInProcess = 0x20,
  CntrFromPath = 0x40,
  CntrKeepsGeometry = 0x80,  // the 2D geometry that was computed for it
  CntrManufExtract = 0x100,
  CntrProductLost = 0x200,  // when it was led to another document
  CntrNoAutoRestore = 0x400,
  CntrSectionRecorded = 0x800,
  CntrOnTechResult = 0x1000,
  CntrOnTmpGeomOnFeat = 0x2000,
  CntrOneDocument = 0x4000,  // holds the product and what it is an instance of
  // How its generated items are found; old connectors lack these three.
  CntrCellFromLink = 0x8000,
  CntrMatchesAssociativity = 0x10000,
  CntrReducedOnReference = 0x20000,
};

class QORDrwCtorModelToolbox {
 public:
  // Valued: there is a link, whether or not it still leads anywhere. Exists: there is the attribute.
  static QORILinkableObject_var GetCtorGeometry(const QORISpecAttrAccess_var& access, unsigned char* valued = nullptr);
  static _SEQUENCE_octet GetCtorGeometryName(const QORISpecAttrAccess_var& access, unsigned char* valued = nullptr);
  static QORISpecObject_var GetCtorProduct(const QORISpecAttrAccess_var& access, unsigned char* valued = nullptr);
  static QORISpecObject_var GetCtorSectionData(const QORISpecAttrAccess_var& access, unsigned char* exists = nullptr);
  static QORISpecObject_var GetCtorTool(const QORISpecAttrAccess_var& access);
  static QORISpecObject_var GetCtorView(const QORISpecAttrAccess_var& access);
  static int GetCtorVersion(const QORISpecAttrAccess_var& access);

  static HRESULT SetCtorGeometry(const QORISpecAttrAccess_var& access, const QORILinkableObject_var& object);
  static HRESULT SetCtorVersion(const QORISpecAttrAccess_var& access, int bits);
  static HRESULT SetCtorView(const QORISpecAttrAccess_var& access, const QORISpecObject_var& view);

  // Cuts all links to the part.
  static HRESULT IsolateCtorAttributes(const QORISpecAttrAccess_var& access);

  // In coordinates of the view, angles in radians. A line has the values x1, y1, x2, y2, a circle its centre, its
  // radius and, for an arc, its start and end angle. Another count is refused with E_UNEXPECTED.
  enum FURTIVETYPE { Circle = 0, Line = 1 };
  static HRESULT SetFurtiveGeomAttribute(const QORISpecAttrAccess_var& access, FURTIVETYPE type,
                                         const QORRawColldouble& values);
  static QORVar<QORDftFurtiveGeometry> GetFurtiveGeomAttribute(const QORISpecAttrAccess_var& access);  // null: none
};
