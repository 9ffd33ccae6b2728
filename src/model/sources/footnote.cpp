/*
 * Turns a citation and its master source into one printed sentence: the source's medium picks a
 * group, and the group settles quotes, commas, parentheses and the final stop.
 * SrcFmt_BuildCitation tries the bare title if asked for, then the citation's own footnote, and
 * otherwise lets a Builder join author, title, publication, page and text in that order. Title,
 * publication and page are told whether anything follows, so that they can write the right
 * separator or ending. A Builder appends to one string and is good for a single call of Build or
 * TitleOnly.
 */
#include "model/sources/footnote.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "texts/labels.h"
#include "texts/model.h"
#include "texts/shared.h"

namespace {

enum class Group {
    Standard,  // Author, Title (publication), page.
    Plain,     // Author, Title, publication, page.
    Quoted,    // Author, "Title," publication, page.
    Article,   // Author, "Title," Publication: page.
    Worded,    // Author, Title (publication), "letter," page.
};

// Kinds of media by their names.
struct Medium {
    // Numbers of text resources, as is `word`, which a Worded footnote prints in quotes and the
    // other groups don't read.
    int text;
    Group group = Group::Standard;
    int word = 0;
    bool open_word = false;  // no full stop closes the word
};
constexpr Medium media[] = {{Text::UsualMedium},
                            {Text::BookArticleMedium},
                            {Text::LastMedium},
                            {Text::CensusMedium},
                            {Text::ChurchRecordMedium, Group::Worded, Text::ChurchRecordWord},
                            {Text::Electronic, Group::Worded, Text::ElectronicWord},
                            {Text::FamilyBibleMedium, Group::Plain},
                            {Text::FilmMedium},
                            {Text::GovernmentRecordMedium},
                            {Text::MapMedium},
                            {Text::MagazineArticleMedium, Group::Article},
                            {Text::ManuscriptMedium, Group::Quoted},
                            {Text::InterviewMedium, Group::Worded, Text::InterviewWord},
                            {Text::NewspaperArticleMedium, Group::Quoted},
                            {Text::MicrofilmMedium},
                            {Text::LetterMedium, Group::Worded, Text::LetterWord, true},
                            {Text::OfficialDocumentMedium, Group::Plain},
                            {Text::PhotographMedium, Group::Plain},
                            {Text::TombstoneMedium, Group::Plain},
                            {Text::Other, Group::Plain},
                            {Text::FirstMedium, Group::Plain},
                            {Text::VideoMedium}};
// The place of Text::Other in `media`, counted from 0. It must move along when rows are put in or
// taken out above that one.
constexpr std::size_t other_medium = 19;

// The names are loaded at the first call and kept, in the order of `media`, so that a name's place
// is also its row. Case doesn't matter. An empty or unknown name gets the row of Text::Other and
// so plain punctuation.
const Medium& MediumOf(std::u16string_view name) {
    static const auto names = [] {
        std::array<std::u16string, std::size(media)> all;
        std::ranges::transform(media, all.begin(), [](const Medium& m) {
            return String_Load(static_cast<std::uint32_t>(m.text));
        });
        return all;
    }();
    const auto found = std::ranges::find_if(names, [name](const std::u16string& known) {
        return Locale_StringCompare(known, name, IgnoreCase) == 0;
    });
    return media[name.empty() || found == names.end() ? other_medium
                                                      : static_cast<std::size_t>(found - names.begin())];
}

bool ShowsHiddenText() { return Ini_GetBool(Label(Name::ProgramSection), "SourceNoHiddenSources", true); }

// The stop goes inside a closing quotation mark: he said "yes" becomes he said "yes." with the
// quote last. Text that already ends in a stop, question or exclamation mark stays as it is.
// `text` mustn't be empty, or `last` would wrap around.
void CloseSentence(std::u16string& text) {
    const bool quoted = text.size() > 1 && text.back() == u'"';
    const std::size_t last = text.size() - 1 - quoted;
    if (std::u16string_view(u".?!").find(text[last]) == std::u16string_view::npos)
        text.insert(last + 1, 1, u'.');
}

class Builder {
  public:
    // Source and citation are held by reference and must outlive the builder. Markers are dropped
    // for every form but FootnoteEmphasis, so the other code can add them without asking.
    Builder(const MasterSource& source, const Citation& citation, FootnoteForm form,
            const FootnoteMarkers& markers)
        : source_(source),
          page_(citation.page),
          medium_(MediumOf(source.medium)),
          markers_(form == FootnoteEmphasis ? markers : FootnoteMarkers{}) {
        // A Worded medium always has its word to print, so it never counts as saying nothing. For
        // the rest, the citation's text can stand in for an otherwise empty footnote, if the
        // setting allows.
        const bool says_nothing = source.author.empty() && source.title.empty() &&
                                  source.publication.empty() && page_.empty() &&
                                  medium_.group != Group::Worded;
        if (citation.shows_text || (says_nothing && ShowsHiddenText())) text_ = citation.text;
    }

