/*
 * Waits for a friend's picture and puts it on a sprite or, without one, on an image. Init shows a
 * loaded picture at once; otherwise it registers with the friend's loader, whose event leads to
 * Show.
 */
#include "ui/profile_picture.h"
#include "app/player/picture_loader.h"
#include "engine/render/picture.h"
#include "engine/ui/image.h"

static const Register<ProfilePicture> registered("ProfilePicture");

void ProfilePicture::Init(SocialFriend contact) {
    // Before _friend is replaced, because the loader to unregister from is reached through the old
    // friend.
    StopWaiting();
    _friend = std::move(contact);
    _renderer = Object().Find<engine::Sprite>();
    _image = Object().Find<engine::Image>();
    auto& loader = _friend.ImageLoader;
    if (!loader) return;
    if (loader->LoadedObject()) return Show();
    loader->LoadCompletedEvent.Register(this, &ProfilePicture::SuccessLoadImage);
    loader->LoadObject();
}

// What counts is whether the picture is there.
void ProfilePicture::SuccessLoadImage(bool, ILoader*) {
    StopWaiting();
    if (_friend.ImageLoader->LoadedObject()) Show();
}
void ProfilePicture::StopWaiting() {
    if (_friend.ImageLoader)
        _friend.ImageLoader->LoadCompletedEvent.UnRegister(this, &ProfilePicture::SuccessLoadImage);
}

// Needs a loaded texture: both callers check that first, as its size is read without a test.
void ProfilePicture::Show() {
    auto texture = _friend.ImageLoader->LoadedObject();
    engine::Rect whole{0, 0, float(texture->Width()), float(texture->Height())};
    auto picture = engine::Picture::From(texture, whole, {0, 0});
    if (_renderer)
        _renderer->SetImage(picture);
    else if (_image)
        _image->SetPicture(picture);
}
