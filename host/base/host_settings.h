#pragma once
// The settings that the engine reads: their keys and defaults.
#include "host/base/settings.h"

namespace tevk {

// Zones.
/// A byte each for text, tables and pictures: 1 no, 2 yes, 4 decide.
inline const CIntSetting page_description{"Kernel.Decomp.PageDescription", 0x010101};
inline const CBoolSetting force_single_column{"Kernel.Decomp.ForceSingleColumn", false};
inline const CBoolSetting legal_pleading{"Kernel.LegalPleading", false};
/// 0 no, 1 colour, 2 black and white.
inline const CIntSetting retain_colour{"Kernel.Img.RetainColor", 0};
/// Lines in a block of text; 0 sets no limit.
inline const CIntSetting max_line_count_hint{"KERNEL.Decomp.Hint.MaxLineCount", 0};
/// Looks for dot-matrix print.
inline const CBoolSetting detect_filling_method{"Kernel.OcrMgr.DetectFillingMethod", true};
inline const CBoolSetting detect_nongridded_tables{"Kernel.Decomp.Table.DetectNongridded", true};
/// Writes squares to be ticked as letters.
inline const CBoolSetting find_checkboxes{"Kernel.Decomp.FindCheckboxes", true};
/// Labels and credits that run up or down the page.
inline const CBoolSetting find_rotated_text{"Kernel.Decomp.FindRotatedText", true};
/// Text regions with fewer characters are noise.
inline const CIntSetting sts_DecompMinCharCount{"sts_DecompMinCharCount", 0};
inline const CIntSetting sts_DecompTableFlags{"sts_DecompTableFlags", 0};
// Its bits.
constexpr int kTablesByPageLines = 4;  // table rules are taken from the page's lines
constexpr int kParseTables = 8;        // tables get their cells by the lines that the engine found
/// Makes zones of PDF pages without pictures from their letters, rules and colours, not from their ink.
inline const CBoolSetting parse_pdf_pages{"Kernel.Decomp.ParsePdfPages", true};
inline const CIntSetting sts_PdfProcMode{"sts_PdfProcMode", 0};
inline const CIntSetting sts_formDecompProgressMaxPercent{"sts_formDecompProgressMaxPercent", 0};
inline const CBoolSetting sts_imgLineRemovalDetectOnly{"sts_imgLineRemovalDetectOnly", false};
/// Nothing reads it; programs set it.
inline const CBoolSetting keep_ocr_image{"Kernel.OcrMgr.Images.KeepOcrImage", false};

// Text.
inline const CBoolSetting enable_font_attributes{"Kernel.OcrMgr.EnableFCon", true};
/// Leaves out words that look like noise.
inline const CBoolSetting postprocess_noisy{"Kernel.Ocr.PostProcess.Noisy", true};
/// Whatever looks like text is text.
inline const CBoolSetting sts_bSureText{"sts_bSureText", false};
/// Tells opening from closing quotation marks, by how much wider one part is, in percent.
inline const CBoolSetting sts_quoteInVorna{"sts_quoteInVorna", false};
inline const CIntSetting sts_quoteWiderPartRate{"sts_quoteWiderPartRate", 150};
/// 1 for books.
inline const CIntSetting sts_ProcessingMode{"sts_ProcessingMode", 0};
/// A language; negative for those of the page.
inline const CIntSetting sts_SpellLang{"sts_SpellLang", -1};

// Colour, and the layers of mixed raster content. Resolutions are in dots for each inch.
inline const CBoolSetting sts_RetainColor_UseLocalBGColor{"sts_RetainColor_UseLocalBGColor", false};
inline const CIntSetting sts_bMRCEnableMultiSelectorLayer{"sts_bMRCEnableMultiSelectorLayer", 0};
inline const CBoolSetting sts_bMRCEnableNewFGCreate{"sts_bMRCEnableNewFGCreate", false};
inline const CBoolSetting sts_bMRCEnableNewBGCreate{"sts_bMRCEnableNewBGCreate", false};
inline const CBoolSetting sts_bMRCEnableNewSelectorCreate{"sts_bMRCEnableNewSelectorCreate", false};
inline const CBoolSetting sts_bMRCEnableSelectorFastBin{"sts_bMRCEnableSelectorFastBin", false};
inline const CBoolSetting sts_bMRCEnableSelectorfromLetter{"sts_bMRCEnableSelectorfromLetter", false};
inline const CIntSetting sts_bMRCEnableUseBGDilatation{"sts_bMRCEnableUseBGDilatation", 2};
inline const CBoolSetting sts_bMRCEnableBgConsolidationGauss{"sts_bMRCEnableBgConsolidationGauss", false};
inline const CIntSetting sts_nMRCEnableBgConsolidation{"sts_nMRCEnableBgConsolidation", 0};
inline const CIntSetting sts_nMRCSubSampleSelLayer{"sts_nMRCSubSampleSelLayer", 1};
inline const CIntSetting sts_nMRCMinDPISelLayer{"sts_nMRCMinDPISelLayer", 150};
inline const CIntSetting sts_nMRCMaxDPISelLayer{"sts_nMRCMaxDPISelLayer", 600};
inline const CIntSetting sts_nMRClimitResForSel{"sts_nMRClimitResForSel", 600};
inline const CIntSetting sts_nMRCSubSampleFGLayer{"sts_nMRCSubSampleFGLayer", 6};
inline const CIntSetting sts_nMRCMinDPIFGLayer{"sts_nMRCMinDPIFGLayer", 25};
inline const CIntSetting sts_nMRCMaxDPIFGLayer{"sts_nMRCMaxDPIFGLayer", 300};
inline const CIntSetting sts_nMRClimitResForFG{"sts_nMRClimitResForFG", 300};
inline const CIntSetting sts_nMRCSubSampleBGLayer{"sts_nMRCSubSampleBGLayer", 3};
inline const CIntSetting sts_nMRCMinDPIBGLayer{"sts_nMRCMinDPIBGLayer", 50};
inline const CIntSetting sts_nMRCMaxDPIBGLayer{"sts_nMRCMaxDPIBGLayer", 300};
inline const CIntSetting sts_nMRClimitResForBG{"sts_nMRClimitResForBG", 300};

}  // namespace tevk
