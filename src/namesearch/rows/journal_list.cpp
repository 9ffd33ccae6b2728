#include "namesearch/rows/journal_list.h"

#include <algorithm>

#include "platform/base/collections/str_hash.h"
#include "platform/base/text/locale.h"
#include "storage/file/streams.h"
#include "storage/pages/undo.h"
#include "texts/undo.h"

namespace {

int CompareTexts(const std::u16string& a, const std::u16string& b) {
    return Locale_StringCompare(a, b, IgnoreCase);
}

int Compare(const TodoItem& a, const TodoItem& b, int code) {
    switch (code) {
        case SortByCategory: return CompareTexts(a.category, b.category);
        case SortByDate: return DateCompare(a.date, b.date);
        case SortByText: return CompareTexts(a.text, b.text);
        case SortByStars: return b.priority - a.priority;
        default: return 0;
    }
}

void Sort(std::vector<TodoItem>& items, std::uint32_t value) {
    std::vector<int> codes = NsSort_Codes(value ? value : NsUsualJournalSort);
    codes.push_back(SortByText);
    std::ranges::stable_sort(items, [&](const TodoItem& a, const TodoItem& b) {
        for (const int code : codes)
            if (const int order = Compare(a, b, code)) return order < 0;
        return false;
    });
}

}  // namespace

std::vector<TodoItem> NsJournal_List(const FamilyFile& file, const NsOptions& options) {
    StrHash categories;
    if (options.categories)
        for (const std::u16string& category : *options.categories) categories.Add(category);
    const JournalReader journal(file);
    std::vector<TodoItem> items;
    int index = 0;
    for (const TODOREC& record : journal.Records()) {
        ++index;
        const int type = record.Type();
        const bool is_listed = type == TodoOwn || type == TodoAskRelatives || type == TodoNoteSources;
        if (!is_listed || !options.Shows(record.Flag(TODO_DONE))) continue;
        const auto text = [&](FIELDCODE code) {
            return Db_ReadDamaged([&] { return journal.GetText(record, code); });
        };
        const TodoItem item{index,
                            text(TODO_NOTE1),
                            text(TODO_CATEGORY),
                            Rpx_IsDateValid(record.Date()) ? record.Date() : DateEmpty,
                            std::min(record.Stars(), ToDoMostStars),
                            record.Flag(TODO_DONE)};
        if (type != TodoOwn || !options.categories || categories.Find(item.category) != StrHash::None)
            items.push_back(item);
    }
    Sort(items, options.journal_sort);
    return items;
}

int NsJournal_Store(FamilyFile& file, const TodoItem& item) {
    Journal journal(file);
    const UndoAction action(file, item.index ? Undo::EditTodo : Undo::NewTodo);
    const int index = item.index ? item.index : journal.Add(TodoOwn);
    if (!index) return 0;
    journal.SetText(index, TODO_NOTE1, item.text);
    journal.SetText(index, TODO_CATEGORY, item.category);
    journal.SetDate(index, item.date);
    journal.SetStars(index, item.priority);
    return index;
}

void NsJournal_SetDone(FamilyFile& file, int index, bool done) {
    const UndoAction action(file, Undo::TodoDone);
    Journal(file).SetFlag(index, TODO_DONE, done);
}

void NsJournal_Delete(FamilyFile& file, int index) {
    const UndoAction action(file, Undo::DeleteTodo);
    Journal(file).Delete(index);
}
