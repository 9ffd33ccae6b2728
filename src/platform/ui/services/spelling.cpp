// Lexicons, and the words of a text that they don't know.

#include "platform/ui/services/spelling.h"

#include <QFileInfo>
#include <QLocale>
#include <QRegularExpression>
#include <QSet>
#include <QStandardPaths>
#include <QStringDecoder>
#include <QStringEncoder>
#include <algorithm>
#include <hunspell/hunspell.hxx>
#include <memory>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"

namespace {

constexpr char kLexiconsValue[] = "MainLexFiles";

QString ToQt(std::u16string_view text) { return QStringView(text.data(), std::ssize(text)).toString(); }

// As lexicons write it: composed letters, straight apostrophes.
QString Plain(const QString& word) {
    // Listed words, known names and words to check all pass through here, so that they can be
    // compared.
    return word.normalized(QString::NormalizationForm_C).replace(u'’', u'\'');
}

// One Hunspell dictionary. It works in a character set of its own, so words are converted on the
// way in and suggestions on the way out.
class Dictionary {
  public:
    explicit Dictionary(const std::string& path)
        : hunspell_((path + ".aff").c_str(), (path + ".dic").c_str()) {}

    bool Knows(const QString& word) {
        // A word that the character set can't hold counts as unknown.
        const std::optional<std::string> bytes = Encoded(word);
        return bytes && hunspell_.spell(*bytes);
    }
    QStringList Suggest(const QString& word) {
        QStringList words;
        if (const std::optional<std::string> bytes = Encoded(word))
            for (const std::string& other : hunspell_.suggest(*bytes))
                words +=
                    QStringDecoder(hunspell_.get_dict_encoding().c_str())(QByteArray::fromStdString(other));
        return words;
    }

  private:
    // None when the dictionary's character set lacks a letter.
    std::optional<std::string> Encoded(const QString& word) const {
        QStringEncoder encoder(hunspell_.get_dict_encoding().c_str());
        if (!encoder.isValid()) return {};
        // The type matters: the encoder converts only when its result becomes a QByteArray, and
        // with `auto` hasError would be asked before any conversion.
        const QByteArray bytes = encoder(word);
        return encoder.hasError() ? std::nullopt : std::optional(bytes.toStdString());
    }

    Hunspell hunspell_;
};

// Kept apart from Lexicons, so the names outlast a reset of those.
QSet<QString> known_names;  // case folded

struct Lexicons {
    std::vector<std::unique_ptr<Dictionary>> dictionaries;
    QSet<QString> words;  // case folded

    bool AddDictionary(const QString& name) {
        const QString file = name + ".dic";
        const QString found =
            QFileInfo(name).isAbsolute()
                ? file
                : QStandardPaths::locate(QStandardPaths::GenericDataLocation, "hunspell/" + file);
        // False tells the caller to try the name as a plain list of words.
        if (!QFileInfo::exists(found)) return false;
        // The ending comes off, because Dictionary adds .aff and .dic itself.
        dictionaries.push_back(std::make_unique<Dictionary>(found.chopped(4).toStdString()));
        return true;
    }
    void AddWords(const std::string& path) {
        // One word to a line. A file that can't be read adds no words.
        for (const QString& line : QString::fromStdString(File_ReadAll(path).value_or("")).split(u'\n'))
            words += Plain(line.trimmed()).toCaseFolded();
    }
    bool Knows(const QString& word) const {
        const QString folded = word.toCaseFolded();
        const auto is_listed = [&](const QString& one) {
            return words.contains(one) || known_names.contains(one);
        };
        // Lists ignore case, while dictionaries get the word as it is written and judge its
        // capitals themselves. "Miller's" is known when "miller" is listed; Plain has already made
        // the apostrophe straight.
        return is_listed(folded) || (folded.endsWith(u"'s") && is_listed(folded.chopped(2))) ||
               std::ranges::any_of(dictionaries, [&](const auto& one) { return one->Knows(word); });
    }
};

std::string own_words_file;
std::string registry_key;
// Read at the first need. A reset has everything read again and ends references from TheLexicons.
std::optional<Lexicons> read_lexicons;

Lexicons& TheLexicons() {
    if (read_lexicons) return *read_lexicons;
    Lexicons& all = read_lexicons.emplace();
    for (const QString& name :
         QString::fromStdString(SpellEng_GetMainLexFiles()).split(u',', Qt::SkipEmptyParts))
        if (!all.AddDictionary(name.trimmed())) all.AddWords(name.trimmed().toStdString());
    // Lists alone would leave nearly every word unknown, so the system's language and then
    // American English stand in for a missing dictionary.
    if (all.dictionaries.empty() && !all.AddDictionary(QLocale::system().name())) all.AddDictionary("en_US");
    all.AddWords(own_words_file);
    return all;
}

bool IsOn(const char* option) {
    return Registry_GetNumber(RegistryRoot::CurrentUser, registry_key, option).value_or(0) != 0;
}

}  // namespace

