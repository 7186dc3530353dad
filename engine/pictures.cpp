#include "engine/picture.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/worker.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/shelf_allocator.h"
#include "engine/supplier.h"
#include "engine/texture.h"

#include <algorithm>
#include <cstring>
#include <unordered_map>

#include <SDL2/SDL_image.h>

namespace engine {

namespace {

// Lengths in pixels.
constexpr int pageSize = 2048;     // width and height of a texture that small pictures share
constexpr int maxSharedSide = 600; // pictures that are wider or higher get a texture of their own
// Width of the border around each picture in a shared texture. The border repeats the picture's edge pixels. Otherwise,
// scaling would mix in the colours of the neighbouring pictures.
constexpr int border = 2;
constexpr int whiteSquareSize = 4; // each shared texture has a white square in its corner, to draw plain colours
constexpr int maxSide = 8192;      // the largest width and height of a picture

std::string_view withoutPrefix(std::string_view name)
{
    for (const std::string_view prefix : {"res/", "images/"})
        if (name.starts_with(prefix))
            name.remove_prefix(prefix.size());
    return name;
}

// Reads the picture's size from the start of a PNG or JPEG file.
std::optional<Size> declaredSize(std::string_view file)
{
    const auto number = [file](std::size_t at) {
        if (at + 1 >= file.size())
            return 0;
        return static_cast<unsigned char>(file[at]) << 8 | static_cast<unsigned char>(file[at + 1]);
    };
    if (file.starts_with("\x89PNG"))
        return Size{number(16) * 65536.0 + number(18), number(20) * 65536.0 + number(22)};
    if (!file.starts_with("\xff\xd8"))
        return {};
    for (std::size_t at = 2; at + 9 < file.size(); at += 2 + static_cast<std::size_t>(number(at + 2))) {
        const int marker = number(at);
        if (marker >= 0xffc0 && marker <= 0xffcf && marker != 0xffc4 && marker != 0xffc8 && marker != 0xffcc)
            return Size{double(number(at + 7)), double(number(at + 5))};
    }
    return {};
}

bool isTooLarge(Size size) { return size.width > maxSide || size.height > maxSide; }
bool isEmpty(Size size) { return size.width < 1 || size.height < 1; }
bool needsOwnTexture(Size size) { return size.width > maxSharedSide || size.height > maxSharedSide; }

Image decode(std::string_view file)
{
    if (isTooLarge(declaredSize(file).value_or(Size()))) // even a small file may declare a size of gigabytes
        return {};
    SDL_Surface* loaded = IMG_Load_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1);
    SDL_Surface* surface = loaded ? SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0) : nullptr;
    SDL_FreeSurface(loaded);
    if (!surface)
        return {};
    Image image;
    if (surface->w <= maxSide && surface->h <= maxSide)
        image = Image::uninitialized(surface->w, surface->h);
    for (int y = 0; y < image.height; ++y) {
        const auto* from = static_cast<const std::uint8_t*>(surface->pixels) + y * surface->pitch;
        const std::size_t rowStart = static_cast<std::size_t>(y) * static_cast<std::size_t>(image.width) * 4;
        std::uint8_t* to = image.pixels.data() + rowStart;
        for (int x = 0; x < image.width; ++x, from += 4, to += 4) {
            for (int part = 0; part < 3; ++part)
                to[part] = static_cast<std::uint8_t>((from[part] * from[3] + 127) / 255);
            to[3] = from[3];
        }
    }
    SDL_FreeSurface(surface);
    return image;
}

// Reads a picture from its file, or gets it from files::supplier(). Can run on any thread.
Image find(std::string_view key)
{
    for (const std::string_view prefix : {"images/", ""}) {
        const std::string name = std::string(prefix) + std::string(key);
        if (files::find(name).empty())
            continue;
        const auto file = files::read(name);
        Image image = file ? decode(*file) : Image();
        if (!image.empty())
            return image;
        base::logError("%s: this file is not a valid picture, or is wider or higher than %d pixels", name, maxSide);
    }
    if (const auto supplier = files::supplier(); supplier && base::isSafeRelativePath(key))
        if (auto painted = supplier->picture(key))
            return std::move(*painted);
    return {};
}

// Like find(), but returns an empty image if anything fails. So code that waits for the picture always gets a result.
Image load(std::string_view key)
{
    try {
        return find(key);
    } catch (const std::exception& error) {
        base::logError("cannot load the picture %s: %s", key, error.what());
        return {};
    }
}

// Returns a picture's size without decoding the picture, or nothing if this is not possible.
std::optional<Size> sizeWithoutDecoding(std::string_view key)
{
    constexpr std::size_t start = 4096; // number of bytes to read; they nearly always contain the size
    for (const std::string_view prefix : {"images/", ""})
        if (const std::string path = files::find(std::string(prefix) + std::string(key)); !path.empty())
            return declaredSize(base::readStart(path, start));
    const auto supplier = files::supplier();
    return supplier && base::isSafeRelativePath(key) ? supplier->size(key) : std::nullopt;
}

