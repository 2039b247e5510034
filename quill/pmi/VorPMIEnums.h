#pragma once

#include <quill/core/VorEnum.h>

// The value sets of PMI. Files hold these numbers. Setters store any number, listed or not, and getters hand
// it back.

/// Whether a viewer shows a property to its user.
VOR_GLOBAL_ENUM(VorPMIPropertyVisibility, Visible, Hidden)
VOR_GLOBAL_ENUM(VorWidthMeasurementType, WidthMeasurementMETERS, WidthMeasurementPIXELS)

// Annotations and their texts

VOR_GLOBAL_ENUM(VorPMIAttachmentType, AttachmentTypeANGULARDIMENSION, AttachmentTypeONGEOMETRY,
                AttachmentTypeLINEARDIMENSION, AttachmentTypeLEADER, AttachmentTypeSTACKED,
                AttachmentTypeORDINATEDIMENSION, AttachmentTypeRADIALDIMENSION,
                AttachmentTypeDIAMETRALDIMENSION, AttachmentTypeNOLEADER, AttachmentTypeSTACKEDLEFT,
                AttachmentTypeSTACKEDRIGHT, AttachmentTypeSTACKEDABOVE)
VOR_GLOBAL_ENUM(VorPMIJustification, JustificationUNSET = -1, JustificationRIGHT, JustificationCENTRE,
                JustificationLEFT, JustificationTOPLEFT, JustificationTOPRIGHT, JustificationTOPCENTRE,
                JustificationBOTTOMLEFT, JustificationBOTTOMRIGHT, JustificationBOTTOMCENTRE)
VOR_GLOBAL_ENUM(VorPMIOriginAnchor, OriginAnchorTOPLEFT, OriginAnchorTOPCENTRE, OriginAnchorTOPRIGHT,
                OriginAnchorMIDDLELEFT, OriginAnchorMIDDLECENTRE, OriginAnchorMIDDLERIGHT,
                OriginAnchorBOTTOMLEFT, OriginAnchorBOTTOMCENTRE, OriginAnchorBOTTOMRIGHT)
VOR_GLOBAL_ENUM(VorPMIStrikethrough, StrikethroughNONE, StrikethroughSINGLE, StrikethroughDOUBLE)
VOR_GLOBAL_ENUM(VorPMISubscript, SubscriptUNSET = -1, SubscriptSUB, SubscriptSUPER)
VOR_GLOBAL_ENUM(VorPMIUnderline, UnderlineUNSET = -1, UnderlineOVER, UnderlineUNDER)
VOR_GLOBAL_ENUM(VorPMIUnits, UnitsMETRES, UnitsMILLIMETRES, UnitsINCHES)
VOR_GLOBAL_ENUM(VorPMITriStateBoolean, booleanTRUE, booleanFALSE, booleanUNKNOWN)
VOR_GLOBAL_ENUM(VorPMITextLineThickness, TextThicknessUNSET = -1, TextThicknessNORMAL, TextThicknessTHICK,
                TextThicknessTHIN)
VOR_GLOBAL_ENUM(VorPMILineStyle, LineStyleUNSET, LineStyleLONGDASHED, LineStyleDOTTED, LineStyleDOTTEDDASHED,
                LineStylePHANTOM, LineStyleDASHED, LineStyleSOLID, LineStyleCENTRELINE,
                LineStyleLONGDASHEDDOTTED, LineStyleLONGDASHEDDOUBLEDOTTED, LineStyleLONGDASHEDTRIPLEDOTTED,
                LineStyleLONGDASHEDDOUBLESHORTDASHED, LineStyleUNDULATING, LineStyleSOLIDWITHZIGZAGS,
                LineStyleRAILWAY)
VOR_GLOBAL_ENUM(VorPMIDisplayType, DisplayTypeFLATTOSURFACE, DisplayTypeFLATTOSCREEN)
VOR_GLOBAL_ENUM(VorPMITextOrientationType, TextOrientationTypeUNSET = -1, TextOrientationTypeHORIZONTAL,
                TextOrientationTypeVERTICAL)
VOR_GLOBAL_ENUM(VorPMITextOutlineType, OutlineTypeUNSET = -1, OutlineTypeBOX, OutlineTypeTRIANGLE,
                OutlineTypeCIRCLE, OutlineTypeELLIPSE, OutlineTypeUNDERLINE, OutlineTypeSQUARE,
                OutlineTypeSCOREDCIRCLE, OutlineTypeDIAMOND, OutlineTypeFLAGRIGHT, OutlineTypeFLAGLEFT,
                OutlineTypeFLAGBOTH, OutlineTypeOBLONG, OutlineTypeOBLONGRIGHT, OutlineTypeOBLONGLEFT,
                OutlineTypeSTICKING, OutlineTypeSET, OutlineTypeFIXEDSUPPORT, OutlineTypeNOTA,
                OutlineTypeSYMMETRICALPART, OutlineTypeSYMMETRICALSET, OutlineTypeSCOREDRECTANGLE,
                OutlineTypePARALLELOGRAM, OutlineTypeTRIANGLELEFT, OutlineTypeTRIANGLERIGHT,
                OutlineTypeSQUAREDCIRCLE)
