#include "BSS_Ftp.h"

#include "UTL_Files.h"

#include <curl/curl.h>
#include <sys/socket.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace BSS::FTP {

namespace {

constexpr long CONNECTING_SECONDS = 10;
constexpr long SILENCE_SECONDS = 30;
/** The worst phone connection brings more. */
constexpr long FEWEST_BYTES_A_SECOND = 50;
/** For removing what a failed upload left on the server; when that takes longer, the next call tries
 * again. */
constexpr long TIDYING_SECONDS = 3;
/** Bytes of an upload that may wait for the line. A slow line has to carry all of them before the server can
 * answer, which must not take longer than the server may be silent. */
constexpr int MOST_BYTES_UNDERWAY = 32 * 1024;
/** In bytes; enough for some 50,000 files. */
constexpr curl_off_t LONGEST_LISTING = 4 * 1024 * 1024;
/** Folders within folders; a server could nest them without end. */
constexpr int DEEPEST = 16;
constexpr std::size_t LONGEST_NAME = 255;

bool isName(const std::string& name)
{
    return name.size() <= LONGEST_NAME && UTL::IsFileName(name) &&
           std::ranges::none_of(name, [](unsigned char character) { return character < ' '; });
}

std::string within(const std::string& folder, const std::string& name)
{
    return folder + (folder.ends_with('/') ? "" : "/") + name;
}

/** Some servers take only names of their own kind, such as short ones. */
bool isNameRefused(const std::string& response)
{
    return response.starts_with("501") || response.starts_with("550") || response.starts_with("553");
}

/** The path as part of a URL. One that begins with "/" counts from the root and not from the folder of the
 * login. */
std::string escape(const std::string& path)
{
    const auto encode = [](const std::string& text) {
        char* const encoded = curl_easy_escape(nullptr, text.c_str(), int(text.size()));
        std::string result = encoded ? encoded : "";
        curl_free(encoded);
        return result;
    };
    std::size_t begin = path.starts_with('/');
    std::string result = begin ? "/%2F" : "";
    for (std::size_t end = path.find('/', begin); end != std::string::npos; end = path.find('/', begin)) {
        result += encode(path.substr(begin, end - begin)) + "/";
        begin = end + 1;
    }
    return result + encode(path.substr(begin));
}

std::size_t ignore(const char*, std::size_t size, std::size_t count, void*) { return size * count; }

struct TargetT {
    std::string path;
    std::ofstream file;
};

std::size_t store(const char* data, std::size_t size, std::size_t count, void* target)
{
    auto& [path, file] = *static_cast<TargetT*>(target);
    const std::size_t bytes = size * count;
    if (UTL::GetStorageState(path, bytes) != UTL::STORAGE_READY || !file.write(data, std::streamsize(bytes)))
        return 0;
    return bytes;
}

int limitBytesUnderway(void*, curl_socket_t socket, curlsocktype)
{
    setsockopt(socket, SOL_SOCKET, SO_SNDBUF, &MOST_BYTES_UNDERWAY, sizeof MOST_BYTES_UNDERWAY);
    return CURL_SOCKOPT_OK;
}

std::size_t append(const char* data, std::size_t size, std::size_t count, void* text)
{
    static_cast<std::string*>(text)->append(data, size * count);
    return size * count;
}

struct WordT {
    std::string text;
    std::size_t end;
};

std::vector<WordT> firstWords(const std::string& line)
{
    /** Enough to reach the date behind owners and groups with blanks in their names. */
    constexpr std::size_t MOST = 16;
    std::vector<WordT> words;
    for (std::size_t begin = line.find_first_not_of(' '); begin < line.size() && words.size() < MOST;
         begin = line.find_first_not_of(' ', words.back().end)) {
        const std::size_t end = std::min(line.find(' ', begin), line.size());
        words.push_back({line.substr(begin, end - begin), end});
    }
    return words;
}

bool beginsWithDigit(const std::string& word) { return std::isdigit(static_cast<unsigned char>(word[0])); }

/** How many words a date has that begins with these two, such as "Dec 24 10:00" or "2026-12-24 10:00"; 0 when
 * none does. */
std::size_t wordsOfDate(const std::string& word, const std::string& next)
{
    constexpr std::string_view MONTHS = "JanFebMarAprMayJunJulAugSepOctNovDec";
    constexpr std::string_view DAY = "2026-12-24";
    const bool isMonth = word.size() == 3 && MONTHS.find(word) != MONTHS.npos;
    return isMonth && next.size() <= 2 && beginsWithDigit(next) ? 3
           : word.size() == DAY.size() && word[4] == '-'        ? 2
                                                                : 0;
}

/** Reads a line of a listing as Unix or Windows write it. The name stays empty when the line is no entry. */
HAL::FILEINFO readEntry(const std::string& line)
{
    HAL::FILEINFO entry = {};
    const std::vector<WordT> words = firstWords(line);
    const auto read = [&](std::size_t size, std::size_t name) {
        entry.size = std::strtoull(words[size].text.c_str(), nullptr, 10);
        entry.name = line.substr(std::min(name, line.size()));
    };
    if (words.size() > 3 && beginsWithDigit(line) &&
        (beginsWithDigit(words[2].text) || words[2].text.starts_with('<'))) {
        read(2, line.find_first_not_of(' ', words[2].end));
        entry.attribute = words[2].text.starts_with('<') ? HAL::FILEINFO::DIRECTORY : 0;
    } else if (line.starts_with('-') || line.starts_with('d') || line.starts_with('l')) {
        for (std::size_t size = 1; size + 2 < words.size() && entry.name.empty(); ++size) {
            const std::size_t last = size + wordsOfDate(words[size + 1].text, words[size + 2].text);
            if (last > size && last < words.size() && beginsWithDigit(words[size].text))
                read(size, words[last].end + 1);
        }
        entry.attribute = line[0] == 'd'   ? HAL::FILEINFO::DIRECTORY
                          : line[0] == 'l' ? FtpFullClientC::LINK
                                           : 0;
        if (line[0] == 'l')
            entry.name = entry.name.substr(0, entry.name.find(" -> "));
    }
    return entry;
}

/** The folder that the answer to PWD holds between quotes. */
std::string folderIn(const std::string& response)
{
    const std::size_t begin = response.find('"');
    const std::size_t end = response.rfind('"');
    if (!response.starts_with("257") || begin == end)
        return {};
    std::string folder = response.substr(begin + 1, end - begin - 1);
    for (std::size_t at = folder.find("\"\""); at != std::string::npos; at = folder.find("\"\"", at + 1))
        folder.erase(at, 1);
    return folder;
}

}  // namespace

