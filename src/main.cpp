/*
 * Ends at once when Drawing_IsDone has dealt with the arguments, else runs the batch commands or
 * the application.
 */
#include <string_view>

#include "platform/ui/images/drawing_process.h"
#include "rpx/batch_commands.h"
#include "shell/start/startup.h"

int main(int count, char** arguments) {
    if (Drawing_IsDone(count, arguments)) return 0;
    if (count > 1 && std::string_view(arguments[1]) == "--batch")
        return Rpx_Main({arguments + 2, arguments + count});
    return App_Main(count, arguments);
}