VOR_GLOBAL_ENUM(VorPMITextSymbol, TextSymbolUNSET = -1, TextSymbolCENTRELINE, TextSymbolPARTINGLINE,
                TextSymbolDEPTH, TextSymbolCOUNTERSINK, TextSymbolCONICALTAPER, TextSymbolSLOPE,
                TextSymbolCOUNTERBORE, TextSymbolSQUARE, TextSymbolPHI, TextSymbolPLUSMINUS,
                TextSymbolDEGREES, TextSymbolBETWEEN, TextSymbolARCLENGTH, TextSymbolLEFTPARENTHESIS,
                TextSymbolRIGHTPARENTHESIS, TextSymbolPROJECTEDTOLERANCE, TextSymbolMMC, TextSymbolLMC,
                TextSymbolFREESTATE, TextSymbolOHM, TextSymbolCIRCULARRUNOUT, TextSymbolTOTALRUNOUT,
                TextSymbolPROFILEOFASURFACE, TextSymbolPROFILEOFALINE, TextSymbolFLATNESS,
                TextSymbolSTRAIGHTNESS, TextSymbolSYMMETRY, TextSymbolPERPENDICULARITY, TextSymbolPARALLELISM,
                TextSymbolCYLINDRICITY, TextSymbolCONCENTRICITY, TextSymbolCIRCULARITY, TextSymbolANGULARITY,
                TextSymbolMICRO, TextSymbolPOSITION, TextSymbolENVELOPE, TextSymbolRFS,
                TextSymbolTANGENTPLANE, TextSymbolLESSTHANOREQUAL, TextSymbolGREATERTHANOREQUAL,
                TextSymbolTHREADPREFIX, TextSymbolTRIANGLE, TextSymbolSTATISTICAL, TextSymbolRADIUS,
                TextSymbolCIRCLEDU, TextSymbolFITFUNCTION, TextSymbolSAFETYCOMPLIANCE, TextSymbolQUANTITY,
                TextSymbolINDEPENDENCY, TextSymbolCONTINUOUSFEATURE, TextSymbolSPOTFACE, TextSymbolSPHI,
                TextSymbolSPHERE, TextSymbolLEFTTAPER, TextSymbolRIGHTTAPER, TextSymbolLEFTPITCH,
                TextSymbolRIGHTPITCH, TextSymbolAPPROXIMATEDIMENSION, TextSymbolAXISINTERSECTION,
                TextSymbolESKDPERPENDICULAR, TextSymbolESKDPARALLEL, TextSymbolESKDCROSS,
                TextSymbolORIENTATIONCONSTRAINT, TextSymbolDATUMTRANSLATION)
VOR_GLOBAL_ENUM(VorPMIUserValueDataType, UserValueDataTypeUNSET = -1, UserValueDataTypeINT,
                UserValueDataTypeINTS, UserValueDataTypeREAL, UserValueDataTypeREALS,
                UserValueDataTypeBOOLEAN, UserValueDataTypeBOOLEANS, UserValueDataTypeSTRING,
                UserValueDataTypeREFERENCE, UserValueDataTypeENUM, UserValueDataTypeLIST,
                UserValueDataTypeDATETIME, UserValueDataTypeNONE)
VOR_GLOBAL_ENUM(VorPMICrossHatchPattern, PatternUNSET, PatternRUBBER, PatternLEAD, PatternUSER, PatternSTEEL,
                PatternBRASS, PatternSOLID, PatternIRON, PatternALUMINUM, PatternGLASS,
                PatternELECTRICALWINDING, PatternREFRACTORY, PatternTHERMALINSULATION)

// Leaders

VOR_GLOBAL_ENUM(VorPMIArrowPlacement, ArrowPlacementOUT, ArrowPlacementIN)
VOR_GLOBAL_ENUM(VorPMIDimensionStubDirection, DimensionStubDirectionUNSET = -1, DimensionStubDirectionLEFT,
                DimensionStubDirectionRIGHT, DimensionStubDirectionINFERRED)
VOR_GLOBAL_ENUM(VorPMIExtensionJogDefinition, ExtensionJogDefinitionSTARTEND,
                ExtensionJogDefinitionSTARTANGLE, ExtensionJogDefinitionENDANGLE)
VOR_GLOBAL_ENUM(VorPMIExtensionJogging, ExtensionJoggingON, ExtensionJoggingOFF, ExtensionJoggingAPPLICATION)
VOR_GLOBAL_ENUM(VorPMIHalfArrow, HalfArrowUNSET = -1, HalfArrowLEFT, HalfArrowRIGHT, HalfArrowFULL)
VOR_GLOBAL_ENUM(VorPMILeaderArrowType, ArrowTypeCLOSED, ArrowTypeOPEN, ArrowTypeFILLED, ArrowTypeNONE,
                ArrowTypeORIGIN, ArrowTypeCROSS, ArrowTypeDOT, ArrowTypeFILLEDDOT, ArrowTypeWEDGE,
                ArrowTypePLUS, ArrowTypeX, ArrowTypeCLOSEDSOLID, ArrowTypeCLOSEDDOUBLE,
                ArrowTypeCLOSEDDOUBLESOLID, ArrowTypeOPENDDOUBLE, ArrowTypeFILLEDDOUBLE, ArrowTypeINTEGRAL,
                ArrowTypeBOX, ArrowTypeFILLEDBOX, ArrowTypeDATUM, ArrowTypeFILLEDDATUM, ArrowTypeSOLIDORIGIN,
                ArrowTypeFILLEDORIGIN, ArrowTypeXORIGIN, ArrowTypeSOLIDBOX, ArrowTypeROUNDBACKDART,
                ArrowTypeSOLIDROUNDBACKDART, ArrowTypeFILLEDROUNDBACKDART)