struct FtpFullClientC::HandleT {
    explicit HandleT(const std::function<bool()>& toBreakOff) : isToBreakOff(toBreakOff) {}
    HandleT(const HandleT&) = delete;
    HandleT& operator=(const HandleT&) = delete;
    ~HandleT()
    {
        curl_easy_cleanup(curl);
        curl_multi_cleanup(connections);
    }

    /** As curl_easy_perform, which waits a second before each data connection and cannot be broken off. */
    CURLcode perform()
    {
        constexpr int WAITING_MS = 20;
        isBrokenOff = false;
        curl_multi_add_handle(connections, curl);
        std::optional<CURLcode> ended;
        int running = 1;
        while (!ended && curl_multi_perform(connections, &running) == CURLM_OK && running) {
            curl_multi_poll(connections, nullptr, 0, WAITING_MS, nullptr);
            if (received() > most)
                ended = CURLE_RECV_ERROR;
            else if (askToBreakOff())
                ended = CURLE_ABORTED_BY_CALLBACK;
        }
        int left = 0;
        if (const CURLMsg* const message = curl_multi_info_read(connections, &left); message && !ended)
            ended = message->data.result;
        curl_multi_remove_handle(connections, curl);
        return ended.value_or(CURLE_FAILED_INIT);
    }

