/*
 * Makes NotificationService the default behind INotificationService.
 */
#include "services/notification_service.h"
#include "services/service_factory.h"

static const DefaultService<INotificationService, NotificationService> usual;