VOR_GLOBAL_ENUM(VorPMILeaderAttachment, LeaderAttachmentTOP, LeaderAttachmentMIDDLE, LeaderAttachmentBOTTOM)
VOR_GLOBAL_ENUM(VorPMIStubAttachment, StubAttachmentUNSET = -1, StubAttachmentSIDE, StubAttachmentUNDERLINE)

// What is drawn

VOR_GLOBAL_ENUM(VorPMIPolylineStyle, SolidStyle, DashedStyle, DottedStyle, DashedDotted, DashedDottedDotted,
                LongDashed, CenterDashed, CenterDashedDashed, Invisible, LongDashedDotted,
                LongDashedDoubleDotted, LongDashedTripleDotted, LongDashedDoubleShortDashed, Undulating,
                SolidWithZigZags, Railway)
VOR_GLOBAL_ENUM(VorPMIGeometryComponent, UnsetComponent = -1, PolylineComponent, PolygonComponent,
                TextComponent)
VOR_GLOBAL_ENUM(VorPMIGeometryGroupPurpose, PurposeUnset, ReadingDirection)
VOR_GLOBAL_ENUM(VorPMIRotationAxes, AxesUnset = -1, VerticalHorizontal, Horizontal, Vertical, None)

// Dimensions, fits and chamfers

VOR_GLOBAL_ENUM(VorPMIDimensionCausality, CausalityKEY, CausalityFUNCTIONAL, CausalityREFERENCE,
                CausalityASSOCIATED, CausalityPMI)
VOR_GLOBAL_ENUM(VorPMIDimensionDualType, DualTypePOSITIONAL, DualTypeBRACKET, DualTypeLINESEPARATED)
VOR_GLOBAL_ENUM(VorPMIDimensionLineSplit, DimensionLineSplitNONE, DimensionLineSplitLIMITFIT,
                DimensionLineSplitVALUELIMITFIT)
VOR_GLOBAL_ENUM(VorPMIDimensionOrigin, OriginFIRST, OriginSECOND)
VOR_GLOBAL_ENUM(VorPMIDimensionPlacement, PlacementUNSET = -1, PlacementBEFORE, PlacementABOVE,
                PlacementBELOW, PlacementAFTER)
VOR_GLOBAL_ENUM(VorPMIDimensionReferenceDisplay, ReferenceDisplayPARENTHESIS, ReferenceDisplayREFERENCE,
                ReferenceDisplayMATCHED)
VOR_GLOBAL_ENUM(VorPMIDimensionStandard, StandardASME_Y145M_1994, StandardJIS, StandardISO, StandardBS,
                StandardANSI_Y145M_1982, StandardASME_Y1441M_2003, StandardDIN, StandardGM_ADDENDUM_1994,
                StandardASME_Y145_2009, StandardGB)
VOR_GLOBAL_ENUM(VorPMIDimensionStyle, StyleLINEARDIAMETRAL, StyleRADIAL, StyleCONTROLLEDRADIAL,
                StyleDIAMETRAL, StyleLIMITS, StyleORDINATE, StyleSPHERICALRADIAL, StyleSPHERICALDIAMETRAL,
                StyleNARROW, StyleNONE)
VOR_GLOBAL_ENUM(VorPMIDimensionToleranceClassISO, ISOToleranceClassUNSET = -1, ISOToleranceClassFINE,
                ISOToleranceClassMEDIUM, ISOToleranceClassCOARSE, ISOToleranceClassVERYCOARSE)
VOR_GLOBAL_ENUM(VorPMIDimensionToleranceDisplay, ToleranceDisplayUNSET = -1, ToleranceDisplayMINUSLIMIT1,
                ToleranceDisplayBILATERAL, ToleranceDisplayPLUSLIMIT1, ToleranceDisplayPLUSLIMIT2,
                ToleranceDisplayEQUALBILATERAL, ToleranceDisplayMINUSLIMIT2, ToleranceDisplayUPPERUNILATERAL,
                ToleranceDisplayLOWERUNILATERAL)
VOR_GLOBAL_ENUM(VorPMIDimensionType, TypeCURVELENGTH, TypeLINEAR, TypeANGULAR, TypeRADIAL)
VOR_GLOBAL_ENUM(VorPMIDimensionZeroToleranceDisplay, ZeroToleranceDisplayDISPLAYZERO,
                ZeroToleranceDisplayBLANK, ZeroToleranceDisplaySUPPRESSTRAILINGZERO, ZeroToleranceDisplayOMIT)
VOR_GLOBAL_ENUM(VorPMIReferenceContent, ReferenceContentUNSET = -1, ReferenceContentVALUE,
                ReferenceContentPREFIX, ReferenceContentTOLERANCE)
VOR_GLOBAL_ENUM(VorPMIZeroToleranceSign, ZeroToleranceSignUNSET = -1, ZeroToleranceSignNONE,
                ZeroToleranceSignPLUS, ZeroToleranceSignMINUS)
VOR_GLOBAL_ENUM(VorPMIAngleFormat, AngleFormatUNSET = -1, AngleFormatDEGREES, AngleFormatSECONDS,
                AngleFormatMINUTES, AngleFormatWHOLEDEGREES)
