#include <filesystem>
#include <iostream>

#include "Headless.h"
#include "Window.h"

namespace {

/** The instrument's memory: the folder asked for, or one that goes with the program. */
class DataFolderC {
public:
    explicit DataFolderC(const std::string& wanted) : m_sPath(wanted), m_bFresh(wanted.empty())
    {
        if (m_bFresh) {
            std::string name = (std::filesystem::temp_directory_path() / "instrument-XXXXXX").string();
            if (!mkdtemp(name.data()))
                throw std::runtime_error("No temporary folder can be made for the instrument's memory.");
            m_sPath = name;
        }
        std::error_code error;
        std::filesystem::create_directories(m_sPath, error);
        if (error)
            throw std::runtime_error("The folder " + m_sPath + " cannot be made: " + error.message() + ".");
    }
    ~DataFolderC()
    {
        std::error_code error;
        if (m_bFresh)
            std::filesystem::remove_all(m_sPath, error);
    }
    DataFolderC(const DataFolderC&) = delete;
    DataFolderC& operator=(const DataFolderC&) = delete;

    const std::string& path() const { return m_sPath; }

private:
    std::string m_sPath;
    bool m_bFresh;
};

int run(OptionsT options)
{
    if (options.help) {
        std::cout << USAGE;
        return 0;
    }
    // In the window the instrument keeps its memory from one day to the next.
    if (!options.keys && options.data.empty()) {
        const char* const home = std::getenv("HOME");
        options.data = std::string(home ? home : ".") + "/.local/share/instrument";
    }
    const DataFolderC folder(options.data);
    options.data = folder.path();
    return options.keys ? runWithoutWindow(options) : runWindow(options);
}

}  // namespace

int main(int count, char** arguments)
{
    try {
        return run(readOptions(count, arguments));
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n" << USAGE;
        return 2;
    }
}
