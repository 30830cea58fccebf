#pragma once

#include "BSS_Files.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace BSS::FTP {

enum FtpFcRC {
    FTP_OK = 0,
    FTP_CONNECTION_LOST = 2,
    FTP_NO_SERVER = 3,
    FTP_LOGIN_REFUSED = 4,
    FTP_BROKEN_OFF = 5,
    /** A file of the instrument could not be written: no room, or no device. */
    FTP_NOT_STORED = 6,
    /** Folders lie in folders deeper than anybody needs them. */
    FTP_TOO_DEEP = 7,
    FTP_NO_DATA_CONNECTION = 9,
    /** The server refused; its last response says why. */
    FTP_REFUSED = 10
};

/**
 * One connection to an FTP server. Calls block; they end by themselves when the server sends next to nothing,
 * or a list of files without end. Names from the server never lead out of the folder that they are meant for.
 */
class FtpFullClientC {
public:
    /** A symbolic link in a listing; it may lead to a file or to a folder. */
    static constexpr unsigned LINK = 255;

    /** A call that waits asks this function again and again, and breaks off when the answer is true. */
    explicit FtpFullClientC(std::function<bool()> isToBreakOff = [] { return false; });
    FtpFullClientC(const FtpFullClientC&) = delete;
    FtpFullClientC& operator=(const FtpFullClientC&) = delete;
    ~FtpFullClientC();

    /** Notes where Login connects to, a server by its name or address. Ends the connection that there was. */
    FtpFcRC Init(const std::string& server, const std::string& user, const std::string& password,
                 unsigned short port);
    /** Connects. The current folder is then the one that the server gives; after a lost connection it is the
     * one that was current before. */
    FtpFcRC Login();
    void Quit();
    bool IsConnected() const { return m_bConnected; }

    /** Asks the server for its current folder. */
    FtpFcRC Pwd(std::string& folder);
    FtpFcRC ChDir(const std::string& name);
    FtpFcRC Cdup();
    /**
     * Lists the current folder. With a name it first enters the folder of that name, or the one above for
     * ".."; after a failure the current folder is the same as before. The list begins with "..", except in
     * the root.
     */
    FtpFcRC Dir(std::vector<HAL::FILEINFO>& files, const std::string& name = {});

    /** Both downloads replace a file or folder of the same name in one step at their end; when they fail, it
     * stays as it is. */
    FtpFcRC DownloadFile(const std::string& path, const std::string& name);
    /** Brings the folder `name` with all that is in it into the folder `target`. */
    FtpFcRC DownloadDir(const std::string& target, const std::string& name);

    /**
     * Sends a file into the current folder of the server, where it keeps its name. A file of this name is
     * replaced once the new one is complete; only on servers that refuse this it is overwritten from the
     * start. What a failed upload leaves on the server is removed, at the latest when the server answers
     * again, unless the old file is already gone.
     */
    FtpFcRC UploadFile(const std::string& path);

    /** What the server said last. */
    const std::string& GetLastResponse() const { return m_sResponse; }

private:
    struct HandleT;

    void prepare(const std::string& remotePath);
    FtpFcRC perform();
    /** Has the server carry out the commands in the folder. With 0 seconds only each answer has a limit of
     * time. */
    FtpFcRC order(const std::string& folder, const std::vector<std::string>& commands, long mostSeconds = 0);
    FtpFcRC enter(const std::string& folder);
    FtpFcRC list(const std::string& folder, std::vector<HAL::FILEINFO>& files);
    FtpFcRC fetch(const std::string& remotePath, const std::string& hostPath);
    FtpFcRC fetchFolder(const std::string& remotePath, const std::string& hostPath, int depth);
    FtpFcRC send(const std::string& hostPath, const std::string& name);
    void leaveNothingOf(const std::string& name);
    void removeUnfinished();
    static std::size_t onResponse(const char* data, std::size_t size, std::size_t count, void* client);

    std::function<bool()> m_fIsToBreakOff;
    std::unique_ptr<HandleT> m_upHandle;
    std::string m_sHost;
    std::string m_sUser;
    std::string m_sPassword;
    unsigned short m_unPort = 21;
    bool m_bConnected = false;
    std::string m_sFolder;
    std::string m_sResponse;
    /** Path on the server of an incomplete upload that still has to be removed; empty when there is none. */
    std::string m_sUnfinished;
    bool m_bRenames = true;
};

}  // namespace BSS::FTP