    bool askToBreakOff() { return isBrokenOff = isBrokenOff || isToBreakOff(); }

    curl_off_t received() const
    {
        curl_off_t bytes = 0;
        curl_easy_getinfo(curl, CURLINFO_SIZE_DOWNLOAD_T, &bytes);
        return bytes;
    }

    CURLM* connections = curl_multi_init();
    CURL* curl = curl_easy_init();
    /** Bytes that the server may send in one call. */
    curl_off_t most = 0;
    const std::function<bool()>& isToBreakOff;
    bool isBrokenOff = false;
};

FtpFullClientC::FtpFullClientC(std::function<bool()> isToBreakOff) : m_fIsToBreakOff(std::move(isToBreakOff))
{
}
FtpFullClientC::~FtpFullClientC() = default;

FtpFcRC FtpFullClientC::Init(const std::string& server, const std::string& user, const std::string& password,
                             unsigned short port)
{
    Quit();
    m_sHost = server;
    m_sUser = user;
    m_sPassword = password;
    m_unPort = port;
    m_sFolder.clear();
    m_sUnfinished.clear();
    m_bRenames = true;
    return m_sHost.empty() ? FTP_NO_SERVER : FTP_OK;
}

FtpFcRC FtpFullClientC::Login()
{
    m_upHandle = std::make_unique<HandleT>(m_fIsToBreakOff);
    m_bConnected = true;
    std::string folder;
    const FtpFcRC result = Pwd(folder);
    m_bConnected = result == FTP_OK;
    // The server is there but takes nobody, as with too many users.
    const bool isBusy = m_sResponse.starts_with("421");
    return result != FTP_CONNECTION_LOST ? result : isBusy ? FTP_REFUSED : FTP_NO_SERVER;
}

void FtpFullClientC::Quit()
{
    m_upHandle.reset();
    m_bConnected = false;
}

void FtpFullClientC::prepare(const std::string& remotePath)
{
    CURL* const curl = m_upHandle->curl;
    curl_easy_reset(curl);
    m_sResponse.clear();
    m_upHandle->most = std::numeric_limits<curl_off_t>::max();
    CURLU* const url = curl_url();
    char* text = nullptr;
    curl_url_set(url, CURLUPART_SCHEME, "ftp", 0);
    curl_url_set(url, CURLUPART_HOST, m_sHost.c_str(), 0);
    curl_url_set(url, CURLUPART_PORT, std::to_string(m_unPort).c_str(), 0);
    curl_url_set(url, CURLUPART_PATH, escape(remotePath).c_str(), 0);
    // A name that no host can have gives no URL, and the call then fails.
    if (curl_url_get(url, CURLUPART_URL, &text, 0) == CURLUE_OK)
        curl_easy_setopt(curl, CURLOPT_URL, text);
    curl_free(text);
    curl_url_cleanup(url);

    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "ftp");
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    curl_easy_setopt(curl, CURLOPT_USERNAME, m_sUser.c_str());
    curl_easy_setopt(curl, CURLOPT_PASSWORD, m_sPassword.c_str());
    curl_easy_setopt(curl, CURLOPT_FTP_FILEMETHOD, CURLFTPMETHOD_SINGLECWD);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, CONNECTING_SECONDS);
    curl_easy_setopt(curl, CURLOPT_SERVER_RESPONSE_TIMEOUT, SILENCE_SECONDS);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, FEWEST_BYTES_A_SECOND);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, SILENCE_SECONDS);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, onResponse);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, ignore);
    // curl waits for the server's final answer to a file within one step. Only this function, which it calls
    // each second, can break that off.
    const curl_xferinfo_callback ask = [](void* handle, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        return int(static_cast<HandleT*>(handle)->askToBreakOff());
    };
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, ask);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, m_upHandle.get());
}

