#pragma once
// The numbers of the rules by which names and dates are checked. Reports and the batch tool list them.

// clang-format off
enum DataRule : int {
    // On the surname. 514 and 516 are rules that find nothing.
    RuleSurnameBlanks = 513, RuleSurnameHyphens = 515, RuleSurnameUnderscores = 517, RuleSurnameAsterisks,
    RuleSurnamePeriods, RuleSurnameCommas, RuleSurnameCharacters, RuleSurnameQuestionMarks, RuleSurnameEmpty,
    RuleSurnameCapitals,
    // On all the rest of the name
    RuleGivenBlanks = 769, RuleGivenHyphens, RuleGivenUnderscores, RuleGivenAsterisks, RuleGivenPeriods,
    RuleGivenCommas, RuleGivenCharacters, RuleGivenQuestionMarks, RuleGivenEmpty, RuleGivenCapitals,
    // On both: title_rules.h
    RuleSuffixes = 1025, RuleTitles, RuleTitlesUnused, RuleSuffixPlaces, RuleTitlePlaces,
    // On two dates, A and B: date_rules.h.
    RuleMotherTooYoung = 1281,  // A the child's birth, B the parent's: under 13
    RuleFatherTooYoung,
    RuleMotherTooOld,           // 50 or more
    RuleFatherTooOld,           // 80 or more
    RuleBornAfterMotherDied,    // B the parent's death
    RuleBornAfterFatherDied,    // by 10 months or more
    RuleBornBeforeMarriage,     // B the parents' marriage
    RuleBornLongAfterMarriage,  // by more than 20 years
    RuleLivedTooLong,           // A birth, B death: more than 120 years
    RuleBornAfterDeath,
    RuleBornAfterBurial,
    RuleDiedAfterBurial,        // A death, B burial
    RuleMarriedTooYoung,        // A birth, B marriage: under 10
    RuleChildrenOutOfOrder = 1296,  // A the birth of the child listed before, B this one's
    RuleMarriedAfterDeath,          // A death, B marriage
    // What the data errors report finds itself
    FoundNoBirthDate = 1294, FoundNoMarriageDate = 1295, FoundNamesake = 1298, FoundNoRelatives, FoundHusbandsSurname,
};
// clang-format on

// Rules that say much the same: one finding speaks for a group.
inline constexpr int HyphenRules[] = {RuleSurnameHyphens, RuleGivenHyphens};
inline constexpr int CharacterRules[] = {
    RuleGivenUnderscores, RuleGivenAsterisks,       RuleSurnameUnderscores, RuleSurnameAsterisks,
    RuleSurnameCommas,    RuleSurnameBlanks,        RuleGivenCharacters,    RuleGivenQuestionMarks,
    RuleGivenBlanks,      RuleSurnameQuestionMarks, RuleSurnameCharacters};
inline constexpr int CapitalRules[] = {RuleSurnameCapitals, RuleGivenCapitals};

// What rules answer beside 0, a NameFinding, and a date rule's own number.
enum RuleOutcome : int {
    OutcomeNoSuchRule = 1,
    OutcomeSuffixMoved = 13,
    OutcomeTitleMoved = 14,
    OutcomeDoubtfulSuffix = 18,
    OutcomeSuffixInSurname = 21,
    OutcomeTitleInside = 22,
    OutcomeNoNameWord = 23,
};
