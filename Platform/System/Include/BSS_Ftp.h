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
 * One connection to an FTP server. Calls block; they end by themselves when the server brings next to nothing
 * or more than a folder can hold. Names from the server never lead out of the folder that they are meant for.
 */
class FtpFullClientC {
public:
    /** A symbolic link in a listing; it may lead to a file or to a folder. */
    static constexpr unsigned LINK = 255;

    /** While a call waits, it asks again and again whether it is to break off. */
    explicit FtpFullClientC(std::function<bool()> isToBreakOff = [] { return false; });
    FtpFullClientC(const FtpFullClientC&) = delete;
    FtpFullClientC& operator=(const FtpFullClientC&) = delete;
    ~FtpFullClientC();

    /** The server by its name or address. */
    FtpFcRC Init(const std::string& server, const std::string& user, const std::string& password,
                 unsigned short port);
    /** Begins in the folder that the server gives; after a lost connection in the one it was in. */
    FtpFcRC Login();
    void Quit();
    bool IsConnected() const { return m_bConnected; }

    /** Asks the server for its current folder. */
    FtpFcRC Pwd(std::string& folder);
    FtpFcRC ChDir(const std::string& name);
    FtpFcRC Cdup();
    /**
     * What is in the current folder, or in one beside it that becomes the current one; after a failure it
     * stays where it was. ".." comes first, unless it is the root.
     */
    FtpFcRC Dir(std::vector<HAL::FILEINFO>& files, const std::string& name = {});

    /** Both replace what is there in one step at their end, and leave it as it is when they fail. */
    FtpFcRC DownloadFile(const std::string& path, const std::string& name);
    /** With all that is in it, into a folder of the same name. */
    FtpFcRC DownloadDir(const std::string& target, const std::string& name);

    /**
     * Under its own name into the current folder, where it replaces what is there once it is whole. Only
     * servers that rename nothing see it grow. What a failure leaves there is removed, at the latest when
     * the server answers again.
     */
    FtpFcRC UploadFile(const std::string& path);

    /** What the server said last. */
    const std::string& GetLastResponse() const { return m_sResponse; }

private:
    struct HandleT;

    void prepare(const std::string& remotePath);
    FtpFcRC perform();
    /** Commands for the server, in the folder. With 0 seconds it may take its time. */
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
    /** The path on the server of what stopped on its way there. */
    std::string m_sUnfinished;
    bool m_bRenames = true;
};

}  // namespace BSS::FTP