std::size_t FtpFullClientC::onResponse(const char* data, std::size_t size, std::size_t count, void* client)
{
    std::string line(data, size * count);
    while (line.ends_with('\n') || line.ends_with('\r'))
        line.pop_back();
    if (line.size() > 3 && std::isdigit(static_cast<unsigned char>(line[0])) && line[3] == ' ')
        static_cast<FtpFullClientC*>(client)->m_sResponse = line;
    return size * count;
}

FtpFcRC FtpFullClientC::perform()
{
    const CURLcode result = m_upHandle->perform();
    // The transfer was cut short, and the server has said why: the connection still works.
    const bool isCutShort =
        result == CURLE_PARTIAL_FILE || result == CURLE_SEND_ERROR || result == CURLE_RECV_ERROR;
    if (isCutShort && m_sResponse >= "4" && !m_sResponse.starts_with("421"))
        return FTP_REFUSED;
    switch (result) {
    case CURLE_OK:
        return FTP_OK;
    case CURLE_ABORTED_BY_CALLBACK:
        return FTP_BROKEN_OFF;
    case CURLE_LOGIN_DENIED:
        // Some servers refuse a login for other reasons than a wrong password.
        return m_sResponse.starts_with("530") ? FTP_LOGIN_REFUSED : FTP_REFUSED;
    case CURLE_WRITE_ERROR:
        return FTP_NOT_STORED;
    case CURLE_COULDNT_CONNECT:
        // These answers name the port of a data connection: only that one has failed.
        if (m_sResponse.starts_with("227") || m_sResponse.starts_with("229"))
            return FTP_NO_DATA_CONNECTION;
        [[fallthrough]];
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_URL_MALFORMAT:
    case CURLE_OPERATION_TIMEDOUT:
    case CURLE_WEIRD_SERVER_REPLY:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
        m_bConnected = false;
        return FTP_CONNECTION_LOST;
    case CURLE_FTP_WEIRD_PASV_REPLY:
    case CURLE_FTP_WEIRD_227_FORMAT:
    case CURLE_FTP_CANT_GET_HOST:
    case CURLE_FTP_ACCEPT_FAILED:
    case CURLE_FTP_ACCEPT_TIMEOUT:
        return FTP_NO_DATA_CONNECTION;
    default:
        return FTP_REFUSED;
    }
}

