/*
 * Makes each bound object when it is first asked for or at Start, and looks for a key in its own
 * level first, then outwards. A request runs through Resolve and Instance to Make, whose link step
 * may ask for further objects and so come back to Make. `_made` records the order in which they
 * were finished: InitializeNew works through it forwards, Dispose and the destructor backwards.
 * `_depth` holds initialisation back until the outermost Make, or Start, is done.
 */
#include "platform/Container.h"

#include "platform/Log.h"

#include <ranges>

namespace Code {

std::shared_ptr<Container> Container::Create(std::shared_ptr<Container> outer)
{
    std::shared_ptr<Container> level(new Container);
    level->_outer = std::move(outer);
    // Lets a Construct ask for a Container& and get this level. The binding owns nothing, so the
    // container doesn't keep itself alive.
    level->BindInstance(*level);
    return level;
}

Container::~Container()
{
    Dispose();
    _memory.request_stop();
    for (auto* object : std::views::reverse(_made)) {
        object->instance.reset();
        object->memory.reset();
    }
}

void Container::Start()
{
    ++_depth;
    for (size_t i = 0; i < _objects.size(); ++i)
        if (_objects[i]->eager)
            Make(*_objects[i]);
    --_depth;
    InitializeNew();
}

void Container::MakeAll()
{
    for (size_t i = 0; i < _objects.size(); ++i)
        Make(*_objects[i]);
}

void Container::Dispose()
{
    if (std::exchange(_disposed, true))
        return;
    _life.request_stop();
    // What was made but not initialised isn't disposed of. A std::exception from one is logged, so
    // that the others still get their turn.
    for (size_t i = _initialized; i-- > 0;)
        try {
            _made[i]->dispose(_made[i]->instance.get());
        } catch (const std::exception& error) {
            Log::Error(error.what());
        }
    // A scene's services stop waiting before its screens are destroyed, the application's only at its very end.
    if (_outer)
        _memory.request_stop();
}

void Container::ThrowUnbound(std::string_view wanted, std::string_view asker)
{
    std::string message = "nothing is bound for " + std::string(wanted);
    if (!asker.empty())
        message += ", which " + std::string(asker) + " needs";
    throw std::logic_error(message);
}

void* Container::Resolve(const void* key)
{
    // The nearest level that has the key hides the outer ones, and there the latest binding wins.
    for (auto* level = this; level; level = level->_outer.get())
        if (const auto found = level->_entries.find(key); found != level->_entries.end())
            return level->Instance(found->second.back());
    return nullptr;
}

std::vector<void*> Container::ResolveAll(const void* key)
{
    for (auto* level = this; level; level = level->_outer.get())
        if (const auto found = level->_entries.find(key); found != level->_entries.end()) {
            std::vector<void*> all;
            for (const auto entries = found->second; const auto& entry : entries)
                all.push_back(level->Instance(entry));
            return all;
        }
    return {};
}

void* Container::Instance(const Entry& entry)
{
    // Copied, because a From function may bind more and so move the list that holds the entry.
    const auto found = entry;
    Make(*found.object);
    return found.cast(found.object->instance.get());
}

void Container::Make(Object& object)
{
    if (object.instance)
        return;
    if (!object.create)
        throw std::logic_error("a bound class has neither a default constructor nor a From");
    ++_depth;
    try {
        object.instance = object.create(*this);
        if (object.instance.use_count() > 0) // 0: it belongs to another object, and lives as long as that
            object.memory.emplace(object.instance.get(), object.size, _memory.get_token());
        // The instance is set before this, which closes rings: if A needs B and B needs A, B finds
        // A already there, and B is finished and initialised first.
        object.link(*this, object.instance.get());
    } catch (...) {
        --_depth;
        object.instance.reset();
        object.memory.reset();
        throw;
    }
    _made.push_back(&object);
    --_depth;
    InitializeNew();
}

void Container::InitializeNew()
{
    while (_depth == 0 && _initialized < _made.size()) {
        // Counted before the call, since Initialize may itself make services; the nested run then
        // goes on with the next one.
        auto& next = *_made[_initialized++];
        next.initialize(next.instance.get());
    }
}

} // namespace Code