// A large texture that is shared by many pictures.
struct Page {
    std::shared_ptr<Texture> texture = std::make_shared<Texture>(pageSize, pageSize);
    ShelfAllocator shelves{pageSize, pageSize - whiteSquareSize}; // the area below the white square
};

Image withBorder(const Image& image)
{
    Image wide = Image::uninitialized(image.width + 2 * border, image.height + 2 * border);
    const auto pixel = [](auto& of, int x, int y) { return &of.pixels[static_cast<std::size_t>(y * of.width + x) * 4]; };
    for (int y = 0; y < wide.height; ++y) {
        const int from = std::clamp(y - border, 0, image.height - 1);
        std::memcpy(pixel(wide, border, y), pixel(image, 0, from), static_cast<std::size_t>(image.width) * 4);
        for (int x = 0; x < border; ++x) {
            std::memcpy(pixel(wide, x, y), pixel(image, 0, from), 4);
            std::memcpy(pixel(wide, border + image.width + x, y), pixel(image, image.width - 1, from), 4);
        }
    }
    return wide;
}

struct SizedPixels {
    Size size;
    std::shared_ptr<Pixels> pixels; // with a border if the picture shares a texture with others
};

// Adds a border to a picture if it is small enough to share a texture with others. A larger picture is returned
// unchanged. It is moved and not copied, because copying would take as long as a whole game step (1/30 s).
Image withBorderIfShared(Image image)
{
    if (image.empty() || needsOwnTexture({double(image.width), double(image.height)}))
        return image;
    return withBorder(image);
}

SizedPixels sizedPixelsOf(Image image)
{
    const Size size{double(image.width), double(image.height)};
    return {size, std::make_shared<Pixels>(withBorderIfShared(std::move(image)))};
}

// Loads a picture whose size is already known, because it was read from the start of the file. If the decoded image has
// another size, returns a transparent image of the known size, because nodes may already use it.
Image loadWithSize(std::string_view key, Size size)
{
    Image image = load(key);
    if (image.width == static_cast<int>(size.width) && image.height == static_cast<int>(size.height))
        return image;
    base::logError("%s: this picture is not shown, because its pixels do not have the size that the file declares", key);
    return Image(static_cast<int>(size.width), static_cast<int>(size.height));
}

class PictureStore : public Pictures {
public:
    PictureStore()
    {
        IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG); // not thread-safe, so it is called before the workers start
        director().deliverEachStep(worker_);
        director().deliverEachStep(decoders_);
    }

    Ref<Picture> get(std::string_view name) override
    {
        const std::string key(withoutPrefix(name));
        if (const auto known = cache_.find(key); known != cache_.end())
            return known->second;
        if (const auto frame = frames_.find(key); frame != frames_.end())
            return cache_[key] = createFrame(key, frame->second);
        return fromFile(key);
    }

    bool isDecoding() const override { return decoders_.busy(); }

    void loadAsync(std::string_view name, std::function<void(Ref<Picture>)> done) override
    {
        std::string key(withoutPrefix(name));
        // `done` is in a shared pointer, because it may contain Refs, which must not be copied on another thread.
        const auto call = std::make_shared<std::function<void(Ref<Picture>)>>(std::move(done));
        if (cache_.contains(key) || frames_.contains(key)) {
            // The picture is already loaded, but earlier requests must be answered first. So this request goes through
            // the same queue.
            worker_.run([this, key, call] { return [this, key, call] { (*call)(get(key)); }; });
            return;
        }
        worker_.run([this, key = std::move(key), call] {
            return [this, key, call, loaded = sizedPixelsOf(load(key))] {
                const auto known = cache_.find(key);
                (*call)(known != cache_.end() ? known->second : addToCache(key, loaded));
            };
        });
    }

    Image read(std::string_view name) const override { return load(withoutPrefix(name)); }

    bool has(std::string_view name) const override
    {
        const std::string key(withoutPrefix(name));
        if (const auto known = cache_.find(key); known != cache_.end())
            return !known->second->missing;
        return frames_.contains(key) || files::exists("images/" + key) || files::exists(key);
    }

    Ref<Picture> make(const Image& image, std::string_view name) override
    {
        return createPicture(name, sizedPixelsOf(image));
    }

    void addAtlas(std::string_view name) override
    {
        const auto text = files::read(name);
        const Value atlas = text ? base::readJson(*text, name) : Value();
        if (!atlas.isRecord())
            return base::logError("%s: this atlas is missing, or is not a JSON record", name);
        const std::string sourceName(withoutPrefix(atlas["picture"].view()));
        for (const auto& [frame, box] : atlas["frames"].fields()) {
            const std::string key(withoutPrefix(frame.view()));
            if (key == sourceName)
                continue;
            frames_[key] = {sourceName, {box[0].number(), box[1].number(), box[2].number(), box[3].number()}};
            cache_.erase(key);
        }
    }

    void releaseUnused() override
    {
        std::erase_if(cache_, [](const auto& entry) { return entry.second->references() == 1; });
        std::erase_if(pages_, [this](const auto& page) { return page != pages_.front() && page->shelves.empty(); });
    }

    void clearCache() override { cache_.clear(); }

    void logPictures() const override
    {
        for (const auto& [key, picture] : cache_)
            base::logInfo("pictures", "%s: %s x %s, used %d times", key, picture->size.width, picture->size.height,
                picture->references() - 1);
        base::logInfo("pictures", "%d pictures, %d shared textures", cache_.size(), pages_.size());
    }