FtpFcRC FtpFullClientC::order(const std::string& folder, const std::vector<std::string>& commands,
                              long mostSeconds)
{
    if (!m_bConnected)
        return FTP_CONNECTION_LOST;
    curl_slist* list = nullptr;
    for (const std::string& command : commands)
        list = curl_slist_append(list, command.c_str());
    prepare(folder.empty() ? "" : within(folder, ""));
    curl_easy_setopt(m_upHandle->curl, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(m_upHandle->curl, CURLOPT_PREQUOTE, list);
    curl_easy_setopt(m_upHandle->curl, CURLOPT_TIMEOUT, mostSeconds);
    const FtpFcRC result = perform();
    curl_slist_free_all(list);
    return result;
}

FtpFcRC FtpFullClientC::enter(const std::string& folder)
{
    const FtpFcRC result = order(folder, {"PWD"});
    if (result == FTP_OK) {
        const std::string told = folderIn(m_sResponse);
        m_sFolder = !told.empty() ? told : folder.empty() ? "/" : folder;
    }
    return result;
}

FtpFcRC FtpFullClientC::Pwd(std::string& folder)
{
    const FtpFcRC result = enter(m_sFolder);
    if (result == FTP_OK) {
        folder = m_sFolder;
        removeUnfinished();
    }
    return result;
}

FtpFcRC FtpFullClientC::ChDir(const std::string& name)
{
    return enter(name.starts_with('/') ? name : within(m_sFolder, name));
}

FtpFcRC FtpFullClientC::Cdup()
{
    const std::size_t last = m_sFolder.find_last_not_of('/');
    const std::size_t separator = m_sFolder.rfind('/', last);
    return enter(separator == 0 || separator == std::string::npos ? "/" : m_sFolder.substr(0, separator));
}

FtpFcRC FtpFullClientC::list(const std::string& folder, std::vector<HAL::FILEINFO>& files)
{
    if (!m_bConnected)
        return FTP_CONNECTION_LOST;
    std::string text;
    prepare(within(folder, ""));
    m_upHandle->most = LONGEST_LISTING;
    curl_easy_setopt(m_upHandle->curl, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(m_upHandle->curl, CURLOPT_WRITEDATA, &text);
    if (const FtpFcRC result = perform(); result != FTP_OK)
        return result;
    bool isRead = false;
    std::string strange;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        const HAL::FILEINFO entry = readEntry(line);
        isRead = isRead || !entry.name.empty();
        if (isName(entry.name))
            files.push_back(entry);
        else if (entry.name.empty() && !line.starts_with("total"))
            strange = line;
    }
    // A folder whose list cannot be read must not look empty: the user is shown a line of it.
    if (isRead || strange.empty())
        return FTP_OK;
    m_sResponse = strange;
    return FTP_REFUSED;
}

FtpFcRC FtpFullClientC::Dir(std::vector<HAL::FILEINFO>& files, const std::string& name)
{
    const std::string before = m_sFolder;
    FtpFcRC result = name.empty() ? FTP_OK : name == ".." ? Cdup() : ChDir(name);
    files.clear();
    if (m_sFolder != "/")
        files.push_back({"..", HAL::FILEINFO::DIRECTORY, 0, {}, {}});
    if (result == FTP_OK)
        result = list(m_sFolder, files);
    if (result != FTP_OK)
        m_sFolder = before;
    return result;
}

FtpFcRC FtpFullClientC::fetch(const std::string& remotePath, const std::string& hostPath)
{
    if (!m_bConnected)
        return FTP_CONNECTION_LOST;
    const std::string part = UTL::Unfinished(hostPath);
    TargetT target{part, std::ofstream(part, std::ios::binary)};
    prepare(remotePath);
    // The server's final answer tells whether the file is complete. If curl counted the bytes, it would not
    // wait for that answer.
    curl_easy_setopt(m_upHandle->curl, CURLOPT_IGNORE_CONTENT_LENGTH, 1L);
    curl_easy_setopt(m_upHandle->curl, CURLOPT_WRITEFUNCTION, store);
    curl_easy_setopt(m_upHandle->curl, CURLOPT_WRITEDATA, &target);
    FtpFcRC result = target.file.is_open() ? perform() : FTP_NOT_STORED;
    target.file.close();
    std::error_code error;
    if (result == FTP_OK && target.file)
        error = UTL::Publish(part, hostPath);
    if (result == FTP_OK && (!target.file || error))
        result = FTP_NOT_STORED;
    if (result != FTP_OK)
        fs::remove(part, error);
    return result;
}

FtpFcRC FtpFullClientC::DownloadFile(const std::string& path, const std::string& name)
{
    if (!isName(name))
        return FTP_REFUSED;
    const std::string host = UTL::HostPath(path);
    return host.empty() ? FTP_NOT_STORED : fetch(within(m_sFolder, name), host);
}

FtpFcRC FtpFullClientC::fetchFolder(const std::string& remotePath, const std::string& hostPath, int depth)
{
    std::vector<HAL::FILEINFO> files;
    if (depth > DEEPEST)
        return FTP_TOO_DEEP;
    if (const FtpFcRC result = list(remotePath, files); result != FTP_OK)
        return result;
    std::error_code error;
    if (!fs::create_directory(hostPath, error))
        return FTP_NOT_STORED;
    for (const HAL::FILEINFO& file : files) {
        const std::string from = within(remotePath, file.name);
        const std::string to = hostPath + "/" + file.name;
        const FtpFcRC result =
            file.attribute == HAL::FILEINFO::DIRECTORY ? fetchFolder(from, to, depth + 1) : fetch(from, to);
        if (result != FTP_OK)
            return result;
    }
    return FTP_OK;
}

FtpFcRC FtpFullClientC::DownloadDir(const std::string& target, const std::string& name)
{
    if (!isName(name))
        return FTP_REFUSED;
    const std::string host = UTL::HostPath(target + name);
    if (host.empty())
        return FTP_NOT_STORED;
    const std::string part = UTL::Unfinished(host);
    std::error_code error;
    fs::remove_all(part, error);
    FtpFcRC result = fetchFolder(within(m_sFolder, name), part, 0);
    if (result == FTP_OK && UTL::Publish(part, host))
        result = FTP_NOT_STORED;
    fs::remove_all(part, error);
    return result;
}

FtpFcRC FtpFullClientC::send(const std::string& hostPath, const std::string& name)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(hostPath.c_str(), "rb"),
                                                               std::fclose);
    std::error_code error;
    const std::uintmax_t size = fs::file_size(hostPath, error);
    if (!file || error)
        return FTP_NOT_STORED;
    prepare(within(m_sFolder, name));
    CURL* const curl = m_upHandle->curl;
    curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(curl, CURLOPT_READDATA, file.get());
    curl_easy_setopt(curl, CURLOPT_INFILESIZE_LARGE, curl_off_t(size));
    curl_easy_setopt(curl, CURLOPT_SOCKOPTFUNCTION, limitBytesUnderway);
    const FtpFcRC result = perform();
    curl_off_t sent = 0;
    curl_easy_getinfo(curl, CURLINFO_SIZE_UPLOAD_T, &sent);
    // When the server refused at once, its old file of this name is still there and has to stay.
    if (result != FTP_OK && sent > 0)
        leaveNothingOf(name);
    return result;
}

