// The links of a DOS-era file: chains of families and siblings, and the records that belong to somebody.

#include "exchange/oldformats/dos_read.h"
#include "platform/base/errors/error.h"

namespace {

void Require(bool sound) {
    if (!sound) Error(ErrorOldFileLinks);
}

// From the person on, through the younger siblings.
std::vector<OldNumber> Siblings(const OldFile& old, OldNumber person) {
    // The chain comes from the file and may run in a circle. The list of people has an unused
    // entry 0, so among three people a fourth entry is the most that fits before the test raises
    // the error.
    std::vector<OldNumber> siblings;
    for (; person; person = old.people[person].next_sibling) {
        Require(siblings.size() < old.people.size());
        siblings.push_back(person);
    }
    return siblings;
}

// Each record belongs to one owner, who expects a kind of it.
class Claims {
  public:
    // The marks are sized once, so no record may be added while claims are made.
    explicit Claims(OldFile& old) : old_(old), claimed_(old.records.size()) {}

    // Number 0 means nothing to own and may be asked for any number of times. A record still
    // Undefined takes the expected kind; extensions arrive like that, since the reader sets no
    // kind for them.
    const OldRec& Claim(OldNumber number, OldRec::Kind kind) {
        OldRec& record = old_.records[number];
        if (!number) return record;
        Require(!claimed_[number] && (record.kind == kind || record.kind == OldRec::Undefined));
        claimed_[number] = true;
        record.kind = kind;
        return record;
    }
    void ClaimTexts(std::initializer_list<OldNumber> numbers) {
        for (const OldNumber number : numbers) Claim(number, OldRec::Text);
    }

  private:
    OldFile& old_;
    std::vector<bool> claimed_;
};

// An eldest child whom the family doesn't name becomes its first, or else loses it with all who follow.
void SettleEldestChildren(OldFile& old) {
    std::vector<bool> is_younger(old.people.size());
    // Whoever is nobody's next sibling is the eldest of a chain.
    for (const OldInd& person : old.people) is_younger[person.next_sibling] = true;
    for (OldNumber n = 1; n < old.people.size(); ++n) {
        if (is_younger[n] || !old.people[n].parents) continue;
        OldRec& family = old.records[old.people[n].parents];
        Require(family.kind == OldRec::Family || family.kind == OldRec::Undefined);
        family.kind = OldRec::Family;
        // If family 7 names no child and both 3 and 5 are eldest ones with parents 7, then 3
        // becomes its first child, and 5 is cut off with all siblings behind.
        if (!family.first_child) family.first_child = n;
        if (family.first_child == n) continue;
        // Siblings returns a finished list, so the links can be cleared on the way.
        for (const OldNumber sibling : Siblings(old, n))
            old.people[sibling].parents = old.people[sibling].next_sibling = 0;
    }
}

}  // namespace

std::vector<OldNumber> OldFile_Children(const OldFile& old, OldNumber family) {
    return Siblings(old, old.records[family].first_child);
}

std::vector<OldNumber> OldFile_Families(const OldFile& old, OldNumber person) {
    constexpr int male = 1, female = 2;
    const int sex = old.people[person].sex;
    std::vector<OldNumber> families;
    // A family sits in two chains, one for each partner, and the person's role in it tells which
    // link to follow.
    for (OldNumber n = old.people[person].first_family; n;) {
        const OldRec& family = old.records[n];
        const bool is_husband = family.husband == person;
        // An unknown sex fits both roles, even in turn. A family that names the person in neither
        // role raises the error, as does a circle.
        Require(families.size() < old.records.size() &&
                (is_husband ? sex != female : family.wife == person && sex != male));
        families.push_back(n);
        n = is_husband ? family.husbands_next : family.wifes_next;
    }
    return families;
}

// Must run before the links are followed elsewhere. Families are settled before the people claim
// their records, so that nobody can claim an Undefined one that is really a family.
void OldFile_CheckLinks(OldFile& old) {
    Claims claims(old);
    for (std::size_t n = 1; n < old.records.size(); ++n) {
        const OldRec& family = old.records[n];
        if (family.kind != OldRec::Family) continue;
        Require(!family.husband || family.husband != family.wife);
        Require(!family.first_child || old.people[family.first_child].parents == n);
        claims.ClaimTexts({family.marriage.place, family.marriage.source});
    }
    SettleEldestChildren(old);
    for (OldNumber n = 1; n < old.people.size(); ++n) {
        const OldInd& person = old.people[n];
        // Called for its checks alone; the result isn't needed.
        OldFile_Families(old, n);
        // Starting from the first child only avoids walking the same chain again for each sibling.
        if (old.records[person.parents].first_child == n) Siblings(old, n);
        const OldRec& more = claims.Claim(person.extension, OldRec::Extension);
        for (const OldNumber text : claims.Claim(more.details, OldRec::Details).text_facts)
            claims.ClaimTexts({text});
        claims.Claim(more.events, OldRec::Events);
        claims.ClaimTexts({more.birth_source, more.death_source, more.facts[0].place, more.facts[0].source,
                           more.facts[1].place, more.facts[1].source, person.birth.place,
                           person.death.place});
    }
}
