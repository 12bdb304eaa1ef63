/*
 * Defines the names of drafting standards and features as global strings that other static objects
 * may use while they are being built.
 */
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"

// Made before all other static objects, so that these may be built from them.
#define QOR_EARLY __attribute__((init_priority(101)))

QOR_EARLY const QORUnicodeString DftStandardName_ANSI = "ANSI";
QOR_EARLY const QORUnicodeString DftStandardName_ASME = "ASME";
QOR_EARLY const QORUnicodeString DftStandardName_ISO = "ISO";
QOR_EARLY const QORUnicodeString DftStandardName_JIS = "JIS";

// An entry Foo becomes DfFoo with the text "Foo". The names written out below have a text that
// differs from their identifier.
#define QOR_DEFINE_NAME(Name) QOR_EARLY const QORUnicodeString Df##Name = #Name;
QOR_FEATURE_NAMES(QOR_DEFINE_NAME)

QOR_EARLY const QORUnicodeString DfDimension = "DrwDimension";
QOR_EARLY const QORUnicodeString DfDrwFrame = "DrwAnnFrame";
QOR_EARLY const QORUnicodeString DfCntrNam = "CntrNaming";
QOR_EARLY const QORUnicodeString DfParmLink = "DrwParmLink";
QOR_EARLY const QORUnicodeString DfParmExtLink = "DrwParmExtLink";
QOR_EARLY const QORUnicodeString DfParmIntLink = "DrwParmIntLink";
