#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

/**
 * What a loss of power leaves of a folder, at every step of what is being done in it. Data that was not
 * flushed is gone. A name that was not flushed may have arrived or not, so there are two pictures of each
 * step.
 */
class PowerCutC {
public:
    /** Does the work and takes the pictures. The last one is what is left once the work has been confirmed.
     */
    PowerCutC(const std::string& folder, const std::function<void()>& work);

    std::size_t count() const { return m_aPictures.size(); }

    /** Puts the picture into a new folder. */
    void restore(std::size_t picture, const std::string& folder) const;

    // Called by the functions of the system that the test program brings
    static void onChange();
    static void onFlush(int descriptor);

private:
    /** By path below the folder; folders have no file. */
    using NamesT = std::map<std::string, unsigned long>;
    using PictureT = std::map<std::string, std::string>;

    NamesT names();
    void take(const NamesT& names);

    std::string m_sFolder;
    NamesT m_mFlushedNames;
    /** By file number. A file that is gone stays open, so that no other one gets its number. */
    std::map<unsigned long, std::string> m_mFlushedBytes;
    std::vector<int> m_aOpen;
    /** A path that ends with a "/" is a folder. */
    std::vector<PictureT> m_aPictures;
};
