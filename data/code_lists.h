#pragma once
// The characters that the engine knows by a code of its own, 0 to 478. Codes below 128 are ASCII. Every table of
// codes, classes, lines, look-alikes and languages is made from these lists.
//
// Models and other data files hold the codes: never move a character, give a new one a free place.
#include <string_view>

#include "host/text/line_placement.h"

namespace tevk::engine_code_list {

/// What the codes from `first` on stand for, one UTF-16 unit each.
struct Run {
  int first;
  std::u16string_view characters;
};
inline constexpr Run runs[] = {
    {128, u"æÆ¢¥øØß€™®¼½¾²³°±×£÷ªº¨¸˚µ†©¶§…‰¡¿«»–"},
    {165, u"αβγδεζηθικλμνξοπρςστυφχψωάέήίόύώϊϋΓΔΘΛΞΠΣΦΨΩ"},
    {209, u"абвгдеёжзийклмн"},
    {224, u"œŒ"},
    {232, u"—•´ˋ¯˘ˇ‘’·„‚‹›“”éèñö"},
    {255, u"БГДЁ"},
    {259, u"áÁàÀâÂãÃāĀăĂåÅäÄąĄðÐþÞŋŊćĆĉĈċĊčČçÇďĎđĐ"},
    {297, u"ÉÈêÊēĒĕĔėĖëËěĚęĘƒ‡ğĞĝĜġĠģĢĥĤħĦ"},
    {327, u"ЖЗИЙЛП"},
    {333, u"íÍìÌîÎĩĨīĪĭĬïÏ"},
    {347, u"УФЦЧ"},
    {351, u"įĮıİĵĴķĶĺĹľĽļĻłŁńŃÑňŇņŅ"},
    {374, u"óÓòÒôÔõÕōŌŏŎÖőŐŕŔřŘŗŖśŚŝŜšŠşŞșȘťŤţŢțȚŧŦ"},
    {413, u"úÚùÙûÛũŨūŪŭŬůŮüÜűŰųŲŵŴ"},
    {435, u"ШЩЪЫЬЭЮЯ"},
    {443, u"ýÝŷŶ¹¬ÿŸźŹżŻžŽ"},
    {459, u"опрстуфхцчшщъыьэюя¤¦"},
};

/// Letters that are printed as one.
struct Ligature {
  uint16_t code;
  std::u16string_view letters;
};
inline constexpr Ligature ligatures[] = {
    {226, u"ff"}, {227, u"fi"}, {228, u"fl"}, {229, u"ft"}, {230, u"ffi"}, {231, u"ffl"},
    {252, u"il"}, {253, u"li"}, {254, u"ll"}, {457, u"ij"}, {458, u"IJ"},
};

/// Where the edges of characters lie on a text line. Letters with an accent follow from their base letter.
struct Lines {
  int top, bottom;
  std::u16string_view characters;
};
inline constexpr Lines lines[] = {
    // Letters and digits.
    {kTopAtMean, kBottomAtBase, u"acemnorsuvwxzæœıαεικνοπτυωавгежзиклмнопстхчшъыьэюя"},
    {kTopAtMean, kBottomAtSecond, u"gpqyŋµγημρςφχру"},
    {kTopAtMean, kBottomBelowBase | kBottomAtSecond, u"дцщ"},
    {kTopAboveMean | kTopAtMean, kBottomAtBase, u"σ"},
    {kTopAboveMean | kTopAtMean, kBottomAtBase | kBottomBelowBase, u"ø"},
    {kTopAtCapitals | kTopAtMean, kBottomAtBase, u"tŧ"},
    {kTopAtCapitals | kTopAtMean, kBottomAtSecond, u"ψ"},
    {kTopAtCapitals | kTopAboveMean, kBottomAtBase, u"i"},
    {kTopAtCapitals | kTopAboveMean, kBottomAtSecond, u"j"},
    {kTopAtCapitals, kBottomAtBase, u"bdhklßðđħłδθλб0123456789"},
    {kTopAtCapitals, kBottomAtSecond, u"þβζξф"},
    {kTopAtCapitals, kBottomAtBase | kBottomAtSecond, u"fƒJQŊ"},
    {kTopAtCapitals, kBottomAtBase, u"ABCDEFGHIKLMNOPRSTUVWXYZÆŒØÐÞĐĦŁŦΓΔΘΛΞΠΣΦΨΩБГЖЗИЛПУФЧШЪЫЬЭЮЯ"},
    {kTopAtCapitals, kBottomBelowBase | kBottomAtSecond, u"ДЦЩ"},
    // Signs as high as capitals.
    {kTopAtCapitals, kBottomAtBase, u"!?#%&‰€£¥¼½¾©®"},
    {kTopAtCapitals, kBottomAtBase | kBottomAtSecond, u"$()[]{}/\\|§¶†‡"},
    {kTopAtCapitals | kTopAboveMean, kBottomAtBase | kBottomAtSecond, u"@¦"},
    {kTopAtCapitals | kTopAtMean, kBottomAtBase | kBottomAtSecond, u"¢"},
    // Signs that hang from the top of the line.
    {kTopAtCapitals | kTopAboveMean, kBottomAtMean | kBottomAboveBase, u"'\"*^‘’“”°¹²³ªº™"},
    {kTopAtCapitals | kTopAboveMean, kBottomAtCapitals | kBottomAtMean | kBottomAboveBase, u"`´ˋ¨˚¯˘ˇ"},
    // Signs in the middle.
    {kTopAboveMean | kTopAtMean, kBottomAboveBase | kBottomAtBase, u"+<>±×÷¤"},
    {kTopAtMean | kTopBelowMean, kBottomAboveBase | kBottomAtBase, u"=«»‹›"},
    {kTopAtMean | kTopAtBase, kBottomAtMean | kBottomAtBase, u"-~–—•·¬"},
    // Signs on the base line and below it.
    {kTopAtMean | kTopBelowMean, kBottomAtBase, u":"},
    {kTopAtMean | kTopBelowMean, kBottomAtBase | kBottomAtSecond, u";"},
    {kTopAtMean, kBottomAtBase | kBottomAtSecond, u"¡¿"},
    {kTopAtMean | kTopAtBase, kBottomAtBase, u".…"},
    {kTopAtMean | kTopAtBase, kBottomAtBase | kBottomAtSecond, u",‚„"},
    {kTopAtBase | kTopAtSecond, kBottomAtBase | kBottomAtSecond, u"_¸"},
};

/// Rings of characters that are told apart by their size, their place or their neighbours, if at all. Code 7 is a plain
/// upright stroke.
inline constexpr std::u16string_view look_alikes[] = {
    u"1Il\a", u"0Oo", u"',`", u"-_–—", u"<‹", u">›", u"JjĵĴ", u"i¡íÍìÌîÎĩĨīĪĭĬïÏįĮİ",
};
/// Small letters whose capitals differ from them in size only.
inline constexpr std::u16string_view same_in_both_cases = u"cmpsuvwxyzøœćĉċčçóòôõōŏöőśŝšşșúùûũūŭůüűųŵýŷÿźżž";

/// What every language uses beyond ASCII and the ligatures.
inline constexpr std::u16string_view signs_of_every_language = u"\a–—•£€§©®";

/// What a language uses beyond that; capitals come with their small letters. Data files know a language by its place
/// here and by its name.
struct Language {
  std::string_view name;
  std::u16string_view characters;
};
inline constexpr Language languages[] = {
    {"eng", u""},
    {"frn", u"àâæçéèêëîïôœùûüÿ«»‹›°²“”‘’"},
    {"grm", u"äöüß„“‚‘«»°²³"},
    {"brt", u""},
    {"spn", u"áéíñóúü¡¿ªº«»°“”‘’"},
    {"itl", u"àèéìíîòóùú«»°ªº“”‘’"},
    {"dut", u"áèéëíïóöúü„“”‘’°"},
    {"ocr", u"áàâãäåæçéèêëíìîïñóòôõöøœßúùûüýÿðþ¡¿«»‹›„“”‚‘’°±×÷²³¹¼½¾ªº¢¥µ¶†‡…‰™"},
    {"swd", u"åäöéü»”’°"},
    {"nrw", u"æøåéèêóòôü«»°"},
    {"dan", u"æøåéü«»„“°"},
    {"rus", u"абвгдеёжзийклмнопрстуфхцчшщъыьэюя«»„“°"},
    {"prt", u"áàâãçéêíóôõúü«»ªº°“”‘’"},
    {"fin", u"åäöéšž»”’°"},
    {"cat", u"àçéèíïóòúü·«»ªº°“”‘’"},
    {"brz", u"áàâãçéêíóôõúüªº°“”‘’"},
    {"ser", u"абвгдежзиклмнопрстуфхцчш„“”°"},
    {"bul", u"абвгдежзийклмнопрстуфхцчшщъьюя„“«»°"},
    {"grk", u"αβγδεζηθικλμνξοπρςστυφχψωάέήίόύώϊϋ«»„“°"},
};

}  // namespace tevk::engine_code_list