    std::u16string Build() {
        // Worked out from the end backwards: each flag says whether something comes at or after
        // that part. A Standard source with author A, title T, publication P and page 5 gives "A,
        // T (P), 5."; an Article gives A, "T," P: 5.
        const bool more_than_page = !text_.empty();
        const bool page = !page_.empty() || medium_.group == Group::Worded || more_than_page;
        const bool publication = !source_.publication.empty() || page;
        if (!source_.author.empty())
            out_ += source_.author + (publication || !source_.title.empty() ? u", " : u"");
        if (!source_.title.empty()) Title(publication);
        if (!source_.publication.empty()) Publication(page);
        Page(more_than_page);
        if (!text_.empty()) {
            out_ += text_;
            CloseSentence(out_);
        }
        return out_;
    }

    std::u16string TitleOnly() {
        // Title(false) would put a full stop inside the quotes, which a title standing alone
        // doesn't get.
        if (IsQuoted()) return u"\"" + source_.title + u"\"";
        Title(false);
        return out_;
    }

  private:
    bool IsQuoted() const { return medium_.group == Group::Quoted || medium_.group == Group::Article; }

    void Title(bool more) {
        if (IsQuoted())
            out_ += u"\"" + source_.title + (more ? u",\" " : u".\"");
        else if (medium_.group == Group::Plain)
            out_ += source_.title + (more ? u", " : u"");
        else
            out_ += markers_.start + source_.title + markers_.end + (more ? u", " : u"");
    }
    void Publication(bool more) {
        const std::u16string& text = source_.publication;
        switch (medium_.group) {
            case Group::Plain: out_ += text + (more ? u", " : u""); break;
            case Group::Article: out_ += markers_.start + text + markers_.end + (more ? u": " : u"."); break;
            case Group::Quoted: out_ += text + (more ? u", " : u"."); break;
            default:
                // The title's comma goes behind the parenthesis.
                if (out_.ends_with(u", ")) out_.resize(out_.size() - 2);
                // Without author and title the sentence begins with the parenthesis, so no space
                // goes before it.
                out_ += (out_.empty() ? u"(" : u" (") + text + u")" + (more ? u", " : u"");
        }
    }
    void Page(bool more) {
        if (medium_.group == Group::Worded) {
            // The word closes the sentence if neither page nor text follows: with a stop inside
            // the quotes, or without one for an open word. Otherwise it takes a comma there.
            const bool ends = page_.empty() && !more;
            out_ += u"\"" + String_Load(static_cast<std::uint32_t>(medium_.word));
            out_ += !ends ? u",\"" : medium_.open_word ? u"\"" : u".\"";
            if (!page_.empty())
                out_ += u" " + page_ + (more ? u", " : u".");
            else if (more)
                out_ += u" ";
        } else if (IsQuoted()) {
            // Without a page nothing is left to do: the title or publication before it has already
            // written its stop or separator.
            if (!page_.empty()) out_ += page_ + (more ? u", " : u".");
        } else {
            out_ += page_;
            // Closing waits until the page is in, so that a page like "5." doesn't get a second
            // stop. If text follows, Build closes the sentence after it instead.
            if (!out_.empty() && !more) CloseSentence(out_);
            if (!page_.empty() && more) out_ += u", ";
        }
    }

    const MasterSource& source_;
    const std::u16string& page_;
    const Medium& medium_;
    const FootnoteMarkers markers_;
    std::u16string text_, out_;
};

}  // namespace

std::u16string SrcFmt_BuildCitation(const MasterSource& source, const Citation& citation, FootnoteForm form,
                                    const FootnoteMarkers& markers) {
    Builder builder(source, citation, form, markers);
    // Comes before the citation's own footnote, which would otherwise replace the title. A source
    // without a title falls through to the full sentence.
    if (form == FootnoteTitleOnly && !source.title.empty()) return builder.TitleOnly();
    if (!citation.footnote.empty()) return citation.footnote;
    const std::u16string text = builder.Build();
    return text.substr(0, Text_CharacterStart(text, FootnoteMaxLength));
}

std::u16string SrcFmt_BuildCitation(const FamilyFile& file, const Citation& citation, FootnoteForm form,
                                    const FootnoteMarkers& markers) {
    return SrcFmt_BuildCitation(Cite_ReadSource(file, citation.source), citation, form, markers);
}

bool SrcFmt_Fits(const MasterSource& source, const Citation& citation) {
    // Built without markers and without regard to the citation's own footnote. Exactly
    // FootnoteMaxLength characters still fit.
    return Builder(source, citation, FootnotePlain, {}).Build().size() <= FootnoteMaxLength;
}