VOR_GLOBAL_ENUM(VorPMILimitDisplay, LimitDisplayNONE, LimitDisplayLIMITFIT)
VOR_GLOBAL_ENUM(VorPMILimitFitOrder, OrderVALUELIMITFITTOLERANCE, OrderTOLERANCEVALUELIMITFIT,
                OrderVALUETOLERANCELIMITFIT)
VOR_GLOBAL_ENUM(VorPMILimitFitParentheses, ParenthesesNONE, ParenthesesVALUELIMITFIT, ParenthesesLIMITFIT,
                ParenthesesTOLERANCE, ParenthesesVALUE, ParenthesesVALUETOLERANCE)
VOR_GLOBAL_ENUM(VorPMITextLeaderPosition, TextLeaderPositionNONE, TextLeaderPositionABOVELEADER,
                TextLeaderPositionAFTERLEADER, TextLeaderPositionABOVESTUB, TextLeaderPositionAFTERSTUB)
VOR_GLOBAL_ENUM(VorPMITextOrientation, TextOrientationHORIZONTAL, TextOrientationALIGNED,
                TextOrientationABOVE, TextOrientationPERPENDICULAR, TextOrientationUSERDEFINED)
VOR_GLOBAL_ENUM(VorPMIFractionSize, FractionSizeFULL, FractionSizeTWOTHIRDS, FractionSizeTHREEQUARTERS)
VOR_GLOBAL_ENUM(VorPMIInspectionDisplay, InspectionDisplayUNSET, InspectionDisplayNONE,
                InspectionDisplayBEFORE, InspectionDisplayAFTER, InspectionDisplayBEFOREAFTER,
                InspectionDisplayALL)
VOR_GLOBAL_ENUM(VorPMIFitDesignationAlignment, FitDesignationAlignmentUNSET = -1,
                FitDesignationAlignmentMIDDLE, FitDesignationAlignmentBOTTOM)
VOR_GLOBAL_ENUM(VorPMIParameterType, ParameterTypeUNSET = -1, ParameterTypeDIAMETER, ParameterTypeDEPTH,
                ParameterTypeCOUNTERBOREDIAMETER, ParameterTypeCOUNTERBOREDEPTH,
                ParameterTypeCOUNTERSINKDIAMETER, ParameterTypeCOUNTERSINKANGLE, ParameterTypeTAPERANGLE,
                ParameterTypeFIT, ParameterTypeSCREWTYPE, ParameterTypeSCREWSIZE, ParameterTypeTHREADSIZE,
                ParameterTypeTHREADDEPTH, ParameterTypeSTARTCHAMFERDIAMETER, ParameterTypeSTARTCHAMFERANGLE,
                ParameterTypeENDCHAMFERDIAMETER, ParameterTypeENDCHAMFERANGLE, ParameterTypePITCH,
                ParameterTypeANGLE, ParameterTypeMINORDIAMETER, ParameterTypeMAJORDIAMETER,
                ParameterTypeTAPDRILLDIAMETER, ParameterTypeLENGTH, ParameterTypeTAPDRILLSIZE,
                ParameterTypeSYMBOLICTHREADCALLOUT, ParameterTypeSHAFTSIZE, ParameterTypeTHREADPITCH,
                ParameterTypeFORM, ParameterTypeINTERNALEXTERNALSYMBOL, ParameterTypeDRILLSIZE,
                ParameterTypeNECKCHAMFERDIAMETER, ParameterTypeNECKCHAMFERANGLE,
                ParameterTypeRELIEFCHAMFERDIAMETER, ParameterTypeRELIEFCHAMFERANGLE,
                ParameterTypeRELIEFDIAMETER, ParameterTypeRELIEFDEPTH, ParameterTypeTHREADHANDEDNESS,
                ParameterTypeTHREADTOLERANCE)
VOR_GLOBAL_ENUM(VorPMIChamferDisplay, ChamferDisplaySYMBOL, ChamferDisplaySIZE, ChamferDisplaySIZEANGLE,
                ChamferDisplayANGLESIZE)
VOR_GLOBAL_ENUM(VorPMIChamferLeader, ChamferLeaderPERPENDICULAR, ChamferLeaderPARALLEL, ChamferLeaderLINEAR)
VOR_GLOBAL_ENUM(VorPMIChamferSymbol, ChamferSymbolNONE, ChamferSymbolPREFIX, ChamferSymbolSUFFIX)

// Feature control frames and datums

VOR_GLOBAL_ENUM(VorPMIFCFCharacteristic, CharacteristicPROFILEOFALINE, CharacteristicCIRCULARRUNOUT,
                CharacteristicPERPENDICULARITY, CharacteristicPOSITION, CharacteristicTOTALRUNOUT,
                CharacteristicPROFILEOFASURFACE, CharacteristicCYLINDRICITY, CharacteristicSYMMETRY,
                CharacteristicANGULARITY, CharacteristicPARALLELISM, CharacteristicCONCENTRICITY,
                CharacteristicFLATNESS, CharacteristicCIRCULARITY, CharacteristicSTRAIGHTNESS,
                CharacteristicAXISINTERSECTION)
VOR_GLOBAL_ENUM(VorPMIFCFDatumGroup, PRIMARY, SECONDARY, TERTIARY)
VOR_GLOBAL_ENUM(VorPMIFCFIndicator, FCFIndicatorUNSET = -1, FCFIndicatorINTERSECTIONPLANE,
                FCFIndicatorORIENTATIONPLANE, FCFIndicatorCOLLECTIONPLANE, FCFIndicatorDIRECTIONFEATURE)
