/*
 * Builds templates for classes from the members they register, and writes and reads their objects
 * as maps from member name to value. The builder lets a class describe itself once, settles the
 * options, drops ignored members and sorts the rest by name; the finished class template then
 * reaches into objects through the offsets kept with each member. Values pass through the template
 * of the member's own type, so nested objects and containers recurse. Classes that pack themselves
 * take the shorter way through IMessagePackableTemplate, which only deals with null and hands over
 * to the object.
 */
#include "gs/data/msgpack/reflection_templates.h"
#include "gs/data/descent.h"
#include "gs/data/format.h"
#include "gs/data/log.h"
#include "gs/data/msgpack/members.h"
#include "gs/data/text.h"
#include <algorithm>

namespace gs::data::msgpack {
namespace {
// A member with the template that writes and reads it.
class ReflectionMemberTemplate {
public:
    // _value is initialized from _member, not from the moved parameter, which relies on _member
    // being declared first.
    ReflectionMemberTemplate(Member member, TemplateRegistry& registry)
        : _member(std::move(member)),
          _value(_member.Override ? _member.Override : registry.Lookup(*_member.ValueType)) {}

    const std::string& Name() const { return _member.Name; }
    bool IsOptional() const { return _member.Option == MemberOption::OPTIONAL; }

    void Write(Packer& packer, const std::shared_ptr<void>& object) const {
        Value value = _member.Get(object);
        // Null is dealt with below, so the member's template is told that a value is required.
        if (!value.IsNull()) return _value->WriteUntyped(packer, value, true);
        if (_member.Option == MemberOption::NOTNULLABLE)
            throw MessagePackException(Name() + " cannot be null by [NotNullable]");
        packer.WriteNil();
    }
    void Read(Unpacker& unpacker, const std::shared_ptr<void>& object) const {
        // The present value goes along as the target, so that its template may fill a container or
        // nested object in place rather than replace it.
        Value present = _member.Get(object);
        Set(object, present, _value->ReadUntyped(unpacker, present, false));
    }
    void Convert(const Value& from, const std::shared_ptr<void>& object) const {
        Value present = _member.Get(object);
        Set(object, present, _value->FromObjectUntyped(from, present, false));
    }

private:
    void Set(const std::shared_ptr<void>& object, const Value& present, Value value) const {
        // What was filled in place is there already.
        if (value.IsSame(present)) return;
        // Other errors pass through unchanged; only a value of the wrong type is turned into a
        // MessagePackException, which Guard can then extend with the member's name.
        try {
            _member.Set(object, std::move(value));
        } catch (const InvalidCastError& error) {
            // The template is for other values than the member takes.
            throw MessagePackException(error.Message(), std::current_exception());
        }
    }

    Member _member;
    std::shared_ptr<const Template> _value;
};

class ReflectionClassTemplate : public Template {
public:
    // The members are sorted by name.
    ReflectionClassTemplate(const Type& type, std::vector<ReflectionMemberTemplate> members)
        : _type(type), _members(std::move(members)) {}

    void WriteUntyped(Packer& packer, const Value& value, bool required) const override {
        if (value.IsNull()) return WriteNull(packer, required, "attempted to write null");
        auto object = _type.Inside->Open(value);
        packer.WriteMapBegin(_members.size());
        for (auto& member : _members) {
            packer.WriteString(member.Name());
            member.Write(packer, object);
        }
        packer.WriteMapEnd();
    }

    Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const override {
        if (!required && unpacker.TrySkipNil()) return {};
        // A given object is filled and answered itself. Members that the document doesn't mention
        // keep what they had, or the defaults of a newly made object.
        Value target = _type.Inside->Make(to);
        auto object = _type.Inside->Open(target);
        for (std::size_t left = unpacker.ReadMapBegin(); left; --left) {
            // Each round must consume one key and one value. That is why the value of an unknown
            // key is skipped: otherwise it would be taken for the next key.
            auto* member = Find(unpacker.ReadText());
            if (!member)
                unpacker.Skip();
            else if (!member->IsOptional() || !unpacker.TryReadNil())
                Guard(*member, [&] { member->Read(unpacker, object); });
        }
        unpacker.ReadMapEnd();
        return target;
    }

    Value FromObjectUntyped(const Value& from, const Value& to, bool required) const override {
        if (!required && from.IsNull()) return {};
        Descent level;
        Dictionary source = SourceDictionary(from);
        Value target = _type.Inside->Make(to);
        auto object = _type.Inside->Open(target);
        for (auto [key, value] : source) {
            auto* member = Find(key);
            if (member && !(member->IsOptional() && value.IsNull()))
                Guard(*member, [&] { member->Convert(value, object); });
        }
        return target;
    }

private:
    // The binary search holds only as long as it compares with CompareKeys, as the sort in Build
    // does.
    const ReflectionMemberTemplate* Find(std::string_view name) const {
        auto found =
            std::lower_bound(_members.begin(), _members.end(), name, [](auto& member, std::string_view wanted) {
                return CompareKeys(member.Name(), wanted) < 0;
            });
        // The search stops at the first name that is not smaller, which may be a different one or
        // the end.
        return found != _members.end() && found->Name() == name ? &*found : nullptr;
    }