// Lexicons that were read before keep the words of the former file until the next reset.
void SpellEng_SetIniFile(const std::string& path) { own_words_file = File_Split(path).folder + "words.txt"; }
void SpellEng_Initialize() { read_lexicons.reset(); }
void SpellEng_SetRegTreeName(const std::string& key) { registry_key = key; }

void SpellEng_SetMainLexFiles(const std::string& list) {
    Registry_SetText(RegistryRoot::CurrentUser, registry_key, kLexiconsValue, list);
    read_lexicons.reset();
}

std::string SpellEng_GetMainLexFiles() {
    return Registry_GetText(RegistryRoot::CurrentUser, registry_key, kLexiconsValue).value_or("");
}

void SpellEng_SetKnownNames(const std::vector<std::u16string>& names) {
    known_names.clear();
    for (const std::u16string& name : names) known_names += Plain(ToQt(name)).toCaseFolded();
}

bool SpellEng_HasDictionary() { return !TheLexicons().dictionaries.empty(); }

// Gives the first unknown word at or after `from`, as positions in `text`; none when all are known
// or there is no dictionary.
std::optional<TextRange> SpellEng_CheckBlock(std::u16string_view text, int from) {
    // An address, or else a word.
    static const QRegularExpression token(
        R"((?:https?://|www\.|[\w.+-]{1,64}@)\S+|([\pL\pM\pN]+(?:['’][\pL\pM]+)*))");
    static const QRegularExpression letter(R"(\pL)"), digit(R"(\pN)");
    if (!SpellEng_HasDictionary()) return {};
    const bool skips_capitals = IsOn(SpellIgnoreAllCaps), skips_digits = IsOn(SpellIgnoreDigits);
    QString searched = ToQt(text);
    if (!searched.isValidUtf16())  // half a character would keep everything from matching
        std::replace_if(
            searched.begin(), searched.end(), [](QChar c) { return c.isSurrogate(); }, u' ');
    for (const QRegularExpressionMatch& match : token.globalMatch(searched, from)) {
        // An address matches without the group, so its word is empty and fails the test for a
        // letter below.
        const QString word = Plain(match.captured(1));
        // "1999" has no letter and is passed over, as is "USA" when capitals are ignored. Scripts
        // without capitals equal their upper form, so that option passes them over too.
        if (!word.contains(letter) || (skips_digits && word.contains(digit)) ||
            (skips_capitals && word == word.toUpper()) || TheLexicons().Knows(word))
            continue;
        // Taken from the match and not from `word`, whose length may have changed in Plain.
        return TextRange{static_cast<int>(match.capturedStart()), static_cast<int>(match.capturedEnd())};
    }
    return {};
}

std::vector<std::u16string> SpellEng_Suggest(std::u16string_view word) {
    QStringList all;
    for (const auto& dictionary : TheLexicons().dictionaries) all += dictionary->Suggest(Plain(ToQt(word)));
    // Several dictionaries may suggest the same word; the first stays in its place.
    all.removeDuplicates();
    std::vector<std::u16string> words;
    for (const QString& one : all) words.push_back(one.toStdU16String());
    return words;
}

void SpellEng_AddWord(std::u16string_view word) {
    const QString plain = Plain(ToQt(word));
    const std::optional<std::string> before = File_ReadAll(own_words_file);
    if (!before && File_Exists(own_words_file)) Error(ErrorCantCreate);  // or one word would replace them all
    SafeFile file(own_words_file);
    // The file is written anew as a whole. A missing last line end is added, or "foo" and a new
    // "bar" would become "foobar".
    if (before && !before->empty()) file.Write(before->ends_with('\n') ? *before : *before + '\n');
    file.Write(plain.toStdString() + '\n');
    file.Commit();
    // Also added in memory, so that the word is known at once without a reset.
    TheLexicons().words += plain.toCaseFolded();
}