VOR_GLOBAL_ENUM(VorPMIFCFIndicatorSymbol, FCFIndicatorSymbolUNSET = -1, FCFIndicatorSymbolPARALLEL,
                FCFIndicatorSymbolPERPENDICULAR, FCFIndicatorSymbolANGULAR, FCFIndicatorSymbolINCLUDING)
VOR_GLOBAL_ENUM(VorPMIFCFModifier, FCFModifierUNSET = -1, FCFModifierLMC, FCFModifierMMC, FCFModifierRFS)
VOR_GLOBAL_ENUM(VorPMIFCFProfileType, ProfileTypeBILATERAL, ProfileTypeUNILATERALINSIDE,
                ProfileTypeUNILATERALOUTSIDE, ProfileTypeBILATERALUNEQUAL)
VOR_GLOBAL_ENUM(VorPMIFCFTextUnderline, FCFTextUnderlineNONE, FCFTextUnderlineTOP, FCFTextUnderlineALL)
VOR_GLOBAL_ENUM(VorPMIFCFUnequalDisplay, UnequalDisplayUNSET = -1, UnequalDisplayCIRCLEU, UnequalDisplayUZ)
VOR_GLOBAL_ENUM(VorPMIFCFZoneShape, FCFZoneShapeDIAMETER, FCFZoneShapeSPHERICALDIAMETER, FCFZoneShapeSQUARE)
VOR_GLOBAL_ENUM(VorPMIDatumOnLeader, DatumOnLeaderNONE, DatumOnLeaderSOLID, DatumOnLeaderFILLED)
VOR_GLOBAL_ENUM(VorPMIDatumTargetAreaShape, AreaShapeDIAMETER, AreaShapeSPHERICALDIAMETER, AreaShapeSQUARE)
VOR_GLOBAL_ENUM(VorPMIDatumTargetType, TypeCYLINDRICAL, TypeLINE, TypeARBITRARY, TypeCIRCULAR, TypePOINT,
                TypeANNULAR, TypeAREA, TypeRECTANGULAR, TypeSPHERICAL)
/// The mark at the end of a datum target's leader. Only the default has a name; journals show the number.
enum VorPMIDatumTerminator : int { DatumTerminatorDEFAULT };

// Welds

VOR_GLOBAL_ENUM(VorPMILineWeldContour, LineWeldContourUNSET, LineWeldContourCLOSED, LineWeldContourOPEN,
                LineWeldContourTRILATERAL, LineWeldContourALLAROUND)
VOR_GLOBAL_ENUM(VorPMILineWeldFieldWeld, LineWeldFieldWeldCOMMON, LineWeldFieldWeldESKD)
VOR_GLOBAL_ENUM(VorPMILineWeldFinishSymbol, LineWeldFinishSymbolUNSET, LineWeldFinishSymbolUNSPECIFIED,
                LineWeldFinishSymbolMACHINING, LineWeldFinishSymbolGRINDING, LineWeldFinishSymbolCHIPPING,
                LineWeldFinishSymbolNONE, LineWeldFinishSymbolHAMMERING, LineWeldFinishSymbolPEENING,
                LineWeldFinishSymbolROLLING, LineWeldFinishSymbolFINISHING)
VOR_GLOBAL_ENUM(VorPMILineWeldReferenceSign, LineWeldReferenceSignFORK, LineWeldREferenceSignBOX)
VOR_GLOBAL_ENUM(VorPMILineWeldStandard, StandardANSIAWS_A24MINUS98, StandardISO_2556, StandardJIS_Z_3021,
                LineWeldStandardDIN, LineWeldStandardESKD, LineWeldStandardGB)
VOR_GLOBAL_ENUM(
    VorPMILineWeldSupplementalSymbol, LineWeldSupplementalSymbolUNSET, LineWeldSupplementalSymbolCONVEX,
    LineWeldSupplementalSymbolTOESBLENDED, LineWeldSupplementalSymbolCONCAVE, LineWeldSupplementalSymbolFLUSH,
    LineWeldSupplementalSymbolPERMANENTBACKINGSTRIP, LineWeldSupplementalSymbolREMOVABLEBACKINGSTRIP,
    LineWeldSupplementalSymbolSTUD, LineWeldSupplementalSymbolINTERMITTENT, LineWeldSupplementalSymbolBACKING,
    LineWeldSupplementalSymbolBACKINGREMOVEAFTERWELD, LineWeldSupplementalSymbolSPACER,
    LineWeldSupplementalSymbolCONSUMABLEINSERT, LineWeldSupplementalSymbolFLUSHESKD,
    LineWeldSupplementalSymbolMACHININGGRADEDJUNCTION, LineWeldSupplementalSymbolSURFACEFINISHBASIC,
    LineWeldSupplementalSymbolSURFACEFINISHBASICCOMPLETE, LineWeldSupplementalSymbolSURFACEFINISHMRR,
    LineWeldSupplementalSymbolSURFACEFINISHMRRCOMPLETE, LineWeldSupplementalSymbolSURFACEFINISHMRP,
    LineWeldSupplementalSymbolSURFACEFINISHMRPCOMPLETE, LineWeldSupplementalSymbolMELTTHROUGH)
