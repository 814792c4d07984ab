#pragma once

#include "platform/LivingMemory.h"
#include "platform/TypeKey.h"

#include <algorithm>
#include <array>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <vector>

namespace Code {

// Called once after the container was built, dependencies first.
struct IInitializable
{
    virtual ~IInitializable() = default;
    virtual void Initialize() = 0;
};
// Called when the container ends, in reverse order.
struct IDisposable
{
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

template <class T>
constexpr std::string_view TypeName()
{
    constexpr std::string_view text = __PRETTY_FUNCTION__, before = "T = ";
    constexpr auto from = text.find(before) + before.size();
    return text.substr(from, text.rfind(']') - from);
}

namespace Details {

// Whether T has a member called Construct, even a private, overloaded or templated one. ConstructProbe inherits a
// second one, so the name is ambiguous if T has its own.
struct HasConstruct
{
    int Construct;
};
template <class T>
struct ConstructProbe : T, HasConstruct
{
};
template <class T>
constexpr bool DeclaresConstruct = !requires { &ConstructProbe<T>::Construct; };

} // namespace Details

// Makes the services and hands each what it needs: what is bound here, else what the outer container has. Services need
// each other in rings, so an instance is created first, then linked (its Construct, which only stores what it is
// given), then initialised.
//
//     container.Bind<AuthService>().As<IAuthService>().Eager();
//     void Construct(IAuthService& auth, IPromotions* promotions, std::vector<IProvider*> providers, bool flag);
//
// For a reference something must be bound, a pointer may be null, a vector takes all that the nearest container has of
// them, a value is a copy of what BindValue was given. Several parameters of one type take the bindings in their order.
class Container : public std::enable_shared_from_this<Container>
{
    struct Object;

public:
    static std::shared_ptr<Container> Create(std::shared_ptr<Container> outer = {});
    ~Container();

    template <class T>
    class Binding
    {
    public:
        template <class... Interfaces>
        Binding As()
        {
            (_container.template Add<Interfaces, T>(_object), ...);
            return *this;
        }
        // Made by Start, not on first use.
        Binding Eager()
        {
            _object->eager = true;
            return *this;
        }
        // Instead of the default constructor.
        Binding From(std::function<std::shared_ptr<T>(Container&)> create)
        {
            _object->create = [create = std::move(create)](
                                  Container& level) { return std::shared_ptr<void>(create(level)); };
            return *this;
        }

    private:
        friend Container;
        Binding(Container& container, Object* object) : _container(container), _object(object) {}
        Container& _container;
        Object* _object;
    };

    // One instance of T, made on first use.
    template <class T>
    Binding<T> Bind()
    {
        auto object = std::make_unique<Object>();
        object->size = sizeof(T);
        if constexpr (std::is_default_constructible_v<T>)
            object->create = [](Container&) { return std::shared_ptr<void>(std::make_shared<T>()); };
        object->link = [](Container& level, void* instance) { level.Inject(*static_cast<T*>(instance)); };
        object->initialize = [](void* instance) {
            if constexpr (std::is_base_of_v<IInitializable, T>)
                static_cast<T*>(instance)->Initialize();
        };
        object->dispose = [](void* instance) {
            if constexpr (std::is_base_of_v<IDisposable, T>)
                static_cast<T*>(instance)->Dispose();
        };
        auto* added = _objects.emplace_back(std::move(object)).get();
        Add<T, T>(added);
        return Binding<T>(*this, added);
    }
    // Binds something that lives elsewhere and outlives this container, under its own type and the given ones.
    template <class T, class... Interfaces>
    void BindInstance(T& existing)
    {
        auto object = std::make_unique<Object>();
        object->instance = std::shared_ptr<void>(std::shared_ptr<void>(), &existing);
        auto* added = _objects.emplace_back(std::move(object)).get();
        Add<T, T>(added);
        (Add<Interfaces, T>(added), ...);
    }
    template <class T>
    void BindValue(T value)
    {
        auto object = std::make_unique<Object>();
        object->instance = std::make_shared<T>(std::move(value));
        Add<T, T>(_objects.emplace_back(std::move(object)).get());
    }

    template <class T>
    void BindValue(std::reference_wrapper<T> existing)
    {
        BindInstance(existing.get());
    }

    // Makes the eager instances, in the order of their bindings, and initialises them.
    void Start();
    // Stops Life, then disposes of the instances. They stay in memory as long as a screen still holds on to them; what
    // their member coroutines still wait for then is called off.
    void Dispose();
    // For tasks of services that end with their scene.
    std::stop_token Life() const { return _life.get_token(); }

