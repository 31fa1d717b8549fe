#pragma once

// What is new to the player and can wait: a lesson about a button, a page in the journal, an event that has begun. Each
// time that the player comes back to the world, one of them is told, as soon as all is quiet. When something else has
// opened by itself before, such as a present, a story or a chest, that was enough. The rest waits for the next time.
//     static const Novelty page(Novelty::Page, &ExplainPage);
struct Novelty {
    // The first of these that has something to tell comes first.
    enum Order { Event, Page, Petting, Building };

    // Answers whether there was anything to tell. It is asked again at each return, so it must know what it has told.
    using Tell = bool (*)();
    Novelty(Order order, Tell tell);

    // Whether nothing has opened since the player came back. A step that can wait for the next time looks here.
    static bool HasRoom();

    // For the flow: the player comes back to the world, and each frame there.
    static void BeginReturn();
    static void Update();

    Order order;
    Tell tell;
    const Novelty* next;
    inline static const Novelty* first = nullptr;
};
