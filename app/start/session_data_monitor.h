#pragma once

// Knows what kind of start this is: the first one, one after an update, or any other. Sessions are not reported to
// anybody.
class SessionDataMonitor {
public:
    enum SessionType { FirstStart, AfterUpdate, Ordinary };

    // After the start, and whenever the device's network has changed.
    void TrySendInitialSessionData() {}
    void TrySendReachabilityUpdate() {}

    static SessionType getSessionType();

    // From now on a start of this version is an ordinary one.
    static void updateSessionType();
};