    // Makes everything that is bound here, whether or not anyone needs it: a test finds missing bindings with it.
    void MakeAll();

    template <class T>
    T& Get(std::string_view asker = {})
    {
        if (auto* found = Find<T>())
            return *found;
        ThrowUnbound(TypeName<T>(), asker);
    }
    template <class T>
    T* Find()
    {
        return static_cast<T*>(Resolve(&TypeKey<T>));
    }
    template <class T>
    std::vector<T*> All()
    {
        std::vector<T*> all;
        for (void* one : ResolveAll(&TypeKey<T>))
            all.push_back(static_cast<T*>(one));
        return all;
    }

    // Calls object.Construct, if there is one, with arguments by type.
    template <class T>
    void Inject(T& object)
    {
        if constexpr (requires { &T::Construct; })
            Call(object, &T::Construct);
        else if constexpr (!std::is_final_v<T>)
            static_assert(!Details::DeclaresConstruct<T>, "Construct must be public, and there may be only one");
    }
    // A new object of its own, not bound; the extra arguments are matched by type before the bindings.
    template <class T, class... Extra>
    std::unique_ptr<T> Make(Extra... extra)
    {
        auto level = Create(shared_from_this());
        (level->BindValue(std::move(extra)), ...);
        auto made = std::make_unique<T>();
        level->Inject(*made);
        return made;
    }

private:
    struct Object
    {
        std::function<std::shared_ptr<void>(Container&)> create;
        void (*link)(Container&, void*) = nullptr;
        void (*initialize)(void*) = nullptr;
        void (*dispose)(void*) = nullptr;
        std::shared_ptr<void> instance;
        std::optional<LivingMemory> memory; // only of what was made here
        size_t size = 0;
        bool eager = false;
    };
    struct Entry
    {
        Object* object;
        void* (*cast)(void*);
    };

    Container() = default;

    template <class Interface, class T>
    void Add(Object* object)
    {
        _entries[&TypeKey<Interface>].push_back(
            {object, [](void* instance) -> void* { return static_cast<Interface*>(static_cast<T*>(instance)); }});
    }
    [[noreturn]] static void ThrowUnbound(std::string_view wanted, std::string_view asker);
    void* Resolve(const void* key);
    std::vector<void*> ResolveAll(const void* key);
    void* Instance(const Entry& entry);
    void Make(Object& object);
    void InitializeNew();

    template <class P>
    struct Argument // a value
    {
        static P From(Container& level, std::string_view asker) { return level.Get<std::remove_const_t<P>>(asker); }
    };
    template <class P>
    struct Argument<P&>
    {
        static P& From(Container& level, std::string_view asker) { return level.Get<std::remove_const_t<P>>(asker); }
    };
    template <class P>
    struct Argument<P*>
    {
        static P* From(Container& level, std::string_view) { return level.Find<std::remove_const_t<P>>(); }
    };
    template <class P>
    struct Argument<std::vector<P*>>
    {
        static std::vector<P*> From(Container& level, std::string_view) { return level.All<P>(); }
    };
    template <class T, class Owner, class Result, class... Parameters>
    void Call(T& object, Result (Owner::*construct)(Parameters...))
    {
        [&]<size_t... I>(std::index_sequence<I...>) {
            // With braces the arguments are evaluated in order, so services are made in the order in which Construct
            // names them.
            std::tuple<Parameters...> arguments{ArgumentAt<I, Parameters, Parameters...>(TypeName<T>())...};
            std::apply(std::bind_front(construct, &object), std::move(arguments));
        }(std::index_sequence_for<Parameters...>());
    }
    template <size_t I, class P, class... Parameters>
    P ArgumentAt(std::string_view asker)
    {
        constexpr std::array isSame{std::is_same_v<P, Parameters>...};
        constexpr size_t place = std::count(isSame.begin(), isSame.begin() + I, true);
        if constexpr (std::ranges::count(isSame, true) > 1) {
            using Value = std::remove_cvref_t<P>;
            const auto all = All<Value>();
            return place < all.size() ? *all[place] : Get<Value>(asker);
        } else {
            return Argument<P>::From(*this, asker);
        }
    }

    std::shared_ptr<Container> _outer;
    std::stop_source _life;
    std::stop_source _memory; // stops before the first instance goes
    std::vector<std::unique_ptr<Object>> _objects;
    std::unordered_map<const void*, std::vector<Entry>> _entries;
    std::vector<Object*> _made; // dependencies first
    size_t _initialized = 0;
    int _depth = 0;
    bool _disposed = false;
};

} // namespace Code
