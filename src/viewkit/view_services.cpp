#include "viewkit/view_services.h"

ViewServices& View_Services() {
    static ViewServices services;
    return services;
}
