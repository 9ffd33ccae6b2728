#include "exchange/gedcom/lines/cursor.h"

#include <algorithm>

#include "exchange/gedcom/lines/markup.h"
#include "platform/base/dates/date.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr int lines_between_steps = 1000;

bool Continues(GedTag tag) { return tag == GedCONC || tag == GedCONT; }

// "BIRT, DEAT" -> "Birth, Death"
std::u16string NamesOfTags(std::u16string_view tags) {
    std::u16string names;
    for (std::size_t at = 0, end; at < tags.size(); at = end + 1) {
        end = std::min(tags.find(u',', at), tags.size());
        const std::u16string word = String_Trim(tags.substr(at, end - at));
        const GedTag tag = Ged_TagByAnyText(ToUtf8(word));
        names += (names.empty() ? u"" : u", ") + (tag ? Ged_TagFactName(tag) : word);
    }
    return names;
}

}  // namespace

bool Ged_IsProgramsOwn(std::string_view tag) {
    constexpr std::string_view known[] = {"UID",   "EXID",  "RIN",   "CREA",          "_CREA",
                                          "SDATE", "_CHAN", "_HASH", "_LHASH",        "_SDATE",
                                          "_UPD",  "_NEW",  "_PREF", "_SOSADABOVILLE"};
    constexpr std::string_view forms[] = {"DEF", "TMPL", "TEMPL"};
    return std::ranges::find(known, tag) != std::end(known) ||
           (tag.starts_with('_') &&
            (tag.ends_with("ID") ||
             std::ranges::any_of(forms, [&](std::string_view form) { return tag.find(form) != tag.npos; })));
}

std::u16string Ged_DateWords(const FamilyFile* file, const std::u16string& date) {
    const bool may_say_more = date.find_first_of(u"(/-?_") != date.npos;  // "INT 1850 (on a stone)"
    const DateParse parsed = may_say_more ? DateParse() : DateFromString(file, date);
    return parsed.error || parsed.date == DateEmpty ? date : DateToString(file, parsed.date);
}

std::u16string Ged_OneLine(std::u16string text, std::u16string_view between) {
    constexpr std::u16string_view line_break = u"\r\n";
    std::ranges::replace(text, u'\t', u' ');
    if (text.find(line_break) == text.npos) return text;
    std::u16string line;
    for (std::size_t at = 0; (at = text.find_first_not_of(line_break, at)) != text.npos;) {
        const std::size_t end = text.find(line_break, at);
        if (!line.empty()) line += line.back() == u',' ? u" " : between;
        line.append(text, at, end - at);
        at = end;
    }
    return line;
}

void GedCursor::Begin(bool logging) {
    reader_.Rewind();
    logging_ = logging;
    end_ = false;
    line_ = {};
    tags_.fill(GedUnknown);
    Advance();
}

void GedCursor::Advance() {
    const int before = line_.level;
    const bool is_first = line_.number == 0;
    after_continued_ = Continues(tag_);
    if (!reader_.Next(line_)) {
        end_ = true;
        line_ = {};
        tag_ = GedUnknown;
        return;
    }
    if (line_.number % lines_between_steps == 0)
        WaitBox(static_cast<long long>(reader_.Position()), static_cast<long long>(reader_.Size()));
    if (line_.has_level || is_first) {
        tag_ = Ged_TagByAnyText(line_.tag);
    } else {  // a program has written a line break into a text
        line_.level = std::min(before + !after_continued_, GedHighestLevel);
        tag_ = GedCONT;
    }
    tags_[static_cast<std::size_t>(line_.level)] = tag_;
    jumped_ = line_.level > before + 1;
    if (tag_ == GedTRLR && line_.level == 0) end_ = true;
    if (logging_ && (!skipping_ || !line_.has_level)) Check();
}

void GedCursor::Check() {
    if (!line_.has_level) return Warn(GedWarnNoLevel);
    if (line_.tag.empty()) Warn(GedWarnNoTag);
    if (tag_ && !Ged_TagFlags(tag_) && !line_.value.empty()) Warn(GedWarnNoValue);
}

void GedCursor::Warn(GedWarning warning) { Warn(warning, line_, reader_.Text(line_.value)); }

void GedCursor::Warn(GedWarning warning, const GedLine& line, std::u16string_view value,
                     std::u16string_view alike) {
    if (logging_)
        log_.Warn({warning, line.number, line.tag, value, alike, !tolerates_ || !tolerates_(warning, line)});
}

std::u16string GedCursor::Fit(const GedLine& line, std::u16string text, std::size_t limit) {
    if (text.size() <= limit) return text;
    Warn(GedWarnTextCut, line, text);
    return String_Trim(text.substr(0, Text_CharacterStart(text, limit)));
}

