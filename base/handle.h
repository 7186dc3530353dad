// Ref<T> keeps an object alive. Weak<T> doesn't, and becomes null when the object is deleted. Use both only on the
// logic thread, because the reference counts are not atomic.
#pragma once

#include <cassert>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace base {

class RefCounted {
public:
    RefCounted() = default;
    RefCounted(const RefCounted&) = delete;
    RefCounted& operator=(const RefCounted&) = delete;

    void retain() const { ++count_; }
    void release() const
    {
        assert(count_ > 0);
        if (--count_ == 0)
            delete this;
    }
    unsigned references() const { return count_; }

protected:
    virtual ~RefCounted()
    {
        if (controlBlock_) {
            controlBlock_->object = nullptr;
            controlBlock_->release();
        }
    }

private:
    template <class T> friend class Weak;

    // All weak handles to an object point to its control block. The block is deleted when neither the object nor a weak
    // handle to it exists any more.
    struct ControlBlock {
        const RefCounted* object; // null after the object was deleted
        unsigned count = 1;       // the object itself and all weak handles to it
        void release()
        {
            if (--count == 0)
                delete this;
        }
    };

    ControlBlock* controlBlock() const
    {
        if (!controlBlock_)
            controlBlock_ = new ControlBlock{this};
        return controlBlock_;
    }

    mutable unsigned count_ = 0;
    mutable ControlBlock* controlBlock_ = nullptr;
};

template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object)
    {
        if (object_)
            object_->retain();
    }
    Ref(const Ref& other) : Ref(other.object_) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
    Ref(const Ref<U>& other) : Ref(other.get())
    {
    }
    ~Ref() { reset(); }

    Ref& operator=(Ref other) noexcept
    {
        std::swap(object_, other.object_);
        return *this;
    }

    void reset()
    {
        if (T* old = std::exchange(object_, nullptr))
            old->release();
    }
    T* get() const { return object_; }
    T* operator->() const
    {
        assert(object_);
        return object_;
    }
    T& operator*() const
    {
        assert(object_);
        return *object_;
    }
    explicit operator bool() const { return object_ != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.object_ == b.object_; }
    friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }

private:
    T* object_ = nullptr;
};

template <class T, class... Args> Ref<T> make(Args&&... args)
{
    return Ref<T>(new T(std::forward<Args>(args)...));
}

template <class T> class Weak {
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(const T* object)
        : controlBlock_(object ? static_cast<const RefCounted*>(object)->controlBlock() : nullptr),
          object_(const_cast<T*>(object))
    {
        if (controlBlock_)
            ++controlBlock_->count;
    }
    Weak(const Ref<T>& object) : Weak(object.get()) {}
    Weak(const Weak& other) : controlBlock_(other.controlBlock_), object_(other.object_)
    {
        if (controlBlock_)
            ++controlBlock_->count;
    }
    Weak(Weak&& other) noexcept
        : controlBlock_(std::exchange(other.controlBlock_, nullptr)), object_(std::exchange(other.object_, nullptr))
    {
    }
    ~Weak()
    {
        if (controlBlock_)
            controlBlock_->release();
    }
    Weak& operator=(Weak other) noexcept
    {
        std::swap(controlBlock_, other.controlBlock_);
        std::swap(object_, other.object_);
        return *this;
    }

    // Returns the object, or null if it has been deleted.
    T* get() const { return controlBlock_ && controlBlock_->object ? object_ : nullptr; }
    T* operator->() const
    {
        assert(get());
        return get();
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return get() != nullptr; }
    Ref<T> lock() const { return Ref<T>(get()); }

private:
    RefCounted::ControlBlock* controlBlock_ = nullptr;
    T* object_ = nullptr;
};

} // namespace base
