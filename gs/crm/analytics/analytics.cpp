/*
 * Registers the analytics that does nothing under its service name.
 */
#include "gs/crm/analytics/analytics.h"

static const gs::di::Register<gs::analytics::NullAnalytics> registered("gs.analytics.NullAnalytics");