private:
    // Returns the picture as soon as its size is known, and decodes it in the background. If its size can't be read
    // without decoding, decodes the picture immediately.
    Ref<Picture> fromFile(const std::string& key)
    {
        const Size size = sizeWithoutDecoding(key).value_or(Size());
        if (isEmpty(size) || isTooLarge(size))
            return addToCache(key, sizedPixelsOf(load(key)));
        const auto pixels = std::make_shared<Pixels>([key, size] { return withBorderIfShared(loadWithSize(key, size)); });
        decoders_.run([weak = std::weak_ptr(pixels)] {
            if (const auto wanted = weak.lock())
                wanted->decode();
            return nullptr;
        });
        return addToCache(key, {size, pixels});
    }

    // A part of another picture, as described by an atlas file.
    struct Frame {
        std::string sourceName;
        Rect box;
    };

    // Returns a picture that shows a part of another picture. Both use the same texture.
    Ref<Picture> createFrame(const std::string& key, const Frame& frame)
    {
        const auto known = cache_.find(frame.sourceName);
        const Ref<Picture> source = known != cache_.end() ? known->second : fromFile(frame.sourceName);
        auto picture = base::make<Picture>(*source);
        picture->name = key;
        const Rect& box = frame.box;
        if (source->missing)
            return picture;
        if (box.x < 0 || box.y < 0 || box.width <= 0 || box.height <= 0 || box.right() > source->region.width
            || box.top() > source->region.height) {
            base::logError("%s: this part of an atlas is outside the picture %s", key, frame.sourceName);
            picture->missing = true;
            return picture;
        }
        picture->size = {box.width, box.height};
        picture->region = {source->region.x + box.x, source->region.y + box.y, box.width, box.height};
        return picture;
    }

    Ref<Picture> createPicture(std::string_view name, const SizedPixels& from)
    {
        auto picture = base::make<Picture>();
        picture->name = name;
        if (isEmpty(from.size)) {
            picture->missing = true;
            picture->size = {1, 1};
            picture->region = {1, 1, 1, 1}; // a pixel of the white square that each shared texture has in its corner
            picture->texture = (pages_.empty() ? addPage() : pages_.front())->texture;
            return picture;
        }
        picture->size = from.size;
        picture->region = {0, 0, from.size.width, from.size.height};
        if (needsOwnTexture(from.size))
            picture->texture = std::make_shared<Texture>(static_cast<int>(from.size.width),
                static_cast<int>(from.size.height), from.pixels);
        else
            putOnPage(*picture, from.pixels);
        return picture;
    }

    // Puts the picture on a page (a shared texture) with enough free space. The space becomes free again when the
    // picture is deleted. The newest pages are tried first, because pictures that are loaded together are usually shown
    // together, and need fewer draw calls if they are on the same page.
    void putOnPage(Picture& picture, const std::shared_ptr<Pixels>& pixels)
    {
        const int width = static_cast<int>(picture.size.width) + 2 * border;
        const int height = static_cast<int>(picture.size.height) + 2 * border;
        for (std::size_t number = pages_.size();; --number) {
            const std::shared_ptr<Page> page = number > 0 ? pages_[number - 1] : addPage();
            const auto place = page->shelves.allocate(width, height);
            if (!place)
                continue;
            picture.reservedArea = std::shared_ptr<void>(page.get(),
                [page, place = *place, width](void*) { page->shelves.release(place, width); });
            picture.texture = page->texture;
            picture.region.x = place->x + border;
            picture.region.y = whiteSquareSize + place->y + border;
            page->texture->put(pixels, place->x, whiteSquareSize + place->y, width, height);
            return;
        }
    }

    const std::shared_ptr<Page>& addPage()
    {
        pages_.push_back(std::make_shared<Page>());
        Image white(whiteSquareSize, whiteSquareSize);
        std::fill(white.pixels.begin(), white.pixels.end(), std::uint8_t{255});
        pages_.back()->texture->put(std::make_shared<Pixels>(std::move(white)), 0, 0, whiteSquareSize, whiteSquareSize);
        return pages_.back();
    }

    Ref<Picture> addToCache(const std::string& key, const SizedPixels& from)
    {
        if (isEmpty(from.size))
            base::logWarning("%s: this picture is missing", key);
        return cache_[key] = createPicture(key, from);
    }

    std::unordered_map<std::string, Ref<Picture>> cache_;
    std::unordered_map<std::string, Frame> frames_; // parts of pictures that atlas files have named
    std::vector<std::shared_ptr<Page>> pages_;
    base::Worker decoders_{4}; // decode the pictures that get() has already returned
    base::Worker worker_; // for loadAsync(); the last member, so that its destructor runs first and waits for its jobs
};

} // namespace

Pictures& pictures()
{
    // Never deleted, because nodes that are destroyed when the program ends still refer to pictures.
    static PictureStore* store = new PictureStore;
    return *store;
}

} // namespace engine
