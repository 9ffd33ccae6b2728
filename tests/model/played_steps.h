#pragma once
// Plays many steps on the same family file, for fixtures with an open file, and tells what each changes in
// it. Undo must give back the file as it was, and Redo the changed one. When the disk is full in the middle
// of a step, nothing of it may stay, and the step before must wait for room with its own Undo.

#include "model/file_changes.h"
#include "support/failing_reads.h"
#include "support/full_disk.h"

struct Step {
    std::string name;
    std::function<void()> take;
};
using Steps = std::vector<Step>;

template <class Fixture>
struct WithSteps : Fixture {
    std::string Play(const Steps& steps) {
        Undo_BeginAction(*this->file, 0);
        start = Everything(*this->file);
        std::string all;
        for (const Step& step : steps) {
            SCOPED_TRACE(step.name);
            const std::string changes = PlayOnce(step);
            if (!changes.empty()) {
                PlayOnABadDisk(step, changes);
                PlayOnAFullDisk(step, changes);
            }
            all += step.name + "\n" + changes;
            if (this->HasFailure()) break;
        }
        return all;
    }

  private:
    void Take(const Step& step) {
        const UndoAction action(*this->file, 0);
        step.take();
    }
    void ExpectFile(const std::string& expected, const char* when) {
        EXPECT_EQ(WhatChanged(expected, Everything(*this->file)), "") << when;
    }
    void ToggleBackAndForth(const std::string& before, const std::string& after) {
        for (const bool undo : {true, false}) {
            Undo_Toggle(*this->file);
            ExpectFile(undo ? before : after, undo ? "after Undo" : "after Redo");
        }
    }

    // Whoever pauses finds what he did, and what he took back, also when the program or the machine fails
    // then. Only whom he had chosen is forgotten.
    void ExpectAfterACrash(std::string expected) {
        Undo_Save(*this->file);
        const std::string common = "\ngroup " + std::to_string(GroupCommon) + ":";
        const std::size_t chosen = expected.find(common) + common.size();
        expected.erase(chosen, expected.find('\n', chosen) - chosen);
        this->AfterAKill([&] { ExpectFile(expected, "after a crash"); });
    }

    std::string PlayOnce(const Step& step) {
        Take(step);
        const std::string after = Everything(*this->file);
        Fixture::TearDown();  // the file is sound
        if (after == start) return "";
        ToggleBackAndForth(start, after);
        ExpectAfterACrash(after);
        Undo_Toggle(*this->file);
        ExpectAfterACrash(start);
        return WhatChanged(start, after);
    }

    // After a start nothing has been read yet. The disk fails somewhere in the middle, each time elsewhere.
    void PlayOnABadDisk(const Step& step, const std::string& changes) {
        this->Reopen();
        int code = 0;
        {
            const FailingReads disk(1 + ++age % 9);
            code = ErrorOf([&] { Take(step); });
        }
        if (code) {
            EXPECT_EQ(code, ErrorReadFault);
            this->file.reset();  // which closes the file
            this->file = Db_Open(this->path);
            ExpectFile(start, "after an error in the middle");
            Take(step);
        }
        EXPECT_EQ(WhatChanged(start, Everything(*this->file)), changes) << "with a sound disk again";
        Undo_Toggle(*this->file);
    }

    void SetChildAge() {
        const UndoAction action(*this->file, 17);
        DBPrefsSetChildAge(*this->file, ++age);
        Cache_MarkChanged(*this->file);
    }

    // The step before waits to be saved, or there is none.
    void PlayOnAFullDisk(const Step& step, const std::string& changes) {
        for (const bool has_one_before : {false, true}) {
            Db_Close(this->file);
            const std::uint64_t size = std::filesystem::file_size(this->path);
            this->file = Db_Open(this->path);
            if (has_one_before) SetChildAge();
            const std::string before = Everything(*this->file);
            int code = 0;
            {
                const FullDisk disk(size);
                code = ErrorOf([&] { Take(step); });
                if (code) {
                    ExpectFile(before, "after the error");
                    EXPECT_EQ(Undo_GetMenuItem(this->file.get()).enabled, has_one_before);
                    if (has_one_before) ToggleBackAndForth(start, before);
                }
            }
            EXPECT_EQ(code, has_one_before ? 530 : code);
            if (code) Take(step);
            EXPECT_EQ(WhatChanged(before, Everything(*this->file)), changes) << "with room again";
            Undo_Toggle(*this->file);
            start = before;
            ExpectFile(start, "after Undo");
        }
    }

    std::string start;
    int age = 20;
};
