#pragma once
#include "gs/data/value.h"
#include <memory>
#include <vector>

class RedeemableItem;
struct Mail;
enum class MailCategory : int;

// The mail that this device keeps, in its stored form (app/player/mail.h). Give what was in a mail in the frame in which
// you remove it, and note what a reward was for in the frame in which it becomes a mail. Then nothing is lost or paid
// twice, whenever the app is killed.
namespace DeviceState {
std::vector<gs::data::Dictionary> GetAllMail();

// None when the mail isn't there.
gs::data::Dictionary GetMailById(std::string_view mailId);

void AddMail(std::string_view mailId, const Mail& value);
void RemoveMail(std::string_view mailId);
int GetMailCount();

// Call it once the client has started. It makes up for what didn't reach the disk.
void SettleMail();

// One letter can lie on two devices of a player, whose state remembers the last hundred that have paid.
bool HasPaid(std::string_view mailId);
void NotePaid(const Mail& mail);

// Puts letters back that have paid only in a state of the player that is given up for another one.
void ReturnMail(const gs::data::Dictionary& givenUp, const gs::data::Dictionary& kept);

// Puts rewards that the player hasn't collected into the inbox. All of one type and category become one mail.
void AddRewardsToMail(MailCategory category, const std::vector<std::shared_ptr<RedeemableItem>>& redeemableItems);
}
