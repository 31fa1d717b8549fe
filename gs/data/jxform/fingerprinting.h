#pragma once
#include "gs/data/fingerprint.h"
#include "gs/data/msgpack/input.h"

namespace gs::data::jxform {

// An input that computes the fingerprint of the bytes that are taken while it is switched on.
class FingerprintingInput {
public:
    virtual ~FingerprintingInput() = default;
    virtual void EnableFingerprinting(bool isOn) = 0;
    virtual std::int64_t GetFingerprintLong() = 0;
};

// Adds that to a StreamInput or a BufferInput. The bytes count late, all at once, so that taking them costs no more.
template <class Base> class Fingerprinting : public Base, public FingerprintingInput {
public:
    using Base::Base;
    void EnableFingerprinting(bool isOn) override {
        Count();
        _isOn = isOn;
    }
    std::int64_t GetFingerprintLong() override {
        Count();
        return _fingerprint.ToLong();
    }
    void SetPosition(std::int64_t position) override {
        Count();
        Base::SetPosition(position);
        _counted = this->_at;
    }

protected:
    const char* Fetch(std::size_t count) override {
        Count();
        // The bytes may move, also when there are too few of them.
        struct Follow {
            Fingerprinting& input;
            ~Follow() { input._counted = input._at; }
        } follow{*this};
        return Base::Fetch(count);
    }

private:
    // Counts what was taken since the last time.
    void Count() {
        if (_isOn) _fingerprint.PushBytes({_counted, std::size_t(this->_at - _counted)});
        _counted = this->_at;
    }

    Fingerprint _fingerprint;
    bool _isOn = true;

    // All bytes before this one have been counted, or don't count.
    const char* _counted = this->_at;
};
}