VOR_GLOBAL_ENUM(VorPMILineWeldSymbol, LineWeldSymbolUNSET, LineWeldSymbolJISSEAM,
                LineWeldSymbolSINGLEBEVELGROOVE, LineWeldSymbolSINGLEUGROOVE, LineWeldSymbolEDGEFLANGE,
                LineWeldSymbolSURFACE, LineWeldSymbolSTEEPFLANKEDSINGLEBEVEL,
                LineWeldSymbolFLARESINGLEVGROOVE, LineWeldSymbolSURFACEJOINT, LineWeldSymbolSINGLEVGROOVE,
                LineWeldSymbolINCLINEDJOINT, LineWeldSymbolPLUG, LineWeldSymbolFILLET,
                LineWeldSymbolSQUAREGROOVE, LineWeldSymbolSPOT, LineWeldSymbolSINGLEJ, LineWeldSymbolSQUARE,
                LineWeldSymbolOVERLAY, LineWeldSymbolSINGLEU, LineWeldSymbolSINGLEJGROOVE,
                LineWeldSymbolDOUBLEFLANGE, LineWeldSymbolSINGLEFLANGE, LineWeldSymbolSPOTPROJECTED,
                LineWeldSymbolPLUGANDSLOT, LineWeldSymbolSINGLEBEVELBROADROOTFACE, LineWeldSymbolEDGE,
                LineWeldSymbolJISSTAGGEREDFILLET1, LineWeldSymbolSINGLEV,
                LineWeldSymbolFLARESINGLEBEVELGROOVE, LineWeldSymbolSINGLEVBROADROOTFACE,
                LineWeldSymbolSTEEPFLANKEDSINGLEV, LineWeldSymbolREMOVABLEBACKINGSTRIP,
                LineWeldSymbolPERMANENTBACKINGSTRIP, LineWeldSymbolJISFILLET, LineWeldSymbolSINGLEBEVEL,
                LineWeldSymbolBACKING, LineWeldSymbolFOLDJOINT, LineWeldSymbolJISSTAGGEREDFILLET2,
                LineWeldSymbolSEAM, LineWeldSymbolBEAD, LineWeldSymbolSTUD, LineWeldSymbolINTERMITTENT,
                LineWeldSymbolBACKINGPLATE, LineWeldSymbolMELTTHROUGH, LineWeldSymbolSOLDER,
                LineWeldSymbolKGROOVE, LineWeldSymbolSTAKE, LineWeldSymbolKEYHOLE, LineWeldSymbolJISPOT,
                LineWeldSymbolJISSPOTFLATELECTRODE, LineWeldSymbolESKDHEAT, LineWeldSymbolESKDSMOOTH,
                LineWeldSymbolESKDSTAGGERCHAIN, LineWeldSymbolESKDSTAGGERCHECK,
                LineWeldSymbolESKDNOTALLAROUND, LineWeldSymbolESKDDIAMETER, LineWeldSymbolESKDNUMBER,
                LineWeldSymbolISOEDGE)
VOR_GLOBAL_ENUM(VorPMISpotWeldType, TypeUNSET, TypeRESISTANCE, TypePROJECTION)
VOR_GLOBAL_ENUM(VorPMIFieldWeldDirection, FieldWeldDirectionUNSET = -1, FieldWeldDirectionUP,
                FieldWeldDirectionDOWN)
VOR_GLOBAL_ENUM(VorPMIGrooveGapTextStyle, GrooveGapTextStyleUNSET = -1, GrooveGapTextStyleINSIDE,
                GrooveGapTextStyleOUTSIDE, GrooveGapTextStyleARROW)

// Surface finishes

VOR_GLOBAL_ENUM(VorPMISurfaceFinishLay, LayPARALLEL, LayMULTIDIRECTIONAL, LayPERPENDICULAR, LayCIRCULAR,
                LayPARTICULATE, LayANGULARBOTH, LayRADIAL, LayUSERDEFINED)
VOR_GLOBAL_ENUM(VorPMISurfaceFinishStandard, SurfaceFinishStandardJIS, SurfaceFinishStandardANSI_Y1436_1993,
                SurfaceFinishStandardISO, SurfaceFinishStandardASME_Y1436M_1996, SurfaceFinishStandardDIN,
                SurfaceFinishStandardGB, SurfaceFinishStandardISO_1302_2002, SurfaceFinishStandardESKD,
                SurfaceFinishStandardDIN_EN_ISO_1302_2002, SurfaceFinishStandardJIS_1982)
VOR_GLOBAL_ENUM(VorPMISurfaceFinishType, SurfaceFinishTypeBASIC, SurfaceFinishTypeMRR, SurfaceFinishTypeMRP)
VOR_GLOBAL_ENUM(VorPMIParenthesis, ParenthesisNONE, ParenthesisLEFT, ParenthesisRIGHT, ParenthesisBOTH)

// Locators

VOR_GLOBAL_ENUM(VorPMILocatorChangeLevel, ChangeLevelSOFT, ChangeLevelMEDIUM, ChangeLevelHARD)
VOR_GLOBAL_ENUM(VorPMILocatorCoordinatePlane, CoordinatePlaneY, CoordinatePlaneXZ, CoordinatePlaneXY,
                CoordinatePlaneYZ, CoordinatePlaneZ, CoordinatePlaneXYZ, CoordinatePlaneX)
VOR_GLOBAL_ENUM(VorPMILocatorMainEdgeType, MainEdgeTypeCE, MainEdgeTypee, MainEdgeTypeE, MainEdgeTypeEK,
                MainEdgeTypeCO)