void FtpFullClientC::leaveNothingOf(const std::string& name)
{
    m_sUnfinished = within(m_sFolder, name);
    removeUnfinished();
}

void FtpFullClientC::removeUnfinished()
{
    if (m_sUnfinished.empty())
        return;
    // The user is to see what the server said to the upload, not to this removal.
    const std::string response = m_sResponse;
    const FtpFcRC result = order(m_sFolder, {"DELE " + m_sUnfinished}, TIDYING_SECONDS);
    if (result == FTP_OK || result == FTP_REFUSED)
        m_sUnfinished.clear();
    m_sResponse = response;
}

FtpFcRC FtpFullClientC::UploadFile(const std::string& path)
{
    if (!m_bConnected)
        return FTP_CONNECTION_LOST;
    const std::string name = path.substr(HAL::PathMapC::parseFilePath(path).directory.size());
    if (!isName(name))
        return FTP_REFUSED;
    const std::string host = UTL::HostPath(path);
    if (m_bRenames) {
        const std::string part = UTL::Unfinished(name);
        const FtpFcRC sent = send(host, part);
        if (sent == FTP_OK) {
            FtpFcRC result = order(m_sFolder, {"RNFR " + part, "RNTO " + name});
            // Some servers replace no file by renaming, so the old one has to go first. If that breaks off,
            // the part stays: it may be all that the server has of the file.
            if (result == FTP_REFUSED)
                result = order(m_sFolder, {"DELE " + name, "RNFR " + part, "RNTO " + name});
            else if (result != FTP_OK)
                leaveNothingOf(part);
            if (result != FTP_REFUSED)
                return result;
            order(m_sFolder, {"DELE " + part});
        } else if (sent != FTP_REFUSED || !isNameRefused(m_sResponse)) {
            return sent;
        }
    }
    const FtpFcRC result = send(host, name);
    // Where only this direct way works, the next files take it at once. A folder that takes no file at all
    // says nothing about that.
    if (result == FTP_OK)
        m_bRenames = false;
    return result;
}

}  // namespace BSS::FTP
