/*
 * Fills the program's first family file with a small, interlinked set of people before a test body
 * runs. Two local helpers do the repeated work: one makes a person and returns the record number,
 * the other makes a marriage and links husband, wife and children by those numbers. People must
 * therefore exist before their marriage, and a marriage before its adopted child, note or
 * citation. Everything goes through one open file, which is closed at the end of the constructor.
 */
#pragma once
// The whole program on a family that has something to show in every kind of view: Adam Berg, his two wives
// and his relatives up and down, cousins who married, adopted children, notes, sources, places.

#include "model/facts/facts.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "shell/whole_program.h"

// A base for fixtures: its constructor is protected, so it serves through derived classes.
// WholeProgram is constructed first, which is why main.first_file can be used in the constructor
// here.
class FamilyToShow : public WholeProgram {
  protected:
    FamilyToShow() {
        std::unique_ptr<FamilyFile> file = Db_Open(main.first_file);
        // Zero for `died` means no death: neither a second date nor a second place is stored. Adam
        // with 1850 and 1920 gets both, Finn with 1900 and 0 gets the first of each. `place`
        // belongs to the birth; all who died share one place of death.
        const auto person = [&](std::u16string_view name, Sex sex, int born, int died,
                                std::u16string_view place) {
            const RecordNo n = Rec_NewInd(*file, sex);
            Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
            Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 3, 4, DatePlain));
            if (died) Ind_SetFactDate(*file, n, IND_DATE_1, DateSet(died, 0, 0, DateAbout));
            Ind_SetFactLine(*file, n, IND_LINE_0, place);
            if (died) Ind_SetFactLine(*file, n, IND_LINE_1, u"Chicago, Illinois");
            return n;
        };
        // The flag after the marriage tells the sides apart, true for the husband and false for
        // the wife. The list of children may be empty, and the number returned lets callers attach
        // more to the marriage.
        const auto family = [&](RecordNo husband, RecordNo wife, int year,
                                std::initializer_list<RecordNo> children) {
            const RecordNo marriage = Rec_NewMrg(*file);
            Rec_AddMarriage(*file, husband, marriage, true);
            Rec_AddMarriage(*file, wife, marriage, false);
            Mrg_SetFactDate(*file, marriage, MRG_DATE_0, DateSet(year, 5, 6, DatePlain));
            Mrg_SetFactLine(*file, marriage, MRG_LINE_0, u"Voss, Norway");
            for (const RecordNo child : children) Rec_AddChild(*file, child, {marriage});
            return marriage;
        };
        const RecordNo adam = person(u"Adam Paul Berg", SexMale, 1850, 1920, u"Boston, Massachusetts"),
                       berta = person(u"Berta Dahl", SexFemale, 1852, 1880, u"Oslo, Norway"),
                       clara = person(u"Clara Eng", SexFemale, 1860, 1930, u"Boston, Massachusetts"),
                       dag = person(u"Dag Berg", SexMale, 1875, 1950, u"Bergen, Norway"),
                       eva = person(u"Eva Berg", SexFemale, 1885, 1960, u"Cambridge, Massachusetts"),
                       finn = person(u"Finn Berg", SexMale, 1900, 0, u"Boston, Massachusetts"),
                       gerd = person(u"Gerd Holm", SexFemale, 1876, 1970, u"Oslo, Norway"),
                       ida = person(u"Ida Berg", SexFemale, 1990, 0, u"Boston, Massachusetts"),
                       otto = person(u"Otto Berg", SexMale, 1820, 1890, u"Voss, Norway"),
                       olga = person(u"Olga Voll", SexFemale, 1825, 1899, u"Voss, Norway"),
                       ulf = person(u"Ulf Berg", SexMale, 1853, 1900, u"Voss, Norway"),
                       gus = person(u"Gus Lund", SexMale, 1880, 1940, u"Oslo, Norway"),
                       hanna = person(u"Hanna Lund", SexFemale, 1905, 1999, u"Oslo, Norway"),
                       kai = person(u"Kai Berg", SexMale, 1930, 0, u"Oslo, Norway"),
                       per = person(u"Per Voll", SexMale, 1790, 1860, u"Voss, Norway"),
                       sara = person(u"Sara Voll", SexFemale, 1792, 1870, u"Voss, Norway"),
                       nils = person(u"Nils Berg", SexMale, 1785, 1850, u"Voss, Norway"),
                       rut = person(u"Rut Moe", SexFemale, 1795, 1871, u"Voss, Norway"),
                       knut = person(u"Knut Voll", SexMale, 1760, 1820, u"Voss, Norway"),
                       liv = person(u"Liv Aas", SexFemale, 1765, 1830, u"Voss, Norway"),
                       odd = person(u"Odd Voll", SexMale, 1730, 1800, u"Voss, Norway"),
                       tone = person(u"Tone Vik", SexFemale, 1735, 1801, u"Voss, Norway");
        // Cousins married, both above and below him; and a child in each line was adopted.
        family(odd, tone, 1759, {knut});
        // Per and Sara are siblings. Per's adopted daughter Olga later marries Sara's son Otto, so
        // Knut and Liv stand in two lines above Adam.
        family(knut, liv, 1785, {per, sara});
        family(nils, sara, 1818, {otto});
        // The marriage is made without children because the helper links a child by the marriage
        // alone, while this link also carries the adopted parentage.
        Rec_AddChild(*file, olga, {family(per, rut, 1820, {}), {ParentageAdopted}, {ParentageAdopted}});
        family(otto, olga, 1849, {adam, ulf});
        const RecordNo wedding = family(adam, berta, 1874, {dag});
        const RecordNo second = family(adam, clara, 1884, {eva});
        family(gus, eva, 1904, {hanna});
        // Finn descends from Adam through Dag, Hanna through Eva, so their son Kai is reached from
        // Adam by two paths.
        family(finn, hanna, 1928, {kai});
        Rec_AddChild(*file, person(u"Mons Lie", SexMale, 1887, 1950, u"Oslo, Norway"),
                     {second, {ParentageAdopted}, {ParentageAdopted}});
        family(dag, gerd, 1899, {finn, ida});
        Ind_SetTitle(*file, adam, u"Dr.");
        Ind_SetName(*file, adam, IND_AKA, Name_SetText(u"Paul Hill"));
        Ind_SetRefNum(*file, adam, u"R7");
        // The same field as the 1850 date from the helper, but with an extra last argument and a
        // date of which just the year is given.
        Ind_SetFactDate(*file, adam, IND_DATE_0, DateSet(1851, 0, 0, DatePlain), 1);
        Ind_SetFactLine(*file, adam, IND_DEATH_CAUSE, u"Fever");
        Ind_SetFactLine(*file, adam, IND_STREET_1, u"Main St.");
        Ind_SetFactLine(*file, ida, IND_STREET_1, u"High St.");
        Note_Set(*file, IndRef(adam), u"He kept bees.");
        Note_Set(*file, MrgRef(wedding), u"It rained.");
        const RecordNo source =
            Cite_NewSourceWithFields(*file, {.title = u"Wills", .author = u"Abel", .comments = u"Torn"});
        // One citation points to a source record and the next has just a footnote, so both forms
        // occur. Each belongs to a date that was set above.
        Cite_Add(*file, IndRef(adam), IND_DATE_0, {.source = source, .text = u"the boy", .page = u"3"});
        Cite_Add(*file, MrgRef(wedding), MRG_DATE_0, {.footnote = u"Told by Olga."});
        // Has to come before Db_Close, as it writes to the open file.
        DBPrefsSetCurrentInd(*file, adam);
        Db_Close(file);
    }
};
