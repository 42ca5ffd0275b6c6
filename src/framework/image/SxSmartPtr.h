#pragma once

#include "framework/core/toolkit.h"

/** Base of the rasters, which count their holders: a new object belongs to its creator with a count of 1 and deletes
    itself when the last holder lets go. Code holds such objects through an SxRef; plain pointers only borrow. */
class SxSmartPtr
{
public:
    SxSmartPtr() = default;
    virtual ~SxSmartPtr() = default;

    virtual void retain() const;
    virtual void release() const;

    int getReferenceCount() const { return refCount.load(); }

protected:
    mutable std::atomic<int> refCount { 1 };

private:
    SxSmartPtr (const SxSmartPtr&) = delete;
    SxSmartPtr& operator= (const SxSmartPtr&) = delete;
};

/** Holds one reference on an SxSmartPtr object, or nothing. Copies share the object. */
template <class Type>
class SxRef
{
public:
    SxRef() = default;
    SxRef (std::nullptr_t) {}
    SxRef (const SxRef& other)
        : object (retained (other.object))
    {
    }
    SxRef (SxRef&& other) noexcept
        : object (std::exchange (other.object, nullptr))
    {
    }

    template <class Derived, class = std::enable_if_t<std::is_convertible_v<Derived*, Type*>>>
    SxRef (const SxRef<Derived>& other)
        : object (retained (other.get()))
    {
    }

    template <class Derived, class = std::enable_if_t<std::is_convertible_v<Derived*, Type*>>>
    SxRef (SxRef<Derived>&& other)
        : object (other.detach())
    {
    }

    ~SxRef()
    {
        if (object != nullptr)
            object->release();
    }

    SxRef& operator= (SxRef other) noexcept
    {
        std::swap (object, other.object);
        return *this;
    }

    /** Takes over the creator's reference of an object that has just been made. */
    static SxRef adopt (Type* created)
    {
        SxRef ref;
        ref.object = created;
        return ref;
    }

    /** Becomes a further holder of an object that somebody else holds. */
    static SxRef share (Type* borrowed) { return adopt (retained (borrowed)); }

    Type* get() const { return object; }
    Type* operator->() const { return object; }
    Type& operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }

    /** Gives the reference away: whoever gets the pointer has to release it. */
    Type* detach() { return std::exchange (object, nullptr); }

private:
    Type* object = nullptr;

    static Type* retained (Type* held)
    {
        if (held != nullptr)
            held->retain();

        return held;
    }
};

template <class A, class B>
bool operator== (const SxRef<A>& a, const SxRef<B>& b)
{
    return a.get() == b.get();
}

template <class A, class B>
bool operator!= (const SxRef<A>& a, const SxRef<B>& b)
{
    return a.get() != b.get();
}

template <class A>
bool operator== (const SxRef<A>& a, std::nullptr_t)
{
    return a.get() == nullptr;
}

template <class A>
bool operator!= (const SxRef<A>& a, std::nullptr_t)
{
    return a.get() != nullptr;
}

/** Makes an object and holds it: auto mask = makeRef<SxImageAlphaByte> (width, height). */
template <class Type, class... Arguments>
SxRef<Type> makeRef (Arguments&&... arguments)
{
    return SxRef<Type>::adopt (new Type (std::forward<Arguments> (arguments)...));
}
