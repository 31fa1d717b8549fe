#pragma once
#include "core/flow/fsm.h"
#include "story/cutscenes/base_timeline_behaviour.h"

// Somebody talks in a cutscene, or another menu wants an answer. The cutscene stands still at the clip's end until the
// player goes on; who goes on earlier leaps to that end.
//     {"start": 2, "length": 3, "DialogueBehaviour": {"Type": "START", "Animals": ["Zebra"], "LocalizationKey": "hello"}}
class DialogueBehaviour : public BaseTimelineBehaviour {
public:
    // A talk of one line, or the first, a further and the last line of a longer one. Then a menu, a tutorial, a button
    // that is pointed out, a visit to the journal, and the name of a chapter.
    ENGINE_INNER_ENUM(ConversationBehaviourType, STANDALONE, START, ADD, END, CUSTOM, TUTORIAL, HIGHLIGHT, USE_JOURNAL,
                      CHAPTER_BANNER)
    ConversationBehaviourType Type = ConversationBehaviourType::STANDALONE;

    // Who is in the dialogue box, in the order of its places.
    std::vector<std::string> Animals;

    // The line.
    std::string LocalizationKey;

    // The menu, the tutorial, the button or the number of the chapter.
    std::string PrefabName;

    // The cutscene has gone on after it.
    bool Skipped = false;

    // On the timeline, in seconds.
    double ClipEndTime() const { return ClipStart() + ClipLength(); }

    // Nothing that it has begun is left, so nobody can answer it any more. What the player does by himself is never over.
    bool IsOver() const;

    void Describe(Fields& fields) override;
    void OnPaused(double time, double frame) override;

protected:
    void StartClipAction() override;

private:
    void ChainConversation();
    void ChainLine();
    void ChainMenu();
    void ChainTutorial();
    void ChainHighlight();
    void ChainBanner();

    // The cutscene will wait at the clip's end.
    void RecordEndTime();
    bool _hasEndTime = false;

    template <class Step, class... Args> void Tell(Args&&... args);
    std::vector<std::weak_ptr<FSMBase>> _steps;
};

// Says another line each time, in turn. Cutscenes with the same SharedKey go on where the last one was.
class SharedDialogueBehaviour : public DialogueBehaviour {
public:
    std::string SharedKey;
    std::vector<std::string> LocalizationKeys;

    // The first line comes next.
    static void ResetKey(const std::string& sharedKey);
    void ResetKey() const { ResetKey(SharedKey); }

    void Describe(Fields& fields) override;
    void OnDestroyed() override;

protected:
    void StartClipAction() override;

private:
    void saveNextIndex();
};
