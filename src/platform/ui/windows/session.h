#pragma once

// The system has told the program to end, as when it shuts down: no loop waits for the user any more, long
// jobs stop, and a question ends with ErrorCancelled in place of an answer that he never gave.
bool Session_IsEnding();