std::u16string GedCursor::Decode(const GedLine& line, std::string_view bytes) {
    bool lossy = false;
    std::u16string text = reader_.Text(bytes, &lossy);
    if (lossy) Warn(GedWarnCharacters, line, text);
    return text;
}

std::u16string GedCursor::Value() { return Ged_OneLine(Decode(line_, line_.value), u" "); }

std::u16string GedCursor::ReadText(std::size_t limit) {
    const GedLine first = line_;
    std::u16string text;
    std::string bytes(line_.value);  // some programs break lines inside a character
    bool blank = line_.blank_end;
    for (Advance(); !end_ && line_.level == first.level + 1 && Continues(tag_); Advance()) {
        if (tag_ == GedCONT) {
            text += Decode(first, bytes) + u"\r\n";
            bytes.clear();
        } else if (blank) {
            bytes += ' ';  // they break them behind the blank after a word, too
        }
        bytes += line_.value;
        blank = line_.blank_end;
    }
    text += Decode(first, bytes);
    if (!is_own_) text = Ged_WithoutMarkup(std::move(text));
    return Fit(first, std::move(text), limit);
}

std::u16string GedCursor::ReadLine(std::size_t limit) { return Ged_OneLine(ReadText(limit), u" "); }

std::u16string GedCursor::Flat(bool with_names) {
    const int level = line_.level;
    skipping_ = true;
    std::u16string text = ReadLine();
    while (!end_ && line_.level > level) {
        text +=
            (text.empty() ? u"" : u", ") + (with_names && tag_ ? Ged_TagFactName(tag_) : ToUtf16(line_.tag));
        if (const std::u16string value = ReadLine(); !value.empty()) text += u" " + value;
    }
    skipping_ = false;
    if (logging_ && !end_) Check();
    return text;
}

std::u16string GedCursor::CollectText() {
    const int level = line_.level;
    std::u16string text;
    do {
        const std::u16string name = tag_ ? Ged_TagFactName(tag_) : ToUtf16(line_.tag);
        const bool names_tags = tag_ == GedEVEN || tag_ == GedROLE, is_date = tag_ == GedDATE;
        std::u16string value = ReadText();
        if (names_tags) value = NamesOfTags(value);
        if (is_date) value = Ged_DateWords(nullptr, value);
        if (!value.empty()) text += (text.empty() ? u"" : u"\r\n") + name + u": " + value;
    } while (!end_ && line_.level > level);
    return text;
}

void GedCursor::Skip() {
    const int level = line_.level;
    skipping_ = true;
    do {
        Advance();
    } while (!end_ && line_.level > level);
    skipping_ = false;
    if (logging_ && !end_) Check();
}

void GedCursor::LeaveOut(GedWarning warning) {
    if (!logging_) return Skip();
    if (warning == GedWarnUnexpected || warning == GedWarnUnknownRecord) {
        if (line_.tag == "OBJE")
            warning = GedWarnObject;
        else if (line_.tag == "MAP")
            warning = GedWarnCoordinates;
        else if (Ged_IsProgramsOwn(line_.tag) || (tag_ == GedTIME && line_.level == 3 && TagAt(1) == GedCHAN))
            warning = GedWarnProgramsOwn;
        else if (!tag_ && warning == GedWarnUnexpected)
            warning = GedWarnUnknownTag;
    }
    const GedLine line = line_;
    // Of these one is enough: each is different, and thousands would hide the other findings.
    const bool one_for_all = warning == GedWarnCoordinates || warning == GedWarnRepeatedType;
    Warn(warning, line, Flat(), one_for_all ? u"any" : u"");
}

void GedCursor::Pass() {
    if (!tag_) return LeaveOut();
    Inside([this](GedTag) { LeaveOut(); });
}

std::size_t Ged_FindWords(std::u16string_view text, std::u16string_view words, std::size_t from) {
    const std::u16string all = String_Convert(text, CharLower), sought = String_Convert(words, CharLower);
    const auto in_word = [&](std::size_t at) {
        return at < all.size() && Char_Type(all[at]) & (CharIsLetter | CharIsDigit);
    };
    if (sought.empty()) return from;
    for (std::size_t at = all.find(sought, from); at != all.npos; at = all.find(sought, at + 1))
        if (!(at && in_word(at - 1)) && !in_word(at + sought.size())) return at;
    return all.npos;
}

std::u16string Ged_BeyondWords(std::u16string_view address, std::u16string_view words) {
    std::u16string rest;
    for (std::size_t at = 0, end; at < address.size(); at = end + 1) {
        end = std::min(address.find_first_of(u",\r\n", at), address.size());
        const std::u16string part = String_Trim(address.substr(at, end - at));
        if (!Ged_HoldsWords(words, part)) rest += (rest.empty() ? u"" : u", ") + part;
    }
    return rest;
}