VOR_GLOBAL_ENUM(VorPMILocatorMainHoleType, MainHoleTypeDL, MainHoleTypeH, MainHoleTypehk, MainHoleTypech,
                MainHoleTypeHK, MainHoleTypeAC, MainHoleTypeh, MainHoleTypeBL, MainHoleTypeCH)
VOR_GLOBAL_ENUM(VorPMILocatorMainRectSlotFreeformType, MainRectSlotFreeformTypeDL, MainRectSlotFreeformTypeH,
                MainRectSlotFreeformTypehk, MainRectSlotFreeformTypeBL, MainRectSlotFreeformTypeHK,
                MainRectSlotFreeformTypeAC, MainRectSlotFreeformTypeh, MainRectSlotFreeformTypeCH)
VOR_GLOBAL_ENUM(VorPMILocatorMainSurfaceType, MainSurfaceTypeSK, MainSurfaceTypeCO, MainSurfaceTypeJ,
                MainSurfaceTypes, MainSurfaceTypeSL, MainSurfaceTypesk, MainSurfaceTypeCS, MainSurfaceTypeS,
                MainSurfaceTypeCK)
VOR_GLOBAL_ENUM(VorPMILocatorSubtype, SubtypeMECHANICALLYFASTENED, SubtypeMANUFACTURINGANDASSEMBLY,
                SubtypeDIESMOLDS, SubtypeFIXING, SubtypeTEMPORARYTRANSFERRED, SubtypePERMANENTLYTRANSFERRED,
                SubtypeCOORDINATION, SubtypeCORRECTABLE, SubtypeAUXILIARYREST, SubtypeSCRIBEDCOORDINATIONLINE,
                SubtypeACCESSCLEARANCEHOLE, SubtypeDETACHED, SubtypeBLANK, SubtypeJCLAMPS)
VOR_GLOBAL_ENUM(VorPMILocatorSymbol, SymbolRECTANGLE, SymbolEDGE, SymbolHOLE, SymbolFREEFORM, SymbolSLOT,
                SymbolSURFACE)

// Notes, centerlines and regions

VOR_GLOBAL_ENUM(VorPMIBundleDressingType, TypeBUNDLENOTE, TypeDRESSINGNOTE)
VOR_GLOBAL_ENUM(VorPMIEMarkingType, TypeEXPORTCONTROL, TypePRODUCTPROPRIETARYINFO, TypeGOVERNMENTSECURITYINFO)
VOR_GLOBAL_ENUM(VorPMICenterlineDisplay, CenterlineNone, Centerline, CenterlineWithExtension, Centerpoint)
VOR_GLOBAL_ENUM(VorPMICenterlineType, Centerline2D, Centerline3D, CenterMark, CircularCenterline,
                BoltCircleCenterline, SymmetricCenterline, OffsetCenterline)
VOR_GLOBAL_ENUM(VorPMICircularCenterlineMethod, CircularCenterlineMethodUNSET = -1,
                CircularCenterlineMethodCENTER, CircularCenterlineMethodPOINTS)
VOR_GLOBAL_ENUM(VorPMIRegionArea, AreaRECTANGULAR, AreaCIRCULAR, AreaANNULAR, AreaCYLINDRICAL, AreaGENERAL)

// Views, sections and reference geometry

VOR_GLOBAL_ENUM(VorAssemblyCrosshatch, AssemblyCrosshatchUNSET = -1, AssemblyCrosshatchNONE,
                AssemblyCrosshatchDIAGONAL, AssemblyCrosshatchVARIABLE)
VOR_GLOBAL_ENUM(VorPMICameraType, CameraTypePERSPECTIVE, CameraTypeORTHOGRAPHIC)
VOR_GLOBAL_ENUM(VorPMICuttingPlaneStandard, CuttingPlaneStandardUNSET, CuttingPlaneStandardISO,
                CuttingPlaneStandardASME_Y1441M)
VOR_GLOBAL_ENUM(VorPMICuttingPlaneSymbolType, CutterTypePLANE, CutterTypeOPEN, CutterTypeCLOSED)
VOR_GLOBAL_ENUM(VorPMIHiddenStyle, HiddenStyleUNSET = -1, HiddenStyleINVISIBLE, HiddenStyleHIDDENCOLOUR,
                HiddenStyleDASHED)
VOR_GLOBAL_ENUM(VorPMIModelViewStyle, ModelViewStyleUNSET = -1, ModelViewStyleSHADED,
                ModelViewStyleSHADEDWITHEDGES, ModelViewStyleHIDDEN, ModelViewStyleHIDDENMARKED,
                ModelViewStyleWIREFRAME, ModelViewStyleTRANSPARENT)
VOR_GLOBAL_ENUM(VorPMIPlaneArrowPlacement, ArrowPlacementUNSET, ArrowPlacementORIGIN, ArrowPlacementTOP,
                ArrowPlacementBOTTOMRIGHT, ArrowPlacementTOPRIGHT)
VOR_GLOBAL_ENUM(VorPMIReferenceGeometryArrowType, RefGeomArrowTypeUnsupported = -1, RefGeomArrowTypeNone,
                RefGeomArrowTypeCone)
