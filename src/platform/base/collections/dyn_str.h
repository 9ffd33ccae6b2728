#pragma once
// A growing text of bytes, with printf's formats: paths, lines of logs and of files for other programs. What
// users read and type is std::u16string, formatted by Text_Format (texts.h).

#include <cstdarg>
#include <cstddef>
#include <span>
#include <string>
#include <string_view>

class DynStr {
  public:
    DynStr() = default;
    explicit DynStr(std::string_view text) : text_(text) {}

    const char* Text() const { return text_.c_str(); }
    std::size_t Length() const { return text_.size(); }
    operator const std::string&() const { return text_; }

    void Clear() { text_.clear(); }
    void Assign(std::string_view text) { text_ = text; }
    void Append(std::string_view text) { text_ += text; }
    void AppendChar(char c) { text_ += c; }
    DynStr Concat(std::string_view text) const { return DynStr(text_ + std::string(text)); }

    // In place of the content, however long it gets. Text() may be among the arguments.
    [[gnu::format(printf, 2, 3)]] void Format(const char* format, ...);
    [[gnu::format(printf, 2, 0)]] void FormatList(const char* format, std::va_list arguments);

    // For calls that fill a buffer: the text in room for at least `length` characters and a 0. After
    // UnlockBuffer the text ends at `length` or, without one, at its first 0.
    std::span<char> LockBuffer(std::size_t length);
    void UnlockBuffer(std::size_t length = std::string::npos);

  private:
    std::string text_;
};