    // Says in which member a failure happened.
    template <class F> void Guard(const ReflectionMemberTemplate& member, F step) const {
        // In nested objects each level puts its own class and member in front, so the final
        // message reads as a path from the outermost class to the member that failed. The original
        // exception stays attached as the cause.
        try {
            step();
        } catch (const MessagePackException& error) {
            throw MessagePackException(Format("{0}.{1}: {2}", _type.Name(), member.Name(), error.Message()),
                                       std::current_exception());
        }
    }

    const Type& _type;
    const std::vector<ReflectionMemberTemplate> _members;
};

class ReflectionTemplateBuilder : public TemplateBuilder {
public:
    explicit ReflectionTemplateBuilder(TemplateRegistry& registry) : _registry(registry) {}

    bool MatchType(const Type& type) const override {
        // Interfaces and abstract classes match too, although nothing can be built for them, so
        // that MembersOf refuses them with a message that says why.
        bool matches = type.Is(Type::Class) || type.Is(Type::Interface);
        if (matches) _logger.Info("matched type: {0}", type.Name());
        return matches;
    }

    std::shared_ptr<const Template> BuildTemplate(const Type& type) override {
        Members members = MembersOf(type);
        for (Member& member : members.All) {
            // A member's own option wins, then that of the class, then the rule by type. If
            // neither is set, a double becomes NOTNULLABLE and a vector OPTIONAL.
            if (member.Option == MemberOption::DEFAULT) member.Option = members.Option;
            if (member.Option == MemberOption::DEFAULT)
                member.Option =
                    member.ValueType->Is(Type::Primitive) ? MemberOption::NOTNULLABLE : MemberOption::OPTIONAL;
        }
        return Build(type, std::move(members.All));
    }

    std::shared_ptr<const Template> BuildTemplate(const Type& type, const MemberList& list) override {
        std::vector<Member> listed;
        // With the members in the outer loop, two entries for the same member are added one after
        // the other, so comparing with the last one is enough to find a duplicate.
        for (const Member& member : MembersOf(type).All)
            for (auto& entry : list.GetList()) {
                if (entry.Name != member.Name || entry.Option == MemberOption::IGNORE) continue;
                if (!listed.empty() && listed.back().Name == member.Name)
                    throw DuplicateKeyError("The list names a member twice: " + member.Name);
                listed.push_back(member);
                listed.back().Option = entry.Option;
                // The list replaces the option, and the member returns to the registry's template
                // for its type.
                listed.back().Override = nullptr;
            }
        return Build(type, std::move(listed));
    }

private:
    static Members MembersOf(const Type& type) {
        auto refuse = [&](const char* why) { throw TemplateBuildException(why + std::string(type.Name())); };
        if (type.Is(Type::Abstract) || type.Is(Type::Interface)) refuse("Cannot build template for abstract class: ");
        if (!type.Inside || !type.Inside->Describe)
            refuse("Cannot build template for a class without registered members: ");
        // The members are found in an object made for this.
        auto object = type.Inside->Open(type.Inside->Make({}));
        // Describe stores each member's distance from the start of this object. The object must
        // live until Describe is done; afterwards the distances serve any other object of the
        // class.
        Members members(object.get());
        type.Inside->Describe(object.get(), members);
        return members;
    }

    std::shared_ptr<const Template> Build(const Type& type, std::vector<Member> members) {
        // Done before the templates are made, so an ignored member needs no template for its type
        // and may share its name with another one.
        std::erase_if(members, [](const Member& member) { return member.Option == MemberOption::IGNORE; });
        std::sort(members.begin(), members.end(),
                  [](const Member& a, const Member& b) { return CompareKeys(a.Name, b.Name) < 0; });
        std::vector<ReflectionMemberTemplate> templates;
        for (Member& member : members) {
            // After sorting, equal names are neighbours. A map with the same key twice could not
            // be read back into both members.
            if (!templates.empty() && templates.back().Name() == member.Name)
                throw TemplateBuildException(
                    Format("Duplicate member name in class: {0}.{1}", type.Name(), member.Name));
            templates.emplace_back(std::move(member), _registry);
        }
        return std::make_shared<ReflectionClassTemplate>(type, std::move(templates));
    }

    // The registry is handed the builder in a unique_ptr, so the builder only refers back to it.
    TemplateRegistry& _registry;
    log::Logger _logger = LoggerFactory::GetLogger("gs.data.msgpack.ReflectionTemplateBuilder");
};
}

void AddReflectionBuilder(TemplateRegistry& registry) {
    registry.AddBuilder(std::make_unique<ReflectionTemplateBuilder>(registry));
}

void IMessagePackableTemplate::WriteUntyped(Packer& packer, const Value& value, bool required) const {
    // An object is needed to call WriteTo on, so null has to leave before that.
    if (value.IsNull()) return WriteNull(packer, required);
    _type.Inside->Packable(value)->WriteTo(packer);
}

Value IMessagePackableTemplate::ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const {
    if (!required && unpacker.TrySkipNil()) return {};
    // Make gives back `to` unless it is null, so an existing object reads itself anew and keeps
    // its identity.
    Value target = _type.Inside->Make(to);
    _type.Inside->Packable(target)->ReadFrom(unpacker);
    return target;
}

Value IMessagePackableTemplate::FromObjectUntyped(const Value& from, const Value& to, bool required) const {
    if (!required && from.IsNull()) return {};
    Value target = _type.Inside->Make(to);
    _type.Inside->Packable(target)->FromObject(from);
    return target;
}
}