VOR_GLOBAL_ENUM(
    VorPMIRefGeomDrawType, VorPMI_LINE_UNSET = -1, VorPMI_LINE_SOLID, VorPMI_LINE_DASHED, VorPMI_LINE_DOTTED,
    VorPMI_LINE_DASHED_DOTTED, VorPMI_LINE_PHANTOM, VorPMI_LINE_LONG_DASHED, VorPMI_LINE_CENTERLINE,
    VorPMI_LINE_INVISIBLE, VorPMI_POINT_NO_MARKER, VorPMI_POINT_POINT_MARKER, VorPMI_POINT_DOT_MARKER,
    VorPMI_POINT_ASTERISK_MARKER, VorPMI_POINT_CIRCLE_MARKER, VorPMI_POINT_POUNDSIGN_MARKER,
    VorPMI_POINT_X_MARKER, VorPMI_POINT_GRIDPOINT_MARKER, VorPMI_POINT_SQUARE_MARKER,
    VorPMI_POINT_TRIANGLE_MARKER, VorPMI_POINT_DIAMOND_MARKER, VorPMI_POINT_CENTERLINE_MARKER,
    VorPMI_POINT_ANCHOR_MARKER, VorPMI_POINT_FILLED_CIRCLE_MARKER, VorPMI_POINT_FILLED_SQUARE_MARKER,
    VorPMI_POINT_LARGE_FILLED_SQUARE_MARKER, VorPMI_POINT_CIRCLE_IN_CIRCLE_MARKER,
    VorPMI_POINT_CIRCLE_IN_SQUARE_MARKER, VorPMI_POINT_SQUARE_IN_SQUARE_MARKER,
    VorPMI_POINT_FILLED_LEFT_TRIANGLE_MARKER, VorPMI_POINT_FILLED_RIGHT_TRIANGLE_MARKER,
    VorPMI_POINT_FILLED_UP_TRIANGLE_MARKER, VorPMI_POINT_FILLED_DOWN_TRIANGLE_MARKER,
    VorPMI_POINT_FILLED_LEFT_TRIANGLE_IN_CIRCLE_MARKER, VorPMI_POINT_FILLED_RIGHT_TRIANGLE_IN_CIRCLE_MARKER,
    VorPMI_POINT_FILLED_UP_TRIANGLE_IN_CIRCLE_MARKER, VorPMI_POINT_FILLED_DOWN_TRIANGLE_IN_CIRCLE_MARKER,
    VorPMI_POINT_FILLED_LEFT_TRIANGLE_IN_SQUARE_MARKER, VorPMI_POINT_FILLED_RIGHT_TRIANGLE_IN_SQUARE_MARKER,
    VorPMI_POINT_FILLED_UP_TRIANGLE_IN_SQUARE_MARKER, VorPMI_POINT_FILLED_DOWN_TRIANGLEIN_SQUARE_MARKER,
    VorPMI_POINT_ROUNDED_CROSS_MARKER, VorPMI_POINT_FILLED_DIAMOND_MARKER,
    VorPMI_POINT_UP_DOWN_TRIANGLES_MARKER, VorPMI_POINT_LEFT_RIGHT_TRIANGLES_MARKER,
    VorPMI_POINT_SMALL_WHEEL_MARKER, VorPMI_POINT_LARGE_WHEEL_MARKER, VorPMI_POINT_HOLLOW_CIRCLE_MARKER,
    VorPMI_POINT_ARC_END_POINT_MARKER, VorPMI_POINT_BIG_ASTERISK_MARKER, VorPMI_POINT_LINE_IN_CIRCLE_MARKER,
    VorPMI_POINT_PLUS_IN_CIRCLE_MARKER, VorPMI_POINT_CENTER_OF_ROTATION_MARKER, VorPMI_POINT_INVALID_MARKER,
    VorPMI_LINE_LONG_DASHED_DOTTED, VorPMI_LINE_LONG_DASHED_DOUBLE_DOTTED,
    VorPMI_LINE_LONG_DASHED_TRIPLE_DOTTED, VorPMI_LINE_LONG_DASHED_DOUBLE_SHORT_DASHED,
    VorPMI_LINE_UNDULATING, VorPMI_LINE_SOLID_WITH_ZIGZAGS, VorPMI_LINE_RAILWAY)
VOR_GLOBAL_ENUM(VorPMISectionComponentState, SectionComponentStateINCLUSIVE, SectionComponentStateEXCLUSIVE)
VOR_GLOBAL_ENUM(VorPMISectionDisplay, SectionDisplaySLICE, SectionDisplaySECTION, SectionDisplayFAR,
                SectionDisplayNONE)
VOR_GLOBAL_ENUM(VorPMISectionGroupGeometryType, SectionGroupGeometryPARALLELPLANES, SectionGroupGeometryBOX,
                SectionGroupGeometryINTERSECTINGPLANES, SectionGroupGeometryCORNER)
VOR_GLOBAL_ENUM(VorPMISectionStyle, SectionStyleSHADED, SectionStyleWIREFRAME)
VOR_GLOBAL_ENUM(VorPMIShadingStyle, ShadingStyleUNSET = -1, ShadingStyleFLAT, ShadingStyleSMOOTH)
VOR_GLOBAL_ENUM(VorPMITextPlaneOrientation, TextPlaneOrientationUNSET, TextPlaneOrientationPARALLEL,
                TextPlaneOrientationPERPENDICULAR)
VOR_GLOBAL_ENUM(VorSectionCrosshatchMethod, SectionCrosshatchMethodNONE, SectionCrosshatchMethodBYPATTERN,
                SectionCrosshatchMethodBYMATERIAL)
