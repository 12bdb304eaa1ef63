// The types that the interfaces of this folder speak of, without their declarations: whoever uses more than a handle or
// a pointer of one includes the header that declares it.
//
// What holds for all of these interfaces: results are HRESULTs whose sign tells success; after a negative one outputs
// mean nothing, whether they have changed or not. Lengths are millimetres and positions view coordinates, counts and
// indices start at 1. Texts and arrays that are handed out are new[], and the caller releases them. An object behind a
// "**" or "*&" comes with one reference for the caller.
#pragma once

#include "host/runtime/list.h"
#include "host/runtime/object.h"
#include "host/runtime/text.h"
#include "host/standard/enums.h"

// Mathematics
struct QORMathPoint2D;
struct QORMathVector2D;
class QORMathDirection2D;
class QORMathTransformation2D;
class QORMathBox2D;
class QORMathPlane;
class QORMathTransformation;

// Features and documents
class QORISpecObject;
using QORISpecObject_var = QORVar<QORISpecObject>;
class QORISpecAttribute;
using QORISpecAttribute_var = QORVar<QORISpecAttribute>;
class QORIContainer;
using QORIContainer_var = QORVar<QORIContainer>;
class QORILinkableObject;
using QORILinkableObject_var = QORVar<QORILinkableObject>;
class QORIPathObject;
using QORIPathObject_var = QORVar<QORIPathObject>;
class QORIDocId;
using QORIDocId_var = QORVar<QORIDocId>;
class CORBAAny;
class QORDocument;
class QORFormat;
class QORNotification;

// Knowledge
class QORINzkParm;
using QORINzkParm_var = QORVar<QORINzkParm>;
class QORINzkRelation;
using QORINzkRelation_var = QORVar<QORINzkRelation>;
class QORIType;
class QORIValue;
class QORIVisitor;

// Parts and their cells
class QORIProduct;
using QORIProduct_var = QORVar<QORIProduct>;
class QORIBRepAccess;
using QORIBRepAccess_var = QORVar<QORIBRepAccess>;
class QORCell;

// Drawings
class QORIView;
using QORIView_var = QORVar<QORIView>;
class QORIDrwAnnFrame;
using QORIDrwAnnFrame_var = QORVar<QORIDrwAnnFrame>;
class QORIDrwAssociativeOrientation;
using QORIDrwAssociativeOrientation_var = QORVar<QORIDrwAssociativeOrientation>;
class QORIDrwAssociativePosition;
using QORIDrwAssociativePosition_var = QORVar<QORIDrwAssociativePosition>;
class QORIDrwLeader;
using QORIDrwLeader_var = QORVar<QORIDrwLeader>;
class QORIAnn3DLeader;
using QORIAnn3DLeader_var = QORVar<QORIAnn3DLeader>;
class QORIDimCst;
using QORIDimCst_var = QORVar<QORIDimCst>;
class QORIDimRepresentation;
using QORIDimRepresentation_var = QORVar<QORIDimRepresentation>;
class QORIDftLeader;
class QORAnnAssociativity;
class QORDrwRefreshContext;

// Declared in this folder
class QORIDrwTextStyle;
using QORIDrwTextStyle_var = QORVar<QORIDrwTextStyle>;
class QORIDrwTextProperties;
using QORIDrwTextProperties_var = QORVar<QORIDrwTextProperties>;
class QORIDftStandard;
using QORIDftStandard_var = QORVar<QORIDftStandard>;
class QORIAnnotationStandard;
using QORIAnnotationStandard_var = QORVar<QORIAnnotationStandard>;
class QORIYqDimension;
using QORIYqDimension_var = QORVar<QORIYqDimension>;
class QORIYqText;
using QORIYqText_var = QORVar<QORIYqText>;
class QORICst;
using QORICst_var = QORVar<QORICst>;
class QORIDrwDimDimension;
using QORIDrwDimDimension_var = QORVar<QORIDrwDimDimension>;
class QORIDrwDimDimensionLine;
using QORIDrwDimDimensionLine_var = QORVar<QORIDrwDimDimensionLine>;
class QORIDrwDimExtensionLine;
using QORIDrwDimExtensionLine_var = QORVar<QORIDrwDimExtensionLine>;
class QORIDrwDimFormat;
using QORIDrwDimFormat_var = QORVar<QORIDrwDimFormat>;

// Legacy elements and the records that describe them
class TrivexEntity;
class QORDrwStdDescription;
class QORDrwYqStdParam;
struct YqDimensionData;
struct YqDimGeo;
struct YqDimHead;
struct YqDimSel;
struct YqDimVal;
struct YqDimVisu;

// Analysis of annotation geometry
class QORAnn2DGeometry;
class QORAnnDescription;
class QORAnnExpert;
class QORAnnLeaderAnchor;
class QORAnnLimitingPoints;
class QORAnnObserverUpdateStrategy;
class QORAnnSelection;

using QOROmxAny = CORBAAny;
using QOROmxKeyString = QORUnicodeString;
using QORListPtrQORFormat = QORList<QORFormat*>;
using QORListPtrQORMathPoint2D = QORList<QORMathPoint2D*>;
using QORListPtrQORMathDirection2D = QORList<QORMathDirection2D*>;
using QORListValQORISpecObject_var = QORList<QORISpecObject_var>;
